#include "gui/controls/DropDownList.h"

#include "platform/controls/Controls.h"

namespace Ardel::GUI::Widgets {

bool CDropDownListWidgetBase::Create(IWidget* parent) {
    InitCommonControls();
    if (!CreateNativeControl(WS_EX_CLIENTEDGE, "ComboBox", "",
                             WS_CHILD | WS_VSCROLL | WS_TABSTOP | CBS_DROPDOWNLIST, parent))
        return false;
    SendMessageA(GetHandle(), WM_SETFONT, reinterpret_cast<WPARAM>(font_->GetFontHandle()), 0);
    return true;
}

int CDropDownListWidgetBase::SendListMessage(UINT message, int wParam, const char* text) const {
    return static_cast<int>(
        SendMessageA(GetHandle(), message, static_cast<WPARAM>(wParam), reinterpret_cast<LPARAM>(text)));
}

int CDropDownListWidgetBase::ReserveItems(int count, int bytes) {
    return static_cast<int>(SendMessageA(GetHandle(), CB_INITSTORAGE, static_cast<WPARAM>(count), bytes));
}
int CDropDownListWidgetBase::AddItem(const char* text) { return SendListMessage(CB_ADDSTRING, 0, text); }
int CDropDownListWidgetBase::InsertItem(int index, const char* text) {
    return SendListMessage(CB_INSERTSTRING, index, text);
}
int CDropDownListWidgetBase::DeleteItem(int index) { return SendListMessage(CB_DELETESTRING, index); }
void CDropDownListWidgetBase::ClearItems() { SendListMessage(CB_RESETCONTENT); }
int CDropDownListWidgetBase::SetSelection(int index) { return SendListMessage(CB_SETCURSEL, index); }
int CDropDownListWidgetBase::GetSelection() const { return SendListMessage(CB_GETCURSEL); }
int CDropDownListWidgetBase::GetItemCount() const { return SendListMessage(CB_GETCOUNT); }

void CDropDownListWidgetBase::SetFont(const Graphics::IFont& font) {
    std::unique_ptr<Graphics::IFont> copy = font.Clone();
    SendMessageA(GetHandle(), WM_SETFONT, reinterpret_cast<WPARAM>(copy->GetFontHandle()), 0);
    font_ = std::move(copy); // destroys the old font, which the control no longer uses
}

void CDropDownListWidgetBase::ProcessNativeEvent(INativeEvent& event) {
    const Core::CLifeToken life = GetLifeToken();
    if (event.GetMessage() == ReflectedMessage + WM_COMMAND) { // sent back by the parent widget
        switch (HIWORD(event.GetWParam())) {
        case CBN_SELENDOK:
            GetEventsHandler().OnSelectionConfirmed();
            break;
        case CBN_SELCHANGE:
            GetEventsHandler().OnSelectionChanged(GetSelection());
            break;
        case CBN_SELENDCANCEL:
            GetEventsHandler().OnSelectionCancelled();
            break;
        }
    }
    if (life.IsAlive()) CWidget::ProcessNativeEvent(event);
}

} // namespace Ardel::GUI::Widgets
