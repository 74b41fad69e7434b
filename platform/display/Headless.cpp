#include "platform/display/Headless.h"
#include "platform/ReplacementFile.h"
#include "platform/drawing/Raster.h"
#include "platform/window/Input.h"
#include "platform/window/Queue.h"
#include "platform/window/System.h"
#include "platform/window/Window.h"

#include <algorithm>
#include <deque>
#include <map>
#include <png.h>
#include <stdexcept>

namespace platform {
namespace {

constexpr uint32_t desktopColor = 0x3A6EA5;

// The index of a pixel in a picture of this width, whose rows are stored one after the other.
size_t GetIndex(LONG x, LONG y, LONG width) {
    return static_cast<size_t>(y) * static_cast<size_t>(width) + static_cast<size_t>(x);
}

std::string GetUsKeyboardText(int key, bool shift, bool control) {
    if (control) // Ctrl+A types the control character 0x01, Ctrl+B 0x02 and so on
        return key >= 'A' && key <= 'Z' ? std::string(1, static_cast<char>(key - 'A' + 1)) : std::string();
    constexpr int toLower = 'a' - 'A';
    if (key >= 'A' && key <= 'Z') return std::string(1, static_cast<char>(shift ? key : key + toLower));
    if (key >= '0' && key <= '9')
        return std::string(1, shift ? ")!@#$%^&*("[key - '0'] : static_cast<char>(key));
    if (key >= VK_NUMPAD0 && key <= VK_NUMPAD9)
        return std::string(1, static_cast<char>(key - VK_NUMPAD0 + '0'));
    static const std::map<int, const char*> others{
        // without Shift, with Shift
        {VK_SPACE, "  "},        {VK_RETURN, "\r\r"},  {VK_TAB, "\t\t"},      {VK_BACK, "\b\b"},
        {VK_ESCAPE, "\x1b\x1b"}, {VK_OEM_COMMA, ",<"}, {VK_OEM_PERIOD, ".>"}, {VK_OEM_MINUS, "-_"},
        {VK_OEM_PLUS, "=+"},     {VK_OEM_1, ";:"},     {VK_OEM_2, "/?"},      {VK_OEM_7, "'\""},
    };
    const auto found = others.find(key);
    return found == others.end() ? std::string() : std::string(1, found->second[shift ? 1 : 0]);
}

class HeadlessDisplay final : public Display {
public:
    std::vector<Monitor> GetMonitors() override {
        if (monitors.empty()) return {{{0, 0, width, height}, {0, 0, width, height}}};
        std::vector<Monitor> all;
        for (const RECT& place : monitors)
            all.push_back({place, place});
        return all;
    }
    uint64_t Now() override { return stoppedTime ? *stoppedTime : Display::Now(); }
    bool TrySkipTo(uint64_t time) override {
        if (stoppedTime) stoppedTime = std::max(*stoppedTime, time);
        return stoppedTime.has_value();
    }

    void Show(HWND window, const NativeWindow& look) override {
        Shown& shown = Find(window);
        if (Width(shown.look.place) != Width(look.place) || Height(shown.look.place) != Height(look.place))
            shown.pixels.assign(
                static_cast<size_t>(Width(look.place)) * static_cast<size_t>(Height(look.place)), 0);
        shown.look = look;
    }
    void Hide(HWND window) override {
        std::erase_if(windows_, [&](const Shown& shown) { return shown.window == window; });
    }
    void Raise(HWND window) override {
        const auto found = std::find_if(windows_.begin(), windows_.end(),
                                        [&](const Shown& shown) { return shown.window == window; });
        if (found != windows_.end()) std::rotate(found, found + 1, windows_.end());
    }
    void Activate(HWND) override {}
    void GrabMouse(HWND) override {}
    void SetCursor(const std::shared_ptr<const IconImage>&) override {}
    void Present(HWND window, const PixelBuffer& buffer, const Region& changed) override {
        Shown& shown = Find(window);
        if (shown.pixels.size() != buffer.pixels.size()) return;
        for (const RECT& part : changed.Rectangles())
            for (LONG y = part.top; y < part.bottom; ++y) {
                const ptrdiff_t at = ptrdiff_t{y} * buffer.width + part.left;
                std::copy_n(buffer.pixels.begin() + at, Width(part), shown.pixels.begin() + at);
            }
    }

    bool NextEvent(DisplayEvent& event) override {
        if (events.empty()) return false;
        event = std::move(events.front());
        events.pop_front();
        // Only mouse moves contain a position. The other events happen where the pointer is.
        if (event.kind == DisplayEvent::MouseMove)
            pointer_ = event.screen;
        else
            event.screen = pointer_;
        // As on X11, the modifiers are those that were held before this event.
        event.modifiers = {isHeld_[VK_SHIFT], isHeld_[VK_CONTROL], isHeld_[VK_MENU]};
        if (event.kind == DisplayEvent::KeyDown || event.kind == DisplayEvent::ButtonDown)
            isHeld_[event.key] = true;
        if (event.kind == DisplayEvent::KeyUp || event.kind == DisplayEvent::ButtonUp)
            isHeld_[event.key] = false;
        const bool hasPlaceholder = event.text == usKeyboardText;
        if (event.kind == DisplayEvent::KeyDown && hasPlaceholder)
            event.text = GetUsKeyboardText(event.key, isHeld_[VK_SHIFT], isHeld_[VK_CONTROL]);
        return true;
    }
    POINT GetPointerPosition() override { return pointer_; }

    headless::Picture ComposeScreen() const {
        headless::Picture picture{width, height, {}};
        picture.pixels.assign(static_cast<size_t>(width) * static_cast<size_t>(height), desktopColor);
        for (const Shown& shown : windows_) {
            const RECT& place = shown.look.place;
            const Region& shape = shown.look.shape;
            for (LONG y = std::max<LONG>(0, place.top); y < std::min<LONG>(height, place.bottom); ++y)
                for (LONG x = std::max<LONG>(0, place.left); x < std::min<LONG>(width, place.right); ++x) {
                    const LONG xInWindow = x - place.left, yInWindow = y - place.top;
                    if (!shape.IsEmpty() && !shape.Contains(xInWindow, yInWindow)) continue;
                    const uint32_t color = shown.pixels[GetIndex(xInWindow, yInWindow, Width(place))];
                    uint32_t& onScreen = picture.pixels[GetIndex(x, y, width)];
                    onScreen = drawing::MixColors(onScreen, color, shown.look.opacity);
                }
        }
        return picture;
    }

    int width = 1024, height = 768;
    std::vector<RECT> monitors;          // if empty, there is one, as large as the screen
    std::optional<uint64_t> stoppedTime; // what the clock shows; empty while it runs in real time
    std::deque<DisplayEvent> events;
    // A placeholder in KeyDown events. NextEvent replaces it with what the key types on a US keyboard: only
    // then is it known whether Shift or Control is held.
    static inline const std::string usKeyboardText{"\0", 1};

private:
    struct Shown {
        HWND window;
        NativeWindow look;
        std::vector<uint32_t> pixels;
    };

    Shown& Find(HWND window) {
        for (Shown& shown : windows_)
            if (shown.window == window) return shown;
        return windows_.emplace_back(Shown{window, {}, {}});
    }

    std::vector<Shown> windows_; // the topmost window is the last one
    POINT pointer_{-1, -1};
    bool isHeld_[256] = {};
};

HeadlessDisplay* FindActiveDisplay() { return dynamic_cast<HeadlessDisplay*>(&TheDesk().GetDisplay()); }

HeadlessDisplay& GetActiveDisplay() {
    HeadlessDisplay* display = FindActiveDisplay();
    if (!display) throw std::logic_error("the headless display is not in use");
    return *display;
}

void Inject(DisplayEvent event) {
    const Locked locked;
    GetActiveDisplay().events.push_back(std::move(event));
    for (Queue* queue : TheDesk().queues)
        queue->Wake();
}

int ButtonToKey(headless::Button button) {
    return button == headless::Button::Left    ? VK_LBUTTON
           : button == headless::Button::Right ? VK_RBUTTON
                                               : VK_MBUTTON;
}

} // namespace

std::unique_ptr<Display> OpenHeadlessDisplay() { return std::make_unique<HeadlessDisplay>(); }

namespace headless {

void Start(int width, int height) {
    const Locked locked;
    Desk& desk = TheDesk();
    if (!desk.windows.empty()) throw std::logic_error("windows are still open on another display");
    auto display = std::make_unique<HeadlessDisplay>();
    display->width = width;
    display->height = height;
    display->stoppedTime = 0;
    desk.display = std::move(display);
    IgnoreFontSettings();
    desk.pointer = {-1, -1}; // outside the screen
    desk.cursor = nullptr;
    for (Queue* queue : desk.queues)
        queue->Reset();
}

void SetMonitors(std::vector<RECT> places) {
    const Locked locked;
    GetActiveDisplay().monitors = std::move(places);
}

bool IsActive() {
    const Locked locked;
    return FindActiveDisplay() != nullptr;
}

void AdvanceClock(uint64_t milliseconds) {
    const Locked locked;
    GetActiveDisplay().stoppedTime = GetActiveDisplay().Now() + milliseconds;
}

void MoveMouse(int screenX, int screenY) {
    Inject({.kind = DisplayEvent::MouseMove, .screen = {screenX, screenY}});
}

void PressButton(Button button) { Inject({.kind = DisplayEvent::ButtonDown, .key = ButtonToKey(button)}); }
void ReleaseButton(Button button) { Inject({.kind = DisplayEvent::ButtonUp, .key = ButtonToKey(button)}); }

void Click(int screenX, int screenY, Button button) {
    MoveMouse(screenX, screenY);
    PressButton(button);
    ReleaseButton(button);
}

void TurnWheel(int notches) { Inject({.kind = DisplayEvent::Wheel, .wheel = notches * WHEEL_DELTA}); }

void PressKey(int virtualKey, const std::string& text) {
    Inject({.kind = DisplayEvent::KeyDown, .key = virtualKey, .text = text});
}

void PressKey(int virtualKey) { PressKey(virtualKey, HeadlessDisplay::usKeyboardText); }
void ReleaseKey(int virtualKey) { Inject({.kind = DisplayEvent::KeyUp, .key = virtualKey}); }

void TypeKey(int virtualKey) {
    PressKey(virtualKey);
    ReleaseKey(virtualKey);
}

void TypeText(const std::string& text) {
    for (size_t at = 0; at < text.size();) {
        size_t end = at + 1;
        while (end < text.size() && (text[end] & 0xC0) == 0x80) // the character's further bytes in UTF-8
            ++end;
        const char first = text[at];
        const bool isLetter = (first >= 'a' && first <= 'z') || (first >= 'A' && first <= 'Z');
        const bool isDigitOrSpace = (first >= '0' && first <= '9') || first == ' ';
        // A letter's key has the number of the capital letter: both "a" and "A" are typed with the key 'A'.
        constexpr int lowerCaseBit = 0x20, anyOtherKey = VK_OEM_102;
        const int key = isLetter ? first & ~lowerCaseBit : isDigitOrSpace ? first : anyOtherKey;
        PressKey(key, text.substr(at, end - at));
        ReleaseKey(key);
        at = end;
    }
}

void CloseBox(HWND window) { Inject({.kind = DisplayEvent::Close, .window = window}); }

void PlaceByUser(HWND window, int x, int y, int width, int height) {
    Inject({.kind = DisplayEvent::Placed, .window = window, .place = {x, y, x + width, y + height}});
}

void LeaveProgram() { Inject({.kind = DisplayEvent::Left}); }

void ReturnTo(HWND window) { Inject({.kind = DisplayEvent::Entered, .window = window}); }

void Then(std::function<void()> action) {
    Inject({.kind = DisplayEvent::Action, .action = std::move(action)});
}

void Hang(const std::function<void()>& meanwhile) {
    const Locked locked;
    meanwhile();
}

void RunUntilIdle() {
    MSG message;
    while (PeekMessageA(&message, nullptr, 0, 0, PM_REMOVE)) {
        if (message.message == WM_QUIT) {
            PostQuitMessage(static_cast<int>(message.wParam)); // again, for the next message loop
            return;
        }
        TranslateMessage(&message);
        DispatchMessageA(&message);
    }
}

Picture Screenshot() {
    const Locked locked;
    Present();
    return GetActiveDisplay().ComposeScreen();
}

Picture Screenshot(HWND handle) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (!window) return {};
    const Window& topLevel = TopLevelOf(*window);
    if (!topLevel.buffer) return {};
    const PixelBuffer& buffer = *topLevel.buffer;
    const RECT rect = ScreenRect(*window);
    Picture picture{static_cast<int>(Width(rect)), static_cast<int>(Height(rect)), {}};
    for (LONG y = rect.top - topLevel.rect.top; y < rect.bottom - topLevel.rect.top; ++y)
        for (LONG x = rect.left - topLevel.rect.left; x < rect.right - topLevel.rect.left; ++x) {
            const bool inside = x >= 0 && y >= 0 && x < buffer.width && y < buffer.height;
            constexpr uint32_t withoutAlpha = 0xFFFFFF;
            picture.pixels.push_back(inside ? buffer.pixels[GetIndex(x, y, buffer.width)] & withoutAlpha : 0);
        }
    return picture;
}

bool SavePng(const Picture& picture, const std::string& path) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(picture.width);
    image.height = static_cast<png_uint_32>(picture.height);
    image.format = PNG_FORMAT_BGRA;
    std::vector<uint32_t> opaque = picture.pixels;
    for (uint32_t& pixel : opaque)
        pixel |= 0xFF000000;
    constexpr int keepFormat = 0, rowsWithoutGaps = 0;
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    std::vector<char> png(size);
    return !opaque.empty() &&
           png_image_write_to_memory(&image, png.data(), &size, keepFormat, opaque.data(), rowsWithoutGaps,
                                     nullptr) != 0 &&
           ReplacementFile(path).Finish(png.data(), size);
}

} // namespace headless
} // namespace platform
