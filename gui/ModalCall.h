// Keeps track of menus and dialogs that wait for the user's answer, so that an editor can be closed in the
// meantime: dialogs can be closed, and the destruction of objects postponed until a menu has returned.
#pragma once

#include "foundation/core/ChainStep.h"
#include "platform/streaming/BaseObject.h"
#include "platform/window/Messages.h"

#include <functional>

namespace Ardel::GUI {

// Surrounds a call that returns only when the user has answered.
class CModalCall {
public:
    explicit CModalCall(HWND owner); // null: the window in front
    CModalCall(const CModalCall&) = delete;
    CModalCall& operator=(const CModalCall&) = delete;
    ~CModalCall();

    static bool IsAnyOpen(); // also true during a COutsideCall
    // Whether there is a call for this window or for a window that it owns, directly or indirectly.
    static bool IsOpenOver(HWND window);

    // Runs the function as soon as this thread has no modal call and no call to the host in progress: perhaps
    // immediately.
    static void RunAfterAll(std::function<void()> function);

private:
    const Core::CChainStep::CNestedMessageLoop loop_;
    CBaseObject inUse_; // keeps the module loaded, even if the host has released all its objects
    HWND owner_;
};

// Several windows can have a dialog open at the same time. When the user has answered a dialog, its
// continuation runs from the message loop. If CloseOver closes the dialog, the continuation doesn't run.
class CModalDialogs {
public:
    using CContinuation = std::function<void()>;
    using CEnded = std::function<void(CContinuation)>; // must be called when the dialog's window is destroyed
    using COpen = std::function<HWND(const CEnded& ended)>; // opens a dialog and returns its window

    // If `owner` is null, the dialog opens over the window in front, and OpenAfterOthers doesn't wait for it.
    static void Open(HWND owner, const COpen& open);
    // Returns immediately, but opens the dialog only when earlier dialogs over the same window are closed.
    static void OpenAfterOthers(HWND owner, COpen open);

    static bool AreOpenOver(HWND window);
    // Closes the dialogs over this window and over windows that it owns. If it is a child window, dialogs
    // that were requested by child windows outside it stay open.
    static void CloseOver(HWND window);
};

// Surrounds a call to the host, on the UI thread only. The host may run a message loop and even close our
// windows before it returns. Because the caller hasn't finished yet, our windows ignore input until then.
class COutsideCall {
public:
    COutsideCall();
    COutsideCall(const COutsideCall&) = delete;
    COutsideCall& operator=(const COutsideCall&) = delete;
    ~COutsideCall();

    static bool IsAnyOpen();
    static bool IsInputBlocked(UINT message);

private:
    const Core::CChainStep::CNestedMessageLoop loop_;
};

} // namespace Ardel::GUI
