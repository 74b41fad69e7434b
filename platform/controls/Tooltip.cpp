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
    struct Tool {
        HWND owner;
        UINT_PTR id;
        std::string text;
    };

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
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
                    SetTimer(window_, hideTimer, popDelay_, nullptr); // there is something new to read
                }
            }
            return 0;
        }
        case TTM_GETTOOLCOUNT:
            return static_cast<LRESULT>(tools_.size());
        case TTM_RELAYEVENT:
            Relay(*reinterpret_cast<const MSG*>(lParam));
            return 0;
        case TTM_ACTIVATE:
            if (active_ == (wParam != 0)) return 0;
            active_ = !active_;
            current_ = -1;
            Hide();
            return 0;
        case TTM_SETDELAYTIME:
            SetDelay(wParam, LOWORD(static_cast<DWORD_PTR>(lParam)));
            return 0;
        case TTM_SETTIPBKCOLOR:
            background_ = static_cast<COLORREF>(wParam);
            Redraw();
            return 0;
        case TTM_SETTIPTEXTCOLOR:
            foreground_ = static_cast<COLORREF>(wParam);
            Redraw();
            return 0;
        case TTM_SETMAXTIPWIDTH:
            return std::exchange(maxWidth_, static_cast<int>(lParam));
        }
        return Control::OnMessage(message, wParam, lParam);
    }

    Tool* Find(HWND owner, UINT_PTR id) {
        const auto found = std::find_if(tools_.begin(), tools_.end(),
                                        [&](const Tool& t) { return t.owner == owner && t.id == id; });
        return found == tools_.end() ? nullptr : &*found;
    }

    BOOL Add(const TOOLINFOA& info) {
        if (Find(info.hwnd, info.uId)) return FALSE;
        tools_.push_back({info.hwnd, info.uId, info.lpszText ? info.lpszText : ""});
        return TRUE;
    }

    void SetDelay(WPARAM which, WORD milliseconds) {
        const bool standard = milliseconds == 0xFFFF;
        if (which == TTDT_INITIAL) initialDelay_ = standard ? 500 : milliseconds;
        if (which == TTDT_RESHOW) reshowDelay_ = standard ? 100 : milliseconds;
        if (which == TTDT_AUTOPOP) popDelay_ = standard ? 5000 : milliseconds;
    }

    void Relay(const MSG& message) {
        if (!active_ || message.message != WM_MOUSEMOVE) return;
        const auto tool = std::find_if(tools_.begin(), tools_.end(), [&](const Tool& t) {
            return reinterpret_cast<HWND>(t.id) == message.hwnd;
        });
        if (tool == tools_.end()) return;
        POINT pointer{};
        GetCursorPos(&pointer);
        const int index = static_cast<int>(tool - tools_.begin());
        if (index != current_) {
            const bool another = IsShown();
            Hide();
            current_ = index;
            rest_ = pointer;
            const UINT delay = another ? reshowDelay_ : initialDelay_;
            if (delay == 0) return Show();
            waiting_ = true;
            SetTimer(window_, showTimer, delay, nullptr);
        } else if (waiting_ && (pointer.x != rest_.x || pointer.y != rest_.y)) {
            rest_ = pointer;
            // Not at rest yet. But who drags a knob never rests.
            if (!IsButtonDown()) SetTimer(window_, showTimer, initialDelay_, nullptr);
        }
    }

    static bool IsButtonDown() {
        return GetKeyState(VK_LBUTTON) < 0 || GetKeyState(VK_RBUTTON) < 0 || GetKeyState(VK_MBUTTON) < 0;
    }

    bool IsShown() const { return IsWindowVisible(window_) != 0; }

    void Show() {
        KillTimer(window_, showTimer);
        waiting_ = false;
        if (!active_ || current_ < 0) return;
        const HWND tool = reinterpret_cast<HWND>(tools_[current_].id);
        POINT pointer{};
        RECT area{};
        GetCursorPos(&pointer);
        if (!IsWindowVisible(tool) || !GetWindowRect(tool, &area) || tools_[current_].text.empty()) return;
        if (GetCapture() != tool && !(Contains(area, pointer) && IsUnderPointer(tool))) return;
        rest_ = pointer;
        hasTail_ = IsBalloon() && SetWindowRgn(window_, {});
        Place();
        ShowWindow(window_, SW_SHOWNOACTIVATE);
        SetTimer(window_, hideTimer, popDelay_, nullptr);
    }

    // The tip stays away until another tool is relayed or the control is activated anew.
    void Hide() {
        KillTimer(window_, showTimer);
        KillTimer(window_, hideTimer);
        waiting_ = false;
        if (IsShown()) ShowWindow(window_, SW_HIDE);
    }

    bool IsBalloon() const { return Style() & TTS_BALLOON; }
    int MarginX() const { return IsBalloon() ? 12 : 8; }
    int MarginY() const { return IsBalloon() ? 9 : 4; }
    UINT Format() const { return DT_LEFT | DT_EXPANDTABS | DT_NOPREFIX | (maxWidth_ > 0 ? DT_WORDBREAK : 0); }
    std::string Text() const {
        const std::string text = current_ >= 0 ? tools_[current_].text : "";
        return Style() & TTS_NOPREFIX ? text : WithoutMnemonics(text);
    }

    // Below the pointer, or above where there is no room. One that is too large is cut to the screen.
    void Place() {
        HDC dc = CreateCompatibleDC(nullptr);
        SelectObject(dc, Font());
        const RECT screen = GetWorkArea(rest_);
        const int widest = Width(screen) - 2 * MarginX();
        RECT text{0, 0, maxWidth_ > 0 ? std::min(maxWidth_, widest) : widest, 0};
        DrawTextA(dc, Text().c_str(), -1, &text, Format() | DT_CALCRECT);
        DeleteDC(dc);
        const int width = std::min(text.right + 2 * MarginX(), Width(screen));
        const int start = rest_.x - (hasTail_ ? std::min(20, width / 2) : 0);
        const int x = std::max(screen.left, std::min(start, screen.right - width));
        const int lowest = rest_.y - 4; // of one above the pointer
        const int roomAbove = lowest - screen.top, roomBelow = screen.bottom - rest_.y - pointerHeight;
        const int tail = hasTail_ ? theme::balloonTail : 0;
        int height = text.bottom + 2 * MarginY() + tail;
        const bool above = height <= roomAbove ? IsBalloon() || height > roomBelow
                                               : height > roomBelow && roomAbove > roomBelow;
        height = std::min(height, above ? roomAbove : std::max(roomBelow, 0));
        const int y = above ? lowest - height : rest_.y + pointerHeight;
        SetWindowPos(window_, HWND_TOPMOST, x, y, width, height, SWP_NOACTIVATE);
        box_ = {0, above ? 0 : tail, width, above ? height - tail : height};
        tailEnd_ = {std::clamp(rest_.x - x, 0, width - 1), above ? height : 0};
        if (hasTail_) SetWindowRgn(window_, theme::BalloonShape(box_, tailEnd_));
        Redraw();
    }

    void Paint(HDC dc, const RECT& client) override {
        if (hasTail_) {
            theme::Fill(dc, client, background_);
            theme::DrawBalloonEdge(dc, box_, tailEnd_, theme::accent);
        } else {
            theme::Fill(dc, client, IsBalloon() ? theme::accent : theme::edge);
            theme::Fill(dc, {1, 1, client.right - 1, client.bottom - 1}, background_);
        }
        SetTextColor(dc, foreground_);
        SetBkMode(dc, TRANSPARENT);
        RECT area{MarginX(), box_.top + MarginY(), box_.right - MarginX() + 1, box_.bottom - MarginY()};
        DrawTextA(dc, Text().c_str(), -1, &area, Format());
    }

    std::vector<Tool> tools_;
    int current_ = -1; // the tool that was relayed last
    bool active_ = true;
    bool waiting_ = false;
    POINT rest_{};
    bool hasTail_ = false; // a balloon, where windows have shapes
    RECT box_{};           // without the tail
    POINT tailEnd_{};
    UINT initialDelay_ = 500, reshowDelay_ = 100, popDelay_ = 5000; // milliseconds
    int maxWidth_ = -1;
    COLORREF background_ = theme::paper, foreground_ = theme::text;
};

const SystemClassRegistration
    registration({.name = "tooltips_class32", .popup = true, .create = MakeControl<Tooltip>});

} // namespace
} // namespace platform
