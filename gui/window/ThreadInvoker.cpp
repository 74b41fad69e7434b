#include "gui/window/ThreadInvoker.h"

#include "gui/window/WindowClassManager.h"
#include "platform/window/System.h"

#include <unordered_map>

namespace Ardel::GUI {

namespace {
constexpr LPARAM InvokeMarker = 1234567;
}

struct CWin32ThreadInvokerBase::Pending {
    Core::TOwnership<Core::ICommand> command;
    bool* hasRun; // set to true afterwards; null for Post, which doesn't wait
};

// The messages contain only the address of a Pending object. If that isn't in the map, the command has been
// removed, or belongs to another invoker of the same window, and the message does nothing.
class CWin32ThreadInvokerBase::CState {
public:
    WPARAM Add(Core::ICommand* command, bool owned, bool* hasRun) {
        auto pending = std::make_unique<Pending>(Pending{{command, owned}, hasRun});
        const auto id = reinterpret_cast<WPARAM>(pending.get());
        const Core::CAutoLock hold(lock_);
        pending_.emplace(id, std::move(pending));
        return id;
    }

    std::unique_ptr<Pending> Remove(WPARAM id) {
        const Core::CAutoLock hold(lock_);
        const auto node = pending_.extract(id);
        return node ? std::move(node.mapped()) : nullptr;
    }

    bool Run(WPARAM id) {
        const Core::CAutoLock hold(execution_);
        const auto pending = Remove(id);
        if (!pending) return false;
        if (pending->command) pending->command->Execute();
        if (pending->hasRun) *pending->hasRun = true;
        return true;
    }

    void Clear() {
        const Core::CAutoLock hold(execution_);
        decltype(pending_) removed; // destroyed without lock_, since the destructors may call this invoker
        {
            const Core::CAutoLock holdMap(lock_);
            removed.swap(pending_);
        }
    }

private:
    System::CCriticalSection execution_; // held while a command runs; must be locked before lock_
    System::CCriticalSection lock_;      // for pending_
    std::unordered_map<WPARAM, std::unique_ptr<Pending>> pending_;
};

CWin32ThreadInvokerBase::CWin32ThreadInvokerBase() : state_(std::make_shared<CState>()) {}

CWin32ThreadInvokerBase::~CWin32ThreadInvokerBase() { Clear(); }

// Only the command knows whether it has run: the window may be destroyed before it gets the message.
bool CWin32ThreadInvokerBase::Send(Core::ICommand* command, bool destroyAfter) {
    const auto state = state_;
    bool hasRun = false;
    const WPARAM id = state->Add(command, destroyAfter, &hasRun);
    SendMessageA(handle_, WM_INVOKE, id, InvokeMarker);
    state->Remove(id);
    return hasRun;
}

bool CWin32ThreadInvokerBase::Post(Core::ICommand* command, bool destroyAfter) {
    const auto state = state_;
    const HWND handle = handle_;
    const WPARAM id = state->Add(command, destroyAfter, nullptr);
    if (handle && PostMessageA(handle, WM_INVOKE, id, InvokeMarker)) return true;
    state->Remove(id);
    return false;
}

bool CWin32ThreadInvokerBase::Execute(WPARAM wParam, LPARAM lParam) {
    const auto state = state_;
    return lParam == InvokeMarker && state->Run(wParam);
}

void CWin32ThreadInvokerBase::Clear() {
    const auto state = state_; // a removed command may own this invoker, and destroy it
    state->Clear();
}

bool CWin32WindowThreadInvoker::IsOnWindowThread() const {
    return GetWindowThreadProcessId(GetWindowHandle(), nullptr) == GetCurrentThreadId();
}

LRESULT CWin32ThreadInvoker::WindowProcedure(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_CREATE) {
        const auto& creation = *reinterpret_cast<const CREATESTRUCTA*>(lParam);
        // Despite its name, SetWindowLongA stores a whole pointer here.
        SetWindowLongA(handle, GWL_USERDATA, reinterpret_cast<LONG_PTR>(creation.lpCreateParams));
    } else if (auto* invoker = reinterpret_cast<CWin32ThreadInvoker*>(GetWindowLongA(handle, GWL_USERDATA))) {
        if (message == WM_INVOKE) {
            invoker->Execute(wParam, lParam);
        } else if (message == WM_NCDESTROY) {
            invoker->SetWindowHandle(nullptr);
            invoker->Clear();
        }
    }
    return DefWindowProcA(handle, message, wParam, lParam);
}

void CWin32ThreadInvoker::SetOwnerWindow(HWND owner) {
    if (!owner) {
        DestroyWindow(GetWindowHandle()); // WM_NCDESTROY then resets the handle
        return;
    }
    if (GetWindowHandle()) return;
    const std::string className = GetWindowClassName("::_Ardel_GUI_ThreadInvokerWindow64_");
    WNDCLASSA windowClass{};
    windowClass.lpfnWndProc = WindowProcedure;
    windowClass.hInstance = GetThisModule();
    windowClass.lpszClassName = className.c_str();
    CWin32WindowClassManager::GetInstance().Register(windowClass);
    SetWindowHandle(CreateWindowExA(0, className.c_str(), "", WS_DISABLED, 0, 0, 0, 0, owner, nullptr,
                                    GetThisModule(), this));
}

} // namespace Ardel::GUI
