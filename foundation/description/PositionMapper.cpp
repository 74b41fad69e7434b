/*
 * Converts values to control positions and back on linear, logarithmic and function-based scales.
 * Each PositionToValue quantizes its result, so a position between two steps still gives a value
 * that suits the parameter's type.
 */
#include "foundation/description/PositionMapper.h"

#include "foundation/core/Text.h"

#include <cmath>

namespace Ardel::DataModel::Objects {

double CRangeMapper::Quantize(double value) const {
    return Core::QuantizeParamValue(value, min_, max_, type_);
}

double CLinearPositionMapper::ValueToPosition(double value) const {
    return (Quantize(value) - GetMin()) * factor_;
}

double CLinearPositionMapper::PositionToValue(double position) const {
    return Quantize((GetMax() - GetMin()) * position + GetMin());
}

void CLogPositionMapper::UpdateFactor() {
    // The factor 1 avoids a division by zero when the range starts at 0 or is empty.
    factor_ = GetMin() == 0 || GetMin() == GetMax() ? 1 : 1 / std::log(GetMax() / GetMin());
}

double CLogPositionMapper::ValueToPosition(double value) const {
    if (GetMin() == 0) return value == GetMax() ? 1 : 0; // a logarithmic scale can't start at 0
    // From 20 to 20000, the value 200 is at log(10) / log(1000), a third of the way.
    return std::log(Quantize(value) / GetMin()) * factor_;
}

double CLogPositionMapper::PositionToValue(double position) const {
    // With a minimum of 0, pow(0, 0) is 1, so position 1 yields the maximum, while positions from
    // 0 up to 1 yield 0.
    return Quantize(std::pow(GetMin(), 1 - position) * std::pow(GetMax(), position));
}

double CFunctionPositionMapper::ValueToPosition(double value) const {
    return inverse_->Evaluate((Quantize(value) - GetMin()) * factor_);
}

double CFunctionPositionMapper::PositionToValue(double position) const {
    return Quantize((GetMax() - GetMin()) * curve_->Evaluate(position) + GetMin());
}

} // namespace Ardel::DataModel::Objects
