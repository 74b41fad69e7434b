#include "gui/NativeRoot.h"

#include "gui/ModalCall.h"
#include "gui/Win32Event.h"
#include "gui/widget/WidgetBase.h"
#include "gui/window/WindowBase.h"
#include "gui/window/WindowLayer.h"
#include "platform/window/Input.h"

namespace Ardel::GUI {

namespace {

// The functions for native windows that are different for widgets and windows. A native window can have both
// a widget object and a window object, each in a window property of its own.
template <class T>
struct TNativeFunctions;
template <>
struct TNativeFunctions<IWidget> {
    using Object = CWidgetBase;
    static constexpr auto SetObject = Win32Widget::SetObject;
    static constexpr auto GetObject = Win32Widget::GetObject;
    static constexpr auto SetSize = Win32Widget::SetSize;
    static constexpr auto GetSize = Win32Widget::GetSize;
    static constexpr auto SetPosition = Win32Widget::MoveTo;
    static constexpr auto GetPosition = Win32Widget::GetPositionInParent;
};
template <>
struct TNativeFunctions<IWindow> {
    using Object = CWindowBase;
    static constexpr auto SetObject = Win32Window::SetObject;
    static constexpr auto GetObject = Win32Window::GetObject;
    static constexpr auto SetSize = Win32Window::SetSize;
    static constexpr auto GetSize = Win32Window::GetSize;
    static constexpr auto SetPosition = Win32Window::MoveTo;
    static constexpr auto GetPosition = Win32Window::GetScreenPosition;
};

} // namespace

template <class T>
void TNativeRoot<T>::Destroy() {
    if (handle_) DestroyWindow(handle_); // WM_NCDESTROY then clears handle_
}

template <class T>
bool TNativeRoot<T>::IsShown() const {
    return IsWindowVisible(handle_) == TRUE;
}

template <class T>
void TNativeRoot<T>::BringToFront() {
    Win32Window::BringToTop(handle_);
}

template <class T>
void TNativeRoot<T>::SetFocus(bool take) {
    if (take && handle_)
        ::SetFocus(handle_);
    else if (!take && HasFocus())
        ::SetFocus(nullptr);
}

template <class T>
bool TNativeRoot<T>::HasFocus() const {
    return Win32Window::HasFocus(handle_);
}

// GetSize and GetPosition overwrite the stored values, so they are called before the new ones are stored.

template <class T>
void TNativeRoot<T>::SetSize(const Core::C2DSize& size) {
    const bool changes = handle_ && this->GetSize() != size;
    size_ = size;
    if (changes) TNativeFunctions<T>::SetSize(handle_, size);
}

template <class T>
Core::C2DSize TNativeRoot<T>::GetSize() const {
    if (handle_) size_ = TNativeFunctions<T>::GetSize(handle_);
    return size_;
}

template <class T>
Core::C2DSize TNativeRoot<T>::GetClientSize() const {
    return handle_ ? Win32Window::GetClientSize(handle_) : size_;
}

template <class T>
void TNativeRoot<T>::SetPosition(const Core::C2DPoint& position) {
    const bool moves = handle_ && this->GetPosition() != position;
    position_ = position;
    if (moves) TNativeFunctions<T>::SetPosition(handle_, position);
}

template <class T>
Core::C2DPoint TNativeRoot<T>::GetPosition() const {
    if (handle_) position_ = TNativeFunctions<T>::GetPosition(handle_);
    return position_;
}

template <class T>
void TNativeRoot<T>::AttachHandle(HWND window) {
    DetachHandle(); // the previous window may not be completely destroyed yet
    const auto ownProcedure = reinterpret_cast<LONG_PTR>(&Procedure);
    const LONG_PTR previous = SetWindowLongA(window, GWL_WNDPROC, ownProcedure);
    // An earlier object may have left Procedure installed, which must not call itself.
    previousProcedure_ = previous == ownProcedure ? nullptr : reinterpret_cast<WNDPROC>(previous);
    TNativeFunctions<T>::SetObject(window, static_cast<typename TNativeFunctions<T>::Object*>(this));
    handle_ = window;
    invoker_.SetWindowHandle(window);
    timers_.StartAll();
}

template <class T>
HWND TNativeRoot<T>::DetachHandle() {
    const HWND window = handle_.exchange(nullptr);
    if (!window) return nullptr;
    // If other code has replaced Procedure by its own, that one remains installed. It may still call
    // Procedure, which only calls DefWindowProcA for a window without an object.
    const bool isInstalled = GetWindowLongA(window, GWL_WNDPROC) == reinterpret_cast<LONG_PTR>(&Procedure);
    if (isInstalled) {
        const WNDPROC previous = previousProcedure_ ? previousProcedure_ : &DefWindowProcA;
        SetWindowLongA(window, GWL_WNDPROC, reinterpret_cast<LONG_PTR>(previous));
    }
    TNativeFunctions<T>::SetObject(window, nullptr);
    invoker_.SetWindowHandle(nullptr);
    invoker_.Clear();
    return window;
}

template <class T>
LRESULT TNativeRoot<T>::Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    TNativeRoot* const object = TNativeFunctions<T>::GetObject(window);
    if (!object) return DefWindowProcA(window, message, wParam, lParam);
    if (COutsideCall::IsInputBlocked(message)) return 0;
    const Core::CLifeToken life = object->GetLifeToken();
    CWin32NativeEvent event(window, message, wParam, lParam);
    object->OnNativeEvent(event);
    // WM_NCDESTROY is the window's last message. Listeners may already have created a new window.
    if (message == WM_NCDESTROY && life.IsAlive() && object->handle_ == window) object->DetachHandle();
    return event.GetResult();
}

template <class T>
void TNativeRoot<T>::OnNativeEvent(INativeEvent& event) {
    const Core::CLifeToken life = GetLifeToken();
    bool enableChanged = false;
    if (PreProcessNativeEvent(event, enableChanged) && life.IsAlive()) ProcessNativeEvent(event);
    if (life.IsAlive()) PostProcessNativeEvent(event, enableChanged);
}

// Returns false if the message is fully handled. Sets `enableChanged` to true if PostProcessNativeEvent must
// notify the listeners of `enableChanged_`.
template <class T>
bool TNativeRoot<T>::PreProcessNativeEvent(INativeEvent& event, bool& enableChanged) {
    switch (event.GetMessage()) {
    case WM_MOVE:
    case WM_SIZE:
        // Called only because these functions also store the current values, for the next native window.
        this->GetSize();
        this->GetPosition();
        break;
    case WM_ENABLE: {
        const bool enabled = event.GetWParam() == 1;
        const bool wasEnabled = enabled_.exchange(enabled);
        enableChanged = enabled != wasEnabled;
        break;
    }
    case WM_TIMER:
        timers_.OnTimer(event.GetWParam());
        break;
    case WM_INVOKE: // fully handled if the invoker has posted it
        return !invoker_.Execute(event.GetWParam(), event.GetLParam());
    }
    return true;
}

template <class T>
void TNativeRoot<T>::PostProcessNativeEvent(INativeEvent& event, bool enableChanged) {
    const Core::CLifeToken life = GetLifeToken();
    switch (event.GetMessage()) {
    case WM_MOVE:
        moved_.Notify();
        break;
    case WM_SIZE:
        sizeChanged_.Notify();
        break;
    case WM_ENABLE:
        if (enableChanged) enableChanged_.Notify();
        break;
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
        focusChanged_.Notify();
        break;
    }
    // Listeners get a copy, so that they can't change the result.
    if (life.IsAlive()) nativeEvents_.Notify(CWin32NativeEvent(event));
}

template <class T>
void TNativeRoot<T>::CallDefaultWindowProc(INativeEvent& event) {
    if (!handle_ || event.GetHandle() != handle_) {
        event.SetResult(0);
        return;
    }
    event.SetResult(CallWindowProcA(previousProcedure_ ? previousProcedure_ : &DefWindowProcA, handle_,
                                    event.GetMessage(), event.GetWParam(), event.GetLParam()));
}

template class TNativeRoot<IWidget>;
template class TNativeRoot<IWindow>;

} // namespace Ardel::GUI
