#include "datamodel/RecordOverTime.h"

#include "math/SweptCurvesFunction.h"
#include "math/SweptValues.h"

#include <algorithm>

namespace Ardel::DataModel::Objects {

template <class SourceKind, class Kind, class Record>
TRecordOverTime<SourceKind, Kind, Record>::TRecordOverTime(System::ITimerProvider* timer, int refreshMs)
    : timer_(*timer, this, &TRecordOverTime::OnTimer, refreshMs) {
    SetDuration(10000);
    watch_.Start();
}

template <class SourceKind, class Kind, class Record>
void TRecordOverTime<SourceKind, Kind, Record>::SetDuration(int ms) {
    durationMs_ = std::max(ms, 0);
    record_.SetDuration(durationMs_ * 0.001);
    ResizeRecord();
    this->info_.SetXParamInfo(CParamInfo(ParamContinuous, durationMs_ * -0.001, 0, 0, "time", "s", ""));
    this->valueChanged_.Notify();
}

template <class SourceKind, class Kind, class Record>
void TRecordOverTime<SourceKind, Kind, Record>::SetRefreshTime(int ms) {
    timer_.SetRefreshTime(std::max(ms, 1));
    ResizeRecord();
}

// The number isn't limited here, since record_ limits its size itself.
template <class SourceKind, class Kind, class Record>
void TRecordOverTime<SourceKind, Kind, Record>::ResizeRecord() {
    record_.Resize(static_cast<unsigned>(durationMs_ / GetRefreshTime()));
}

template <class SourceKind, class Kind, class Record>
void TRecordOverTime<SourceKind, Kind, Record>::OnTimer() {
    if (paused_ || !source_) return;
    AddSourceValue(watch_.GetElapsedMs() * 0.001);
    this->valueChanged_.Notify();
}

template class TRecordOverTime<CParamKind, CCurveKind, Math::CSweptValues>;
template class TRecordOverTime<CCurveKind, CSurfaceKind, Math::CSweptCurvesFunction>;

} // namespace Ardel::DataModel::Objects
