// Viewers and controls connect a widget to a parameter. Both convert the parameter's value to a position on
// the widget; a control can also change the value.
#pragma once

#include "widgets/controls/ConnectedObject.h"
#include "widgets/controls/ParamViewerConfig.h"

namespace Ardel::DataModel::Controls {

// IsCaptured only covers the widget's own gestures, GetSourceCapture all gestures on the parameter.
class IParamViewer : public virtual Core::IConstCapture,
                     public virtual IParamViewerConfig,
                     public virtual IReverse {
public:
    virtual IConstCaptureParam& GetConnectedObject() const = 0;
    virtual double GetPosition() const = 0; // 0 to 1
    virtual Core::IConstCapture& GetSourceCapture() = 0;
    virtual Core::IEventProvider& GetPositionChangedEvent() = 0;
};

// To edit the parameter, call BeginCapture, then SetPosition as often as needed, then EndCapture. If several
// inputs may be used at the same time, such as the mouse and the keyboard, use a CInputGesture for each
// instead. The gesture ends automatically when the control is connected to another parameter.
class IParamControl : public virtual IParamViewer,
                      public virtual Core::ICapture,
                      public virtual Core::IEnable {
public:
    ICaptureParam& GetConnectedObject() const override = 0;
    virtual CControlGesture& GetGesture() = 0;

    // A disabled control ignores both calls.
    virtual void SetPosition(double position) = 0; // clamped to 0..1; ignored if not finite
    virtual void SetDefaultValue() = 0;

    // Marks GetSourceCapture(), but not the parameter, as captured until the parameter's next gesture ends.
    virtual void BeginSourceCapture() = 0;

    // Fine mode divides the step from one position to the next by the fine ratio. If the positions are
    // continuous, the widget must divide its movements itself. The mode stays off if the parameter has too
    // few values for the additional positions.
    virtual void SetFineMode(bool on) = 0;
    virtual bool IsFineMode() const = 0;
    virtual void SetFineRatio(int ratio) = 0; // values below 1 are taken as 1
    virtual int GetFineRatio() const = 0;

    virtual double GetPageFactor() const = 0; // the number of steps that a page key moves by
};

class CBaseParamViewer : public CParamViewerConfig, public virtual IParamViewer {
public:
    IConstCaptureParam& GetConnectedObject() const override { return object_.Get(); }
    double GetPosition() const override { return position_; }
    Core::IConstCapture& GetSourceCapture() override { return object_.GetCapture(); }
    Core::IEventProvider& GetPositionChangedEvent() override { return positionChanged_; }

    Core::IEventProvider& GetBeginCaptureEvent() override { return gesture_.GetBeginCaptureEvent(); }
    Core::IEventProvider& GetEndCaptureEvent() override { return gesture_.GetEndCaptureEvent(); }
    bool IsCaptured() const override { return gesture_.IsCaptured(); }

protected:
    explicit CBaseParamViewer(IConstCaptureParam& object);
    void ConnectSource(IConstCaptureParam& object);

    CControlGesture gesture_;
    TConnectedObject<CParamKind> object_{[this] { UpdatePosition(); }};

private:
    void UpdatePosition();

    double position_ = 0;
    Core::CEventProvider positionChanged_;
    Core::TCommand<CBaseParamViewer> mappingListener_{this, &CBaseParamViewer::UpdatePosition};
};

class CParamViewer final : public CBaseParamViewer, public virtual Core::TIConnect<IConstCaptureParam&> {
public:
    explicit CParamViewer(IConstCaptureParam& object) : CBaseParamViewer(object) {}
    void Connect(IConstCaptureParam& object) override { ConnectSource(object); }
};

class CParamControl final : public CBaseParamViewer,
                            public virtual IParamControl,
                            public virtual Core::TIConnect<ICaptureParam&> {
public:
    explicit CParamControl(ICaptureParam& object);
    void Connect(ICaptureParam& object) override;
    ICaptureParam& GetConnectedObject() const override { return *target_; }
    CControlGesture& GetGesture() override { return gesture_; }

    void SetPosition(double position) override;
    void SetDefaultValue() override;
    void BeginCapture() override { gesture_.BeginCapture(); }
    void EndCapture() override { gesture_.EndCapture(); }
    void BeginSourceCapture() override { object_.GetCapture().BeginCapture(); }

    void SetPositionsCount(int count) override;
    void SetFineMode(bool on) override;
    bool IsFineMode() const override { return fineMode_; }
    void SetFineRatio(int ratio) override;
    int GetFineRatio() const override { return fineRatio_; }
    double GetPageFactor() const override { return 5; }

    bool IsEnabled() const override { return enable_.IsEnabled(); }
    void SetEnabled(bool enabled) override { enable_.SetEnabled(enabled); }
    Core::IEventProvider& GetEnableChangedEvent() override { return enable_.GetEnableChangedEvent(); }

private:
    double GetFinePositionsCount() const;

    ICaptureParam* target_;
    Core::CEnable enable_;
    int fineRatio_ = 10;
    bool fineMode_ = false;
    int coarseCount_ = -1; // the positions count to restore when fine mode is switched off
};

// Makes a complete gesture. SetDefaultValue is for use within a gesture.
void ResetToDefault(IParamControl& control);

} // namespace Ardel::DataModel::Controls
