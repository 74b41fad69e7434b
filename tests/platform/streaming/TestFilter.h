// A filter with an input pin and an output pin that log the calls they receive.
#pragma once

#include "platform/streaming/BaseFilter.h"
#include "platform/streaming/BaseInputPin.h"
#include "platform/streaming/BaseOutputPin.h"
#include "platform/streaming/Results.h"

#include <algorithm>
#include <string>
#include <vector>

// Makes types that differ in both subtype and format. The format block is just the 4 bytes of the
// number, not a real wave format, so nothing may read it as one.
inline CMediaType MakeType(DWORD number) {
    CMediaType type;
    type.majortype = MEDIATYPE_Audio;
    type.subtype.Data1 = number;
    type.formattype = FORMAT_WaveFormatEx;
    type.SetFormat(&number, sizeof number);
    return type;
}

class TestFilter final : public CBaseFilter {
    // Adds logging and planned failures to either base class. `mark` tells the pins apart in the
    // shared log: "i" for the input, "o" for the output.
    template <class BASE>
    struct Pin : BASE {
        Pin(TestFilter& filter, const WCHAR* name, std::string mark)
            : BASE(filter, filter.lock, name), test(filter), mark(mark) {}
        // Writes the entry before it decides about failure, so a failing step is logged too. With
        // the mark "i" and the text "Set", the entry is "iSet"; if `failing` equals it,
        // E_UNEXPECTED replaces the given result.
        HRESULT Note(const char* text, HRESULT result = S_OK) const {
            *test.log += mark + text + " ";
            return mark + text == test.failing ? E_UNEXPECTED : result;
        }
        // An unknown number gives S_FALSE, which is a refusal and not an error.
        HRESULT CheckMediaType(const CMediaType& type) override {
            const DWORD number = type.subtype.Data1;
            const bool known = std::find(accepted.begin(), accepted.end(), number) != accepted.end();
            return Note("Check", known ? S_OK : S_FALSE);
        }
        HRESULT GetMediaType(int position, CMediaType& type) override {
            if (position >= static_cast<int>(offered.size())) return VFW_S_NO_MORE_ITEMS;
            type = MakeType(offered[position]);
            return S_OK;
        }
        // A planned failure returns before the base class runs, so the base keeps its previous
        // type.
        HRESULT SetMediaType(const CMediaType& type) override {
            const HRESULT result = Note("Set");
            return FAILED(result) ? result : BASE::SetMediaType(type);
        }
        HRESULT CompleteConnect(IPin* peer) override {
            const HRESULT result = Note("Complete");
            return FAILED(result) ? result : BASE::CompleteConnect(peer);
        }
        void BreakConnect() override {
            Note("Break");
            BASE::BreakConnect();
        }
        HRESULT Active() override {
            const HRESULT result = Note("Active");
            return FAILED(result) ? result : BASE::Active();
        }
        // Here the base class goes first, so the pin is really deactivated even when the logged
        // step is set to fail.
        HRESULT Inactive() override {
            const HRESULT result = BASE::Inactive();
            const HRESULT noted = Note("Inactive");
            return FAILED(noted) ? noted : result;
        }
        TestFilter& test;
        const std::string mark;
        std::vector<DWORD> accepted = {1, 2, 3}, offered;
    };
    struct Input : Pin<CBaseInputPin> {
        using Pin::Pin;
        // Doesn't call the base class, so it accepts samples even while its filter is stopped.
        HRESULT Receive(IMediaSample*) override { return Note("Receive"); }
    };
    struct Output : Pin<CBaseOutputPin> {
        using Pin::Pin;
        HRESULT DecideBufferSize(IMemAllocator& allocator, ALLOCATOR_PROPERTIES& request) override {
            request.cBuffers = 2, request.cbBuffer = 16;
            // SetProperties reads one structure while it writes the other, so the request is
            // copied first.
            const ALLOCATOR_PROPERTIES wanted = request;
            return allocator.SetProperties(&wanted, &request);
        }
    };

public:
    TestFilter(std::string& log, IUnknown* outer = nullptr)
        : CBaseFilter(outer, lock, classId), log(&log), input(*this, u"Input", "i"),
          output(*this, u"Output", "o") {}
    int GetPinCount() override { return 2; }
    // The cast gives both branches a common type. Other indexes yield null.
    CBasePin* GetPin(int i) override {
        return i == 0 ? static_cast<CBasePin*>(&input) : i == 1 ? &output : nullptr;
    }
    const AMOVIESETUP_FILTER* GetSetupData() override { return &setup; }

    static constexpr GUID classId = ToGuid("11112222-3333-4444-5555-666677778888");
    static constexpr AMOVIESETUP_FILTER setup = {&classId, u"Tëst", 0x200000, 0, nullptr};
    // Belongs to the caller and must outlive the filter.
    std::string* log;
    std::string failing; // the log entry of the call that fails, for example "iSet"
    // Declared before the pins, which get a reference to it. The base class gets one before the
    // lock is constructed, so its constructor must not enter the lock.
    CCritSec lock;
    Input input;
    Output output;
};
