// Calls that return when the user has answered: menus, messages, dialogs. Whoever is to go
// meanwhile can wait for them, or have them cancelled and be deleted once they have returned.
#pragma once

#include "foundation/core/ChainStep.h"
#include "platform/streaming/BaseObject.h"
#include "platform/window/Messages.h"

#include <functional>

namespace Ardel::GUI {

class CModalCall {
public:
    explicit CModalCall(HWND owner); // null: the window in front
    CModalCall(const CModalCall&) = delete;
    CModalCall& operator=(const CModalCall&) = delete;
    ~CModalCall();

    static bool IsAnyOpen(); // or one to the host
    // Those over a window or over the windows that it owns.
    static bool IsOpenOver(HWND window);
    static void CancelOver(HWND window); // they return soon, not at once

    // Runs a function when nothing of such calls is on the stack any more: now, or from the
    // message loop.
    static void RunAfterAll(std::function<void()> function);

private:
    const Core::CChainStep::CMessageLoop loop_;
    CBaseObject inUse_; // the module, also when all that the host knows of it has gone
    HWND owner_;
    int loopDepth_;
};

// A call to the host. It may close our windows before it returns, and whoever handles the message
// that has led to it goes on afterwards; until then our windows take no further input. To be made on the
// thread of the interface.
class COutsideCall {
public:
    COutsideCall();
    COutsideCall(const COutsideCall&) = delete;
    COutsideCall& operator=(const COutsideCall&) = delete;
    ~COutsideCall();

    static bool IsAnyOpen();
    static bool IsShutOut(UINT message);

private:
    const Core::CChainStep::CMessageLoop loop_; // the host may have one
};

} // namespace Ardel::GUI
