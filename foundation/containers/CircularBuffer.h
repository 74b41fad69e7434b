// A buffer for the most recent samples. Its length is a power of two, so that a bit mask can limit the index.
#pragma once

#include <bit>
#include <cstdint>
#include <vector>

namespace Ardel::Containers {

template <class T>
class TCircularBuffer {
public:
    explicit TCircularBuffer(uint32_t length = 0) { SetLength(length); }

    // Rounds the length up to a power of two. If it changes, all samples are cleared.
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
    // If n is 1, returns the value that was written last; if it is 2, the one before, and so on.
    T Read(uint32_t n) const { return data_[(writeIndex_ - n) & mask_]; }

private:
    std::vector<T> data_;
    uint32_t mask_ = 0;
    uint32_t writeIndex_ = 0;
};

} // namespace Ardel::Containers
