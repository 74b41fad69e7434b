#include "SkinEngine/ui/PopupMenuWidget.h"

#include "gui/Cursor.h"
#include "gui/ModalCall.h"
#include "gui/light/LightWidget.h"

namespace Ardel::AppEngine {

void CPopupMenuWidget::Disconnect() {
    menu_.Clear(false);
    items_.clear();
    context_ = {};
}

void CPopupMenuWidget::AddItem(const std::vector<int>& place, DataModel::Objects::IConstAction* item) {
    constexpr bool ownedByMenu = true;
    menu_.AddCommandItem(item, ownedByMenu); // at the end: ShowAtCursor moves it to its place
    items_[place] = item;
}

// Waits until no menu is open. If items moved while the user chooses, the user could choose the wrong one.
void CPopupMenuWidget::RemoveItem(const std::vector<int>& place) {
    GUI::CModalCall::RunAfterAll([this, place, life = menu_.GetLifeToken()] {
        if (!life.IsAlive()) return;
        if (const auto item = items_.extract(place)) menu_.RemoveItem(menu_.FindItem(*item.mapped()));
    });
}

void CPopupMenuWidget::SortItems() {
    int index = 0;
    for (const auto& [place, item] : items_) {
        const int current = menu_.FindItem(*item);
        if (current != index) menu_.MoveItem(current, index);
        ++index;
    }
}

void CPopupMenuWidget::ShowAtCursor() {
    GUI::IWidget* const parent = context_.widget   ? context_.widget
                                 : context_.light  ? context_.light->GetHostWidget()
                                 : context_.window ? context_.window->GetContent()
                                                   : nullptr;
    if (!parent) return;
    SortItems(); // AddItem has added each item at the end, even if it belongs further up
    menu_.Show(*parent, GUI::GetCursorScreenPosition());
}

} // namespace Ardel::AppEngine
