#include "platform/dialogs/MessageText.h"

#include "platform/controls/Theme.h"
#include "platform/window/Input.h"
#include "platform/window/ScrollBars.h"
#include "platform/window/System.h"

namespace platform {
namespace {

constexpr UINT format = DT_LEFT | DT_WORDBREAK | DT_EXPANDTABS | DT_NOPREFIX | DT_EDITCONTROL;
constexpr int wheelLines = 3;

SIZE MeasureLines(HDC dc, const std::string& text, int width) {
    RECT needed{0, 0, width, 0};
    DrawTextA(dc, text.c_str(), -1, &needed, format | DT_CALCRECT);
    return {needed.right, needed.bottom};
}

} // namespace

SIZE MessageText::Measure(const std::string& text, int widest, int highest) {
    const theme::MeasuringContext dc(static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT)));
    const SIZE size = MeasureLines(dc, text, widest);
    if (size.cy <= highest) return size;
    return {size.cx + theme::padding + GetSystemMetrics(SM_CXVSCROLL),
            highest - highest % theme::TextHeight(dc)};
}

// First tries the text without a scroll bar, even if there is one now: perhaps the text is only too high
// because the bar makes it narrower. If SetScrollInfo shows or hides the bar, WM_SIZE leads to another call.
void MessageText::UpdateLayout() {
    const theme::MeasuringContext dc(Font());
    const RECT client = ClientRect();
    const int barWidth = GetSystemMetrics(SM_CXVSCROLL);
    const std::string text = GetStoredText(window_);
    width_ = client.right + (Style() & WS_VSCROLL ? barWidth : 0);
    height_ = MeasureLines(dc, text, width_).cy;
    if (height_ > client.bottom) {
        width_ -= barWidth + theme::padding;
        height_ = MeasureLines(dc, text, width_).cy;
    }
    lineHeight_ = theme::TextHeight(dc);
    SCROLLINFO info{};
    info.fMask = SIF_RANGE | SIF_PAGE;
    info.nMax = height_ - 1; // the range includes its maximum
    info.nPage = static_cast<UINT>(client.bottom);
    // Returns the current position, even if this has led to another call of UpdateLayout.
    scrolled_ = SetScrollInfo(window_, SB_VERT, &info, TRUE);
    Redraw();
}

void MessageText::ScrollTo(int position) {
    SCROLLINFO info{};
    info.fMask = SIF_POS;
    info.nPos = position;
    scrolled_ = SetScrollInfo(window_, SB_VERT, &info, TRUE);
    Redraw();
}

bool MessageText::ScrollByKey(int key) {
    if (!(Style() & WS_VSCROLL)) return false;
    const int page = ClientRect().bottom - lineHeight_; // so that one of the lines remains visible
    switch (key) {
    case VK_UP:
        ScrollTo(scrolled_ - lineHeight_);
        return true;
    case VK_DOWN:
        ScrollTo(scrolled_ + lineHeight_);
        return true;
    case VK_PRIOR:
        ScrollTo(scrolled_ - page);
        return true;
    case VK_NEXT:
        ScrollTo(scrolled_ + page);
        return true;
    case VK_HOME:
        ScrollTo(0);
        return true;
    case VK_END:
        ScrollTo(height_);
        return true;
    }
    return false;
}

LRESULT MessageText::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_GETDLGCODE:
        return DLGC_STATIC;
    case WM_SIZE:
        UpdateLayout();
        return 0;
    case WM_MOUSEWHEEL:
        ScrollTo(scrolled_ - wheelLines * lineHeight_ * static_cast<int16_t>(HIWORD(wParam)) / WHEEL_DELTA);
        return 0;
    case WM_VSCROLL: {
        constexpr int keys[] = {VK_UP, VK_DOWN, VK_PRIOR, VK_NEXT}; // for SB_LINEUP to SB_PAGEDOWN
        const WORD request = LOWORD(wParam);
        if (request <= SB_PAGEDOWN) {
            ScrollByKey(keys[request]);
        } else if (request == SB_THUMBTRACK) {
            SCROLLINFO info{};
            info.fMask = SIF_TRACKPOS;
            GetScrollInfo(window_, SB_VERT, &info);
            ScrollTo(info.nTrackPos);
        }
        return 0;
    }
    }
    return Control::OnMessage(message, wParam, lParam);
}

void MessageText::Paint(HDC dc, const RECT& client) {
    FillRect(dc, &client, AskParentForColors(dc, WM_CTLCOLORSTATIC));
    SetBkMode(dc, TRANSPARENT);
    RECT area{0, -scrolled_, width_, client.bottom};
    DrawTextA(dc, GetStoredText(window_).c_str(), -1, &area, format);
}

static const SystemClassRegistration registration({.name = "MessageText",
                                                   .create = CreateControl<MessageText>});

} // namespace platform
