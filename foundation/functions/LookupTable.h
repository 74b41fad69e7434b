// A table of a function's values, for quick access. Values between them are interpolated.
#pragma once

#include "foundation/containers/Containers.h"

#include <cstddef>
#include <vector>

namespace Ardel::Core {

template <class T, class X>
struct TLinearInterpolator {
    static T Interpolate(const T* points, X fraction) {
        return points[0] + (points[1] - points[0]) * fraction;
    }
};

// Has n points from min to max. For arguments outside this range, Get returns the value at the nearest end.
template <class T, class Interpolator>
class TLookupTable : public virtual Containers::IConstCount {
public:
    template <class F>
    TLookupTable(int32_t n, T min, T max, F&& function)
        : min_(min), max_(max), scale_((n - 1) / (max - min)) {
        values_.reserve(static_cast<std::size_t>(n) + 1);
        for (int32_t i = 0; i < n; ++i)
            values_.push_back(function(min + (max - min) * i * (T(1) / (n - 1))));
        values_.push_back(function(max)); // again, since rounding may let Get read one value more
    }

    int32_t GetCount() const override { return static_cast<int32_t>(values_.size()) - 1; }
    const std::vector<T>& GetValues() const { return values_; }
    T GetMin() const { return min_; }
    T GetMax() const { return max_; }
    T GetScale() const { return scale_; }

    T Get(T x) const {
        if (!(x > min_)) return values_.front();
        if (x >= max_) return values_.back();
        const T position = (x - min_) * scale_;
        const auto index = static_cast<std::size_t>(position);
        return Interpolator::Interpolate(&values_[index], position - static_cast<T>(index));
    }

private:
    T min_;
    T max_;
    T scale_;
    std::vector<T> values_;
};

} // namespace Ardel::Core
