// Parameters as texts: a viewer keeps the text of the value, a control takes a typed one.
#pragma once

#include "foundation/description/ValueToText.h"
#include "widgets/controls/ConnectedObject.h"

namespace Ardel::DataModel::Controls {

// As a capture it tells whether anybody edits the parameter.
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

    // How the text is made; the widget may set it up and the text follows.
    Objects::CParamDataToText& GetFormatter() { return formatter_; }

    IConstCaptureParam& GetConnectedObject() const override { return object_.Get(); }
    const char* GetValue() const override { return text_.GetString(); } // until it changes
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
    CControlGesture& GetGesture() { return gesture_; } // the control's own

    // Whatever was typed, the text of the parameter's value takes its place.
    void SetValue(const char* text) override;

    // Ends the gesture on the parameter whoever began it.
    void BeginCapture() override;
    void EndCapture() override;

private:
    ICaptureParam* target_;
    CControlGesture gesture_;
};

} // namespace Ardel::DataModel::Controls
