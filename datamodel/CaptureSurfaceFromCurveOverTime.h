// A surface that shows what a curve was during the last seconds.
#pragma once

#include "datamodel/RecordOverTime.h"
#include "math/SweptCurvesFunction.h"

namespace Ardel::DataModel::Objects {

class CCaptureSurfaceFromCurveOverTime final
    : public TRecordOverTime<CCurveKind, CSurfaceKind, Math::CSweptCurvesFunction> {
public:
    CCaptureSurfaceFromCurveOverTime(IConstCaptureCurve& curve, System::ITimerProvider* timer);
    void SetCurve(IConstCaptureCurve& curve);
    void Disconnect() override; // the record stays

private:
    void Add(double seconds) override;
};

} // namespace Ardel::DataModel::Objects
