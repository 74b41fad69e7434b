// Tests of the keyboard focus with and without a window manager, and of high-resolution screens.
#include "platform/controls/Controls.h"
#include "platform/drawing/Region.h"
#include "platform/window/ForeignChild.h"
#include "platform/window/Input.h"
#include "platform/window/Painting.h"
#include "platform/window/System.h"
#include "platform/window/SystemClass.h"
#include "platform/window/Window.h"
#include "tests/TestFolder.h"
#include "tests/platform/XServer.h"
#include "tests/platform/window/SmallMenu.h"

#include "platform/display/Xlib.h" // its macros must not reach the test library

namespace {

int activations = 0, paintings = 0;
POINT clicked{};
HWND clickedWindow = nullptr, typedWindow = nullptr;

LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_ACTIVATE) ++activations;
    if (message == WM_PAINT) ++paintings;
    if (message == WM_LBUTTONDOWN) {
        clicked = {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
        clickedWindow = window;
    }
    if (message == WM_KEYDOWN) typedWindow = window;
    return DefWindowProcA(window, message, wParam, lParam);
}

HWND Make(const char* title, DWORD style, RECT place, HWND parent = nullptr) {
    static const ATOM registered = [] {
        WNDCLASSA windowClass{};
        windowClass.lpfnWndProc = Procedure;
        windowClass.lpszClassName = "Managed window";
        windowClass.hbrBackground = GetSysColorBrush(COLOR_WINDOW);
        return RegisterClassA(&windowClass);
    }();
    EXPECT_NE(registered, 0);
    return CreateWindowExA(0, "Managed window", title, style | WS_VISIBLE, place.left, place.top,
                           place.right - place.left, place.bottom - place.top, parent, nullptr, nullptr,
                           nullptr);
}

std::string Output(const std::string& command) {
    std::string output;
    FILE* pipe = popen(command.c_str(), "r");
    for (int c; (c = fgetc(pipe)) != EOF;)
        output += static_cast<char>(c);
    pclose(pipe);
    return output;
}

void HandleMessagesFor(int milliseconds) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(milliseconds);
    RunUntil([&] { return std::chrono::steady_clock::now() > end; });
}

// Checks twice, because the window may have the keyboard only for a moment.
bool GetsKeyboard(const std::string& title) {
    const auto hasIt = [&] {
        return Output("xdotool getwindowfocus getwindowname 2>/dev/null") == title + "\n";
    };
    return RunUntil([&] {
        if (!hasIt()) return false;
        HandleMessagesFor(300);
        return hasIt();
    });
}

// openbox runs its startup command as soon as it is ready to manage windows.
void StartWindowManager() {
    const CTestFolder folder;
    const std::string ready = folder.At("ready");
    ASSERT_EQ(system(("openbox --startup 'touch " + ready + "' >/dev/null 2>&1 &").c_str()), 0);
    ASSERT_TRUE(RunUntil([&] { return std::filesystem::exists(ready); }));
}

void LiveWithAWindowManager() {
    StartWindowManager();

    // Windows are created at 0,0 by default. Their title bar must be visible all the same.
    const HWND first = Make("first", WS_OVERLAPPEDWINDOW, {0, 0, 200, 100});
    const HWND second = Make("second", WS_OVERLAPPEDWINDOW, {300, 100, 500, 200});
    const HWND child = Make("", WS_CHILD, {0, 0, 50, 50}, second);
    RECT place{};
    EXPECT_TRUE(RunUntil([&] { return GetWindowRect(first, &place) && place.top > 5; })) << "title hidden";
    EXPECT_LT(place.top, 50);

    // Of several focus requests in a row, the last one takes effect. No further activations follow.
    for (int i = 0; i < 3; ++i) {
        SetFocus(first);
        SetFocus(child);
    }
    EXPECT_TRUE(GetsKeyboard("second"));
    EXPECT_EQ(GetFocus(), child);
    activations = 0;
    HandleMessagesFor(500);
    EXPECT_EQ(activations, 0);

    // A modal dialog gets the keyboard even if the user clicks its owner. Afterwards, the owner gets it back.
    const HWND dialog = Make("dialog", WS_POPUP | WS_CAPTION | WS_SYSMENU, {350, 300, 450, 350}, second);
    EnableWindow(second, FALSE);
    EXPECT_TRUE(GetsKeyboard("dialog"));
    EXPECT_EQ(system("xdotool mousemove 480 180 click 1"), 0);
    HandleMessagesFor(300);
    EXPECT_TRUE(GetsKeyboard("dialog"));
    EXPECT_EQ(GetActiveWindow(), dialog);
    EnableWindow(second, TRUE);
    DestroyWindow(dialog);
    EXPECT_TRUE(GetsKeyboard("second"));
    EXPECT_EQ(GetFocus(), child);

    DestroyWindow(first);
    DestroyWindow(second);
}

// An owned window must stay in front even after its owner has been hidden and shown again or clicked.
void StayInFrontOfTheOwner() {
    for (const bool managed : {false, true}) {
        if (managed) StartWindowManager();
        for (const int pause : {300, 0}) {
            const HWND owner = Make("owner", WS_OVERLAPPEDWINDOW, {50, 100, 350, 300});
            const HWND owned = Make("owned", WS_POPUP | WS_CAPTION, {200, 200, 300, 260}, owner);
            HandleMessagesFor(pause);
            ShowWindow(owner, SW_HIDE);
            HandleMessagesFor(pause);
            ShowWindow(owner, SW_SHOW);
            HandleMessagesFor(300);
            const auto click = [](const char* place) {
                clickedWindow = nullptr;
                EXPECT_TRUE(RunUntil([&] { // repeats the click, because the windows may not be visible yet
                    EXPECT_EQ(system(("xdotool mousemove " + std::string(place) + " click 1").c_str()), 0);
                    HandleMessagesFor(300);
                    return clickedWindow != nullptr;
                }));
                HandleMessagesFor(300);
                return clickedWindow;
            };
            EXPECT_EQ(click("100 200"), owner) << managed << ", " << pause;
            EXPECT_EQ(click("250 240"), owned) << managed << ", " << pause;
            DestroyWindow(owner);
        }
    }
}

// Moves the pointer to this place on the screen, and returns whether a tip for the window appears.
bool ShowsTip(HWND window, const std::string& place) {
    const HWND tip = CreateWindowExA(0, "tooltips_class32", "", TTS_ALWAYSTIP, 0, 0, 0, 0, window, nullptr,
                                     nullptr, nullptr);
    char text[] = "Tip";
    TOOLINFOA tool{};
    tool.cbSize = sizeof tool;
    tool.hwnd = window;
    tool.uId = reinterpret_cast<UINT_PTR>(window);
    tool.lpszText = text;
    SendMessageA(tip, TTM_ADDTOOLA, 0, reinterpret_cast<LPARAM>(&tool));
    EXPECT_EQ(system(("xdotool mousemove " + place).c_str()), 0);
    MSG move{};
    move.hwnd = window;
    move.message = WM_MOUSEMOVE;
    SendMessageA(tip, TTM_RELAYEVENT, 0, reinterpret_cast<LPARAM>(&move));
    const bool isShown = RunUntil([&] { return IsWindowVisible(tip); });
    DestroyWindow(tip);
    return isShown;
}

// Pretends that there is a window manager, which never reacts.
void PretendToManageWindows(Display* display) {
    const ::Window root = DefaultRootWindow(display);
    XChangeProperty(display, root, XInternAtom(display, "_NET_SUPPORTING_WM_CHECK", 0), XA_WINDOW, 32,
                    PropModeReplace, reinterpret_cast<const unsigned char*>(&root), 1);
    XSync(display, 0);
}

// A real window manager wouldn't react either if it regarded the window as active already.
void TakeTheKeyboardBack() {
    Display* display = XOpenDisplay(nullptr);
    PretendToManageWindows(display);
    const HWND window = Make("window", WS_OVERLAPPEDWINDOW, {0, 0, 200, 100});
    const ::Window guest = platform::GetForeignChild(Make("", WS_CHILD, {0, 0, 50, 50}, window)).id;
    ::Window top = 0, native = 0, *children = nullptr, holder = 0;
    unsigned count = 0;
    EXPECT_TRUE(RunUntil([&] { // the foreign window is moved into ours only after its creation
        return XQueryTree(display, guest, &top, &native, &children, &count) && native != top;
    }));
    const auto give = [&](::Window to) {
        XSetInputFocus(display, to, RevertToParent, CurrentTime);
        XSync(display, 0);
    };
    give(native);
    EXPECT_TRUE(RunUntil([&] { return GetActiveWindow() == window; }));
    give(guest);
    EXPECT_TRUE(RunUntil([] { return !GetActiveWindow(); }));
    EXPECT_TRUE(ShowsTip(window, "150 50")) << "the program still has the keyboard";
    SetFocus(window);
    EXPECT_TRUE(RunUntil([&] { // the server may answer this request before it handles SetFocus
        int whenGone;
        XGetInputFocus(display, &holder, &whenGone);
        return holder == native;
    }));
    DestroyWindow(window);
    XCloseDisplay(display);
}

// The focus may change for a moment, for example if a click opens a drop-down list before the window manager
// has finished handling the click.
void IgnoreShortFocusChanges() {
    Display* display = XOpenDisplay(nullptr);
    const HWND window = Make("window", WS_OVERLAPPEDWINDOW, {0, 0, 200, 100});
    EXPECT_TRUE(RunUntil([&] { return GetActiveWindow() == window; }));
    HandleMessagesFor(500);
    ::Window native = 0;
    int whenGone;
    XGetInputFocus(display, &native, &whenGone);
    const auto give = [&](::Window to) {
        XSetInputFocus(display, to, RevertToParent, CurrentTime);
        XSync(display, 0);
        HandleMessagesFor(50);
    };
    activations = 0;
    give(0);
    give(native);
    HandleMessagesFor(500);
    EXPECT_EQ(activations, 0);

    // A dialog becomes active before the window manager gives it the keyboard.
    const HWND dialog = Make("", WS_POPUP | WS_CAPTION, {50, 50, 100, 80}, window);
    const auto focusDialog = [&] {
        SetFocus(dialog);
        EXPECT_TRUE(RunUntil( // the server may answer this request before it handles SetFocus
            [&] {
                ::Window holder = 0;
                XGetInputFocus(display, &holder, &whenGone);
                return holder != native;
            },
            [] {}));
    };
    focusDialog();
    give(native);
    EXPECT_EQ(GetActiveWindow(), dialog);
    EXPECT_TRUE(RunUntil([&] { return GetActiveWindow() == window; })) << "the window has kept the focus";
    focusDialog();
    give(native);
    give(0);
    EXPECT_EQ(GetActiveWindow(), dialog);
    EXPECT_TRUE(RunUntil([] { return !GetActiveWindow(); })) << "the focus has left the program";
    DestroyWindow(window);
    XCloseDisplay(display);
}

// The user types a value into a box without a frame, which covers the value. A window manager must not move
// or resize the box. But many desktops give the keyboard only to windows that they manage, so the owner must
// keep it.
void TypeIntoABox() {
    Display* display = XOpenDisplay(nullptr);
    for (const bool managed : {false, true}) {
        if (managed) StartWindowManager();
        const HWND owner = Make("owner", WS_OVERLAPPEDWINDOW, {50, 100, 350, 300});
        EXPECT_TRUE(GetsKeyboard("owner"));
        const auto openBox = [owner] {
            const HWND box = Make("box", WS_POPUP, {200, 200, 240, 220}, owner);
            EXPECT_TRUE(GetsKeyboard("owner")) << "it must keep the keyboard";
            EXPECT_EQ(GetActiveWindow(), box);
            return box;
        };
        const HWND box = openBox();
        XWindowAttributes attributes{};
        XGetWindowAttributes(display, std::stoul(Output("xdotool search --name '^box$'")), &attributes);
        EXPECT_TRUE(attributes.override_redirect) << "window managers ignore it";
        for (const HWND target : {box, owner}) {
            typedWindow = nullptr;
            EXPECT_EQ(system("xdotool key a"), 0);
            EXPECT_TRUE(RunUntil([] { return typedWindow != nullptr; }));
            EXPECT_EQ(typedWindow, target);
            if (target == box) DestroyWindow(box);
        }

        // The box would stay behind, so it must close, as if the user had clicked its owner.
        const HWND left = openBox();
        EXPECT_EQ(system("xdotool search --name '^owner$' windowmove 60 130"), 0);
        EXPECT_TRUE(RunUntil([owner] { return GetActiveWindow() == owner; }));
        DestroyWindow(left);

        const HWND other = openBox();
        EXPECT_EQ(system("xdotool search --name '^owner$' windowunmap"), 0);
        EXPECT_TRUE(RunUntil([] { return !GetActiveWindow(); })) << "the box must close with its owner";
        DestroyWindow(other);

        // The program itself hides the window, as hosts do.
        ShowWindow(owner, SW_HIDE);
        ShowWindow(owner, SW_SHOW);
        openBox();
        ShowWindow(owner, SW_HIDE);
        EXPECT_TRUE(RunUntil([] { return !GetActiveWindow(); })) << "the box must close with its owner";
        DestroyWindow(owner);
    }
    XCloseDisplay(display);
}

// Another program puts the window `native` into its own, whose id is returned. Without a window manager,
// `frame` contains that program.
::Window PutIntoAnotherProgram(Display* display, ::Window native, ::Window frame = None) {
    const bool managed = frame == None;
    const ::Window program =
        XCreateSimpleWindow(display, managed ? DefaultRootWindow(display) : frame, 0, 0, 400, 300, 0, 0, 0);
    XStoreName(display, program, "program");
    XSelectInput(display, program, KeyPressMask | ButtonPressMask | FocusChangeMask);
    XMapWindow(display, program);
    if (!managed) {
        const Atom state = XInternAtom(display, "WM_STATE", 0);
        const long normal[] = {NormalState, 0};
        XChangeProperty(display, program, state, state, 32, PropModeReplace,
                        reinterpret_cast<const unsigned char*>(normal), 2);
        XSetInputFocus(display, program, RevertToParent, CurrentTime);
    }
    XSync(display, 0);
    EXPECT_TRUE(GetsKeyboard("program"));
    XWithdrawWindow(display, native, DefaultScreen(display));
    XSync(display, 0);
    HandleMessagesFor(500); // until the window manager has removed its frame
    XReparentWindow(display, native, program, 20, 20);
    XMapWindow(display, native);
    XSync(display, 0);
    HandleMessagesFor(500);
    return program;
}

bool ReachesProgram(Display* display, ::Window program, int eventType) {
    return RunUntil([&] {
        XEvent event;
        return XCheckTypedWindowEvent(display, program, eventType, &event) != 0;
    });
}

// The window manager gives the keyboard only to the program around the window. That program needs it again
// after the value has been typed, or if the user clicks there or changes to yet another program.
void TypeIntoABoxInsideAnotherProgram(bool managed) {
    Display* display = XOpenDisplay(nullptr);
    // As in KDE, a click in the program then doesn't move the keyboard, because the program has it already.
    managed ? StartWindowManager() : PretendToManageWindows(display);
    const HWND owner = Make("owner", WS_OVERLAPPEDWINDOW, {50, 100, 350, 300});
    const ::Window native = std::stoul(Output("xdotool search --sync --name '^owner$'"));
    ::Window program = None, movedWindow = None;
    if (managed) {
        program = movedWindow = PutIntoAnotherProgram(display, native);
    } else { // KDE puts two frames around a program, and moves only the outer one
        const auto createFrame = [display](::Window parent) {
            const ::Window frame = XCreateSimpleWindow(display, parent, 0, 0, 400, 300, 0, 0, 0);
            XMapWindow(display, frame);
            return frame;
        };
        movedWindow = createFrame(DefaultRootWindow(display));
        program = PutIntoAnotherProgram(display, native, createFrame(movedWindow));
    }

    const auto openBoxAndType = [owner] {
        const HWND box = Make("box", WS_POPUP, {200, 200, 240, 220}, owner);
        typedWindow = nullptr;
        EXPECT_EQ(system("xdotool key a"), 0);
        EXPECT_TRUE(RunUntil([] { return typedWindow != nullptr; }));
        EXPECT_EQ(typedWindow, box);
        return box;
    };
    const auto reachesProgram = [&](int eventType) { return ReachesProgram(display, program, eventType); };
    // The user clicks in the program or moves it, or the program hides the window.
    const std::string name = std::to_string(program),
                      clickProgram = "xdotool mousemove --window " + name + " 10 10 click 1";
    for (const std::string& closesBox :
         {clickProgram, "xdotool windowmove " + std::to_string(movedWindow) + " 500 400",
          "xdotool windowunmap " + std::to_string(native)}) {
        const HWND box = openBoxAndType();
        EXPECT_EQ(system(closesBox.c_str()), 0);
        EXPECT_TRUE(RunUntil([box] { return GetActiveWindow() != box; })) << closesBox;
        EXPECT_EQ(system("xdotool key b"), 0);
        EXPECT_TRUE(reachesProgram(KeyPress)) << closesBox;
        DestroyWindow(box);
    }
    EXPECT_TRUE(reachesProgram(ButtonPress));
    XMapWindow(display, native);
    DestroyWindow(openBoxAndType());
    EXPECT_EQ(system("xdotool key b"), 0);
    EXPECT_TRUE(reachesProgram(KeyPress));

    const HWND box = openBoxAndType();
    const ::Window third = XCreateSimpleWindow(display, DefaultRootWindow(display), 0, 0, 100, 100, 0, 0, 0);
    XMapWindow(display, third);
    if (!managed) XSetInputFocus(display, third, RevertToParent, CurrentTime);
    XSync(display, 0);
    EXPECT_TRUE(RunUntil([] { return !GetActiveWindow(); }));
    DestroyWindow(box);
    if (managed) {
        EXPECT_EQ(system("xdotool key alt+Tab"), 0);
        EXPECT_TRUE(GetsKeyboard("program"));
        openBoxAndType();
        EXPECT_EQ(system("xdotool key alt+Tab"), 0);
        EXPECT_TRUE(RunUntil([] { return !GetActiveWindow(); }));
        XEvent event;
        while (XCheckTypedWindowEvent(display, program, FocusOut, &event))
            EXPECT_TRUE(event.xfocus.mode == NotifyNormal || event.xfocus.detail != NotifyNonlinear)
                << "typing makes KDE believe that the program has lost the keyboard";
    }
    DestroyWindow(owner);
    XCloseDisplay(display);
}

// Window managers don't know a window inside another program, but a dialog over it must stay in front of that
// program.
void KeepDialogInFrontOfTheProgramAround() {
    StartWindowManager();
    Display* display = XOpenDisplay(nullptr);
    const HWND owner = Make("owner", WS_OVERLAPPEDWINDOW, {50, 100, 350, 300});
    const ::Window native = std::stoul(Output("xdotool search --sync --name '^owner$'"));
    const ::Window program = PutIntoAnotherProgram(display, native);
    const auto click = [](::Window window, const std::string& place) {
        const std::string name = std::to_string(window);
        EXPECT_EQ(system(("xdotool mousemove --window " + name + " " + place + " click 1").c_str()), 0);
    };
    const auto isClicked = [](HWND window) { return RunUntil([=] { return clickedWindow == window; }); };
    click(native, "150 100");
    EXPECT_TRUE(isClicked(owner));
    POINT corner{100, 50};
    ClientToScreen(owner, &corner);
    const HWND dialog =
        Make("dialog", WS_POPUP | WS_CAPTION, {corner.x, corner.y, corner.x + 100, corner.y + 100}, owner);
    EXPECT_TRUE(GetsKeyboard("dialog"));
    click(program, "10 10");
    EXPECT_TRUE(GetsKeyboard("program"));
    click(native, "150 100");
    EXPECT_TRUE(isClicked(dialog)) << "the program covers it";
    DestroyWindow(owner);
    XCloseDisplay(display);
}

// The server sends keys to the window under the pointer, but they belong to the program that was clicked
// last.
void ShareKeysWithTheProgramAround(bool managed) {
    Display* display = XOpenDisplay(nullptr);
    managed ? StartWindowManager() : PretendToManageWindows(display);
    const HWND window = Make("window", WS_OVERLAPPEDWINDOW, {50, 100, 350, 300});
    const ::Window native = std::stoul(Output("xdotool search --sync --name '^window$'"));
    const ::Window program =
        PutIntoAnotherProgram(display, native, managed ? None : DefaultRootWindow(display));
    const auto use = [](const std::string& input) {
        EXPECT_EQ(system(("xdotool " + input).c_str()), 0);
        HandleMessagesFor(300);
    };
    const std::string toWindow = "mousemove --window " + std::to_string(native) + " 10 10 ",
                      toProgram = "mousemove --window " + std::to_string(program) + " 10 10 ";
    use(toWindow);
    use("key a");
    EXPECT_TRUE(ReachesProgram(display, program, KeyPress)) << "no window has been clicked yet";
    use(toWindow + "click 1");
    use(toProgram);
    use(toWindow);
    use("key b");
    EXPECT_EQ(typedWindow, window) << "the pointer may leave the window for a while";
    use(toProgram + "click 1");
    use(toWindow);
    use("key c");
    EXPECT_TRUE(ReachesProgram(display, program, KeyPress)) << "the program was clicked last";

    use("click 1");
    const HMENU menu = CreateSmallMenu();
    static bool isClosedByKey;
    isClosedByKey = true;
    SetTimer(window, 1, 100, [](HWND timed, UINT, UINT_PTR id, DWORD) { // while the menu is open
        EXPECT_EQ(system("xdotool mousemove 410 410 key Escape"), 0);   // on the menu
        SetTimer(timed, id, 10000, [](HWND, UINT, UINT_PTR, DWORD) {
            isClosedByKey = false;
            ReleaseCapture(); // closes the menu
        });
    });
    TrackPopupMenu(menu, 0, 400, 400, 0, window, nullptr);
    KillTimer(window, 1);
    EXPECT_TRUE(isClosedByKey);
    use(toProgram + "key d");
    EXPECT_TRUE(ReachesProgram(display, program, KeyPress)) << "the menu has kept the keys";

    XSetWindowAttributes unmanaged{};
    unmanaged.override_redirect = True;
    const ::Window other =
        XCreateWindow(display, DefaultRootWindow(display), 700, 500, 50, 50, 0, CopyFromParent, InputOutput,
                      CopyFromParent, CWOverrideRedirect, &unmanaged);
    XMapWindow(display, other);
    XSync(display, False);
    static std::string leave;
    for (const std::string& way : {toProgram + "click 1", "windowfocus " + std::to_string(other)}) {
        use(toWindow + "click 1");
        leave = "xdotool " + way;
        SetTimer(window, 1, 100, [](HWND timed, UINT, UINT_PTR id, DWORD) { // while the menu is open
            KillTimer(timed, id);
            EXPECT_EQ(system(leave.c_str()), 0);
        });
        TrackPopupMenu(menu, 0, 400, 400, 0, window, nullptr);
        use(toWindow + "windowfocus " + std::to_string(program));
        use("key e");
        EXPECT_TRUE(ReachesProgram(display, program, KeyPress)) << "the menu was closed by " << way;
    }
    DestroyMenu(menu);
    DestroyWindow(window);
    XCloseDisplay(display);
}

// Some desktops put a window into a frame in the corner of the screen, and move the frame later. The window
// must not try to correct this. Some don't even tell the window that its frame has moved.
void ClickAfterTheFrameHasMoved() {
    Display* display = XOpenDisplay(nullptr);
    const HWND window = Make("window", WS_OVERLAPPEDWINDOW, {200, 200, 400, 300});
    EXPECT_TRUE(GetsKeyboard("window"));
    ::Window native = 0;
    int whenGone;
    XGetInputFocus(display, &native, &whenGone);
    const ::Window frame = XCreateSimpleWindow(display, DefaultRootWindow(display), 0, 0, 200, 130, 0, 0, 0);
    XMapWindow(display, frame);
    XReparentWindow(display, native, frame, 0, 10);
    const long titleBar[] = {0, 0, 30, 0};
    XChangeProperty(display, native, XInternAtom(display, "_NET_FRAME_EXTENTS", 0), XA_CARDINAL, 32,
                    PropModeReplace, reinterpret_cast<const unsigned char*>(titleBar), 4);
    XSync(display, 0);
    HandleMessagesFor(500);
    XWindowAttributes attributes{};
    XGetWindowAttributes(display, native, &attributes);
    EXPECT_EQ(attributes.y, 10);

    XMoveWindow(display, frame, 300, 200);
    XSync(display, 0);
    EXPECT_EQ(system("xdotool mousemove 310 240 click 1"), 0);
    EXPECT_TRUE(RunUntil([] { return clickedWindow != nullptr; }));
    EXPECT_EQ(clicked.x, 10);
    EXPECT_EQ(clicked.y, 30);
    DestroyWindow(window);
    XCloseDisplay(display);
}

void PaintOnlyWhatCanBeSeen() {
    Display* display = XOpenDisplay(nullptr);
    const HWND window = Make("window", WS_OVERLAPPEDWINDOW, {0, 0, 200, 100});
    EXPECT_TRUE(GetsKeyboard("window"));
    ::Window native = 0;
    int whenGone;
    XGetInputFocus(display, &native, &whenGone);
    // A window manager puts a frame around the window. To hide the window, some unmap only the frame.
    const ::Window frame = XCreateSimpleWindow(display, DefaultRootWindow(display), 0, 0, 200, 100, 0, 0, 0);
    for (const ::Window hidden : {native, frame}) {
        if (hidden == frame) {
            XMapWindow(display, frame);
            XReparentWindow(display, native, frame, 0, 0);
            XWindowAttributes attributes{};
            EXPECT_TRUE(RunUntil([&] { // the program has noticed the frame
                return XGetWindowAttributes(display, frame, &attributes) && attributes.all_event_masks != 0;
            }));
        }
        XUnmapWindow(display, hidden);
        XSync(display, 0);
        EXPECT_TRUE(RunUntil([&] {
            paintings = 0;
            InvalidateRect(window, nullptr, TRUE);
            platform::headless::RunUntilIdle();
            return paintings == 0;
        }));
        XMapWindow(display, hidden);
        XSync(display, 0);
        EXPECT_TRUE(RunUntil([] { return paintings > 0; }));
        HandleMessagesFor(200);
        EXPECT_EQ(paintings, 1);
    }
    DestroyWindow(window);
    XCloseDisplay(display);
}

void SetDotsPerInch(Display* display, const std::string& number) {
    const std::string resources = "Xft.dpi:\t" + number + "\n";
    XChangeProperty(display, DefaultRootWindow(display), XA_RESOURCE_MANAGER, XA_STRING, 8, PropModeReplace,
                    reinterpret_cast<const unsigned char*>(resources.data()),
                    static_cast<int>(resources.size()));
    XSync(display, 0);
}

void SetMonitor(Display* display, const char* name, int x, int width, bool main) {
    XRRMonitorInfo monitor{};
    monitor.name = XInternAtom(display, name, 0);
    monitor.primary = main;
    monitor.x = x;
    monitor.width = width;
    monitor.height = 1280;
    monitor.mwidth = monitor.mheight = 100;
    XRRSetMonitor(display, DefaultRootWindow(display), &monitor);
    XSync(display, 0);
}

void UseAHighResolutionScreen() {
    Display* display = XOpenDisplay(nullptr);
    ASSERT_NE(display, nullptr);
    const ::Window root = DefaultRootWindow(display);
    SetDotsPerInch(display, "144");
    SetMonitor(display, "left", 0, 240, false);
    SetMonitor(display, "right", 240, 1600, true);

    EXPECT_EQ(GetSystemMetrics(SM_CXSCREEN), 800);
    EXPECT_EQ(GetSystemMetrics(SM_XVIRTUALSCREEN), -120);
    EXPECT_EQ(platform::GetWorkArea({-1, 10}).right, 0);

    const HWND window = Make("dense", WS_POPUP, {10, 20, 110, 60});
    const auto pixel = [&](int x, int y) {
        XImage* image = XGetImage(display, root, x, y, 1, 1, AllPlanes, ZPixmap);
        const unsigned long color = image->f.get_pixel(image, 0, 0) & 0xFFFFFF;
        image->f.destroy_image(image);
        return color;
    };
    const auto paper = [] {
        const COLORREF color = GetSysColor(COLOR_WINDOW);
        return (color & 0xFF) << 16 | (color & 0xFF00) | color >> 16;
    }();
    EXPECT_TRUE(RunUntil([&] { return pixel(260, 40) == paper && pixel(459, 119) == paper; }));
    EXPECT_NE(pixel(460, 119), paper);
    EXPECT_NE(pixel(259, 40), paper);
    for (const bool isWhole : {false, true}) {
        EXPECT_TRUE(platform::SetWindowRgn(window, isWhole ? Region() : Region({0, 0, 50, 40})));
        EXPECT_TRUE(RunUntil([&] { return (pixel(360, 119) == paper) == isWhole; }));
        EXPECT_EQ(pixel(359, 119), paper);
    }
    EXPECT_EQ(system("xdotool mousemove 281 75 click 1"), 0);
    EXPECT_TRUE(RunUntil([] { return clicked.x == 10 && clicked.y == 17; }));
    POINT pointer{};
    GetCursorPos(&pointer);
    EXPECT_EQ(pointer.x, 20);

    SetMonitor(display, "new", 240, 1000, true);
    EXPECT_TRUE(RunUntil([] { return GetSystemMetrics(SM_CXSCREEN) == 500; })) << "it has changed";
    const long free[] = {0, 0, 1840, 1200};
    XChangeProperty(display, root, XInternAtom(display, "_NET_WORKAREA", 0), XA_CARDINAL, 32, PropModeReplace,
                    reinterpret_cast<const unsigned char*>(free), 4);
    XSync(display, 0);
    EXPECT_TRUE(RunUntil([] { return platform::GetWorkArea({10, 10}).bottom == 600; }));
    DestroyWindow(window);
    XCloseDisplay(display);
}

void ExpectHeight(const char* dotsPerInch, int height) {
    Display* display = XOpenDisplay(nullptr);
    ASSERT_NE(display, nullptr);
    SetDotsPerInch(display, dotsPerInch);
    EXPECT_EQ(GetSystemMetrics(SM_CYSCREEN), height);
    XCloseDisplay(display);
}

// A resolution of 150 % is rounded up to 200 % only if the largest dialog still fits on the screen. If the
// user has chosen 200 %, a smaller screen is enough.
void RoundOnASmallScreen() { ExpectHeight("144", 1080); }
void DoubleASmallScreen() { ExpectHeight("192", 540); }
void LeaveATinyScreen() { ExpectHeight("192", 768); }

} // namespace

TEST(WindowManager, PlacesWindowsAndGivesThemTheKeyboard) {
    if (!IsInstalled("openbox")) GTEST_SKIP() << "openbox is not installed";
    RunOnXServer(LiveWithAWindowManager);
}

TEST(WindowManager, KeepsOwnedWindowsInFront) {
    if (!IsInstalled("openbox")) GTEST_SKIP() << "openbox is not installed";
    RunOnXServer(StayInFrontOfTheOwner);
}

TEST(WindowManager, IgnoresBoxesOverOtherWindows) {
    if (!IsInstalled("openbox")) GTEST_SKIP() << "openbox is not installed";
    RunOnXServer(TypeIntoABox);
}

TEST(WindowManager, GivesTheKeyboardToTheProgramAroundAWindow) {
    RunOnXServer([] { TypeIntoABoxInsideAnotherProgram(false); });
    if (!IsInstalled("openbox")) GTEST_SKIP() << "openbox is not installed";
    RunOnXServer([] { TypeIntoABoxInsideAnotherProgram(true); });
}

TEST(WindowManager, KeepsDialogsInFrontOfTheProgramAroundTheirOwner) {
    if (!IsInstalled("openbox")) GTEST_SKIP() << "openbox is not installed";
    RunOnXServer(KeepDialogInFrontOfTheProgramAround);
}

TEST(WindowManager, LeavesKeysToTheProgramThatWasClickedLast) {
    RunOnXServer([] { ShareKeysWithTheProgramAround(false); });
    if (!IsInstalled("openbox")) GTEST_SKIP() << "openbox is not installed";
    RunOnXServer([] { ShareKeysWithTheProgramAround(true); });
}

TEST(WindowManager, MayMoveOnlyTheFrame) { RunOnXServer(ClickAfterTheFrameHasMoved); }

TEST(WindowManager, HidesWindowsThatAreThenNotPainted) { RunOnXServer(PaintOnlyWhatCanBeSeen); }

TEST(WindowManager, IsNotNeededToTakeTheKeyboardBackFromAForeignWindow) { RunOnXServer(TakeTheKeyboardBack); }

TEST(WindowManager, MayGiveTheKeyboardInSeveralSteps) { RunOnXServer(IgnoreShortFocusChanges); }

TEST(DenseDisplay, EnlargesWindowsAndScalesInputBack) {
    RunOnXServer(UseAHighResolutionScreen, "1840x1280x24");
}
TEST(DenseDisplay, LeavesRoomForDialogs) {
    RunOnXServer(RoundOnASmallScreen, "1920x1080x24");
    RunOnXServer(DoubleASmallScreen, "1920x1080x24");
    RunOnXServer(LeaveATinyScreen, "1366x768x24");
}
