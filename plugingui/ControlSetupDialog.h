// A small window with the controller settings of one parameter. Edits work at once.
#pragma once

#include "gui/window/Window.h"
#include "plugingui/MIDICCSettingRow.h"

#include <atomic>
#include <optional>

namespace Ardel::Audio::Plugin {

// It borrows everything. Each edit is a gesture.
class CGUIControlSetupDialog : public GUI::CWindow, public GUI::CWidgetEventsTarget {
public:
    CGUIControlSetupDialog(IMIDICCSetting& setting, CMIDILearnSource& controllers,
                           const DataModel::Objects::IConstParamInfo& info, Core::ICapture& gesture,
                           bool isOutput);
    ~CGUIControlSetupDialog() override { Destroy(); }

    Core::IEventProvider& GetEditEvent() { return edited_; } // when an edit changes something
    bool CreateNativeWindow(HWND owner) override { return CreateToolFrameWindow(owner); }

    bool OnCreate(const GUI::IWindowCreateEvent& event) override;
    void OnDestroy(const GUI::IEvent& event) override;

protected:
    GUI::IWidgetEventsTarget* GetEventsTarget() override { return this; }

private:
    void OnEditBegin();
    void OnEditEnd();
    void OnChanged();

    IMIDICCSetting& setting_;
    CMIDILearnSource& controllers_;
    const DataModel::Objects::IConstParamInfo& info_;
    Core::ICapture& gesture_;
    const bool isOutput_;
    std::atomic<bool> isEditing_ = false;
    Core::CEventProvider edited_;
    Core::TCommand<CGUIControlSetupDialog> onEditBegin_{this, &CGUIControlSetupDialog::OnEditBegin};
    Core::TCommand<CGUIControlSetupDialog> onEditEnd_{this, &CGUIControlSetupDialog::OnEditEnd};
    Core::TCommand<CGUIControlSetupDialog> onChanged_{this, &CGUIControlSetupDialog::OnChanged};
    std::optional<CMIDICCSettingRow> row_; // both while there is a window
    std::unique_ptr<CDialogContent> content_;
};

} // namespace Ardel::Audio::Plugin
