// What objects that record another one over time have in common.
#pragma once

#include "datamodel/CaptureObjectBase.h"
#include "foundation/system/CpuWatch.h"
#include "foundation/system/RefreshTimer.h"

namespace Ardel::DataModel::Objects {

// Its value is the record itself, a function whose x is the time in seconds, from minus the
// duration to 0, which is now. Each tick adds the source's value, changed or not. Another
// duration or refresh time starts an empty record.
template <class SourceKind, class Kind, class Record>
class TRecordOverTime : public TCaptureObjectBase<Kind>,
                        public virtual TConstWrapperOf<Kind>,
                        public virtual System::IRefreshTime {
public:
    TRecordOverTime(const TRecordOverTime&) = delete;
    TRecordOverTime& operator=(const TRecordOverTime&) = delete;

    typename Kind::T GetValue() const override { return record_; }

    void SetDuration(int ms); // a negative one counts as 0
    int GetDuration() const { return durationMs_; }
    void SetRefreshTime(int ms) override; // at least 1
    int GetRefreshTime() const override { return timer_.GetRefreshTime(); }
    void SetPaused(bool paused) { paused_ = paused; } // time goes on and leaves a gap
    bool IsPaused() const { return paused_; }

protected:
    TRecordOverTime(System::ITimerProvider* timer, int refreshMs);
    virtual void Add(double seconds) = 0; // the source's present value

    TConstObjectOf<SourceKind>* source_ = nullptr;
    Record record_;

private:
    void OnTimer();
    void Resize();

    int durationMs_ = 0;
    bool paused_ = false;
    System::CPreciseCPUWatch watch_;
    System::TRefreshTimer<TRecordOverTime> timer_;
};

} // namespace Ardel::DataModel::Objects
