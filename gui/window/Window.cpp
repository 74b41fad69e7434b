#include "gui/window/Window.h"

#include "gui/ModalCall.h"
#include "gui/Win32Event.h"
#include "gui/light/LightWidget.h"
#include "gui/widget/NativeTargets.h"
#include "gui/window/WindowClassManager.h"
#include "gui/window/WindowLayer.h"
#include "platform/window/Input.h"
#include "platform/window/System.h"
#include "platform/window/SystemClass.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace Ardel::GUI {

CWindow::CWindow()
    : nativeEventsTarget_(std::make_unique<CNativeWidgetEventsHandler>(*this)),
      nativeKeyboardTarget_(std::make_unique<CNativeKeyboardTarget>(*this)) {}

CWindow::~CWindow() = default;

bool CWindow::CreateIn(IWindow& window) { return CreateNativeWindow(window.GetHandle()); }

bool CWindow::Create(IWidget* parent) { return CreateNativeWindow(parent ? parent->GetHandle() : nullptr); }

bool CWindow::CreateAt(ILightWidget& context) {
    IWidget* host = context.GetHostWidget();
    if (!host) return false;
    const Core::C2DPoint place = context.GetPositionInParent();
    Move({place.x, place.y});
    return Create(host);
}

bool CWindow::CreateFrameWindow(HWND owner, DWORD style, DWORD exStyle) {
    return CreateWindowOfClass("::_Ardel_GUI_FrameWindowClass_", COLOR_WINDOW, owner, style, exStyle);
}

bool CWindow::CreateDialogWindow(HWND owner, DWORD style) {
    return CreateWindowOfClass("::_Ardel_GUI_DialogWindowClass64_", COLOR_BTNFACE, owner, style, 0);
}

bool CWindow::CreateWindowOfClass(const char* className, int background, HWND owner, DWORD style,
                                  DWORD exStyle) {
    const Core::CLifeToken life = GetLifeToken();
    closedByUser_ = false;
    Destroy(); // the previous native window, if there is one; its listeners may destroy this object
    if (!life.IsAlive()) return false;

    const std::string name = GetWindowClassName(className);
    WNDCLASSA windowClass{};
    windowClass.lpfnWndProc = CreationProcedure;
    windowClass.hInstance = GetThisModule();
    windowClass.hbrBackground = GetSysColorBrush(background);
    windowClass.lpszClassName = name.c_str();
    CWin32WindowClassManager::GetInstance().Register(windowClass);

    requester_ = owner; // for ShowModal
    style |= WS_CLIPCHILDREN | WS_OVERLAPPEDWINDOW;
    if (visible_) style |= WS_VISIBLE;
    if (!enabled_) style |= WS_DISABLED;
    const HWND handle =
        CreateWindowExA(exStyle, name.c_str(), title_.c_str(), style, position_.x, position_.y, size_.width,
                        size_.height, owner, nullptr, GetThisModule(), static_cast<CWindowBase*>(this));
    return handle && life.IsAlive();
}

LRESULT CWindow::CreationProcedure(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_CREATE || Win32Window::GetObject(handle))
        return DefWindowProcA(handle, message, wParam, lParam);
    const auto& creation = *reinterpret_cast<const CREATESTRUCTA*>(lParam);
    auto& window = static_cast<CWindow&>(*static_cast<CWindowBase*>(creation.lpCreateParams));
    window.AttachHandle(handle);
    if (window.opacity_ < 1) Win32Window::SetOpacity(handle, window.opacity_);
    return Procedure(handle, message, wParam, lParam);
}

void CWindow::ProcessNativeEvent(INativeEvent& event) {
    switch (event.GetMessage()) {
    case WM_CREATE: {
        const Core::CLifeToken life = GetLifeToken();
        const bool accepted = GetEventsTarget()->OnCreate(CWin32OpenEvent(event));
        event.SetResult(accepted ? 0 : -1); // -1 destroys the window
        // OnCreate may have created the default button's native window, which must still be marked.
        if (accepted && life.IsAlive()) defaultButtons_.SetDefault(defaultButtons_.GetDefault());
        break;
    }
    case WM_DESTROY:
        // Tells CModalDialogs that the dialog has ended.
        if (const auto end = std::exchange(modalEnd_, nullptr)) end();
        GetEventsTarget()->OnDestroy(Private::CEvent(event));
        break;
    case WM_MOVE:
        GetEventsTarget()->OnMove(CWin32PositionEvent(event));
        break;
    case WM_SIZE:
        GetEventsTarget()->OnSize(CWin32SizeEvent(event));
        break;
    case WM_ENABLE:
        GetEventsTarget()->OnEnable(CWin32EnableEvent(event));
        break;
    case WM_SETFOCUS:
        GetKeyboardTarget()->OnFocusGained(Private::CEvent(event));
        break;
    case WM_KILLFOCUS:
        GetKeyboardTarget()->OnFocusLost(Private::CEvent(event));
        break;
    case WM_HOTKEY:
        GetKeyboardTarget()->OnHotKey(CWin32HotKeyEvent(event));
        break;
    case WM_GETDLGCODE:
        if (GetKeyboardTarget() == nativeKeyboardTarget_.get())
            CallDefaultWindowProc(event);
        else
            event.SetResult(DLGC_WANTALLKEYS); // ProcessKey asks the target about the keys
        break;
    case WM_KEYDOWN:
    case WM_KEYUP:
    case WM_CHAR:
        ProcessKey(event);
        break;
    default:
        CWindowBase::ProcessNativeEvent(event);
    }
}

void CWindow::ProcessKey(INativeEvent& event) {
    const Core::CLifeToken life = GetLifeToken();
    const CWin32KeyEvent key(event);
    const bool released = event.GetMessage() == WM_KEYUP;
    if (key.GetKey() == TabKey && !released) {
        FocusNextTabStop();
        return;
    }
    IKeyboardTarget* keyboard = GetKeyboardTarget();
    const bool accepted = keyboard->AcceptsKey(key);
    if (!life.IsAlive()) return;
    if (!accepted)
        CallDefaultWindowProc(event);
    else if (released)
        keyboard->OnKeyUp(key);
    else
        keyboard->OnKeyDown(key);
}

namespace {

// Lists siblings in the order of their creation, usually the reading order. The oldest sibling is at the
// bottom, since new ones are placed on top.
void ListControls(HWND parent, std::vector<HWND>& controls) {
    for (HWND at = GetWindow(GetWindow(parent, GW_CHILD), GW_HWNDLAST); at; at = GetWindow(at, GW_HWNDPREV)) {
        controls.push_back(at);
        if (IsWindowEnabled(at) && IsWindowVisible(at)) ListControls(at, controls);
    }
}

} // namespace

void CWindow::FocusNextTabStop() {
    std::vector<HWND> controls;
    ListControls(handle_, controls);
    if (IsModifierDown(ShiftModifier)) std::ranges::reverse(controls);
    // Start the search after the control that has the focus.
    const auto focus = std::ranges::find(controls, GetFocus());
    if (focus != controls.end()) std::rotate(controls.begin(), focus + 1, controls.end());
    const auto next = std::ranges::find_if(controls, [](HWND control) {
        return IsWindowEnabled(control) && IsWindowVisible(control) && IsTabStopWindow(control);
    });
    if (next != controls.end()) ::SetFocus(*next);
}

void CWindow::ShowModal(std::function<void()> then) {
    if (!handle_) return then(); // without a native window, there is nothing to wait for
    const HWND owner = Win32Window::GetOwner(handle_);
    // Open gets requester_, which may be a child window, so that CloseOver knows who has requested the
    // dialog. But requester_ is outdated if SetOwner has changed the owner since the window was created.
    const bool hasNewOwner = Win32Window::GetTopLevelHandle(requester_) != owner;
    // Open calls the lambda before it returns, so the lambda can use local variables.
    CModalDialogs::Open(hasNewOwner ? owner : requester_, [&](const CModalDialogs::CEnded& ended) {
        // Called when the window is destroyed. `ended` then makes the message loop call `then`, unless
        // CModalDialogs itself has closed the dialog.
        modalEnd_ = [ended, then = std::move(then)] { ended(then); };
        platform::DisableOwner(handle_);
        return GetHandle(); // the dialog's window, which Open keeps track of
    });
}

void CWindow::RunModal(bool disableOwner) {
    if (!handle_) return;
    if (disableOwner) platform::DisableOwner(handle_);
    const Core::CLifeToken life = GetLifeToken();
    const CModalCall call(Win32Window::GetOwner(handle_));
    platform::RunModalLoop([&] { return !life.IsAlive() || !handle_; });
    if (life.IsAlive()) Destroy(); // it still exists if WM_QUIT has ended the loop
}

} // namespace Ardel::GUI
