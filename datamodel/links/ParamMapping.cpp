/*
 * Converts values between two parameters' ranges through a response function, and back through its
 * inverse. The comparison below lets links tell real changes from rounding errors before they
 * write.
 */
#include "datamodel/links/ParamMapping.h"

#include "math/FunctionsLibrary.h"

#include <algorithm>
#include <cmath>

namespace Ardel::DataModel::Objects {

using Math::FunctionsLibrary::Denormalize;
using Math::FunctionsLibrary::Normalize;

double CParamMapping::Map(const Math::IFunction& response, double value, const IConstParamInfo& from,
                          const IConstParamInfo& to) const {
    if (!normalized) {
        const double result = response.Evaluate(value);
        // Mirrors the result within the destination's range: from 0 to 10, 3 becomes 7.
        return reverse ? to.GetMin() + to.GetMax() - result : result;
    }
    const double result = response.Evaluate(Normalize(value, from.GetMin(), from.GetMax()));
    return Denormalize(reverse ? 1 - result : result, to.GetMin(), to.GetMax());
}

double CParamMapping::Unmap(const Math::IFunction& inverse, double value, const IConstParamInfo& from,
                            const IConstParamInfo& to) const {
    // Undoes the steps of Map in opposite order, so the reversal comes before the inverse
    // function.
    if (!normalized) return inverse.Evaluate(reverse ? to.GetMin() + to.GetMax() - value : value);
    const double result = Normalize(value, to.GetMin(), to.GetMax());
    return Denormalize(inverse.Evaluate(reverse ? 1 - result : result), from.GetMin(), from.GetMax());
}

bool DifferByRoundingOnly(double a, double b, const IConstParamInfo& info) {
    // Hosts round only parameters with smaller ranges. With a larger range, every difference counts.
    constexpr double widestHostRange = 100'000;
    if (a == b || info.GetMax() - info.GetMin() > widestHostRange) return false;
    // The minimum has the position 0, and the rounding error grows with the distance from it.
    const double distance = std::max(std::abs(a - info.GetMin()), std::abs(b - info.GetMin()));
    const double difference = std::abs(a - b);
    // In a range from 0 to 100, 50 and 50.00004 count as the same, since 0.00004 is below about
    // 0.00005, but 50 and 50.0001 don't. An infinite value makes the distance infinite too, so
    // without the finite check it would match any number.
    return std::isfinite(difference) && difference <= 1e-6 * distance;
}

void WriteIgnoringRounding(ICaptureParam& param, double value) {
    if (!DifferByRoundingOnly(param.GetValue(), value, param.GetInfo())) param.SetValue(value);
}

} // namespace Ardel::DataModel::Objects
