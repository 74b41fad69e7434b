// A small window with the MIDI and automation settings of one parameter. Edits take effect immediately.
#pragma once

#include "gui/window/Window.h"
#include "plugingui/MIDICCSettingRow.h"

#include <atomic>
#include <optional>

namespace Ardel::Audio::Plugin {

// Doesn't own the objects that are passed to the constructor. `gesture` begins and ends with each edit.
class CGUIControlSetupDialog : public GUI::CWindow, public GUI::CWidgetEventsTarget {
public:
    CGUIControlSetupDialog(IMIDICCSetting& setting, CMIDILearnSource& learnSource,
                           const DataModel::Objects::IConstParamInfo& info, Core::ICapture& gesture,
                           bool isOutput);
    ~CGUIControlSetupDialog() override { Destroy(); }

    Core::IEventProvider& GetEditEvent() { return edited_; }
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
    CMIDILearnSource& learnSource_;
    const DataModel::Objects::IConstParamInfo& info_;
    Core::ICapture& gesture_;
    const bool isOutput_;
    // Edits can overlap: while the user types into one field, the mouse wheel can turn another one.
    std::atomic<int> editsCount_ = 0;
    Core::CEventProvider edited_;
    Core::TCommand<CGUIControlSetupDialog> onEditBegin_{this, &CGUIControlSetupDialog::OnEditBegin};
    Core::TCommand<CGUIControlSetupDialog> onEditEnd_{this, &CGUIControlSetupDialog::OnEditEnd};
    Core::TCommand<CGUIControlSetupDialog> onChanged_{this, &CGUIControlSetupDialog::OnChanged};
    std::optional<CMIDICCSettingRow> row_;
    std::unique_ptr<CDialogContent> content_; // null without a window, like row_
};

} // namespace Ardel::Audio::Plugin
