// Parameters: numbers that are clamped to the range in their description.
#pragma once

#include "datamodel/CaptureObjectBase.h"

namespace Ardel::DataModel::Objects {

// NaN is returned unchanged.
double ClampToRange(double value, const IConstParamInfo& info);

// The range is [0, 0] until the description is set. If the range changes, the value is clamped again.
class CCaptureParam : public TCaptureObjectBase<CParamKind>, public virtual ICaptureParam {
public:
    CCaptureParam() { info_.GetInfoChangedEvent().AddListener(infoChanged_); }

    double GetValue() const override { return value_; }
    void SetValue(double value) override;
    void BeginCapture() override { SetCaptured(true); }
    void EndCapture() override { SetCaptured(false); }

    // Notified by each call of SetValue, even if the value stays the same.
    Core::IEventProvider& GetValueSetEvent() { return valueSet_; }

private:
    void OnInfoChanged() { StoreClamped(value_); }
    void StoreClamped(double value);

    double value_ = 0;
    Core::CEventProvider valueSet_;
    Core::TCommand<CCaptureParam> infoChanged_{this, &CCaptureParam::OnInfoChanged};
};

} // namespace Ardel::DataModel::Objects
