// A display without a screen, for tests and screenshots. Tests simulate the user's input and set the clock.
//
// A program that doesn't call Start uses this display if PLATFORM_DISPLAY=headless is set or if there is no
// connection to an X server. The clock then runs in real time until AdvanceClock is called.
//
// Simulated input is queued until a thread fetches its window messages. So the input for a menu, for example,
// must be queued before the call that shows the menu and waits for the user's choice.
#pragma once

#include "platform/window/Messages.h"

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace platform::headless {

// Switches to a new headless display, whose clock is stopped at 0. From then on, text looks the same on every
// machine. May only be called while the process has no windows.
PLATFORM_API void Start(int width = 1024, int height = 768);
PLATFORM_API bool IsActive();
// Divides the screen into several monitors. The first one is the main monitor and must be at (0, 0).
PLATFORM_API void SetMonitors(std::vector<RECT> places);

// Timers, double clicks and hovering depend on this clock. If a thread waits for messages and none is queued,
// the clock jumps to its next timer. So a test doesn't hang in a dialog's message loop.
PLATFORM_API void AdvanceClock(uint64_t milliseconds);

enum class Button { Left, Right, Middle };

PLATFORM_API void MoveMouse(int screenX, int screenY);
PLATFORM_API void PressButton(Button button = Button::Left);
PLATFORM_API void ReleaseButton(Button button = Button::Left);
PLATFORM_API void Click(int screenX, int screenY, Button button = Button::Left);
PLATFORM_API void TurnWheel(int notches); // up is positive

// `text` is what the key types, in UTF-8. Without it, the key types what it would on a US keyboard.
PLATFORM_API void PressKey(int virtualKey, const std::string& text);
PLATFORM_API void PressKey(int virtualKey);
PLATFORM_API void ReleaseKey(int virtualKey);
PLATFORM_API void TypeKey(int virtualKey);
PLATFORM_API void TypeText(const std::string& text);

// Simulates a click on the close button in the frame of a top-level window.
PLATFORM_API void CloseBox(HWND window);
// Simulates that the user has moved or resized a top-level window.
PLATFORM_API void PlaceByUser(HWND window, int x, int y, int width, int height);
// Simulates that the user has switched to another program, and back to one of these windows.
PLATFORM_API void LeaveProgram();
PLATFORM_API void ReturnTo(HWND window);

// Queues a function like input. It runs after all input that was queued before, on the thread that fetches
// window messages. For example, it can take a screenshot while a menu is open.
PLATFORM_API void Then(std::function<void()> action);

// Simulates that the window system hangs: while `meanwhile` runs, other threads that use windows must wait.
PLATFORM_API void Hang(const std::function<void()>& meanwhile);

// Handles messages, input and due timers of this thread until there are none left.
PLATFORM_API void RunUntilIdle();

struct Picture {
    int width = 0;
    int height = 0;
    std::vector<uint32_t> pixels; // 0x00RRGGBB, the top row first

    uint32_t At(int x, int y) const { return pixels.at(static_cast<size_t>(y) * width + x); }
};
PLATFORM_API Picture Screenshot();            // of the whole screen
PLATFORM_API Picture Screenshot(HWND window); // of a top-level or child window; works also on an X display
PLATFORM_API bool SavePng(const Picture& picture, const std::string& path);

} // namespace platform::headless
