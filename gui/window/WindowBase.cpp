#include "gui/window/WindowBase.h"

#include "gui/Win32Event.h"
#include "gui/window/WindowLayer.h"

namespace Ardel::GUI {

CWindowBase::~CWindowBase() {
    life_.End();
    deleted_.Notify();
    DisconnectContent();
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
    DisconnectContent();
    contentLife_ = content ? content->GetLifeToken() : Core::CLifeToken();
    content_.Set(content, owned);
    if (!content) return;
    if (handle_) Win32Widget::SetParent(content->GetHandle(), handle_);
    content->GetSizeChangedEvent().AddListener(&onContentResized_);
}

// The content is only disconnected, so that it can be used again when the window is created again. But it is
// dropped if it has been deleted, or if it is the adapter of this native window.
void CWindowBase::DisconnectContent() {
    IWidget* content = GetContent();
    if (content) content->GetSizeChangedEvent().RemoveListener(&onContentResized_);
    const bool isOwnAdapter = content && handle_ && content->GetHandle() == handle_;
    if (content && !isOwnAdapter) return;
    content_.Set(content_.Get(), false); // without ownership, the next line deletes nothing
    content_.Set(nullptr, false);
}

void CWindowBase::FitToContent() {
    const IWidget* content = GetContent();
    if (content && handle_ && GetClientSize() != content->GetSize())
        Win32Widget::SetSize(handle_, content->GetSize());
}

// Controls need a parent widget, which sends their messages back to them. If the window has no content, an
// adapter is created as their parent. This object is attached later, so that it gets each message first.
void CWindowBase::AttachHandle(HWND handle) {
    IWidget* content = GetContent();
    SetContent(content ? content : Win32Widget::GetOrCreateObject(handle), content && content_.IsOwned());
    CWindowRoot::AttachHandle(handle);
}

// Returns false if the message is fully handled. The base class does nothing for the messages below.
bool CWindowBase::PreProcessNativeEvent(INativeEvent& event, bool& enableChanged) {
    switch (event.GetMessage()) {
    case WM_NCDESTROY:
        DisconnectContent();
        return true;
    case WM_KEYDOWN: {
        const EKey key = CWin32KeyEvent(event).GetKey();
        IButton* button = defaultButtons_.GetDefault();
        const bool clicksButton = key == ReturnKey && button && button->IsEnabled();
        if (clicksButton) {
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
        closedByUser_ = event.GetWParam() == SC_CLOSE; // for PostProcessNativeEvent
        return true;
    }
    return CWindowRoot::PreProcessNativeEvent(event, enableChanged);
}

void CWindowBase::PostProcessNativeEvent(INativeEvent& event, bool enableChanged) {
    const Core::CLifeToken life = GetLifeToken();
    switch (event.GetMessage()) {
    case WM_CLOSE:
        // Normally, the default processing has destroyed the window and returned 0. During that, WM_DESTROY
        // has notified both events below. Here, only destroyed_ is notified again.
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
