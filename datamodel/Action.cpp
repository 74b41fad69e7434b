#include "datamodel/Action.h"

namespace Ardel::DataModel::Objects {

void CAction::SetCommand(Core::ICommand* command, bool owned) {
    // If only the ownership changes, the TOwnership object is kept: destroying it could delete the command.
    if (command_ && command_->Get() == command)
        command_->Set(command, owned);
    else
        command_ = std::make_shared<Core::TOwnership<Core::ICommand>>(command, owned);
}

void CAction::Execute() {
    // The command may replace itself or destroy this action, for example by loading another skin. This copy
    // of the pointer prevents a command that the action owns from being deleted before it has run.
    const auto command = command_;
    if (IsEnabled() && *command) (*command)->Execute();
}

} // namespace Ardel::DataModel::Objects
