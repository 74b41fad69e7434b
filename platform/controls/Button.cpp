// Push buttons and check boxes.
#include "platform/Rect.h"
#include "platform/controls/Control.h"
#include "platform/controls/Theme.h"
#include "platform/window/Input.h"
#include "platform/window/Painting.h"

#include <algorithm>

namespace platform {
namespace {

class Button final : public Control {
    bool IsCheckBox() const { return (Style() & 0xF) == BS_AUTOCHECKBOX; }
    bool IsDefault() const { return (Style() & 0xF) == BS_DEFPUSHBUTTON; }

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case WM_GETDLGCODE:
            if (IsCheckBox()) return DLGC_BUTTON;
            return DLGC_BUTTON | (IsDefault() ? DLGC_DEFPUSHBUTTON : DLGC_UNDEFPUSHBUTTON);
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            SetFocus(window_);
            SetCapture(window_);
            isMousePressed_ = true;
            SetPressed(true);
            return 0;
        case WM_MOUSEMOVE:
            if (isMousePressed_)
                SetPressed(IsOnButton(lParam));
            else
                SetHovered(true);
            return 0;
        case WM_MOUSELEAVE:
            SetHovered(false);
            return 0;
        case WM_LBUTTONUP:
            if (isMousePressed_) {
                isMousePressed_ = false;
                SetPressed(false);
                ReleaseCapture();
                if (IsOnButton(lParam)) Click();
            }
            return 0;
        case WM_KILLFOCUS:
            if (isMousePressed_) ReleaseCapture(); // sends WM_CAPTURECHANGED, which resets isMousePressed_
            SetPressed(false);
            break;
        case WM_CAPTURECHANGED:
            isMousePressed_ = false;
            SetPressed(false);
            break;
        case WM_KEYDOWN:
            if (wParam == VK_SPACE) SetPressed(true);
            return 0;
        case WM_KEYUP:
            // Without isMousePressed_, isPressed_ means that the space bar has been pressed.
            if (wParam == VK_SPACE && isPressed_ && !isMousePressed_) {
                SetPressed(false);
                Click();
            }
            return 0;
        case BM_CLICK:
            SendMessageA(window_, WM_LBUTTONDOWN, MK_LBUTTON, 0);
            SendMessageA(window_, WM_LBUTTONUP, 0, 0);
            return 0;
        case BM_GETCHECK:
            return isChecked_ ? BST_CHECKED : BST_UNCHECKED;
        case BM_SETCHECK:
            if (IsCheckBox() && isChecked_ != (wParam != BST_UNCHECKED)) {
                isChecked_ = !isChecked_;
                Redraw();
            }
            return 0;
        }
        return Control::OnMessage(message, wParam, lParam);
    }

    bool IsOnButton(LPARAM position) const {
        return Contains(ClientRect(), {GET_X_LPARAM(position), GET_Y_LPARAM(position)});
    }

    void Click() {
        if (IsCheckBox()) {
            isChecked_ = !isChecked_;
            Redraw();
        }
        Notify(BN_CLICKED);
    }

    void SetPressed(bool now) {
        if (isPressed_ == now) return;
        isPressed_ = now;
        Redraw();
    }

    void SetHovered(bool now) {
        if (isHovered_ == now) return;
        isHovered_ = now;
        Redraw();
        if (isHovered_) RequestMouseLeave();
    }

    void Paint(HDC dc, const RECT& client) override {
        PaintParentBackground(dc);
        const std::string label = WithoutMnemonics(GetStoredText(window_));
        if (IsCheckBox() && !(Style() & BS_PUSHLIKE))
            PaintCheckBox(dc, client, label);
        else
            PaintPushButton(dc, client, label);
    }

    COLORREF UncheckedFill() const {
        return isPressed_ ? theme::pressed : isHovered_ ? theme::hover : theme::paper;
    }

    void PaintPushButton(HDC dc, const RECT& client, const std::string& label) const {
        const bool enabled = IsWindowEnabled(window_);
        // Check boxes with the style BS_PUSHLIKE are painted as push buttons, too.
        const bool isChecked = IsCheckBox() && isChecked_;
        const bool focused = enabled && HasFocus();
        COLORREF fill, edge, text;
        if (!enabled) {
            fill = isChecked ? theme::selected : theme::face;
            edge = isChecked ? theme::selected : theme::edge;
            text = theme::disabled;
        } else if (isChecked) {
            fill = edge = isPressed_ ? theme::accentDark : theme::accent;
            text = theme::onAccent;
        } else {
            fill = UncheckedFill();
            edge = focused || IsDefault() ? theme::accent : theme::edge;
            text = theme::text;
        }
        const int edgeWidth = focused ? 2 : 1;
        theme::DrawBox(dc, client, fill, edge, edgeWidth);
        // The edge of a checked button has the colour of its fill, so it can't show the focus.
        if (focused && isChecked) theme::DrawFocus(dc, client, theme::onAccent);
        constexpr int padding = 4;
        RECT labelArea{client.left + padding, client.top, client.right - padding, client.bottom};
        theme::DrawLabel(dc, label.c_str(), labelArea, text, DT_CENTER);
    }

    void PaintCheckBox(HDC dc, const RECT& client, const std::string& label) const {
        const bool enabled = IsWindowEnabled(window_);
        const int size = std::min({theme::checkBoxSize, int(client.right), int(client.bottom)});
        const int top = (client.bottom - size) / 2;
        const RECT box{0, top, size, top + size};
        const bool focused = enabled && HasFocus();
        COLORREF fill, edge;
        if (!enabled) {
            fill = isChecked_ ? theme::disabled : theme::face;
            edge = isChecked_ ? theme::disabled : theme::edge;
        } else if (isChecked_) {
            fill = isPressed_ ? theme::accentDark : theme::accent;
            edge = focused ? theme::accentDark : fill;
        } else {
            fill = UncheckedFill();
            edge = focused ? theme::accent : theme::edge;
        }
        const int edgeWidth = focused ? 2 : 1;
        theme::DrawBox(dc, box, fill, edge, edgeWidth);
        if (isChecked_) theme::DrawCheckMark(dc, box, theme::onAccent);
        constexpr int gap = 6;
        const RECT labelArea{size + gap, 0, client.right, client.bottom};
        if (label.empty() || labelArea.left >= labelArea.right) return;
        theme::DrawLabel(dc, label.c_str(), labelArea, enabled ? theme::text : theme::disabled);
    }

    bool isMousePressed_ = false; // the mouse was pressed on this control and has not been released yet
    bool isPressed_ = false;      // by the space bar, or by the mouse while the pointer is on the control
    bool isHovered_ = false;
    bool isChecked_ = false;
};

const SystemClassRegistration
    registration({.name = "Button", .style = CS_DBLCLKS, .create = CreateControl<Button>});

} // namespace
} // namespace platform
