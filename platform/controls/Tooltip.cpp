// Tips: a popup with a text that appears while the pointer rests over a tool. The
// program relays the mouse moves of its tools.
#include "platform/Rect.h"
#include "platform/controls/Control.h"
#include "platform/controls/Theme.h"
#include "platform/window/Input.h"
#include "platform/window/Painting.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace platform {
namespace {

constexpr UINT_PTR showTimer = 1, hideTimer = 2;
constexpr int pointerHeight = 20;

class Tooltip final : public Control {
public:
    explicit Tooltip(HWND window) : Control(window) {}

private:
    struct Tool {
        HWND owner;
        UINT_PTR id;
        std::string text;
    };

    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case WM_NCHITTEST:
            return HTTRANSPARENT;
        case WM_TIMER:
            if (wParam == showTimer)
                Show();
            else if (wParam == hideTimer)
                Hide();
            else
                break;
            return 0;
        case TTM_ADDTOOLA:
            return Add(*reinterpret_cast<const TOOLINFOA*>(lParam));
        case TTM_UPDATETIPTEXTA: {
            const auto& info = *reinterpret_cast<const TOOLINFOA*>(lParam);
            if (Tool* tool = Find(info.hwnd, info.uId)) {
                tool->text = info.lpszText ? info.lpszText : "";
                if (IsShown()) {
                    Place();
                    SetTimer(window, hideTimer, popDelay, nullptr); // there is something new to read
                }
            }
            return 0;
        }
        case TTM_GETTOOLCOUNT:
            return static_cast<LRESULT>(tools.size());
        case TTM_RELAYEVENT:
            Relay(*reinterpret_cast<const MSG*>(lParam));
            return 0;
        case TTM_ACTIVATE:
            if (active == (wParam != 0)) return 0;
            active = !active;
            current = -1;
            Hide();
            return 0;
        case TTM_SETDELAYTIME:
            SetDelay(wParam, LOWORD(static_cast<DWORD_PTR>(lParam)));
            return 0;
        case TTM_SETTIPBKCOLOR:
            background = static_cast<COLORREF>(wParam);
            Redraw();
            return 0;
        case TTM_SETTIPTEXTCOLOR:
            foreground = static_cast<COLORREF>(wParam);
            Redraw();
            return 0;
        case TTM_SETMAXTIPWIDTH:
            return std::exchange(maxWidth, static_cast<int>(lParam));
        }
        return Control::Handle(message, wParam, lParam);
    }

    Tool* Find(HWND owner, UINT_PTR id) {
        const auto found = std::find_if(tools.begin(), tools.end(),
                                        [&](const Tool& t) { return t.owner == owner && t.id == id; });
        return found == tools.end() ? nullptr : &*found;
    }

    BOOL Add(const TOOLINFOA& info) {
        if (Find(info.hwnd, info.uId)) return FALSE;
        tools.push_back({info.hwnd, info.uId, info.lpszText ? info.lpszText : ""});
        return TRUE;
    }

    void SetDelay(WPARAM which, WORD milliseconds) {
        const bool standard = milliseconds == 0xFFFF;
        if (which == TTDT_INITIAL) initialDelay = standard ? 500 : milliseconds;
        if (which == TTDT_RESHOW) reshowDelay = standard ? 100 : milliseconds;
        if (which == TTDT_AUTOPOP) popDelay = standard ? 5000 : milliseconds;
    }

    void Relay(const MSG& message) {
        if (!active || message.message != WM_MOUSEMOVE) return;
        const auto tool = std::find_if(tools.begin(), tools.end(), [&](const Tool& t) {
            return reinterpret_cast<HWND>(t.id) == message.hwnd;
        });
        if (tool == tools.end()) return;
        POINT pointer{};
        GetCursorPos(&pointer);
        const int index = static_cast<int>(tool - tools.begin());
        if (index != current) {
            const bool another = IsShown();
            Hide();
            current = index;
            rest = pointer;
            const UINT delay = another ? reshowDelay : initialDelay;
            if (delay == 0) return Show();
            waiting = true;
            SetTimer(window, showTimer, delay, nullptr);
        } else if (waiting && (pointer.x != rest.x || pointer.y != rest.y)) {
            rest = pointer;
            // Not at rest yet. But who drags a knob never rests.
            if (!IsButtonDown()) SetTimer(window, showTimer, initialDelay, nullptr);
        }
    }

    static bool IsButtonDown() {
        return GetKeyState(VK_LBUTTON) < 0 || GetKeyState(VK_RBUTTON) < 0 || GetKeyState(VK_MBUTTON) < 0;
    }

    bool IsShown() const { return IsWindowVisible(window) != 0; }

    void Show() {
        KillTimer(window, showTimer);
        waiting = false;
        if (!active || current < 0) return;
        const HWND tool = reinterpret_cast<HWND>(tools[current].id);
        POINT pointer{};
        RECT area{};
        GetCursorPos(&pointer);
        if (!IsWindowVisible(tool) || !GetWindowRect(tool, &area) || tools[current].text.empty()) return;
        if (GetCapture() != tool && !(Contains(area, pointer) && IsUnderPointer(tool))) return;
        rest = pointer;
        hasTail = IsBalloon() && SetWindowRgn(window, {});
        Place();
        ShowWindow(window, SW_SHOWNOACTIVATE);
        SetTimer(window, hideTimer, popDelay, nullptr);
    }

    // The tip stays away until another tool is relayed or the control is activated anew.
    void Hide() {
        KillTimer(window, showTimer);
        KillTimer(window, hideTimer);
        waiting = false;
        if (IsShown()) ShowWindow(window, SW_HIDE);
    }

    bool IsBalloon() const { return Style() & TTS_BALLOON; }
    int MarginX() const { return IsBalloon() ? 12 : 8; }
    int MarginY() const { return IsBalloon() ? 9 : 4; }
    UINT Format() const { return DT_LEFT | DT_EXPANDTABS | DT_NOPREFIX | (maxWidth > 0 ? DT_WORDBREAK : 0); }
    std::string Text() const {
        const std::string text = current >= 0 ? tools[current].text : "";
        return Style() & TTS_NOPREFIX ? text : WithoutMnemonics(text);
    }

    // Below the pointer, or above where there is no room. One that is too large is cut to the screen.
    void Place() {
        HDC dc = CreateCompatibleDC(nullptr);
        SelectObject(dc, Font());
        const RECT screen = GetWorkArea(rest);
        const int widest = Width(screen) - 2 * MarginX();
        RECT text{0, 0, maxWidth > 0 ? std::min(maxWidth, widest) : widest, 0};
        DrawTextA(dc, Text().c_str(), -1, &text, Format() | DT_CALCRECT);
        DeleteDC(dc);
        const int width = std::min(text.right + 2 * MarginX(), Width(screen));
        const int start = rest.x - (hasTail ? std::min(20, width / 2) : 0);
        const int x = std::max(screen.left, std::min(start, screen.right - width));
        const int lowest = rest.y - 4; // of one above the pointer
        const int roomAbove = lowest - screen.top, roomBelow = screen.bottom - rest.y - pointerHeight;
        const int tail = hasTail ? theme::balloonTail : 0;
        int height = text.bottom + 2 * MarginY() + tail;
        const bool above = height <= roomAbove ? IsBalloon() || height > roomBelow
                                               : height > roomBelow && roomAbove > roomBelow;
        height = std::min(height, above ? roomAbove : std::max(roomBelow, 0));
        const int y = above ? lowest - height : rest.y + pointerHeight;
        SetWindowPos(window, HWND_TOPMOST, x, y, width, height, SWP_NOACTIVATE);
        box = {0, above ? 0 : tail, width, above ? height - tail : height};
        tailEnd = {std::clamp(rest.x - x, 0, width - 1), above ? height : 0};
        if (hasTail) SetWindowRgn(window, theme::BalloonShape(box, tailEnd));
        Redraw();
    }

    void Paint(HDC dc, const RECT& client) override {
        if (hasTail) {
            theme::Fill(dc, client, background);
            theme::DrawBalloonEdge(dc, box, tailEnd, theme::accent);
        } else {
            theme::Fill(dc, client, IsBalloon() ? theme::accent : theme::edge);
            theme::Fill(dc, {1, 1, client.right - 1, client.bottom - 1}, background);
        }
        SetTextColor(dc, foreground);
        SetBkMode(dc, TRANSPARENT);
        RECT area{MarginX(), box.top + MarginY(), box.right - MarginX() + 1, box.bottom - MarginY()};
        DrawTextA(dc, Text().c_str(), -1, &area, Format());
    }

    std::vector<Tool> tools;
    int current = -1; // the tool that was relayed last
    bool active = true;
    bool waiting = false;
    POINT rest{};
    bool hasTail = false; // a balloon, where windows have shapes
    RECT box{};           // without the tail
    POINT tailEnd{};
    UINT initialDelay = 500, reshowDelay = 100, popDelay = 5000; // milliseconds
    int maxWidth = -1;
    COLORREF background = theme::paper, foreground = theme::text;
};

const SystemClassRegistration
    registration({.name = "tooltips_class32", .popup = true, .create = MakeControl<Tooltip>});

} // namespace
} // namespace platform
