// A link that moves its destination to the source's value in a straight line over some time.
#pragma once

#include "datamodel/links/CaptureObjectLink.h"
#include "foundation/system/CpuWatch.h"
#include "foundation/system/RefreshTimer.h"

namespace Ardel::DataModel::Objects {

// Each change of the source starts a new movement from where the destination is. A gesture
// that ends during a movement ends on the destination when that has arrived.
class CCaptureParamTimeLink : public TBaseCaptureObjectLink<IConstCaptureParam, ICaptureParam>,
                              public virtual System::IRefreshTime {
public:
    explicit CCaptureParamTimeLink(System::ITimerProvider* timer)
        : timer_(*timer, this, &CCaptureParamTimeLink::OnTimer) {}
    ~CCaptureParamTimeLink() override { Disconnect(); }

    void SetDuration(int ms); // 0 or less: the destination follows at once
    void SetRefreshTime(int ms) override { timer_.SetRefreshTime(ms); }
    int GetRefreshTime() const override { return timer_.GetRefreshTime(); }

    // Whether the destination's present value is the link's doing.
    bool IsOwnStep() const;

protected:
    void ForwardValue() override;
    void OnSourceCaptured() override;
    void OnSourceReleased() override;
    void OnDestinationDetach() override { animating_ = false; } // it was the old one's movement

private:
    bool Prepare();
    bool Step(double t);
    void OnTimer();
    void EndMovement();

    System::CPreciseCPUWatch watch_;
    bool animating_ = false;
    bool inStep_ = false;
    bool releasePending_ = false;
    double durationMs_ = 250;
    double start_ = 0;
    double target_ = 0;
    double written_ = 0; // by the latest step
    System::TRefreshTimer<CCaptureParamTimeLink> timer_;
};

} // namespace Ardel::DataModel::Objects
