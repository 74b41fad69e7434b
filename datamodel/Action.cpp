#include "datamodel/Action.h"

namespace Ardel::DataModel::Objects {

void CAction::SetCommand(Core::ICommand* command, bool owned) {
    if (command_ && command_->Get() == command)
        command_->Set(command, owned); // the same one only changes hands
    else
        command_ = std::make_shared<Core::TOwnership<Core::ICommand>>(command, owned);
}

// A command may replace or destroy its own action, for instance by loading another skin:
// it is held until it has run.
void CAction::Execute() {
    const auto command = command_;
    if (IsEnabled() && *command) (*command)->Execute();
}

} // namespace Ardel::DataModel::Objects
