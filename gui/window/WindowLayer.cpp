#include "gui/window/WindowLayer.h"

#include "gui/widget/WidgetAdapter.h"
#include "gui/window/WindowBase.h"
#include "platform/window/Input.h"
#include "platform/window/System.h"
#include "platform/window/SystemClass.h"

#include <algorithm>

namespace Ardel::GUI {
namespace {

constexpr const char* WidgetProperty = "_CWidgetBase::Ptr_";
constexpr const char* WindowProperty = "_CWindowBase::Ptr_";
constexpr UINT SizeOnly = SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_NOOWNERZORDER;
constexpr UINT OrderOnly = SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE | SWP_NOOWNERZORDER;

void SetBits(HWND handle, int index, DWORD bits, bool set) {
    const LONG_PTR before = GetWindowLongA(handle, index);
    SetWindowLongA(handle, index, set ? before | bits : before & ~LONG_PTR{bits});
}

Core::C2DRectangle GetRectangle(HWND handle) {
    RECT rect{};
    GetWindowRect(handle, &rect);
    return RectFromEdges(rect.left, rect.top, rect.right, rect.bottom);
}

} // namespace

Core::C2DSize LimitToScreen(const Core::C2DSize& size) {
    return {std::min(size.width, LargestScreen.width), std::min(size.height, LargestScreen.height)};
}

void SetStyleBits(HWND handle, DWORD bits, bool set) { SetBits(handle, GWL_STYLE, bits, set); }
bool HasStyleBits(HWND handle, DWORD bits) { return (GetWindowLongA(handle, GWL_STYLE) & bits) != 0; }
void SetExStyleBits(HWND handle, DWORD bits, bool set) { SetBits(handle, GWL_EXSTYLE, bits, set); }
bool HasExStyleBits(HWND handle, DWORD bits) { return (GetWindowLongA(handle, GWL_EXSTYLE) & bits) != 0; }

std::string GetWindowTextString(HWND handle) {
    std::string text(static_cast<size_t>(GetWindowTextLengthA(handle)) + 1, '\0');
    text.resize(static_cast<size_t>(GetWindowTextA(handle, text.data(), static_cast<int>(text.size()))));
    return text;
}

void SetWindowTextIfAny(HWND handle, const char* text) {
    if (handle) SetWindowTextA(handle, text);
}

void SetObjectProperty(HWND handle, const char* name, void* object) {
    if (object)
        SetPropA(handle, name, object);
    else
        RemovePropA(handle, name);
}

namespace Win32Window {

void Show(HWND handle, bool visible) { ShowWindow(handle, visible ? SW_SHOWNORMAL : SW_HIDE); }
void BringToTop(HWND handle) { SetWindowPos(handle, HWND_TOP, 0, 0, 0, 0, OrderOnly); }
bool HasFocus(HWND handle) { return handle && handle == GetFocus(); }

void SetSize(HWND handle, const Core::C2DSize& size) {
    SetWindowPos(handle, nullptr, 0, 0, size.width, size.height, SizeOnly);
}

Core::C2DSize GetSize(HWND handle) { return GetRectangle(handle).GetSize(); }

Core::C2DSize GetClientSize(HWND handle) {
    RECT rect{};
    GetClientRect(handle, &rect);
    return {rect.right, rect.bottom};
}

Core::C2DRectangle GetClientArea(HWND handle) {
    const Core::C2DPoint origin = ClientToScreen(handle, Core::C2DPoint());
    const Core::C2DPoint corner = GetScreenPosition(handle);
    return {{origin.x - corner.x, origin.y - corner.y}, GetClientSize(handle)};
}

void MoveTo(HWND handle, const Core::C2DPoint& position) {
    const Core::C2DSize size = GetSize(handle);
    MoveWindow(handle, position.x, position.y, size.width, size.height, TRUE);
}

void MoveBy(HWND handle, const Core::C2DVector& offset) {
    if (offset != Core::C2DVector()) MoveTo(handle, GetScreenPosition(handle) + offset);
}

Core::C2DPoint GetScreenPosition(HWND handle) { return GetRectangle(handle).GetCorner(); }

Core::C2DPoint GetPositionInOwner(HWND handle) {
    return GetScreenPosition(handle) + -Core::C2DVector(GetScreenPosition(GetOwner(handle)));
}

Core::C2DPoint ScreenToClient(HWND handle, const Core::C2DPoint& point) {
    POINT converted{point.x, point.y};
    ::ScreenToClient(handle, &converted);
    return {converted.x, converted.y};
}

Core::C2DPoint ClientToScreen(HWND handle, const Core::C2DPoint& point) {
    POINT converted{point.x, point.y};
    ::ClientToScreen(handle, &converted);
    return {converted.x, converted.y};
}

HWND GetTopLevelHandle(HWND handle) {
    while (IsChildWindow(handle))
        handle = GetParent(handle);
    return handle;
}

HWND GetOwner(HWND handle) { return GetWindow(handle, GW_OWNER); }

void SetOwner(HWND handle, HWND owner) {
    SetWindowLongA(handle, GWL_HWNDPARENT, reinterpret_cast<LONG_PTR>(owner));
}

HWND GetActivePopup() { return GetLastActivePopup(GetActiveWindow()); }

void SetOpacity(HWND handle, float opacity) {
    const int alpha = static_cast<int>(opacity * 255.0);
    SetExStyleBits(handle, WS_EX_LAYERED, alpha < 255);
    if (alpha < 255) SetLayeredWindowAttributes(handle, 0, static_cast<BYTE>(std::max(alpha, 0)), LWA_ALPHA);
}

bool IsOpaque(HWND handle) { return !HasExStyleBits(handle, WS_EX_LAYERED); }

void SetObject(HWND handle, CWindowBase* window) { SetObjectProperty(handle, WindowProperty, window); }
CWindowBase* GetObject(HWND handle) {
    return static_cast<CWindowBase*>(GetObjectProperty(handle, WindowProperty));
}

} // namespace Win32Window

namespace Win32Widget {

void SetSize(HWND handle, const Core::C2DSize& size) {
    Core::C2DSize outer = size;
    if (!IsChildWindow(handle)) {
        const Core::C2DSize now = Win32Window::GetSize(handle), client = Win32Window::GetClientSize(handle);
        outer = {size.width + now.width - client.width, size.height + now.height - client.height};
    }
    Win32Window::SetSize(handle, outer);
}

Core::C2DSize GetSize(HWND handle) {
    return IsChildWindow(handle) ? Win32Window::GetSize(handle) : Win32Window::GetClientSize(handle);
}

Core::C2DRectangle GetClientArea(HWND handle) {
    if (!IsChildWindow(handle)) return {{}, Win32Window::GetClientSize(handle)};
    return Win32Window::GetClientArea(handle);
}

Core::C2DPoint GetPositionInParent(HWND handle) {
    const Core::C2DPoint position = Win32Window::GetScreenPosition(handle);
    const HWND parent = GetParentHandle(handle);
    return parent ? Win32Window::ScreenToClient(parent, position) : position;
}

Core::C2DPoint GetPositionInParentClient(HWND handle) {
    return IsChildWindow(handle) ? GetPositionInParent(handle) : Core::C2DPoint();
}

void MoveTo(HWND handle, const Core::C2DPoint& position) {
    if (IsChildWindow(handle)) Win32Window::MoveTo(handle, position);
}

void MoveBy(HWND handle, const Core::C2DVector& offset) {
    if (offset != Core::C2DVector()) MoveTo(handle, GetPositionInParent(handle) + offset);
}

// SetWindowPos places a window behind another one: here, behind the one that is directly above `other` now.
void PlaceAbove(HWND handle, HWND other) {
    if (handle == other || GetWindow(handle, GW_HWNDNEXT) == other) return;
    SetWindowPos(handle, GetWindow(other, GW_HWNDPREV), 0, 0, 0, 0, OrderOnly);
}

HWND GetParentHandle(HWND handle) { return IsChildWindow(handle) ? GetParent(handle) : nullptr; }

void SetParent(HWND handle, HWND parent) {
    if (IsChildWindow(handle)) ::SetParent(handle, parent);
}

bool HitTest(HWND handle, const Core::C2DPoint& clientPoint) {
    if (!handle) return false;
    const Core::C2DPoint screen = Win32Window::ClientToScreen(handle, clientPoint);
    const LRESULT answer = SendMessageA(handle, WM_NCHITTEST, 0, MAKELPARAM(screen.x, screen.y));
    return answer != HTERROR && answer != HTTRANSPARENT && answer != HTNOWHERE;
}

void SetObject(HWND handle, CWidgetBase* widget) { SetObjectProperty(handle, WidgetProperty, widget); }
CWidgetBase* GetObject(HWND handle) {
    return static_cast<CWidgetBase*>(GetObjectProperty(handle, WidgetProperty));
}

IWidget* GetOrCreateObject(HWND handle) {
    if (!IsWindow(handle)) return nullptr;
    if (CWidgetBase* widget = GetObject(handle)) return widget;
    return new CWidgetAdapter(handle); // deletes itself after the window has been destroyed
}

} // namespace Win32Widget

IWidget* FindWidget(HWND handle) { return Win32Widget::GetObject(handle); }
IWindow* FindWindow(HWND handle) { return Win32Window::GetObject(handle); }

void SetParentHandle(HWND child, HWND parent) {
    IWidget *const widget = FindWidget(child), *const parentWidget = FindWidget(parent);
    if (widget && parentWidget)
        widget->SetParent(*parentWidget);
    else
        Win32Widget::SetParent(child, parent);
}

void InvalidateTransparentSiblingsAbove(const IWidget& widget, const Core::C2DRectangle& rectangle) {
    const Core::C2DRectangle changedOnScreen = rectangle + Core::C2DVector(widget.GetScreenPosition());
    for (HWND above = GetWindow(widget.GetHandle(), GW_HWNDPREV); above;
         above = GetWindow(above, GW_HWNDPREV)) {
        CWidgetBase* other = Win32Widget::GetObject(above);
        if (!other || !other->IsTransparent()) continue;
        const Core::C2DRectangle coveredOnScreen =
            Core::C2DRectangle::Intersection(GetRectangle(above), changedOnScreen);
        if (coveredOnScreen.IsEmpty()) continue;
        const Core::C2DVector fromOtherToScreen(other->GetScreenPosition());
        constexpr bool allChildren = false; // only the transparent ones
        other->InvalidateNative(coveredOnScreen + -fromOtherToScreen, allChildren);
    }
}

void CenterWindow(IWindow& window) {
    const Core::C2DSize size = window.GetSize();
    if (size.width == CW_USEDEFAULT || size.height == CW_USEDEFAULT) return; // the system places the window
    RECT ownerOrScreen{0, 0, GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN)};
    GetWindowRect(window.GetTopLevelHandle(), &ownerOrScreen); // changes nothing if there is no owner
    const RECT place = platform::CenterOver(ownerOrScreen, {size.width, size.height});
    window.SetPosition({place.left, place.top});
}

Core::C2DPoint FitRectInVirtualScreen(const Core::C2DRectangle& rectangle) {
    const auto fit = [](int position, int extent, int screen, int screenExtent) {
        // At least this much must be on the screen. For example, on a screen from 0 to 1000, a window with a
        // width of 200 can be placed from -100 to 900.
        const int half = std::min(extent, screenExtent) / 2;
        return std::clamp(position, screen - half, screen + screenExtent - half);
    };
    return {fit(rectangle.x, rectangle.width, GetSystemMetrics(SM_XVIRTUALSCREEN),
                GetSystemMetrics(SM_CXVIRTUALSCREEN)),
            fit(rectangle.y, rectangle.height, GetSystemMetrics(SM_YVIRTUALSCREEN),
                GetSystemMetrics(SM_CYVIRTUALSCREEN))};
}

Graphics::CColor GetSystemColor(ESystemColor role) {
    return Graphics::CColor::FromColorRef(
        GetSysColor(role == SystemTextColor ? COLOR_WINDOWTEXT : COLOR_WINDOW));
}

} // namespace Ardel::GUI
