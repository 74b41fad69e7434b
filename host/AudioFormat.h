// The three sample formats that a host streams.
#pragma once

#include "platform/streaming/MediaType.h"

namespace Host {

enum class SampleFormat { Float32, Pcm16, Pcm8 };

WAVEFORMATEX MakeWaveFormat(SampleFormat format, int channels, int rateHz);
CMediaType MakeMediaType(const WAVEFORMATEX& format);

// From and to floats between -1 and 1; full scale is 32767 or 127 steps. Values beyond
// it are cut.
void ToBytes(const float* samples, size_t count, SampleFormat format, BYTE* bytes);
void FromBytes(const BYTE* bytes, size_t count, SampleFormat format, float* samples);

} // namespace Host
