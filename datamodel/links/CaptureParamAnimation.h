// Stands in front of a parameter: what is written here reaches it as a movement.
#pragma once

#include "datamodel/CaptureObjectBase.h"
#include "datamodel/links/CaptureParamTimeLink.h"

namespace Ardel::DataModel::Objects {

// Its value is where the parameter is going; changes that come from elsewhere are taken over
// without a movement. Enabled means animated: a disabled one passes values on at once.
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
    void SetValue(double value) override; // not clamped; the parameter does that
    void BeginCapture() override { SetCaptured(true); }
    void EndCapture() override { SetCaptured(false); }

    bool IsEnabled() const override { return animated_; }
    void SetEnabled(bool animated) override;
    Core::IEventProvider& GetEnableChangedEvent() override { return enableChanged_; }
    void SetDuration(int ms);
    void SetPaused(bool paused) override { link_.SetPaused(paused); }
    void SetRefreshTime(int ms) override { link_.SetRefreshTime(ms); }
    int GetRefreshTime() const override { return link_.GetRefreshTime(); }

private:
    void OnParamValueChanged();
    void OnParamInfoChanged();

    double value_ = 0;
    bool settingValue_ = false;
    bool animated_ = true;
    int durationMs_ = 250;
    Core::CEventProvider enableChanged_;
    CCaptureParamTimeLink link_; // from here to the parameter
    Core::TCommand<CCaptureParamAnimation> paramValueChanged_{this,
                                                              &CCaptureParamAnimation::OnParamValueChanged};
    Core::TCommand<CCaptureParamAnimation> paramInfoChanged_{this,
                                                             &CCaptureParamAnimation::OnParamInfoChanged};
};

} // namespace Ardel::DataModel::Objects
