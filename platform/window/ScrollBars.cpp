// The frame of a child window, which consists of an edge and scroll bars.
#include "platform/window/Queue.h"
#include "platform/window/Window.h"

#include <algorithm>

using namespace platform;

namespace platform {
namespace {

// In pixels. The thumb is shorter than this only if the whole track is.
constexpr int shortestThumb = 16;
// Because the first wait is longer, a click of less than 300 ms causes a single step.
constexpr UINT firstRepeatMs = 300, nextRepeatMs = 50;

DWORD StyleOf(int bar) { return bar == SB_VERT ? WS_VSCROLL : WS_HSCROLL; }

// The highest position, at which the last page is visible. For 0 to 99 with a page of 10 it is 90,
// which shows 90 to 99. If the page exceeds the range, the result is the minimum, so that
// SetScrollInfo can clamp with valid bounds. The 64-bit type prevents an overflow.
int LastPosition(const ScrollBar& bar) {
    const int64_t last = bar.page > 0 ? int64_t{bar.maximum} - bar.page + 1 : bar.maximum;
    return static_cast<int>(std::max<int64_t>(last, bar.minimum));
}

// The maximum itself is part of the content: 0 to 99 are 100 units, so a page of 99 needs the bar
// and a page of 100 doesn't.
bool IsNeeded(const ScrollBar& bar) { return int64_t{bar.maximum} - bar.minimum + 1 > bar.page; }

// Relative to the upper left corner of the window, not of its client area.
RECT BarRect(const Window& window, int bar) {
    // Each bar is as long as the client area, so the corner between two bars belongs to neither. A
    // rectangle also results for a bar that isn't shown; callers check the style.
    const Insets frame = FrameInsets(window);
    const SIZE size = ClientSize(window);
    if (bar == SB_VERT)
        return {frame.left + size.cx, frame.top, frame.left + size.cx + scrollBarSize, frame.top + size.cy};
    return {frame.left, frame.top + size.cy, frame.left + size.cx, frame.top + size.cy + scrollBarSize};
}

// A bar consists of an arrow, the track with the thumb, and another arrow. Offsets are from the bar's start.
struct Layout {
    int length, arrowLength, thumbStart, thumbLength;

    Layout(const Window& window, int bar) {
        const RECT rect = BarRect(window, bar);
        const ScrollBar& state = window.bars[bar];
        length = bar == SB_VERT ? Height(rect) : Width(rect);
        // In a short bar, each arrow shrinks to at most half of it, so that the track length
        // doesn't become negative.
        arrowLength = std::min(scrollBarSize, length / 2);
        const int trackLength = length - 2 * arrowLength;
        const double contentSize = double(state.maximum) - state.minimum + 1; // includes the maximum
        const double visiblePart =
            state.page > 0 && contentSize > 0 ? std::min(1.0, state.page / contentSize) : 0;
        // For a track of 200 pixels, a range of 0 to 99 and a page of 10, the visible part is 0.1
        // and the thumb 20 pixels long. A page of 0 gives the shortest thumb.
        thumbLength =
            std::min(trackLength, std::max(shortestThumb, static_cast<int>(trackLength * visiblePart)));
        // In the same example, position 45 is half of the last position, 90, so the thumb starts
        // 90 of the 180 free pixels after the arrow. thumbPosition is used because it differs from
        // the position during a drag.
        const double range = double(LastPosition(state)) - state.minimum;
        const double fraction = range > 0 ? (double(state.thumbPosition) - state.minimum) / range : 0;
        thumbStart = arrowLength + static_cast<int>(fraction * (trackLength - thumbLength) + 0.5);
    }
    // The reverse of the calculation of thumbStart: 60 of 180 free pixels give position 30 of 90.
    // Beyond the ends of the track, the first or last position results. The state is passed in
    // because the range may have changed since this layout was made.
    int PositionForThumb(const ScrollBar& state, int newThumbStart) const {
        const int longestWay = length - 2 * arrowLength - thumbLength;
        if (longestWay <= 0) return state.minimum;
        const double fraction = std::clamp(double(newThumbStart - arrowLength) / longestWay, 0.0, 1.0);
        return state.minimum +
               static_cast<int>(fraction * (double(LastPosition(state)) - state.minimum) + 0.5);
    }
    // The request that a press at this offset causes. SB_THUMBTRACK means that the thumb is there.
    WORD RequestAt(int offset) const {
        // Offsets outside the bar count as the nearer arrow. The requests also serve horizontal
        // bars, as SB_LINELEFT and the others have the same values.
        if (offset < arrowLength) return SB_LINEUP;
        if (offset >= length - arrowLength) return SB_LINEDOWN;
        if (offset < thumbStart) return SB_PAGEUP;
        return offset < thumbStart + thumbLength ? SB_THUMBTRACK : SB_PAGEDOWN;
    }
};

// Only the direction along the bar counts, so a drag goes on when the pointer strays sideways.
int GetOffsetInBar(const Window& window, int bar, POINT screen) {
    const RECT outer = ScreenRect(window), rect = BarRect(window, bar);
    return bar == SB_VERT ? screen.y - outer.top - rect.top : screen.x - outer.left - rect.left;
}

// Only marks the frame; PeekPaint has it painted later, on the window's own thread, which may be
// asleep.
void InvalidateFrame(const WindowRef& window) {
    if (!IsShown(*window)) return;
    window->frameInvalid = true;
    window->queue->Wake();
}

// The window procedure may destroy the window or call SetScrollInfo before this returns, so
// callers must not rely on earlier values.
void SendScrollRequest(const WindowRef& window, int bar, WORD request, int position = 0) {
    Send(window, bar == SB_VERT ? WM_VSCROLL : WM_HSCROLL, MAKEWPARAM(request, position));
}

// Sends WM_SIZE, since the client size changes. In response, the program may call SetScrollInfo, and thereby
// this function again. The nested call sends no WM_SIZE: the outer call repeats it if the size has changed.
void ShowOrHideBar(const WindowRef& window, int bar) {
    const bool isShown = window->Is(StyleOf(bar));
    if (IsNeeded(window->bars[bar]) == isShown) return;
    window->style ^= StyleOf(bar);
    if (window->isResizingForBars) return;
    window->isResizingForBars = true;
    constexpr int maxRounds = 4; // otherwise, the bar could appear and disappear forever
    for (int round = 0; round < maxRounds; ++round) {
        // The size that the program is about to be told. If it differs afterwards, a nested call
        // has switched a bar, and another round is needed.
        const SIZE sentSize = ClientSize(*window);
        InvalidateWhole(*window);
        UpdateContexts();
        SendSize(window);
        const SIZE newSize = ClientSize(*window);
        if (!IsWindow(window->handle) || (newSize.cx == sentSize.cx && newSize.cy == sentSize.cy)) break;
    }
    window->isResizingForBars = false;
}

void DrawBar(const Window& window, int bar, HDC dc) {
    const RECT rect = BarRect(window, bar);
    const bool vertical = bar == SB_VERT;
    const Layout layout(window, bar);
    // Returns the part of the bar between two positions along it.
    const auto part = [&](int from, int to) {
        return vertical ? RECT{rect.left, rect.top + from, rect.right, rect.top + to}
                        : RECT{rect.left + from, rect.top, rect.left + to, rect.bottom};
    };
    theme::Fill(dc, rect, theme::face);
    using theme::Arrow;
    theme::DrawArrow(dc, part(0, layout.arrowLength), vertical ? Arrow::Up : Arrow::Left, theme::mark);
    theme::DrawArrow(dc, part(layout.length - layout.arrowLength, layout.length),
                     vertical ? Arrow::Down : Arrow::Right, theme::mark);
    theme::DrawThumb(dc, part(layout.thumbStart, layout.thumbStart + layout.thumbLength),
                     window.bars[bar].isDragged);
}

} // namespace

void PaintFrame(Window& window, HDC dc) {
    const Insets frame = FrameInsets(window);
    const LONG width = Width(window.rect), height = Height(window.rect);
    // The left side shows whether there is an edge, because the bars take up space only on the
    // right and at the bottom.
    const bool hasEdge = frame.left != 0;
    if (hasEdge) {
        const bool showsFocus = window.windowClass->system && window.queue->focus == window.handle;
        // The second fill leaves one pixel of the first uncovered on each side, which forms the
        // line. Both cover the area of the bars, so these must be drawn later.
        theme::Fill(dc, {0, 0, width, height}, showsFocus ? theme::accent : theme::edge);
        constexpr int line = 1; // the width of the edge line
        theme::Fill(dc, {line, line, width - line, height - line}, window.edgeFill);
    }
    for (const int bar : {SB_HORZ, SB_VERT})
        if (window.Is(StyleOf(bar))) DrawBar(window, bar, dc);
    if (window.Is(WS_VSCROLL) && window.Is(WS_HSCROLL)) {
        const RECT vertical = BarRect(window, SB_VERT), horizontal = BarRect(window, SB_HORZ);
        const RECT corner{vertical.left, horizontal.top, vertical.right, horizontal.bottom};
        theme::Fill(dc, corner, theme::face);
    }
}

// Only visible bars are tested. What is left over, namely the edge and the corner between two
// bars, counts as HTBORDER.
LRESULT FindWindowPart(const Window& window, POINT screen) {
    const RECT outer = ScreenRect(window);
    if (!Contains(outer, screen)) return HTNOWHERE;
    const POINT point{screen.x - outer.left, screen.y - outer.top};
    if (window.Is(WS_VSCROLL) && Contains(BarRect(window, SB_VERT), point)) return HTVSCROLL;
    if (window.Is(WS_HSCROLL) && Contains(BarRect(window, SB_HORZ), point)) return HTHSCROLL;
    const Insets frame = FrameInsets(window);
    const RECT client{frame.left, frame.top, Width(outer) - frame.right, Height(outer) - frame.bottom};
    return Contains(client, point) ? HTCLIENT : HTBORDER;
}

// Until the button is released, the thumb follows the pointer, or the pressed part repeats its request.
void TrackScrollBar(const WindowRef& window, int bar, POINT screen) {
    // The function ends when the button is released, the capture is lost, the window is destroyed
    // or WM_QUIT arrives.
    const HWND handle = window->handle;
    const Layout layout(*window, bar);
    const int pressOffset = GetOffsetInBar(*window, bar, screen);
    const WORD request = layout.RequestAt(pressOffset);
    const bool isThumb = request == SB_THUMBTRACK;
    // Keeps the gripped point of the thumb under the pointer. If the press was 5 pixels into the
    // thumb, a pointer at offset 65 puts the start of the thumb at 60.
    const int offsetInThumb = pressOffset - layout.thumbStart;
    ScrollBar& state = window->bars[bar];
    const auto timer = reinterpret_cast<UINT_PTR>(&state); // a number that the program's timers don't have

    // With the capture, the release is noticed even outside the window.
    SetCapture(handle);
    state.isDragged = isThumb;
    if (!isThumb) {
        // The first request is sent at once. If it destroys the window, isDone ends the loop
        // before it begins.
        SendScrollRequest(window, bar, request);
        SetTimer(handle, timer, firstRepeatMs, nullptr);
    }
    bool released = false;
    const auto isDone = [&] { return released || !IsWindow(handle) || GetCapture() != handle; };
    const auto moveThumb = [&](POINT inClientArea) {
        // Mouse messages contain client coordinates, but offsets in the bar are calculated from
        // screen coordinates.
        const POINT origin = ClientOrigin(*window);
        const POINT pointer{origin.x + inClientArea.x, origin.y + inClientArea.y};
        const int thumbStart = GetOffsetInBar(*window, bar, pointer) - offsetInThumb;
        const int position = layout.PositionForThumb(state, thumbStart);
        if (position == state.thumbPosition) return;
        // Set before the request is sent, so that GetScrollInfo already returns the new value as
        // nTrackPos when the program responds.
        state.thumbPosition = position;
        InvalidateFrame(window);
        SendScrollRequest(window, bar, SB_THUMBTRACK, position);
    };
    const auto repeatRequest = [&] {
        // Replaces the timer of the first wait by one with the shorter period.
        SetTimer(handle, timer, nextRepeatMs, nullptr);
        // Only while the pointer is on the pressed part. So paging stops when the thumb gets there.
        const int offset = GetOffsetInBar(*window, bar, TheDesk().pointer);
        // Needs a new layout, since each page moves the thumb. Once the thumb is under the
        // pointer, the request there is SB_THUMBTRACK, which no longer equals the pressed one.
        if (Layout(*window, bar).RequestAt(offset) == request) SendScrollRequest(window, bar, request);
    };
    const auto handleMessage = [&](const MSG& message) {
        if (message.hwnd != handle) return false;
        // RunModalLoop calls this filter without the lock.
        const Locked locked;
        const bool isOwnTimer = message.message == WM_TIMER && message.wParam == timer;
        const bool isFromMouse = message.message >= WM_MOUSEFIRST && message.message <= WM_MOUSELAST;
        if (isOwnTimer) repeatRequest();
        if (message.message == WM_LBUTTONUP) released = true;
        if (message.message == WM_MOUSEMOVE && isThumb)
            moveThumb({GET_X_LPARAM(message.lParam), GET_Y_LPARAM(message.lParam)});
        return isOwnTimer || isFromMouse; // the window itself gets no mouse messages while the bar is pressed
    };
    {
        const Unlocked unlocked;
        RunModalLoop(isDone, handleMessage);
    }
    // Cleared before the last requests, so that SetScrollInfo moves the thumb again if the program
    // calls it in response.
    state.isDragged = false;
    if (!IsWindow(handle)) return;
    KillTimer(handle, timer);
    if (GetCapture() == handle) ReleaseCapture();
    if (isThumb) SendScrollRequest(window, bar, SB_THUMBPOSITION, state.thumbPosition);
    state.thumbPosition = state.position; // the program may not have scrolled as requested
    InvalidateFrame(window);
    SendScrollRequest(window, bar, SB_ENDSCROLL);
}

} // namespace platform

int SetScrollInfo(HWND handle, int which, const SCROLLINFO* info, BOOL redraw) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (!window || !info || (which != SB_HORZ && which != SB_VERT)) return 0;
    ScrollBar& bar = window->bars[which];
    if (info->fMask & SIF_RANGE) {
        bar.minimum = info->nMin;
        // A reversed range shrinks to one position: 5 to 2 becomes 5 to 5.
        bar.maximum = std::max(info->nMin, info->nMax);
    }
    if (info->fMask & SIF_PAGE) bar.page = static_cast<int>(std::min<UINT>(info->nPage, INT32_MAX));
    if (info->fMask & SIF_POS) bar.position = info->nPos;
    // Needed even if only the range or the page changes. At position 90 of 0 to 99, a new page of
    // 30 lowers the position to 70.
    bar.position = std::clamp(bar.position, bar.minimum, LastPosition(bar));
    // While the user drags the thumb, it stays under the pointer.
    if (!bar.isDragged) bar.thumbPosition = bar.position;
    // The program may call this function again while it handles WM_SIZE, so the position returned
    // below may come from that call.
    if (info->fMask & (SIF_RANGE | SIF_PAGE)) ShowOrHideBar(window, which);
    if (redraw && window->Is(StyleOf(which))) InvalidateFrame(window);
    return bar.position;
}

// Fills in only the fields that fMask asks for. During a drag, nTrackPos is where the thumb is,
// while nPos is what the program last set.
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
    if (info->fMask & SIF_TRACKPOS) info->nTrackPos = bar.thumbPosition;
    return TRUE;
}
