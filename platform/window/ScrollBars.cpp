// Scroll bars and the edge: all that a child window has outside its client area.
#include "platform/window/Queue.h"
#include "platform/window/Window.h"

#include <algorithm>

using namespace platform;

namespace platform {
namespace {

constexpr int shortestThumb = 16;
constexpr UINT firstRepeatMs = 300, nextRepeatMs = 50;

DWORD StyleOf(int bar) { return bar == SB_VERT ? WS_VSCROLL : WS_HSCROLL; }

int LastPosition(const ScrollBar& bar) {
    const int64_t last = bar.page > 0 ? int64_t{bar.maximum} - bar.page + 1 : bar.maximum;
    return static_cast<int>(std::max<int64_t>(last, bar.minimum));
}

bool IsNeeded(const ScrollBar& bar) { return int64_t{bar.maximum} - bar.minimum + 1 > bar.page; }

// In the window's own coordinates, with its frame.
RECT BarRect(const Window& window, int bar) {
    const Insets frame = FrameOf(window);
    const SIZE size = ClientSize(window);
    if (bar == SB_VERT)
        return {frame.left + size.cx, frame.top, frame.left + size.cx + scrollBarSize, frame.top + size.cy};
    return {frame.left, frame.top + size.cy, frame.left + size.cx, frame.top + size.cy + scrollBarSize};
}

// Along the bar, from its start: arrow, track with the thumb, arrow.
struct Layout {
    int length, arrow, thumbStart, thumbLength;

    Layout(const Window& window, int bar) {
        const RECT rect = BarRect(window, bar);
        const ScrollBar& state = window.bars[bar];
        length = bar == SB_VERT ? Height(rect) : Width(rect);
        arrow = std::min(scrollBarSize, length / 2);
        const int track = length - 2 * arrow;
        const double all = double(state.maximum) - state.minimum + 1;
        const double share = state.page > 0 && all > 0 ? std::min(1.0, state.page / all) : 0;
        thumbLength = std::min(track, std::max(shortestThumb, static_cast<int>(track * share)));
        const double range = double(LastPosition(state)) - state.minimum;
        const double at = range > 0 ? (double(state.track) - state.minimum) / range : 0;
        thumbStart = arrow + static_cast<int>(at * (track - thumbLength) + 0.5);
    }
    int PositionFor(const ScrollBar& state, int start) const {
        const int room = length - 2 * arrow - thumbLength;
        if (room <= 0) return state.minimum;
        const double at = std::clamp(double(start - arrow) / room, 0.0, 1.0);
        return state.minimum + static_cast<int>(at * (double(LastPosition(state)) - state.minimum) + 0.5);
    }
    // SB_THUMBTRACK for the thumb, else the request that a press there makes.
    WORD RequestAt(int at) const {
        if (at < arrow) return SB_LINEUP;
        if (at >= length - arrow) return SB_LINEDOWN;
        if (at < thumbStart) return SB_PAGEUP;
        return at < thumbStart + thumbLength ? SB_THUMBTRACK : SB_PAGEDOWN;
    }
};

int Along(const Window& window, int bar, POINT screen) {
    const RECT outer = ScreenRect(window), rect = BarRect(window, bar);
    return bar == SB_VERT ? screen.y - outer.top - rect.top : screen.x - outer.left - rect.left;
}

void Redraw(const WindowRef& window) {
    if (!IsShown(*window)) return;
    window->frameInvalid = true;
    if (window->queue != &Queue::Current()) window->queue->Wake();
}

void Request(const WindowRef& window, int bar, WORD request, int position = 0) {
    Send(window, bar == SB_VERT ? WM_VSCROLL : WM_HSCROLL, MAKEWPARAM(request, position));
}

// Bars come and go with the client size, which the answer to WM_SIZE may change once
// more: nested changes are collected, and the last size is always told.
void ShowOrHideBar(const WindowRef& window, int bar) {
    if (IsNeeded(window->bars[bar]) == window->Is(StyleOf(bar))) return;
    window->style ^= StyleOf(bar);
    if (window->sizingBars) return;
    window->sizingBars = true;
    for (int round = 0; round < 4; ++round) {
        const SIZE told = ClientSize(*window);
        InvalidateWhole(*window);
        UpdateContexts();
        SendSize(window);
        const SIZE now = ClientSize(*window);
        if (!IsWindow(window->handle) || (now.cx == told.cx && now.cy == told.cy)) break;
    }
    window->sizingBars = false;
}

void DrawBar(const Window& window, int bar, HDC dc) {
    const RECT rect = BarRect(window, bar);
    const bool vertical = bar == SB_VERT;
    const Layout layout(window, bar);
    const auto part = [&](int from, int to) {
        return vertical ? RECT{rect.left, rect.top + from, rect.right, rect.top + to}
                        : RECT{rect.left + from, rect.top, rect.left + to, rect.bottom};
    };
    theme::Fill(dc, rect, theme::face);
    using theme::Arrow;
    theme::DrawArrow(dc, part(0, layout.arrow), vertical ? Arrow::Up : Arrow::Left, theme::mark);
    theme::DrawArrow(dc, part(layout.length - layout.arrow, layout.length),
                     vertical ? Arrow::Down : Arrow::Right, theme::mark);
    theme::DrawThumb(dc, part(layout.thumbStart, layout.thumbStart + layout.thumbLength),
                     window.bars[bar].dragged);
}

} // namespace

void PaintFrame(Window& window, HDC dc) {
    const Insets frame = FrameOf(window);
    const LONG width = Width(window.rect), height = Height(window.rect);
    if (frame.left) {
        const bool hasFocus = window.windowClass->system && window.queue->focus == window.handle;
        theme::Fill(dc, {0, 0, width, height}, hasFocus ? theme::accent : theme::edge);
        theme::Fill(dc, {1, 1, width - 1, height - 1}, window.edgeFill);
    }
    for (const int bar : {SB_HORZ, SB_VERT})
        if (window.Is(StyleOf(bar))) DrawBar(window, bar, dc);
    if (window.Is(WS_VSCROLL) && window.Is(WS_HSCROLL)) {
        const RECT vertical = BarRect(window, SB_VERT), horizontal = BarRect(window, SB_HORZ);
        theme::Fill(dc, {vertical.left, horizontal.top, vertical.right, horizontal.bottom}, theme::face);
    }
}

LRESULT HitFrame(const Window& window, POINT screen) {
    const RECT outer = ScreenRect(window);
    if (!Contains(outer, screen)) return HTNOWHERE;
    const POINT point{screen.x - outer.left, screen.y - outer.top};
    if (window.Is(WS_VSCROLL) && Contains(BarRect(window, SB_VERT), point)) return HTVSCROLL;
    if (window.Is(WS_HSCROLL) && Contains(BarRect(window, SB_HORZ), point)) return HTHSCROLL;
    const Insets frame = FrameOf(window);
    const RECT client{frame.left, frame.top, Width(outer) - frame.right, Height(outer) - frame.bottom};
    return Contains(client, point) ? HTCLIENT : HTBORDER;
}

// From the press to the release: lines and pages repeat, the thumb follows the pointer.
void TrackScrollBar(const WindowRef& window, int bar, POINT screen) {
    const HWND handle = window->handle;
    const Layout layout(*window, bar);
    const int start = Along(*window, bar, screen);
    const WORD request = layout.RequestAt(start);
    const bool thumb = request == SB_THUMBTRACK;
    const int grip = start - layout.thumbStart;
    ScrollBar& state = window->bars[bar];
    const auto timer = reinterpret_cast<UINT_PTR>(&state);

    SetCapture(handle);
    state.dragged = thumb;
    if (!thumb) {
        Request(window, bar, request);
        if (IsWindow(handle)) SetTimer(handle, timer, firstRepeatMs, nullptr);
    }
    bool released = false;
    {
        const Unlocked unlocked;
        RunModalLoop([&] { return released || !IsWindow(handle) || GetCapture() != handle; },
                     [&](const MSG& message) {
                         if (message.hwnd != handle) return false;
                         const Locked locked;
                         const POINT origin = ClientOrigin(*window);
                         const POINT at{origin.x + GET_X_LPARAM(message.lParam),
                                        origin.y + GET_Y_LPARAM(message.lParam)};
                         if (message.message == WM_LBUTTONUP) {
                             released = true;
                         } else if (message.message == WM_MOUSEMOVE && thumb) {
                             const int position = layout.PositionFor(state, Along(*window, bar, at) - grip);
                             if (position == state.track) return true;
                             state.track = position;
                             Redraw(window);
                             Request(window, bar, SB_THUMBTRACK, position);
                         } else if (message.message == WM_TIMER && message.wParam == timer) {
                             SetTimer(handle, timer, nextRepeatMs, nullptr);
                             const int along = Along(*window, bar, TheDesk().pointer);
                             if (Layout(*window, bar).RequestAt(along) == request)
                                 Request(window, bar, request);
                         } else {
                             return message.message >= WM_MOUSEFIRST && message.message <= WM_MOUSELAST;
                         }
                         return true;
                     });
    }
    state.dragged = false;
    if (!IsWindow(handle)) return;
    KillTimer(handle, timer);
    if (GetCapture() == handle) ReleaseCapture();
    if (thumb && IsWindow(handle)) Request(window, bar, SB_THUMBPOSITION, state.track);
    state.track = state.position;
    Redraw(window);
    if (IsWindow(handle)) Request(window, bar, SB_ENDSCROLL);
}

} // namespace platform

int SetScrollInfo(HWND handle, int which, const SCROLLINFO* info, BOOL redraw) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (!window || !info || (which != SB_HORZ && which != SB_VERT)) return 0;
    ScrollBar& bar = window->bars[which];
    if (info->fMask & SIF_RANGE) {
        bar.minimum = info->nMin;
        bar.maximum = std::max(info->nMin, info->nMax);
    }
    if (info->fMask & SIF_PAGE) bar.page = static_cast<int>(std::min<UINT>(info->nPage, 0x7FFFFFFF));
    if (info->fMask & SIF_POS) bar.position = info->nPos;
    bar.position = std::clamp(bar.position, bar.minimum, LastPosition(bar));
    // A thumb that is being dragged stays under the pointer.
    if (!bar.dragged) bar.track = bar.position;
    if (info->fMask & (SIF_RANGE | SIF_PAGE)) ShowOrHideBar(window, which);
    if (redraw && window->Is(StyleOf(which))) Redraw(window);
    return bar.position;
}

BOOL GetScrollInfo(HWND handle, int which, SCROLLINFO* info) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (!window || !info || (which != SB_HORZ && which != SB_VERT)) return FALSE;
    const ScrollBar& bar = window->bars[which];
    if (info->fMask & SIF_RANGE) {
        info->nMin = bar.minimum;
        info->nMax = bar.maximum;
    }
    if (info->fMask & SIF_PAGE) info->nPage = static_cast<UINT>(bar.page);
    if (info->fMask & SIF_POS) info->nPos = bar.position;
    if (info->fMask & SIF_TRACKPOS) info->nTrackPos = bar.track;
    return TRUE;
}
