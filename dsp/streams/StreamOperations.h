// Copies, clears and crossfades blocks of audio. Channels that the source or destination lacks are ignored.
#pragma once

#include "dsp/streams/AudioStream.h"

namespace Ardel::Audio::DSP {

// A source without a buffer counts as silence. A destination without one is ignored.
void CopyStream(const IAudioStream& source, IAudioStream& destination, int32_t framesCount);
void CopyStreams(const IConstAudioStreams& source, IAudioStreams& destination, int32_t framesCount);
void ClearStreams(IAudioStreams& streams);

// Fades from `dry` (position 0) to `wet` (position 1), or back if `step` is negative. The position changes by
// `step` with each frame and stops at 0 or 1. Returns false when it has arrived there.
bool CrossfadeStreams(const IConstAudioStreams& dry, const IConstAudioStreams& wet, IAudioStreams& output,
                      int32_t framesCount, float& position, float step);

} // namespace Ardel::Audio::DSP
