#include "dsp/filter/ControlValue.h"

#include <algorithm>

namespace Ardel::Audio::DSP {

using DataModel::Objects::IConstParamInfo;
using Plugin::IMIDICCSetting;

namespace {
struct CCurve {
    explicit CCurve(const IMIDICCSetting& setting) {
        DataModel::Objects::CreateResponseCurveFunctions(setting.GetCurve(), direct, inverse);
    }
    Math::IFunction* direct;
    Math::IFunction* inverse;
};
} // namespace

double ParamValueToControlValue(const IConstParamInfo& info, const IMIDICCSetting& setting, double value) {
    const auto& mapper = info.GetPositionMapper();
    const double first = mapper.ValueToPosition(setting.GetMin());
    const double last = mapper.ValueToPosition(setting.GetMax());
    double t = mapper.ValueToPosition(value) - first;
    if (last != first) t /= last - first;
    return CCurve(setting).inverse->Evaluate(std::max(std::min(t, 1.0), 0.0));
}

double ControlValueToParamValue(const IConstParamInfo& info, const IMIDICCSetting& setting, double control) {
    const auto& mapper = info.GetPositionMapper();
    const double first = mapper.ValueToPosition(setting.GetMin());
    const double last = mapper.ValueToPosition(setting.GetMax());
    return mapper.PositionToValue(first + CCurve(setting).direct->Evaluate(control) * (last - first));
}

} // namespace Ardel::Audio::DSP
