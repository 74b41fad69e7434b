#include "dsp/algorithm/CircularAudioBuffer.h"

#include <algorithm>
#include <bit>
#include <new>

namespace Ardel::Audio::DSP::Algorithm {

CCircularAudioBuffer::CCircularAudioBuffer(uint32_t requested) {
    Allocate(requested);
    Clear();
}

CCircularAudioBuffer::CCircularAudioBuffer(const CCircularAudioBuffer& other) {
    if (!Allocate(static_cast<uint32_t>(other.size))) return;
    writeIndex = other.writeIndex;
    std::copy_n(other.data.get(), size + 1, data.get());
}

bool CCircularAudioBuffer::Allocate(uint32_t requested) {
    constexpr uint32_t limit = uint32_t{1} << 30; // the greatest power of two that fits into `size`
    data.reset();
    size = mask = 0;
    if (requested == 0 || requested > limit) return false;
    const uint32_t rounded = std::bit_ceil(std::max(requested, 2u));
    data.reset(new (std::nothrow) float[rounded + 1]); // one more for the copy of the first sample
    if (!data) return false;
    size = static_cast<int32_t>(rounded);
    mask = size - 1;
    writeIndex &= mask;
    return true;
}

bool CCircularAudioBuffer::Resize(uint32_t requested) {
    return requested > static_cast<uint32_t>(size) && Allocate(requested);
}

void CCircularAudioBuffer::Clear() {
    if (data) std::fill_n(data.get(), size + 1, 0.0f);
}

void CCircularAudioBuffer::Write(const float* samples, int32_t count) {
    const int32_t beforeEnd = std::min(count, size - writeIndex);
    std::copy_n(samples, beforeEnd, data.get() + writeIndex);
    if (beforeEnd < count) std::copy_n(samples + beforeEnd, count - beforeEnd, data.get());
    CopyFirstSampleToEnd();
    writeIndex = (writeIndex + count) & mask;
}

void CCircularAudioBuffer::Skip(int32_t count) {
    if (count > size) {
        Clear();
        writeIndex = 0; // all samples are 0, so any index would do
        return;
    }
    if (!data || count <= 0) return;
    const int32_t beforeEnd = std::min(count, size - writeIndex);
    std::fill_n(data.get() + writeIndex, beforeEnd, 0.0f);
    std::fill_n(data.get(), count - beforeEnd, 0.0f); // the rest continues at the beginning
    CopyFirstSampleToEnd();
    writeIndex = (writeIndex + count) & mask;
}

} // namespace Ardel::Audio::DSP::Algorithm
