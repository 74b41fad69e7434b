// The filter at the beginning of a stream: delivers the buffers that are passed to Push.
#pragma once

#include "platform/streaming/BaseFilter.h"
#include "platform/streaming/BaseOutputPin.h"

#include <optional>
#include <span>
#include <vector>

namespace Host {

struct SourceSetup {
    std::vector<CMediaType> types = {}; // offered in this order
    LONG bufferBytes = 4096;
    LONG bufferCount = 4;
    bool sampleExtension = false; // whether the samples offer ISampleExtension
};

struct SourceBuffer {
    std::span<const BYTE> data;
    std::optional<REFERENCE_TIME> start = {};
    std::optional<REFERENCE_TIME> end = {};
    bool discontinuity = false;
    bool syncPoint = true;
    bool preroll = false;
    LONG extension = 0; // ignored unless SourceSetup::sampleExtension is set
};

class SourceFilter final : public CBaseFilter {
public:
    explicit SourceFilter(SourceSetup setup);

    CBaseOutputPin& GetOutput() { return output_; }

    // Waits for a free sample, and returns when the next filter has processed it. Fails if the data does not
    // fit into the sample.
    HRESULT Push(const SourceBuffer& buffer);
    // For comparisons only: the sample may no longer exist.
    const void* GetLastSample() const { return lastSample_; }

    int GetPinCount() override { return 1; }
    CBasePin* GetPin(int index) override { return index == 0 ? &output_ : nullptr; }

private:
    class Output final : public CBaseOutputPin {
    public:
        Output(SourceFilter& filter, CCritSec& lock)
            : CBaseOutputPin(filter, lock, u"Output"), filter_(filter) {}
        HRESULT CheckMediaType(const CMediaType& type) override;
        HRESULT GetMediaType(int position, CMediaType& type) override;
        HRESULT DecideBufferSize(IMemAllocator& allocator, ALLOCATOR_PROPERTIES& request) override;
        HRESULT InitAllocator(IMemAllocator** allocator) override;

    private:
        SourceFilter& filter_;
        IMemAllocator* ownAllocator_ = nullptr; // for comparisons only: it may no longer exist
    };

    CCritSec lock_;
    const SourceSetup setup_;
    Output output_;
    const void* lastSample_ = nullptr;
};

} // namespace Host
