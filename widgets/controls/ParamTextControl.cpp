#include "widgets/controls/ParamTextControl.h"

#include "datamodel/CaptureParam.h"

namespace Ardel::DataModel::Controls {

CBaseParamTextViewer::CBaseParamTextViewer(IConstCaptureParam& object) {
    ConnectSource(object);
    if (object.GetInfo().GetType() != Objects::ParamContinuous) formatter_.SetNumberFormat("%.0f");
    formatter_.GetChangedEvent().AddListener(formatterChanged_);
}

void CBaseParamTextViewer::ConnectSource(IConstCaptureParam& object) {
    object_.Connect(object);
    infoListener_.emplace(&object.GetInfo().GetInfoChangedEvent(), &infoChanged_);
    OnInfoChanged();
}

void CBaseParamTextViewer::OnInfoChanged() {
    formatter_.SetParamInfo(object_->GetInfo());
    UpdateText();
}

void CBaseParamTextViewer::UpdateText() {
    Core::CCharString text = formatter_.ValueToText(object_->GetValue());
    if (text == text_) return;
    text_ = std::move(text);
    textChanged_.Notify();
}

CParamTextControl::CParamTextControl(ICaptureParam& object) : CBaseParamTextViewer(object), target_(&object) {
    gesture_.Connect(object);
}

void CParamTextControl::Connect(ICaptureParam& object) {
    gesture_.Connect(object);
    target_ = &object;
    ConnectSource(object);
}

void CParamTextControl::SetValue(const char* text) {
    text_ = text;
    const Core::CCharString typed = text_; // setting the value changes the text
    double value;
    if (formatter_.TextToValue(typed.GetString(), value))
        target_->SetValue(Objects::ClampToRange(value, target_->GetInfo()));
    textChanged_.Notify();
    UpdateText();
}

void CParamTextControl::BeginCapture() {
    gesture_.BeginCapture();
    target_->BeginCapture();
}

void CParamTextControl::EndCapture() {
    gesture_.EndCapture();
    target_->EndCapture();
}

} // namespace Ardel::DataModel::Controls
