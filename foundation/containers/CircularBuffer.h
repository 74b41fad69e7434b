// A ring of samples whose length is a power of two.
#pragma once

#include <bit>
#include <cstdint>
#include <vector>

namespace Ardel::Containers {

template <class T>
class TCircularBuffer {
public:
    explicit TCircularBuffer(uint32_t length = 0) { SetLength(length); }

    // Rounds up to a power of two. A new length empties the ring.
    void SetLength(uint32_t length) {
        const uint32_t rounded = length < 1 ? 1 : length == 1 ? 2 : std::bit_ceil(length);
        if (rounded == data_.size()) return;
        data_.assign(rounded, T());
        mask_ = rounded - 1;
        writeIndex_ = 0;
    }
    uint32_t GetLength() const { return mask_ + 1; }
    void Clear() { data_.assign(data_.size(), T()), writeIndex_ = 0; }

    void Write(T value) {
        data_[writeIndex_] = value;
        writeIndex_ = (writeIndex_ + 1) & mask_;
    }
    // The value written n writes ago; 1 is the latest.
    T Read(uint32_t n) const { return data_[(writeIndex_ - n) & mask_]; }

private:
    std::vector<T> data_;
    uint32_t mask_ = 0;
    uint32_t writeIndex_ = 0;
};

} // namespace Ardel::Containers
