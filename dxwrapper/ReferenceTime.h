// Converts between the host's time, in units of 100 ns, and the frames of a stream.
#pragma once

#include "platform/streaming/Samples.h"

namespace Ardel::Audio::DX {

REFERENCE_TIME FrameToTime(int64_t frame, int sampleRate); // rounded to the nearest unit
int64_t TimeToFrame(REFERENCE_TIME time, int sampleRate);  // the frame during which this time occurs
int64_t FirstFrameNotBefore(REFERENCE_TIME time, int sampleRate);
REFERENCE_TIME SnapToFrame(REFERENCE_TIME time, int sampleRate); // the start of the frame at this time

} // namespace Ardel::Audio::DX
