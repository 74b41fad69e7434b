/*
 * Pins down which messages windows receive, and in what order, when the program or a simulated
 * user acts on them. The tests build a small tree of windows, perform an action, let the queue run
 * empty and compare the log with the expected lines. Mouse, keyboard and clock are simulated, so
 * time passes only when a test advances it and delays can be checked to the millisecond. Entries
 * in `handlers` let a test react to a window's messages; returning true replaces the normal
 * handling, and returning false lets it continue.
 */
#include "tests/platform/window/Scene.h"

#include <algorithm>

using namespace platform::headless;

namespace {

using Lines = std::vector<std::string>;

// One action and its whole expected log. An empty list demands that nothing is received.
struct Step {
    const char* what;
    std::function<void()> act;
    Lines expected; // the messages that the windows receive
};

class MessageOrder : public Scene {
protected:
    // Creates a top-level window at 100,100 with the children a and b side by side, and a1 inside a.
    void Build() {
        // The rectangles give edges, not sizes: this one is 400 wide and 300 high. Those of
        // children are relative to the parent, so a1 starts at 110,110 on the screen.
        top = Make("top", nullptr, {100, 100, 500, 400});
        a = Make("a", top, {0, 0, 100, 100}, WS_VISIBLE);
        b = Make("b", top, {100, 0, 200, 100}, WS_VISIBLE);
        a1 = Make("a1", a, {10, 10, 50, 50}, WS_VISIBLE);
        ShowWindow(top, SW_SHOWNORMAL);
        // Showing the windows causes activation and paint messages. They are handled and dropped
        // here, so the tests start with an empty log.
        RunUntilIdle();
        TakeLog();
    }
    // The steps share their windows, focus, pointer and clock, so each one starts where the
    // previous one ended and their order matters.
    void Run(const std::vector<Step>& steps) {
        for (const Step& step : steps) {
            // Drops what was logged outside the step, for example by the setup of the test.
            TakeLog();
            step.act();
            RunUntilIdle();
            EXPECT_EQ(TakeLog(), step.expected) << step.what;
        }
    }

    HWND top = nullptr, a = nullptr, b = nullptr, a1 = nullptr;
};

} // namespace

TEST_F(MessageOrder, FromCreationToDestruction) {
    Run({
        {"create hidden",
         [&] {
             top = Make("top", nullptr, {100, 100, 500, 400});
         },
         {"top nccreate", "top create", "top size 400,300", "top move 100,100"}},
        {"create children",
         [&] {
             // The log gives the size before the position: for a1 below, 50-10 by 50-20 is 40,30,
             // at 10,20.
             a = Make("a", top, {0, 0, 100, 100}, WS_VISIBLE);
             a1 = Make("a1", a, {10, 20, 50, 50}, WS_VISIBLE);
         },
         {"a nccreate", "a create", "a size 100,100", "a move 0,0", "a1 nccreate", "a1 create",
          "a1 size 40,30", "a1 move 10,20"}},
        {"show",
         [&] { ShowWindow(top, SW_SHOWNORMAL); },
         {"top activate 1", "top focus", "top paint", "top erase", "a paint", "a erase", "a1 paint",
          "a1 erase"}},
        {"move and size, reported before the call returns",
         [&] {
             MoveWindow(a, 5, 6, 80, 90, TRUE);
             // Marks the return in the log: moving and sizing are logged before it, painting after
             // it, once the queue runs.
             Write("returned");
             // The same rectangle again changes nothing, so no second move or size may appear.
             MoveWindow(a, 5, 6, 80, 90, TRUE);
         },
         {"a move 5,6", "a size 80,90", "returned", "top paint", "top erase", "a paint", "a erase",
          "a1 paint", "a1 erase"}},
        {"focus", [&] { SetFocus(a1); }, {"top blur", "a1 focus"}},
        {"only changes of the enabled state are reported",
         [&] {
             EnableWindow(a, FALSE);
             // Already disabled, so this call logs nothing.
             EnableWindow(a, FALSE);
             EnableWindow(a, TRUE);
         },
         {"a enable 0", "a enable 1"}},
        {"the focus is lost, parents get WM_DESTROY first, and children get WM_NCDESTROY first",
         [&] { DestroyWindow(top); },
         {"top activate 0", "a1 blur", "top destroy", "a destroy", "a1 destroy", "a1 ncdestroy",
          "a ncdestroy", "top ncdestroy"}},
    });
}

TEST_F(MessageOrder, Mouse) {
    Build();
    // b takes the mouse from press to release, and on each move asks to be told when the pointer
    // rests or leaves. A request is used up by its message, which is why b needs a new move before
    // it can get another hover.
    handlers[b] = [&](HWND window, UINT message, WPARAM, LPARAM, LRESULT&) {
        if (message == WM_LBUTTONDOWN) SetCapture(window);
        if (message == WM_LBUTTONUP) ReleaseCapture();
        if (message == WM_MOUSEMOVE) {
            TRACKMOUSEEVENT request{sizeof request, TME_HOVER | TME_LEAVE, window, HOVER_DEFAULT};
            TrackMouseEvent(&request);
        }
        return false;
    };
    Run({
        {"the innermost window gets the move; its parents may choose the cursor",
         [&] { MoveMouse(120, 120); },
         {"a1 hittest", "a1 setcursor", "a setcursor", "top setcursor", "a1 mousemove 10,10"}},
        {"a move to the same position is ignored", [&] { MoveMouse(120, 120); }, {"a1 hittest"}},
        {"into b",
         [&] { MoveMouse(210, 110); },
         {"b hittest", "b setcursor", "top setcursor", "b mousemove 10,10"}},
        {"resting", [&] { AdvanceClock(399); }, {}},
        {"long enough", [&] { AdvanceClock(1); }, {"b hover 10,10"}},
        {"only once", [&] { AdvanceClock(1000); }, {}},
        {"press, drag outside and release with the capture",
         [&] {
             PressButton();
             // b starts at 200,100 on the screen, so 90,90 becomes -110,-10. The capture sends the
             // move and the release to b without a hit test; b learns that the pointer left only
             // after the release.
             MoveMouse(90, 90);
             ReleaseButton();
         },
         {"b hittest", "b setcursor", "top setcursor", "b down 10,10", "b mousemove -110,-10",
          "b up -110,-10", "b capturechanged", "b leave"}},
        {"back and out again",
         [&] {
             MoveMouse(210, 110);
             // This point lies below the children, so it hits top, at 10,200 relative to it.
             MoveMouse(110, 300);
         },
         {"b hittest", "b setcursor", "top setcursor", "b mousemove 10,10", "top hittest", "top setcursor",
          "b leave", "top mousemove 10,200"}},
    });
}

// The window `a` hides when the pointer is over it, and `top` shows it again. Each time, this takes long.
TEST_F(MessageOrder, WindowsThatHideFromThePointerDoNotStopOtherMessages) {
    Build();
    const auto respondBy = [&](int show) {
        // `show` is captured by value because the handler outlives the call that made it.
        return [&, show](HWND, UINT message, WPARAM, LPARAM, LRESULT&) {
            if (message != WM_MOUSEMOVE) return false;
            ShowWindow(a, show);
            // 50 ms are longer than the timer's 20 ms, so the timer is due again after each
            // response.
            AdvanceClock(50);
            return true;
        };
    };
    handlers[a] = respondBy(SW_HIDE);
    // Hiding a puts top under the pointer, and top's answer puts a back. Each change causes
    // another move, so the two could go on without end. SW_SHOWNA shows a without activating it.
    handlers[top] = respondBy(SW_SHOWNA);
    SetTimer(top, 1, 20, nullptr);
    MoveMouse(190, 190);
    TypeKey('A');
    // New moves keep coming, so the loop takes a fixed number of turns instead of waiting for an
    // empty queue.
    for (int i = 0; i < 100; ++i)
        if (MSG message; PeekMessageA(&message, nullptr, 0, 0, PM_REMOVE)) DispatchMessageA(&message);
    const Lines lines = TakeLog();
    for (const char* const expected : {"top keydown 65", "top timer 1", "top paint"})
        EXPECT_GT(std::count(lines.begin(), lines.end(), expected), 0) << expected;
    // Without repeated moves, the checks above would not prove that other messages get through.
    EXPECT_GT(std::count(lines.begin(), lines.end(), "a mousemove 90,90"), 3) << "it flickers";
}

// Each click hides the window that it hits. The clicks are queued because the program was busy.
TEST_F(MessageOrder, AWindowGetsAMoveBeforeAPress) {
    Build();
    MoveWindow(b, 0, 0, 100, 100, FALSE); // covered by a
    // Hiding on the release uncovers the next window: first b, then top.
    for (const HWND window : {a, b})
        handlers[window] = [](HWND clicked, UINT message, WPARAM, LPARAM, LRESULT&) {
            if (message == WM_LBUTTONUP) ShowWindow(clicked, SW_HIDE);
            return false;
        };
    // All three clicks are queued before the first is handled. Each must still be aimed at the
    // window that is visible when its turn comes, not at the one that was there when it was
    // queued.
    for (int i = 0; i < 3; ++i)
        Click(190, 190);
    RunUntilIdle();
    Lines lines = TakeLog();
    std::erase_if(lines, [](const std::string& line) {
        return line.find("mousemove") == line.npos && line.find("down") == line.npos;
    });
    // The three windows share the same corner at 100,100, so 190,190 is 90,90 in each. The pointer
    // never moves between clicks, yet each uncovered window is told of it before its press.
    EXPECT_EQ(lines, (Lines{"a mousemove 90,90", "a down 90,90", "b mousemove 90,90", "b down 90,90",
                            "top mousemove 90,90", "top down 90,90"}));
}

TEST_F(MessageOrder, ClicksOnADisabledChildGoToItsParent) {
    Build();
    MoveWindow(b, 0, 0, 100, 100, FALSE); // covered by a
    // Disabling a also takes a1 out of play, although a1 itself stays enabled and lies under the
    // click at 120,120.
    EnableWindow(a, FALSE);
    RunUntilIdle();
    Run({{"although it is disabled, a still covers b",
          [] { Click(120, 120); },
          {"top hittest", "top setcursor", "top mousemove 20,20", "top hittest", "top setcursor",
           "top down 20,20", "top hittest", "top setcursor", "top up 20,20"}}});
}

TEST_F(MessageOrder, DoubleClicksAndActivation) {
    Build();
    // Created last and visible, so it is the active window when the test first clicks into top.
    const HWND other = Make("other", nullptr, {600, 100, 700, 200}, WS_VISIBLE);
    RunUntilIdle();
    // Moves the pointer once and then presses repeatedly at the same place, as a double click
    // requires.
    const auto clicks = [&](int count) {
        MoveMouse(110, 110);
        for (int i = 0; i < count; ++i) {
            PressButton();
            ReleaseButton();
        }
    };
    // Both children answer the hit test with HTTRANSPARENT, so the search goes on from a1 to a to
    // top. Other messages get the normal handling.
    handlers[a1] = handlers[a] = [](HWND, UINT message, WPARAM, LPARAM, LRESULT& result) {
        result = message == WM_NCHITTEST ? HTTRANSPARENT : 0;
        return message == WM_NCHITTEST;
    };
    Run({
        {"the first press activates; a transparent window lets the mouse through",
         [&] { clicks(1); },
         {"a1 hittest",     "a hittest",  "top hittest", "top setcursor",     "top mousemove 10,10",
          "a1 hittest",     "a hittest",  "top hittest", "top mouseactivate", "other activate 0",
          "top activate 2", "other blur", "top focus",   "top setcursor",     "top down 10,10",
          "a1 hittest",     "a hittest",  "top hittest", "top setcursor",     "top up 10,10"}},
    });
    EXPECT_EQ(GetActiveWindow(), top);
    // The click also raised top, so `other` is now directly behind it.
    EXPECT_EQ(GetWindow(top, GW_HWNDNEXT), other);

    // Returns just the presses, which show how each one was classified.
    const auto presses = [&](int count) {
        TakeLog();
        clicks(count);
        RunUntilIdle();
        Lines found;
        for (const std::string& line : TakeLog())
            if (line.find("down") != std::string::npos || line.find("double") != std::string::npos)
                found.push_back(line);
        return found;
    };
    // Keeps the press of the step above from counting as the first half of a double click.
    AdvanceClock(1000);
    // The third press comes soon after the second, but a double click uses up both of its presses,
    // so a new pair begins.
    EXPECT_EQ(presses(3), (Lines{"top down 10,10", "top double 10,10", "top down 10,10"}));
    // The last press could have begun a double click; 501 ms later it is too old for that.
    AdvanceClock(501);
    EXPECT_EQ(presses(1), (Lines{"top down 10,10"}));
}

TEST_F(MessageOrder, Keys) {
    Build();
    SetFocus(a1);
    // Like the widgets in gui/, this child passes keys that it doesn't use to its parent.
    handlers[a1] = [&](HWND window, UINT message, WPARAM wParam, LPARAM lParam, LRESULT&) {
        // The parent gets the key and its character as two posted messages. The posted key must
        // not be translated again, or a would get the character twice.
        if (message == WM_KEYDOWN || message == WM_KEYUP || message == WM_CHAR)
            PostMessageA(GetParent(window), message, wParam, lParam);
        return false;
    };
    Run({
        {"a refused key types its character once",
         [&] { TypeKey('A'); },
         {"a1 keydown 65", "a1 char 97", "a keydown 65", "a char 97", "a1 keyup 65", "a keyup 65"}},
        {"shift",
         [&] {
             PressKey(VK_SHIFT);
             // Then runs its function in turn with the queued keys. Shift is still passed on to a,
             // but from the next key on the handler is gone, for the later steps too.
             Then([&] { handlers.clear(); });
             TypeKey('A');
             ReleaseKey(VK_SHIFT);
         },
         {"a1 keydown 16", "a keydown 16", "a1 keydown 65", "a1 char 65", "a1 keyup 65", "a1 keyup 16"}},
        {"a key that repeats is still held",
         [&] {
             PressKey(VK_DOWN);
             PressKey(VK_DOWN);
             // Runs after both presses and before the release. A negative state means that the key
             // is down.
             Then([&] { EXPECT_LT(GetKeyState(VK_DOWN), 0); });
             ReleaseKey(VK_DOWN);
         },
         {"a1 keydown 40", "a1 keydown 40", "a1 keyup 40"}},
        {"one character, its bytes one after the other",
         [&] { TypeText("ü"); },
         {"a1 keydown 226", "a1 char 195", "a1 char 188", "a1 keyup 226"}},
        {"with Alt",
         [&] {
             PressKey(VK_MENU);
             TypeKey('X');
             ReleaseKey(VK_MENU);
         },
         {"a1 syskeydown 18", "a1 syskeydown 88", "a1 syskeyup 88", "a1 syskeyup 18"}},
        {"the focus is restored when the user returns from another program",
         [&] {
             LeaveProgram();
             // The focus returns straight to a1, where it was before, without a stop at top.
             ReturnTo(top);
         },
         {"top activate 0", "a1 blur", "top activate 1", "a1 focus"}},
        {"a disabled window leaves its keys to the nearest enabled parent",
         [&] {
             EnableWindow(a1, FALSE);
             TypeKey('A');
             // Waits until the key has been handled; a direct call would enable a1 before the
             // queued key was delivered.
             Then([&] { EnableWindow(a1, TRUE); });
         },
         {"a1 enable 0", "a keydown 65", "a char 97", "a keyup 65", "a1 enable 1"}},
        {"a disabled top-level window gets no input, and the windows inside it can't get the focus",
         [&] {
             SetFocus(b);
             EnableWindow(top, FALSE);
             // Drops the messages of the two calls above, so the step proves that what follows is
             // silent. Not even a hit test is logged for the click.
             TakeLog();
             SetFocus(a1);
             TypeKey('A');
             Click(110, 110);
         },
         {}},
    });
}

TEST_F(MessageOrder, WheelGoesToTheWindowUnderThePointer) {
    Build();
    const HWND other = Make("other", nullptr, {600, 100, 700, 200}, WS_VISIBLE);
    SetFocus(other);
    RunUntilIdle();
    // Turns the wheel by one notch, which is -120, after a pause of 2000 ms. The pause ends an
    // earlier series of turns, so the target is chosen anew. Messages of the move itself are
    // dropped.
    const auto turnAt = [this](int x, int y) {
        MoveMouse(x, y);
        RunUntilIdle();
        AdvanceClock(2000);
        TakeLog();
        TurnWheel(-1);
    };
    handlers[b] = [&](HWND, UINT message, WPARAM, LPARAM, LRESULT&) {
        // With a height of 5, b no longer reaches the pointer, which is 20 below its upper edge.
        // Returning true keeps the message from going on to the parent.
        if (message == WM_MOUSEWHEEL) MoveWindow(b, 100, 0, 100, 5, FALSE);
        return message == WM_MOUSEWHEEL;
    };
    Run({
        {"a window that doesn't use the wheel passes the message to its parent",
         [&] { turnAt(120, 120); },
         {"a1 hittest", "a1 wheel -120", "a wheel -120", "top wheel -120"}},
        {"a window that moves away while the wheel turns still gets the messages",
         [&] {
             turnAt(220, 120);
             RunUntilIdle();
             // No time has passed since the previous turn, so b keeps the wheel although the hit
             // test now finds top.
             TurnWheel(1);
         },
         {"b hittest", "b wheel -120", "b size 100,5", "top hittest", "b wheel 120"}},
        {"after a pause, the window under the pointer gets them",
         [&] {
             AdvanceClock(2000);
             TurnWheel(1);
         },
         {"top hittest", "top wheel 120"}},
        {"a hidden window gets none",
         [&] {
             turnAt(120, 120);
             RunUntilIdle();
             // Hides a1 along with a. There is no pause after a1's turn, yet a hidden window must
             // not keep the wheel.
             ShowWindow(a, SW_HIDE);
             RunUntilIdle();
             TakeLog();
             TurnWheel(1);
         },
         {"top hittest", "top wheel 120"}},
        {"during a drag, the window with the mouse capture gets the wheel",
         [&] {
             SetCapture(b);
             // The pointer is over `other`, but b has the capture. b already has its small size,
             // so its handler causes no further size message.
             turnAt(610, 110);
         },
         {"b wheel -120"}},
        {"the disabled owner of a dialog gets no wheel messages",
         [&] {
             ReleaseCapture();
             EnableWindow(top, FALSE);
             // The point lies inside top, which is disabled, and no other window takes its place.
             turnAt(300, 300);
         },
         {}},
    });
    // None of the turns depended on the focus or moved it.
    EXPECT_EQ(GetFocus(), other);
}

// The close box leads through WM_SYSCOMMAND and WM_CLOSE to the destruction of the whole tree. The
// window loses activation and focus before the first WM_DESTROY.
TEST_F(MessageOrder, CloseBox) {
    Build();
    Run({{"close",
          [&] { CloseBox(top); },
          {"top syscommand", "top close", "top activate 0", "top blur", "top destroy", "a destroy",
           "a1 destroy", "b destroy", "a1 ncdestroy", "a ncdestroy", "b ncdestroy", "top ncdestroy"}}});
    EXPECT_FALSE(IsWindow(top));
}

TEST_F(MessageOrder, Timers) {
    Build();
    SetTimer(top, 7, 100, nullptr);
    // The first two steps show this: nothing comes after 9 ms, and timer 8 comes at 10 ms.
    SetTimer(top, 8, 1, nullptr); // periods below 10 ms are raised to 10 ms
    Run({
        {"not yet", [&] { AdvanceClock(9); }, {}},
        {"due", [&] { AdvanceClock(1); }, {"top timer 8"}},
        {"ticks do not pile up", [&] { AdvanceClock(500); }, {"top timer 8", "top timer 7"}},
        {"replaced and killed",
         [&] {
             // Setting an existing id replaces the timer and starts its period anew, so 999 ms
             // later it is still not due.
             SetTimer(top, 7, 1000, nullptr);
             KillTimer(top, 8);
             AdvanceClock(999);
         },
         {}},
        {"after all other messages",
         [&] {
             // Makes timer 7 due first, yet it is delivered last: the posted message comes before
             // painting, and painting before timers.
             AdvanceClock(1);
             InvalidateRect(top, nullptr, FALSE);
             PostMessageA(top, WM_CLOSE, 0, 0);
             // Holds back WM_CLOSE, whose normal handling would destroy the windows before they
             // paint.
             handlers[top] = [](HWND, UINT message, WPARAM, LPARAM, LRESULT&) { return message == WM_CLOSE; };
         },
         {"top close", "top paint", "b paint", "a paint", "a1 paint", "top timer 7"}},
    });
}
