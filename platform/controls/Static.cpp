// Labels: text that is wrapped at the width of the window and lets the mouse through.
#include "platform/controls/Control.h"
#include "platform/controls/Theme.h"

namespace platform {
namespace {

class Static final : public Control {
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == WM_GETDLGCODE) return DLGC_STATIC;
        if (message == WM_NCHITTEST) return HTTRANSPARENT;
        return Control::OnMessage(message, wParam, lParam);
    }

    void Paint(HDC dc, const RECT& client) override {
        HBRUSH brush = AskParentForColors(dc, WM_CTLCOLORSTATIC);
        FillRect(dc, &client, brush);
        if (!IsWindowEnabled(window_)) SetTextColor(dc, theme::disabled);
        SetBkMode(dc, TRANSPARENT);
        const std::string text = GetStoredText(window_);
        RECT area = client;
        DrawTextA(dc, text.c_str(), -1, &area, DT_LEFT | DT_WORDBREAK | DT_EXPANDTABS | DT_NOPREFIX);
    }
};

const SystemClassRegistration
    registration({.name = "Static", .style = CS_DBLCLKS, .create = CreateControl<Static>});

} // namespace
} // namespace platform
