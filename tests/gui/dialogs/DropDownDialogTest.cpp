#include "gui/dialogs/DropDownDialog.h"

#include "gui/ModalCall.h"
#include "platform/display/Headless.h"
#include "platform/window/Input.h"

#include <gtest/gtest.h>

namespace Ardel::GUI {
namespace {

using namespace platform::headless;

struct Answer {
    bool confirmed;
    int selection;
    bool operator==(const Answer&) const = default;
};

class DropDownDialog : public testing::Test {
protected:
    DropDownDialog() {
        Start();
        owner.SetSize({600, 400});
        owner.CreateNativeWindow(nullptr);
    }
    // What comes of the keys that are pressed, or of what is done meanwhile.
    Answer Run(std::initializer_list<int> keys, std::function<void()> then = {},
               std::vector<const char*> entries = {"One", "Two", "Three"}) {
        CDropDownDialog dialog;
        dialog.SetTitle("Plug-ins");
        dialog.SetPrompt("Please select the plug-in to insert:");
        for (const char* entry : entries)
            dialog.AddEntry(entry);
        EXPECT_TRUE(dialog.CreateIn(owner));
        for (const int key : keys)
            TypeKey(key);
        if (then) Then(then);
        Answer answer{};
        answer.confirmed = dialog.RunDialog(answer.selection);
        EXPECT_TRUE(owner.IsEnabled());
        return answer;
    }

    CFrameWindow owner;
};

TEST_F(DropDownDialog, AnswersTheChoice) {
    EXPECT_EQ(Run({VK_RETURN}), (Answer{true, 0}));
    EXPECT_EQ(Run({VK_DOWN, VK_DOWN, VK_TAB, VK_SPACE}), (Answer{true, 2}));
    EXPECT_EQ(Run({VK_DOWN, VK_TAB, VK_TAB, VK_SPACE}), (Answer{false, -1})) << "Cancel";
    EXPECT_EQ(Run({VK_DOWN, VK_TAB, VK_TAB, VK_RETURN}), (Answer{false, -1}));
    EXPECT_EQ(Run({VK_DOWN, VK_ESCAPE}), (Answer{false, -1}));
    EXPECT_EQ(Run({VK_RETURN}, {}, {}), (Answer{true, -1})) << "without entries";
}

TEST_F(DropDownDialog, IsCancelledWithItsOwner) {
    EXPECT_EQ(Run({}, [this] { CModalCall::CancelOver(owner.GetHandle()); }), (Answer{false, -1}));
}

} // namespace
} // namespace Ardel::GUI
