#include "gui/window/WindowBase.h"

#include "gui/ModalCall.h"
#include "gui/Win32Event.h"
#include "gui/window/WindowLayer.h"

namespace Ardel::GUI {

CWindowBase::~CWindowBase() {
    life_.End();
    deleted_.Notify();
    ReleaseContent();
    const HWND handle = handle_;
    DetachHandle();
    if (handle) DestroyWindow(handle);
}

void CWindowBase::SetVisible(bool visible) {
    if (visible_.exchange(visible) == visible) return;
    if (handle_)
        GetThreadInvoker().Post(
            new Core::CFunctionCommand([this, visible] { Win32Window::Show(handle_, visible); }), true);
    visibilityChanged_.Notify();
}

void CWindowBase::SetEnabled(bool enabled) {
    if (enabled_.exchange(enabled) == enabled) return;
    if (handle_)
        GetThreadInvoker().Post(
            new Core::CFunctionCommand([this, enabled] { EnableWindow(handle_, enabled); }), true);
    enableChanged_.Notify();
}

void CWindowBase::SetContent(IWidget* content, bool owned) {
    ReleaseContent();
    contentLife_ = content ? content->GetLifeToken() : Core::CLifeToken();
    content_.Set(content, owned);
    if (!content) return;
    if (handle_) Win32Widget::SetParent(content->GetHandle(), handle_);
    content->GetSizeChangedEvent().AddListener(&onContentResized_);
}

// Keeps a content that can go on without the native window.
void CWindowBase::ReleaseContent() {
    IWidget* content = GetContent();
    if (content) content->GetSizeChangedEvent().RemoveListener(&onContentResized_);
    if (content && (!handle_ || content->GetHandle() != handle_)) return;
    content_.Set(content_.Get(), false); // it is deleted elsewhere
    content_.Set(nullptr, false);
}

void CWindowBase::FitToContent() {
    const IWidget* content = GetContent();
    if (content && handle_ && GetClientSize() != content->GetSize())
        Win32Widget::SetSize(handle_, content->GetSize());
}

// Without a content, the window itself is seen as the widget that its parts are created in. That
// adapter lies below the window's own procedure and hands the messages of controls back to them.
void CWindowBase::AttachHandle(HWND handle) {
    IWidget* content = GetContent();
    SetContent(content ? content : Win32Widget::GetOrCreateObject(handle), content && content_.IsOwned());
    const auto previous = reinterpret_cast<WNDPROC>(
        SetWindowLongA(handle, GWL_WNDPROC, reinterpret_cast<LONG_PTR>(WindowProcedure)));
    previousProcedure_ = previous == WindowProcedure ? nullptr : previous;
    Win32Window::SetObject(handle, this);
    handle_ = handle;
    invoker_.SetWindowHandle(handle);
}

void CWindowBase::DetachHandle() {
    if (handle_) {
        SetWindowLongA(handle_, GWL_WNDPROC,
                       reinterpret_cast<LONG_PTR>(previousProcedure_ ? previousProcedure_ : DefWindowProcA));
        Win32Window::SetObject(handle_, nullptr);
    }
    handle_ = nullptr;
    previousProcedure_ = nullptr;
    invoker_.SetWindowHandle(nullptr);
    invoker_.Clear();
}

LRESULT CWindowBase::WindowProcedure(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    CWindowBase* window = Win32Window::GetObject(handle);
    if (!window) return DefWindowProcA(handle, message, wParam, lParam);
    CWin32NativeEvent event(handle, message, wParam, lParam);
    window->OnNativeEvent(event);
    return event.GetResult();
}

void CWindowBase::CallDefaultWindowProc(INativeEvent& event) {
    LRESULT result = 0;
    if (handle_ && event.GetHandle() == handle_)
        result = CallWindowProcA(previousProcedure_ ? previousProcedure_ : DefWindowProcA, event.GetHandle(),
                                 event.GetMessage(), event.GetWParam(), event.GetLParam());
    event.SetResult(result);
}

void CWindowBase::OnNativeEvent(INativeEvent& event) {
    if (COutsideCall::IsShutOut(event.GetMessage())) return;
    const Core::CLifeToken life = GetLifeToken();
    Core::CEventProvider* deferred = nullptr;
    if (PreProcess(event, deferred) && life.IsAlive()) ProcessNativeEvent(event);
    if (life.IsAlive()) PostProcess(event, deferred);
}

bool CWindowBase::PreProcess(INativeEvent& event, Core::CEventProvider*& deferred) {
    switch (event.GetMessage()) {
    case WM_MOVE:
    case WM_SIZE:
        GetSize();
        GetPosition();
        return true;
    case WM_ENABLE:
        if (const bool enabled = event.GetWParam() == 1; enabled_.exchange(enabled) != enabled)
            deferred = &enableChanged_;
        return true;
    case WM_NCDESTROY:
        ReleaseContent();
        return true;
    case WM_KEYDOWN: {
        const EKey key = CWin32KeyEvent(event).GetKey();
        IButton* button = defaultButtons_.GetDefault();
        if (key == ReturnKey && button && button->IsEnabled()) {
            button->Click();
            return false;
        }
        if (key == EscapeKey && closeOnEscape_) {
            closedByUser_ = true;
            Destroy();
            return false;
        }
        return true;
    }
    case WM_SYSCOMMAND:
        closedByUser_ = event.GetWParam() == SC_CLOSE;
        return true;
    case WM_TIMER:
        timers_.OnTimer(event.GetWParam());
        return true;
    case WM_INVOKE:
        return !invoker_.Execute(event.GetWParam(), event.GetLParam());
    }
    return true;
}

void CWindowBase::ProcessNativeEvent(INativeEvent& event) {
    if (event.GetMessage() != WM_NCDESTROY) {
        CallDefaultWindowProc(event);
        return;
    }
    const WNDPROC previous = previousProcedure_ ? previousProcedure_ : DefWindowProcA;
    DetachHandle();
    event.SetResult(CallWindowProcA(previous, event.GetHandle(), event.GetMessage(), event.GetWParam(),
                                    event.GetLParam()));
}

void CWindowBase::PostProcess(const INativeEvent& event, Core::CEventProvider* deferred) {
    const Core::CLifeToken life = GetLifeToken();
    const auto notify = [&](Core::CEventProvider& provider) {
        if (life.IsAlive()) provider.Notify();
    };
    if (deferred) notify(*deferred);
    switch (event.GetMessage()) {
    case WM_CREATE:
        if (life.IsAlive()) timers_.StartAll();
        break;
    case WM_MOVE:
        notify(moved_);
        break;
    case WM_SIZE:
        notify(sizeChanged_);
        break;
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
        notify(focusChanged_);
        break;
    case WM_CLOSE:
        if (event.GetResult() == 0) closedByUser_ = false;
        [[fallthrough]];
    case WM_DESTROY:
        if (closedByUser_) notify(closedByUserEvent_);
        notify(destroyed_);
        if (life.IsAlive()) closedByUser_ = false;
        break;
    }
    if (!life.IsAlive()) return;
    // A copy: listeners can't change the answer.
    nativeEvents_.Notify(CWin32NativeEvent(event));
}

} // namespace Ardel::GUI
