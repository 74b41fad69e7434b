#pragma once

#include "dxwrapper/DXPlugProcessor.h"
#include "platform/streaming/BaseInputPin.h"
#include "platform/streaming/BaseOutputPin.h"

namespace Ardel::Audio::DX {

// The way of the host's buffers through the filter. The filter's input pin hands it what
// arrives; it runs on the streaming thread and holds the filter's lock for the whole buffer,
// delivery included.
class CFilterBufferRoad {
public:
    CFilterBufferRoad(CCritSec& lock, CDXPlugProcessor& processor, CBaseOutputPin& output)
        : lock_(lock), processor_(processor), output_(output) {}

    HRESULT Receive(IMediaSample* sample);
    HRESULT EndOfStream(); // renders the effect's tail first

    // Both under the filter's lock.
    void ResetPosition() { position_ = 0; } // when the filter enters the paused state
    int64_t GetPosition() const { return position_; }

    int64_t transportFrames = 0; // processed since the host's playback started

private:
    // The output's sample, which the buffer does not hold itself. The source's flags go along.
    HRESULT GetOutputBuffer(ComPtr<IMediaSample>& sample, CDXSampleBuffer& buffer, IMediaSample* source,
                            const REFERENCE_TIME* start);
    HRESULT DeliverOutputBuffer(CDXSampleBuffer& buffer, HRESULT processed);
    HRESULT ProcessPieces(CDXSampleBuffer* input, CDXSampleBuffer& output);
    HRESULT Convert(CDXSampleBuffer input, const REFERENCE_TIME* start);

    CCritSec& lock_;
    CDXPlugProcessor& processor_;
    CBaseOutputPin& output_;
    int64_t position_ = 0; // of the next frame on the host's time line
};

} // namespace Ardel::Audio::DX
