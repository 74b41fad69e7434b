// Viewers and controls connect a widget to a text of the data model. They have the same interface as the text
// itself, so edit boxes and text drawers can use either.
#pragma once

#include "widgets/controls/ConnectedObject.h"

namespace Ardel::DataModel::Controls {

// IsCaptured and its events only cover the widget's own gestures, so a CStringViewer is never captured.
class CBaseStringViewer : public virtual IConstCaptureString {
public:
    const Objects::IConstStringInfo& GetInfo() const override { return object_->GetInfo(); }
    const char* GetValue() const override { return object_->GetValue(); }
    Core::IEventProvider& GetValueChangedEvent() override { return textChanged_; }
    Core::IEventProvider& GetBeginCaptureEvent() override { return gesture_.GetBeginCaptureEvent(); }
    Core::IEventProvider& GetEndCaptureEvent() override { return gesture_.GetEndCaptureEvent(); }
    bool IsCaptured() const override { return gesture_.IsCaptured(); }

protected:
    explicit CBaseStringViewer(IConstCaptureString& object) { object_.Connect(object); }
    void ConnectSource(IConstCaptureString& object);

    CControlGesture gesture_;

private:
    Core::CEventProvider textChanged_;
    TConnectedObject<CStringKind> object_{[this] { textChanged_.Notify(); }};
};

class CStringViewer final : public CBaseStringViewer, public virtual Core::TIConnect<IConstCaptureString&> {
public:
    explicit CStringViewer(IConstCaptureString& object) : CBaseStringViewer(object) {}
    void Connect(IConstCaptureString& object) override { ConnectSource(object); }
};

class CStringControl final : public CBaseStringViewer,
                             public virtual ICaptureString,
                             public virtual Core::TIConnect<ICaptureString&> {
public:
    explicit CStringControl(ICaptureString& object);
    void Connect(ICaptureString& object) override;
    CControlGesture& GetGesture() { return gesture_; }

    void SetValue(const char* text) override { target_->SetValue(text); }
    void BeginCapture() override { gesture_.BeginCapture(); }
    void EndCapture() override { gesture_.EndCapture(); }

private:
    ICaptureString* target_;
};

} // namespace Ardel::DataModel::Controls
