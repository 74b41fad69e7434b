// Commands carried to the thread of a window by a private message that the window hands back.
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
    // What the window calls with WM_INVOKE; true when the message was meant for this invoker. The
    // command may have destroyed the window and the invoker.
    bool Execute(WPARAM wParam, LPARAM lParam);
    void Clear(); // drops what has not run; waits for a command that runs on another thread
    void SetWindowHandle(HWND handle) { handle_ = handle; }
    HWND GetWindowHandle() const { return handle_; }

private:
    struct Pending;
    class CState;

    std::atomic<HWND> handle_ = nullptr;
    std::shared_ptr<CState> state_; // outlives the invoker while a command runs
};

// Bound to the handle of the widget or window that owns it.
class CWin32WindowThreadInvoker : public CWin32ThreadInvokerBase {
public:
    bool IsOnWindowThread() const;
};

// Has a hidden window of its own, which belongs to the owner window and ends with it.
class CWin32ThreadInvoker : public CWin32ThreadInvokerBase {
public:
    explicit CWin32ThreadInvoker(HWND owner) { SetOwnerWindow(owner); }
    ~CWin32ThreadInvoker() override { SetOwnerWindow(nullptr); }
    void SetOwnerWindow(HWND owner); // null destroys the hidden window

private:
    static LRESULT WindowProcedure(HWND handle, UINT message, WPARAM wParam, LPARAM lParam);
};

} // namespace Ardel::GUI
