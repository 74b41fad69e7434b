#include "gui/widget/ScrollablePane.h"

#include "gui/window/WindowLayer.h"
#include "platform/window/Input.h"
#include "platform/window/Painting.h"
#include "platform/window/ScrollBars.h"

#include <algorithm>

namespace Ardel::GUI::Widgets {

namespace {

SCROLLINFO ReadScrollBar(HWND window, int bar) {
    SCROLLINFO info{};
    info.cbSize = sizeof info;
    info.fMask = SIF_ALL;
    GetScrollInfo(window, bar, &info);
    return info;
}

constexpr int noScrollBar = -1;

// Returns the bar that the key moves. The pane accepts the key only if it has that bar.
int GetScrollBarForKey(EKey key) {
    switch (key) {
    case UpKey:
    case DownKey:
    case PageUpKey:
    case PageDownKey:
        return SB_VERT;
    case LeftKey:
    case RightKey:
        return SB_HORZ;
    default:
        return noScrollBar;
    }
}

} // namespace

CScrollablePane::CScrollablePane() : background_(GetSystemColor(SystemBackgroundColor), true) {}

CScrollablePane::~CScrollablePane() { SetContent(nullptr, false); }

void CScrollablePane::SetContent(IWidget* content, bool owned) {
    if (content_) content_->GetSizeChangedEvent().RemoveListener(&update_);
    content_.Set(content, owned);
    for (const int bar : {SB_HORZ, SB_VERT})
        ScrollTo(bar, 0);
    if (content) {
        content->GetSizeChangedEvent().AddListener(update_);
        content->SetParent(*this);
        content->SetPosition({});
    }
    UpdateScrollRanges();
}

void CScrollablePane::SetVerticalScrollBar(bool shown) { SetStyleBits(GetHandle(), WS_VSCROLL, shown); }
void CScrollablePane::SetHorizontalScrollBar(bool shown) { SetStyleBits(GetHandle(), WS_HSCROLL, shown); }
bool CScrollablePane::HasVerticalScrollBar() const { return HasStyleBits(GetHandle(), WS_VSCROLL); }
bool CScrollablePane::HasHorizontalScrollBar() const { return HasStyleBits(GetHandle(), WS_HSCROLL); }

void CScrollablePane::SetLineStepX(int pixels) { lineSteps_[SB_HORZ] = pixels; }
void CScrollablePane::SetLineStepY(int pixels) { lineSteps_[SB_VERT] = pixels; }
void CScrollablePane::ScrollHorizontally(int lines) { ScrollLines(SB_HORZ, lines); }
void CScrollablePane::ScrollVertically(int lines) { ScrollLines(SB_VERT, lines); }

void CScrollablePane::ScrollVerticalPage(bool down) {
    const int page = static_cast<int>(ReadScrollBar(GetHandle(), SB_VERT).nPage);
    ScrollVertically(down ? page : -page);
}

void CScrollablePane::UpdateScrollRanges() {
    const Core::C2DSize size = content_ ? content_->GetSize() : Core::C2DSize();
    if (size == contentSize_) return;
    contentSize_ = size;
    UpdateScrollBars();
}

void CScrollablePane::UpdateScrollBars() {
    const Core::CLifeToken life = GetLifeToken();
    for (const int bar : {SB_VERT, SB_HORZ}) {
        // Read again for the second bar, since the first one may have appeared or disappeared.
        const Core::C2DSize client = GetClientSize();
        SCROLLINFO info{};
        info.cbSize = sizeof info;
        info.fMask = SIF_RANGE | SIF_PAGE;
        // The maximum is intentionally the content's size, although it is inclusive. The content can
        // therefore be scrolled one pixel further than necessary.
        info.nMax = bar == SB_VERT ? contentSize_.height : contentSize_.width;
        info.nPage = static_cast<UINT>(bar == SB_VERT ? client.height : client.width);
        constexpr BOOL redraw = TRUE;
        SetScrollInfo(GetHandle(), bar, &info, redraw);
        if (!life.IsAlive()) return; // the bar may have changed the client size, which notifies listeners
        ScrollContentToBar(bar);
    }
}

void CScrollablePane::ScrollLines(int bar, int lines) {
    if (lines != 0) ScrollTo(bar, ReadScrollBar(GetHandle(), bar).nPos + lines * lineSteps_[bar]);
}

void CScrollablePane::ScrollTo(int bar, int position) {
    SCROLLINFO info{};
    info.cbSize = sizeof info;
    info.fMask = SIF_POS;
    info.nPos = position;
    SetScrollInfo(GetHandle(), bar, &info, TRUE);
    ScrollContentToBar(bar);
}

// The scroll bar clamps its position when it is set and when the range changes. The content follows it.
void CScrollablePane::ScrollContentToBar(int bar) {
    const int distance = scrolled_[bar] - ReadScrollBar(GetHandle(), bar).nPos;
    if (distance == 0) return;
    scrolled_[bar] -= distance;
    const int horizontal = bar == SB_HORZ ? distance : 0, vertical = bar == SB_VERT ? distance : 0;
    ScrollWindow(GetHandle(), horizontal, vertical, nullptr, nullptr);
    UpdateWindow(GetHandle());
}

void CScrollablePane::OnScrollRequest(int bar, int request) {
    const SCROLLINFO info = ReadScrollBar(GetHandle(), bar);
    const int page = static_cast<int>(info.nPage);
    switch (request) {
    case SB_LINEUP:
        return ScrollTo(bar, info.nPos - lineSteps_[bar]);
    case SB_LINEDOWN:
        return ScrollTo(bar, info.nPos + lineSteps_[bar]);
    case SB_PAGEUP:
        return ScrollTo(bar, info.nPos - page);
    case SB_PAGEDOWN:
        return ScrollTo(bar, info.nPos + page);
    case SB_THUMBTRACK:
        return ScrollTo(bar, info.nTrackPos);
    case SB_TOP:
        return ScrollTo(bar, info.nMin);
    case SB_BOTTOM:
        return ScrollTo(bar, info.nMax);
    }
}

bool CScrollablePane::Create(IWidget* parent) {
    scrolled_[SB_HORZ] = scrolled_[SB_VERT] = 0;
    constexpr bool clipChildren = true, doubleClicks = false;
    return CreateNativeChild(parent, clipChildren, doubleClicks);
}

void CScrollablePane::ProcessNativeEvent(INativeEvent& event) {
    switch (event.GetMessage()) {
    case WM_SIZE: {
        const Core::CLifeToken life = GetLifeToken();
        CWidget::ProcessNativeEvent(event);
        if (!life.IsAlive()) return;
        UpdateScrollBars();
        break;
    }
    case WM_HSCROLL:
        OnScrollRequest(SB_HORZ, LOWORD(event.GetWParam()));
        break;
    case WM_VSCROLL:
        OnScrollRequest(SB_VERT, LOWORD(event.GetWParam()));
        break;
    case FocusInsideMessage:
        OnFocusInside(reinterpret_cast<HWND>(event.GetWParam()));
        break;
    default:
        CWidget::ProcessNativeEvent(event);
        return;
    }
    event.SetResult(0);
}

// Scrolls a control that has got the focus into view, since it receives the keys.
void CScrollablePane::OnFocusInside(HWND window) {
    const bool isClicked = GetKeyState(VK_LBUTTON) < 0; // a clicked control must stay under the pointer
    if (!content_ || window == content_->GetHandle() || isClicked) return;
    const Core::C2DPoint cornerInPane =
        Win32Window::ScreenToClient(GetHandle(), Win32Window::GetScreenPosition(window));
    const Core::C2DSize size = Win32Window::GetSize(window), visible = GetClientSize();
    const auto scrollIntoView = [this](int bar, int start, int length, int visibleLength) {
        const int hiddenAtEnd = std::max(start + length - visibleLength, 0);
        const bool isStartHidden = start < 0;
        // Scrolls back to a hidden start. Otherwise, scrolls forward to a hidden end, but not so far that
        // this would hide the start. For example, if 100 pixels are visible, a control that starts at 80 is
        // scrolled by 30 if it is 50 pixels long, but only by 80 if it is 200 pixels long.
        const int distance = isStartHidden ? start : std::min(hiddenAtEnd, start);
        if (distance != 0) ScrollTo(bar, scrolled_[bar] + distance);
    };
    scrollIntoView(SB_VERT, cornerInPane.y, size.height, visible.height);
    scrollIntoView(SB_HORZ, cornerInPane.x, size.width, visible.width);
}

void CScrollablePane::CPaneMouseTarget::OnMouseWheel(const IMouseWheelEvent& event) {
    if (pane_.HasVerticalScrollBar())
        pane_.ScrollVertically(-event.GetWheelDelta());
    else
        CMouseTarget::OnMouseWheel(event);
}

bool CScrollablePane::CPaneKeyboardTarget::AcceptsKey(const IKeyEvent& event) {
    switch (GetScrollBarForKey(event.GetKey())) {
    case SB_VERT:
        return pane_.HasVerticalScrollBar();
    case SB_HORZ:
        return pane_.HasHorizontalScrollBar();
    default:
        return CKeyboardTarget::AcceptsKey(event);
    }
}

void CScrollablePane::CPaneKeyboardTarget::OnKeyDown(const IKeyEvent& event) {
    constexpr bool down = true;
    switch (event.GetKey()) {
    case UpKey:
        return pane_.ScrollVertically(-event.GetRepeatCount());
    case DownKey:
        return pane_.ScrollVertically(event.GetRepeatCount());
    case LeftKey:
        return pane_.ScrollHorizontally(-event.GetRepeatCount());
    case RightKey:
        return pane_.ScrollHorizontally(event.GetRepeatCount());
    case PageUpKey:
        return pane_.ScrollVerticalPage(!down);
    case PageDownKey:
        return pane_.ScrollVerticalPage(down);
    default:
        return CKeyboardTarget::OnKeyDown(event);
    }
}

} // namespace Ardel::GUI::Widgets
