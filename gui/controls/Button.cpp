#include "gui/controls/Button.h"

#include "gui/window/WindowLayer.h"
#include "platform/controls/Controls.h"
#include "platform/window/Input.h"

namespace Ardel::GUI::Widgets {

bool CButtonBase::CreateButton(IWidget* parent, DWORD style) {
    InitCommonControls();
    return CreateNativeControl(NoExtendedStyle, "Button", caption_.c_str(), WS_CHILD | WS_TABSTOP | style,
                               parent);
}

void CButtonBase::SetText(const char* text) {
    caption_ = text ? text : "";
    SendMessageA(GetHandle(), WM_SETTEXT, 0, reinterpret_cast<LPARAM>(caption_.c_str()));
}

std::string CButtonBase::GetText() const { return IsCreated() ? GetWindowTextString(GetHandle()) : caption_; }

void CButtonBase::SendClick() { SendMessageA(GetHandle(), BM_CLICK, 0, 0); }

void CButtonBase::ProcessNativeEvent(INativeEvent& event) {
    if (event.GetMessage() == ReflectedMessage + WM_COMMAND && HIWORD(event.GetWParam()) == BN_CLICKED) {
        OnClicked();
        return;
    }
    // The Return key is not passed on: the window would press its default button as well.
    if (event.GetMessage() == WM_KEYDOWN && event.GetWParam() == VK_RETURN) return SendClick();
    CWidget::ProcessNativeEvent(event);
}

// ---- push buttons

bool CButton::Create(IWidget* parent) { return CreateButton(parent, BS_PUSHBUTTON); }

void CButton::SetDefault(bool isDefault) {
    SetStyleBits(GetHandle(), BS_DEFPUSHBUTTON, isDefault);
    Invalidate();
}

void CButton::ProcessNativeEvent(INativeEvent& event) {
    if (event.GetMessage() == WM_SETFOCUS) SetDefault(true);
    CButtonBase::ProcessNativeEvent(event);
}

// ---- check boxes

bool CCheckBoxBase::Create(IWidget* parent) {
    if (!CreateButton(parent, BS_AUTOCHECKBOX | (pushLike_ ? BS_PUSHLIKE : 0))) return false;
    Invalidate(); // derived classes override it to show their value
    return true;
}

void CCheckBoxBase::SetPushLike(bool pushLike) {
    pushLike_ = pushLike;
    SetStyleBits(GetHandle(), BS_PUSHLIKE, pushLike);
}

bool CCheckBoxBase::IsChecked() const { return SendMessageA(GetHandle(), BM_GETCHECK, 0, 0) == BST_CHECKED; }
void CCheckBoxBase::SetChecked(bool checked) {
    SendMessageA(GetHandle(), BM_SETCHECK, static_cast<WPARAM>(checked ? BST_CHECKED : BST_UNCHECKED), 0);
}

void CCheckBoxBase::OnClicked() {
    const Core::CLifeToken life = GetLifeToken();
    GetEventsHandler().OnClick();
    if (life.IsAlive()) CButtonBase::OnClicked();
}

} // namespace Ardel::GUI::Widgets
