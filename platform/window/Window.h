// Windows: classes, creation, geometry, order, state and properties.
#pragma once

#include "platform/window/Messages.h"

// ---- classes

constexpr UINT CS_DBLCLKS = 0x0008;
constexpr UINT CS_OWNDC = 0x0020;

struct WNDCLASSA {
    UINT style;
    WNDPROC lpfnWndProc;
    int cbClsExtra;
    int cbWndExtra;
    HINSTANCE hInstance;
    HICON hIcon;
    HCURSOR hCursor;
    HBRUSH hbrBackground; // a brush, or the COLOR_... value of a system colour + 1
    const char* lpszMenuName;
    const char* lpszClassName;
};

PLATFORM_API ATOM RegisterClassA(const WNDCLASSA* windowClass);
// Fails while there are windows of the class.
PLATFORM_API BOOL UnregisterClassA(const char* name, HINSTANCE instance);

// ---- styles

constexpr DWORD WS_POPUP = 0x80000000;
constexpr DWORD WS_CHILD = 0x40000000;
constexpr DWORD WS_VISIBLE = 0x10000000;
constexpr DWORD WS_DISABLED = 0x08000000;
constexpr DWORD WS_CLIPSIBLINGS = 0x04000000;
constexpr DWORD WS_CLIPCHILDREN = 0x02000000;
constexpr DWORD WS_CAPTION = 0x00C00000;
constexpr DWORD WS_VSCROLL = 0x00200000;
constexpr DWORD WS_HSCROLL = 0x00100000;
constexpr DWORD WS_SYSMENU = 0x00080000;
constexpr DWORD WS_THICKFRAME = 0x00040000;
constexpr DWORD WS_MINIMIZEBOX = 0x00020000;
constexpr DWORD WS_MAXIMIZEBOX = 0x00010000; // in top-level windows
constexpr DWORD WS_TABSTOP = 0x00010000;     // in child windows, where the same bit has this meaning
constexpr DWORD WS_OVERLAPPEDWINDOW = 0x00CF0000;

constexpr DWORD WS_EX_DLGMODALFRAME = 0x00000001;
constexpr DWORD WS_EX_TOPMOST = 0x00000008;
constexpr DWORD WS_EX_TOOLWINDOW = 0x00000080;
constexpr DWORD WS_EX_CLIENTEDGE = 0x00000200;
constexpr DWORD WS_EX_LAYERED = 0x00080000;

// ---- creation

constexpr int CW_USEDEFAULT = -0x7FFFFFFF - 1;

struct CREATESTRUCTA {
    void* lpCreateParams;
    HINSTANCE hInstance;
    HMENU hMenu;
    HWND hwndParent;
    int cy, cx, y, x;
    LONG style;
    const char* lpszName;
    const char* lpszClass;
    DWORD dwExStyle;
};

// For a child window, `menu` is its identifier instead of a menu.
PLATFORM_API HWND CreateWindowExA(DWORD exStyle, const char* className, const char* text, DWORD style, int x,
                                  int y, int width, int height, HWND parent, HMENU menu, HINSTANCE instance,
                                  void* parameter);
PLATFORM_API BOOL DestroyWindow(HWND window);
PLATFORM_API BOOL IsWindow(HWND window);

// ---- state

constexpr int SW_HIDE = 0;
constexpr int SW_SHOWNORMAL = 1;
constexpr int SW_SHOWNOACTIVATE = 4;
constexpr int SW_SHOW = 5;
constexpr int SW_SHOWNA = 8;

// Returns whether the window was visible before. A hidden top-level window gets a new X window when it is
// shown again.
PLATFORM_API BOOL ShowWindow(HWND window, int command);
PLATFORM_API BOOL IsWindowVisible(HWND window);
PLATFORM_API BOOL EnableWindow(HWND window, BOOL enable);
PLATFORM_API BOOL IsWindowEnabled(HWND window);

constexpr int GWL_WNDPROC = -4;
constexpr int GWL_HWNDPARENT = -8;
constexpr int GWL_ID = -12;
constexpr int GWL_STYLE = -16;
constexpr int GWL_EXSTYLE = -20;
constexpr int GWL_USERDATA = -21;

// An `index` of 0 or more is an offset in the extra bytes that the window's class has asked for (cbWndExtra).
PLATFORM_API LONG_PTR GetWindowLongA(HWND window, int index);
PLATFORM_API LONG_PTR SetWindowLongA(HWND window, int index, LONG_PTR value);

PLATFORM_API BOOL SetPropA(HWND window, const char* name, HANDLE data);
PLATFORM_API HANDLE GetPropA(HWND window, const char* name);
PLATFORM_API HANDLE RemovePropA(HWND window, const char* name);

PLATFORM_API BOOL SetWindowTextA(HWND window, const char* text);
PLATFORM_API int GetWindowTextA(HWND window, char* text, int capacity);
PLATFORM_API int GetWindowTextLengthA(HWND window);

constexpr DWORD LWA_ALPHA = 2;
PLATFORM_API BOOL SetLayeredWindowAttributes(HWND window, COLORREF key, BYTE alpha, DWORD flags);

PLATFORM_API DWORD GetWindowThreadProcessId(HWND window, DWORD* processId);

// ---- the tree

constexpr UINT GW_HWNDFIRST = 0;
constexpr UINT GW_HWNDLAST = 1;
constexpr UINT GW_HWNDNEXT = 2; // the next window below this one
constexpr UINT GW_HWNDPREV = 3; // the next window above this one
constexpr UINT GW_OWNER = 4;
constexpr UINT GW_CHILD = 5; // the topmost child

PLATFORM_API HWND GetWindow(HWND window, UINT relation);
PLATFORM_API HWND GetParent(HWND window); // for a WS_POPUP window: its owner
PLATFORM_API HWND SetParent(HWND window, HWND parent);

PLATFORM_API HWND GetActiveWindow();
PLATFORM_API BOOL SetForegroundWindow(HWND window);
PLATFORM_API HWND GetLastActivePopup(HWND window);

// ---- geometry

constexpr UINT SWP_NOSIZE = 0x0001;
constexpr UINT SWP_NOMOVE = 0x0002;
constexpr UINT SWP_NOZORDER = 0x0004;
constexpr UINT SWP_NOREDRAW = 0x0008;
constexpr UINT SWP_NOACTIVATE = 0x0010;
constexpr UINT SWP_FRAMECHANGED = 0x0020;
constexpr UINT SWP_SHOWWINDOW = 0x0040;
constexpr UINT SWP_HIDEWINDOW = 0x0080;
constexpr UINT SWP_NOCOPYBITS = 0x0100;
constexpr UINT SWP_NOOWNERZORDER = 0x0200;
constexpr UINT SWP_DEFERERASE = 0x2000;
constexpr UINT SWP_ASYNCWINDOWPOS = 0x4000;

inline HWND const HWND_TOP = nullptr;
inline HWND const HWND_BOTTOM = reinterpret_cast<HWND>(LONG_PTR{1});
inline HWND const HWND_TOPMOST = reinterpret_cast<HWND>(LONG_PTR{-1});
inline HWND const HWND_NOTOPMOST = reinterpret_cast<HWND>(LONG_PTR{-2});

PLATFORM_API BOOL SetWindowPos(HWND window, HWND after, int x, int y, int width, int height, UINT flags);
PLATFORM_API BOOL MoveWindow(HWND window, int x, int y, int width, int height, BOOL repaint);
PLATFORM_API BOOL GetWindowRect(HWND window, RECT* rect);
PLATFORM_API BOOL GetClientRect(HWND window, RECT* rect);
PLATFORM_API BOOL ClientToScreen(HWND window, POINT* point);
PLATFORM_API BOOL ScreenToClient(HWND window, POINT* point);
