#include "platform/Utf8.h"
#include "platform/drawing/Icons.h"
#include "platform/window/Queue.h"
#include "platform/window/System.h"
#include "platform/window/Window.h"

using namespace platform;

namespace platform {
namespace {

LRESULT EraseBackground(const Window& window, HDC dc) {
    HBRUSH brush = window.windowClass->background;
    if (!brush) return 0;
    // Instead of a brush, the class may have the COLOR_... value of a system colour + 1.
    if (const auto number = reinterpret_cast<UINT_PTR>(brush); number <= COLOR_INFOBK + 1)
        brush = GetSysColorBrush(static_cast<int>(number) - 1);
    const RECT all = ClientArea(window);
    return FillRect(dc, &all, brush) ? 1 : 0;
}

// The parent is asked first. If it doesn't set a cursor, the window gets that of its class.
LRESULT ChooseCursor(const WindowRef& window, WPARAM wParam, LPARAM lParam) {
    if (window->parent && Send(window->parent, WM_SETCURSOR, wParam, lParam)) return TRUE;
    HCURSOR cursor = window->windowClass->cursor;
    SetCursor(cursor ? cursor : LoadCursorA(nullptr, IDC_ARROW));
    return FALSE;
}

// Draws the window on any device context, with its upper left corner at the context's origin.
LRESULT Print(const WindowRef& window, HDC dc, LPARAM flags) {
    const bool onlyIfShown = (flags & PRF_CHECKVISIBLE) != 0;
    if (onlyIfShown && !IsShown(*window)) return 0;
    const bool includeFrame = (flags & PRF_NONCLIENT) != 0;
    const Insets frame = includeFrame ? FrameInsets(*window) : Insets{};
    if (frame.Any()) PaintFrame(*window, dc);

    // Everything else is drawn in the client area, inside the frame.
    const int savedState = SaveDC(dc);
    const SIZE size = ClientSize(*window);
    OffsetViewportOrgEx(dc, frame.left, frame.top, nullptr);
    IntersectClipRect(dc, 0, 0, size.cx, size.cy);
    const auto context = reinterpret_cast<WPARAM>(dc);
    if (flags & PRF_ERASEBKGND) Send(window, WM_ERASEBKGND, context);
    if (flags & PRF_CLIENT) Send(window, WM_PRINTCLIENT, context, flags);
    if (flags & PRF_CHILDREN) {
        // While a child draws itself, the program may destroy windows or move them to another parent. So the
        // loop uses a copy of the list, and skips windows that are no longer children of this one.
        const auto children = window->children;
        for (auto it = children.rbegin(); it != children.rend(); ++it) { // the topmost is drawn last
            const WindowRef& child = *it;
            const bool isStillChild = child->parent == window;
            if (!isStillChild || !child->Is(WS_VISIBLE)) continue;
            const RECT rect = child->rect;
            const int savedParentState = SaveDC(dc);
            OffsetViewportOrgEx(dc, rect.left, rect.top, nullptr);
            IntersectClipRect(dc, 0, 0, Width(rect), Height(rect));
            const LPARAM childFlags = flags | PRF_NONCLIENT; // its frame is a part of this client area
            Send(child, WM_PRINT, context, childFlags);
            RestoreDC(dc, savedParentState);
        }
    }
    RestoreDC(dc, savedState);
    return 0;
}

LRESULT ColorControl(HDC dc, UINT message) {
    const int background =
        message == WM_CTLCOLOREDIT || message == WM_CTLCOLORLISTBOX ? COLOR_WINDOW : COLOR_BTNFACE;
    SetTextColor(dc, GetSysColor(COLOR_WINDOWTEXT));
    SetBkColor(dc, GetSysColor(background));
    return reinterpret_cast<LRESULT>(GetSysColorBrush(background));
}

void PaintOwnFrame(Window& window) {
    if (const HDC dc = OpenContext({.window = window.handle, .isForFrame = true})) {
        PaintFrame(window, dc);
        CloseContext(dc);
    }
}

} // namespace
} // namespace platform

LRESULT DefWindowProcA(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (!window) return 0;
    switch (message) {
    case WM_NCCREATE: {
        const char* text = reinterpret_cast<const CREATESTRUCTA*>(lParam)->lpszName;
        window->text = text ? text : "";
        return TRUE;
    }
    case WM_SETTEXT:
        window->text = lParam ? reinterpret_cast<const char*>(lParam) : "";
        UpdateNativeWindow(*window);
        return TRUE;
    case WM_GETTEXT:
        return static_cast<LRESULT>(CopyText(window->text, reinterpret_cast<char*>(lParam), wParam));
    case WM_GETTEXTLENGTH:
        return static_cast<LRESULT>(window->text.size());
    case WM_CLOSE:
        DestroyWindow(handle);
        return 0;
    case WM_SYSCOMMAND:
        if (wParam == SC_CLOSE) Send(window, WM_CLOSE);
        return 0;
    case WM_PAINT: {
        PAINTSTRUCT paint;
        BeginPaint(handle, &paint);
        EndPaint(handle, &paint);
        return 0;
    }
    case WM_NCPAINT:
        PaintOwnFrame(*window);
        return 0;
    case WM_ERASEBKGND:
        return EraseBackground(*window, reinterpret_cast<HDC>(wParam));
    case WM_PRINT:
        return Print(window, reinterpret_cast<HDC>(wParam), lParam);
    case WM_NCHITTEST:
        return FindWindowPart(*window, {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)});
    case WM_NCLBUTTONDOWN:
        if (wParam == HTVSCROLL || wParam == HTHSCROLL)
            TrackScrollBar(window, wParam == HTVSCROLL ? SB_VERT : SB_HORZ,
                           {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)});
        return 0;
    case WM_SETCURSOR:
        return ChooseCursor(window, wParam, lParam);
    case WM_MOUSEACTIVATE: // the parent decides, if there is one and it returns an answer
        if (const LRESULT answer = Send(window->parent, message, wParam, lParam)) return answer;
        return MA_ACTIVATE;
    case WM_MOUSEWHEEL:
        return Send(window->parent, message, wParam, lParam);
    case WM_ACTIVATE: {
        const bool hasFocusInside = IsInside(window.get(), TheDesk().Find(window->queue->focus).get());
        if (LOWORD(wParam) != WA_INACTIVE && !hasFocusInside) RestoreFocus(window);
        return 0;
    }
    case WM_CTLCOLORMSGBOX:
    case WM_CTLCOLOREDIT:
    case WM_CTLCOLORLISTBOX:
    case WM_CTLCOLORBTN:
    case WM_CTLCOLORDLG:
    case WM_CTLCOLORSCROLLBAR:
    case WM_CTLCOLORSTATIC:
        return ColorControl(reinterpret_cast<HDC>(wParam), message);
    }
    return 0;
}
