#include "platform/controls/Control.h"

#include "platform/window/Input.h"
#include "platform/window/Painting.h"
#include "platform/window/System.h"

void InitCommonControls() {}
BOOL InitCommonControlsEx(const INITCOMMONCONTROLSEX* classes) { return classes != nullptr; }

namespace platform {

std::string GetStoredText(HWND window) {
    std::string text(static_cast<size_t>(DefWindowProcA(window, WM_GETTEXTLENGTH, 0, 0)), '\0');
    // WM_GETTEXT also writes a terminating zero, which overwrites the one that the string already has.
    DefWindowProcA(window, WM_GETTEXT, text.size() + 1, reinterpret_cast<LPARAM>(text.data()));
    return text;
}

std::string WithoutMnemonics(const std::string& text) {
    std::string out;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '&' && i + 1 < text.size() && text[i + 1] != ' ') ++i;
        out += text[i];
    }
    return out;
}

LRESULT Control::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_PAINT: {
        PAINTSTRUCT paint;
        if (HDC dc = BeginPaint(window_, &paint)) PaintOn(dc);
        EndPaint(window_, &paint);
        return 0;
    }
    case WM_PRINTCLIENT:
        PaintOn(reinterpret_cast<HDC>(wParam));
        return 0;
    case WM_ERASEBKGND:
        return 1; // Paint draws the background, too
    case WM_SETFONT:
        font_ = reinterpret_cast<HFONT>(wParam);
        if (lParam) Redraw(); // the sender decides
        return 0;
    case WM_GETFONT:
        return reinterpret_cast<LRESULT>(Font());
    case WM_ENABLE:
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
        Redraw();
        break;
    case WM_SETTEXT: {
        const LRESULT result = DefWindowProcA(window_, message, wParam, lParam);
        Redraw();
        return result;
    }
    }
    return WindowObject::OnMessage(message, wParam, lParam);
}

void Control::PaintOn(HDC dc) {
    const int state = SaveDC(dc);
    SelectObject(dc, Font());
    Paint(dc, ClientRect());
    RestoreDC(dc, state);
}

void Control::Notify(WORD code) {
    SendMessageA(GetParent(window_), WM_COMMAND, MAKEWPARAM(GetWindowLongA(window_, GWL_ID), code),
                 reinterpret_cast<LPARAM>(window_));
}

void Control::Redraw() const { InvalidateRect(window_, nullptr, FALSE); }

void Control::RequestMouseLeave() const {
    TRACKMOUSEEVENT leave{sizeof leave, TME_LEAVE, window_, 0};
    TrackMouseEvent(&leave);
}

bool Control::HasFocus() const { return GetFocus() == window_; }

RECT Control::ClientRect() const {
    RECT client{};
    GetClientRect(window_, &client);
    return client;
}

HFONT Control::Font() const { return font_ ? font_ : static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT)); }

HBRUSH Control::AskParentForColors(HDC dc, UINT message) const {
    return reinterpret_cast<HBRUSH>(SendMessageA(GetParent(window_), message, reinterpret_cast<WPARAM>(dc),
                                                 reinterpret_cast<LPARAM>(window_)));
}

void Control::PaintParentBackground(HDC dc) const {
    HWND parent = GetParent(window_);
    POINT cornerInParent{};
    ClientToScreen(window_, &cornerInParent);
    ScreenToClient(parent, &cornerInParent);
    const int state = SaveDC(dc);
    // Some parents paint nothing at WM_PRINTCLIENT if no clip region has been set.
    const RECT client = ClientRect();
    IntersectClipRect(dc, client.left, client.top, client.right, client.bottom);
    OffsetViewportOrgEx(dc, -cornerInParent.x, -cornerInParent.y, nullptr);
    SendMessageA(parent, WM_ERASEBKGND, reinterpret_cast<WPARAM>(dc), 0);
    SendMessageA(parent, WM_PRINTCLIENT, reinterpret_cast<WPARAM>(dc), PRF_CLIENT);
    RestoreDC(dc, state);
}

} // namespace platform
