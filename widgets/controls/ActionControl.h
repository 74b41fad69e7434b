// Connects a button to its action. IsCaptured is true while the action runs.
#pragma once

#include "datamodel/Action.h"

#include <optional>

namespace Ardel::DataModel::Controls {

class CActionControl final : public Core::CCapture,
                             public virtual Core::IConstEnable,
                             public virtual Core::TIConnect<Objects::IConstAction&> {
public:
    explicit CActionControl(Objects::IConstAction& action) { Connect(action); }
    CActionControl(const CActionControl&) = delete;
    CActionControl& operator=(const CActionControl&) = delete;

    void Connect(Objects::IConstAction& action) override;
    Objects::IConstAction& GetAction() const { return *action_; }
    Core::IEventProvider& GetActionChangedEvent() { return actionChanged_; }

    bool IsEnabled() const override { return action_->IsEnabled(); }
    Core::IEventProvider& GetEnableChangedEvent() override { return enableChanged_; }

private:
    void OnEnableChanged() { enableChanged_.Notify(); }

    Objects::IConstAction* action_ = nullptr; // never null once constructed
    Core::CEventProvider actionChanged_;
    Core::CEventProvider enableChanged_;
    Core::TCommand<CActionControl> enableListener_{this, &CActionControl::OnEnableChanged};
    std::optional<CoreUtilities::CCallbackHelper> listening_;
};

} // namespace Ardel::DataModel::Controls
