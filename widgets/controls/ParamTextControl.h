// Viewers convert a parameter's value to text. Controls also convert typed text to a value.
#pragma once

#include "foundation/description/ValueToText.h"
#include "widgets/controls/ConnectedObject.h"

namespace Ardel::DataModel::Controls {

// IsCaptured is true during every gesture on the parameter, also if another widget makes it.
class IParamTextViewer : public virtual TIConstCaptureValue<const char*> {
public:
    virtual IConstCaptureParam& GetConnectedObject() const = 0;
};

class IParamTextControl : public virtual IParamTextViewer, public virtual TICaptureValue<const char*> {
public:
    ICaptureParam& GetConnectedObject() const override = 0;
};

class CBaseParamTextViewer : public virtual IParamTextViewer {
public:
    CBaseParamTextViewer(const CBaseParamTextViewer&) = delete;
    CBaseParamTextViewer& operator=(const CBaseParamTextViewer&) = delete;

    // Changes to the formatter update the text immediately.
    Objects::CParamDataToText& GetFormatter() { return formatter_; }

    IConstCaptureParam& GetConnectedObject() const override { return object_.Get(); }
    const char* GetValue() const override { return text_.GetString(); } // valid until the text changes
    Core::IEventProvider& GetValueChangedEvent() override { return textChanged_; }
    Core::IEventProvider& GetBeginCaptureEvent() override {
        return object_.GetCapture().GetBeginCaptureEvent();
    }
    Core::IEventProvider& GetEndCaptureEvent() override { return object_.GetCapture().GetEndCaptureEvent(); }
    bool IsCaptured() const override { return object_.IsCaptured(); }

protected:
    explicit CBaseParamTextViewer(IConstCaptureParam& object);
    void ConnectSource(IConstCaptureParam& object);
    void UpdateText();

    Objects::CParamDataToText formatter_{"%.1f", false, "{text_value} {unit}"};
    Core::CCharString text_;
    Core::CEventProvider textChanged_;

private:
    void OnInfoChanged();

    using Command = Core::TCommand<CBaseParamTextViewer>;
    TConnectedObject<CParamKind> object_{[this] { UpdateText(); }};
    Command formatterChanged_{this, &CBaseParamTextViewer::UpdateText};
    Command infoChanged_{this, &CBaseParamTextViewer::OnInfoChanged};
    std::optional<CoreUtilities::CCallbackHelper> infoListener_;
};

class CParamTextViewer final : public CBaseParamTextViewer,
                               public virtual Core::TIConnect<IConstCaptureParam&> {
public:
    explicit CParamTextViewer(IConstCaptureParam& object) : CBaseParamTextViewer(object) {}
    void Connect(IConstCaptureParam& object) override { ConnectSource(object); }
};

class CParamTextControl final : public CBaseParamTextViewer,
                                public virtual IParamTextControl,
                                public virtual Core::TIConnect<ICaptureParam&> {
public:
    explicit CParamTextControl(ICaptureParam& object);
    void Connect(ICaptureParam& object) override;
    ICaptureParam& GetConnectedObject() const override { return *target_; }
    CControlGesture& GetGesture() { return gesture_; } // only this control's gestures, unlike IsCaptured()
    // Typed texts are converted by the control's own formatter unless another one is set.
    void SetTypedTextFormatter(const Objects::IParamValueToText& formatter) {
        typedTextFormatter_ = &formatter;
    }

    // Changes the parameter if the text can be converted. In any case, GetValue then returns the text of the
    // parameter's value, not the typed text.
    void SetValue(const char* text) override;

    // EndCapture also ends a gesture that somebody else has begun on the parameter.
    void BeginCapture() override;
    void EndCapture() override;

private:
    ICaptureParam* target_;
    const Objects::IParamValueToText* typedTextFormatter_ = &formatter_;
    CControlGesture gesture_;
};

} // namespace Ardel::DataModel::Controls
