#include "host/AudioFormat.h"

#include <algorithm>
#include <cmath>
#include <new>
#include <vector>

namespace Host {

WAVEFORMATEX MakeWaveFormat(SampleFormat format, int channels, int rateHz) {
    WAVEFORMATEX wave = {};
    wave.wFormatTag = format == SampleFormat::Float32 ? WAVE_FORMAT_IEEE_FLOAT : WAVE_FORMAT_PCM;
    wave.nChannels = static_cast<WORD>(channels);
    wave.nSamplesPerSec = static_cast<DWORD>(rateHz);
    wave.wBitsPerSample = format == SampleFormat::Float32 ? 32 : format == SampleFormat::Pcm16 ? 16 : 8;
    wave.nBlockAlign = static_cast<WORD>(channels * wave.wBitsPerSample / 8);
    wave.nAvgBytesPerSec = wave.nSamplesPerSec * wave.nBlockAlign;
    return wave;
}

CMediaType MakeMediaType(const WAVEFORMATEX& format) {
    CMediaType type;
    type.majortype = MEDIATYPE_Audio;
    type.subtype = format.wFormatTag == WAVE_FORMAT_IEEE_FLOAT ? MEDIASUBTYPE_IEEE_FLOAT : MEDIASUBTYPE_PCM;
    type.formattype = FORMAT_WaveFormatEx;
    type.bFixedSizeSamples = TRUE;
    type.lSampleSize = format.nBlockAlign;
    if (!type.SetFormat(&format, sizeof format)) throw std::bad_alloc();
    return type;
}

int64_t ToBytes(const float* samples, size_t count, SampleFormat format, BYTE* bytes) {
    const auto scaled = [&](size_t i, float fullScale) {
        return static_cast<int>(std::lrint(std::clamp(samples[i], -1.0f, 1.0f) * fullScale));
    };
    switch (format) {
    case SampleFormat::Float32:
        std::memcpy(bytes, samples, count * sizeof(float));
        return 0; // nothing was clamped
    case SampleFormat::Pcm16:
        for (size_t i = 0; i < count; ++i) {
            const auto value = static_cast<int16_t>(scaled(i, 32767));
            std::memcpy(bytes + 2 * i, &value, 2);
        }
        break;
    case SampleFormat::Pcm8:
        for (size_t i = 0; i < count; ++i)
            bytes[i] = static_cast<BYTE>(silence8Bit + scaled(i, 127));
        break;
    }
    const auto wasClamped = [](float sample) { return std::abs(sample) > 1; };
    return std::count_if(samples, samples + count, wasClamped);
}

void FromBytes(const BYTE* bytes, size_t count, SampleFormat format, float* samples) {
    switch (format) { // the greatest integers, 32767 and 127 above silence, become 1
    case SampleFormat::Float32:
        std::memcpy(samples, bytes, count * sizeof(float));
        break;
    case SampleFormat::Pcm16:
        for (size_t i = 0; i < count; ++i) {
            int16_t value;
            std::memcpy(&value, bytes + 2 * i, 2);
            samples[i] = static_cast<float>(value) / 32767;
        }
        break;
    case SampleFormat::Pcm8:
        for (size_t i = 0; i < count; ++i)
            samples[i] = static_cast<float>(bytes[i] - silence8Bit) / 127;
        break;
    }
}

int64_t CountSamplesAtLimit(std::span<const BYTE> bytes, SampleFormat format) {
    if (format == SampleFormat::Float32) return 0;
    std::vector<float> samples(bytes.size() / (format == SampleFormat::Pcm16 ? 2 : 1));
    FromBytes(bytes.data(), samples.size(), format, samples.data());
    return std::ranges::count_if(samples, [](float sample) { return std::abs(sample) >= 1; });
}

} // namespace Host
