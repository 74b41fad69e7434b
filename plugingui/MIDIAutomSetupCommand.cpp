#include "plugingui/MIDIAutomSetupCommand.h"

#include "gui/Cursor.h"
#include "gui/Menu.h"
#include "platform/window/SystemClass.h"

#include <algorithm>

namespace Ardel::Audio::Plugin {

CMIDIAutomSetupCommand::CMIDIAutomSetupCommand(const CMIDIAutomSetup& setup)
    : setup_(setup), onChanged_(&setup.changed, &Core::ICommand::Execute) {
    constexpr bool learnsOnlyOnce = true;
    learner_.emplace(setup_->learnSource, setup_->setting, learnsOnlyOnce);
    learner_->GetGesture().GetBeginCaptureEvent().AddListener(onAssignmentBegin_);
    learner_->GetGesture().GetEndCaptureEvent().AddListener(onAssignmentEnd_);
    setup_->setting.GetChangedEvent().AddListener(onChanged_);
    if (setup_->useGlobal) setup_->useGlobal->GetValueChangedEvent().AddListener(onChanged_);
}

void CMIDIAutomSetupCommand::Disconnect() {
    if (!setup_) return;
    dialog_.reset(); // first, because it applies text that is still being typed
    learner_.reset();
    setup_->setting.GetChangedEvent().RemoveListener(&onChanged_);
    if (setup_->useGlobal) setup_->useGlobal->GetValueChangedEvent().RemoveListener(&onChanged_);
    setup_.reset();
}

void CMIDIAutomSetupCommand::Execute() {
    if (!setup_) return;
    Core::ICapture& gesture = setup_->gesture;
    gesture.BeginCapture(); // includes the change that the chosen menu item makes
    menuPosition_ = GUI::GetCursorScreenPosition();

    GUI::CPopupMenu menu;
    const int learn = menu.AddItem("MIDI Learn");
    const int unlearn = menu.AddItem("MIDI Unlearn");
    const int automation = menu.AddItem("Enable Automation");
    const int settings = menu.AddItem("Settings...");
    menu.SetItemChecked(learn, learner_->IsEnabled());
    menu.SetItemChecked(automation, setup_->setting.IsAutomationEnabled());
    menu.SetItemEnabled(automation, setup_->isOutput);
    const int chosen = menu.Show(setup_->owner, menuPosition_);
    if (!setup_) return; // disconnected while the menu was open; the gesture may have been destroyed
    // The parameter's settings don't change until the user moves a controller.
    if (chosen == learn) learner_->SetEnabled(!learner_->IsEnabled());
    if (chosen == unlearn) Unlearn();
    if (chosen == automation) ToggleAutomation();
    if (chosen == settings) OpenSettings();
    if (setup_) gesture.EndCapture(); // an edit may have disconnected this object, too
}

void CMIDIAutomSetupCommand::OnAssignmentBegin() {
    if (!setup_) return;
    setup_->gesture.BeginCapture();
    UseOwnSettings();
}

void CMIDIAutomSetupCommand::OnAssignmentEnd() {
    if (!setup_) return;
    setup_->setting.SetMIDIEnabled(true);
    setup_->gesture.EndCapture();
}

void CMIDIAutomSetupCommand::Unlearn() {
    learner_->SetEnabled(false);
    if (!setup_->setting.IsMIDIEnabled()) return;
    UseOwnSettings();
    setup_->setting.SetMIDIEnabled(false);
}

void CMIDIAutomSetupCommand::ToggleAutomation() {
    UseOwnSettings();
    setup_->setting.SetAutomationEnabled(!setup_->setting.IsAutomationEnabled());
}

void CMIDIAutomSetupCommand::OpenSettings() {
    if (!dialog_) {
        dialog_ = std::make_unique<CGUIControlSetupDialog>(setup_->setting, setup_->learnSource, setup_->info,
                                                           setup_->gesture, setup_->isOutput);
        dialog_->GetEditEvent().AddListener(onDialogEdit_);
    }
    // A new dialog is hidden until it has its position. If the dialog is already open, it is hidden and shown
    // again, because i3 and sway may ignore the request to raise a window.
    dialog_->SetVisible(false);
    if (!dialog_->IsCreated() && !dialog_->Create(&setup_->owner)) return;
    const RECT work = platform::GetWorkArea({menuPosition_.x, menuPosition_.y});
    // Where the menu was, but inside the work area. If the dialog is too large, only its right or lower part
    // is outside.
    const Core::C2DSize size = dialog_->GetSize();
    const auto maxX = work.right - size.width, maxY = work.bottom - size.height;
    const auto x = std::min(menuPosition_.x, maxX), y = std::min(menuPosition_.y, maxY);
    dialog_->SetPosition({std::max(work.left, x), std::max(work.top, y)});
    dialog_->SetVisible(true);
}

// Once the user edits a setting, the preset has its own settings and no longer uses the global ones.
void CMIDIAutomSetupCommand::UseOwnSettings() {
    if (setup_ && setup_->useGlobal) setup_->useGlobal->SetValue(false);
}

} // namespace Ardel::Audio::Plugin
