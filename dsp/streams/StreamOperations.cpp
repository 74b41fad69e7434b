#include "dsp/streams/StreamOperations.h"

#include <algorithm>
#include <cstddef>

namespace Ardel::Audio::DSP {

void CopyStream(const IAudioStream& source, IAudioStream& destination, int32_t framesCount) {
    const float* const from = source.GetConstBuffer();
    float* const to = destination.GetBuffer();
    const ptrdiff_t fromStride = source.GetStride(), toStride = destination.GetStride();
    if (!to || (from == to && fromStride == toStride)) return;
    for (int32_t i = 0; i < framesCount; ++i)
        to[i * toStride] = from ? from[i * fromStride] : 0;
}

void CopyStreams(const IConstAudioStreams& source, IAudioStreams& destination, int32_t framesCount) {
    const int32_t count = std::min(source.GetCount(), destination.GetCount());
    for (int32_t i = 0; i < count; ++i)
        CopyStream(source.Get(i), destination.Get(i), framesCount);
}

void ClearStreams(IAudioStreams& streams) {
    for (int32_t i = 0; i < streams.GetCount(); ++i) {
        IAudioStream& stream = streams.Get(i);
        CopyStream(CEmptyStream(), stream, stream.GetFramesCount());
    }
}

bool CrossfadeStreams(const IConstAudioStreams& dry, const IConstAudioStreams& wet, IAudioStreams& output,
                      int32_t framesCount, float& position, float step) {
    const int32_t count = std::min({dry.GetCount(), wet.GetCount(), output.GetCount()});
    const float start = position; // 0: only dry, 1: only wet
    for (int32_t i = 0; i < count; ++i) {
        const float* const drySamples = dry.Get(i).GetConstBuffer();
        const float* const wetSamples = wet.Get(i).GetConstBuffer();
        float* const out = output.Get(i).GetBuffer();
        const ptrdiff_t dryStride = dry.Get(i).GetStride(), wetStride = wet.Get(i).GetStride();
        const ptrdiff_t outStride = output.Get(i).GetStride();
        position = start; // each channel has the same fade, and leaves the same position for the caller
        for (int32_t j = 0; j < framesCount; ++j) {
            const float drySample = drySamples[j * dryStride];
            out[j * outStride] = (wetSamples[j * wetStride] - drySample) * position + drySample;
            position = static_cast<float>(std::clamp(double{position} + step, 0.0, 1.0));
        }
    }
    return position != 0 && position != 1; // whether the fade is still in progress
}

} // namespace Ardel::Audio::DSP
