#pragma once

#include "dxwrapper/DXPlugProcessor.h"
#include "platform/streaming/BaseInputPin.h"
#include "platform/streaming/BaseOutputPin.h"

#include <optional>

namespace Ardel::Audio::DX {

// Processes the buffers that arrive on the streaming thread, and delivers them to the next filter.
//
// The filter's lock is held while a buffer is processed, but not while it is delivered: if the next filter is
// paused, it keeps the buffer waiting, and the host must still be able to pause this filter. The stream's
// lock is held during both. If a thread needs both locks, it must take the stream's lock first.
class CBufferPipeline {
public:
    CBufferPipeline(CCritSec& lock, CDXPlugProcessor& processor, CBaseOutputPin& output)
        : lock_(lock), processor_(processor), output_(output) {}

    HRESULT Receive(IMediaSample* sample);
    HRESULT EndOfStream(); // delivers the effect's tail first
    CCritSec& GetStreamLock() { return streamLock_; }

    // The filter's lock must be held to call these.
    void ResetPosition() { position_ = 0; } // called by CDXPlug::Pause
    int64_t GetPosition() const { return position_; }

    int64_t transportFrames = 0; // number of frames processed since the host started playback

private:
    // Gets an empty sample from the output pin. `sample` keeps it alive, while `buffer` only refers to it.
    // The flags are copied from `source`, which may be null.
    HRESULT GetOutputBuffer(ComPtr<IMediaSample>& sample, CDXSampleBuffer& buffer, IMediaSample* source,
                            const REFERENCE_TIME* start);
    HRESULT DeliverOutputBuffer(const CDXSampleBuffer& buffer, int32_t writtenFrames);
    int32_t ProcessPieces(const CDXSampleBuffer* input, CDXSampleBuffer& output);
    HRESULT ProcessIntoOutputSamples(CDXSampleBuffer input, std::optional<REFERENCE_TIME> start);

    CCritSec streamLock_;
    CCritSec& lock_;
    CDXPlugProcessor& processor_;
    CBaseOutputPin& output_;
    int64_t position_ = 0; // the next frame's position in the host's stream
};

} // namespace Ardel::Audio::DX
