#pragma once

#include "platform/streaming/Samples.h"

namespace Ardel::Audio::DX {

// A region of a media sample, which it does not hold.
struct CDXSampleBuffer {
    int32_t frames = 0;
    int32_t offset = 0; // bytes from the start of the sample's data
    IMediaSample* sample = nullptr;
    int32_t extensionFlag = 0; // as exchanged with hosts whose samples offer ISampleExtension

    // Null when the sample has no data. Fresh buffers, whose flag is set, are cleared first
    // unless the host does that.
    BYTE* GetData();
    void ReadExtensionFlag();
    void SetExtensionFlag(int32_t value);
};

} // namespace Ardel::Audio::DX
