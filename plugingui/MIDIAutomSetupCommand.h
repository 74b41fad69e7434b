// What a person does with the controller of one parameter: lets it learn one, forget it, and sets it up.
#pragma once

#include "datamodel/Action.h"
#include "foundation/core/Value.h"
#include "gui/Object.h"
#include "plugin/MIDILearner.h"
#include "plugingui/ControlSetupDialog.h"

#include <optional>

namespace Ardel::Audio::Plugin {

// What the command works with, all of it borrowed until Disconnect.
struct CMIDIAutomSetup {
    GUI::IWidget& owner;
    IMIDICCSetting& setting;
    CMIDILearnSource& controllers;
    const DataModel::Objects::IConstParamInfo& info;
    Core::ICapture& gesture;
    Core::ICommand& changed;        // runs, on any thread, after each change of the settings
    Core::TIValue<bool>* useGlobal; // whether the preset follows the global settings; may be null
    bool isOutput;
};

// While its menu is open the command may be disconnected; it has to live until the menu has returned.
class CMIDIAutomSetupCommand : public virtual Core::ICommand, public virtual Core::IDisconnect {
public:
    explicit CMIDIAutomSetupCommand(const CMIDIAutomSetup& setup);
    CMIDIAutomSetupCommand(const CMIDIAutomSetupCommand&) = delete;
    CMIDIAutomSetupCommand& operator=(const CMIDIAutomSetupCommand&) = delete;
    ~CMIDIAutomSetupCommand() override { Disconnect(); }

    void Execute() override; // shows the menu
    void Disconnect() override;
    DataModel::Objects::IConstAction& GetAction() { return action_; }

private:
    void ToggleLearning();
    void Unlearn();
    void ToggleAutomation();
    void OpenSettings();
    void BeginTaking();
    void EndTaking();
    void UseOwnSettings();

    std::optional<CMIDIAutomSetup> setup_; // none once it is disconnected
    std::optional<CMIDILearner> learner_;  // as long as the setup
    std::unique_ptr<CGUIControlSetupDialog> dialog_;
    Core::C2DPoint menuPosition_;
    Core::TCommand<Core::ICommand> onChanged_; // not shared: the next skin may listen before this one lets go
    Core::TCommand<CMIDIAutomSetupCommand> onDialogEdit_{this, &CMIDIAutomSetupCommand::UseOwnSettings};
    Core::TCommand<CMIDIAutomSetupCommand> onTaking_{this, &CMIDIAutomSetupCommand::BeginTaking};
    Core::TCommand<CMIDIAutomSetupCommand> onTaken_{this, &CMIDIAutomSetupCommand::EndTaking};
    DataModel::Objects::CAction action_{this};
};

} // namespace Ardel::Audio::Plugin
