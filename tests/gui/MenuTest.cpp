/*
 * Drives pop-up menus with the keyboard on a headless display and checks the returned index, the
 * state of the native items and whether the command ran. Showing a menu blocks until it closes, so
 * the input is queued beforehand. Items are addressed by position, which counts separators and
 * shifts as items are added, removed or moved. The last tests change or destroy the menu while it
 * is in use.
 */
#include "gui/Menu.h"

#include "gui/window/Window.h"
#include "platform/dialogs/Menu.h"
#include "platform/display/Headless.h"
#include "platform/window/Input.h"

#include <gtest/gtest.h>

using namespace Ardel;
using namespace Ardel::GUI;
using namespace platform::headless;
using DataModel::Objects::CAction;

namespace {

class Menu : public testing::Test {
protected:
    Menu() {
        Start();
        window_.Create(nullptr);
        RunUntilIdle();
    }

    // Shows the menu, which receives these keys. Returns the index of the chosen item, or -1.
    int Choose(std::initializer_list<int> keys) {
        // The last key has to close the menu, because Show does not return before that.
        for (const int key : keys)
            TypeKey(key);
        return menu_->Show(*window_.GetContent(), {100, 100});
    }
    UINT GetState(int index) {
        MENUITEMINFOA info{};
        info.cbSize = sizeof info;
        info.fMask = MIIM_STATE;
        GetMenuItemInfoA(menu_->GetHandle(), static_cast<UINT>(index), TRUE, &info);
        return info.fState;
    }

    CFrameWindow window_;
    std::unique_ptr<CPopupMenu> menu_ = std::make_unique<CPopupMenu>();
    int runs_ = 0;
    Core::CFunctionCommand count_{[this] { ++runs_; }};
};

TEST_F(Menu, ReturnsTheIndexOfTheChosenItem) {
    EXPECT_EQ(menu_->AddItem("a"), 0);
    EXPECT_EQ(menu_->AddSeparator(), 1);
    EXPECT_EQ(menu_->AddItem("b"), 2);
    // Down selects a, then skips the separator and selects b, at index 2.
    EXPECT_EQ(Choose({VK_DOWN, VK_DOWN, VK_RETURN}), 2);
    EXPECT_EQ(Choose({VK_DOWN, VK_ESCAPE}), -1);

    menu_->SetItemChecked(2, true);
    menu_->SetItemEnabled(2, false);
    EXPECT_EQ(GetState(2), MFS_CHECKED | MFS_DISABLED);
    menu_->SetItemEnabled(2, true);
    EXPECT_EQ(GetState(2), MFS_CHECKED);
}

TEST_F(Menu, NamesKeepTheirAmpersands) {
    // In a menu, a single ampersand would underline the next letter; a doubled one is shown as
    // one.
    EXPECT_EQ(EscapeAmpersands("80&90 Drum & Bass &"), "80&&90 Drum && Bass &&");
}

TEST_F(Menu, ItemFollowsItsAction) {
    CAction action(&count_);
    action.GetInfo().SetName("Run");
    action.SetEnabled(false);
    EXPECT_EQ(menu_->AddCommandItem(&action, false), 0);
    EXPECT_EQ(GetState(0), MFS_DISABLED);
    // Return on a disabled item leaves the menu open, so Escape is needed to end the call.
    EXPECT_EQ(Choose({VK_DOWN, VK_RETURN, VK_ESCAPE}), -1);
    action.SetEnabled(true);
    EXPECT_EQ(GetState(0), 0U);
    EXPECT_EQ(Choose({VK_DOWN, VK_RETURN}), 0);
    EXPECT_EQ(runs_, 1);
    menu_->Clear(true);
    action.SetEnabled(false); // must not affect the menu, which has been cleared
    EXPECT_EQ(GetMenuItemCount(menu_->GetHandle()), 0);
}

TEST_F(Menu, ItemsMoveUpWhenAnEarlierOneIsRemoved) {
    CAction action(&count_);
    menu_->AddItem("a");
    menu_->AddCommandItem(&action, false);
    menu_->RemoveItem(0);
    EXPECT_EQ(menu_->FindItem(action), 0);
    action.SetEnabled(false);
    EXPECT_EQ(GetState(0), MFS_DISABLED);
    action.SetEnabled(true);
    EXPECT_EQ(Choose({VK_DOWN, VK_RETURN}), 0);
    EXPECT_EQ(runs_, 1);
    menu_->RemoveItem(0);
    EXPECT_EQ(menu_->FindItem(action), -1);

    menu_->AddItem("a");
    menu_->AddCommandItem(&action, false);
    action.SetEnabled(false);
    menu_->MoveItem(1, 0);
    EXPECT_EQ(menu_->FindItem(action), 0);
    EXPECT_EQ(GetState(0), MFS_DISABLED);
    EXPECT_EQ(GetState(1), 0U);
    // The menu outlives the local action, so its item has to go first.
    menu_->Clear(false);
}

TEST_F(Menu, ReturnsTheIndexWithinTheSubMenu) {
    CMenu kept("Kept");
    kept.AddItem("x");
    auto* owned = new CMenu("Owned");
    owned->AddItem("y");
    owned->AddCommandItem(new CAction(&count_), true);
    menu_->AddItem("a");
    menu_->AddSubMenu(&kept, false);
    menu_->AddSubMenu(owned, true);
    // Up wraps round to the last entry, Owned at 2; Right opens it at y, and Down reaches the
    // command. The result is 1, the place in the submenu, not 2.
    EXPECT_EQ(Choose({VK_UP, VK_RIGHT, VK_DOWN, VK_RETURN}), 1);
    EXPECT_EQ(runs_, 1);

    menu_->Clear(false);
    EXPECT_EQ(GetMenuItemCount(kept.GetHandle()), 1);
    menu_->AddSubMenu(&kept, false);
    // Unlike Clear(false), this also empties a submenu that the menu does not own.
    menu_->Clear(true);
    EXPECT_EQ(GetMenuItemCount(kept.GetHandle()), 0);
}

// For example, the menu of presets is rebuilt by the action that loads a preset.
TEST_F(Menu, ActionMayDestroyTheMenu) {
    Core::CFunctionCommand clear([this] { menu_->Clear(true); });
    Core::CFunctionCommand end([this] { menu_.reset(); });
    menu_->AddItem("a");
    menu_->AddCommandItem(new CAction(&clear), true);
    // The command has emptied the menu by the time Show returns, but the chosen index is still
    // reported.
    EXPECT_EQ(Choose({VK_UP, VK_RETURN}), 1);
    menu_->AddCommandItem(new CAction(&end), true);
    EXPECT_EQ(Choose({VK_UP, VK_RETURN}), 0);
    EXPECT_FALSE(menu_);
}

TEST_F(Menu, MayBeDestroyedWhileItIsOpen) {
    menu_->AddCommandItem(new CAction(&count_), true);
    // Runs once the menu is open, ahead of the keys, so none of them can choose the item.
    Then([this] { menu_.reset(); });
    EXPECT_EQ(Choose({VK_DOWN, VK_RETURN, VK_ESCAPE}), -1);
    EXPECT_EQ(runs_, 0);
}

} // namespace
