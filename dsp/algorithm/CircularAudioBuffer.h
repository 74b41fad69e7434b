#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

namespace Ardel::Audio::DSP::Algorithm {

// A ring buffer of samples. Its size is a power of two, so that `position & mask` is a valid index for any
// position, even a negative one. The last sample is followed by a copy of the first, so that any sample and
// its successor can be read without wrapping. If no memory has been allocated, size and mask are 0.
class CCircularAudioBuffer {
public:
    explicit CCircularAudioBuffer(uint32_t size = 0);
    CCircularAudioBuffer(const CCircularAudioBuffer& other);
    CCircularAudioBuffer& operator=(const CCircularAudioBuffer&) = delete;

    bool Resize(uint32_t size); // can only grow; the samples are then undefined until Clear is called
    void Clear();
    void Write(const float* samples, int32_t count); // `count` must not exceed the size
    void Skip(int32_t count); // writes zeros; if `count` exceeds the size, writeIndex becomes 0

    bool HasData() const { return data != nullptr; }

    std::unique_ptr<float[]> data;
    int32_t size = 0;
    int32_t mask = 0;
    int32_t writeIndex = 0; // always inside the buffer

    // To be called after changing `data` directly.
    void CopyFirstSampleToEnd() { data[static_cast<size_t>(size)] = data[0]; }

private:
    bool Allocate(uint32_t size); // rounds up to a power of two, at least 2
};

} // namespace Ardel::Audio::DSP::Algorithm
