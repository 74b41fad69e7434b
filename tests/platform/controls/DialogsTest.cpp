#include "platform/com/TaskMemory.h"
#include "platform/dialogs/Dialog.h"
#include "platform/dialogs/FileDialog.h"
#include "platform/dialogs/MessageBox.h"
#include "tests/TestFolder.h"
#include "tests/platform/controls/Desktop.h"
#include "tests/platform/demo/DemoWindow.h"

namespace {

namespace fs = std::filesystem;
namespace headless = platform::headless;

class DialogTest : public DesktopTest {
protected:
    void SetUp() override {
        DesktopTest::SetUp();
        for (const char* name : {"b.preset", "A.PRESET", "notes.txt", "Grüße/innen.preset"})
            files.Write(name, "x");
    }

    // The path relative to the folder; empty when cancelled.
    std::string Ask(bool saving, DWORD capacity = 520) {
        char path[520], title[520];
        std::snprintf(path, sizeof path, "%s\\.", folder.c_str());
        OPENFILENAMEA request{};
        request.lStructSize = sizeof request;
        request.hwndOwner = window;
        request.lpstrFilter = "Presets\0*.preset\0All\0*.*\0";
        request.nFilterIndex = 1;
        request.lpstrFile = path;
        request.nMaxFile = capacity;
        request.lpstrFileTitle = title;
        request.nMaxFileTitle = sizeof title;
        request.lpstrDefExt = "preset";
        request.Flags = OFN_FILEMUSTEXIST;
        const BOOL chosen = saving ? GetSaveFileNameA(&request) : GetOpenFileNameA(&request);
        EXPECT_TRUE(IsWindowEnabled(window));
        if (!chosen) return "";
        EXPECT_EQ(fs::path(path).filename(), title);
        return fs::path(path).lexically_relative(folder);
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
    EXPECT_EQ(Ask(false), "b.preset");

    Keys({VK_ESCAPE});
    EXPECT_EQ(Ask(false), "");
    EXPECT_EQ(CommDlgExtendedError(), 0u);

    headless::TypeText("b"); // the extension is added
    Keys({VK_RETURN});
    EXPECT_EQ(Ask(false), "b.preset");

    headless::TypeText("missing"); // a message, then back in the dialog
    Keys({VK_RETURN, VK_RETURN, VK_ESCAPE});
    EXPECT_EQ(Ask(false), "");

    headless::TypeText("Grüße"); // a folder is entered
    Keys({VK_RETURN});
    headless::TypeText("innen.preset");
    Keys({VK_RETURN});
    EXPECT_EQ(Ask(false), "Grüße/innen.preset");

    headless::TypeText("b.preset");
    Keys({VK_RETURN});
    EXPECT_EQ(Ask(false, 5), "");
    EXPECT_EQ(CommDlgExtendedError(), FNERR_BUFFERTOOSMALL);
}

// Name, filter, "Open", "Cancel", folder, "Up", places, list: the list holds the folder and the
// files that match, whatever the case of their names.
TEST_F(DialogTest, OpenFromTheList) {
    Keys({VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_DOWN, VK_DOWN, VK_RETURN});
    EXPECT_EQ(Ask(false), "A.PRESET");
    Keys({VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_DOWN, VK_RETURN, VK_DOWN, VK_RETURN});
    EXPECT_EQ(Ask(false), "Grüße/innen.preset");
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
        EXPECT_EQ(Ask(false), expected);
    }
}

TEST_F(DialogTest, SaveInANewFolder) {
    Keys({VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_RETURN}); // "New folder"
    headless::TypeText("Mine");
    Keys({VK_RETURN}); // goes on with the name
    headless::TypeText("new");
    Keys({VK_RETURN});
    EXPECT_EQ(Ask(true), "Mine/new.preset");
    EXPECT_TRUE(fs::is_directory(folder / "Mine"));
}

TEST_F(DialogTest, Save) {
    headless::TypeText("new");
    Keys({VK_RETURN});
    EXPECT_EQ(Ask(true), "new.preset") << "need not exist";

    headless::TypeText("v1.2");
    Keys({VK_RETURN});
    EXPECT_EQ(Ask(true), "v1.2.preset");

    headless::TypeText("b");
    Keys({VK_RETURN, VK_RETURN, VK_ESCAPE}); // Return keeps the old file
    EXPECT_EQ(Ask(true), "");

    headless::TypeText("b");
    Keys({VK_RETURN, VK_TAB, VK_RETURN});
    EXPECT_EQ(Ask(true), "b.preset");
}

TEST_F(DialogTest, Folder) {
    const auto ask = [&](std::initializer_list<int> keys) -> std::string {
        Keys(keys);
        char name[MAX_PATH], path[MAX_PATH] = "";
        const std::string start = folder.string();
        BROWSEINFOA request{};
        request.hwndOwner = window;
        request.pszDisplayName = name;
        request.lParam = reinterpret_cast<LPARAM>(start.c_str());
        request.lpfn = [](HWND dialog, UINT message, LPARAM, LPARAM data) {
            if (message == BFFM_INITIALIZED) SendMessageA(dialog, BFFM_SETSELECTIONA, TRUE, data);
            return 0;
        };
        ITEMIDLIST* chosen = SHBrowseForFolderA(&request);
        EXPECT_EQ(SHGetPathFromIDListA(chosen, path), chosen != nullptr);
        CoTaskMemFree(chosen);
        return path;
    };
    EXPECT_EQ(ask({VK_ESCAPE}), "");
    EXPECT_EQ(ask({VK_TAB, VK_RETURN}), folder.string());
    EXPECT_EQ(ask({VK_DOWN, VK_TAB, VK_RETURN}), (folder / "Grüße").string());
}

TEST_F(DialogTest, TabFindsNothingWhereNothingCanHaveTheFocus) {
    HWND pages = Add("SysTabControl32", 0, {10, 10, 200, 200});
    HWND nested = CreateWindowExA(0, "Edit", "", WS_CHILD | WS_VISIBLE, 0, 40, 50, 20, pages, nullptr,
                                  nullptr, nullptr);
    EnableWindow(pages, FALSE);
    MSG tab{nested, WM_KEYDOWN, VK_TAB, 0, 0, {}};
    EXPECT_TRUE(IsDialogMessageA(window, &tab));
    EXPECT_EQ(GetFocus(), window);
}

TEST_F(DialogTest, MessageBoxIsModal) {
    HWND edit = Add("Edit", 0, {10, 10, 100, 30});
    SetFocus(edit);
    headless::Then([this] {
        EXPECT_FALSE(IsWindowEnabled(window));
        EXPECT_NE(GetActiveWindow(), window);
    });
    headless::TypeKey(VK_ESCAPE);
    EXPECT_EQ(MessageBoxA(window, "Rock & Roll", "Title", MB_OK | MB_ICONWARNING), 1);
    EXPECT_TRUE(IsWindowEnabled(window));
    EXPECT_EQ(GetActiveWindow(), window);
    EXPECT_EQ(GetFocus(), edit);
    headless::Then([this] { DestroyWindow(window); });
    MessageBoxA(window, "The owner dies", "Title", MB_OK);
    EXPECT_FALSE(IsWindow(window));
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
        MessageBoxA(window, text.c_str(), "Title", MB_OK | MB_ICONWARNING);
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
        MessageBoxA(hidden, "Where am I?", "", MB_OK);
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
