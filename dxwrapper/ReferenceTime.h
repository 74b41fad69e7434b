// Converts between the host's time, in units of 100 ns, and the frames of a stream.
#pragma once

#include "platform/streaming/Samples.h"

namespace Ardel::Audio::DX {

REFERENCE_TIME FrameToTime(int64_t frame, int sampleRate); // rounded to the nearest unit
int64_t FirstFrameNotBefore(REFERENCE_TIME time, int sampleRate);

} // namespace Ardel::Audio::DX
