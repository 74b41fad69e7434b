// Windows on the headless display that log the messages they receive.
#pragma once

#include "platform/display/Headless.h"
#include "platform/window/Input.h"
#include "platform/window/Painting.h"
#include "platform/window/Window.h"

#include <gtest/gtest.h>

#include <functional>
#include <map>
#include <string>
#include <vector>

// Test fixture that turns window messages into lines of text, which a test can compare with what
// it expects. Messages reach the static Procedure, which finds the fixture through `current`, logs
// the message, runs the window's handler if there is one, and then usually the default procedure.
// `names` links each handle to the name given to Make, from creation until WM_NCDESTROY. The
// constructor must set `current` before windows exist, and the destructor clears it after they are
// gone.
class Scene : public ::testing::Test {
protected:
    Scene() {
        platform::headless::Start(800, 600);
        current = this;
        WNDCLASSA windowClass{};
        windowClass.style = CS_DBLCLKS;
        windowClass.lpfnWndProc = Procedure;
        windowClass.lpszClassName = "Scene window";
        RegisterClassA(&windowClass);
    }
    ~Scene() override {
        // Handlers may refer to local variables of the test body, which has ended by now, so they
        // must not run during the cleanup.
        quiet = true;
        // Iterates over a copy, because WM_NCDESTROY erases entries from `names` during the loop.
        for (const auto& [handle, name] : std::map<HWND, std::string>(names))
            DestroyWindow(handle);
        // Fails while windows of the class still exist, so this comes after the loop.
        EXPECT_TRUE(UnregisterClassA("Scene window", nullptr));
        current = nullptr;
    }

    // Creates a top-level window if `parent` is null.
    HWND Make(const std::string& name, HWND parent, RECT place, DWORD style = 0) {
        // A popup with a parent is owned by it instead of being its child.
        const DWORD kind = parent && !(style & WS_POPUP) ? WS_CHILD : WS_POPUP;
        // The last argument arrives in WM_NCCREATE, before this call returns, so `name` may be a
        // temporary.
        return CreateWindowExA(0, "Scene window", "", style | kind, place.left, place.top,
                               place.right - place.left, place.bottom - place.top, parent, nullptr, nullptr,
                               const_cast<std::string*>(&name));
    }

    // Called before the default window procedure. If it returns true, the default procedure isn't called.
    using Handler = std::function<bool(HWND, UINT, WPARAM, LPARAM, LRESULT&)>;

    void Write(const std::string& line) { log.push_back(line); }
    // Empties the log too, so the next call returns just the lines written since this one.
    std::vector<std::string> TakeLog() { return std::exchange(log, {}); }

    std::map<HWND, std::string> names;
    std::map<HWND, Handler> handlers;
    std::vector<std::string> log;
    bool quiet = false;

private:
    static LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
        Scene& scene = *current;
        if (message == WM_NCCREATE)
            scene.names[window] = *static_cast<const std::string*>(
                reinterpret_cast<const CREATESTRUCTA*>(lParam)->lpCreateParams);
        // Precedes the handler, so messages that the handler sends are logged after the one that
        // caused them.
        if (!scene.quiet) scene.Describe(window, message, wParam, lParam);
        if (message == WM_KILLFOCUS) {
            EXPECT_NE(GetFocus(), window) << "it has lost the focus";
        }
        LRESULT result = 0;
        const auto found = scene.handlers.find(window);
        // A copy, so that a handler may replace or remove its own entry while it runs.
        const Handler handler = found == scene.handlers.end() || scene.quiet ? nullptr : found->second;
        const bool done = handler && handler(window, message, wParam, lParam, result);
        // Comes after Describe and the handler, which may still need the name.
        if (message == WM_NCDESTROY) scene.names.erase(window);
        return done ? result : DefWindowProcA(window, message, wParam, lParam);
    }

    void Describe(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
        static const std::map<UINT, const char*> known{
            {WM_NCCREATE, "nccreate"},
            {WM_CREATE, "create"},
            {WM_DESTROY, "destroy"},
            {WM_NCDESTROY, "ncdestroy"},
            {WM_MOVE, "move"},
            {WM_SIZE, "size"},
            {WM_ACTIVATE, "activate"},
            {WM_SETFOCUS, "focus"},
            {WM_KILLFOCUS, "blur"},
            {WM_ENABLE, "enable"},
            {WM_CLOSE, "close"},
            {WM_SYSCOMMAND, "syscommand"},
            {WM_NCHITTEST, "hittest"},
            {WM_SETCURSOR, "setcursor"},
            {WM_MOUSEACTIVATE, "mouseactivate"},
            {WM_MOUSEMOVE, "mousemove"},
            {WM_LBUTTONDOWN, "down"},
            {WM_LBUTTONUP, "up"},
            {WM_LBUTTONDBLCLK, "double"},
            {WM_MOUSEWHEEL, "wheel"},
            {WM_MOUSELEAVE, "leave"},
            {WM_MOUSEHOVER, "hover"},
            {WM_CAPTURECHANGED, "capturechanged"},
            {WM_KEYDOWN, "keydown"},
            {WM_KEYUP, "keyup"},
            {WM_CHAR, "char"},
            {WM_SYSKEYDOWN, "syskeydown"},
            {WM_SYSKEYUP, "syskeyup"},
            {WM_VSCROLL, "vscroll"},
            {WM_TIMER, "timer"},
            {WM_PAINT, "paint"},
            {WM_ERASEBKGND, "erase"},
        };
        const auto found = known.find(message);
        if (found == known.end()) return;
        std::string line = names[window] + " " + found->second;
        switch (message) {
        case WM_MOVE:
        case WM_SIZE:
        case WM_MOUSEMOVE:
        case WM_LBUTTONDOWN:
        case WM_LBUTTONUP:
        case WM_LBUTTONDBLCLK:
        case WM_MOUSEHOVER:
            // Both halves are signed: 0xFFFB000A becomes "10,-5".
            line += " " + std::to_string(GET_X_LPARAM(lParam)) + "," + std::to_string(GET_Y_LPARAM(lParam));
            break;
        case WM_ACTIVATE:
        case WM_ENABLE:
        case WM_KEYDOWN:
        case WM_KEYUP:
        case WM_CHAR:
        case WM_SYSKEYDOWN:
        case WM_SYSKEYUP:
        case WM_TIMER:
        case WM_VSCROLL:
            // For keys this is the virtual key code, so the A key gives "keydown 65".
            line += " " + std::to_string(wParam);
            break;
        case WM_MOUSEWHEEL:
            // Without the cast, a turn by -120 would be logged as 65416.
            line += " " + std::to_string(static_cast<int16_t>(HIWORD(wParam)));
            break;
        }
        Write(line);
    }

    static inline Scene* current = nullptr;
};
