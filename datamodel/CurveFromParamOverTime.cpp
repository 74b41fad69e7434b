#include "datamodel/CurveFromParamOverTime.h"

namespace Ardel::DataModel::Objects {

CCurveFromParamOverTime::CCurveFromParamOverTime(IConstCaptureParam& param, System::ITimerProvider* timer)
    : TRecordOverTime(timer, 50) {
    SetParam(param);
}

void CCurveFromParamOverTime::SetParam(IConstCaptureParam& param) {
    source_ = &param;
    record_.SetDefaultValue(param.GetInfo().GetDefaultValue());
    info_.SetYParamInfo(param.GetInfo());
}

void CCurveFromParamOverTime::Disconnect() {
    source_ = nullptr;
    record_.SetDefaultValue(0);
}

void CCurveFromParamOverTime::AddSourceValue(double seconds) {
    record_.AddPoint(seconds, source_->GetValue());
}

} // namespace Ardel::DataModel::Objects
