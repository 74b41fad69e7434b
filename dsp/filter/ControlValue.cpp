#include "dsp/filter/ControlValue.h"

#include <algorithm>

namespace Ardel::Audio::DSP {

using DataModel::Objects::CreateResponseCurveFunctions;
using DataModel::Objects::IConstParamInfo;
using Plugin::IMIDICCSetting;

double ParamValueToControlValue(const IConstParamInfo& info, const IMIDICCSetting& setting, double value) {
    const auto& mapper = info.GetPositionMapper();
    const double first = mapper.ValueToPosition(setting.GetMin());
    const double last = mapper.ValueToPosition(setting.GetMax());
    double t = mapper.ValueToPosition(value) - first;
    if (last != first) t /= last - first;
    return CreateResponseCurveFunctions(setting.GetCurve())
        .inverse->Evaluate(std::max(std::min(t, 1.0), 0.0));
}

double ControlValueToParamValue(const IConstParamInfo& info, const IMIDICCSetting& setting, double control) {
    const auto& mapper = info.GetPositionMapper();
    const double first = mapper.ValueToPosition(setting.GetMin());
    const double last = mapper.ValueToPosition(setting.GetMax());
    const double t = CreateResponseCurveFunctions(setting.GetCurve()).direct->Evaluate(control);
    return mapper.PositionToValue(first + t * (last - first));
}

} // namespace Ardel::Audio::DSP
