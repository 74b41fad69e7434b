// Links whose destination moves gradually to the source's value.
#pragma once

#include "datamodel/links/CaptureObjectLink.h"
#include "foundation/system/CpuWatch.h"
#include "foundation/system/RefreshTimer.h"

#include <algorithm>

namespace Ardel::DataModel {

// Each change of the source starts a new movement from the destination's current value. If the source's
// gesture ends during a movement, the destination's gesture ends together with the movement.
//
// Derived links implement the movement for their kind of value, and must call Disconnect in their destructor.
template <class S, class D>
class TCaptureObjectTimeLink : public TBaseCaptureObjectLink<S, D>, public virtual System::IRefreshTime {
    using Base = TBaseCaptureObjectLink<S, D>;

public:
    explicit TCaptureObjectTimeLink(System::ITimerProvider* timer)
        : timer_(*timer, this, &TCaptureObjectTimeLink::OnTimer) {}

    // With a duration of 0 or less, the destination follows immediately.
    void SetDuration(int ms) {
        const bool mustFinishMovement = durationMs_ > 0 && ms <= 0 && !this->paused_;
        durationMs_ = ms;
        if (mustFinishMovement) OnTimer();
    }
    bool FinishMovement() override {
        constexpr double end = 1;
        return MoveTo(end);
    }
    void SetRefreshTime(int ms) override { timer_.SetRefreshTime(ms); }
    int GetRefreshTime() const override { return timer_.GetRefreshTime(); }

protected:
    // Stores where a movement starts and ends. Returns false if there is nothing to move.
    virtual bool Prepare() = 0;
    // Moves the destination to the part `t` of the way (0 to 1). Returns false if it has reached the target.
    virtual bool Step(double t) = 0;

    bool IsMoving() const { return animating_; }
    void StopMoving() { animating_ = false; }
    bool IsInStep() const { return inStep_; }

    void ForwardValue() override {
        watch_.Start();
        animating_ = Prepare();
        if (!animating_) EndMovement();
        if (durationMs_ <= 0) OnTimer();
    }
    void OnSourceCaptured() override {
        // The previous gesture on the destination may still be open, because it ends with the movement. It is
        // not prolonged when the source's next gesture begins.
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
    void OnDestinationDetach() override { animating_ = false; }

private:
    void OnTimer() {
        MoveTo(durationMs_ > 0 ? std::clamp(watch_.GetElapsedMs() / durationMs_, 0.0, 1.0) : 1);
    }
    // Moves the destination to the part `t` of the way. Returns false if there is nothing to move.
    bool MoveTo(double t) {
        if (!this->IsEnabled()) animating_ = false;
        if (!animating_ || this->paused_) return false;
        const bool isLastStep = t >= 1;
        // A step may change the source, through other links. ForwardValue then begins a new movement, which
        // sets animating_ again, and may call this function before Step returns.
        if (isLastStep) animating_ = false;
        const bool wasInStep = std::exchange(inStep_, true);
        const bool isTargetReached = !Step(t);
        inStep_ = wasInStep;
        // The last step may miss the target, because the destination's range may exclude it. An earlier step
        // may find it reached, for example because the user has set the destination to it.
        const bool isOver = isTargetReached || isLastStep;
        const bool hasNewMovementBegun = isLastStep && animating_;
        if (isOver && !hasNewMovementBegun) EndMovement();
        return true;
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
