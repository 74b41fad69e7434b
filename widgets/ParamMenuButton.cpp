#include "widgets/ParamMenuButton.h"

#include "gui/window/WindowLayer.h"
#include "widgets/Rounding.h"

namespace Ardel::DataModel::GUIWidgets {

namespace {

// The first item of the menu has position 0, and the last one has position 1.
double GetItemPosition(int index, int count) {
    const double lastIndex = std::max(count - 1, 1); // a divisor, so it must not be 0
    return index / lastIndex;
}

} // namespace

void CDropDownListButtonAction::AddItems(GUI::CPopupMenu& menu, int count) {
    itemValue_.GetInfo().CopyFrom(control_.GetParamInfo());
    for (int i = 0; i < count; ++i) {
        itemValue_.SetValue(control_.PositionToValue(GetItemPosition(i, count))); // also changes itemText_
        menu.AddItem(GUI::EscapeAmpersands(itemText_.GetValue()).c_str());
    }
    const int currentIndex = static_cast<int>(RoundPosition(control_.GetPosition() * (count - 1)));
    menu.SetItemChecked(currentIndex, true);
}

void CDropDownListButtonAction::Execute() {
    constexpr int MaxItems = 10000; // if there are more positions, no menu opens: it would be too long to use
    GUI::IWidget* const host = widget_->GetHostWidget();
    const int count = control_.GetZoomedPositionsCount();
    if (!host || count <= 0 || count > MaxItems) return;

    GUI::CPopupMenu menu;
    AddItems(menu, count);
    const Core::C2DSize size = widget_->GetSize();
    const Core::C2DPoint middle =
        widget_->GetPositionInParent() + Core::C2DVector(size.width / 2, size.height / 2);
    const Core::CLifeToken life = widget_->GetLifeToken();
    gesture_.Begin();
    const int chosenIndex = menu.Show(*host, GUI::ClientToScreen(*host, middle));
    if (!life.IsAlive()) return; // the skin was replaced while the menu was open
    // The gesture has ended if the control was connected to another parameter in the meantime.
    const bool isCancelled = chosenIndex == -1;
    if (!isCancelled && gesture_.IsActive()) control_.SetPosition(GetItemPosition(chosenIndex, count));
    gesture_.End();
}

void CSkinParamDropDownUserControl::OnRightClick(const GUI::IMouseEvent& event) {
    CMouseTarget::OnRightClick(event);
    Controls::ResetToDefault(control_);
}

bool CSkinParamDropDownUserControl::CKeyHandler::AcceptsKey(const GUI::IKeyEvent& event) {
    const char character = event.GetCharacter();
    return (event.GetKey() == GUI::NoKey && (character == 'd' || character == 'D')) ||
           CKeyboardTarget::AcceptsKey(event);
}

void CSkinParamDropDownUserControl::CKeyHandler::OnKeyDown(const GUI::IKeyEvent& event) {
    const char character = event.GetCharacter();
    if (event.GetKey() == GUI::NoKey && (character == 'd' || character == 'D'))
        Controls::ResetToDefault(owner_.control_);
    CKeyboardTarget::OnKeyDown(event);
}

} // namespace Ardel::DataModel::GUIWidgets
