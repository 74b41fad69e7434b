#include "platform/controls/Controls.h"
#include "platform/window/System.h"
#include "platform/window/SystemClass.h"
#include "tests/Await.h"
#include "tests/platform/window/Scene.h"

#include <algorithm>
#include <atomic>
#include <thread>

using namespace platform::headless;

class WindowTest : public Scene {};
class WindowThreads : public Scene {};

TEST_F(WindowTest, StaleHandlesAreRecognised) {
    const HWND old = Make("old", nullptr, {0, 0, 10, 10});
    SetPropA(old, "key", old);
    PostMessageA(old, WM_TIMER, 1, 0);
    DestroyWindow(old);
    const HWND next = Make("next", nullptr, {0, 0, 10, 10});
    TakeLog();
    RunUntilIdle();
    EXPECT_EQ(TakeLog(), std::vector<std::string>()) << "posted to a dead window";

    EXPECT_NE(old, next);
    RECT rect;
    for (const HWND dead : {old, reinterpret_cast<HWND>(&rect), reinterpret_cast<HWND>(LONG_PTR{-1})}) {
        EXPECT_FALSE(IsWindow(dead));
        EXPECT_FALSE(IsWindowVisible(dead));
        EXPECT_FALSE(PostMessageA(dead, WM_CLOSE, 0, 0));
        EXPECT_EQ(SendMessageA(dead, WM_NCHITTEST, 0, 0), 0);
        EXPECT_EQ(GetPropA(dead, "key"), nullptr);
        EXPECT_EQ(GetWindowLongA(dead, GWL_STYLE), 0);
        EXPECT_FALSE(GetWindowRect(dead, &rect));
        EXPECT_FALSE(DestroyWindow(dead));
        EXPECT_EQ(GetDC(dead), nullptr);
    }
}

TEST_F(WindowTest, RefusedCreationLeavesNoWindow) {
    WNDCLASSA refusing{};
    refusing.lpszClassName = "Refusing";
    refusing.lpfnWndProc = [](HWND window, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
        return message == WM_CREATE ? -1 : DefWindowProcA(window, message, wParam, lParam);
    };
    ASSERT_TRUE(RegisterClassA(&refusing));
    EXPECT_FALSE(RegisterClassA(&refusing));
    EXPECT_EQ(CreateWindowExA(0, "refusing", "", WS_VISIBLE, 0, 0, 9, 9, nullptr, nullptr, nullptr, nullptr),
              nullptr);
    EXPECT_TRUE(UnregisterClassA("Refusing", nullptr)) << "no window of it is left";
    EXPECT_EQ(CreateWindowExA(0, "Refusing", "", 0, 0, 0, 9, 9, nullptr, nullptr, nullptr, nullptr), nullptr);
}

TEST_F(WindowTest, ZOrderOwnersAndParents) {
    const HWND top = Make("top", nullptr, {10, 10, 110, 110}, WS_VISIBLE);
    const HWND first = Make("first", top, {0, 0, 50, 50}, WS_VISIBLE);
    const HWND second = Make("second", top, {0, 0, 50, 50}, WS_VISIBLE);
    EXPECT_EQ(GetWindow(top, GW_CHILD), first) << "new children go to the bottom";
    SetWindowPos(second, HWND_TOP, 0, 0, 0, 0, 0x213);
    EXPECT_EQ(GetWindow(top, GW_CHILD), second);
    EXPECT_EQ(GetWindow(second, GW_HWNDNEXT), first);
    EXPECT_EQ(GetWindow(second, GW_HWNDPREV), nullptr);
    SetWindowPos(second, first, 0, 0, 0, 0, 0x213);
    EXPECT_EQ(GetWindow(first, GW_HWNDNEXT), second);
    SetWindowPos(second, GetWindow(first, GW_HWNDPREV), 0, 0, 0, 0, 0x213);
    EXPECT_EQ(GetWindow(second, GW_HWNDNEXT), first);

    const HWND dialog = Make("dialog", second, {0, 0, 20, 20}, WS_POPUP | WS_VISIBLE);
    EXPECT_EQ(GetWindow(dialog, GW_OWNER), top) << "a child can't own: its top-level window does";
    EXPECT_EQ(GetLastActivePopup(top), dialog);
    EXPECT_EQ(GetActiveWindow(), dialog);
    const HWND tool = Make("tool", nullptr, {0, 0, 20, 20}, WS_VISIBLE);
    for (const HWND owner : {second, HWND{nullptr}, first}) { // the same if it gets its owner later
        SetWindowLongA(tool, GWL_HWNDPARENT, reinterpret_cast<LONG_PTR>(owner));
        EXPECT_EQ(GetWindow(tool, GW_OWNER), owner ? top : nullptr);
    }

    const HWND hidden = Make("hidden", nullptr, {200, 200, 210, 210});
    SetParent(second, hidden);
    EXPECT_FALSE(IsWindowVisible(second));
    EXPECT_EQ(GetParent(second), hidden);
    RECT rect;
    GetWindowRect(second, &rect);
    EXPECT_EQ(rect.left, 200);
    SetParent(second, top);
    EXPECT_TRUE(IsWindowVisible(second));
    DestroyWindow(top);
    EXPECT_FALSE(IsWindow(dialog));
    EXPECT_FALSE(IsWindow(tool));
    EXPECT_TRUE(IsWindow(hidden));
}

// A host may move its window into another one while a dialog is open, even into the dialog. If the window
// still became active like a top-level window, the message loop would try to paint it forever after its end.
TEST_F(WindowTest, OwnersMayMoveIntoOtherWindows) {
    for (const bool intoDialog : {false, true}) {
        const HWND frame = Make("frame", nullptr, {0, 0, 100, 100}, WS_VISIBLE);
        const HWND top = Make("top", nullptr, {0, 0, 100, 100}, WS_VISIBLE);
        const HWND dialog = Make("dialog", top, {0, 0, 50, 50}, WS_POPUP | WS_VISIBLE);
        SetParent(top, intoDialog ? dialog : frame);
        ReturnTo(top); // the display's event may be older than the move
        RunUntilIdle();
        InvalidateRect(top, nullptr, TRUE);
        DestroyWindow(dialog);
        DestroyWindow(frame);
        EXPECT_FALSE(IsWindow(top));
        RunUntilIdle();
    }
}

TEST_F(WindowTest, ModalDialogsMayMoveIntoOtherWindows) {
    const HWND frame = Make("frame", nullptr, {0, 0, 100, 100}, WS_VISIBLE);
    const HWND top = Make("top", nullptr, {0, 0, 100, 100}, WS_VISIBLE);
    const HWND dialog = Make("dialog", top, {0, 0, 50, 50}, WS_POPUP | WS_VISIBLE);
    EnableWindow(top, FALSE);
    SetParent(dialog, frame);
    ReturnTo(top); // would activate the dialog instead
    RunUntilIdle();
    InvalidateRect(dialog, nullptr, TRUE);
    DestroyWindow(frame);
    EXPECT_FALSE(IsWindow(dialog));
    RunUntilIdle();
}

TEST_F(WindowTest, WindowsCannotOwnThemselves) {
    const HWND top = Make("top", nullptr, {0, 0, 100, 100}, WS_VISIBLE);
    const HWND dialog = Make("dialog", top, {0, 0, 50, 50}, WS_POPUP | WS_VISIBLE);
    for (const HWND owner : {top, dialog})
        SetWindowLongA(top, GWL_HWNDPARENT, reinterpret_cast<LONG_PTR>(owner));
    EXPECT_EQ(GetWindow(top, GW_OWNER), nullptr);
    SetForegroundWindow(top);
}

// When another window gets the keyboard, an open drop-down list closes, and the program is notified.
TEST_F(WindowTest, ProgramMayDestroyTheWindowThatGetsTheKeyboard) {
    const HWND top = Make("top", nullptr, {0, 0, 100, 100}, WS_VISIBLE);
    const HWND other = Make("other", nullptr, {200, 0, 300, 100}, WS_VISIBLE);
    CreateWindowExA(0, "ComboBox", "", WS_CHILD | WS_VISIBLE | CBS_DROPDOWNLIST, 0, 0, 90, 90, top, nullptr,
                    nullptr, nullptr);
    SetForegroundWindow(top);
    handlers[top] = [=](HWND, UINT message, WPARAM wParam, LPARAM, LRESULT&) {
        if (message == WM_COMMAND && HIWORD(wParam) == CBN_CLOSEUP) DestroyWindow(other);
        return false;
    };
    Click(10, 10);
    ReturnTo(other);
    RunUntilIdle();
    EXPECT_FALSE(IsWindow(other));
    EXPECT_EQ(GetActiveWindow(), top);
}

TEST_F(WindowTest, WorkAreaIsThatOfTheNearestMonitor) {
    SetMonitors({{0, 0, 500, 400}, {500, -100, 800, 500}});
    const auto leftFor = [](int x, int y) { return platform::GetWorkArea({x, y}).left; };
    EXPECT_EQ(leftFor(499, 0), 0);
    EXPECT_EQ(leftFor(500, 0), 500);
    EXPECT_EQ(leftFor(100, 9000), 0);
    EXPECT_EQ(leftFor(9000, 100), 500);
    EXPECT_EQ(GetSystemMetrics(SM_CXSCREEN), 500);
    EXPECT_EQ(GetSystemMetrics(SM_CXVIRTUALSCREEN), 800);
    EXPECT_EQ(GetSystemMetrics(SM_YVIRTUALSCREEN), -100);
}

// A sent message is handled while the modal loop looks for posted ones. If that makes the loop's condition
// true, the loop must end without waiting for another message.
TEST_F(WindowTest, ModalLoopEndsDuringASentMessage) {
    const HWND window = Make("window", nullptr, {0, 0, 10, 10}, WS_VISIBLE);
    SetForegroundWindow(window);
    RunUntilIdle();
    bool left = false;
    handlers[window] = [&](HWND, UINT message, WPARAM wParam, LPARAM, LRESULT&) {
        left |= message == WM_ACTIVATE && LOWORD(wParam) == WA_INACTIVE;
        return false;
    };
    SetTimer(window, 1, 60000, nullptr);
    AdvanceClock(1);
    const uint64_t before = platform::GetDisplayTime();
    LeaveProgram();
    EXPECT_TRUE(platform::RunModalLoop([&] { return left; }));
    EXPECT_EQ(platform::GetDisplayTime(), before);
}

TEST_F(WindowTest, HandlersMayDestroyTheirWindows) {
    for (const UINT deadly :
         {WM_CREATE, WM_SIZE, WM_MOVE, WM_SETFOCUS, WM_ACTIVATE, WM_PAINT, WM_ERASEBKGND, WM_NCHITTEST,
          WM_SETCURSOR, WM_MOUSEMOVE, WM_LBUTTONDOWN, WM_CAPTURECHANGED, WM_KILLFOCUS, WM_DESTROY,
          WM_NCDESTROY, WM_ENABLE, WM_SETTEXT, WM_MOUSEACTIVATE}) {
        const HWND top = Make("top", nullptr, {10, 10, 110, 110});
        const HWND child = Make("child", top, {0, 0, 100, 100}, WS_VISIBLE);
        for (const HWND window : {top, child})
            handlers[window] = [=](HWND, UINT message, WPARAM, LPARAM, LRESULT&) {
                if (message == deadly) DestroyWindow(top);
                return false;
            };
        ShowWindow(top, SW_SHOWNORMAL);
        SetFocus(child);
        SetCapture(child);
        ReleaseCapture();
        EnableWindow(child, FALSE);
        EnableWindow(child, TRUE);
        SetWindowTextA(child, "text");
        MoveWindow(top, 0, 0, 50, 60, TRUE);
        MoveWindow(child, 1, 1, 50, 60, TRUE);
        Click(20, 20);
        RunUntilIdle();
        DestroyWindow(top);
        EXPECT_FALSE(IsWindow(top)) << deadly;
        EXPECT_FALSE(IsWindow(child)) << deadly;
        handlers.clear();
    }
}

TEST_F(WindowTest, ChildThatDestroysItsParentIsDestroyedOnce) {
    for (const UINT deadly : {WM_CAPTURECHANGED, WM_DESTROY, WM_NCDESTROY}) {
        const HWND top = Make("top", nullptr, {10, 10, 110, 110}, WS_VISIBLE);
        const HWND child = Make("child", top, {0, 0, 100, 100}, WS_VISIBLE);
        handlers[child] = [=](HWND, UINT message, WPARAM, LPARAM, LRESULT&) {
            if (message == deadly) DestroyWindow(top);
            return false;
        };
        SetCapture(child);
        TakeLog();
        DestroyWindow(child);
        const std::vector<std::string> messages = TakeLog();
        for (const char* end : {"child destroy", "child ncdestroy", "top destroy", "top ncdestroy"})
            EXPECT_EQ(std::count(messages.begin(), messages.end(), end), 1) << end << " at " << deadly;
        handlers.clear();
    }
}

TEST_F(WindowThreads, PostsFromEightThreadsArriveInOrder) {
    constexpr int threads = 8, each = 500;
    const HWND window = Make("window", nullptr, {0, 0, 10, 10});
    std::vector<int> next(threads);
    int arrived = 0, sent = 0;
    handlers[window] = [&](HWND, UINT message, WPARAM wParam, LPARAM lParam, LRESULT& result) {
        if (message == WM_APP) {
            EXPECT_EQ(next[wParam]++, lParam);
            ++arrived;
        }
        if (message == WM_APP + 1) result = ++sent;
        return message >= WM_APP;
    };
    std::vector<std::thread> workers;
    for (int thread = 0; thread < threads; ++thread)
        workers.emplace_back([=] {
            for (int i = 0; i < each; ++i) {
                EXPECT_TRUE(PostMessageA(window, WM_APP, static_cast<WPARAM>(thread), i));
                if (i % 100 == 0) {
                    EXPECT_GT(SendMessageA(window, WM_APP + 1, 0, 0), 0);
                }
            }
        });
    while (arrived < threads * each || sent < threads * each / 100) {
        WaitMessage();
        RunUntilIdle();
    }
    for (std::thread& worker : workers)
        worker.join();
}

// Editors may be open on several threads. A drag in one of them must not keep the others from their input.
TEST_F(WindowThreads, EachThreadReceivesTheInputOfItsOwnWindows) {
    SetCapture(Make("dragged", nullptr, {0, 0, 10, 10}, WS_VISIBLE));
    std::thread([] {
        const HWND theirs = CreateWindowExA(0, "Static", "", WS_POPUP | WS_VISIBLE, 20, 0, 9, 9, nullptr,
                                            nullptr, nullptr, nullptr);
        PlaceByUser(theirs, 30, 0, 9, 9);
        RunUntilIdle();
        RECT place{};
        GetWindowRect(theirs, &place);
        EXPECT_EQ(place.left, 30);
        CloseBox(theirs);
        RunUntilIdle();
        EXPECT_FALSE(IsWindow(theirs));
    }).join();
}

TEST_F(WindowThreads, SendersNeverHang) {
    // Two threads that send to each other at the same time both get their answers.
    const HWND mine = Make("mine", nullptr, {0, 0, 10, 10});
    handlers[mine] = [](HWND, UINT message, WPARAM, LPARAM, LRESULT& result) {
        result = 1;
        return message == WM_APP;
    };
    std::atomic<HWND> theirs{nullptr};
    std::atomic<int> step{0};
    std::thread other([&] {
        WNDCLASSA plain{};
        plain.lpfnWndProc = DefWindowProcA;
        plain.lpszClassName = "Plain";
        RegisterClassA(&plain);
        const HWND window =
            CreateWindowExA(0, "Plain", "", 0, 0, 0, 9, 9, nullptr, nullptr, nullptr, nullptr);
        theirs = window;
        step = 1;
        EXPECT_EQ(SendMessageA(mine, WM_APP, 0, 0), 1);
        while (step < 2) {
            MSG message;
            while (PeekMessageA(&message, nullptr, 0, 0, PM_REMOVE))
                DispatchMessageA(&message);
            std::this_thread::yield();
        }
        // If the main thread still waits for an answer from this window, it gets one when this thread ends.
        step = 3;
    });
    EXPECT_TRUE(Await([&] { return step >= 1; }));
    EXPECT_EQ(SendMessageA(theirs, WM_GETTEXTLENGTH, 0, 0), 0);
    EXPECT_NE(GetWindowThreadProcessId(theirs, nullptr), GetCurrentThreadId());
    EXPECT_FALSE(DestroyWindow(theirs)) << "windows belong to their thread";
    step = 2;
    EXPECT_EQ(SendMessageA(theirs, WM_APP, 0, 0), 0);
    RunUntilIdle();
    other.join();
    EXPECT_FALSE(IsWindow(theirs));
}
