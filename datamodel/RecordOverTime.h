// The base class of objects that record how another one changes over time.
#pragma once

#include "datamodel/CaptureObjectBase.h"
#include "foundation/system/CpuWatch.h"
#include "foundation/system/RefreshTimer.h"

namespace Ardel::DataModel::Objects {

// The value is a function whose x is the time in seconds, from minus the duration to 0 (now). Each timer tick
// adds the source's value. Changing the duration or the refresh time clears the record.
template <class SourceKind, class Kind, class Record>
class TRecordOverTime : public TCaptureObjectBase<Kind>,
                        public virtual TConstWrapperOf<Kind>,
                        public virtual System::IRefreshTime {
public:
    TRecordOverTime(const TRecordOverTime&) = delete;
    TRecordOverTime& operator=(const TRecordOverTime&) = delete;

    typename Kind::T GetValue() const override { return record_; }

    void SetDuration(int ms); // negative values count as 0
    int GetDuration() const { return durationMs_; }
    void SetRefreshTime(int ms) override; // values below 1 count as 1
    int GetRefreshTime() const override { return timer_.GetRefreshTime(); }
    void SetPaused(bool paused) { paused_ = paused; } // during a pause nothing is recorded, but time passes
    bool IsPaused() const { return paused_; }

protected:
    TRecordOverTime(System::ITimerProvider* timer, int refreshMs);
    virtual void AddSourceValue(double seconds) = 0; // `seconds` have passed since this object was created

    TConstObjectOf<SourceKind>* source_ = nullptr;
    Record record_;

private:
    void OnTimer();
    void ResizeRecord();

    int durationMs_ = 0;
    bool paused_ = false;
    System::CPreciseCPUWatch watch_;
    System::TRefreshTimer<TRecordOverTime> timer_;
};

} // namespace Ardel::DataModel::Objects
