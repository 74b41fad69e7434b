#include "platform/dialogs/FileDialog.h"
#include "platform/dialogs/Question.h"
#include "tests/TestFolder.h"
#include "tests/platform/controls/Desktop.h"
#include "tests/platform/demo/DemoWindow.h"

namespace {

namespace fs = std::filesystem;
namespace headless = platform::headless;
using Purpose = platform::FileQuestion::Purpose;

class DialogTest : public DesktopTest {
protected:
    void SetUp() override {
        DesktopTest::SetUp();
        for (const char* name : {"b.preset", "A.PRESET", "notes.txt", "Grüße/innen.preset"})
            files.Write(name, "x");
    }

    // The path relative to the folder, after all that has been typed; empty when cancelled.
    std::string Ask(Purpose purpose) {
        platform::FileQuestion question;
        question.purpose = purpose;
        question.folder = folder;
        question.filters = {{"Presets", "*.preset"}, {"All", "*.*"}};
        question.extension = "preset";
        std::optional<std::string> path;
        bool ended = false;
        platform::AskForFile(window, question, [&](const auto& chosen) {
            path = chosen;
            ended = true;
        });
        headless::RunUntilIdle();
        EXPECT_TRUE(ended);
        EXPECT_TRUE(IsWindowEnabled(window));
        return path ? fs::path(*path).lexically_relative(folder) : "";
    }
    void Tell(const std::string& text, HWND owner) {
        platform::Ask(owner, text, "Title", MB_ICONWARNING, {}, 0, [](int) {});
        headless::RunUntilIdle();
    }
    static void Keys(std::initializer_list<int> keys) {
        for (int key : keys)
            headless::TypeKey(key);
    }
    const CTestFolder files;
    const fs::path folder = files.path;
};

TEST_F(DialogTest, Open) {
    headless::TypeText("b.preset");
    Keys({VK_RETURN});
    EXPECT_EQ(Ask(Purpose::Open), "b.preset");

    Keys({VK_ESCAPE});
    EXPECT_EQ(Ask(Purpose::Open), "");

    headless::TypeText("b"); // the extension is added
    Keys({VK_RETURN});
    EXPECT_EQ(Ask(Purpose::Open), "b.preset");

    headless::TypeText("missing"); // a message, then back in the dialog
    Keys({VK_RETURN, VK_RETURN, VK_ESCAPE});
    EXPECT_EQ(Ask(Purpose::Open), "");

    headless::TypeText("Grüße"); // a folder is entered
    Keys({VK_RETURN});
    headless::TypeText("innen.preset");
    Keys({VK_RETURN});
    EXPECT_EQ(Ask(Purpose::Open), "Grüße/innen.preset");
}

// Name, filter, "Open", "Cancel", folder, "Up", places, list: the list holds the folder and the
// files that match, whatever the case of their names.
TEST_F(DialogTest, OpenFromTheList) {
    Keys({VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_DOWN, VK_DOWN, VK_RETURN});
    EXPECT_EQ(Ask(Purpose::Open), "A.PRESET");
    Keys({VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_DOWN, VK_RETURN, VK_DOWN, VK_RETURN});
    EXPECT_EQ(Ask(Purpose::Open), "Grüße/innen.preset");
}

TEST_F(DialogTest, ListsNumbersAsPeopleCount) {
    for (const char* name : {"c 10.preset", "C 9.preset", "c 010b.preset"})
        files.Write(name, "x");
    for (const auto& [rows, expected] :
         {std::pair(4, "C 9.preset"), std::pair(5, "c 10.preset"), std::pair(6, "c 010b.preset")}) {
        Keys({VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_TAB});
        for (int row = 0; row < rows; ++row)
            headless::TypeKey(VK_DOWN);
        headless::TypeKey(VK_RETURN);
        EXPECT_EQ(Ask(Purpose::Open), expected);
    }
}

TEST_F(DialogTest, SaveInANewFolder) {
    Keys({VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_RETURN}); // "New folder"
    headless::TypeText("Mine");
    Keys({VK_RETURN}); // goes on with the name
    headless::TypeText("new");
    Keys({VK_RETURN});
    EXPECT_EQ(Ask(Purpose::Save), "Mine/new.preset");
    EXPECT_TRUE(fs::is_directory(folder / "Mine"));
}

TEST_F(DialogTest, Save) {
    headless::TypeText("new");
    Keys({VK_RETURN});
    EXPECT_EQ(Ask(Purpose::Save), "new.preset") << "need not exist";

    headless::TypeText("v1.2");
    Keys({VK_RETURN});
    EXPECT_EQ(Ask(Purpose::Save), "v1.2.preset");

    headless::TypeText("b");
    Keys({VK_RETURN, VK_RETURN, VK_ESCAPE}); // Return keeps the old file
    EXPECT_EQ(Ask(Purpose::Save), "");

    headless::TypeText("b");
    Keys({VK_RETURN, VK_TAB, VK_RETURN});
    EXPECT_EQ(Ask(Purpose::Save), "b.preset");
}

TEST_F(DialogTest, Folder) {
    const auto ask = [this](std::initializer_list<int> keys) {
        Keys(keys);
        return Ask(Purpose::Folder);
    };
    EXPECT_EQ(ask({VK_ESCAPE}), "");
    EXPECT_EQ(ask({VK_TAB, VK_RETURN}), ".");
    EXPECT_EQ(ask({VK_DOWN, VK_TAB, VK_RETURN}), "Grüße");
}

TEST_F(DialogTest, BeginsBelowHomeAndBelowItsUsualFolder) {
    const auto beginAt = [this](const std::string& start) {
        platform::FileQuestion question;
        question.purpose = Purpose::Folder;
        question.folder = start;
        fs::path path;
        platform::AskForFile(window, question, [&](const auto& chosen) { path = chosen.value_or(""); });
        Keys({VK_RETURN});
        headless::RunUntilIdle();
        return path;
    };
    const std::string home = std::getenv("HOME");
    setenv("HOME", folder.c_str(), true);
    EXPECT_EQ(beginAt("~/Grüße"), folder / "Grüße");
    EXPECT_EQ(beginAt("no such folder"), beginAt(""));
    setenv("HOME", home.c_str(), true);
}

TEST_F(DialogTest, TabFindsNothingWhereNothingCanHaveTheFocus) {
    const HWND question = platform::Ask(window, "Text", "", 0, {}, 0, [](int) {});
    const HWND button = GetFocus();
    EnableWindow(button, FALSE);
    Keys({VK_TAB});
    headless::RunUntilIdle();
    EXPECT_EQ(GetFocus(), button);
    DestroyWindow(question);
}

TEST_F(DialogTest, IsModal) {
    HWND edit = Add("Edit", 0, {10, 10, 100, 30});
    SetFocus(edit);
    headless::Then([this] {
        EXPECT_FALSE(IsWindowEnabled(window));
        EXPECT_NE(GetActiveWindow(), window);
    });
    headless::TypeKey(VK_ESCAPE);
    Tell("Rock & Roll", window);
    EXPECT_TRUE(IsWindowEnabled(window));
    EXPECT_EQ(GetActiveWindow(), window);
    EXPECT_EQ(GetFocus(), edit);
    headless::Then([this] { DestroyWindow(window); });
    Tell("The owner dies", window);
    EXPECT_FALSE(IsWindow(window));
}

// Whichever was opened first: each acts and closes at once, and gives its own owner back.
TEST_F(DialogTest, DialogsOfTwoWindowsWaitForNobody) {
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
        for (const int i : {firstEndsFirst ? 0 : 1, firstEndsFirst ? 1 : 0}) {
            SetForegroundWindow(dialogs[i]);
            Keys({VK_RIGHT, VK_RETURN});
            headless::RunUntilIdle();
            EXPECT_EQ(answered, std::vector{owners[i]});
            EXPECT_EQ(GetActiveWindow(), owners[i]);
            EXPECT_TRUE(IsWindowEnabled(owners[i]));
            EXPECT_EQ(IsWindowEnabled(owners[1 - i]), !IsWindow(dialogs[1 - i]));
            answered.clear();
        }
    }
    // Two over one window: it comes back with the last.
    const HWND first = platform::Ask(window, "Text", "", 0, {}, 0, [](int) {});
    const HWND second = platform::Ask(window, "Text", "", 0, {}, 0, [](int) {});
    DestroyWindow(first);
    EXPECT_FALSE(IsWindowEnabled(window));
    DestroyWindow(second);
    EXPECT_TRUE(IsWindowEnabled(window));
    DestroyWindow(other);
}

// Which text is cut by a pixel depends on its length: many are tried.
TEST_F(DialogTest, MessageHasABarOnlyWhereItDoesNotFit) {
    std::string text = "Done.";
    const auto hasBar = [&] {
        bool found = false;
        headless::Then([&] {
            for (HWND child = GetWindow(GetActiveWindow(), GW_CHILD); child;
                 child = GetWindow(child, GW_HWNDNEXT))
                found |= (GetWindowLongA(child, GWL_STYLE) & WS_VSCROLL) != 0;
        });
        headless::TypeKey(VK_ESCAPE);
        Tell(text, window);
        return found;
    };
    for (const char* more : {" The", " preset", " \"Grüße\"", " already", " exists.", "\n\nReplace", " it?"})
        for (int times = 0; times < 6; ++times) {
            EXPECT_FALSE(hasBar()) << text;
            text += more;
        }
    text = std::string(300, 'i') + std::string(300, 'W');
    EXPECT_FALSE(hasBar()) << "one long word";
    for (int line = 0; line < 100; ++line)
        text += "\nline";
    EXPECT_TRUE(hasBar());
}

TEST_F(DialogTest, LiesOverWhatIsSeen) {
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
        Tell("Where am I?", hidden);
    };
    for (int question = 0; question < 2; ++question) {
        ask();
        EXPECT_EQ(middle.x, 300);
        EXPECT_EQ(middle.y, 250);
    }
    DestroyWindow(window);
    ask();
    EXPECT_EQ(middle.x, 400);
    EXPECT_EQ(middle.y, 300);
    DestroyWindow(hidden);
}

} // namespace
