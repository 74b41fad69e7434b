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
            mouseDown_ = true;
            SetDown(true);
            return 0;
        case WM_MOUSEMOVE:
            if (mouseDown_)
                SetDown(Covers(lParam));
            else
                SetHot(true);
            return 0;
        case WM_MOUSELEAVE:
            SetHot(false);
            return 0;
        case WM_LBUTTONUP:
            if (mouseDown_) {
                mouseDown_ = false;
                SetDown(false);
                ReleaseCapture();
                if (Covers(lParam)) Click();
            }
            return 0;
        case WM_KILLFOCUS:
            if (mouseDown_) ReleaseCapture();
            SetDown(false);
            break;
        case WM_CAPTURECHANGED:
            mouseDown_ = false;
            SetDown(false);
            break;
        case WM_KEYDOWN:
            if (wParam == VK_SPACE) SetDown(true);
            return 0;
        case WM_KEYUP:
            if (wParam == VK_SPACE && down_ && !mouseDown_) {
                SetDown(false);
                Click();
            }
            return 0;
        case BM_CLICK:
            SendMessageA(window_, WM_LBUTTONDOWN, MK_LBUTTON, 0);
            SendMessageA(window_, WM_LBUTTONUP, 0, 0);
            return 0;
        case BM_GETCHECK:
            return checked_ ? BST_CHECKED : BST_UNCHECKED;
        case BM_SETCHECK:
            if (IsCheckBox() && checked_ != (wParam != BST_UNCHECKED)) {
                checked_ = !checked_;
                Redraw();
            }
            return 0;
        }
        return Control::OnMessage(message, wParam, lParam);
    }

    bool Covers(LPARAM position) const {
        return Contains(Client(), {GET_X_LPARAM(position), GET_Y_LPARAM(position)});
    }

    void Click() {
        if (IsCheckBox()) {
            checked_ = !checked_;
            Redraw();
        }
        Notify(BN_CLICKED);
    }

    void SetDown(bool now) {
        if (down_ == now) return;
        down_ = now;
        Redraw();
    }

    void SetHot(bool now) {
        if (hot_ == now) return;
        hot_ = now;
        Redraw();
        if (hot_) AwaitLeave();
    }

    void Paint(HDC dc, const RECT& client) override {
        PaintParent(dc);
        const std::string label = WithoutMnemonics(OwnText(window_));
        if (IsCheckBox() && !(Style() & BS_PUSHLIKE))
            PaintCheckBox(dc, client, label);
        else
            PaintPushButton(dc, client, label);
    }

    void PaintPushButton(HDC dc, const RECT& client, const std::string& label) const {
        const bool enabled = IsWindowEnabled(window_), on = IsCheckBox() && checked_;
        const bool focused = enabled && HasFocus();
        COLORREF fill = down_ ? theme::pressed : hot_ ? theme::hover : theme::paper;
        if (on) fill = down_ ? theme::accentDark : theme::accent;
        if (!enabled) fill = on ? theme::selected : theme::face;
        const bool framed = enabled && (focused || IsDefault());
        const COLORREF edge = on ? fill : framed ? theme::accent : theme::edge;
        theme::DrawBox(dc, client, fill, edge, focused ? 2 : 1);
        if (focused && on) theme::DrawFocus(dc, client, theme::onAccent);
        RECT inside{client.left + 4, client.top, client.right - 4, client.bottom};
        theme::DrawLabel(dc, label.c_str(), inside,
                         !enabled ? theme::faint
                         : on     ? theme::onAccent
                                  : theme::text,
                         DT_CENTER);
    }

    void PaintCheckBox(HDC dc, const RECT& client, const std::string& label) const {
        const bool enabled = IsWindowEnabled(window_);
        const int size = std::min({theme::checkBox, int(client.right), int(client.bottom)});
        const int top = (client.bottom - size) / 2;
        const RECT box{0, top, size, top + size};
        const bool focused = enabled && HasFocus();
        COLORREF fill = down_ ? theme::pressed : hot_ ? theme::hover : theme::paper;
        COLORREF edge = focused ? theme::accent : theme::edge;
        if (checked_) {
            fill = down_ ? theme::accentDark : theme::accent;
            edge = focused ? theme::accentDark : fill;
        }
        if (!enabled) {
            fill = checked_ ? theme::faint : theme::face;
            edge = checked_ ? fill : edge;
        }
        theme::DrawBox(dc, box, fill, edge, focused ? 2 : 1);
        if (checked_) theme::DrawCheckMark(dc, box, theme::onAccent);
        const RECT beside{size + 6, 0, client.right, client.bottom};
        if (label.empty() || beside.left >= beside.right) return;
        theme::DrawLabel(dc, label.c_str(), beside, enabled ? theme::text : theme::faint);
    }

    bool mouseDown_ = false; // the press began here and the button is still down
    bool down_ = false;
    bool hot_ = false;
    bool checked_ = false;
};

const SystemClassRegistration
    registration({.name = "Button", .style = CS_DBLCLKS, .create = MakeControl<Button>});

} // namespace
} // namespace platform
