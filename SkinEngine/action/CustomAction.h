// Action types that an application adds to the language of skins.
#pragma once

#include "datamodel/Action.h"
#include "foundation/containers/NamedAttributes.h"
#include "foundation/core/MessageLog.h"

namespace Ardel::AppEngine {

class IAppModelConnect;

// If the user starts the action with a button, a menu or a right click, its edits form a single undo step.
class ICustomAction : public virtual Core::ICommand, public virtual Core::IDisconnect {
public:
    virtual Core::IMessageLog* SetMessageLog(Core::IMessageLog* log) = 0; // returns the previous log
    virtual bool Connect(IAppModelConnect& model) = 0; // finds the objects that the action uses
};

class ICustomActionFactory {
public:
    virtual Core::IMessageLog* SetMessageLog(Core::IMessageLog* log) = 0;
    // Logs an error and returns null if the attributes are invalid.
    virtual std::unique_ptr<ICustomAction>
    CreateAction(const Containers::IConstNamedAttributes& attributes) const = 0;
    virtual ~ICustomActionFactory() = default;
};

template <class I>
class TMessageLogHolder : public virtual I {
public:
    Core::IMessageLog* SetMessageLog(Core::IMessageLog* log) override { return std::exchange(log_, log); }

protected:
    Core::IMessageLog* log_ = nullptr;
};
using CBaseCustomAction = TMessageLogHolder<ICustomAction>;
using CBaseCustomActionFactory = TMessageLogHolder<ICustomActionFactory>;

// Makes a custom action available under a name in a model.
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
