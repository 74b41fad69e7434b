// A link that moves its destination to the source's value in a straight line over some time.
#pragma once

#include "datamodel/links/CaptureObjectLink.h"
#include "foundation/system/CpuWatch.h"
#include "foundation/system/ThreadInvoker.h"

namespace Ardel::DataModel::Objects {

// Each change of the source starts a new movement from where the destination is. A gesture
// that ends during a movement ends on the destination when that has arrived.
class CCaptureParamTimeLink : public TBaseCaptureObjectLink<IConstCaptureParam, ICaptureParam>,
                              public virtual System::IRefreshTime {
public:
    explicit CCaptureParamTimeLink(System::ITimerProvider* timer);
    ~CCaptureParamTimeLink() override;

    void SetDuration(int ms); // 0 or less: the destination follows at once
    void SetRefreshTime(int ms) override;
    int GetRefreshTime() const override { return refreshMs_; }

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
    System::ITimerProvider* const timer_;
    double durationMs_ = 250;
    int refreshMs_ = System::DefaultRefreshMs;
    double start_ = 0;
    double target_ = 0;
    double written_ = 0; // by the latest step
    Core::TCommand<CCaptureParamTimeLink> tick_{this, &CCaptureParamTimeLink::OnTimer};
};

} // namespace Ardel::DataModel::Objects
