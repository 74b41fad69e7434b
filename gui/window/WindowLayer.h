// Functions for native windows, and the way from a native window to its widget or window object. If a handle
// is null or no longer valid, the functions do nothing and return 0.
#pragma once

#include "foundation/core/Geometry.h"
#include "graphics/Color.h"
#include "gui/Object.h"
#include "platform/window/Input.h"
#include "platform/window/Window.h"

#include <functional>
#include <string>

namespace Ardel::GUI {

class CWidgetBase;
class CWindowBase;

// The limit for sizes that a skin asks for.
constexpr Core::C2DSize LargestScreen{7680, 4320};
Core::C2DSize LimitToScreen(const Core::C2DSize& size);

void SetStyleBits(HWND handle, DWORD bits, bool set);
bool HasStyleBits(HWND handle, DWORD bits); // true if at least one of them is set
void SetExStyleBits(HWND handle, DWORD bits, bool set);
bool HasExStyleBits(HWND handle, DWORD bits);
inline void PreventResizing(HWND handle) { SetStyleBits(handle, WS_THICKFRAME | WS_MAXIMIZEBOX, false); }
inline bool IsChildWindow(HWND handle) { return HasStyleBits(handle, WS_CHILD); }
inline bool IsTabStopWindow(HWND handle) { return HasStyleBits(handle, WS_TABSTOP); }
std::string GetWindowTextString(HWND handle);
void SetWindowTextIfAny(HWND handle, const char* text);

// Stores a pointer in the window. Set it to null before the object or the window is destroyed.
void SetObjectProperty(HWND handle, const char* name, void* object);
inline void* GetObjectProperty(HWND handle, const char* name) { return GetPropA(handle, name); }

// For all kinds of native windows. Sizes include the frame, except for GetClientSize and GetClientArea.
namespace Win32Window {

void Show(HWND handle, bool visible);
void BringToTop(HWND handle);
bool HasFocus(HWND handle);
void SetSize(HWND handle, const Core::C2DSize& size);
Core::C2DSize GetSize(HWND handle);
Core::C2DSize GetClientSize(HWND handle);
Core::C2DRectangle GetClientArea(HWND handle); // relative to the window's outer corner
void MoveTo(HWND handle, const Core::C2DPoint& position);
void MoveBy(HWND handle, const Core::C2DVector& offset);
Core::C2DPoint GetScreenPosition(HWND handle);
Core::C2DPoint GetPositionInOwner(HWND handle); // relative to the owner's outer corner, or else to the screen
Core::C2DPoint ScreenToClient(HWND handle, const Core::C2DPoint& point);
Core::C2DPoint ClientToScreen(HWND handle, const Core::C2DPoint& point);
HWND GetTopLevelHandle(HWND handle); // the window itself if it isn't a child window
HWND GetOwner(HWND handle);
void SetOwner(HWND handle, HWND owner);
HWND GetActivePopup(); // the popup over the active window, or else that window; null if none is active
void SetOpacity(HWND handle, float opacity);
bool IsOpaque(HWND handle);

void SetObject(HWND handle, CWindowBase* window); // null removes it
CWindowBase* GetObject(HWND handle);

} // namespace Win32Window

// For the native windows of widgets. If that is a top-level window, its size means the client area.
namespace Win32Widget {

void SetSize(HWND handle, const Core::C2DSize& size);
Core::C2DSize GetSize(HWND handle);
Core::C2DRectangle GetClientArea(HWND handle);
Core::C2DPoint GetPositionInParent(HWND handle); // in its client area; on the screen if there is no parent
Core::C2DPoint GetPositionInParentClient(HWND handle);    // the same, but (0, 0) if there is no parent
void MoveTo(HWND handle, const Core::C2DPoint& position); // ignores top-level windows
void MoveBy(HWND handle, const Core::C2DVector& offset);  // ignores top-level windows
void PlaceAbove(HWND handle, HWND other);
HWND GetParentHandle(HWND handle);        // null for a top-level window
void SetParent(HWND handle, HWND parent); // ignores top-level windows
bool HitTest(HWND handle, const Core::C2DPoint& clientPoint);

void SetObject(HWND handle, CWidgetBase* widget); // null removes it
CWidgetBase* GetObject(HWND handle);
// If the window has no widget, creates a CWidgetAdapter for it. Returns null only for an invalid handle.
IWidget* GetOrCreateObject(HWND handle);

} // namespace Win32Widget

// The functions below are for callers that have only a handle. They call the widget or window object of the
// native window. If there is none, they use the native window directly, and don't create an adapter.

IWidget* FindWidget(HWND handle);
IWindow* FindWindow(HWND handle);

// Calls `operation` on the object that `Find` returns for the handle or, if there is none, calls `fallback`
// with the handle. The result of `fallback` is converted to the type that `operation` returns.
template <auto Find, class Operation, class Answer, class... Args>
struct THandleCall {
    auto operator()(HWND handle, Args... args) const {
        using Result = std::invoke_result_t<Operation, decltype(*Find(handle)), Args...>;
        if (auto* const object = Find(handle)) return std::invoke(operation, *object, args...);
        return static_cast<Result>(fallback(handle, args...));
    }
    Operation operation;
    Answer (*fallback)(HWND, Args...);
};
template <class Operation, class Answer, class... Args>
constexpr THandleCall<FindWidget, Operation, Answer, Args...>
MakeWidgetCall(Operation operation, Answer (*fallback)(HWND, Args...)) {
    return {operation, fallback};
}
template <class Operation, class Answer, class... Args>
constexpr THandleCall<FindWindow, Operation, Answer, Args...>
MakeWindowCall(Operation operation, Answer (*fallback)(HWND, Args...)) {
    return {operation, fallback};
}

inline constexpr auto ShowWidget = MakeWidgetCall(&IWidget::SetVisible, Win32Window::Show);
inline constexpr auto EnableWidget = MakeWidgetCall(&IWidget::SetEnabled, EnableWindow);
inline constexpr auto DestroyWidget = MakeWidgetCall(&IWidget::Destroy, DestroyWindow);
inline constexpr auto MoveWidgetBy = MakeWidgetCall(&IWidget::Move, Win32Widget::MoveBy);
inline constexpr auto SetWidgetSize = MakeWidgetCall(&IWidget::SetSize, Win32Widget::SetSize);
inline constexpr auto BringWidgetToFront = MakeWidgetCall(&IWidget::BringToFront, Win32Window::BringToTop);
inline constexpr auto PlaceWidgetAbove = Win32Widget::PlaceAbove;
inline constexpr auto IsWidgetShown = MakeWidgetCall(&IWidget::IsShown, IsWindowVisible);
inline constexpr auto WidgetHasFocus = MakeWidgetCall(&IWidget::HasFocus, Win32Window::HasFocus);
inline constexpr auto WidgetHitTest = MakeWidgetCall(&IWidget::HitTest, Win32Widget::HitTest);
inline constexpr auto GetWidgetPosition =
    MakeWidgetCall(&IWidget::GetPosition, Win32Widget::GetPositionInParentClient);
inline constexpr auto GetWidgetPositionInParentWindow =
    MakeWidgetCall(&IWidget::GetPositionInParentWindow, Win32Widget::GetPositionInParent);
inline constexpr auto GetWidgetScreenPosition =
    MakeWidgetCall(&IWidget::GetScreenPosition, Win32Window::GetScreenPosition);
inline constexpr auto GetWidgetSize = MakeWidgetCall(&IWidget::GetSize, Win32Widget::GetSize);
inline constexpr auto GetWidgetClientSize =
    MakeWidgetCall(&IWidget::GetClientSize, Win32Window::GetClientSize);
inline constexpr auto GetWidgetClientArea =
    MakeWidgetCall(&IWidget::GetClientArea, Win32Widget::GetClientArea);
inline constexpr auto GetWidgetParentHandle = Win32Widget::GetParentHandle;
inline constexpr auto GetWidgetTopLevelHandle =
    MakeWidgetCall(&IWidget::GetTopLevelHandle, Win32Window::GetTopLevelHandle);
inline constexpr auto WidgetScreenToClient = Win32Window::ScreenToClient;
inline constexpr auto WidgetClientToScreen = Win32Window::ClientToScreen;
inline constexpr auto FocusWidget = MakeWidgetCall([](IWidget& widget) { widget.SetFocus(true); }, SetFocus);
inline constexpr auto IsWidgetOpaque =
    MakeWidgetCall([](IWidget& widget) { return !widget.IsTransparent(); }, +[](HWND) { return true; });
void SetParentHandle(HWND child, HWND parent);
inline bool IsFrameworkWidget(HWND handle) { return FindWidget(handle) != nullptr; }

inline constexpr auto ShowWindowHandle = MakeWindowCall(&IWindow::SetVisible, Win32Window::Show);
inline constexpr auto DestroyWindowHandle = DestroyWindow;
inline constexpr auto SetWindowPosition = MakeWindowCall(&IWindow::SetPosition, Win32Window::MoveTo);
inline constexpr auto MoveWindowBy = MakeWindowCall(&IWindow::Move, Win32Window::MoveBy);
inline constexpr auto GetWindowPosition = Win32Window::GetScreenPosition;
inline constexpr auto GetWindowSize = Win32Window::GetSize;
inline constexpr auto SetWindowOpacity = MakeWindowCall(&IWindow::SetOpacity, Win32Window::SetOpacity);
inline constexpr auto IsWindowShown = MakeWindowCall(&IWindow::IsShown, IsWindowVisible);
inline constexpr auto GetWindowOwner = MakeWindowCall(&IWindow::GetTopLevelHandle, Win32Window::GetOwner);
inline constexpr auto SetWindowOwner = MakeWindowCall(&IWindow::SetOwner, Win32Window::SetOwner);
inline constexpr auto GetWindowTitle =
    MakeWindowCall([](IWindow& window) { return std::string(window.GetTitle()); }, GetWindowTextString);
inline constexpr auto IsWindowOpaque =
    MakeWindowCall([](IWindow& window) { return !window.IsTransparent(); }, Win32Window::IsOpaque);

Core::C2DPoint ScreenToClient(const auto& object, const Core::C2DPoint& point) {
    return Win32Window::ScreenToClient(object.GetHandle(), point);
}
Core::C2DPoint ClientToScreen(const auto& object, const Core::C2DPoint& point) {
    return Win32Window::ClientToScreen(object.GetHandle(), point);
}
HWND GetTopLevelWindow(const auto& object) { return Win32Window::GetTopLevelHandle(object.GetHandle()); }
bool IsInActiveWindow(const auto& object) {
    const HWND topLevel = GetTopLevelWindow(object);
    return topLevel && topLevel == GetActiveWindow();
}

// To be called when a part of a widget has changed, since that part shows through the transparent siblings
// above it. The rectangle is in the widget's coordinates.
void InvalidateTransparentSiblingsAbove(const IWidget& widget, const Core::C2DRectangle& rectangle);

// Centres the window over its owner, but within one monitor. Without an owner, the main monitor is used.
void CenterWindow(IWindow& window);
// The virtual screen is the rectangle around all monitors. Its corners may be invisible. Returns the nearest
// position at which at least half of the rectangle's width and height is inside the virtual screen. If the
// rectangle is larger than the virtual screen, it covers at least half of that instead.
Core::C2DPoint FitRectInVirtualScreen(const Core::C2DRectangle& rectangle);
enum ESystemColor { SystemTextColor, SystemBackgroundColor };
Graphics::CColor GetSystemColor(ESystemColor role);
inline Core::C2DRectangle RectFromEdges(int left, int top, int right, int bottom) {
    return {left, top, right - left, bottom - top};
}

} // namespace Ardel::GUI
