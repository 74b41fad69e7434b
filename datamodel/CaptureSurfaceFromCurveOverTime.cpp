#include "datamodel/CaptureSurfaceFromCurveOverTime.h"

#include "foundation/functions/ConstantFunction.h"

namespace Ardel::DataModel::Objects {

CCaptureSurfaceFromCurveOverTime::CCaptureSurfaceFromCurveOverTime(IConstCaptureCurve& curve,
                                                                   System::ITimerProvider* timer)
    : TRecordOverTime(timer, 100) {
    SetCurve(curve);
}

void CCaptureSurfaceFromCurveOverTime::SetCurve(IConstCaptureCurve& curve) {
    const IConstCurveInfo& info = curve.GetInfo();
    source_ = &curve;
    record_.SetDefaultFunction(Math::CConstantFunction(info.GetYParamInfo().GetDefaultValue()));
    info_.SetYParamInfo(info.GetXParamInfo());
    info_.SetZParamInfo(info.GetYParamInfo());
    valueChanged_.Notify();
}

void CCaptureSurfaceFromCurveOverTime::Disconnect() {
    source_ = nullptr;
    record_.SetDefaultFunction(Math::CConstantFunction(0));
    valueChanged_.Notify();
}

void CCaptureSurfaceFromCurveOverTime::AddSourceValue(double seconds) {
    record_.AddCurve(seconds, source_->GetValue());
}

} // namespace Ardel::DataModel::Objects
