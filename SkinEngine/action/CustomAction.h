// Action types that an application adds to the language of skins.
#pragma once

#include "datamodel/Action.h"
#include "foundation/containers/NamedAttributes.h"
#include "foundation/core/MessageLog.h"

namespace Ardel::AppEngine {

class IAppModelConnect;

// What it edits while it runs is one step of the undo history, when a button, a menu or a right click of
// the skin has started it.
class ICustomAction : public virtual Core::ICommand, public virtual Core::IDisconnect {
public:
    virtual Core::IMessageLog* SetMessageLog(Core::IMessageLog* log) = 0; // the previous one
    virtual bool Connect(IAppModelConnect& model) = 0;                    // finds the objects it works on
};

class ICustomActionFactory {
public:
    virtual Core::IMessageLog* SetMessageLog(Core::IMessageLog* log) = 0;
    // Null when the attributes make no valid action; the factory has reported why.
    virtual std::unique_ptr<ICustomAction>
    CreateAction(const Containers::IConstNamedAttributes& attributes) const = 0;
    virtual ~ICustomActionFactory() = default;
};

template <class I>
class TMessageLogHolder : public virtual I {
public:
    Core::IMessageLog* SetMessageLog(Core::IMessageLog* log) override { return std::exchange(log_, log); }

protected:
    Core::IMessageLog* log_ = nullptr; // may be null
};
using CBaseCustomAction = TMessageLogHolder<ICustomAction>;
using CBaseCustomActionFactory = TMessageLogHolder<ICustomActionFactory>;

// The model object under which a custom action is known.
class CCustomActionWrapper : public DataModel::Objects::CAction {
public:
    explicit CCustomActionWrapper(std::unique_ptr<ICustomAction> action) : action_(*action) {
        SetCommand(action.release(), true);
    }
    void Disconnect() override { action_.Disconnect(); }

private:
    ICustomAction& action_;
};

} // namespace Ardel::AppEngine
