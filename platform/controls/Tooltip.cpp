// A tooltip is a popup with a text. It appears when the pointer rests on its tool, which is another window.
// The program must pass that window's mouse messages to the tooltip, with TTM_RELAYEVENT.
#include "platform/Rect.h"
#include "platform/controls/Control.h"
#include "platform/controls/Theme.h"
#include "platform/window/Input.h"
#include "platform/window/Painting.h"
#include "platform/window/Queue.h"

#include <algorithm>
#include <utility>

namespace platform {
namespace {

constexpr UINT_PTR showTimer = 1, hideTimer = 2, checkTimer = 3;
constexpr UINT checkPeriodMs = 100;
constexpr int pointerHeight = 20;

// A tip may appear only while a window of the program has the keyboard. Otherwise, it could cover the windows
// of other programs. It may not appear while the user types a value, because it could cover the text field.
bool MayTipAppear(HWND toolHandle) {
    const Locked locked;
    const Desk& desk = TheDesk();
    const WindowRef tool = desk.Find(toolHandle);
    if (!tool) return false;
    const HWND toolWindow = TopLevelOf(*tool).handle;
    // The text field is a window without a caption, and the tool's window owns it.
    const auto isTextFieldActive = [&](const Queue* queue) {
        const WindowRef active = desk.Find(queue->active);
        return active && active->owner == toolWindow && !active->Is(WS_CAPTION);
    };
    if (std::ranges::any_of(desk.queues, isTextFieldActive)) return false;
    const auto isAnyWindowActive = [&](const Queue* queue) { return desk.Find(queue->active) != nullptr; };
    // While a foreign window inside one of our windows has the keyboard, none of our own windows is active.
    return std::ranges::any_of(desk.queues, isAnyWindowActive) ||
           TheDesk().GetDisplay().HasForeignWindowKeyboard();
}

class Tooltip final : public Control {
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case WM_NCHITTEST:
            return HTTRANSPARENT;
        case WM_TIMER:
            if (wParam == showTimer)
                Show();
            else if (wParam == hideTimer)
                Hide();
            else if (wParam == checkTimer)
                HideIfNotAllowed();
            else
                break;
            return 0;
        case TTM_ADDTOOLA: {
            if (tool_) return FALSE; // more than one tool isn't supported
            const auto& info = *reinterpret_cast<const TOOLINFOA*>(lParam);
            tool_ = reinterpret_cast<HWND>(info.uId);
            SetText(info.lpszText);
            return TRUE;
        }
        case TTM_UPDATETIPTEXTA:
            SetText(reinterpret_cast<const TOOLINFOA*>(lParam)->lpszText);
            return 0;
        case TTM_GETTOOLCOUNT:
            return tool_ ? 1 : 0;
        case TTM_RELAYEVENT:
            HandleRelayedMessage(*reinterpret_cast<const MSG*>(lParam));
            return 0;
        case TTM_ACTIVATE:
            if (isActive_ == (wParam != 0)) return 0;
            isActive_ = !isActive_;
            HideUntilMouseMoves();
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

    void SetText(const char* text) {
        text_ = text ? text : "";
        if (!IsShown()) return;
        PlaceAtPointer();
        // Restarts the delay, so that the user has enough time to read the new text.
        SetTimer(window_, hideTimer, hideDelay_, nullptr);
    }

    void SetDelay(WPARAM which, WORD milliseconds) {
        const bool standard = milliseconds == 0xFFFF; // -1 in the message
        if (which == TTDT_INITIAL) initialDelay_ = standard ? 500 : milliseconds;
        if (which == TTDT_AUTOPOP) hideDelay_ = standard ? 5000 : milliseconds;
    }

    // The first move on the tool starts the delay before the tip appears. After this delay, further moves
    // have no effect until HideUntilMouseMoves is called.
    void HandleRelayedMessage(const MSG& message) {
        if (!isActive_ || message.message != WM_MOUSEMOVE || message.hwnd != tool_) return;
        POINT pointer{};
        GetCursorPos(&pointer);
        if (!hasMouseMoved_) {
            hasMouseMoved_ = true;
            restingPoint_ = pointer;
            if (initialDelay_ == 0) return Show();
            isWaiting_ = true;
            SetTimer(window_, showTimer, initialDelay_, nullptr);
        } else if (isWaiting_ && (pointer.x != restingPoint_.x || pointer.y != restingPoint_.y)) {
            restingPoint_ = pointer;
            // The pointer doesn't rest yet, so the delay starts again. But while the user drags a knob, the
            // tip must appear although the pointer keeps moving.
            if (!IsButtonDown()) SetTimer(window_, showTimer, initialDelay_, nullptr);
        }
    }

    static bool IsButtonDown() {
        return GetKeyState(VK_LBUTTON) < 0 || GetKeyState(VK_RBUTTON) < 0 || GetKeyState(VK_MBUTTON) < 0;
    }

    bool IsShown() const { return IsWindowVisible(window_) != 0; }

    void Show() {
        KillTimer(window_, showTimer);
        isWaiting_ = false;
        if (!isActive_ || !hasMouseMoved_) return;
        if (!MayTipAppear(tool_)) return HideUntilMouseMoves(); // the next move starts the delay again
        POINT pointer{};
        GetCursorPos(&pointer);
        if (text_.empty() || !IsToolInUse(pointer)) return;
        restingPoint_ = pointer;
        // Removes the shape of the previous tip. This fails if the display supports only rectangular windows,
        // which can't have a tail.
        const auto tryToRemoveShape = [this] { return SetWindowRgn(window_, {}); };
        hasTail_ = IsBalloon() && tryToRemoveShape();
        PlaceAtPointer();
        ShowWindow(window_, SW_SHOWNOACTIVATE);
        SetTimer(window_, hideTimer, hideDelay_, nullptr);
        SetTimer(window_, checkTimer, checkPeriodMs, nullptr);
    }

    bool IsToolInUse(POINT pointer) const {
        RECT area{};
        if (!IsWindowVisible(tool_) || !GetWindowRect(tool_, &area)) return false;
        // While the user drags, the tip appears even if the pointer has left the tool.
        const bool isDragged = GetCapture() == tool_;
        return isDragged || (Contains(area, pointer) && IsUnderPointer(tool_));
    }

    // A tip gets no message when another window becomes active. So it calls this regularly while it is
    // visible.
    void HideIfNotAllowed() {
        if (!MayTipAppear(tool_)) HideUntilMouseMoves();
    }

    void HideUntilMouseMoves() {
        hasMouseMoved_ = false;
        Hide();
    }

    // Unless HideUntilMouseMoves has called this function, only TTM_ACTIVATE lets the tip appear again.
    void Hide() {
        KillTimer(window_, showTimer);
        KillTimer(window_, hideTimer);
        KillTimer(window_, checkTimer);
        isWaiting_ = false;
        if (IsShown()) ShowWindow(window_, SW_HIDE);
    }

    bool IsBalloon() const { return Style() & TTS_BALLOON; }
    int MarginX() const { return IsBalloon() ? 12 : 8; }
    int MarginY() const { return IsBalloon() ? 9 : 4; }
    UINT TextFormat() const {
        return DT_LEFT | DT_EXPANDTABS | DT_NOPREFIX | (maxWidth_ > 0 ? DT_WORDBREAK : 0);
    }
    std::string Text() const { return Style() & TTS_NOPREFIX ? text_ : WithoutMnemonics(text_); }
    SIZE MeasureText(int widest) const {
        RECT area{0, 0, maxWidth_ > 0 ? std::min(maxWidth_, widest) : widest, 0};
        DrawTextA(theme::MeasuringContext(Font()), Text().c_str(), -1, &area, TextFormat() | DT_CALCRECT);
        return {area.right, area.bottom};
    }

    // Balloons are shown above the pointer, other tips below it. If the tip doesn't fit there, it is shown on
    // the other side. If it fits on neither side, it is shown where there is more space.
    bool BelongsAbove(int height, int spaceAbove, int spaceBelow) const {
        const bool fitsAbove = height <= spaceAbove, fitsBelow = height <= spaceBelow;
        if (fitsAbove && fitsBelow) return IsBalloon();
        if (!fitsAbove && !fitsBelow) return spaceAbove > spaceBelow;
        return fitsAbove;
    }

    // box_ and tailEnd_ are relative to the tip's upper left corner. All other positions are on the screen.
    void PlaceAtPointer() {
        const RECT screen = GetWorkArea(restingPoint_);
        const SIZE text = MeasureText(Width(screen) - 2 * MarginX());
        const int width = std::min(text.cx + 2 * MarginX(), Width(screen));
        constexpr int usualDistance = 20; // from the left edge to the tail
        const int distanceToTail = hasTail_ ? std::min(usualDistance, width / 2) : 0;
        const int wantedX = restingPoint_.x - distanceToTail;
        const int x = std::max(screen.left, std::min(wantedX, screen.right - width));
        tailEnd_.x = std::clamp(restingPoint_.x - x, 0, width - 1);

        constexpr int gap = 4;
        const int bottomIfAbove = restingPoint_.y - gap, topIfBelow = restingPoint_.y + pointerHeight;
        const int spaceAbove = bottomIfAbove - screen.top, spaceBelow = screen.bottom - topIfBelow;
        const int tailHeight = hasTail_ ? theme::balloonTailHeight : 0;
        const int fullHeight = text.cy + 2 * MarginY() + tailHeight;
        int y, height; // the tip is cut off if there is too little space
        if (BelongsAbove(fullHeight, spaceAbove, spaceBelow)) {
            height = std::min(fullHeight, std::max(0, spaceAbove));
            y = bottomIfAbove - height;
            box_ = {0, 0, width, height - tailHeight};
            tailEnd_.y = height;
        } else {
            height = std::min(fullHeight, std::max(0, spaceBelow));
            y = topIfBelow;
            box_ = {0, tailHeight, width, height};
            tailEnd_.y = 0;
        }
        SetWindowPos(window_, HWND_TOPMOST, x, y, width, height, SWP_NOACTIVATE);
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
        RECT area{MarginX(), box_.top + MarginY(), box_.right - MarginX() + theme::overhang,
                  box_.bottom - MarginY()};
        DrawTextA(dc, Text().c_str(), -1, &area, TextFormat());
    }

    HWND tool_ = nullptr;
    std::string text_;
    // Whether the mouse has moved on the tool since the last call of HideUntilMouseMoves.
    bool hasMouseMoved_ = false;
    bool isActive_ = true;
    bool isWaiting_ = false; // for the delay before the tip appears
    POINT restingPoint_{};
    bool hasTail_ = false;
    RECT box_{}; // the tip without its tail
    POINT tailEnd_{};
    UINT initialDelay_ = 500, hideDelay_ = 5000; // milliseconds
    int maxWidth_ = -1;
    COLORREF background_ = theme::paper, foreground_ = theme::text;
};

const SystemClassRegistration
    registration({.name = "tooltips_class32", .popup = true, .create = CreateControl<Tooltip>});

} // namespace
} // namespace platform
