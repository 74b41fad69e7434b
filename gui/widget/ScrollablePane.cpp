#include "gui/widget/ScrollablePane.h"

#include "gui/window/WindowLayer.h"
#include "platform/window/Input.h"
#include "platform/window/Painting.h"
#include "platform/window/ScrollBars.h"

#include <algorithm>

namespace Ardel::GUI::Widgets {

namespace {

SCROLLINFO ReadBar(HWND window, int bar) {
    SCROLLINFO info{};
    info.cbSize = sizeof info;
    info.fMask = SIF_ALL;
    GetScrollInfo(window, bar, &info);
    return info;
}

// Of the keys that scroll: the bar that they need, else -1.
int GetBarOf(EKey key) {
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
        return -1;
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
    const int page = static_cast<int>(ReadBar(GetHandle(), SB_VERT).nPage);
    ScrollVertically(down ? page : -page);
}

void CScrollablePane::UpdateScrollRanges() {
    const Core::C2DSize size = content_ ? content_->GetSize() : Core::C2DSize();
    if (size == contentSize_) return;
    contentSize_ = size;
    UpdateBars();
}

void CScrollablePane::UpdateBars() {
    const Core::CLifeToken life = GetLifeToken();
    for (const int bar : {SB_VERT, SB_HORZ}) {
        // The first bar may have come or gone, and with it room for the second.
        const Core::C2DSize client = GetClientSize();
        SCROLLINFO info{};
        info.cbSize = sizeof info;
        info.fMask = SIF_RANGE | SIF_PAGE;
        info.nMax = bar == SB_VERT ? contentSize_.height : contentSize_.width;
        info.nPage = static_cast<UINT>(bar == SB_VERT ? client.height : client.width);
        SetScrollInfo(GetHandle(), bar, &info, TRUE);
        if (!life.IsAlive()) return;
        FollowBar(bar);
    }
}

void CScrollablePane::ScrollLines(int bar, int lines) {
    if (lines != 0) ScrollTo(bar, ReadBar(GetHandle(), bar).nPos + lines * lineSteps_[bar]);
}

void CScrollablePane::ScrollTo(int bar, int position) {
    SCROLLINFO info{};
    info.cbSize = sizeof info;
    info.fMask = SIF_POS;
    info.nPos = position;
    SetScrollInfo(GetHandle(), bar, &info, TRUE);
    FollowBar(bar);
}

// The bar limits its position, also when its range changes: the content goes where the bar is.
void CScrollablePane::FollowBar(int bar) {
    const int distance = scrolled_[bar] - ReadBar(GetHandle(), bar).nPos;
    if (distance == 0) return;
    scrolled_[bar] -= distance;
    ScrollWindow(GetHandle(), bar == SB_HORZ ? distance : 0, bar == SB_VERT ? distance : 0, nullptr, nullptr);
    UpdateWindow(GetHandle());
}

void CScrollablePane::OnScrollRequest(int bar, int request) {
    const SCROLLINFO info = ReadBar(GetHandle(), bar);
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
    return CreateNativeChild(parent, true, false);
}

void CScrollablePane::ProcessNativeEvent(INativeEvent& event) {
    switch (event.GetMessage()) {
    case WM_SIZE: {
        const Core::CLifeToken life = GetLifeToken();
        CWidget::ProcessNativeEvent(event);
        if (!life.IsAlive()) return;
        UpdateBars();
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

// What the keys go to must be seen. What is clicked is, and mustn't move away under the pointer.
void CScrollablePane::OnFocusInside(HWND window) {
    if (!content_ || window == content_->GetHandle() || GetKeyState(VK_LBUTTON) < 0) return;
    const Core::C2DPoint corner =
        Win32Window::ScreenToClient(GetHandle(), Win32Window::GetScreenPosition(window));
    const Core::C2DSize size = Win32Window::GetSize(window), room = GetClientSize();
    const auto follow = [this](int bar, int start, int length, int all) {
        const int beyond = std::min(std::max(start + length - all, 0), start);
        if (beyond != 0) ScrollTo(bar, scrolled_[bar] + beyond);
    };
    follow(SB_VERT, corner.y, size.height, room.height);
    follow(SB_HORZ, corner.x, size.width, room.width);
}

void CScrollablePane::CPaneMouseTarget::OnMouseWheel(const IMouseWheelEvent& event) {
    if (pane_.HasVerticalScrollBar())
        pane_.ScrollVertically(-event.GetWheelDelta());
    else
        CMouseTarget::OnMouseWheel(event);
}

bool CScrollablePane::CPaneKeyboardTarget::AcceptsKey(const IKeyEvent& event) {
    switch (GetBarOf(event.GetKey())) {
    case SB_VERT:
        return pane_.HasVerticalScrollBar();
    case SB_HORZ:
        return pane_.HasHorizontalScrollBar();
    default:
        return CKeyboardTarget::AcceptsKey(event);
    }
}

void CScrollablePane::CPaneKeyboardTarget::OnKeyDown(const IKeyEvent& event) {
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
        return pane_.ScrollVerticalPage(false);
    case PageDownKey:
        return pane_.ScrollVerticalPage(true);
    default:
        return CKeyboardTarget::OnKeyDown(event);
    }
}

} // namespace Ardel::GUI::Widgets
