// Menus. Items are identified by their index in the menu, which also counts separators.
#pragma once

#include "datamodel/Action.h"
#include "foundation/core/Geometry.h"
#include "foundation/core/LifeToken.h"
#include "platform/Handles.h"

#include <memory>
#include <string>
#include <vector>

namespace Ardel::GUI {

class IWidget;

class IMenu {
public:
    virtual const char* GetName() const = 0; // the text of the item that opens it
    // The four functions below add an item at the end, and return its index.
    virtual int AddItem(const char* text) = 0;
    // The item shows the action's name, is enabled while the action is, and executes it when chosen.
    virtual int AddCommandItem(DataModel::Objects::IConstAction* action, bool owned) = 0;
    virtual int AddSeparator() = 0;
    virtual int AddSubMenu(IMenu* menu, bool owned) = 0;
    // Returns the current index of an action's item, or -1 if there is none.
    virtual int FindItem(const DataModel::Objects::IConstAction& action) const = 0;
    virtual void RemoveItem(int index) = 0; // changes the indices of later items
    virtual void Clear(bool subMenusToo) = 0;
    virtual void SetItemChecked(int index, bool checked) = 0;
    virtual void SetItemEnabled(int index, bool enabled) = 0;
    virtual HMENU GetHandle() const = 0;
    // Executes an item of this menu or of a submenu, whichever has the given handle. Returns false if there
    // is no such item. The item's action may destroy this menu.
    virtual bool ExecuteItem(HMENU menu, int index) = 0;
    virtual ~IMenu() = default;
};

// Doubles each "&", since a single one marks the next letter as a shortcut and is not shown.
std::string EscapeAmpersands(const char* name);

class CMenuBase : public virtual IMenu {
public:
    CMenuBase(const CMenuBase&) = delete;
    CMenuBase& operator=(const CMenuBase&) = delete;
    ~CMenuBase() override;

    const char* GetName() const override { return name_.c_str(); }
    int AddItem(const char* text) override;
    int AddCommandItem(DataModel::Objects::IConstAction* action, bool owned) override;
    int AddSeparator() override;
    int AddSubMenu(IMenu* menu, bool owned) override;
    int FindItem(const DataModel::Objects::IConstAction& action) const override;
    void RemoveItem(int index) override;
    void Clear(bool subMenusToo) override;
    void SetItemChecked(int index, bool checked) override;
    void SetItemEnabled(int index, bool enabled) override;
    HMENU GetHandle() const override { return handle_; }
    bool ExecuteItem(HMENU menu, int index) override;
    void MoveItem(int from, int newIndex);
    Core::CLifeToken GetLifeToken() const { return life_.GetToken(); }

protected:
    CMenuBase(HMENU handle, const char* name);

private:
    class CItem;
    int Append(const char* text, std::shared_ptr<CItem> item);
    void SetState(int index, unsigned bits, bool set);
    void UpdateEnabledState(const DataModel::Objects::IConstAction& action);

    Core::CLife life_;
    std::string name_;
    HMENU handle_;
    std::vector<std::shared_ptr<CItem>> items_; // null for a separator
};

class CMenu : public CMenuBase {
public:
    explicit CMenu(const char* name);
};

class CPopupMenu : public CMenuBase {
public:
    CPopupMenu();
    // Shows the menu at a point of the screen, executes the chosen item, and returns its index, or -1 if none
    // was executed. The menu and the owner may have been destroyed by then.
    int TrackAt(HWND owner, const Core::C2DPoint& point);
    int Show(IWidget& owner, const Core::C2DPoint& point);
};

} // namespace Ardel::GUI
