// Runs commands on the thread of a window, which gets a WM_INVOKE message for each command and calls Execute.
#pragma once

#include "foundation/core/Lock.h"
#include "foundation/core/Ownership.h"
#include "foundation/system/ThreadInvoker.h"
#include "platform/window/Messages.h"

#include <atomic>
#include <memory>

namespace Ardel::GUI {

constexpr UINT WM_INVOKE = WM_APP + 1;

class CWin32ThreadInvokerBase : public virtual System::IThreadInvoker {
public:
    CWin32ThreadInvokerBase();
    CWin32ThreadInvokerBase(const CWin32ThreadInvokerBase&) = delete;
    CWin32ThreadInvokerBase& operator=(const CWin32ThreadInvokerBase&) = delete;
    ~CWin32ThreadInvokerBase() override;

    bool Send(Core::ICommand* command, bool destroyAfter) override;
    bool Post(Core::ICommand* command, bool destroyAfter) override;
    // Returns true if the message belongs to a command of this invoker. The command has then been run, and
    // may have destroyed the window and the invoker.
    bool Execute(WPARAM wParam, LPARAM lParam);
    // Removes the waiting commands. If another thread is running a command, waits for its end.
    void Clear();
    void SetWindowHandle(HWND handle) { handle_ = handle; }
    HWND GetWindowHandle() const { return handle_; }

private:
    struct Pending;
    class CState;

    std::atomic<HWND> handle_ = nullptr;
    std::shared_ptr<CState> state_; // shared, since a command may destroy the invoker that runs it
};

// Uses the native window of the widget or window object that contains the invoker.
class CWin32WindowThreadInvoker : public CWin32ThreadInvokerBase {
public:
    bool IsOnWindowThread() const;
};

// Creates a hidden window for its messages, which is destroyed together with the owner window.
class CWin32ThreadInvoker : public CWin32ThreadInvokerBase {
public:
    explicit CWin32ThreadInvoker(HWND owner) { SetOwnerWindow(owner); }
    ~CWin32ThreadInvoker() override { SetOwnerWindow(nullptr); }
    void SetOwnerWindow(HWND owner); // if null, the hidden window is destroyed

private:
    static LRESULT WindowProcedure(HWND handle, UINT message, WPARAM wParam, LPARAM lParam);
};

} // namespace Ardel::GUI
