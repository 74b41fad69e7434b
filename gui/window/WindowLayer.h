// What widgets and windows ask of the handles beneath them, and the way back from a handle to its
// object. A dead or null handle gives zeros and does nothing.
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

// Nothing needs more pixels, whatever size a skin asks for.
constexpr Core::C2DSize LargestScreen{7680, 4320};
Core::C2DSize LimitToScreen(const Core::C2DSize& size);

void SetStyleBits(HWND handle, DWORD bits, bool set);
bool HasStyleBits(HWND handle, DWORD bits); // any of them
void SetExStyleBits(HWND handle, DWORD bits, bool set);
bool HasExStyleBits(HWND handle, DWORD bits);
inline bool IsChildWindow(HWND handle) { return HasStyleBits(handle, WS_CHILD); }
inline bool IsTabStopWindow(HWND handle) { return HasStyleBits(handle, WS_TABSTOP); }
std::string GetWindowTextString(HWND handle);
void SetWindowTextIfAny(HWND handle, const char* text);

// Under names of one's own. Whoever sets one removes it, with null, before the object or the window goes.
void SetObjectProperty(HWND handle, const char* name, void* object);
inline void* GetObjectProperty(HWND handle, const char* name) { return GetPropA(handle, name); }

// For every window. Sizes are outer sizes unless they say otherwise.
namespace Win32Window {

void Show(HWND handle, bool visible);
void BringToTop(HWND handle);
bool HasFocus(HWND handle);
void SetSize(HWND handle, const Core::C2DSize& size);
Core::C2DSize GetSize(HWND handle);
Core::C2DSize GetClientSize(HWND handle);
Core::C2DRectangle GetClientArea(HWND handle); // from the window's own corner
void MoveTo(HWND handle, const Core::C2DPoint& position);
void MoveBy(HWND handle, const Core::C2DVector& offset);
Core::C2DPoint GetScreenPosition(HWND handle);
Core::C2DPoint GetPositionInOwner(HWND handle); // between the corners; on the screen without an owner
Core::C2DPoint ScreenToClient(HWND handle, const Core::C2DPoint& point);
Core::C2DPoint ClientToScreen(HWND handle, const Core::C2DPoint& point);
HWND GetTopLevelHandle(HWND handle); // the first from here upwards that is no child
HWND GetOwner(HWND handle);
void SetOwner(HWND handle, HWND owner);
HWND GetActivePopup(); // the window in front of the active one, or that one; null when we have none
void SetOpacity(HWND handle, float opacity);
bool IsOpaque(HWND handle);

void SetObject(HWND handle, CWindowBase* window); // null removes it
CWindowBase* GetObject(HWND handle);

} // namespace Win32Window

// For the windows of widgets, most of which are children. The size of any other one is that of its
// client area.
namespace Win32Widget {

void SetSize(HWND handle, const Core::C2DSize& size);
Core::C2DSize GetSize(HWND handle);
Core::C2DRectangle GetClientArea(HWND handle);
Core::C2DPoint GetPositionInParent(HWND handle);       // in its client area; on the screen without a parent
Core::C2DPoint GetPositionInParentClient(HWND handle); // the same, but (0, 0) without a parent
void MoveTo(HWND handle, const Core::C2DPoint& position); // children only
void MoveBy(HWND handle, const Core::C2DVector& offset);  // children only
void PlaceAbove(HWND handle, HWND other);
HWND GetParentHandle(HWND handle);        // null for a top-level window
void SetParent(HWND handle, HWND parent); // children only
bool HitTest(HWND handle, const Core::C2DPoint& clientPoint);

void SetObject(HWND handle, CWidgetBase* widget); // null removes it
CWidgetBase* GetObject(HWND handle);
// Makes an adapter for a window that was made elsewhere; null for a dead handle only.
IWidget* GetOrCreateObject(HWND handle);

} // namespace Win32Widget

// ---- For callers that hold only a handle: the object of the window does it if there is one, else the
// window itself. None is made for that.

IWidget* FindWidget(HWND handle);
IWindow* FindWindow(HWND handle);

// Takes what the fallback takes and answers as the object does.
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
constexpr THandleCall<FindWidget, Operation, Answer, Args...> OfWidget(Operation operation,
                                                                       Answer (*fallback)(HWND, Args...)) {
    return {operation, fallback};
}
template <class Operation, class Answer, class... Args>
constexpr THandleCall<FindWindow, Operation, Answer, Args...> OfWindow(Operation operation,
                                                                       Answer (*fallback)(HWND, Args...)) {
    return {operation, fallback};
}

inline constexpr auto ShowWidget = OfWidget(&IWidget::SetVisible, Win32Window::Show);
inline constexpr auto EnableWidget = OfWidget(&IWidget::SetEnabled, EnableWindow);
inline constexpr auto DestroyWidget = OfWidget(&IWidget::Destroy, DestroyWindow);
inline constexpr auto MoveWidgetBy = OfWidget(&IWidget::Move, Win32Widget::MoveBy);
inline constexpr auto SetWidgetSize = OfWidget(&IWidget::SetSize, Win32Widget::SetSize);
inline constexpr auto BringWidgetToFront = OfWidget(&IWidget::BringToFront, Win32Window::BringToTop);
inline constexpr auto PlaceWidgetAbove = Win32Widget::PlaceAbove;
inline constexpr auto IsWidgetShown = OfWidget(&IWidget::IsShown, IsWindowVisible);
inline constexpr auto WidgetHasFocus = OfWidget(&IWidget::HasFocus, Win32Window::HasFocus);
inline constexpr auto WidgetHitTest = OfWidget(&IWidget::HitTest, Win32Widget::HitTest);
inline constexpr auto GetWidgetPosition =
    OfWidget(&IWidget::GetPosition, Win32Widget::GetPositionInParentClient);
inline constexpr auto GetWidgetPositionInParentWindow =
    OfWidget(&IWidget::GetPositionInParentWindow, Win32Widget::GetPositionInParent);
inline constexpr auto GetWidgetScreenPosition =
    OfWidget(&IWidget::GetScreenPosition, Win32Window::GetScreenPosition);
inline constexpr auto GetWidgetSize = OfWidget(&IWidget::GetSize, Win32Widget::GetSize);
inline constexpr auto GetWidgetClientSize = OfWidget(&IWidget::GetClientSize, Win32Window::GetClientSize);
inline constexpr auto GetWidgetClientArea = OfWidget(&IWidget::GetClientArea, Win32Widget::GetClientArea);
inline constexpr auto GetWidgetParentHandle = Win32Widget::GetParentHandle;
inline constexpr auto GetWidgetTopLevelHandle =
    OfWidget(&IWidget::GetTopLevelHandle, Win32Window::GetTopLevelHandle);
inline constexpr auto WidgetScreenToClient = Win32Window::ScreenToClient;
inline constexpr auto WidgetClientToScreen = Win32Window::ClientToScreen;
inline constexpr auto FocusWidget = OfWidget([](IWidget& widget) { widget.SetFocus(true); }, SetFocus);
inline constexpr auto IsWidgetOpaque =
    OfWidget([](IWidget& widget) { return !widget.IsTransparent(); }, +[](HWND) { return true; });
void SetParentHandle(HWND child, HWND parent);
inline bool IsFrameworkWidget(HWND handle) { return FindWidget(handle) != nullptr; }

inline constexpr auto ShowWindowHandle = OfWindow(&IWindow::SetVisible, Win32Window::Show);
inline constexpr auto DestroyWindowHandle = DestroyWindow;
inline constexpr auto SetWindowPosition = OfWindow(&IWindow::SetPosition, Win32Window::MoveTo);
inline constexpr auto MoveWindowBy = OfWindow(&IWindow::Move, Win32Window::MoveBy);
inline constexpr auto GetWindowPosition = Win32Window::GetScreenPosition;
inline constexpr auto GetWindowSize = Win32Window::GetSize;
inline constexpr auto SetWindowOpacity = OfWindow(&IWindow::SetOpacity, Win32Window::SetOpacity);
inline constexpr auto IsWindowShown = OfWindow(&IWindow::IsShown, IsWindowVisible);
inline constexpr auto GetWindowOwner = OfWindow(&IWindow::GetTopLevelHandle, Win32Window::GetOwner);
inline constexpr auto SetWindowOwner = OfWindow(&IWindow::SetOwner, Win32Window::SetOwner);
inline constexpr auto GetWindowTitle =
    OfWindow([](IWindow& window) { return std::string(window.GetTitle()); }, GetWindowTextString);
inline constexpr auto IsWindowOpaque =
    OfWindow([](IWindow& window) { return !window.IsTransparent(); }, Win32Window::IsOpaque);

// ---- For widgets and windows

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

// Transparent widgets that lie over a changed part (in the widget's coordinates) must be painted again.
void InvalidateTransparentSiblingsAbove(const IWidget& widget, const Core::C2DRectangle& rectangle);

void CenterWindow(IWindow& window); // on its owner, whole on one monitor; else on the main one
// Where to put a rectangle so that at least half of it can be seen.
Core::C2DPoint FitRectInVirtualScreen(const Core::C2DRectangle& rectangle);
enum ESystemColor { SystemTextColor, SystemBackgroundColor };
Graphics::CColor GetSystemColor(ESystemColor role);
inline Core::C2DRectangle RectFromEdges(int left, int top, int right, int bottom) {
    return {left, top, right - left, bottom - top};
}

} // namespace Ardel::GUI
