// Tests what controls look like, apart from their texts.
#include "platform/controls/ImageList.h"
#include "platform/controls/Theme.h"
#include "platform/dialogs/FileDialog.h"
#include "platform/dialogs/Menu.h"
#include "platform/window/Painting.h"
#include "platform/window/ScrollBars.h"
#include "tests/TestFolder.h"
#include "tests/platform/controls/Desktop.h"
#include "tests/platform/drawing/Canvas.h"

#include <algorithm>
#include <climits>

namespace {

namespace headless = platform::headless;
namespace theme = platform::theme;
using Lines = std::vector<std::string>;

// Shows a part of the screen as text. Each pixel becomes the letter of the most similar colour.
Lines GetLook(LONG left, LONG top, int width, int height) {
    static const std::pair<COLORREF, char> letters[] = {
        {theme::paper, ' '},    {theme::face, '.'},       {theme::edge, '-'},  {theme::selected, 's'},
        {theme::disabled, 'd'}, {theme::mark, 'm'},       {theme::text, 't'},  {theme::folder, 'f'},
        {theme::accent, '#'},   {theme::accentDark, '@'}, {theme::hover, 'h'}, {theme::pressed, 'p'}};
    const headless::Picture screen = headless::Screenshot();
    Lines look;
    for (int y = top; y < top + height; ++y) {
        std::string& line = look.emplace_back();
        for (int x = left; x < left + width; ++x) {
            const uint32_t pixel = screen.At(x, y);
            const auto getDifference = [pixel](COLORREF color) {
                const int red = static_cast<int>(color & 0xFF) - static_cast<int>(pixel >> 16 & 0xFF);
                const int green = static_cast<int>(color >> 8 & 0xFF) - static_cast<int>(pixel >> 8 & 0xFF);
                const int blue = static_cast<int>(color >> 16 & 0xFF) - static_cast<int>(pixel & 0xFF);
                return red * red + green * green + blue * blue;
            };
            line += std::ranges::min(letters, {}, [&](const auto& letter) {
                        return getDifference(letter.first);
                    }).second;
        }
    }
    return look;
}

// Returns the pictures side by side, after a line end, so that they can be compared with a raw string.
std::string Join(const std::vector<Lines>& looks) {
    std::string text = "\n";
    for (size_t line = 0; line < looks.front().size(); ++line) {
        for (const Lines& look : looks)
            text += look.at(line) + "|";
        text += "\n";
    }
    return text;
}

using ControlLook = DesktopTest;

TEST_F(ControlLook, Buttons) {
    std::vector<Lines> looks;
    LONG x = 0;
    const auto add = [&](DWORD style, bool checked = false) {
        const HWND button = Add("Button", style, {x, 0, x + 12, 12});
        SendMessageA(button, BM_SETCHECK, checked ? BST_CHECKED : BST_UNCHECKED, 0);
        x += 12;
        return button;
    };
    constexpr bool checked = true;
    add(BS_PUSHBUTTON);
    add(BS_PUSHBUTTON | WS_DISABLED);
    add(BS_AUTOCHECKBOX | BS_PUSHLIKE, checked);
    add(BS_AUTOCHECKBOX);
    add(BS_AUTOCHECKBOX, checked);
    add(BS_AUTOCHECKBOX | WS_DISABLED, checked);
    SetFocus(add(BS_PUSHBUTTON));
    headless::RunUntilIdle();
    for (LONG left = 0; left < x; left += 12)
        looks.push_back(GetLook(100 + left, 100, 12, 12));
    EXPECT_EQ(Join(looks), R"(
.s--------s.|.s--------s.|.pd######dp.|.s--------s.|.pd######dp.|.s-dddddd-s.|.pd######dp.|
s-s      s-s|s-s......s-s|p##########p|s-s      s-s|p##########p|sdddddddddds|p##########p|
-s        s-|-s........s-|d##########d|-s        s-|d########-#d|-dddddddd-d-|d#-.    .-#d|
-          -|-..........-|############|-          -|########p -#|dddddddds -d|##.      .##|
-          -|-..........-|############|-          -|#######- p##|ddddddd- sdd|##        ##|
-          -|-..........-|############|-          -|##p###- h###|dds-dd- .ddd|##        ##|
-          -|-..........-|############|-          -|#- h#d .####|d- .--  -ddd|##        ##|
-          -|-..........-|############|-          -|##- h  #####|dd- .  -dddd|##        ##|
-          -|-..........-|############|-          -|###-  -#####|ddd-  -ddddd|##.      .##|
-s        s-|-s........s-|d##########d|-s        s-|d###--#####d|-ddd--ddddd-|d#-.    .-#d|
s-s      s-s|s-s......s-s|p##########p|s-s      s-s|p##########p|sdddddddddds|p##########p|
.s--------s.|.s--------s.|.pd######dp.|.s--------s.|.pd######dp.|.s-dddddd-s.|.pd######dp.|
)");
}

TEST_F(ControlLook, ChangesOnlyWhileTheControlHasThePointerOrTheFocus) {
    for (const auto& [className, reactsToPointer] : {std::pair("Button", true),
                                                     {"ComboBox", true},
                                                     {"SysTabControl32", true},
                                                     {"Edit", false},
                                                     {"FileList", false}}) {
        const HWND control = Add(className, 0, {0, 0, 100, 22}, "", WS_EX_CLIENTEDGE);
        char caption[] = "Page";
        TCITEMA tab{TCIF_TEXT, 0, 0, caption, 0, -1, 0};
        for (int i = 0; i < 2; ++i)
            SendMessageA(control, TCM_INSERTITEMA, i, reinterpret_cast<LPARAM>(&tab));
        const auto getLook = [control](int pointerX, HWND focus) {
            headless::MoveMouse(pointerX, 110);
            SetFocus(focus);
            headless::RunUntilIdle();
            return headless::Screenshot(control).pixels;
        };
        const auto plain = getLook(300, window);
        EXPECT_EQ(getLook(170, window) != plain, reactsToPointer) << className;
        EXPECT_TRUE(getLook(300, window) == plain) << className << " without the pointer";
        EXPECT_FALSE(getLook(300, control) == plain) << className;
        EXPECT_TRUE(getLook(300, window) == plain) << className << " without the focus";
        DestroyWindow(control);
    }
}

TEST_F(ControlLook, LongPathsLoseTheirBeginning) {
    for (const bool hasPaths : {true, false}) {
        const HWND list = Add("ComboBox", CBS_DROPDOWNLIST | (hasPaths ? CBS_PATHS : 0), {0, 0, 100, 40});
        const auto getLook = [list](const char* text) {
            SendMessageA(list, CB_RESETCONTENT, 0, 0);
            SendMessageA(list, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text));
            SendMessageA(list, CB_SETCURSEL, 0, 0);
            headless::RunUntilIdle();
            return headless::Screenshot(list).pixels;
        };
        const auto look = getLook("/home/me/Music/Présets");
        EXPECT_EQ(getLook("/home/me/Music/Présent") != look, hasPaths);
        EXPECT_EQ(getLook("/root/me/Music/Présets") == look, hasPaths);
        DestroyWindow(list);
    }
}

TEST_F(ControlLook, LabelsHaveTheBackgroundOfTheirParent) {
    const HWND label = Add("Static", 0, {0, 0, 60, 40}, "Text in two lines");
    const auto count = [](char letter, LONG top) {
        headless::RunUntilIdle();
        int pixels = 0;
        for (const std::string& line : GetLook(100, top, 60, 20))
            pixels += static_cast<int>(std::ranges::count(line, letter));
        return pixels;
    };
    for (const LONG top : {100, 120}) {
        EXPECT_GT(count('.', top), 600) << top;
        EXPECT_GT(count('t', top), 10) << top;
        EXPECT_EQ(count(' ', top), 0) << top;
    }
    SetWindowTextA(label, "Text");
    EXPECT_EQ(count('.', 120), 60 * 20) << "the second line";
    EnableWindow(label, FALSE);
    EXPECT_EQ(count('t', 100), 0);
}

TEST_F(ControlLook, TabsShowTheirPictures) {
    const HWND tabs = Add("SysTabControl32", 0, {0, 0, 200, 100});
    const HIMAGELIST pictures = ImageList_Create(4, 4, ILC_COLORDDB, 1, 1);
    SendMessageA(tabs, TCM_SETIMAGELIST, 0, reinterpret_cast<LPARAM>(pictures));
    const Canvas one(4, 4), two(8, 4); // the second bitmap contains two pictures side by side
    Paint(one.dc, {0, 0, 4, 4}, red);
    Paint(two.dc, {0, 0, 4, 4}, green);
    Paint(two.dc, {4, 0, 8, 4}, blue);
    const int first = ImageList_Add(pictures, one.bitmap, nullptr);
    const int second = ImageList_Add(pictures, two.bitmap, nullptr);
    for (const int picture : {second, first, second + 1}) {
        TCITEMA tab{TCIF_IMAGE, 0, 0, nullptr, 0, picture, 0};
        SendMessageA(tabs, TCM_INSERTITEMA, 9, reinterpret_cast<LPARAM>(&tab));
    }
    headless::RunUntilIdle();
    const headless::Picture look = headless::Screenshot(tabs);
    std::string colors;
    for (int x = 0; x < look.width; ++x)
        for (const auto& [color, letter] : {std::pair(0xFF0000u, 'R'), {0x00FF00u, 'G'}, {0x0000FFu, 'B'}})
            if (look.At(x, 10) == color) colors += letter;
    EXPECT_EQ(colors, "GGGGRRRRBBBB");
    DestroyWindow(tabs);
    ImageList_Destroy(pictures);
}

TEST_F(ControlLook, Symbols) {
    std::vector<Lines> looks;
    Add("ComboBox", CBS_DROPDOWNLIST, {0, 0, 40, 40});
    looks.push_back(GetLook(121, 103, 16, 14));

    // A menu with a checked item, one that opens a sub-menu, and one that is both checked and disabled.
    const HMENU menu = CreatePopupMenu();
    const std::pair<UINT, bool> items[] = {
        {MFS_CHECKED, false}, {0, true}, {MFS_CHECKED | MFS_DISABLED, false}};
    for (const auto& [state, opensMenu] : items) {
        MENUITEMINFOA info{};
        info.fMask = MIIM_STRING | MIIM_STATE | MIIM_SUBMENU;
        info.fState = state;
        info.dwTypeData = const_cast<char*>(" ");
        info.hSubMenu = opensMenu ? CreatePopupMenu() : nullptr;
        InsertMenuItemA(menu, GetMenuItemCount(menu), TRUE, &info);
    }
    headless::Then([&] {
        UpdateWindow(GetCapture());
        looks.push_back(GetLook(209, 208, 16, 14));
        looks.push_back(GetLook(250, 229, 16, 14));
        looks.push_back(GetLook(209, 250, 16, 14));
    });
    headless::TypeKey(VK_ESCAPE);
    TrackPopupMenu(menu, 0, 200, 200, 0, window, nullptr);
    DestroyMenu(menu);

    // The first two rows of the list in a file dialog.
    const CTestFolder files;
    files.Write("folder/file", "");
    files.Write("second file", "");
    platform::FileQuestion question;
    question.folder = files.path;
    platform::AskForFile(window, question, [](const auto&) {});
    headless::RunUntilIdle();
    RECT dialog{};
    GetWindowRect(GetActiveWindow(), &dialog);
    looks.push_back(GetLook(dialog.left + 165, dialog.top + 56, 16, 14));
    looks.push_back(GetLook(dialog.left + 165, dialog.top + 76, 16, 14));
    DestroyWindow(GetActiveWindow());

    EXPECT_EQ(Join(looks), R"(
                |                |                |                |                |                |
                |                |                |                |-fffff-         |  -ddddddddd-   |
                |                |       s        |                |fffffff         |  d         d   |
    -      -    |           d    |      -m-       |           s    |fffffffffffffff-|  d         d   |
   smd    dms   |          mtd   |       dm-      |          -ds   |ffffffffffffffff|  d         d   |
    -md  dm-    |         dtm    |        dm-     |         -d-    |ffffffffffffffff|  d         d   |
     -mddm-     |   sms  dtmh    |         dm-    |   h-h  sdd.    |ffffffffffffffff|  d  ddddd  d   |
      -mm-      |   -tts-tts     |         dm-    |   sddhsddh     |ffffffffffffffff|  d         d   |
       --       |    dtttt-      |        dm-     |    -dddds      |ffffffffffffffff|  d         d   |
                |     dtt-       |       dm-      |     -dds       |ffffffffffffffff|  d  ddddd  d   |
                |      dd        |      -m-       |      --        |ffffffffffffffff|  d         d   |
                |                |       s        |                |ffffffffffffffff|  d         d   |
                |                |                |                |ffffffffffffffff|  d         d   |
                |                |                |                |-ffffffffffffff-|  d         d   |
)");
}

TEST_F(ControlLook, ScrollBars) {
    const HWND pane = Add("Static", 0, {0, 0, 76, 76});
    for (const int bar : {SB_HORZ, SB_VERT}) {
        SCROLLINFO info{sizeof info, SIF_RANGE | SIF_PAGE | SIF_POS, 0, 99, 70, 20, 0};
        SetScrollInfo(pane, bar, &info, TRUE);
    }
    headless::RunUntilIdle();
    const Lines horizontal = GetLook(100, 160, 60, 16), vertical = GetLook(160, 100, 16, 60);
    EXPECT_EQ(Join({horizontal}), R"(
............................................................|
............................................................|
............................................................|
.........s................s---------s.............s.........|
........-m-..............s-----------s...........-m-........|
.......-md...............-------------............dm-.......|
......-md................-------------.............dm-......|
.....-md.................-------------..............dm-.....|
.....-md.................-------------..............dm-.....|
......-md................-------------.............dm-......|
.......-md...............-------------............dm-.......|
........-m-..............s-----------s...........-m-........|
.........s................s---------s.............s.........|
............................................................|
............................................................|
............................................................|
)");
    for (size_t x = 0; x < 60; ++x)
        for (size_t y = 0; y < 16; ++y)
            EXPECT_EQ(vertical[x][y], horizontal[y][x]) << x << ' ' << y;
}

} // namespace
