// Vectors of parameter values, one for each parameter description, in its order.
#pragma once

#include "foundation/containers/Collections.h"
#include "foundation/containers/Views.h"

#include <vector>

namespace Ardel::Audio::DSP {

using IConstParamsValues = Containers::IConstValueVector<double>;
using IParamsValues = Containers::IValueVector<double>;

// Of fixed length: reads 0 outside it and ignores writes there.
class CParamsValues : public virtual IParamsValues {
public:
    explicit CParamsValues(int32_t count = 0, const double* initial = nullptr);
    explicit CParamsValues(const IConstParamsValues& source);

    int32_t GetCount() const override { return static_cast<int32_t>(values_.size()); }
    double GetValue(int32_t index) const override { return Has(index) ? values_[AsSize(index)] : 0; }
    void SetValue(int32_t index, double value) override {
        if (Has(index)) values_[AsSize(index)] = value;
    }

private:
    static size_t AsSize(int32_t index) { return static_cast<size_t>(index); }
    bool Has(int32_t index) const { return index >= 0 && index < GetCount(); }

    std::vector<double> values_;
};

// Growable, unchecked, and silent about memory: within a count that it had before, neither
// SetCount nor Assign allocates. New values are undefined.
class CDynamicParamsValues final : public virtual IParamsValues {
public:
    explicit CDynamicParamsValues(int32_t count = 0, const double* initial = nullptr)
        : values_(count, initial) {}

    int32_t GetCount() const override { return values_.GetCount(); }
    double GetValue(int32_t index) const override { return values_[index]; }
    void SetValue(int32_t index, double value) override { values_[index] = value; }
    void SetCount(int32_t count) { values_.SetCount(count, false); }
    void Assign(const IConstParamsValues& source);

private:
    Core::TDynamicVector<double, Core::CStepGrowthStrategy, Core::TMemoryCopier> values_;
};

using CConstParamsValuesMux = Containers::TConstValueVectorMux<double>;

// How inputs move during a block: vector k holds, for each input, the coefficient of order
// k + 1 (the step from frame to frame; the step's own step).
using IConstRampVectors = Containers::IConstVector<IConstParamsValues>;
using CRampVectors =
    CoreUtilities::TDynamicCollection<CDynamicParamsValues, IConstParamsValues, IConstRampVectors>;

// Drops the highest orders that hold nothing but zeros.
void TrimVariations(CRampVectors& ramps);

} // namespace Ardel::Audio::DSP
