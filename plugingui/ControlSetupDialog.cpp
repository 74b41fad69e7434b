#include "plugingui/ControlSetupDialog.h"

#include "gui/window/WindowLayer.h"

namespace Ardel::Audio::Plugin {

CGUIControlSetupDialog::CGUIControlSetupDialog(IMIDICCSetting& setting, CMIDILearnSource& learnSource,
                                               const DataModel::Objects::IConstParamInfo& info,
                                               Core::ICapture& gesture, bool isOutput)
    : CWidgetEventsTarget(CWindow::GetEventsTarget()), setting_(setting), learnSource_(learnSource),
      info_(info), gesture_(gesture), isOutput_(isOutput) {
    SetCloseOnEscape(true);
}

bool CGUIControlSetupDialog::OnCreate(const GUI::IWindowCreateEvent& event) {
    GUI::IWidget* const window = GetContent();
    if (!CWidgetEventsTarget::OnCreate(event) || !window) return false;
    SetTitle(("\"" + std::string(info_.GetName()) + "\" - MIDI & Automation Setttings").c_str());

    row_.emplace(setting_, learnSource_, info_, isOutput_);
    constexpr int margin = 10, columnSpacing = 10, rowSpacing = 5, noSpacing = 0;
    content_ = std::make_unique<CDialogContent>(margin, margin, noSpacing);
    content_->Create(window);
    constexpr int automatic = 0, noMargin = 0;
    auto* const table =
        new Layout::CTableLayoutCell(automatic, automatic, noMargin, noMargin, columnSpacing, rowSpacing);
    table->SetAutoSize(true);
    constexpr bool ownedByParent = true;
    content_->GetRoot().AddChild(table, {}, ownedByParent);
    table->AddRow({});
    AddSettingHeaders(*content_, *table, isOutput_);
    table->AddRow({});
    row_->AddControls(*content_, *table);
    content_->UpdateLayout();
    window->SetSize(content_->GetWidget().GetSize());
    GUI::PreventResizing(GetHandle());
    std::vector<Core::IConstCapture*> gestures = content_->GetGestures();
    gestures.push_back(&row_->GetLearnGesture());
    for (Core::IConstCapture* const gesture : gestures) {
        gesture->GetBeginCaptureEvent().AddListener(onEditBegin_);
        gesture->GetEndCaptureEvent().AddListener(onEditEnd_);
    }
    setting_.GetChangedEvent().AddListener(onChanged_);
    return true;
}

void CGUIControlSetupDialog::OnDestroy(const GUI::IEvent& event) {
    CWidgetEventsTarget::OnDestroy(event);
    content_.reset(); // if the user is still editing a control, this ends the gesture
    row_.reset();
    setting_.GetChangedEvent().RemoveListener(&onChanged_);
}

void CGUIControlSetupDialog::OnEditBegin() {
    gesture_.BeginCapture();
    ++editsCount_;
}

void CGUIControlSetupDialog::OnEditEnd() {
    --editsCount_;
    gesture_.EndCapture();
}

// An edit box begins a gesture as soon as it gets the focus. Only a change during the gesture is an edit.
void CGUIControlSetupDialog::OnChanged() {
    if (editsCount_ > 0) edited_.Notify();
}

} // namespace Ardel::Audio::Plugin
