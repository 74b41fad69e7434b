// The demonstration window under a real X server, and the clipboard between programs.
#include "platform/Clipboard.h"
#include "platform/controls/Controls.h"
#include "platform/display/Headless.h"
#include "platform/window/Input.h"
#include "tests/platform/XServer.h"
#include "tests/platform/demo/DemoWindow.h"

#include <X11/Xlib.h> // its macros must not reach the test library

#include <chrono>
#include <cstring>

namespace {

template <class Condition>
bool RunUntil(Condition condition) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    while (!condition() && std::chrono::steady_clock::now() < end) {
        platform::headless::RunUntilIdle();
        usleep(1000);
    }
    return condition();
}

std::string Output(const std::string& command) {
    std::string output;
    FILE* pipe = popen(command.c_str(), "r");
    char part[4096];
    for (size_t length; (length = fread(part, 1, sizeof part, pipe)) > 0;)
        output.append(part, length);
    pclose(pipe);
    return output;
}

void Do(const std::string& command) { EXPECT_EQ(system(command.c_str()), 0) << command; }

std::string Text(HWND window) {
    char text[256];
    GetWindowTextA(window, text, sizeof text);
    return text;
}

void Put(const char* format, const std::string& bytes) {
    HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, bytes.size());
    std::memcpy(GlobalLock(block), bytes.data(), bytes.size());
    EXPECT_TRUE(SetClipboardData(format ? RegisterClipboardFormatA(format) : CF_TEXT, block));
}

std::string Get(const char* format) {
    std::string bytes;
    EXPECT_TRUE(OpenClipboard(nullptr));
    if (HGLOBAL block = GetClipboardData(format ? RegisterClipboardFormatA(format) : CF_TEXT))
        bytes.assign(static_cast<const char*>(GlobalLock(block)), GlobalSize(block));
    CloseClipboard();
    return bytes;
}

void CopyAndPasteBetweenPrograms() {
    HWND window = demo::CreateDemoWindow();
    ASSERT_TRUE(window);
    ASSERT_FALSE(platform::headless::IsActive());
    HWND edit = GetDlgItem(window, demo::edit);
    ASSERT_TRUE(RunUntil([&] { return GetActiveWindow() == window; }));
    POINT at{20, 10};
    ClientToScreen(edit, &at);
    Do("xdotool mousemove " + std::to_string(at.x) + " " + std::to_string(at.y) + " click 1");
    ASSERT_TRUE(RunUntil([&] { return GetFocus() == edit; }));
    Do("xdotool key ctrl+a key ctrl+c");
    EXPECT_TRUE(RunUntil([&] { return IsClipboardFormatAvailable(CF_TEXT) != 0; }));
    EXPECT_EQ(Output("xclip -o -selection clipboard"), "Grüße 日本");

    Do("printf 'Zurück 日' | xclip -i -selection clipboard >/dev/null 2>&1");
    // xclip may leave before the server knows of its claim.
    EXPECT_TRUE(RunUntil([] { return Output("xclip -o -selection clipboard") == "Zurück 日"; }));
    Do("xdotool key ctrl+v");
    EXPECT_TRUE(RunUntil([&] { return Text(edit) == "Zurück 日"; })) << Text(edit);

    // A choice from a list, with real clicks on two native windows.
    HWND list = GetDlgItem(window, demo::combo);
    at = {20, 10};
    ClientToScreen(list, &at);
    Do("xdotool mousemove " + std::to_string(at.x) + " " + std::to_string(at.y) + " click 1");
    EXPECT_TRUE(RunUntil([] { return GetCapture() != nullptr; }));
    Do("xdotool mousemove_relative 0 30 click 1");
    EXPECT_TRUE(RunUntil([] { return GetCapture() == nullptr; }));
    EXPECT_EQ(SendMessageA(list, CB_GETCURSEL, 0, 0), 0);

    // Several formats at once, one of them large.
    std::string large(3'000'000, '\0');
    for (size_t i = 0; i < large.size(); ++i)
        large[i] = static_cast<char>(i * 7 + i / 251);
    ASSERT_TRUE(OpenClipboard(window));
    EmptyClipboard();
    Put(nullptr, std::string("two\r\nlines\0", 11));
    Put("application/x-preset", large);
    CloseClipboard();
    const std::string targets = Output("xclip -o -selection clipboard -t TARGETS");
    EXPECT_NE(targets.find("application/x-preset\n"), std::string::npos) << targets;
    EXPECT_EQ(Output("xclip -o -selection clipboard"), "two\nlines");
    EXPECT_TRUE(Output("xclip -o -selection clipboard -t application/x-preset") == large);

    // The same amount from the other program.
    Do("head -c 3000000 /dev/zero | tr '\\0' 'x' | xclip -i -selection clipboard -t other/format >/dev/null "
       "2>&1");
    EXPECT_TRUE(
        RunUntil([] { return IsClipboardFormatAvailable(RegisterClipboardFormatA("other/format")) != 0; }));
    EXPECT_TRUE(Get("other/format") == std::string(3'000'000, 'x'));
    EXPECT_FALSE(IsClipboardFormatAvailable(RegisterClipboardFormatA("application/x-preset")));

    // An owner that never answers.
    Display* display = XOpenDisplay(nullptr);
    const ::Window mute = XCreateSimpleWindow(display, DefaultRootWindow(display), 0, 0, 1, 1, 0, 0, 0);
    XSetSelectionOwner(display, XInternAtom(display, "CLIPBOARD", 0), mute, CurrentTime);
    XSync(display, 0);
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(Get(nullptr), "");
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(4));
    XCloseDisplay(display);
    DestroyWindow(window);
}

} // namespace

TEST(RealDesktop, CopiesAndPastesBetweenPrograms) {
    if (!IsInstalled("xclip")) GTEST_SKIP() << "xclip is not installed";
    RunOnXServer(CopyAndPasteBetweenPrograms);
}
