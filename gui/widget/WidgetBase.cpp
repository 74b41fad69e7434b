#include "gui/widget/WidgetBase.h"

#include "gui/Win32Event.h"
#include "gui/window/WindowLayer.h"
#include "platform/window/Input.h"
#include "platform/window/Painting.h"

#include <algorithm>

namespace Ardel::GUI {

using Core::C2DRectangle;

namespace {

// CW_USEDEFAULT lets the system choose the size of the native window. Until that exists, the size is 0.
Core::C2DSize ReplaceDefaultsByZero(Core::C2DSize size) {
    if (size.width == CW_USEDEFAULT) size.width = 0;
    if (size.height == CW_USEDEFAULT) size.height = 0;
    return size;
}

// Returns null if the window isn't transparent. This includes windows without a widget object.
IWidget* GetTransparentWidget(HWND window) {
    IWidget* const widget = Win32Widget::GetObject(window);
    return widget && widget->IsTransparent() ? widget : nullptr;
}

LRESULT Reflect(HWND control, const INativeEvent& event) {
    return SendMessageA(control, ReflectedMessage + event.GetMessage(), event.GetWParam(), event.GetLParam());
}

} // namespace

bool IsTextBoxFocused() {
    const HWND focus = GetFocus();
    // A text box that is disabled keeps the focus, although nobody can type in it any more.
    return IsWindowEnabled(focus) && SendMessageA(focus, WM_GETDLGCODE, 0, 0) & DLGC_HASSETSEL;
}

CWidgetBase::~CWidgetBase() {
    life_.End();
    if (const HWND window = DetachHandle()) DestroyWindow(window);
}

void CWidgetBase::SetVisible(bool visible) {
    if (visible_.exchange(visible) == visible) return;
    if (handle_) {
        constexpr bool destroyAfter = true;
        GetThreadInvoker().Post(new Core::CFunctionCommand([this, visible] { Show(visible); }), destroyAfter);
    }
    visibilityChanged_.Notify();
}

void CWidgetBase::Show(bool visible) {
    if (!handle_) return;
    const Core::CLifeToken life = GetLifeToken();
    if (!visible) Invalidate();
    Win32Window::Show(handle_, visible);
    if (visible && life.IsAlive()) Invalidate();
}

void CWidgetBase::SetEnabled(bool enabled) {
    const bool wasEnabled = enabled_.exchange(enabled);
    if (enabled == wasEnabled) return;
    const Core::CLifeToken life = GetLifeToken();
    // EnableWindow could wait forever for the window's thread, if that needs a lock that the caller holds.
    if (handle_ && !invoker_.IsOnWindowThread()) {
        constexpr bool destroyAfter = true;
        GetThreadInvoker().Post(new Core::CFunctionCommand([this, enabled] { Enable(enabled); }),
                                destroyAfter);
    } else {
        Enable(enabled);
    }
    if (life.IsAlive()) enableChanged_.Notify();
}

void CWidgetBase::Enable(bool enabled) {
    if (!handle_) return;
    const Core::CLifeToken life = GetLifeToken();
    EnableWindow(handle_, enabled);
    if (life.IsAlive()) Invalidate();
}

void CWidgetBase::SetOpacity(float opacity) {
    if (handle_ && !IsChildWindow(handle_)) Win32Window::SetOpacity(handle_, std::clamp(opacity, 0.f, 1.f));
    CWidgetRoot::SetOpacity(opacity);
}

Core::C2DSize CWidgetBase::GetSize() const { return ReplaceDefaultsByZero(CWidgetRoot::GetSize()); }
Core::C2DSize CWidgetBase::GetClientSize() const {
    return ReplaceDefaultsByZero(CWidgetRoot::GetClientSize());
}

bool CWidgetBase::IsTabStop() const { return IsTabStopWindow(handle_); }
void CWidgetBase::SetTabStop(bool stop) { SetStyleBits(handle_, WS_TABSTOP, stop); }

void CWidgetBase::InvalidateNative(const C2DRectangle& rectangle, bool allChildren) {
    if (!handle_) return;
    const RECT area{rectangle.x, rectangle.y, rectangle.x + rectangle.width, rectangle.y + rectangle.height};
    constexpr BOOL eraseBackground = TRUE;
    InvalidateRect(handle_, &area, eraseBackground);
    if (updateAfterInvalidate_) PostUpdate();
    for (HWND window = GetWindow(handle_, GW_CHILD); window; window = GetWindow(window, GW_HWNDNEXT)) {
        // Without `allChildren`, only transparent children are invalidated.
        IWidget* const child =
            allChildren ? Win32Widget::GetOrCreateObject(window) : GetTransparentWidget(window);
        if (!child) continue;
        const Core::C2DPoint corner = child->GetPositionInParentWindow();
        const C2DRectangle partInParent = C2DRectangle::Intersection({corner, child->GetSize()}, rectangle);
        const C2DRectangle partInChild = partInParent + -Core::C2DVector(corner);
        if (!partInChild.IsEmpty()) child->InvalidateNative(partInChild, allChildren);
    }
}

void CWidgetBase::PostUpdate() {
    const bool isAlreadyPosted = updatePosted_.exchange(true);
    if (isAlreadyPosted) return;
    constexpr bool destroyAfter = false;
    const bool wasPosted = GetThreadInvoker().Post(&update_, destroyAfter);
    if (!wasPosted) updatePosted_ = false;
}

void CWidgetBase::UpdateNow() {
    updatePosted_ = false;
    UpdateWindow(handle_);
}

// Also called while the widget is hidden, so that buffers aren't outdated when it is shown again.
void CWidgetBase::InvalidateRectangle(const C2DRectangle& rectangle) {
    InvalidateNative(rectangle, false);
    InvalidateTransparentAbove(rectangle);
}

void CWidgetBase::InvalidateTransparentAbove(const C2DRectangle& rectangle) {
    const Core::C2DPoint corner = GetScreenPosition();
    // Widgets above an ancestor are also above this widget.
    for (const IWidget* at = this; at && IsChildWindow(at->GetHandle());
         at = Win32Widget::GetObject(Win32Widget::GetParentHandle(at->GetHandle())))
        InvalidateTransparentSiblingsAbove(*at, rectangle + (corner - at->GetScreenPosition()));
}

// The functions below check the life token after each call to listeners, which may destroy the widget.

// Returns false if the message needs no further handling. Even if this returns true, the widget may have been
// destroyed.
bool CWidgetBase::PreProcessNativeEvent(INativeEvent& event, bool& enableChanged) {
    const Core::CLifeToken life = GetLifeToken();
    CheckTopLevelChange();
    if (!life.IsAlive()) return false;

    switch (event.GetMessage()) {
    case WM_DESTROY:
        invoker_.SetWindowHandle(nullptr);
        updatePosted_ = false; // a posted update no longer runs
        break;
    case WM_SETCURSOR:
        if (const ICursor* const cursor = GetCursor()) {
            SetCursorHandle(cursor->GetHandle());
            constexpr LRESULT isCursorSet = 1;
            event.SetResult(isCursorSet);
            return false;
        }
        break;
    // The parent of a control gets these messages, and sends them back to the control.
    case WM_NOTIFY:
        if (const auto* const header = reinterpret_cast<const NMHDR*>(event.GetLParam());
            header && header->hwndFrom)
            event.SetResult(Reflect(header->hwndFrom, event));
        break;
    case WM_COMMAND:
        // Messages from menus have no window.
        if (event.GetLParam()) event.SetResult(Reflect(reinterpret_cast<HWND>(event.GetLParam()), event));
        break;
    case WM_CTLCOLOREDIT:
    case WM_CTLCOLORSTATIC: {
        const HWND control = reinterpret_cast<HWND>(event.GetLParam());
        const bool isOtherWidget = control != handle_ && Win32Widget::GetObject(control);
        if (!isOtherWidget) break;
        event.SetResult(Reflect(control, event));
        // The result is the control's brush. Without a brush, default handling uses the system's colours.
        return event.GetResult() == 0;
    }
    case WM_MOUSEMOVE:
        OnMouseMove();
        break;
    default:
        return CWidgetRoot::PreProcessNativeEvent(event, enableChanged);
    }
    return true;
}

void CWidgetBase::OnMouseMove() {
    const Core::CLifeToken life = GetLifeToken();
    if (IsFocusOnMouseOver() && !HasFocus() && (!IsChildWindow(handle_) || IsInActiveWindow(*this)) &&
        !IsTextBoxFocused())
        SetFocus(true);
    if (!life.IsAlive() || !handle_) return;
    TRACKMOUSEEVENT request{sizeof request, TME_HOVER | TME_LEAVE, handle_, HOVER_DEFAULT};
    TrackMouseEvent(&request);
}

void CWidgetBase::PostProcessNativeEvent(INativeEvent& event, bool enableChanged) {
    if (event.GetHandle() != handle_) return; // the window has been detached or replaced
    const Core::CLifeToken life = GetLifeToken();
    switch (event.GetMessage()) {
    case WM_DESTROY:
        destroyed_.Notify();
        break;
    case WM_SETFOCUS: // a scrollable pane around this widget then scrolls it into view
        for (HWND at = ::GetParent(handle_); at; at = ::GetParent(at))
            if (Win32Widget::GetObject(at))
                SendMessageA(at, FocusInsideMessage, reinterpret_cast<WPARAM>(event.GetHandle()), 0);
        break;
    case WM_MOUSEHOVER:
        hover_.Notify(CWin32PositionEvent(event).GetPosition());
        break;
    }
    if (life.IsAlive()) CWidgetRoot::PostProcessNativeEvent(event, enableChanged);
    // For CheckTopLevelChange, a new native window then counts as a change, even if its top-level window is
    // the same one.
    if (life.IsAlive() && event.GetMessage() == WM_NCDESTROY) lastTopLevel_ = nullptr;
}

Core::IEventProvider& CWidgetBase::GetTopLevelChangeEvent() {
    if (!topLevelChanged_.HasListeners()) lastTopLevel_ = GetTopLevelHandle();
    return topLevelChanged_;
}

void CWidgetBase::CheckTopLevelChange() {
    if (!topLevelChanged_.HasListeners()) return;
    const HWND topLevel = GetTopLevelHandle();
    if (std::exchange(lastTopLevel_, topLevel) != topLevel) topLevelChanged_.Notify();
}

} // namespace Ardel::GUI
