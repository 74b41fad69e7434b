// The sample formats in which the host streams sound, and conversions from and to floats.
#pragma once

#include "platform/streaming/MediaType.h"

#include <span>

namespace Host {

enum class SampleFormat { Float32, Pcm16, Pcm8 };
constexpr int silence8Bit = 128; // 8-bit samples are unsigned

WAVEFORMATEX MakeWaveFormat(SampleFormat format, int channels, int rateHz);
CMediaType MakeMediaType(const WAVEFORMATEX& format);

// A float of 1 corresponds to 32767 in Pcm16, and to 127 above the middle in Pcm8. ToBytes clamps
// floats beyond -1 and 1, except in Float32, and returns how many there were.
int64_t ToBytes(const float* samples, size_t count, SampleFormat format, BYTE* bytes);
void FromBytes(const BYTE* bytes, size_t count, SampleFormat format, float* samples);

// Counts the samples at the format's limits, to which effects clamp louder ones. Float32 has no limits.
int64_t CountSamplesAtLimit(std::span<const BYTE> bytes, SampleFormat format);

} // namespace Host
