// A curve that shows what a parameter was during the last seconds.
#pragma once

#include "datamodel/RecordOverTime.h"
#include "math/SweptValues.h"

namespace Ardel::DataModel::Objects {

class CCurveFromParamOverTime final : public TRecordOverTime<CParamKind, CCurveKind, Math::CSweptValues> {
public:
    CCurveFromParamOverTime(IConstCaptureParam& param, System::ITimerProvider* timer);
    void SetParam(IConstCaptureParam& param);
    void Disconnect() override; // the record stays

private:
    void Add(double seconds) override;
};

} // namespace Ardel::DataModel::Objects
