// A parameter that animates another parameter: each value set here makes the other one move there gradually.
#pragma once

#include "datamodel/CaptureObjectBase.h"
#include "datamodel/links/CaptureParamTimeLink.h"

namespace Ardel::DataModel::Objects {

// GetValue returns the target of the movement. If others change the animated parameter, its new value becomes
// the target. While this object is disabled, the animated parameter takes new values immediately.
class CCaptureParamAnimation : public TCaptureObjectBase<CParamKind>,
                               public virtual TWrapperOf<CParamKind>,
                               public virtual Core::TIConnect<ICaptureParam&>,
                               public virtual Core::IEnable,
                               public virtual IDisconnectAndPause,
                               public virtual System::IRefreshTime {
public:
    explicit CCaptureParamAnimation(System::ITimerProvider* timer) : link_(timer) { link_.SetEnabled(true); }
    ~CCaptureParamAnimation() override { Disconnect(); }

    void Connect(ICaptureParam& param) override;
    void Disconnect() override;

    double GetValue() const override { return value_; }
    void SetValue(double value) override; // only the animated parameter clamps the value
    void BeginCapture() override { SetCaptured(true); }
    void EndCapture() override { SetCaptured(false); }

    bool IsEnabled() const override { return animated_; }
    void SetEnabled(bool animated) override;
    Core::IEventProvider& GetEnableChangedEvent() override { return enableChanged_; }
    void SetDuration(int ms);
    void SetPaused(bool paused) override { link_.SetPaused(paused); }
    bool FinishMovement() override { return link_.FinishMovement(); }
    void SetRefreshTime(int ms) override { link_.SetRefreshTime(ms); }
    int GetRefreshTime() const override { return link_.GetRefreshTime(); }

private:
    void OnParamValueChanged();
    void OnParamInfoChanged();

    double value_ = 0;
    bool isSettingValue_ = false;
    bool animated_ = true;
    int durationMs_ = 250;
    Core::CEventProvider enableChanged_;
    CCaptureParamTimeLink link_; // its source is this object, its destination the animated parameter
    Core::TCommand<CCaptureParamAnimation> paramValueChanged_{this,
                                                              &CCaptureParamAnimation::OnParamValueChanged};
    Core::TCommand<CCaptureParamAnimation> paramInfoChanged_{this,
                                                             &CCaptureParamAnimation::OnParamInfoChanged};
};

} // namespace Ardel::DataModel::Objects
