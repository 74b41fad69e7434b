// The parameter: a number kept within the range of its description.
#pragma once

#include "datamodel/CaptureObjectBase.h"

namespace Ardel::DataModel::Objects {

// The nearest value in the description's range. Not-a-number passes.
double ClampToRange(double value, const IConstParamInfo& info);

// A new one has the range [0, 0]. A change of the range moves the value along.
class CCaptureParam : public TCaptureObjectBase<CParamKind>, public virtual ICaptureParam {
public:
    CCaptureParam() { info_.GetInfoChangedEvent().AddListener(infoChanged_); }

    double GetValue() const override { return value_; }
    void SetValue(double value) override;
    void BeginCapture() override { SetCaptured(true); }
    void EndCapture() override { SetCaptured(false); }

    // Notified at every set, changed or not.
    Core::IEventProvider& GetValueSetEvent() { return valueSet_; }

private:
    void OnInfoChanged() { Store(value_); }
    void Store(double value);

    double value_ = 0;
    Core::CEventProvider valueSet_;
    Core::TCommand<CCaptureParam> infoChanged_{this, &CCaptureParam::OnInfoChanged};
};

} // namespace Ardel::DataModel::Objects
