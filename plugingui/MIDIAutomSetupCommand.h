// The menu with which the user assigns a MIDI controller to a parameter, removes it, or opens its settings.
#pragma once

#include "datamodel/Action.h"
#include "foundation/core/Value.h"
#include "gui/Object.h"
#include "plugin/MIDILearner.h"
#include "plugingui/ControlSetupDialog.h"

#include <optional>

namespace Ardel::Audio::Plugin {

// The objects that CMIDIAutomSetupCommand uses. They must exist until its Disconnect is called.
struct CMIDIAutomSetup {
    GUI::IWidget& owner;
    IMIDICCSetting& setting;
    CMIDILearnSource& learnSource;
    const DataModel::Objects::IConstParamInfo& info;
    Core::ICapture& gesture;
    Core::ICommand& changed;        // executed after each change of the settings, on any thread
    Core::TIValue<bool>* useGlobal; // whether the preset uses the global settings; may be null
    bool isOutput;
};

// Execute shows a menu. While it is open, Disconnect may be called, but the command must not be destroyed.
class CMIDIAutomSetupCommand : public virtual Core::ICommand, public virtual Core::IDisconnect {
public:
    explicit CMIDIAutomSetupCommand(const CMIDIAutomSetup& setup);
    CMIDIAutomSetupCommand(const CMIDIAutomSetupCommand&) = delete;
    CMIDIAutomSetupCommand& operator=(const CMIDIAutomSetupCommand&) = delete;
    ~CMIDIAutomSetupCommand() override { Disconnect(); }

    void Execute() override;
    void Disconnect() override;
    DataModel::Objects::IConstAction& GetAction() { return action_; }

private:
    void Unlearn();
    void ToggleAutomation();
    void OpenSettings();
    void OnAssignmentBegin();
    void OnAssignmentEnd();
    void UseOwnSettings();

    std::optional<CMIDIAutomSetup> setup_; // nullopt after Disconnect
    std::optional<CMIDILearner> learner_;  // nullopt after Disconnect
    std::unique_ptr<CGUIControlSetupDialog> dialog_;
    Core::C2DPoint menuPosition_;
    // Listens to changes of the settings, and executes `changed`. All skins use the same `changed`: if it was
    // the listener itself, disconnecting an old skin would also remove the listener of the new one.
    Core::TCommand<Core::ICommand> onChanged_;
    Core::TCommand<CMIDIAutomSetupCommand> onDialogEdit_{this, &CMIDIAutomSetupCommand::UseOwnSettings};
    Core::TCommand<CMIDIAutomSetupCommand> onAssignmentBegin_{this,
                                                              &CMIDIAutomSetupCommand::OnAssignmentBegin};
    Core::TCommand<CMIDIAutomSetupCommand> onAssignmentEnd_{this, &CMIDIAutomSetupCommand::OnAssignmentEnd};
    DataModel::Objects::CAction action_{this};
};

} // namespace Ardel::Audio::Plugin
