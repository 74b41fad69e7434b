// The display without a screen, as tests and screenshots use it: a memory picture,
// injected input and a clock that stands still until it is moved.
//
// A program gets this display when PLATFORM_DISPLAY=headless is set or no X server
// can be reached; its clock then runs by itself until AdvanceClock.
// Input is queued like that of a person: it becomes messages when the thread takes
// messages out, and finds the windows that are there by then. So the input for a
// modal loop is injected before the call that runs it.
#pragma once

#include "platform/window/Messages.h"

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace platform::headless {

// Chooses the headless display with a standing clock at 0 and an empty screen.
// Fonts are the same on every machine from then on.
// Must come before the first window of the process, or while none is alive.
PLATFORM_API void Start(int width = 1024, int height = 768);
PLATFORM_API bool IsActive();
// Several monitors on that screen, the main one at (0, 0) first.
PLATFORM_API void SetMonitors(std::vector<RECT> places);

// Milliseconds. Timers, double clicks and hovering follow this clock.
// When a thread waits for messages and nothing else is queued, the clock jumps to
// the next timer: modal loops never hang for want of time.
PLATFORM_API void AdvanceClock(uint64_t milliseconds);

enum class Button { Left, Right, Middle };

PLATFORM_API void MoveMouse(int screenX, int screenY);
PLATFORM_API void PressButton(Button button = Button::Left);
PLATFORM_API void ReleaseButton(Button button = Button::Left);
// Moves there, presses and releases.
PLATFORM_API void Click(int screenX, int screenY, Button button = Button::Left);
PLATFORM_API void TurnWheel(int notches); // up is positive

// `text` is what the key types, UTF-8; left out, it is what a US keyboard gives
// with the keys that are down.
PLATFORM_API void PressKey(int virtualKey, const std::string& text);
PLATFORM_API void PressKey(int virtualKey);
PLATFORM_API void ReleaseKey(int virtualKey);
PLATFORM_API void TypeKey(int virtualKey); // down and up
PLATFORM_API void TypeText(const std::string& text);

// The person presses the close box of a top-level window.
PLATFORM_API void CloseBox(HWND window);
// The person drags a top-level window or its edges to a new place.
PLATFORM_API void PlaceByUser(HWND window, int x, int y, int width, int height);
// Another program gets the keyboard; later the person turns to one of these windows again.
PLATFORM_API void LeaveProgram();
PLATFORM_API void ReturnTo(HWND window);

// Runs between the events before and after it, on the thread that takes messages
// out: to look at the screen while a menu is open, for instance.
PLATFORM_API void Then(std::function<void()> action);

// As long as this runs, the window system hangs: other threads that have to do with windows wait.
PLATFORM_API void Hang(const std::function<void()>& meanwhile);

// Handles all messages of this thread, input and due timers until nothing is left.
PLATFORM_API void RunUntilIdle();

struct Picture {
    int width = 0;
    int height = 0;
    std::vector<uint32_t> pixels; // 0x00RRGGBB, rows from the top

    uint32_t At(int x, int y) const { return pixels.at(static_cast<size_t>(y) * width + x); }
};
PLATFORM_API Picture Screenshot();            // of the screen
PLATFORM_API Picture Screenshot(HWND window); // of one top-level window or child, also on an X display
PLATFORM_API bool SavePng(const Picture& picture, const std::string& path);

} // namespace platform::headless
