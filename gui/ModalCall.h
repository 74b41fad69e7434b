// What waits for an answer of the person: calls that return with it, such as menus, and dialogs, which have
// a function for what follows. Whoever is to go meanwhile can wait for the calls and close the dialogs.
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
    // Over a window or over the windows that it owns.
    static bool IsOpenOver(HWND window);

    // Runs a function when nothing of such calls is on the stack of this thread any more: now, or from the
    // message loop.
    static void RunAfterAll(std::function<void()> function);

private:
    const Core::CChainStep::CMessageLoop loop_;
    CBaseObject inUse_; // the module, also when all that the host knows of it has gone
    HWND owner_;
};

// Dialogs can be open over several windows at once, and each ends when it is answered. What follows runs from
// the message loop, whichever that is by then, but not after CloseOver.
class CModalDialogs {
public:
    using CFollow = std::function<void()>;
    using CEnded = std::function<void(CFollow)>;            // to be called when the dialog's window goes
    using COpen = std::function<HWND(const CEnded& ended)>; // opens a dialog and answers its window

    // Null: over the window in front, where it holds up no others.
    static void Open(HWND owner, const COpen& open);
    static void OpenAfterOthers(HWND owner, COpen open); // that are open there

    static bool AreOpenOver(HWND window);
    // Of those that were asked for child windows, only the ones for this window and what was inside it.
    static void CloseOver(HWND window);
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
