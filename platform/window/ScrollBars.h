// The scroll bars at the edge of a child window.
#pragma once

#include "platform/window/Messages.h"

constexpr int SB_HORZ = 0;
constexpr int SB_VERT = 1;

constexpr UINT SIF_RANGE = 1;
constexpr UINT SIF_PAGE = 2;
constexpr UINT SIF_POS = 4;
constexpr UINT SIF_TRACKPOS = 16;
constexpr UINT SIF_ALL = 23;

// Requests in the low word of wParam of WM_VSCROLL and WM_HSCROLL. In WM_HSCROLL, "up" means left.
constexpr WORD SB_LINEUP = 0;
constexpr WORD SB_LINEDOWN = 1;
constexpr WORD SB_PAGEUP = 2;
constexpr WORD SB_PAGEDOWN = 3;
constexpr WORD SB_THUMBPOSITION = 4;
constexpr WORD SB_THUMBTRACK = 5;
constexpr WORD SB_TOP = 6;
constexpr WORD SB_BOTTOM = 7;
constexpr WORD SB_ENDSCROLL = 8;

struct SCROLLINFO {
    UINT cbSize;
    UINT fMask;
    int nMin;
    int nMax;
    UINT nPage;
    int nPos;
    int nTrackPos; // the thumb's position while the user drags it
};

// Returns the new position, which is clamped so that the last page ends at the maximum.
PLATFORM_API int SetScrollInfo(HWND window, int bar, const SCROLLINFO* info, BOOL redraw);
PLATFORM_API BOOL GetScrollInfo(HWND window, int bar, SCROLLINFO* info);
// Moves the content of the client area and the child windows. `scroll` and `clip` must be null.
PLATFORM_API BOOL ScrollWindow(HWND window, int dx, int dy, const RECT* scroll, const RECT* clip);
