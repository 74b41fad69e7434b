/*
 * Copies parameter vectors and shortens lists of ramp vectors.
 */
#include "dsp/filter/ParamsValues.h"

namespace Ardel::Audio::DSP {

// Without `initial`, all values are 0, because std::vector initializes its elements.
CParamsValues::CParamsValues(int32_t count, const double* initial) : values_(AsSize(count)) {
    if (initial) std::copy_n(initial, count, values_.begin());
}

CParamsValues::CParamsValues(const IConstParamsValues& source) : CParamsValues(source.GetCount()) {
    for (int32_t i = 0; i < source.GetCount(); ++i)
        values_[AsSize(i)] = source.GetValue(i);
}

void CDynamicParamsValues::Assign(const IConstParamsValues& source) {
    const int32_t count = source.GetCount();
    SetCount(count);
    // Overwrites each element, since SetCount leaves new ones undefined.
    for (int32_t i = 0; i < count; ++i)
        values_[i] = source.GetValue(i);
}

void TrimVariations(CRampVectors& ramps) {
    int32_t count = ramps.GetCount();
    const auto isZero = [](const CDynamicParamsValues& values) {
        for (int32_t i = 0; i < values.GetCount(); ++i)
            if (values.GetValue(i) != 0) return false;
        return true;
    };
    // Removes vectors only from the end, because the index of a vector determines its meaning. If
    // vector 0 is zero and vector 1 isn't, both stay.
    while (count > 0 && isZero(ramps.At(count - 1)))
        --count;
    ramps.store.SetCount(count, KeepMemory);
}

} // namespace Ardel::Audio::DSP
