// A curve that records how a parameter has changed during the last seconds.
#pragma once

#include "datamodel/RecordOverTime.h"
#include "math/SweptValues.h"

#include <optional>

namespace Ardel::DataModel::Objects {

class CCurveFromParamOverTime final : public TRecordOverTime<CParamKind, CCurveKind, Math::CSweptValues> {
public:
    CCurveFromParamOverTime(IConstCaptureParam& param, System::ITimerProvider* timer);
    void SetParam(IConstCaptureParam& param);
    void Disconnect() override; // keeps the values recorded so far

private:
    void AddSourceValue(double seconds) override;
    void OnSourceInfoChanged();

    Core::TCommand<CCurveFromParamOverTime> sourceInfoChanged_{this,
                                                               &CCurveFromParamOverTime::OnSourceInfoChanged};
    std::optional<CoreUtilities::CCallbackHelper> sourceInfoListener_;
};

} // namespace Ardel::DataModel::Objects
