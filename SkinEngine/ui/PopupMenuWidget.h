// A skin's popup menu. The Create functions only store its parent: it has no window until it is shown.
#pragma once

#include "gui/Menu.h"
#include "gui/Object.h"

#include <map>
#include <vector>

namespace Ardel::AppEngine {

class CPopupMenuWidget : public virtual GUI::IChildCreate, public virtual Core::IDisconnect {
public:
    bool CreateIn(GUI::IWindow& window) override { return SetContext({nullptr, nullptr, &window}); }
    bool Create(GUI::IWidget* parent) override { return SetContext({parent, nullptr, nullptr}); }
    bool CreateAt(GUI::ILightWidget& context) override { return SetContext({nullptr, &context, nullptr}); }
    void Disconnect() override;

    GUI::CPopupMenu& GetMenu() { return menu_; }
    void ShowAtCursor();
    // Takes ownership of the item.
    void AddItem(const std::vector<int>& place, DataModel::Objects::IConstAction* item);
    void RemoveItem(const std::vector<int>& place);
    // Returns the place of a new menu item or collection: the place of the collection that contains it, if
    // any, followed by a new number. The menu's items are in the order of their places.
    std::vector<int> AddPlace(std::vector<int> collection) {
        collection.push_back(++lastNumber_);
        return collection;
    }

private:
    struct CContext { // at most one member is set
        GUI::IWidget* widget = nullptr;
        GUI::ILightWidget* light = nullptr;
        GUI::IWindow* window = nullptr;
    };
    void SortItems();
    bool SetContext(const CContext& context) {
        context_ = context;
        return true;
    }

    GUI::CPopupMenu menu_;
    std::map<std::vector<int>, const DataModel::Objects::IConstAction*>
        items_; // the keys are the items' places
    CContext context_;
    int lastNumber_ = 0;
};

} // namespace Ardel::AppEngine
