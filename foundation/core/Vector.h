// Arrays of variable size. Template parameters select how their capacity grows and how elements are copied.
// Unlike std::vector, they can release memory while the count changes (shrink), and a TNCDynamicVector can
// grow even if its elements can be neither copied nor moved.
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <memory>

namespace Ardel::Core {

// Grows by half or more, and shrinks if less than two thirds are needed. Capacities are multiples of four.
struct CExpGrowthStrategy {
    int32_t GetCapacity(int32_t current, int32_t needed) const {
        if (needed > current) return RoundUp(std::max(needed, Times3(current) / 2));
        if (needed >= static_cast<int32_t>(int64_t{current} * 2 / 3)) return current;
        return RoundUp(needed);
    }

private:
    static int32_t Times3(int32_t n) { // clamped, since the product may be out of range
        return static_cast<int32_t>(std::min<int64_t>(int64_t{n} * 3, INT32_MAX));
    }
    static int32_t RoundUp(int32_t n) { return n == 0 ? 0 : (n - 1) / 4 * 4 + 4; }
};

struct CStepGrowthStrategy {
    int32_t step = 1;

    int32_t GetCapacity(int32_t current, int32_t needed) const {
        if (needed > current) return std::max(needed, current + step);
        return needed >= current - step ? current : needed;
    }
};

struct TMemoryCopier {
    template <class T>
    static void Copy(const T* source, T* destination, int32_t n) {
        std::memcpy(destination, source, sizeof(T) * static_cast<size_t>(n));
    }
};

struct TEqualOperatorCopier {
    template <class T>
    static void Copy(const T* source, T* destination, int32_t n) {
        std::copy_n(source, n, destination);
    }
};

// A vector that doesn't copy its elements ("NC"): when the capacity changes, they are replaced by new ones.
template <class T, class Growth = CStepGrowthStrategy>
class TNCDynamicVector {
public:
    explicit TNCDynamicVector(int32_t count = 0) { Allocate(count), count_ = count; }
    TNCDynamicVector(const TNCDynamicVector&) = delete;
    TNCDynamicVector& operator=(const TNCDynamicVector&) = delete;
    virtual ~TNCDynamicVector() = default;

    virtual void SetCount(int32_t count, bool shrink) {
        count_ = count;
        if (const int32_t capacity = ChooseCapacity(shrink); capacity != capacity_) Allocate(capacity);
    }

    int32_t GetCount() const { return count_; }
    int32_t GetCapacity() const { return capacity_; }
    T* GetData() { return elements_.get(); }
    const T* GetData() const { return elements_.get(); }
    T& operator[](int32_t i) { return elements_[i]; }
    const T& operator[](int32_t i) const { return elements_[i]; }
    T* begin() { return elements_.get(); }
    T* end() { return elements_.get() + count_; }
    const T* begin() const { return elements_.get(); }
    const T* end() const { return elements_.get() + count_; }

protected:
    void SetCountOnly(int32_t count) { count_ = count; }

    // The capacity that the current count calls for; lower than the current capacity only if shrink is set.
    int32_t ChooseCapacity(bool shrink) const {
        const int32_t capacity = growth_.GetCapacity(capacity_, count_);
        return capacity > capacity_ || shrink ? capacity : capacity_;
    }

    // Replaces all elements by new ones and returns the old ones.
    std::unique_ptr<T[]> Allocate(int32_t capacity) {
        std::unique_ptr<T[]> elements(capacity > 0 ? new T[static_cast<size_t>(capacity)] : nullptr);
        elements_.swap(elements);
        capacity_ = capacity;
        return elements;
    }

    void Swap(TNCDynamicVector& other) noexcept {
        elements_.swap(other.elements_);
        std::swap(count_, other.count_);
        std::swap(capacity_, other.capacity_);
    }

private:
    std::unique_ptr<T[]> elements_;
    int32_t count_ = 0;
    int32_t capacity_ = 0;
    Growth growth_;
};

// A vector that copies its elements when the capacity changes.
template <class T, class Growth = CStepGrowthStrategy, class Copier = TEqualOperatorCopier>
class TDynamicVector : public TNCDynamicVector<T, Growth> {
public:
    explicit TDynamicVector(int32_t count = 0, const T* initial = nullptr)
        : TNCDynamicVector<T, Growth>(count) {
        if (initial && count > 0) Copier::Copy(initial, this->GetData(), count);
    }
    TDynamicVector(const TDynamicVector& other) : TDynamicVector(other.GetCount(), other.GetData()) {}
    TDynamicVector(TDynamicVector&& other) noexcept { this->Swap(other); }
    TDynamicVector& operator=(TDynamicVector other) noexcept {
        this->Swap(other);
        return *this;
    }

    void SetCount(int32_t count, bool shrink) override {
        const int32_t oldCount = this->GetCount();
        this->SetCountOnly(count);
        const int32_t capacity = this->ChooseCapacity(shrink);
        if (capacity == this->GetCapacity()) return;
        const auto old = this->Allocate(capacity);
        if (old && capacity > 0) Copier::Copy(old.get(), this->GetData(), std::min(capacity, oldCount));
    }

    void Clear() { SetCount(0, true); }
};

} // namespace Ardel::Core
