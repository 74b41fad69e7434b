// The host's time, in units of 100 ns, against the frames of a stream.
#pragma once

#include "platform/streaming/Samples.h"

namespace Ardel::Audio::DX {

REFERENCE_TIME FrameToTime(int64_t frame, int sampleRate);       // rounded
int64_t TimeToFrame(REFERENCE_TIME time, int sampleRate);        // the frame that it falls into
int64_t FirstFrameFrom(REFERENCE_TIME time, int sampleRate);     // whose time is not before it
REFERENCE_TIME SnapToFrame(REFERENCE_TIME time, int sampleRate); // back to the beginning of its frame

} // namespace Ardel::Audio::DX
