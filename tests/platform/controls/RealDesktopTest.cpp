// Tests the demo window on a real X server, and copying and pasting between programs.
#include "platform/Clipboard.h"
#include "platform/controls/Controls.h"
#include "platform/display/Headless.h"
#include "platform/drawing/WindowSurface.h"
#include "platform/window/Input.h"
#include "tests/platform/XServer.h"
#include "tests/platform/demo/DemoWindow.h"

#include <X11/Xlib.h> // its macros must not reach the test library

#include <algorithm>
#include <chrono>
#include <cstring>
#include <thread>
#include <utility>
#include <vector>

namespace {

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

void ClickEdit(HWND window) {
    HWND edit = demo::FindControl(window, demo::edit);
    ASSERT_TRUE(RunUntil([&] { return GetActiveWindow() == window; }));
    POINT at{20, 10};
    ClientToScreen(edit, &at);
    Do("xdotool mousemove " + std::to_string(at.x) + " " + std::to_string(at.y) + " click 1");
    ASSERT_TRUE(RunUntil([&] { return GetFocus() == edit; }));
}

void EditWithoutTheKeyboardExtension() {
    setenv("XKB_DISABLE", "1", 1);
    HWND window = demo::CreateDemoWindow();
    unsetenv("XKB_DISABLE"); // xdotool needs the extension
    ASSERT_TRUE(window);
    ClickEdit(window);
    Do("xdotool key ctrl+a key ctrl+c key Right key ctrl+v key Left key BackSpace");
    const HWND edit = demo::FindControl(window, demo::edit);
    EXPECT_TRUE(RunUntil([&] { return Text(edit) == "Grüße 日本Grüße 本"; })) << Text(edit);
    DestroyWindow(window);
}

void CopyAndPasteBetweenPrograms() {
    HWND window = demo::CreateDemoWindow();
    ASSERT_TRUE(window);
    ASSERT_FALSE(platform::headless::IsActive());
    ClickEdit(window);
    HWND edit = demo::FindControl(window, demo::edit);
    POINT at{};
    Do("xdotool key ctrl+a key ctrl+c key ctrl+1 key ctrl+comma"); // the last two type nothing
    EXPECT_TRUE(RunUntil([&] { return IsClipboardFormatAvailable(CF_TEXT) != 0; }));
    EXPECT_EQ(Output("xclip -o -selection clipboard"), "Grüße 日本");

    Do("printf 'Zurück 日' | xclip -i -selection clipboard >/dev/null 2>&1");
    // xclip may exit before the server has registered it as the clipboard's owner.
    EXPECT_TRUE(RunUntil([] { return Output("xclip -o -selection clipboard") == "Zurück 日"; }));
    Do("xdotool key ctrl+v");
    EXPECT_TRUE(RunUntil([&] { return Text(edit) == "Zurück 日"; })) << Text(edit);

    // The user selects an item from a drop-down list, which opens in a native window of its own.
    HWND list = demo::FindControl(window, demo::combo);
    at = {20, 10};
    ClientToScreen(list, &at);
    Do("xdotool mousemove " + std::to_string(at.x) + " " + std::to_string(at.y) + " click 1");
    EXPECT_TRUE(RunUntil([] { return GetCapture() != nullptr; }));
    Do("xdotool mousemove_relative 0 30 click 1");
    EXPECT_TRUE(RunUntil([] { return GetCapture() == nullptr; }));
    EXPECT_EQ(SendMessageA(list, CB_GETCURSEL, 0, 0), 0);

    // The mouse rests on a button, which shows its tooltip. The window keeps the keyboard.
    at = {20, 10};
    ClientToScreen(demo::FindControl(window, demo::button), &at);
    Do("xdotool mousemove " + std::to_string(at.x) + " " + std::to_string(at.y));
    EXPECT_TRUE(RunUntil([&] {
        HWND top = GetWindow(window, GW_HWNDFIRST);
        while (top && !(GetWindow(top, GW_OWNER) == window && IsWindowVisible(top)))
            top = GetWindow(top, GW_HWNDNEXT);
        return top != nullptr;
    }));
    EXPECT_EQ(GetActiveWindow(), window);

    // The clipboard contains two formats at the same time, one of them with much data.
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

    // The other program offers just as much data.
    Do("head -c 3000000 /dev/zero | tr '\\0' 'x' | xclip -i -selection clipboard -t other/format >/dev/null "
       "2>&1");
    EXPECT_TRUE(
        RunUntil([] { return IsClipboardFormatAvailable(RegisterClipboardFormatA("other/format")) != 0; }));
    EXPECT_TRUE(Get("other/format") == std::string(3'000'000, 'x'));
    EXPECT_FALSE(IsClipboardFormatAvailable(RegisterClipboardFormatA("application/x-preset")));

    // If the clipboard's owner never answers, pasting fails after a few seconds.
    Display* display = XOpenDisplay(nullptr);
    const ::Window mute = XCreateSimpleWindow(display, DefaultRootWindow(display), 0, 0, 1, 1, 0, 0, 0);
    XSetSelectionOwner(display, XInternAtom(display, "CLIPBOARD", 0), mute, CurrentTime);
    XSync(display, 0);
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(Get(nullptr), "");
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(4));

    // If it answers later, that isn't taken for the answer of the next owner.
    XEvent request, answer{};
    XNextEvent(display, &request);
    ASSERT_EQ(request.type, SelectionRequest);
    answer.xselection.type = SelectionNotify;
    answer.xselection.requestor = request.xselectionrequest.requestor;
    answer.xselection.selection = request.xselectionrequest.selection;
    answer.xselection.target = request.xselectionrequest.target;
    answer.xselection.property = None; // there is no content
    XSendEvent(display, answer.xselection.requestor, 0, NoEventMask, &answer);
    XSync(display, 0);
    Do("printf next | xclip -i -selection clipboard >/dev/null 2>&1");
    EXPECT_TRUE(RunUntil([] { return Output("xclip -o -selection clipboard") == "next"; }));
    EXPECT_TRUE(IsClipboardFormatAvailable(CF_TEXT));
    XCloseDisplay(display);
    DestroyWindow(window);
}

void ReadOnTwoThreads() {
    HWND window = demo::CreateDemoWindow(); // connects the clipboard with other programs
    ASSERT_TRUE(window);
    Do("printf theirs | xclip -i -selection clipboard >/dev/null 2>&1");
    ASSERT_TRUE(RunUntil([] { return IsClipboardFormatAvailable(CF_TEXT) != 0; }));

    constexpr int attempts = 200; // enough for many reads to overlap
    int seen = 0, pasted = 0;
    std::thread other([&] {
        while (seen < attempts && IsClipboardFormatAvailable(CF_TEXT))
            ++seen;
    });
    while (pasted < attempts && Get(nullptr) == std::string("theirs\0", 7))
        ++pasted;
    other.join();
    EXPECT_EQ(seen, attempts);
    EXPECT_EQ(pasted, attempts);
    DestroyWindow(window);
}

// For example, a tunnel to the server may only forward the connections that are already open.
void CopyWhenTheServerAcceptsNoNewConnections() {
    HWND window = demo::CreateDemoWindow(); // connects the clipboard with other programs
    ASSERT_TRUE(window);
    std::this_thread::sleep_for(std::chrono::milliseconds(500)); // until all connections are open
    const std::string server = getenv("DISPLAY");
    setenv("DISPLAY", ":none", 1);
    ASSERT_TRUE(OpenClipboard(window));
    EmptyClipboard();
    Put(nullptr, std::string("ours\0", 5));
    CloseClipboard();
    setenv("DISPLAY", server.c_str(), 1);
    EXPECT_EQ(Output("xclip -o -selection clipboard"), "ours");
    DestroyWindow(window);
}

// Returns the pixels that the X server shows for a window, as 0x00RRGGBB.
std::vector<uint32_t> PictureOnServer(HWND window) {
    RECT place{};
    GetWindowRect(window, &place);
    Display* display = XOpenDisplay(nullptr);
    const int width = place.right - place.left, height = place.bottom - place.top;
    XImage* image =
        XGetImage(display, DefaultRootWindow(display), place.left, place.top, static_cast<unsigned>(width),
                  static_cast<unsigned>(height), AllPlanes, ZPixmap);
    std::vector<uint32_t> pixels;
    const auto channel = [](unsigned long pixel, unsigned long mask) {
        return static_cast<uint32_t>((pixel & mask) * 255.0 / static_cast<double>(mask) + 0.5);
    };
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const unsigned long pixel = image->f.get_pixel(image, x, y);
            pixels.push_back(channel(pixel, image->red_mask) << 16 | channel(pixel, image->green_mask) << 8 |
                             channel(pixel, image->blue_mask));
        }
    image->f.destroy_image(image);
    XCloseDisplay(display);
    return pixels;
}

int Difference(uint32_t a, uint32_t b) {
    int most = 0;
    for (int shift = 0; shift < 24; shift += 8)
        most = std::max(most,
                        std::abs(static_cast<int>(a >> shift & 0xFF) - static_cast<int>(b >> shift & 0xFF)));
    return most;
}

template <int tolerance>
void CompareWithHeadless() {
    IgnoreFontSettings();
    HWND window = demo::CreateDemoWindow();
    ASSERT_TRUE(window);
    ASSERT_FALSE(platform::headless::IsActive());
    Do("xdotool mousemove 639 479"); // outside the window, so that no control is highlighted
    ASSERT_TRUE(RunUntil([&] { return GetActiveWindow() == window; }));
    // The server may still be drawing. It has finished when two pictures in a row are the same.
    std::vector<uint32_t> onServer;
    const auto settled = [&] {
        const std::vector<uint32_t> before = std::exchange(onServer, PictureOnServer(window));
        return before == onServer && onServer.front() != 0;
    };
    EXPECT_TRUE(RunUntil(settled));
    DestroyWindow(window);
    platform::headless::RunUntilIdle();

    platform::headless::Start(640, 480);
    window = demo::CreateDemoWindow();
    platform::headless::RunUntilIdle();
    const platform::headless::Picture headless = platform::headless::Screenshot(window);
    ASSERT_EQ(headless.pixels.size(), onServer.size());
    int most = 0;
    for (size_t i = 0; i < onServer.size(); ++i)
        most = std::max(most, Difference(onServer[i], headless.pixels[i]));
    EXPECT_LE(most, tolerance);
    DestroyWindow(window);
}

} // namespace

TEST(RealDesktop, ShowsTheSamePixelsAsTheHeadlessDisplay) {
    RunOnXServer(CompareWithHeadless<1>);
    RunOnXServer(CompareWithHeadless<1>, "640x480x30");
    RunOnXServer(CompareWithHeadless<5>, "640x480x16"); // less exact: only five bits for red and blue
}

TEST(RealDesktop, UnderstandsKeysWithoutTheKeyboardExtension) {
    RunOnXServer(EditWithoutTheKeyboardExtension);
}

TEST(RealDesktop, CopiesAndPastesBetweenPrograms) {
    if (!IsInstalled("xclip")) GTEST_SKIP() << "xclip is not installed";
    RunOnXServer(CopyAndPasteBetweenPrograms);
}

TEST(RealDesktop, CopiesEvenIfTheServerAcceptsNoNewConnections) {
    if (!IsInstalled("xclip")) GTEST_SKIP() << "xclip is not installed";
    RunOnXServer(CopyWhenTheServerAcceptsNoNewConnections);
}

TEST(RealDesktopThreads, ReadTheClipboardAtTheSameTime) {
    if (!IsInstalled("xclip")) GTEST_SKIP() << "xclip is not installed";
    RunOnXServer(ReadOnTwoThreads);
}
