#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

namespace Ardel::Audio::DSP::Algorithm {

// A ring of samples whose size is a power of two, so that any position, however far or
// negative, wraps with the mask. Behind the last sample stands a copy of the first, so that
// two neighbours can be read together. Without memory it has no samples: size and mask are 0.
class CCircularAudioBuffer {
public:
    explicit CCircularAudioBuffer(uint32_t size = 0);
    CCircularAudioBuffer(const CCircularAudioBuffer& other);
    CCircularAudioBuffer& operator=(const CCircularAudioBuffer&) = delete;

    bool Resize(uint32_t size); // only grows; then the samples are undefined until Clear
    void Clear();
    void Write(const float* samples, int32_t count); // at most its size
    void Skip(int32_t count);                        // writes zeros

    bool HasData() const { return data != nullptr; }

    std::unique_ptr<float[]> data;
    int32_t size = 0;
    int32_t mask = 0;
    int32_t writeIndex = 0; // always inside the buffer

    void CopyFirstBehindLast() { data[static_cast<size_t>(size)] = data[0]; } // after writing into `data`

private:
    bool Allocate(uint32_t size); // rounds up to a power of two, at least 2
};

} // namespace Ardel::Audio::DSP::Algorithm
