// The filter at the beginning of a stream: delivers the buffers that it is handed.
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
    bool sampleExtension = false; // samples offer ISampleExtension
};

// One buffer and what is said of it. The host decides on all of it.
struct SourceBuffer {
    std::span<const BYTE> data;
    std::optional<REFERENCE_TIME> start = {};
    std::optional<REFERENCE_TIME> end = {};
    bool discontinuity = false;
    bool syncPoint = true;
    bool preroll = false;
    LONG extension = 0; // with sampleExtension only
};

class SourceFilter final : public CBaseFilter {
public:
    explicit SourceFilter(SourceSetup setup);

    CBaseOutputPin& GetOutput() { return m_output; }

    // Waits for a free buffer, then until the filter after this one is done with it. Data
    // that is longer than a buffer is refused.
    HRESULT Push(const SourceBuffer& buffer);
    // The sample that the last push delivered: only to be compared, never followed.
    const void* GetLastSample() const { return m_lastSample; }

    int GetPinCount() override { return 1; }
    CBasePin* GetPin(int index) override { return index == 0 ? &m_output : nullptr; }

private:
    class Output final : public CBaseOutputPin {
    public:
        Output(SourceFilter& filter, CCritSec& lock)
            : CBaseOutputPin(filter, lock, u"Output"), m_filter(filter) {}
        HRESULT CheckMediaType(const CMediaType& type) override;
        HRESULT GetMediaType(int position, CMediaType& type) override;
        HRESULT DecideBufferSize(IMemAllocator& allocator, ALLOCATOR_PROPERTIES& request) override;
        HRESULT InitAllocator(IMemAllocator** allocator) override;

    private:
        SourceFilter& m_filter;
        IMemAllocator* m_ownAllocator = nullptr; // only to be compared
    };

    CCritSec m_lock;
    const SourceSetup m_setup;
    Output m_output;
    const void* m_lastSample = nullptr;
};

} // namespace Host
