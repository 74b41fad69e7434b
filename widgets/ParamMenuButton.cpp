#include "widgets/ParamMenuButton.h"

#include "gui/Menu.h"
#include "gui/window/WindowLayer.h"
#include "widgets/Rounding.h"

namespace Ardel::DataModel::GUIWidgets {

void CDropDownListButtonAction::Execute() {
    constexpr int MaxItems = 10000; // nobody finds anything in a longer menu
    GUI::IWidget* const host = widget_->GetHostWidget();
    const int count = control_.GetZoomedPositionsCount();
    if (!host || count <= 0 || count > MaxItems) return;

    GUI::CPopupMenu menu;
    const double last = std::max(count - 1, 1);
    itemValue_.GetInfo().CopyFrom(control_.GetParamInfo());
    for (int i = 0; i < count; ++i) {
        itemValue_.SetValue(control_.PositionToValue(i / last));
        menu.AddItem(GUI::GetItemText(itemText_.GetValue()).c_str());
    }
    menu.SetItemChecked(static_cast<int>(RoundPosition(control_.GetPosition() * (count - 1))), true);

    const Core::C2DSize size = widget_->GetSize();
    const Core::C2DPoint middle =
        widget_->GetPositionInParent() + Core::C2DVector(size.width / 2, size.height / 2);
    const Core::CLifeToken life = widget_->GetLifeToken();
    hand_.Hold();
    const int chosen = menu.Show(*host, GUI::ClientToScreen(*host, middle));
    if (!life.IsAlive()) return; // with the skin that was replaced meanwhile
    if (chosen != -1 && hand_.IsHolding()) control_.SetPosition(chosen / last);
    hand_.LetGo();
}

void CSkinParamDropDownUserControl::OnRightClick(const GUI::IMouseEvent& event) {
    CMouseTarget::OnRightClick(event);
    Controls::ResetToDefault(control_);
}

bool CSkinParamDropDownUserControl::CKeys::AcceptsKey(const GUI::IKeyEvent& event) {
    const char character = event.GetCharacter();
    return (event.GetKey() == GUI::NoKey && (character == 'd' || character == 'D')) ||
           CKeyboardTarget::AcceptsKey(event);
}

void CSkinParamDropDownUserControl::CKeys::OnKeyDown(const GUI::IKeyEvent& event) {
    const char character = event.GetCharacter();
    if (event.GetKey() == GUI::NoKey && (character == 'd' || character == 'D'))
        Controls::ResetToDefault(owner_.control_);
    CKeyboardTarget::OnKeyDown(event);
}

} // namespace Ardel::DataModel::GUIWidgets
