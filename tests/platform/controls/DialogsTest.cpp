/*
 * Drives the file dialogs and message boxes by simulated keys and mouse input on the headless
 * display. Dialogs don't block: they return their window at once and report the answer to a
 * callback while messages are handled. Tests therefore queue their input first, with TypeText,
 * TypeKey or Then, and it takes effect when Ask or OpenMessage opens the dialog and runs the
 * messages. Then queues a function between the inputs, for steps that need the open dialog, such
 * as clicks relative to its position. Positions in pixels and numbers of Tab presses depend on the
 * layout of the dialogs.
 */
#include "platform/Rect.h"
#include "platform/dialogs/FileDialog.h"
#include "platform/dialogs/Question.h"
#include "tests/TestFolder.h"
#include "tests/platform/controls/Desktop.h"
#include "tests/platform/demo/DemoWindow.h"

#include <set>

namespace {

namespace fs = std::filesystem;
namespace headless = platform::headless;
using Purpose = platform::FileQuestion::Purpose;

class DialogTest : public DesktopTest {
protected:
    // With the filter for presets, the list shows Grüße, A.PRESET and b.preset, in this order.
    // Many tests count rows on this basis, so another file here would shift them.
    void SetUp() override {
        DesktopTest::SetUp();
        for (const char* name : {"b.preset", "A.PRESET", "notes.txt", "Grüße/innen.preset"})
            files.Write(name, "x");
    }

    // Opens a dialog, which receives the keys that the test has typed before. Returns the chosen path
    // relative to `folder`, or an empty string if the dialog was cancelled.
    std::string Ask(Purpose purpose, const std::string& suggestion = "") {
        platform::FileQuestion question;
        question.purpose = purpose;
        question.folder = folder;
        question.file = suggestion;
        question.filters = {{"Presets", "*.preset"}, {"All", "*.*"}};
        question.extension = "preset";
        std::optional<std::string> path;
        bool ended = false;
        // Returns before the user has answered. The callback receives no path if the dialog was
        // cancelled, so a separate flag shows that it was called at all.
        const HWND dialog = platform::AskForFile(window, question, [&](const auto& chosen) {
            path = chosen;
            ended = true;
        });
        constexpr const char* titles[] = {"Open", "Save as", "Choose a folder"};
        // The titles follow the order of the values of Purpose. This also shows that the dialog,
        // and not its owner, is active before the keys are handled.
        EXPECT_EQ(Text(GetActiveWindow()), titles[static_cast<int>(purpose)]);
        // Handles the queued input. It has to answer the dialog completely, or else the next check
        // fails.
        headless::RunUntilIdle();
        EXPECT_TRUE(ended);
        DestroyWindow(dialog); // does nothing unless the test fails
        EXPECT_TRUE(IsWindowEnabled(window));
        // Choosing the start folder itself gives ".", which differs from the empty text for a
        // cancelled dialog.
        return path ? fs::path(*path).lexically_relative(folder) : "";
    }
    // The answer is ignored. A test that wants the message closed on return must have queued a key
    // for it.
    void OpenMessage(const std::string& text, HWND owner) {
        platform::Ask(owner, text, "Title", MB_ICONWARNING, {}, 0, [](int) {});
        headless::RunUntilIdle();
    }
    static void TypeKeys(std::initializer_list<int> keys) {
        for (int key : keys)
            headless::TypeKey(key);
    }
    const CTestFolder files;
    const fs::path folder = files.path;
};

TEST_F(DialogTest, Open) {
    // No dialog is open yet. The text waits in the queue until Ask has opened one, whose file name
    // has the focus at first.
    headless::TypeText("b.preset");
    TypeKeys({VK_RETURN});
    EXPECT_EQ(Ask(Purpose::Open), "b.preset");

    TypeKeys({VK_ESCAPE});
    EXPECT_EQ(Ask(Purpose::Open), "");

    headless::TypeText("b"); // the extension is added
    TypeKeys({VK_RETURN});
    EXPECT_EQ(Ask(Purpose::Open), "b.preset");

    headless::TypeText("missing"); // opens an error message, and then returns to the dialog
    TypeKeys({VK_RETURN, VK_RETURN, VK_ESCAPE});
    EXPECT_EQ(Ask(Purpose::Open), "");

    headless::TypeText("Grüße"); // the dialog then shows the content of this folder
    TypeKeys({VK_RETURN});
    headless::TypeText("innen.preset");
    TypeKeys({VK_RETURN});
    EXPECT_EQ(Ask(Purpose::Open), "Grüße/innen.preset");
}

// The Tab key moves from the file name to the filter, "Open", "Cancel", the folder, "Up", the places and the
// list. The list contains the sub-folder and the files that match the filter, regardless of case.
TEST_F(DialogTest, OpenFromTheList) {
    // Seven Tabs lead to the list. The first Down selects the sub-folder, and the second selects
    // A.PRESET.
    TypeKeys({VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_DOWN, VK_DOWN, VK_RETURN});
    EXPECT_EQ(Ask(Purpose::Open), "A.PRESET");
    // Here Return opens the sub-folder. The focus stays in the list, so one more Down selects the
    // only file in it.
    TypeKeys(
        {VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_DOWN, VK_RETURN, VK_DOWN, VK_RETURN});
    EXPECT_EQ(Ask(Purpose::Open), "Grüße/innen.preset");
}

TEST_F(DialogTest, OpenFromAnotherFolderOrWithAnotherFilter) {
    const auto pressTab = [](int times) {
        for (; times > 0; --times)
            headless::TypeKey(VK_TAB);
    };
    // One Tab and six more make the seven that lead to the list. With all files shown, notes.txt
    // comes last, where End finds it.
    pressTab(1); // the filter
    TypeKeys({VK_DOWN});
    pressTab(6); // the list, which now contains all files
    TypeKeys({VK_END, VK_RETURN});
    EXPECT_EQ(Ask(Purpose::Open), "notes.txt");

    for (const bool usesButton : {true, false}) {
        headless::TypeText("Grüße/"); // the slash makes no difference
        TypeKeys({VK_RETURN});
        // The dialog has eight stops for Tab, so the two numbers of each round add up to 8 and
        // lead back to the name: 5 + 3 with the button, and 4 + 4 with the list of parents.
        pressTab(usesButton ? 5 : 4); // "Up", or the list that contains the folder and its parents
        TypeKeys({usesButton ? VK_SPACE : VK_DOWN});
        pressTab(usesButton ? 3 : 4); // the name
        headless::TypeText("b");
        TypeKeys({VK_RETURN});
        EXPECT_EQ(Ask(Purpose::Open), "b.preset");
    }

    // An absolute path works as well, and gets the extension like a plain name.
    headless::TypeText((folder / "Grüße" / "innen").string());
    TypeKeys({VK_RETURN});
    EXPECT_EQ(Ask(Purpose::Open), "Grüße/innen.preset");

    // The rows are 20 pixels high and the first is hit at 64. The second file is in the third row,
    // after the sub-folder: 64 + 2 * 20 = 104.
    headless::Then([] { // double-clicks the second file
        RECT dialog{};
        GetWindowRect(GetActiveWindow(), &dialog);
        for (int click = 0; click < 2; ++click)
            headless::Click(dialog.left + 250, dialog.top + 104);
    });
    EXPECT_EQ(Ask(Purpose::Open), "b.preset");
}

TEST_F(DialogTest, ButtonOpensTheFolderThatWasClickedUnlessANameWasTypedAfterwards) {
    const struct {
        Purpose purpose;
        const char *suggestion, *typed, *expected;
    } cases[] = {{Purpose::Open, "innen.preset", "", "Grüße/innen.preset"},
                 {Purpose::Save, "new", "", "Grüße/new.preset"},
                 {Purpose::Save, "new", "er", "newer.preset"}};
    // Without typed text, the first press opens the clicked folder and the second accepts the
    // suggested name there. Typing makes the name count again, so a single press saves in the
    // folder that was shown before.
    for (const auto& [purpose, suggestion, typed, expected] : cases) {
        headless::Then([typed = typed] {
            RECT dialog{};
            GetWindowRect(GetActiveWindow(), &dialog);
            const auto pressButton = [&] { headless::Click(dialog.right - 130, dialog.bottom - 25); };
            headless::Click(dialog.left + 250, dialog.top + 64); // the first item, which is the sub-folder
            if (*typed) {
                // The click puts the cursor behind "new", so that "er" extends the name to "newer"
                // instead of replacing it.
                headless::Click(dialog.right - 50, dialog.bottom - 62); // after the suggested name
                headless::TypeText(typed);
            } else {
                pressButton(); // opens the folder
            }
            pressButton();
        });
        EXPECT_EQ(Ask(purpose, suggestion), expected);
    }
}

TEST_F(DialogTest, OpenFromALongList) {
    // Both folders get 50 more files, so that either list is longer than the dialog and has to
    // scroll.
    for (int i = 10; i < 60; ++i)
        for (const std::string parent : {"", "Grüße/"})
            files.Write(parent + "file " + std::to_string(i) + ".preset", "x");
    RECT dialog{};
    // Drags the thumb from the top of the bar to the lower edge of the dialog. It also measures
    // the dialog, so it must run before pressOpen and the clicks that use the same rectangle.
    const auto scrollToTheEnd = [&] {
        GetWindowRect(GetActiveWindow(), &dialog);
        headless::MoveMouse(dialog.right - 17, dialog.top + 60); // the thumb of the scroll bar
        headless::PressButton();
        headless::MoveMouse(dialog.right - 17, dialog.bottom);
        headless::ReleaseButton();
    };
    const auto pressOpen = [&] { headless::Click(dialog.right - 130, dialog.bottom - 25); };
    headless::Then([&] {
        scrollToTheEnd();
        headless::Click(dialog.left + 250, dialog.bottom - 96); // the last file
        pressOpen();
    });
    EXPECT_EQ(Ask(Purpose::Open), "file 59.preset");

    // The list is scrolled to its end before the folder changes. The new content must start at its
    // top again, where "file 10" comes before "innen". If the old position were kept, the click
    // would hit a later file.
    headless::Then([&] {
        scrollToTheEnd();
        headless::TypeText("Grüße");
        TypeKeys({VK_RETURN});
        headless::Click(dialog.left + 250, dialog.top + 64); // the first file of the other folder
        pressOpen();
    });
    EXPECT_EQ(Ask(Purpose::Open), "Grüße/file 10.preset");
}

// Resizes each kind of dialog and checks that its controls don't overlap, reach the margins and
// give the remaining height to the list.
TEST_F(DialogTest, FileDialogUsesItsWholeSize) {
    for (const Purpose purpose : {Purpose::Open, Purpose::Save, Purpose::Folder}) {
        platform::FileQuestion question;
        question.purpose = purpose;
        question.filters = {{"All", "*.*"}};
        const HWND dialog = platform::AskForFile(window, question, [](const auto&) {});
        for (const auto& [width, height] : {std::pair(720, 480), {780, 550}, {600, 300}}) {
            headless::PlaceByUser(dialog, 10, 10, width, height);
            headless::RunUntilIdle();
            std::vector<RECT> controls;
            // Collects the places of all child windows in screen coordinates, like the position
            // given to PlaceByUser.
            for (HWND child = GetWindow(dialog, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
                GetWindowRect(child, &controls.emplace_back());
            LONG right = 0, bottom = 0, highest = 0;
            for (const RECT& control : controls) {
                right = std::max(right, control.right);
                bottom = std::max(bottom, control.bottom);
                highest = std::max(highest, platform::Height(control));
                // Compares each control with all others. Two of them are apart if their
                // intersection has no width.
                for (const RECT& other : controls)
                    EXPECT_TRUE(&control == &other ||
                                platform::Width(platform::Intersect(control, other)) == 0)
                        << "controls " << &control - &controls[0] << " and " << &other - &controls[0];
            }
            // The dialog begins at 10 and has a margin of 12 pixels. At 720 x 480, the controls
            // end at 10 + 720 - 12 = 718 and 10 + 480 - 12 = 478.
            EXPECT_EQ(right, 10 + width - 12);
            EXPECT_EQ(bottom, 10 + height - 12);
            // The parts above and below the list need 132 pixels at any size, so the list is 348
            // high in a dialog of 480.
            EXPECT_EQ(highest, height - 132) << "the list of files";
        }
        DestroyWindow(dialog);
    }
}

TEST_F(DialogTest, SortsNumbersInNamesByTheirValue) {
    for (const char* name : {"c 10.preset", "C 9.preset", "c 010b.preset"})
        files.Write(name, "x");
    // Rows 1 to 3 are the sub-folder, A.PRESET and b.preset. Then 9 comes before 10, although "1"
    // sorts before "9" as text. 10 and 010 have the same value, so the rest of the name decides,
    // and "." comes before "b".
    for (const auto& [rows, expected] :
         {std::pair(4, "C 9.preset"), std::pair(5, "c 10.preset"), std::pair(6, "c 010b.preset")}) {
        TypeKeys({VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_TAB});
        for (int row = 0; row < rows; ++row)
            headless::TypeKey(VK_DOWN);
        headless::TypeKey(VK_RETURN);
        EXPECT_EQ(Ask(Purpose::Open), expected);
    }
}

TEST_F(DialogTest, SaveInANewFolder) {
    TypeKeys({VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_RETURN}); // "New folder"
    headless::TypeText("Mine");
    TypeKeys({VK_RETURN}); // creates the folder; the next keys enter the file name
    headless::TypeText("new");
    TypeKeys({VK_RETURN});
    EXPECT_EQ(Ask(Purpose::Save), "Mine/new.preset");
    EXPECT_TRUE(fs::is_directory(folder / "Mine"));
}

TEST_F(DialogTest, Save) {
    headless::TypeText("new");
    TypeKeys({VK_RETURN});
    EXPECT_EQ(Ask(Purpose::Save), "new.preset") << "need not exist";

    // ".2" is not taken for the extension of the file, so the usual one is still added.
    headless::TypeText("v1.2");
    TypeKeys({VK_RETURN});
    EXPECT_EQ(Ask(Purpose::Save), "v1.2.preset");

    headless::TypeText("b");
    // b.preset exists, so the first Return leads to a question. After it is declined, the file
    // dialog is still open and needs Escape.
    TypeKeys({VK_RETURN, VK_RETURN, VK_ESCAPE}); // the second Return declines to replace the file
    EXPECT_EQ(Ask(Purpose::Save), "");

    headless::TypeText("b");
    // Tab moves from the button that declines to the one that replaces the file.
    TypeKeys({VK_RETURN, VK_TAB, VK_RETURN});
    EXPECT_EQ(Ask(Purpose::Save), "b.preset");

    // Another program removes the sub-folder. The user double-clicks it, since it is still in the list.
    headless::Then([this] {
        // This runs while the dialog is open, after it has read the folder, so its list still has
        // a row for the removed folder.
        fs::remove_all(folder / "Grüße");
        RECT dialog{};
        GetWindowRect(GetActiveWindow(), &dialog);
        for (int click = 0; click < 2; ++click)
            headless::Click(dialog.left + 250, dialog.top + 64);
        TypeKeys({VK_RETURN, VK_TAB}); // closes the warning, and moves to the name
        headless::TypeText("new");
        TypeKeys({VK_RETURN});
    });
    EXPECT_EQ(Ask(Purpose::Save), "new.preset") << "in the folder that the dialog still shows";
}

// The dialog opens in the folder of the suggested file. The name stays while the user opens another folder.
TEST_F(DialogTest, SaveUnderTheSuggestedName) {
    // The suggestion can be relative to the start folder or absolute. Return alone accepts it, and
    // the extension is added.
    for (const std::string& suggestion : {std::string("Grüße/new"), (folder / "Grüße" / "new").string()}) {
        TypeKeys({VK_RETURN});
        EXPECT_EQ(Ask(Purpose::Save, suggestion), "Grüße/new.preset");
    }
    // The suggested name is selected when the dialog opens, so typing replaces it, while its
    // folder Grüße is kept.
    headless::TypeText("other"); // replaces the suggestion
    TypeKeys({VK_RETURN});
    EXPECT_EQ(Ask(Purpose::Save, "Grüße/new"), "Grüße/other.preset");

    headless::Then([] { // double-clicks the first item, which is the sub-folder
        RECT dialog{};
        GetWindowRect(GetActiveWindow(), &dialog);
        for (int click = 0; click < 2; ++click)
            headless::Click(dialog.left + 250, dialog.top + 64);
        // After the double-click the list has the focus. It is the last stop, so one Tab leads on
        // to the name, which still holds the suggestion.
        TypeKeys({VK_TAB, VK_RETURN});
    });
    EXPECT_EQ(Ask(Purpose::Save, "new"), "Grüße/new.preset");
}

// When asking for a folder, the list has the focus first. With nothing selected, the button
// chooses the folder that is shown, hence ".", and after Down it chooses the selected sub-folder.
TEST_F(DialogTest, Folder) {
    const auto ask = [this](std::initializer_list<int> keys) {
        TypeKeys(keys);
        return Ask(Purpose::Folder);
    };
    EXPECT_EQ(ask({VK_ESCAPE}), "");
    EXPECT_EQ(ask({VK_TAB, VK_RETURN}), ".");
    EXPECT_EQ(ask({VK_DOWN, VK_TAB, VK_RETURN}), "Grüße");
}

TEST_F(DialogTest, ExpandsTheHomeFolderAndIgnoresMissingFolders) {
    // Opens the dialog at the given folder and accepts it with Return, so the result shows where
    // the dialog really began. The callback writes to a local variable, which is still alive
    // because the messages are handled before the function returns.
    const auto beginAt = [this](const std::string& start) {
        platform::FileQuestion question;
        question.purpose = Purpose::Folder;
        question.folder = start;
        fs::path path;
        platform::AskForFile(window, question, [&](const auto& chosen) { path = chosen.value_or(""); });
        TypeKeys({VK_RETURN});
        headless::RunUntilIdle();
        return path;
    };
    // Copies the value, because the pointer from getenv may become invalid when the variable is
    // changed.
    const std::string home = std::getenv("HOME");
    setenv("HOME", folder.c_str(), true);
    EXPECT_EQ(beginAt("~/Grüße"), folder / "Grüße");
    // A missing folder must lead to the same place as no folder at all.
    EXPECT_EQ(beginAt("no such folder"), beginAt(""));
    setenv("HOME", home.c_str(), true);
}

TEST_F(DialogTest, TabSkipsDisabledControls) {
    const HWND question = platform::Ask(window, "Text", "", 0, {"Yes", "No", "Cancel"}, 0, [](int) {});
    // Returns the text of the button that has the focus after the key. At first this is "Yes", so
    // the first Tab leads to "No".
    const auto press = [](int key) {
        headless::TypeKey(key);
        headless::RunUntilIdle();
        return Text(GetFocus());
    };
    EXPECT_EQ(press(VK_TAB), "No");
    const HWND no = GetFocus();
    EXPECT_EQ(press(VK_TAB), "Cancel");
    const HWND cancel = GetFocus();
    // From now on, moves in both directions must jump over "No", by Tab, by the arrow keys and by
    // Shift with Tab.
    EnableWindow(no, FALSE);
    EXPECT_EQ(press(VK_TAB), "Yes");
    EXPECT_EQ(press(VK_TAB), "Cancel");
    EXPECT_EQ(press(VK_LEFT), "Yes");
    EXPECT_EQ(press(VK_RIGHT), "Cancel");
    headless::PressKey(VK_SHIFT);
    EXPECT_EQ(press(VK_TAB), "Yes");
    headless::ReleaseKey(VK_SHIFT);
    EnableWindow(cancel, FALSE);
    // Now all three buttons are disabled, including the one with the focus. The search for the
    // next button must end without a result and leave the focus where it is.
    EnableWindow(GetFocus(), FALSE);
    EXPECT_EQ(press(VK_TAB), "Yes") << "no control can take the focus";
    DestroyWindow(question);
}

TEST_F(DialogTest, MessageReportsItsAnswer) {
    // Without any button texts, the message offers a single button.
    const std::vector<std::string> onlyOk, two{"Yes", "No"};
    // Reported if the message ends without a choice between its buttons. With a single button
    // there is nothing to choose, so its close box counts as that button, number 0.
    constexpr int none = -1;
    const struct {
        const char* what;
        const std::vector<std::string>& buttons;
        std::function<void()> act;
        int expected;
    } cases[] = {
        {"the first button is the default", two, [] { headless::TypeKey(VK_RETURN); }, 0},
        {"Escape", two, [] { headless::TypeKey(VK_ESCAPE); }, none},
        {"close box", two, [] { headless::CloseBox(GetActiveWindow()); }, none},
        {"close box without a choice", onlyOk, [] { headless::CloseBox(GetActiveWindow()); }, 0},
        {"click on the last button", two,
         [] {
             RECT dialog{};
             GetWindowRect(GetActiveWindow(), &dialog);
             headless::Click(dialog.right - 30, dialog.bottom - 25);
         },
         1},
        {"no answer in time", two, [] { headless::AdvanceClock(1); }, none},
    };
    for (const auto& [what, buttons, act, expected] : cases) {
        std::optional<int> answer;
        const HWND message =
            platform::Ask(window, "Text", "Title", 0, buttons, 5000, [&](int pressed) { answer = pressed; });
        // The message waits for 5000 ms. After 4999 it must still be open, which is also what
        // allows the last case to end it by one more millisecond.
        headless::AdvanceClock(4999);
        headless::RunUntilIdle();
        EXPECT_FALSE(answer) << what;
        act();
        headless::RunUntilIdle();
        // An answer that was never given differs from all numbers, including -1, so a missing
        // callback fails here.
        EXPECT_EQ(answer, expected) << what;
        DestroyWindow(message); // does nothing unless the test fails
    }
}

TEST_F(DialogTest, MessageCanBeCopied) {
    const HWND message =
        platform::Ask(window, "Can't save.", "Error", 0, {"&Retry", "Cancel"}, 0, [](int) {});
    TypeWith(VK_CONTROL, 'C');
    const std::string line = "---------------------------\r\n";
    // The copy has the title, the text and the buttons between lines of dashes. The & that marks
    // the access key of "Retry" is left out.
    EXPECT_EQ(OnClipboard(),
              line + "Error\r\n" + line + "Can't save.\r\n" + line + "Retry   Cancel   \r\n" + line);
    // Copying doesn't close the message.
    DestroyWindow(message);
}

TEST_F(DialogTest, LongMessageCanBeScrolled) {
    std::string text;
    for (int line = 0; line < 100; ++line)
        text += "line " + std::to_string(line) + "\n";
    const HWND message = platform::Ask(window, text, "", 0, {}, 0, [](int) {});
    RECT dialog{}, pane{};
    GetWindowRect(message, &dialog);
    // The first child is the pane with the text, and its scroll bar is at the right edge.
    GetWindowRect(GetWindow(message, GW_CHILD), &pane);
    // Moves the mouse to the same place before each picture, so that two pictures differ only by
    // the scrolled text and not by a control under the mouse.
    const auto look = [&] {
        headless::MoveMouse(dialog.left + 5, dialog.bottom - 5); // the wheel scrolls the text from there, too
        headless::RunUntilIdle();
        return headless::Screenshot(message).pixels;
    };
    const auto key = [](int code) { return [code] { headless::TypeKey(code); }; };
    const auto turn = [](int notches) { return [notches] { headless::TurnWheel(notches); }; };
    const auto click = [&](LONG y) { return [=] { headless::Click(pane.right - 5, y); }; };
    // Each step scrolls away from the start and back again. The last two click the arrows at the
    // ends of the bar, and the track between an arrow and the thumb.
    const std::pair<std::function<void()>, std::function<void()>> thereAndBack[] = {
        {key(VK_DOWN), key(VK_UP)},
        {key(VK_NEXT), key(VK_PRIOR)},
        {key(VK_END), key(VK_HOME)},
        {turn(-1), turn(1)},
        {click(pane.bottom - 5), click(pane.top + 5)},
        {click(pane.bottom - 25), click(pane.top + 20)},
    };
    const auto start = look();
    std::set<std::vector<uint32_t>> looks{start};
    for (const auto& [there, back] : thereAndBack) {
        there();
        const auto scrolled = look();
        EXPECT_FALSE(scrolled == start) << "step " << &there - &thereAndBack[0].first;
        looks.insert(scrolled);
        back();
        EXPECT_TRUE(look() == start) << "step " << &there - &thereAndBack[0].first;
    }
    // The start, one line, one page, the end and one notch of the wheel make 5 pictures. The
    // arrows must repeat the picture of one line, and the track that of one page, so they add
    // none.
    EXPECT_EQ(looks.size(), 5u) << "the arrows and the track do the same as keys";
    DestroyWindow(message);
}

TEST_F(DialogTest, IsModal) {
    HWND edit = Add("Edit", 0, {10, 10, 100, 30});
    SetFocus(edit);
    // Runs while the message is open, because it is queued before Escape, which then closes the
    // message.
    headless::Then([this] {
        EXPECT_FALSE(IsWindowEnabled(window));
        EXPECT_NE(GetActiveWindow(), window);
    });
    headless::TypeKey(VK_ESCAPE);
    OpenMessage("Rock & Roll", window);
    EXPECT_TRUE(IsWindowEnabled(window));
    EXPECT_EQ(GetActiveWindow(), window);
    // The focus must return to the control that had it, not just to the window.
    EXPECT_EQ(GetFocus(), edit);
    // The owner is destroyed while its message is open. OpenMessage must still return, and
    // TearDown accepts that the window is gone.
    headless::Then([this] { DestroyWindow(window); });
    OpenMessage("The owner dies", window);
    EXPECT_FALSE(IsWindow(window));
}

// Whichever dialog was opened first, each can be answered immediately, and then enables its own owner again.
TEST_F(DialogTest, DialogsOfTwoWindowsAreIndependent) {
    const HWND other = CreateWindowExA(0, "Static", "", WS_POPUP | WS_VISIBLE, 500, 100, 200, 300, nullptr,
                                       nullptr, nullptr, nullptr);
    for (const bool firstEndsFirst : {true, false}) {
        std::vector<HWND> answered;
        const auto ask = [&](HWND owner) {
            return platform::Ask(owner, "Text", "", 0, {"Yes", "No"}, 0, [&answered, owner](int pressed) {
                if (pressed == 1) answered.push_back(owner);
            });
        };
        const HWND dialogs[] = {ask(window), ask(other)}, owners[] = {window, other};
        headless::RunUntilIdle();
        // Answers the two dialogs in the order in which they were opened, and in the second round
        // in reverse.
        for (const int i : {firstEndsFirst ? 0 : 1, firstEndsFirst ? 1 : 0}) {
            // Keys go to the active window, so the dialog that is to be answered must be brought
            // to the front first.
            SetForegroundWindow(dialogs[i]);
            // Right moves from "Yes" to "No", which is button 1, the only answer that is recorded.
            TypeKeys({VK_RIGHT, VK_RETURN});
            headless::RunUntilIdle();
            EXPECT_EQ(answered, std::vector{owners[i]});
            EXPECT_EQ(GetActiveWindow(), owners[i]);
            EXPECT_TRUE(IsWindowEnabled(owners[i]));
            // The other owner must be disabled exactly as long as its own dialog exists: still
            // disabled after the first answer, and enabled after the second.
            EXPECT_EQ(IsWindowEnabled(owners[1 - i]), !IsWindow(dialogs[1 - i]));
            answered.clear();
        }
    }
    // If two dialogs have the same owner, it stays disabled until both are closed.
    const HWND first = platform::Ask(window, "Text", "", 0, {}, 0, [](int) {});
    const HWND second = platform::Ask(window, "Text", "", 0, {}, 0, [](int) {});
    DestroyWindow(first);
    EXPECT_FALSE(IsWindowEnabled(window));
    DestroyWindow(second);
    EXPECT_TRUE(IsWindowEnabled(window));
    DestroyWindow(other);
}

// Tries many lengths, because an error of one pixel would show the scroll bar only for some of them.
TEST_F(DialogTest, MessageHasAScrollBarOnlyIfItDoesNotFit) {
    std::string text = "Done.";
    // Opens a message with the current text and looks for a child that has a vertical scroll bar.
    // The search is queued before Escape, so it runs while the message is open.
    const auto hasBar = [&] {
        bool found = false;
        headless::Then([&] {
            for (HWND child = GetWindow(GetActiveWindow(), GW_CHILD); child;
                 child = GetWindow(child, GW_HWNDNEXT))
                found |= (GetWindowLongA(child, GWL_STYLE) & WS_VSCROLL) != 0;
        });
        headless::TypeKey(VK_ESCAPE);
        OpenMessage(text, window);
        return found;
    };
    // Seven pieces, each added six times, give 42 lengths. The text keeps growing over all of
    // them, and each length is checked before the next piece is added.
    for (const char* more : {" The", " preset", " \"Grüße\"", " already", " exists.", "\n\nReplace", " it?"})
        for (int times = 0; times < 6; ++times) {
            EXPECT_FALSE(hasBar()) << text;
            text += more;
        }
    // A word of 600 letters without a blank must be broken into lines, not make the message
    // scroll.
    text = std::string(300, 'i') + std::string(300, 'W');
    EXPECT_FALSE(hasBar()) << "one long word";
    for (int line = 0; line < 100; ++line)
        text += "\nline";
    // A hundred more lines can't fit. This also proves that hasBar can find a bar at all.
    EXPECT_TRUE(hasBar());
}

TEST_F(DialogTest, IsCentredOverTheActiveWindowIfItsOwnerIsHidden) {
    // The owner lacks WS_VISIBLE, so its own place can't be used for the dialog.
    HWND hidden =
        CreateWindowExA(0, "Static", "", WS_POPUP, 0, 0, 10, 10, nullptr, nullptr, nullptr, nullptr);
    POINT middle{};
    const auto ask = [&] {
        headless::Then([&] {
            RECT place{};
            GetWindowRect(GetActiveWindow(), &place);
            middle = {(place.left + place.right) / 2, (place.top + place.bottom) / 2};
        });
        headless::TypeKey(VK_ESCAPE);
        OpenMessage("Where am I?", hidden);
    };
    for (int question = 0; question < 2; ++question) {
        ask();
        // The active window begins at (100, 100) and is 400 x 300 large, so its centre is (100 +
        // 200, 100 + 150). The second round shows that the window is active again after the first
        // message was closed.
        EXPECT_EQ(middle.x, 300);
        EXPECT_EQ(middle.y, 250);
    }
    DestroyWindow(window);
    ask();
    // With no visible window left, the message is centred on the display of 800 x 600.
    EXPECT_EQ(middle.x, 400);
    EXPECT_EQ(middle.y, 300);
    DestroyWindow(hidden);
}

} // namespace
