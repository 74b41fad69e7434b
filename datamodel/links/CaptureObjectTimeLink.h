// Links whose destination moves to the source's value over some time.
#pragma once

#include "datamodel/links/CaptureObjectLink.h"
#include "foundation/system/CpuWatch.h"
#include "foundation/system/RefreshTimer.h"

#include <algorithm>

namespace Ardel::DataModel {

// Each change of the source starts a new movement from where the destination is. A gesture
// that ends during a movement ends on the destination when that has arrived.
//
// Derived links say how a value of their kind moves, and call Disconnect in their destructor.
template <class S, class D>
class TCaptureObjectTimeLink : public TBaseCaptureObjectLink<S, D>, public virtual System::IRefreshTime {
    using Base = TBaseCaptureObjectLink<S, D>;

public:
    explicit TCaptureObjectTimeLink(System::ITimerProvider* timer)
        : timer_(*timer, this, &TCaptureObjectTimeLink::OnTimer) {}

    // 0 or less: the destination follows at once.
    void SetDuration(int ms) {
        const bool finish = durationMs_ > 0 && ms <= 0 && !this->paused_;
        durationMs_ = ms;
        if (finish) OnTimer();
    }
    void SetRefreshTime(int ms) override { timer_.SetRefreshTime(ms); }
    int GetRefreshTime() const override { return timer_.GetRefreshTime(); }

protected:
    // Notes where a movement begins and ends. Answers whether there is any way to go.
    virtual bool Prepare() = 0;
    // Moves the destination to a part of the way, from 0 to 1. Answers whether there is still some left.
    virtual bool Step(double t) = 0;

    bool IsMoving() const { return animating_; }
    bool IsInStep() const { return inStep_; }

    void ForwardValue() override {
        watch_.Start();
        animating_ = Prepare();
        if (!animating_) EndMovement();
        if (durationMs_ <= 0) OnTimer();
    }
    void OnSourceCaptured() override {
        if (this->destinationCaptured_) return;
        Base::OnSourceCaptured();
        releasePending_ = false;
    }
    void OnSourceReleased() override {
        if (!this->destinationCaptured_) return;
        if (animating_)
            releasePending_ = true;
        else
            Base::OnSourceReleased();
    }
    void OnDestinationDetach() override { animating_ = false; } // it was the old one's movement

private:
    void OnTimer() {
        if (!animating_) return;
        const double t = durationMs_ > 0 ? std::clamp(watch_.GetElapsedMs() / durationMs_, 0.0, 1.0) : 1;
        const bool last = t >= 1;
        if (last) animating_ = false;
        const bool outer = std::exchange(inStep_, true);
        const bool more = Step(t);
        inStep_ = outer;
        // A destination that can't take the target is left where it is at the end.
        if (more && !last) return;
        if (last && animating_) return; // the step has made the source start a new movement
        EndMovement();
    }
    void EndMovement() {
        animating_ = false;
        if (std::exchange(releasePending_, false)) this->ReleaseDestination();
    }

    System::CPreciseCPUWatch watch_;
    bool animating_ = false;
    bool inStep_ = false;
    bool releasePending_ = false;
    double durationMs_ = 250;
    System::TRefreshTimer<TCaptureObjectTimeLink> timer_;
};

} // namespace Ardel::DataModel
