// Actions are commands that users can trigger. They have a description and can be disabled.
#pragma once

#include "foundation/core/Capture.h"
#include "foundation/core/Ownership.h"
#include "foundation/description/ActionInfo.h"

#include <memory>

namespace Ardel::DataModel::Objects {

class IConstAction : public virtual Core::IConstEnable, public virtual Core::ICommand {
public:
    static constexpr const char* InterfaceId = "{4C631B07-8FDD-4987-9124-736B79C0F3E0}";

    virtual const IConstActionInfo& GetInfo() const = 0;
};

class IAction : public virtual IConstAction, public virtual Core::IEnable {};

class IConstActionWrapper : public virtual IAction, public virtual Core::IDisconnect {};

class CAction : public Core::CEnable, public virtual IConstActionWrapper {
public:
    explicit CAction(Core::ICommand* command = nullptr, bool owned = false) { SetCommand(command, owned); }

    void SetCommand(Core::ICommand* command, bool owned);
    void Execute() override;
    void Disconnect() override { SetCommand(nullptr, false); }
    const IConstActionInfo& GetInfo() const override { return info_; }
    CActionInfo& GetInfo() { return info_; }

private:
    CActionInfo info_;
    std::shared_ptr<Core::TOwnership<Core::ICommand>> command_; // never null, but may contain a null pointer
};

} // namespace Ardel::DataModel::Objects
