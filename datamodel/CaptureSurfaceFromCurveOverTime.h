// A surface that records how a curve has changed during the last seconds.
#pragma once

#include "datamodel/RecordOverTime.h"
#include "math/SweptCurvesFunction.h"

namespace Ardel::DataModel::Objects {

class CCaptureSurfaceFromCurveOverTime final
    : public TRecordOverTime<CCurveKind, CSurfaceKind, Math::CSweptCurvesFunction> {
public:
    CCaptureSurfaceFromCurveOverTime(IConstCaptureCurve& curve, System::ITimerProvider* timer);
    void SetCurve(IConstCaptureCurve& curve);
    void Disconnect() override; // keeps the curves recorded so far

private:
    void AddSourceValue(double seconds) override;
};

} // namespace Ardel::DataModel::Objects
