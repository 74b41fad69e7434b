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
        return reverse ? to.GetMin() + to.GetMax() - result : result;
    }
    const double result = response.Evaluate(Normalize(value, from.GetMin(), from.GetMax()));
    return Denormalize(reverse ? 1 - result : result, to.GetMin(), to.GetMax());
}

double CParamMapping::Unmap(const Math::IFunction& inverse, double value, const IConstParamInfo& from,
                            const IConstParamInfo& to) const {
    if (!normalized) return inverse.Evaluate(reverse ? to.GetMin() + to.GetMax() - value : value);
    const double result = Normalize(value, to.GetMin(), to.GetMax());
    return Denormalize(inverse.Evaluate(reverse ? 1 - result : result), from.GetMin(), from.GetMax());
}

// The error grows with the distance from the minimum, a position of 0. Very wide ranges are those of a
// skin's own parameters, which no host ever sees: every difference counts there.
bool DifferByRoundingOnly(double a, double b, const IConstParamInfo& info) {
    constexpr double widestOfHosts = 100'000;
    if (a == b || info.GetMax() - info.GetMin() > widestOfHosts) return false;
    const double distance = std::max(std::abs(a - info.GetMin()), std::abs(b - info.GetMin()));
    return std::abs(a - b) <= 1e-6 * distance;
}

void WriteParam(ICaptureParam& param, double value) {
    if (!DifferByRoundingOnly(param.GetValue(), value, param.GetInfo())) param.SetValue(value);
}

} // namespace Ardel::DataModel::Objects
