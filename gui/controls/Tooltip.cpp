#include "gui/controls/Tooltip.h"

#include "gui/light/LightWidget.h"
#include "gui/window/WindowLayer.h"
#include "platform/controls/Controls.h"
#include "platform/window/Input.h"

namespace Ardel::GUI::Widgets {

CTooltipBase::CTooltipBase(CTextSource& text, bool balloon)
    : CWidgetEventsTarget(CWidget::GetEventsTarget()), text_(text), balloon_(balloon) {
    SetVisible(false); // the native control shows itself when necessary
    text_.GetValueChangedEvent().AddListener(onTextChanged_);
}

CTooltipBase::~CTooltipBase() {
    Destroy();
    text_.GetValueChangedEvent().RemoveListener(&onTextChanged_);
}

// ---- the tool

bool CTooltipBase::CreateIn(IWindow& window) {
    return Create(Win32Widget::GetOrCreateObject(window.GetHandle()));
}

bool CTooltipBase::Create(IWidget* parent) {
    if (!parent || !CreateTipWindow(*parent)) return false;
    AttachToTool(*parent);
    return true;
}

bool CTooltipBase::CreateAt(ILightWidget& context) {
    IWidget* const host = context.GetHostWidget();
    if (!host || !CreateTipWindow(*host)) return false;
    AttachToTool(context);
    context.GetMouseInsideChangeEvent().AddListener(onMouseInsideChanged_);
    return true;
}

bool CTooltipBase::CreateTipWindow(IWidget& host) {
    InitCommonControls();
    if (!CreateNativeControl(NoExtendedStyle, "tooltips_class32", NoText,
                             TTS_ALWAYSTIP | TTS_NOPREFIX | (balloon_ ? TTS_BALLOON : 0), &host))
        return false;
    toolWindow_ = host.GetHandle();
    SendToolMessage(TTM_ADDTOOLA, text_.GetValue());
    constexpr int maxWidth = 4096; // in pixels; long lines are wrapped only if a maximum is set
    SendMessageA(GetHandle(), TTM_SETMAXTIPWIDTH, 0, maxWidth);
    ApplySettings();
    return true;
}

void CTooltipBase::AttachToTool(IWidgetBase& tool) {
    tool_ = &tool;
    toolLife_ = tool.GetLifeToken();
    tool.GetNativeEventsProvider().AddListener(onToolEvent_);
    tool.SetMouseEnabled(true);
}

void CTooltipBase::DetachFromTool() {
    IWidgetBase* const tool = std::exchange(tool_, nullptr);
    if (!tool || !toolLife_.IsAlive()) return;
    tool->GetNativeEventsProvider().RemoveListener(&onToolEvent_);
    tool->GetMouseInsideChangeEvent().RemoveListener(&onMouseInsideChanged_);
}

void CTooltipBase::OnDestroy(const IEvent& event) {
    DetachFromTool();
    CWidgetEventsTarget::OnDestroy(event);
}

IWidget* CTooltipBase::GetToolWidget() const {
    return IsCreated() ? Win32Widget::GetObject(toolWindow_) : nullptr;
}

LRESULT CTooltipBase::SendToolMessage(UINT message, const char* text) const {
    TOOLINFOA info{};
    info.cbSize = sizeof info;
    info.uFlags = TTF_IDISHWND | TTF_TRANSPARENT;
    info.hwnd = toolWindow_;
    info.uId = reinterpret_cast<UINT_PTR>(toolWindow_);
    info.lpszText = const_cast<char*>(text ? text : "");
    return SendMessageA(GetHandle(), message, 0, reinterpret_cast<LPARAM>(&info));
}

// ---- when it is shown

void CTooltipBase::Activate(bool active) { SendMessageA(GetHandle(), TTM_ACTIVATE, active, 0); }

void CTooltipBase::HideUntilMouseMoves() {
    Activate(false);
    Activate(true);
}

void CTooltipBase::RelayMouseMove() {
    MSG move{};
    move.hwnd = toolWindow_;
    move.message = WM_MOUSEMOVE;
    SendMessageA(GetHandle(), TTM_RELAYEVENT, 0, reinterpret_cast<LPARAM>(&move));
}

void CTooltipBase::ShowAfterDelay() {
    HideUntilMouseMoves(); // otherwise, a tip that has timed out wouldn't appear again
    RelayMouseMove();      // starts the initial delay, after which the tip appears
}

void CTooltipBase::OnToolEvent(const IEvent& event) {
    switch (event.GetNativeEvent().GetMessage()) {
    case WM_MOUSEMOVE:
        RelayMouseMove();
        break;
    case WM_LBUTTONDOWN:
    case WM_RBUTTONDOWN:
    case WM_MBUTTONDOWN:
        if (!showOnClick_)
            Activate(false); // until the button is released
        else if (!IsWindowVisible(GetHandle()))
            ShowAfterDelay();
        break;
    case WM_LBUTTONUP:
    case WM_RBUTTONUP:
    case WM_MBUTTONUP:
        if (tool_->IsMouseInside())
            Activate(true);
        else
            HideUntilMouseMoves();
        break;
    case WM_MOUSELEAVE:
    case WM_DESTROY:
        HideUntilMouseMoves();
        break;
    }
}

// The native control only notices when the pointer leaves the window, but a light widget shares its window
// with others. During a drag, which captures the mouse, the tip stays.
void CTooltipBase::OnMouseInsideChanged() {
    if (!tool_->IsMouseInside() && GetCapture() != toolWindow_) HideUntilMouseMoves();
}

// ---- what it shows

void CTooltipBase::UpdateText() { SendToolMessage(TTM_UPDATETIPTEXTA, text_.GetValue()); }

void CTooltipBase::ApplySettings() {
    const auto send = [this](UINT message, WPARAM wParam, LPARAM lParam) {
        SendMessageA(GetHandle(), message, wParam, lParam);
    };
    send(WM_SETFONT, reinterpret_cast<WPARAM>(font_->GetFontHandle()), 0);
    if (backgroundColor_) send(TTM_SETTIPBKCOLOR, backgroundColor_->GetColorRef(), 0);
    if (textColor_) send(TTM_SETTIPTEXTCOLOR, textColor_->GetColorRef(), 0);
    send(TTM_SETDELAYTIME, TTDT_INITIAL, initialDelay_);
    send(TTM_SETDELAYTIME, TTDT_RESHOW, initialDelay_);
    send(TTM_SETDELAYTIME, TTDT_AUTOPOP, autoPopDelay_);
}

void CTooltipBase::SetFont(const Graphics::IFont& font) {
    // The old font must exist until ApplySettings has given the new one to the control.
    const std::unique_ptr<Graphics::IFont> old = std::exchange(font_, font.Clone());
    ApplySettings();
}

void CTooltipBase::SetBackgroundColor(const Graphics::CColor& color) {
    backgroundColor_ = color;
    ApplySettings();
}

void CTooltipBase::SetTextColor(const Graphics::CColor& color) {
    textColor_ = color;
    ApplySettings();
}

void CTooltipBase::SetInitialDelay(int delay) {
    initialDelay_ = delay;
    ApplySettings();
}

void CTooltipBase::SetAutoPopDelay(int delay) {
    autoPopDelay_ = delay;
    ApplySettings();
}

} // namespace Ardel::GUI::Widgets
