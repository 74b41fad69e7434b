#include "gui/window/WindowBase.h"

#include "gui/Win32Event.h"
#include "gui/window/WindowLayer.h"

namespace Ardel::GUI {

CWindowBase::~CWindowBase() {
    life_.End();
    deleted_.Notify();
    ReleaseContent();
    if (const HWND handle = DetachHandle()) DestroyWindow(handle);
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
    CWindowRoot::AttachHandle(handle);
}

bool CWindowBase::PreProcessNativeEvent(INativeEvent& event, bool& enableChanged) {
    switch (event.GetMessage()) {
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
    }
    return CWindowRoot::PreProcessNativeEvent(event, enableChanged);
}

void CWindowBase::PostProcessNativeEvent(INativeEvent& event, bool enableChanged) {
    const Core::CLifeToken life = GetLifeToken();
    switch (event.GetMessage()) {
    case WM_CLOSE:
        // If the default processing has destroyed the window, the result is 0, and WM_DESTROY has already
        // notified both events below. Then only destroyed_ is notified a second time.
        if (event.GetResult() == 0) closedByUser_ = false;
        [[fallthrough]];
    case WM_DESTROY:
        if (closedByUser_) closedByUserEvent_.Notify();
        if (life.IsAlive()) destroyed_.Notify();
        if (life.IsAlive()) closedByUser_ = false;
        break;
    }
    if (life.IsAlive()) CWindowRoot::PostProcessNativeEvent(event, enableChanged);
}

} // namespace Ardel::GUI
