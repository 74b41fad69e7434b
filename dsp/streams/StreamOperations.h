// Copying, clearing and fading whole blocks. Vectors of different lengths meet in their
// first common channels.
#pragma once

#include "dsp/streams/AudioStream.h"

namespace Ardel::Audio::DSP {

// A source without a buffer reads as zeros; a destination without one is left alone.
void CopyStream(const IAudioStream& source, IAudioStream& destination, int32_t framesCount);
void CopyStreams(const IConstAudioStreams& source, IAudioStreams& destination, int32_t framesCount);
void ClearStreams(IAudioStreams& streams);

// Mixes from dry (position 0) to wet (position 1), the position moving by a step each frame
// and resting at either end. Every channel gets the same ramp. False once an end is reached.
bool CrossfadeStreams(const IConstAudioStreams& dry, const IConstAudioStreams& wet, IAudioStreams& output,
                      int32_t framesCount, float& position, float step);

} // namespace Ardel::Audio::DSP
