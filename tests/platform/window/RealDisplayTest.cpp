// Windows on a real X server, with input from xdotool and from other X clients.
#include "platform/dialogs/Question.h"
#include "platform/display/Headless.h"
#include "platform/drawing/Gdi.h"
#include "platform/window/Input.h"
#include "platform/window/Painting.h"
#include "platform/window/System.h"
#include "platform/window/Window.h"
#include "tests/platform/XServer.h"
#include "tests/platform/window/SmallMenu.h"

#include "platform/display/Xlib.h" // its macros must not reach the test library

#include <memory>
#include <string>

namespace {

struct Seen {
    POINT down{}, up{}, moved{};
    std::string typed;
    SIZE size{};
    int wheel = 0, key = 0;
    std::vector<int> keys;
    bool left = false, closed = false, withAlt = false;
    WPARAM heldWhileMoving = 0; // the MK_... flags of the last movement
} seen;

LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    const POINT at{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    switch (message) {
    case WM_LBUTTONDOWN:
        seen.down = at;
        seen.withAlt = GetKeyState(VK_MENU) < 0;
        SetCapture(window);
        break;
    case WM_LBUTTONUP:
        seen.up = at;
        ReleaseCapture();
        break;
    case WM_MOUSEMOVE: {
        seen.moved = at;
        seen.heldWhileMoving = wParam;
        TRACKMOUSEEVENT request{sizeof request, TME_LEAVE, window, 0};
        TrackMouseEvent(&request);
        break;
    }
    case WM_MOUSELEAVE:
        seen.left = true;
        break;
    case WM_MOUSEWHEEL:
        seen.wheel += static_cast<int16_t>(HIWORD(wParam));
        break;
    case WM_KEYDOWN:
        seen.key = static_cast<int>(wParam);
        seen.keys.push_back(seen.key);
        break;
    case WM_CHAR:
        seen.typed += static_cast<char>(wParam);
        break;
    case WM_SIZE:
        seen.size = {at.x, at.y};
        break;
    case WM_CLOSE:
        seen.closed = true;
        break;
    case WM_PAINT: {
        PAINTSTRUCT paint;
        const HDC dc = BeginPaint(window, &paint);
        const HBRUSH brush = CreateSolidBrush(RGB(10, 200, 30));
        FillRect(dc, &paint.rcPaint, brush);
        DeleteObject(brush);
        EndPaint(window, &paint);
        return 0;
    }
    }
    return DefWindowProcA(window, message, wParam, lParam);
}

// Without a UTF-8 locale, xdotool could not type characters such as ü.
void Do(const std::string& events) { EXPECT_EQ(system(("LC_ALL=C.UTF-8 xdotool " + events).c_str()), 0); }

unsigned long ScreenPixel(Display* display, int x, int y) {
    XImage* image = XGetImage(display, DefaultRootWindow(display), x, y, 1, 1, AllPlanes, ZPixmap);
    const unsigned long pixel = image ? image->f.get_pixel(image, 0, 0) & 0xFFFFFF : 0;
    if (image) image->f.destroy_image(image);
    return pixel;
}

void UseWindows() {
    WNDCLASSA windowClass{};
    windowClass.lpfnWndProc = Procedure;
    windowClass.lpszClassName = "Real window";
    RegisterClassA(&windowClass);
    const HWND window = CreateWindowExA(0, "Real window", "Grüße", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 100, 50,
                                        200, 150, nullptr, nullptr, nullptr, nullptr);
    ASSERT_NE(window, nullptr);
    ASSERT_FALSE(platform::headless::IsActive());
    EXPECT_EQ(GetSystemMetrics(SM_CXSCREEN), 640);

    Display* display = XOpenDisplay(nullptr);
    ASSERT_NE(display, nullptr);
    EXPECT_TRUE(RunUntil([&] { return ScreenPixel(display, 110, 60) == 0x0AC81E; })) << "painted";

    Do("mousemove 120 80 mousedown 1 mousemove 400 300 mouseup 1 mousemove 130 80 click 4 click 4 click 5");
    EXPECT_TRUE(RunUntil([] { return seen.wheel == WHEEL_DELTA; }));
    EXPECT_EQ(seen.down.x, 20);
    EXPECT_EQ(seen.down.y, 30);
    EXPECT_EQ(seen.up.x, 300);
    EXPECT_EQ(seen.up.y, 250);
    POINT pointer;
    GetCursorPos(&pointer);
    EXPECT_EQ(pointer.x, 130);

    // A mouse move must arrive even if a tooltip appears in the meantime.
    Do("mousedown 1");
    EXPECT_TRUE(RunUntil([&] { return GetCapture() == window; }));
    Do("mousemove 150 90");
    const HWND tip =
        CreateWindowExA(0, "Real window", "", WS_POPUP, 400, 400, 9, 9, window, nullptr, nullptr, nullptr);
    ShowWindow(tip, SW_SHOWNOACTIVATE);
    EXPECT_TRUE(RunUntil([] { return seen.moved.x == 50 && seen.moved.y == 40; }));
    Do("mouseup 1");
    EXPECT_TRUE(RunUntil([&] { return !GetCapture(); }));
    DestroyWindow(tip);

    seen.left = false;
    // For a character that isn't on the keyboard, xdotool changes the meaning of a key for a short time. A
    // busy machine may miss that, so the second attempt is slower. The keys must not repeat during that time.
    XAutoRepeatOff(display);
    XSync(display, 0);
    const auto types = [](const char* delayMs) {
        seen.typed.clear();
        Do(std::string("mousemove 500 400 type --delay ") + delayMs + " 'Grüße 日本' &");
        return RunUntil([] { return seen.typed == "Grüße 日本"; });
    };
    EXPECT_TRUE(types("250") || types("3000")) << seen.typed;
    EXPECT_TRUE(RunUntil([] { return seen.left; }));

    // On a German keyboard, Y and Z are swapped. xdotool uses only the first keyboard layout, so the test
    // sends these key events itself.
    EXPECT_EQ(system("setxkbmap us,de"), 0);
    for (const unsigned layout : {0, 1}) {
        XEvent press{};
        int whenGone;
        XGetInputFocus(display, &press.xkey.window, &whenGone);
        press.xkey.type = KeyPress;
        press.xkey.keycode = 29;
        press.xkey.state = XkbBuildCoreState(ControlMask, layout);
        XSendEvent(display, press.xkey.window, 0, KeyPressMask, &press);
        XSync(display, 0);
        EXPECT_TRUE(RunUntil([layout] { return seen.key == (layout ? 'Z' : 'Y'); })) << seen.key;
    }

    // Punctuation keys, whose symbols with Shift have virtual keys, too: "<", 6 and Q.
    const struct {
        const char *layout, *symbol;
        int key;
    } punctuation[] = {{"us", "comma", VK_OEM_COMMA}, {"fr", "minus", '6'}, {"il", "slash", 'Q'}};
    for (const auto& [layout, symbol, key] : punctuation) {
        EXPECT_EQ(system((std::string("setxkbmap ") + layout).c_str()), 0);
        Do(std::string("key ") + symbol);
        // clang before version 16 can't capture structured bindings directly
        EXPECT_TRUE(RunUntil([key = key] { return seen.key == key; })) << layout << " " << seen.key;
    }
    EXPECT_EQ(system("setxkbmap us"), 0);

    // The Alt key may be released while a window manager has grabbed the keyboard, for example after
    // Alt+Space. The next click must not be reported as one with Alt.
    const auto clickAt = [](int x) {
        Do("mousemove " + std::to_string(100 + x) + " 90 click 1");
        EXPECT_TRUE(RunUntil([x] { return seen.down.x == x; }));
        return seen.withAlt;
    };
    Do("keydown Alt_L");
    EXPECT_TRUE(clickAt(31));
    XGrabKeyboard(display, DefaultRootWindow(display), 0, GrabModeAsync, GrabModeAsync, CurrentTime);
    XSync(display, 0);
    Do("keyup Alt_L");
    XUngrabKeyboard(display, CurrentTime);
    XSync(display, 0);
    EXPECT_FALSE(clickAt(32));

    // Shift remains held until both Shift keys are released.
    Do("keydown Shift_L keydown Shift_R keyup Shift_L mousemove 140 95");
    EXPECT_TRUE(RunUntil([] { return seen.moved.x == 40; }));
    EXPECT_EQ(seen.heldWhileMoving, MK_SHIFT);
    Do("keyup Shift_R mousemove 141 95");
    EXPECT_TRUE(RunUntil([] { return seen.moved.x == 41; }));
    EXPECT_EQ(seen.heldWhileMoving, 0);

    // Another program resizes the window, and then covers and uncovers a part of it.
    Do("search --name '^Gr.*e$' windowsize 300 200");
    EXPECT_TRUE(RunUntil([] { return seen.size.cx == 300 && seen.size.cy == 200; }));
    EXPECT_TRUE(RunUntil([&] { return ScreenPixel(display, 395, 245) == 0x0AC81E; }));
    const ::Window other =
        XCreateSimpleWindow(display, DefaultRootWindow(display), 100, 50, 50, 50, 0, 0, 0x123456);
    XMapRaised(display, other);
    EXPECT_TRUE(RunUntil([&] { return ScreenPixel(display, 110, 60) == 0x123456; }));
    XDestroyWindow(display, other);
    EXPECT_TRUE(RunUntil([&] { return ScreenPixel(display, 110, 60) == 0x0AC81E; }));

    // An X error on another connection to the server must not end the program.
    XMapWindow(display, other);
    XSync(display, 0);

    // The program moves, resizes, renames, hides and shows the window.
    const auto isAt = [&](const RECT& place) {
        const auto isPainted = [&](int x, int y) { return ScreenPixel(display, x, y) == 0x0AC81E; };
        return isPainted(place.left, place.top) && isPainted(place.right - 1, place.bottom - 1) &&
               !isPainted(place.left - 1, place.top) && !isPainted(place.right, place.bottom - 1);
    };
    const RECT place{300, 200, 450, 320};
    MoveWindow(window, 300, 200, 150, 120, TRUE);
    EXPECT_TRUE(RunUntil([&] { return isAt(place); }));
    SetWindowTextA(window, "Renamed");
    EXPECT_TRUE(RunUntil([] { return system("xdotool search --name '^Renamed$' >/dev/null") == 0; }));
    ShowWindow(window, SW_HIDE);
    EXPECT_TRUE(RunUntil([&] { return ScreenPixel(display, 310, 210) != 0x0AC81E; }));
    ShowWindow(window, SW_SHOW);
    EXPECT_TRUE(RunUntil([&] { return isAt(place); }));

    // The user clicks the close button that a window manager adds to the window.
    XEvent close{};
    int whenGone;
    XGetInputFocus(display, &close.xclient.window, &whenGone);
    close.xclient.type = ClientMessage;
    close.xclient.message_type = XInternAtom(display, "WM_PROTOCOLS", 0);
    close.xclient.format = 32;
    close.xclient.data.l[0] = static_cast<long>(XInternAtom(display, "WM_DELETE_WINDOW", 0));
    XSendEvent(display, close.xclient.window, 0, NoEventMask, &close);
    XSync(display, 0);
    EXPECT_TRUE(RunUntil([&] { return seen.closed && !IsWindow(window); }));
    XCloseDisplay(display);
}

HWND OpenWindow(int width) {
    WNDCLASSA windowClass{};
    windowClass.lpfnWndProc = Procedure;
    windowClass.lpszClassName = "Real window";
    RegisterClassA(&windowClass);
    const HWND window = CreateWindowExA(0, "Real window", "", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 0, 0, width,
                                        99, nullptr, nullptr, nullptr, nullptr);
    EXPECT_TRUE(RunUntil([&] { return GetActiveWindow() == window; }));
    return window;
}

void TypeSpecialKeys() {
    const HWND window = OpenWindow(99);
    const std::pair<const char*, int> keys[] = {
        {"Left", VK_LEFT},
        {"Up", VK_UP},
        {"Right", VK_RIGHT},
        {"Down", VK_DOWN},
        {"Home", VK_HOME},
        {"End", VK_END},
        {"Prior", VK_PRIOR},
        {"Next", VK_NEXT},
        {"Insert", VK_INSERT},
        {"Delete", VK_DELETE},
        {"BackSpace", VK_BACK},
        {"Tab", VK_TAB},
        {"Return", VK_RETURN},
        {"Escape", VK_ESCAPE},
        {"space", VK_SPACE},
        {"KP_Enter", VK_RETURN},
        // Key codes: with newer versions of xkb-data, xdotool would hold Alt for the names F4 and KP_Add.
        {"70", VK_F4},
        {"86", VK_ADD},
        {"5", '5'},
        {"semicolon", VK_OEM_1},
    };
    std::string command = "key";
    std::vector<int> expected;
    for (const auto& [name, key] : keys) {
        command += std::string(" ") + name;
        expected.push_back(key);
    }
    Do(command);
    EXPECT_TRUE(RunUntil([&] { return seen.keys.size() >= expected.size(); }));
    EXPECT_EQ(seen.keys, expected);
    DestroyWindow(window);
}

// A press in another program closes a menu, and that program gets the release. The button must not count as
// held afterwards: a knob that is clicked with another button would otherwise follow the pointer.
void CloseMenusFromAnotherProgram() {
    const HWND window = OpenWindow(300);
    Display* display = XOpenDisplay(nullptr);
    const ::Window other =
        XCreateSimpleWindow(display, DefaultRootWindow(display), 400, 300, 99, 99, 0, 0, 0);
    XSelectInput(display, other, ButtonPressMask | ButtonReleaseMask);
    XMapWindow(display, other);
    XSync(display, 0);

    const HMENU menu = CreateSmallMenu();
    const auto moveTo = [](int x) {
        Do("mousemove " + std::to_string(x) + " 20");
        EXPECT_TRUE(RunUntil([x] { return seen.moved.x == x; }));
        return seen.heldWhileMoving;
    };
    for (const std::string button : {"1", "2", "3"}) {
        static std::string press;
        press = "mousemove 450 350 mousedown " + button;
        SetTimer(window, 1, 50, [](HWND timed, UINT, UINT_PTR id, DWORD) { // while the menu is open
            KillTimer(timed, id);
            Do(press);
        });
        TrackPopupMenu(menu, 0, 20, 20, 0, window, nullptr);
        Do("mouseup " + button);

        constexpr WPARAM none = 0;
        Do("mousemove 30 20 click 3"); // on one knob
        EXPECT_EQ(moveTo(200), none) << button;
        Do("mousedown 1"); // on another knob
        EXPECT_EQ(moveTo(210), MK_LBUTTON) << button;
        Do("mouseup 1");
        EXPECT_EQ(moveTo(220), none) << button;
    }
    DestroyMenu(menu);
    DestroyWindow(window);
    XCloseDisplay(display);
}

void CountErrorsOfAnotherConnection() {
    static int errors = 0;
    XSetErrorHandler([](Display*, XErrorEvent*) { return ++errors; });
    const HWND window =
        CreateWindowExA(0, "Static", "", WS_VISIBLE, 0, 0, 9, 9, nullptr, nullptr, nullptr, nullptr);
    Display* const other = XOpenDisplay(nullptr);
    XMapWindow(other, 1);
    XSync(other, 0);
    EXPECT_EQ(errors, 1);
    XCloseDisplay(other);
    DestroyWindow(window);
}

std::unique_ptr<XServer> server; // destroyed by LoseServer while its windows are still open
int ticks = 0;

void LoseServer() {
    server = std::make_unique<XServer>();
    WNDCLASSA windowClass{};
    windowClass.lpfnWndProc = Procedure;
    windowClass.lpszClassName = "Real window";
    RegisterClassA(&windowClass);
    const auto open = [] {
        return CreateWindowExA(0, "Real window", "", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 100, 50, 200, 150,
                               nullptr, nullptr, nullptr, nullptr);
    };
    const HWND frame = open();
    const HWND hidden = CreateWindowExA(0, "Static", "", 0, 0, 0, 0, 0, nullptr, nullptr, nullptr, nullptr);
    const auto clearClipboard = [] { return OpenClipboard(nullptr) && EmptyClipboard() && CloseClipboard(); };
    EXPECT_TRUE(clearClipboard()); // opens a second connection for the clipboard
    SetTimer(hidden, 1, 20, [](HWND, UINT, UINT_PTR, DWORD) {
        if (++ticks == 10) server = nullptr;
    });
    const auto isClosed = [](HWND owner) {
        bool closed = false;
        platform::Ask(owner, "What nobody can answer", "", 0, {}, 0, [&](int) { closed = true; });
        return RunUntil([&] { return closed; });
    };
    EXPECT_TRUE(isClosed(frame));
    EXPECT_GE(ticks, 10);
    EXPECT_TRUE(RunUntil([&] { return !IsWindow(frame); }));
    EXPECT_TRUE(RunUntil([before = ticks] { return ticks > before + 2; })) << "the program goes on";

    const HWND late = open();
    EXPECT_TRUE(RunUntil([&] { return !IsWindow(late); }));
    EXPECT_TRUE(isClosed(nullptr));
    const HMENU menu = CreateSmallMenu();
    TrackPopupMenu(menu, 0, 10, 10, 0, hidden, nullptr);
    DestroyMenu(menu);
    EXPECT_TRUE(clearClipboard());
    EXPECT_EQ(GetSystemMetrics(SM_CXSCREEN), 640);
    DestroyWindow(hidden);
}

} // namespace

TEST(RealDisplay, LeavesErrorsOfOtherConnectionsToTheHost) { RunOnXServer(CountErrorsOfAnotherConnection); }
TEST(RealDisplay, ProgramSurvivesTheEndOfTheXServer) { RunOnXServer(LoseServer); }
TEST(RealDisplay, DrawsAndReceivesInput) { RunOnXServer(UseWindows); }
TEST(RealDisplay, NoticesReleasesInOtherPrograms) { RunOnXServer(CloseMenusFromAnotherProgram); }
TEST(RealDisplay, ReceivesSpecialKeys) { RunOnXServer(TypeSpecialKeys); }

TEST(XServer, EndsWhenItsTestCrashes) {
    if (!IsInstalled("Xvfb")) GTEST_SKIP() << "Xvfb is not installed";
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(
        {
            const XServer server;
            std::abort();
        },
        testing::KilledBySignal(SIGABRT), "");
}
