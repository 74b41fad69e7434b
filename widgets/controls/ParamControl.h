// What stands between a widget and its parameter. A viewer tells the widget the parameter's
// position; a control also moves it.
#pragma once

#include "widgets/controls/ConnectedObject.h"
#include "widgets/controls/ParamViewerConfig.h"

namespace Ardel::DataModel::Controls {

// As a capture it tells of the widget's own gestures, which a mere viewer never makes.
class IParamViewer : public virtual Core::IConstCapture,
                     public virtual IParamViewerConfig,
                     public virtual IReverse {
public:
    virtual IConstCaptureParam& GetConnectedObject() const = 0;
    virtual double GetPosition() const = 0;              // 0 to 1
    virtual Core::IConstCapture& GetSourceCapture() = 0; // whether anybody edits the parameter
    virtual Core::IEventProvider& GetPositionChangedEvent() = 0;
};

// Every edit is a gesture: BeginCapture, SetPosition as often as needed, EndCapture. A gesture
// ends by itself when the control is connected to another parameter. Widgets, which have several
// ways to edit, begin and end it with a CHand for each.
class IParamControl : public virtual IParamViewer,
                      public virtual Core::ICapture,
                      public virtual Core::IEnable {
public:
    ICaptureParam& GetConnectedObject() const override = 0;
    virtual CControlGesture& GetGesture() = 0;

    // A disabled control ignores these.
    virtual void SetPosition(double position) = 0; // clamped to 0..1; ignored if not finite
    virtual void SetDefaultValue() = 0;

    // Shows the parameter as being edited until its next gesture ends.
    virtual void BeginSourceCapture() = 0;

    // In fine mode there are as many positions more as the ratio says. Without a positions
    // count the widget divides its movement by the ratio itself. A parameter of whole steps
    // may have no finer ones; the mode then stays off.
    virtual void SetFineMode(bool on) = 0;
    virtual bool IsFineMode() const = 0;
    virtual void SetFineRatio(int ratio) = 0; // below 1 counts as 1
    virtual int GetFineRatio() const = 0;

    virtual double GetPageFactor() const = 0; // steps that a page key goes at once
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
    ICaptureParam* target_;
    Core::CEnable enable_;
    int fineRatio_ = 10;
    bool fineMode_ = false;
    int coarseCount_ = -1; // of positions, wanted outside fine mode
};

void ResetToDefault(IParamControl& control); // a whole gesture

} // namespace Ardel::DataModel::Controls
