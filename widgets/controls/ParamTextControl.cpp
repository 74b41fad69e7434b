#include "widgets/controls/ParamTextControl.h"

#include "datamodel/CaptureParam.h"

#include <cmath>

namespace Ardel::DataModel::Controls {

namespace {

// Changes "2,5" to "2.5" and ",5" to ".5", for countries that use a decimal comma. If there are several
// commas, or also a point, the commas separate thousands, and the text isn't changed.
void ReplaceDecimalComma(std::string& text) {
    const auto isDigit = [&](size_t at) { return at < text.size() && text[at] >= '0' && text[at] <= '9'; };
    const size_t comma = text.find(',');
    if (comma == text.npos || comma != text.rfind(',') || text.find('.') != text.npos) return;
    if (isDigit(comma + 1)) text[comma] = '.';
}

} // namespace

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
    const Objects::IConstParamInfo& info = target_->GetInfo();
    const bool isContinuous = info.GetType() == Objects::ParamContinuous;
    std::string typed = text_.GetString();
    typed.erase(typed.find_last_not_of(' ') + 1); // the displayed text ends in a space if there is no unit
    if (isContinuous) ReplaceDecimalComma(typed);
    double value;
    if (typedTextFormatter_->TextToValue(typed.c_str(), value))
        target_->SetValue(Objects::ClampToRange(isContinuous ? value : std::trunc(value), info));
    // The typed text was assigned without notifying the listeners, and UpdateText only notifies them if it
    // has to replace the text.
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
