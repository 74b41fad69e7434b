// What widgets and windows ask of the handles beneath them, and the way back from a handle to its
// object. A dead or null handle gives zeros and does nothing.
#pragma once

#include "foundation/core/Geometry.h"
#include "graphics/Color.h"
#include "platform/window/Window.h"

#include <string>

namespace Ardel::GUI {

class CWidgetBase;
class CWindowBase;
class IWidget;
class IWindow;

// Nothing needs more pixels, whatever size a skin asks for.
constexpr Core::C2DSize LargestScreen{7680, 4320};
Core::C2DSize LimitToScreen(const Core::C2DSize& size);

void SetStyleBits(HWND handle, DWORD bits, bool set);
bool HasStyleBits(HWND handle, DWORD bits); // any of them
void SetExStyleBits(HWND handle, DWORD bits, bool set);
bool HasExStyleBits(HWND handle, DWORD bits);
inline bool IsChildWindow(HWND handle) { return HasStyleBits(handle, WS_CHILD); }
std::string GetWindowTextString(HWND handle);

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
Core::C2DPoint GetScreenPosition(HWND handle);
Core::C2DPoint ScreenToClient(HWND handle, const Core::C2DPoint& point);
Core::C2DPoint ClientToScreen(HWND handle, const Core::C2DPoint& point);
HWND GetTopLevelHandle(HWND handle); // the first from here upwards that is no child
void SetOpacity(HWND handle, float opacity);

void SetObject(HWND handle, CWindowBase* window); // null removes it
CWindowBase* GetObject(HWND handle);

} // namespace Win32Window

// For the windows of widgets, most of which are children.
namespace Win32Widget {

Core::C2DPoint GetPositionInParent(HWND handle); // of the window's corner, in the parent's client area
void MoveTo(HWND handle, const Core::C2DPoint& position); // children only
void PlaceAbove(HWND handle, HWND other);
HWND GetParentHandle(HWND handle);        // null for a top-level window
void SetParent(HWND handle, HWND parent); // children only
bool HitTest(HWND handle, const Core::C2DPoint& clientPoint);

void SetObject(HWND handle, CWidgetBase* widget); // null removes it
CWidgetBase* GetObject(HWND handle);
// Makes an adapter for a window that was made elsewhere; null for a dead handle only.
IWidget* GetOrCreateObject(HWND handle);

} // namespace Win32Widget

// By way of the window's object if it has one.
void SetWindowOpacity(HWND handle, float opacity);
bool IsWindowOpaque(HWND handle);

bool IsInActiveWindow(const IWidget& widget);
// Transparent widgets that lie over a changed part (in the widget's coordinates) must be painted again.
void InvalidateTransparentSiblingsAbove(const IWidget& widget, const Core::C2DRectangle& rectangle);

void CenterWindow(IWindow& window); // on its owner, else on the screen
// Where to put a rectangle so that at least half of it can be seen.
Core::C2DPoint FitRectInVirtualScreen(const Core::C2DRectangle& rectangle);
Graphics::CColor GetSystemColor(int role); // 0 text, 1 and 2 background

} // namespace Ardel::GUI
