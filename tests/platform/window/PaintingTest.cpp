#include "platform/drawing/Gdi.h"
#include "platform/window/ScrollBars.h"
#include "tests/platform/window/Scene.h"

#include <sstream>

using namespace platform::headless;

namespace {

constexpr uint32_t red = 0xFF0000, green = 0x00FF00, blue = 0x0000FF, white = 0xFFFFFF;

// Shows a picture as text, with one letter for each square of 10 x 10 pixels.
std::string Map(const Picture& picture, const RECT& area) {
    const std::map<uint32_t, char> letters{{red, 'r'}, {green, 'g'}, {blue, 'b'}, {white, 'w'}};
    std::string map;
    for (int y = area.top + 5; y < area.bottom; y += 10) {
        for (int x = area.left + 5; x < area.right; x += 10) {
            const auto found = letters.find(picture.At(x, y));
            map += found == letters.end() ? '.' : found->second;
        }
        map += '\n';
    }
    return map;
}

class Painting : public Scene {
protected:
    // Makes the window fill itself with a colour whenever it is painted, and log the painted rectangle.
    void Paint(HWND window, COLORREF color) {
        handlers[window] = [this, color](HWND handle, UINT message, WPARAM, LPARAM, LRESULT&) {
            if (message != WM_PAINT) return false;
            PAINTSTRUCT paint;
            const HDC dc = BeginPaint(handle, &paint);
            const HBRUSH brush = CreateSolidBrush(color);
            const RECT all{-1000, -1000, 1000, 1000};
            FillRect(dc, &all, brush);
            DeleteObject(brush);
            EndPaint(handle, &paint);
            const RECT& r = paint.rcPaint;
            std::ostringstream line;
            line << names[handle] << " " << r.left << "," << r.top << "," << r.right << "," << r.bottom;
            painted.push_back(line.str());
            return true;
        };
    }
    std::vector<std::string> Painted() {
        RunUntilIdle();
        return std::exchange(painted, {});
    }

    std::vector<std::string> painted;
};

using Lines = std::vector<std::string>;

} // namespace

TEST_F(Painting, WindowsPaintWhereNothingCoversThem) {
    const HWND top = Make("top", nullptr, {10, 10, 70, 50}, WS_CLIPCHILDREN);
    const HWND left = Make("left", top, {0, 0, 30, 30}, WS_VISIBLE | WS_CLIPSIBLINGS);
    const HWND right = Make("right", top, {20, 10, 80, 20}, WS_VISIBLE | WS_CLIPSIBLINGS);
    Paint(top, RGB(255, 0, 0));
    Paint(left, RGB(0, 255, 0));
    Paint(right, RGB(0, 0, 255));
    ShowWindow(top, SW_SHOWNORMAL);
    Painted();
    EXPECT_EQ(Map(Screenshot(), {0, 0, 80, 60}), "........\n"
                                                 ".gggrrr.\n"
                                                 ".gggbbb.\n"
                                                 ".gggrrr.\n"
                                                 ".rrrrrr.\n"
                                                 "........\n");

    SetWindowPos(right, HWND_TOP, 0, 0, 0, 0, 0x213);
    EXPECT_EQ(Painted(), (Lines{"right 0,0,40,10"})) << "only the uncovered part inside the parent";
    EXPECT_EQ(Map(Screenshot(), {10, 20, 70, 30}), "ggbbbb\n");

    MoveWindow(right, 30, 30, 30, 10, TRUE);
    EXPECT_EQ(Painted(), (Lines{"top 30,10,60,20", "left 20,10,30,20", "right 0,0,30,10"}));
    EXPECT_EQ(Map(Screenshot(), {0, 0, 80, 60}), "........\n"
                                                 ".gggrrr.\n"
                                                 ".gggrrr.\n"
                                                 ".gggrrr.\n"
                                                 ".rrrbbb.\n"
                                                 "........\n");
}

TEST_F(Painting, ChildrenAreRepaintedAfterTheirParentPaintedOverThem) {
    const HWND top = Make("top", nullptr, {0, 0, 50, 50}, WS_VISIBLE);
    const HWND page = Make("page", top, {10, 10, 40, 40}, WS_VISIBLE | WS_CLIPCHILDREN);
    const HWND control = Make("control", page, {10, 10, 20, 20}, WS_VISIBLE);
    Paint(top, RGB(255, 0, 0));
    Paint(page, RGB(0, 255, 0));
    Paint(control, RGB(0, 0, 255));
    Painted();
    InvalidateRect(top, nullptr, FALSE);
    Painted();
    EXPECT_EQ(Map(Screenshot(), {0, 0, 50, 50}), "rrrrr\nrgggr\nrgbgr\nrgggr\nrrrrr\n");
}

TEST_F(Painting, WindowIsCompletelyPaintedAfterTheUserHasResizedIt) {
    const HWND top = Make("top", nullptr, {10, 10, 40, 30}, WS_VISIBLE);
    const HWND child = Make("child", top, {10, 0, 80, 10}, WS_VISIBLE);
    Paint(top, RGB(255, 0, 0));
    Paint(child, RGB(0, 255, 0));
    const struct {
        int width, height;
        const char* picture;
    } cases[]{
        {50, 20, "........\n.rgggg..\n.rrrrr..\n........\n........\n"},
        {50, 30, "........\n.rgggg..\n.rrrrr..\n.rrrrr..\n........\n"},
        {20, 30, "........\n.rg.....\n.rr.....\n.rr.....\n........\n"},
        {70, 10, "........\n.rgggggg\n........\n........\n........\n"},
    };
    for (const auto& [width, height, picture] : cases) {
        PlaceByUser(top, 10, 10, width, height);
        Painted();
        EXPECT_EQ(Map(Screenshot(), {0, 0, 80, 50}), picture) << width << " x " << height;
    }
}

// After a change, only the invalid parts are painted. It must look as if everything had been painted.
TEST_F(Painting, EveryChangeIsPaintedCompletely) {
    const HWND top = Make("top", nullptr, {0, 0, 100, 100}, WS_VISIBLE | WS_CLIPCHILDREN);
    const HWND page = Make("page", top, {10, 10, 60, 60}, WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN);
    const HWND control = Make("control", page, {10, 10, 30, 30}, WS_VISIBLE);
    const HWND neighbour = Make("neighbour", top, {40, 40, 90, 90}, WS_VISIBLE | WS_CLIPSIBLINGS);
    Paint(top, RGB(255, 0, 0));
    Paint(page, RGB(0, 255, 0));
    Paint(control, RGB(0, 0, 255));
    Paint(neighbour, RGB(255, 255, 255));
    constexpr UINT orderOnly = SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE;
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"move", [&] { MoveWindow(page, 20, 0, 50, 50, TRUE); }},
        {"resize", [&] { MoveWindow(page, 20, 0, 70, 70, TRUE); }},
        {"move a child", [&] { MoveWindow(control, 30, 20, 20, 40, TRUE); }},
        {"bring to the top", [&] { SetWindowPos(neighbour, HWND_TOP, 0, 0, 0, 0, orderOnly); }},
        {"put behind", [&] { SetWindowPos(neighbour, page, 0, 0, 0, 0, orderOnly); }},
        {"hide", [&] { ShowWindow(page, SW_HIDE); }},
        {"show", [&] { ShowWindow(page, SW_SHOWNORMAL); }},
        {"scroll", [&] { ScrollWindow(page, -10, 5, nullptr, nullptr); }},
        {"change the parent", [&] { SetParent(control, neighbour); }},
        {"destroy", [&] { DestroyWindow(page); }},
    };
    Painted();
    for (const auto& [name, change] : changes) {
        const std::string before = Map(Screenshot(), {0, 0, 100, 100});
        change();
        Painted();
        const std::string after = Map(Screenshot(), {0, 0, 100, 100});
        EXPECT_NE(after, before) << name;
        ShowWindow(top, SW_HIDE);
        ShowWindow(top, SW_SHOWNORMAL);
        Painted();
        EXPECT_EQ(after, Map(Screenshot(), {0, 0, 100, 100})) << name;
    }
}

TEST_F(Painting, InvalidAreasArePaintedTogether) {
    const HWND top = Make("top", nullptr, {0, 0, 100, 100}, WS_VISIBLE);
    Paint(top, RGB(255, 0, 0));
    Painted();
    const RECT first{10, 10, 20, 20}, second{30, 10, 40, 50}, outside{90, 90, 200, 200};
    InvalidateRect(top, &first, FALSE);
    InvalidateRect(top, &second, TRUE);
    const HRGN region = CreateRectRgn(0, 0, 0, 0);
    EXPECT_EQ(GetUpdateRgn(top, region, FALSE), COMPLEXREGION);
    DeleteObject(region);
    UpdateWindow(top);
    UpdateWindow(top);
    EXPECT_EQ(std::exchange(painted, {}), (Lines{"top 10,10,40,50"})) << "immediately, and only once";
    InvalidateRect(top, &outside, FALSE);
    EXPECT_EQ(Painted(), (Lines{"top 90,90,100,100"}));
    ShowWindow(top, SW_HIDE);
    InvalidateRect(top, nullptr, TRUE);
    EXPECT_EQ(Painted(), Lines{});
}

TEST_F(Painting, PrintingDrawsAWindowAndItsChildrenIntoAnyContext) {
    const HWND top = Make("top", nullptr, {0, 0, 40, 20}, WS_VISIBLE);
    const HWND child = Make("child", top, {20, 10, 60, 20}, WS_VISIBLE);
    const HWND outside = Make("outside", top, {40, 0, 50, 10}, WS_VISIBLE);
    const HWND inside = Make("inside", outside, {0, 0, 10, 10}, WS_VISIBLE);
    const auto fill = [&](HWND window, COLORREF color) {
        handlers[window] = [color](HWND, UINT message, WPARAM wParam, LPARAM, LRESULT&) {
            if (message != WM_PRINTCLIENT) return false;
            const HBRUSH brush = CreateSolidBrush(color);
            const RECT all{-1000, -1000, 1000, 1000};
            FillRect(reinterpret_cast<HDC>(wParam), &all, brush);
            DeleteObject(brush);
            return true;
        };
    };
    fill(top, RGB(255, 0, 0));
    for (const HWND each : {child, outside, inside})
        fill(each, RGB(0, 255, 0));
    BITMAPINFO info{};
    info.bmiHeader = {sizeof(BITMAPINFOHEADER), 60, -30, 1, 32, BI_RGB, 0, 0, 0, 0, 0};
    void* bits = nullptr;
    const HBITMAP bitmap = CreateDIBSection(nullptr, &info, DIB_RGB_COLORS, &bits, nullptr, 0);
    ASSERT_NE(bitmap, nullptr);
    const HDC dc = CreateCompatibleDC(nullptr);
    const HGDIOBJ before = SelectObject(dc, bitmap);
    OffsetViewportOrgEx(dc, 10, 10, nullptr);
    SendMessageA(top, WM_PRINT, reinterpret_cast<WPARAM>(dc),
                 PRF_CHECKVISIBLE | PRF_NONCLIENT | PRF_CLIENT | PRF_ERASEBKGND | PRF_CHILDREN);
    Picture picture{60, 30, {}};
    const auto* pixels = static_cast<const uint32_t*>(bits);
    for (int i = 0; i < 60 * 30; ++i)
        picture.pixels.push_back(pixels[i] & 0xFFFFFF);
    EXPECT_EQ(Map(picture, {0, 0, 60, 30}), "......\n"
                                            ".rrrr.\n"
                                            ".rrgg.\n");
    SelectObject(dc, before);
    DeleteDC(dc);
    DeleteObject(bitmap);
}

TEST_F(Painting, ScrollingMovesPixelsAndChildren) {
    const HWND top = Make("top", nullptr, {0, 0, 50, 50}, WS_VISIBLE | WS_CLIPCHILDREN);
    const HWND child = Make("child", top, {10, 20, 20, 30}, WS_VISIBLE);
    Paint(top, RGB(255, 0, 0));
    Paint(child, RGB(0, 255, 0));
    Painted();
    Paint(top, RGB(0, 0, 255));
    TakeLog();
    ScrollWindow(top, 0, -10, nullptr, nullptr);
    ScrollWindow(top, 0, -10, nullptr, nullptr); // the area at the bottom has not been painted yet
    EXPECT_EQ(TakeLog(), (Lines{"child move 10,10", "child move 10,0"}));
    EXPECT_EQ(Painted(), (Lines{"top 0,30,50,50"}));
    EXPECT_EQ(Map(Screenshot(), {0, 0, 50, 50}), "rgrrr\n"
                                                 "rrrrr\n"
                                                 "rrrrr\n"
                                                 "bbbbb\n"
                                                 "bbbbb\n");
}

TEST_F(Painting, ScrollBarsAppearScrollAndDisappear) {
    const HWND top = Make("top", nullptr, {0, 0, 200, 200}, WS_VISIBLE);
    const HWND pane = Make("pane", top, {0, 0, 100, 116}, WS_VISIBLE);
    RunUntilIdle();
    TakeLog();
    SCROLLINFO info{sizeof info, SIF_RANGE | SIF_PAGE, 0, 299, 100, 0, 0};
    SetScrollInfo(pane, SB_VERT, &info, TRUE);
    EXPECT_EQ(TakeLog(), (Lines{"pane size 84,116"}));
    EXPECT_NE(GetWindowLongA(pane, GWL_STYLE) & WS_VSCROLL, 0);

    // The arrows are 16 pixels high. The thumb takes up a third of the 84 pixels between them.
    std::vector<int> tracked;
    handlers[pane] = [&](HWND, UINT message, WPARAM wParam, LPARAM, LRESULT&) {
        SCROLLINFO now{sizeof now, SIF_ALL, 0, 0, 0, 0, 0};
        GetScrollInfo(pane, SB_VERT, &now);
        if (message == WM_VSCROLL && LOWORD(wParam) == SB_THUMBTRACK) tracked.push_back(now.nTrackPos);
        return message == WM_VSCROLL;
    };
    MoveMouse(92, 20);
    PressButton();
    MoveMouse(92, 48);
    MoveMouse(92, 500);
    ReleaseButton();
    RunUntilIdle();
    EXPECT_EQ(tracked, (std::vector<int>{100, 200}));
    Lines requests;
    for (const std::string& line : TakeLog())
        if (line.find("vscroll") != std::string::npos) requests.push_back(line);
    EXPECT_EQ(requests, (Lines{"pane vscroll " + std::to_string(SB_THUMBTRACK | 100 << 16),
                               "pane vscroll " + std::to_string(SB_THUMBTRACK | 200 << 16),
                               "pane vscroll " + std::to_string(SB_THUMBPOSITION | 200 << 16),
                               "pane vscroll " + std::to_string(SB_ENDSCROLL)}));

    info.fMask = SIF_POS;
    info.nPos = 1000;
    EXPECT_EQ(SetScrollInfo(pane, SB_VERT, &info, TRUE), 200);
    info = {sizeof info, SIF_RANGE | SIF_PAGE, 0, 50, 100, 0, 0};
    EXPECT_EQ(SetScrollInfo(pane, SB_VERT, &info, TRUE), 0);
    RECT client;
    GetClientRect(pane, &client);
    EXPECT_EQ(client.right, 100);
}

// While the user holds the mouse button on a scroll bar, the pressed part repeats its request. Paging stops
// when the thumb reaches the pointer.
TEST_F(Painting, PressedScrollBarKeepsScrolling) {
    const HWND top = Make("top", nullptr, {0, 0, 200, 200}, WS_VISIBLE);
    const HWND pane = Make("pane", top, {0, 0, 100, 132}, WS_VISIBLE);
    SCROLLINFO info{sizeof info, SIF_RANGE | SIF_PAGE, 0, 999, 100, 0, 0};
    SetScrollInfo(pane, SB_VERT, &info, TRUE);
    const auto position = [&] {
        SCROLLINFO now{sizeof now, SIF_POS, 0, 0, 0, 0, 0};
        GetScrollInfo(pane, SB_VERT, &now);
        return now.nPos;
    };
    handlers[pane] = [&](HWND, UINT message, WPARAM wParam, LPARAM, LRESULT&) {
        if (message != WM_VSCROLL) return false;
        const int steps[] = {-1, 1, -100, 100}; // SB_LINEUP, SB_LINEDOWN, SB_PAGEUP and SB_PAGEDOWN
        if (LOWORD(wParam) >= std::size(steps)) return true;
        SCROLLINFO next{sizeof next, SIF_POS, 0, 0, 0, position() + steps[LOWORD(wParam)], 0};
        SetScrollInfo(pane, SB_VERT, &next, TRUE);
        return true;
    };
    handlers[top] = [&](HWND, UINT message, WPARAM, LPARAM, LRESULT&) {
        if (message == WM_TIMER) ReleaseButton();
        return false;
    };
    const auto pressFor = [&](UINT milliseconds, int y) {
        SetTimer(top, 1, milliseconds, nullptr);
        MoveMouse(92, y);
        PressButton();
        RunUntilIdle();
        KillTimer(top, 1);
        return position();
    };
    EXPECT_EQ(pressFor(100, 125), 1) << "a short press on the arrow";
    EXPECT_EQ(pressFor(1000, 125), 1 + 1 + 14) << "after 300 ms, every 50 ms";
    EXPECT_EQ(pressFor(3000, 66), 416) << "the middle of the track";
    EXPECT_EQ(pressFor(3000, 20), 16);
    EXPECT_EQ(pressFor(3000, 5), 0);
}
