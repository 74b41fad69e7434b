#pragma once

#include "platform/streaming/Samples.h"

namespace Ardel::Audio::DX {

// A part of a media sample. Doesn't keep the sample alive.
struct CDXSampleBuffer {
    int32_t frames = 0;
    int32_t offset = 0; // bytes from the start of the sample's data
    IMediaSample* sample = nullptr;
    int32_t extensionFlag = 0; // not 0: no sound has been written yet; shared with hosts by ISampleExtension

    // Returns null if the sample has no data. Fills a sample with zeros if nothing has been written yet,
    // unless it offers ISampleExtension: then that is the host's task.
    BYTE* GetData();
    void ReadExtensionFlag();
    void SetExtensionFlag(int32_t value);
};

} // namespace Ardel::Audio::DX
