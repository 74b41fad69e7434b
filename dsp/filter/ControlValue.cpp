#include "dsp/filter/ControlValue.h"

#include <algorithm>

namespace Ardel::Audio::DSP {

using DataModel::Objects::CreateResponseCurveFunctions;
using DataModel::Objects::IConstParamInfo;
using Plugin::IMIDICCSetting;

double ParamValueToControlValue(const IConstParamInfo& info, const IMIDICCSetting& setting, double value) {
    const auto& mapper = info.GetPositionMapper();
    const double minPosition = mapper.ValueToPosition(setting.GetMin());
    const double maxPosition = mapper.ValueToPosition(setting.GetMax());
    double fraction = mapper.ValueToPosition(value) - minPosition;
    if (maxPosition != minPosition) fraction /= maxPosition - minPosition;
    return CreateResponseCurveFunctions(setting.GetCurve())
        .inverse->Evaluate(std::max(std::min(fraction, 1.0), 0.0));
}

double ControlValueToParamValue(const IConstParamInfo& info, const IMIDICCSetting& setting, double control) {
    const auto& mapper = info.GetPositionMapper();
    const double minPosition = mapper.ValueToPosition(setting.GetMin());
    const double maxPosition = mapper.ValueToPosition(setting.GetMax());
    const double fraction = CreateResponseCurveFunctions(setting.GetCurve()).direct->Evaluate(control);
    return mapper.PositionToValue(minPosition + fraction * (maxPosition - minPosition));
}

} // namespace Ardel::Audio::DSP
