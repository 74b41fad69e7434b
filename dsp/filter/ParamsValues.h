// Vectors with one value for each parameter, in the order of the parameter descriptions.
#pragma once

#include "foundation/containers/Collections.h"
#include "foundation/containers/Views.h"

#include <vector>

namespace Ardel::Audio::DSP {

using IConstParamsValues = Containers::IConstValueVector<double>;
using IParamsValues = Containers::IValueVector<double>;

// A vector of fixed length. For invalid indexes, GetValue returns 0, and SetValue does nothing.
class CParamsValues : public virtual IParamsValues {
public:
    explicit CParamsValues(int32_t count = 0, const double* initial = nullptr);
    explicit CParamsValues(const IConstParamsValues& source);

    int32_t GetCount() const override { return static_cast<int32_t>(values_.size()); }
    double GetValue(int32_t index) const override { return IsValidIndex(index) ? values_[AsSize(index)] : 0; }
    void SetValue(int32_t index, double value) override {
        if (IsValidIndex(index)) values_[AsSize(index)] = value;
    }

private:
    static size_t AsSize(int32_t index) { return static_cast<size_t>(index); }
    bool IsValidIndex(int32_t index) const { return index >= 0 && index < GetCount(); }

    std::vector<double> values_;
};

// A vector that can grow and doesn't check indexes. SetCount and Assign allocate memory only if the count
// exceeds all earlier ones, so that they can be used while audio is processed. New values are undefined.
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

constexpr bool KeepMemory = false; // for SetCount, which could otherwise free unused memory

// How inputs change during a block: vector 0 contains the step of each input from frame to frame, vector 1
// the change of that step with each frame, and so on.
using IConstRampVectors = Containers::IConstVector<IConstParamsValues>;
using CRampVectors =
    CoreUtilities::TDynamicCollection<CDynamicParamsValues, IConstParamsValues, IConstRampVectors>;

// Removes the last vectors if they contain only zeros.
void TrimVariations(CRampVectors& ramps);

} // namespace Ardel::Audio::DSP
