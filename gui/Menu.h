// Menus. An item is known by its place in its own menu, separators included.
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
    // Each answers the index of the new last item.
    virtual int AddItem(const char* text) = 0;
    // Choosing it executes the action, whose name and enabled state it shows.
    virtual int AddCommandItem(DataModel::Objects::IConstAction* action, bool owned) = 0;
    virtual int AddSeparator() = 0;
    virtual int AddSubMenu(IMenu* menu, bool owned) = 0;
    // Where the item of an action is by now, -1 for nowhere.
    virtual int FindItem(const DataModel::Objects::IConstAction& action) const = 0;
    virtual void RemoveItem(int index) = 0; // later ones move up
    virtual void Clear(bool subMenusToo) = 0;
    virtual void SetItemChecked(int index, bool checked) = 0;
    virtual void SetItemEnabled(int index, bool enabled) = 0;
    virtual HMENU GetHandle() const = 0;
    // Executes an item of the menu with that handle, which may be this one or one within it. False
    // when there is no such item. The menu may be gone afterwards.
    virtual bool ExecuteItem(HMENU menu, int index) = 0;
    virtual ~IMenu() = default;
};

// The text for an item that is to show a name as it is: a "&" would mark the letter after it.
std::string GetItemText(const char* name);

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
    Core::CLifeToken GetLifeToken() const { return life_.GetToken(); }

protected:
    CMenuBase(HMENU handle, const char* name);

private:
    class CItem;
    int Append(const char* text, std::shared_ptr<CItem> item);
    void SetState(int index, unsigned bits, bool set);
    void ShowEnabled(const DataModel::Objects::IConstAction& action);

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
    // Shows the menu at a point of the screen, executes what is chosen and answers its index, -1
    // for nothing. The menu and the owner may be gone by then.
    int TrackAt(HWND owner, const Core::C2DPoint& point);
    int Show(IWidget& owner, const Core::C2DPoint& point);
};

} // namespace Ardel::GUI
