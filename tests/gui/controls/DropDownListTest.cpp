/*
 * Operates a drop-down list with mouse and keys in a headless window and compares the events it
 * reports with an expected string. Changes made by the program are not reported, whereas the
 * user's choices are, with the confirmation ahead of the new index. The list may be destroyed from
 * its own event.
 */
#include "gui/controls/DropDownList.h"

#include "gui/window/Window.h"
#include "platform/display/Headless.h"
#include "platform/window/Input.h"

#include <gtest/gtest.h>

namespace Ardel::GUI::Widgets {
namespace {

using namespace platform::headless;

class List : public CDropDownListWidgetBase, private IDropDownListEventsHandler {
public:
    // Empties the log as well, so each check sees only what happened since the previous one.
    std::string Take() { return std::exchange(log_, {}); }
    std::function<void()> onConfirmed;

private:
    IDropDownListEventsHandler& GetEventsHandler() override { return *this; }
    void OnSelectionConfirmed() override {
        log_ += "confirmed ";
        // This may delete the list, so the log is written first and no member is used afterwards.
        if (onConfirmed) onConfirmed();
    }
    void OnSelectionChanged(int index) override { log_ += std::to_string(index) + " "; }
    void OnSelectionCancelled() override { log_ += "cancelled "; }

    std::string log_;
};

class DropDownList : public testing::Test {
protected:
    DropDownList() {
        Start();
        window.SetSize({300, 200});
        window.CreateNativeWindow(nullptr);
        list->SetSize({100, 20});
        list->Create(window.GetContent());
        for (const char* text : {"a", "b", "c"})
            list->AddItem(text);
        RunUntilIdle();
    }
    void Press(std::initializer_list<int> keys) {
        for (const int key : keys)
            TypeKey(key);
        RunUntilIdle();
    }

    CFrameWindow window;
    std::unique_ptr<List> list = std::make_unique<List>();
};

TEST_F(DropDownList, KeepsItems) {
    EXPECT_EQ(list->GetSelection(), -1);
    EXPECT_EQ(list->InsertItem(1, "between"), 1);
    EXPECT_EQ(list->GetItemCount(), 4);
    list->SetSelection(1);
    // Inserting ahead of the selection moves it from 1 to 2, and the two deletions move it back to
    // 0. DeleteItem returns the number of items left, 4 and then 3.
    list->InsertItem(0, "first");
    EXPECT_EQ(list->GetSelection(), 2) << "the same item stays selected";
    EXPECT_EQ(list->DeleteItem(0), 4);
    EXPECT_EQ(list->DeleteItem(0), 3);
    EXPECT_EQ(list->GetSelection(), 0);
    list->ClearItems();
    EXPECT_EQ(list->GetItemCount(), 0);
    EXPECT_EQ(list->Take(), "") << "only the user's choices are reported";
}

TEST_F(DropDownList, ReportsHowAChoiceEnds) {
    const Core::C2DPoint corner = list->GetScreenPosition();
    Click(corner.x + 10, corner.y + 10);
    // The first Down selects 0 and the second 1; only the final choice is reported.
    Press({VK_DOWN, VK_DOWN, VK_RETURN});
    EXPECT_EQ(list->Take(), "confirmed 1 ");
    Press({VK_F4, VK_DOWN, VK_ESCAPE});
    EXPECT_EQ(list->Take(), "cancelled ");
    EXPECT_EQ(list->GetSelection(), 1);
    // In a closed list, an arrow key confirms its choice at once.
    Press({VK_DOWN});
    EXPECT_EQ(list->Take(), "confirmed 2 ");
}

TEST_F(DropDownList, MayBeDestroyedWhenAChoiceIsConfirmed) {
    // Ends only the native window, so the same object can be created again below.
    list->onConfirmed = [this] { list->Destroy(); };
    list->SetFocus(true);
    Press({VK_F4, VK_DOWN, VK_RETURN});
    EXPECT_FALSE(list->IsCreated());
    list->onConfirmed = [this] { list.reset(); };
    list->Create(window.GetContent());
    list->AddItem("a");
    list->SetFocus(true);
    Press({VK_DOWN});
    EXPECT_FALSE(list);
}

TEST_F(DropDownList, KeepsItsFont) {
    Graphics::CSharedFont font(Graphics::GetDefaultFont());
    font.SetHeight(-30);
    const int height = list->GetSize().height;
    list->SetFont(font);
    EXPECT_EQ(list->GetFont().GetHeight(), -30);
    EXPECT_GT(list->GetSize().height, height);
    const int tall = list->GetSize().height;
    // The new native window must be given the stored font, or the height would not stay the same.
    list->Create(window.GetContent());
    EXPECT_EQ(list->GetSize().height, tall);
}

} // namespace
} // namespace Ardel::GUI::Widgets
