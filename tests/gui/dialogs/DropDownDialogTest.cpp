/*
 * Operates a dialog with a drop-down list by keyboard alone and checks the index that its callback
 * gets, or -1 if the user cancels or there are no entries. Run builds a new dialog for each case,
 * so no selection carries over.
 */
#include "gui/dialogs/DropDownDialog.h"

#include "platform/display/Headless.h"
#include "platform/window/Input.h"

#include <gtest/gtest.h>

namespace Ardel::GUI {
namespace {

using namespace platform::headless;

class DropDownDialog : public testing::Test {
protected:
    DropDownDialog() {
        Start();
        owner.SetSize({600, 400});
        owner.CreateNativeWindow(nullptr);
    }
    // Opens the dialog, types the keys and returns the dialog's answer, if there is one.
    std::optional<int> Run(std::initializer_list<int> keys,
                           std::vector<const char*> entries = {"One", "Two", "Three"}) {
        const auto dialog = std::make_shared<CDropDownDialog>();
        dialog->SetTitle("Plug-ins");
        dialog->SetPrompt("Please select the plug-in to insert:");
        for (const char* entry : entries)
            dialog->AddEntry(entry);
        EXPECT_TRUE(dialog->CreateIn(owner));
        std::optional<int> answer;
        dialog->RunDialog([&answer, dialog](int selection) { answer = selection; });
        for (const int key : keys)
            TypeKey(key);
        RunUntilIdle();
        EXPECT_TRUE(owner.IsEnabled());
        // The callback holds a reference to the dialog, so a count of 1 shows that the dialog has
        // let go of the callback. Otherwise the two would keep each other alive.
        EXPECT_EQ(dialog.use_count(), 1);
        return answer;
    }

    CFrameWindow owner;
};

TEST_F(DropDownDialog, ReturnsTheSelection) {
    EXPECT_EQ(Run({VK_RETURN}), 0);
    // Two steps down select index 2, Tab goes to the confirming button and Space presses it.
    EXPECT_EQ(Run({VK_DOWN, VK_DOWN, VK_TAB, VK_SPACE}), 2);
    EXPECT_EQ(Run({VK_DOWN, VK_TAB, VK_TAB, VK_SPACE}), -1) << "Cancel";
    EXPECT_EQ(Run({VK_DOWN, VK_TAB, VK_TAB, VK_RETURN}), -1);
    EXPECT_EQ(Run({VK_DOWN, VK_ESCAPE}), -1);
    EXPECT_EQ(Run({VK_RETURN}, {}), -1) << "without entries";
}

} // namespace
} // namespace Ardel::GUI
