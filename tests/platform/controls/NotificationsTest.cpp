// Tests which notifications the controls send to their parent after user input, and in which order.
#include "platform/dialogs/Menu.h"
#include "tests/platform/controls/Desktop.h"

#include <utility>

namespace {

namespace headless = platform::headless;

class ControlNotifications : public DesktopTest {
protected:
    HWND AddList() {
        HWND list = Add("ComboBox", WS_VSCROLL | CBS_DROPDOWNLIST, {10, 10, 210, 200});
        for (const char* item : {"one", "two", "three", "four"})
            SendMessageA(list, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(item));
        SendMessageA(list, CB_SETCURSEL, 0, 0);
        return list;
    }
    static LRESULT Chosen(HWND list) { return SendMessageA(list, CB_GETCURSEL, 0, 0); }
    static int HeightOf(HWND control) {
        RECT area{};
        GetWindowRect(control, &area);
        return area.bottom - area.top;
    }
};

TEST_F(ControlNotifications, DropDownListByMouse) {
    HWND list = AddList();
    const int closed = HeightOf(list), row = closed;
    EXPECT_LT(closed, 32) << "the height is that of the closed list";
    Click(50, 20);
    EXPECT_EQ(log, Log{});
    Click(50, 10 + closed + 2 * row + row / 2);
    EXPECT_EQ(log, (Log{"SELENDOK", "CLOSEUP", "SELCHANGE"}));
    EXPECT_EQ(Chosen(list), 2);

    log.clear();
    Click(50, 20);
    Click(350, 280);
    EXPECT_EQ(log, (Log{"SELENDCANCEL", "CLOSEUP"}));
    EXPECT_EQ(Chosen(list), 2);

    log.clear();
    Click(50, 20);
    Click(50, 20);
    EXPECT_EQ(log, Log{}) << "a double-click opens it, too";
    headless::AdvanceClock(2000);
    Click(50, 20);
    EXPECT_EQ(log, (Log{"SELENDCANCEL", "CLOSEUP"}));
    headless::AdvanceClock(2000);

    // The user can also press the button on the closed list, and release it on an item.
    log.clear();
    headless::MoveMouse(150, 120);
    headless::PressButton();
    headless::MoveMouse(150, 110 + closed + row / 2);
    headless::ReleaseButton();
    headless::RunUntilIdle();
    EXPECT_EQ(log, (Log{"SELENDOK", "CLOSEUP", "SELCHANGE"}));
    EXPECT_EQ(Chosen(list), 0);
}

TEST_F(ControlNotifications, ListOpensWhereThereIsSpace) {
    HWND list = AddList();
    SetFocus(list);
    RECT box{}, popup{};
    const auto open = [&] {
        Type(VK_F4);
        GetWindowRect(list, &box);
        EXPECT_TRUE(GetWindowRect(GetCapture(), &popup));
        Type(VK_ESCAPE);
        return popup.bottom - popup.top;
    };
    const LONG height = open();
    EXPECT_EQ(popup.top, box.bottom);
    SetWindowPos(window, nullptr, 100, 550, 400, 300, 0); // at the bottom of the screen
    EXPECT_EQ(open(), height) << "it shows all items";
    EXPECT_EQ(popup.bottom, box.top);

    headless::SetMonitors({{0, 0, 180, 600}, {180, 0, 800, 600}});
    open(); // most of the box, which extends from x = 110 to 310, is on the right monitor
    EXPECT_EQ(popup.left, 180);
    EXPECT_EQ(popup.right, 380);
}

TEST_F(ControlNotifications, DropDownListByKeyboard) {
    HWND list = AddList();
    SetFocus(list);
    const struct {
        std::vector<int> keys;
        Log notifications;
        int chosen;
    } steps[] = {
        {{VK_DOWN}, {"SELENDOK", "SELCHANGE"}, 1},
        {{VK_UP, VK_UP}, {"SELENDOK", "SELCHANGE"}, 0},
        {{VK_END}, {"SELENDOK", "SELCHANGE"}, 3},
        {{VK_F4, VK_UP, VK_UP, VK_RETURN}, {"SELENDOK", "CLOSEUP", "SELCHANGE"}, 1},
        {{VK_F4, VK_DOWN, VK_ESCAPE}, {"SELENDCANCEL", "CLOSEUP"}, 1},
        {{VK_RIGHT}, {"SELENDOK", "SELCHANGE"}, 2},
        {{VK_LEFT}, {"SELENDOK", "SELCHANGE"}, 1},
        {{VK_F4, 'O', VK_F4}, {"SELENDOK", "CLOSEUP", "SELCHANGE"}, 0},
        {{'F'}, {"SELENDOK", "SELCHANGE"}, 3},
    };
    for (const auto& step : steps) {
        headless::AdvanceClock(2000); // so that each letter starts a new word
        log.clear();
        for (int key : step.keys)
            Type(key);
        EXPECT_EQ(log, step.notifications) << "keys from " << step.keys[0];
        EXPECT_EQ(Chosen(list), step.chosen);
    }
    TypeWith(VK_MENU, VK_DOWN); // opens the list
    Type(VK_HOME);
    EXPECT_EQ(Chosen(list), 3);
    Type(VK_RETURN);
    EXPECT_EQ(Chosen(list), 0);
}

TEST_F(ControlNotifications, ItemIsSelectedBeforeTheFirstNotification) {
    HWND list = AddList();
    SetFocus(list);
    std::vector<LRESULT> chosen;
    onMessage = [&](const std::string&) {
        chosen.push_back(Chosen(list));
        return LRESULT{0};
    };
    for (const int key : {VK_DOWN, VK_F4, VK_DOWN, VK_RETURN})
        Type(key);
    onMessage = nullptr;
    EXPECT_EQ(log, (Log{"SELENDOK", "SELCHANGE", "SELENDOK", "CLOSEUP", "SELCHANGE"}));
    EXPECT_EQ(chosen, (std::vector<LRESULT>{1, 1, 2, 2, 2}));
}

TEST_F(ControlNotifications, ChangesOfTheListKeepTheChosenItem) {
    HWND list = AddList(); // "one" to "four"
    const auto send = [list](UINT message, int index) {
        return SendMessageA(list, message, index, reinterpret_cast<LPARAM>("new"));
    };
    send(CB_SETCURSEL, 1);
    const struct {
        UINT message;
        int index;
        LRESULT result, chosen, count;
    } steps[] = {
        {CB_INSERTSTRING, 1, 1, 2, 5},  {CB_INSERTSTRING, 3, 3, 2, 6},  {CB_INSERTSTRING, -1, 6, 2, 7},
        {CB_INSERTSTRING, 8, -1, 2, 7}, {CB_DELETESTRING, 0, 6, 1, 6},  {CB_DELETESTRING, 2, 5, 1, 5},
        {CB_DELETESTRING, 5, -1, 1, 5}, {CB_DELETESTRING, 1, 4, -1, 4}, {CB_SETCURSEL, 3, 3, 3, 4},
        {CB_RESETCONTENT, 0, 0, -1, 0},
    };
    for (const auto& [message, index, result, chosen, count] : steps) {
        EXPECT_EQ(send(message, index), result) << message << ", " << index;
        EXPECT_EQ(Chosen(list), chosen) << message << ", " << index;
        EXPECT_EQ(send(CB_GETCOUNT, 0), count);
    }
    EXPECT_EQ(log, Log{});
}

TEST_F(ControlNotifications, LettersTypedQuicklyAreOneWord) {
    HWND list = Add("ComboBox", CBS_DROPDOWNLIST, {10, 10, 210, 200});
    for (const char* item : {"Sine", "Saw up", "Saw down", "Sample and hold", "Über", "Square"})
        SendMessageA(list, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(item));
    SetFocus(list);
    const std::pair<const char*, int> cases[] = {
        {"sam", 3}, {"saw d", 2}, {"ü", 4}, {"ss", 0}, // each S selects the next item with S
        {"s", 1},   {"xs", 1},                         // no item starts with "xs": the selection stays
    };
    for (const auto& [typed, expected] : cases) {
        headless::AdvanceClock(2000);
        headless::TypeText(typed);
        headless::RunUntilIdle();
        EXPECT_EQ(Chosen(list), expected) << typed;
    }
}

TEST_F(ControlNotifications, WheelChangesAClosedListOnlyWithBothPointerAndFocusOnIt) {
    HWND list = AddList();
    SetFocus(GetParent(list));
    headless::MoveMouse(150, 120);
    headless::TurnWheel(-1);
    headless::RunUntilIdle();
    EXPECT_EQ(Chosen(list), 0);
    SetFocus(list);
    headless::MoveMouse(400, 300);
    headless::TurnWheel(-1);
    headless::RunUntilIdle();
    EXPECT_EQ(Chosen(list), 0);
    headless::MoveMouse(150, 120);
    headless::TurnWheel(-1);
    headless::RunUntilIdle();
    EXPECT_EQ(Chosen(list), 1);
    EXPECT_EQ(log, (Log{"SELENDOK", "SELCHANGE"}));
}

// The open list shows 16 of its 40 items at a time.
TEST_F(ControlNotifications, LongListCanBeScrolled) {
    HWND list = Add("ComboBox", CBS_DROPDOWNLIST, {10, 10, 210, 200});
    for (int i = 0; i < 40; ++i)
        SendMessageA(list, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(std::to_string(i).c_str()));
    SetFocus(list);
    RECT popup{};
    const auto open = [&] {
        SendMessageA(list, CB_SETCURSEL, 0, 0);
        Type(VK_F4);
        GetWindowRect(GetCapture(), &popup);
        headless::MoveMouse(popup.left + 20, popup.top + 20);
    };
    const std::tuple<const char*, std::function<void()>, int> scrolls[] = {
        {"nothing", [] {}, 0},
        {"the wheel", [] { headless::TurnWheel(-1); }, 3},
        {"a key", [] { headless::TypeKey(VK_END); }, 24},
        {"a click below the thumb", [&] { headless::Click(popup.right - 5, popup.bottom - 10); }, 16},
        {"dragging the thumb",
         [&] {
             headless::MoveMouse(popup.right - 5, popup.top + 10);
             headless::PressButton();
             headless::MoveMouse(popup.right - 5, popup.bottom + 100);
             headless::ReleaseButton();
         },
         24},
    };
    for (const auto& [name, scroll, firstVisible] : scrolls)
        for (const bool chooseFirst : {true, false}) {
            open();
            scroll();
            headless::Click(popup.left + 20, chooseFirst ? popup.top + 16 : popup.bottom - 16);
            headless::RunUntilIdle();
            EXPECT_EQ(Chosen(list), chooseFirst ? firstVisible : firstVisible + 15) << name;
        }
    const std::pair<std::vector<int>, int> keys[] = {
        {{VK_NEXT}, 15}, {{VK_END, VK_PRIOR}, 24}, {{VK_NEXT, VK_NEXT, VK_UP}, 29}, {{VK_END, VK_HOME}, 0}};
    for (const auto& [pressed, expected] : keys) {
        open();
        for (const int key : pressed)
            Type(key);
        Type(VK_RETURN);
        EXPECT_EQ(Chosen(list), expected);
    }
}

// If the list opens under a resting mouse pointer, the item there is not highlighted.
TEST_F(ControlNotifications, RestingMouseSelectsNothing) {
    HWND list = AddList();
    SetFocus(list);
    headless::MoveMouse(150, 195);
    headless::RunUntilIdle();
    headless::TypeKey(VK_F4);
    headless::MoveMouse(150, 195);
    headless::TypeKey(VK_RETURN);
    headless::RunUntilIdle();
    EXPECT_EQ(Chosen(list), 0);
}

// When the user confirms an item, a handler may reset the list. That must not undo the user's choice.
TEST_F(ControlNotifications, ChoiceSurvivesAHandlerThatResetsTheList) {
    HWND list = AddList();
    SetFocus(list);
    onMessage = [&](const std::string& what) {
        if (what == "SELENDOK") SendMessageA(list, CB_SETCURSEL, 0, 0);
        return 0;
    };
    for (int key : {VK_F4, VK_DOWN, VK_RETURN})
        Type(key);
    EXPECT_EQ(Chosen(list), 1);
}

// The program may respond to any notification by destroying the control. After a click, the control sends
// them while its popup window handles a message, which doesn't keep the control's own object alive.
TEST_F(ControlNotifications, DropDownListMayBeDestroyedByAnyOfThem) {
    const std::pair<const char*, int> cases[] = {
        {"SELENDOK", 50}, {"CLOSEUP", 50}, {"SELCHANGE", 50}, {"SELENDCANCEL", 280}};
    for (const auto& [notification, y] : cases) {
        HWND list = AddList();
        onMessage = [&, notification = std::string(notification)](const std::string& what) {
            if (what == notification) DestroyWindow(list);
            return 0;
        };
        Click(50, 20);
        Click(50, y);
        EXPECT_EQ(log.back(), notification);
        EXPECT_FALSE(IsWindow(list));
    }
}

TEST_F(ControlNotifications, Buttons) {
    HWND push = Add("Button", BS_PUSHBUTTON, {10, 10, 110, 40}, "Push");
    HWND check = Add("Button", BS_AUTOCHECKBOX, {10, 50, 110, 80}, "Check");
    const auto isChecked = [&] { return SendMessageA(check, BM_GETCHECK, 0, 0) == BST_CHECKED; };

    Click(20, 20);
    EXPECT_EQ(log, Log{"CLICKED"});
    EXPECT_EQ(GetFocus(), push);

    log.clear();
    headless::MoveMouse(120, 120);
    headless::PressButton();
    headless::MoveMouse(300, 300);
    headless::ReleaseButton();
    headless::RunUntilIdle();
    EXPECT_EQ(log, Log{}) << "released outside";

    headless::MoveMouse(120, 120);
    headless::PressButton();
    headless::RunUntilIdle();
    SetFocus(check);
    EXPECT_EQ(GetCapture(), nullptr) << "it would keep the mouse for ever";
    headless::ReleaseButton();
    headless::RunUntilIdle();
    EXPECT_EQ(log, Log{});
    SetFocus(push);

    headless::PressKey(VK_SPACE);
    headless::RunUntilIdle();
    EXPECT_EQ(log, Log{});
    headless::ReleaseKey(VK_SPACE);
    headless::RunUntilIdle();
    EXPECT_EQ(log, Log{"CLICKED"});
    Type(VK_RETURN);
    EXPECT_EQ(log.size(), 1u) << "Return is left to the dialog";

    log.clear();
    SendMessageA(check, BM_CLICK, 0, 0);
    EXPECT_EQ(log, Log{"CLICKED"});
    EXPECT_TRUE(isChecked());
    EXPECT_EQ(GetFocus(), check);
    SendMessageA(check, BM_SETCHECK, BST_UNCHECKED, 0);
    EXPECT_FALSE(isChecked());
    EXPECT_EQ(log.size(), 1u) << "no notification if the program changes the state";

    HWND toggle = Add("Button", BS_AUTOCHECKBOX | BS_PUSHLIKE, {10, 90, 110, 120}, "Toggle");
    for (const LRESULT expected : {BST_CHECKED, BST_UNCHECKED}) {
        Click(20, 100);
        EXPECT_EQ(SendMessageA(toggle, BM_GETCHECK, 0, 0), expected);
    }
    EXPECT_EQ(log, Log(2, "CLICKED"));
}

TEST_F(ControlNotifications, Tabs) {
    HWND tabs = Add("SysTabControl32", 0, {0, 0, 400, 200});
    const auto send = [&](UINT message, WPARAM wParam) { return SendMessageA(tabs, message, wParam, 0); };
    EXPECT_EQ(send(TCM_SETCURSEL, static_cast<WPARAM>(-1)), -1);
    char caption[] = "Page";
    TCITEMA item{TCIF_TEXT | TCIF_IMAGE, 0, 0, caption, 0, -1, 0};
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(SendMessageA(tabs, TCM_INSERTITEMA, i, reinterpret_cast<LPARAM>(&item)), i);
    EXPECT_EQ(send(TCM_GETCURSEL, 0), 0) << "the first tab is selected by itself";
    EXPECT_EQ(send(TCM_SETCURSEL, 2), 0);
    EXPECT_EQ(send(TCM_SETCURSEL, 3), -1);
    EXPECT_EQ(send(TCM_GETCURSEL, 0), 2);
    EXPECT_EQ(log, Log{});

    Click(10, 10);
    EXPECT_EQ(log, (Log{"SELCHANGING 2", "SELCHANGE 0"}));
    log.clear();
    onMessage = [](const std::string&) { return 1; };
    SetFocus(tabs);
    Type(VK_RIGHT);
    EXPECT_EQ(log, Log{"SELCHANGING 0"}) << "refused";
    EXPECT_EQ(send(TCM_GETCURSEL, 0), 0);
    Click(10, 40);
    EXPECT_EQ(log.size(), 1u) << "clicks on the page select no tab";
}

TEST_F(ControlNotifications, Tooltip) {
    HWND tool = Add("Static", 0, {10, 10, 200, 100});
    HWND tip = CreateWindowExA(0, "tooltips_class32", "", TTS_ALWAYSTIP, 0, 0, 0, 0, window, nullptr, nullptr,
                               nullptr);
    char text[] = "No text";
    TOOLINFOA info{sizeof info, TTF_IDISHWND | TTF_TRANSPARENT,
                   tool,        reinterpret_cast<UINT_PTR>(tool),
                   {},          nullptr,
                   text,        0};
    EXPECT_TRUE(SendMessageA(tip, TTM_ADDTOOLA, 0, reinterpret_cast<LPARAM>(&info)));
    EXPECT_EQ(SendMessageA(tip, TTM_GETTOOLCOUNT, 0, 0), 1);
    EXPECT_TRUE(SendMessageA(tip, WM_GETFONT, 0, 0));
    const auto relay = [&] {
        headless::RunUntilIdle();
        MSG move{tool, WM_MOUSEMOVE, 0, 0, 0, {}};
        SendMessageA(tip, TTM_RELAYEVENT, 0, reinterpret_cast<LPARAM>(&move));
    };
    const auto isShownAfter = [&](uint64_t milliseconds) {
        headless::AdvanceClock(milliseconds);
        headless::RunUntilIdle();
        return IsWindowVisible(tip) != 0;
    };
    HWND focus = GetFocus();
    headless::MoveMouse(150, 150);
    relay();
    EXPECT_FALSE(isShownAfter(400));
    headless::MoveMouse(160, 150);
    relay();
    EXPECT_FALSE(isShownAfter(400)) << "not at rest for long enough";
    EXPECT_TRUE(isShownAfter(100));
    EXPECT_EQ(GetFocus(), focus);
    RECT area{};
    GetWindowRect(tip, &area);
    EXPECT_GT(area.top, 150) << "below the pointer";

    EXPECT_TRUE(isShownAfter(4900));
    EXPECT_FALSE(isShownAfter(200));
    relay();
    EXPECT_FALSE(isShownAfter(1000)) << "hidden until it is activated again";
    SendMessageA(tip, TTM_ACTIVATE, FALSE, 0);
    relay();
    EXPECT_FALSE(isShownAfter(1000));
    SendMessageA(tip, TTM_ACTIVATE, TRUE, 0);
    SendMessageA(tip, TTM_SETDELAYTIME, TTDT_INITIAL, 50);
    relay();
    EXPECT_TRUE(isShownAfter(50));
    SendMessageA(tip, TTM_ACTIVATE, FALSE, 0);
    EXPECT_FALSE(IsWindowVisible(tip));

    // While the user drags a knob, the tooltip must appear although the pointer keeps moving.
    SendMessageA(tip, TTM_ACTIVATE, TRUE, 0);
    headless::PressButton();
    relay();
    for (int x = 161; x < 165; ++x) {
        headless::MoveMouse(x, 150);
        relay();
        headless::AdvanceClock(15);
    }
    EXPECT_TRUE(isShownAfter(0));
    SendMessageA(tip, TTM_ACTIVATE, FALSE, 0);
    SendMessageA(tip, TTM_ACTIVATE, TRUE, 0);
    SendMessageA(tip, TTM_SETDELAYTIME, TTDT_INITIAL, 0);
    relay();
    EXPECT_TRUE(IsWindowVisible(tip)) << "no delay at all";
    headless::ReleaseButton();

    // A new text, for example the value of a knob, is shown immediately, and again for the full time.
    const auto getWidth = [&] {
        GetWindowRect(tip, &area);
        return area.right - area.left;
    };
    EXPECT_TRUE(isShownAfter(4000));
    const LONG before = getWidth();
    char longer[] = "A much longer text";
    info.lpszText = longer;
    SendMessageA(tip, TTM_UPDATETIPTEXTA, 0, reinterpret_cast<LPARAM>(&info));
    EXPECT_GT(getWidth(), before);
    EXPECT_TRUE(isShownAfter(4000));
    EXPECT_FALSE(isShownAfter(1000));

    // At the lower edge of the screen, the tip is shown above the pointer.
    MoveWindow(window, 100, 500, 400, 300, FALSE);
    headless::MoveMouse(160, 590);
    SendMessageA(tip, TTM_ACTIVATE, FALSE, 0);
    SendMessageA(tip, TTM_ACTIVATE, TRUE, 0);
    relay();
    EXPECT_TRUE(IsWindowVisible(tip));
    GetWindowRect(tip, &area);
    EXPECT_LE(area.bottom, 590);
    EXPECT_GT(area.top, 540) << "but near it";
}

// In its answer to WM_GETDLGCODE, a control lists the keys that its window must leave to it.
TEST_F(ControlNotifications, KeysThatControlsHandleThemselves) {
    HWND push = Add("Button", BS_PUSHBUTTON, {0, 0, 9, 9}),
         normal = Add("BUTTON", BS_DEFPUSHBUTTON, {0, 0, 9, 9}),
         check = Add("button", BS_AUTOCHECKBOX, {0, 0, 9, 9}), edit = Add("Edit", 0, {0, 0, 50, 20}),
         list = AddList();
    const auto code = [](HWND control, int key) { return SendMessageA(control, WM_GETDLGCODE, key, 0); };
    EXPECT_EQ(code(push, 0), 0x2020);
    EXPECT_EQ(code(normal, 0), 0x2010);
    EXPECT_EQ(code(check, 0), 0x2000);
    EXPECT_EQ(code(edit, VK_RETURN), 0x89);
    EXPECT_EQ(code(list, VK_RETURN), 0x81);
    SetFocus(list);
    Type(VK_F4);
    EXPECT_EQ(code(list, VK_RETURN), 0x85);
    EXPECT_EQ(code(list, VK_ESCAPE), 0x85);
    EXPECT_EQ(code(list, VK_TAB), 0x81);
}

// A program may post a control's keys to its parent. A posted key must not produce another WM_CHAR there.
TEST_F(ControlNotifications, RefusedKeyGoesToTheParentOnce) {
    static WNDPROC before;
    HWND edit = Add("Edit", 0, {10, 10, 100, 30});
    before = reinterpret_cast<WNDPROC>(SetWindowLongA(
        edit, GWL_WNDPROC,
        reinterpret_cast<LONG_PTR>(+[](HWND control, UINT message, WPARAM wParam, LPARAM lParam) {
            if ((message == WM_KEYDOWN || message == WM_CHAR) && (wParam == 'A' || wParam == 'a'))
                return static_cast<LRESULT>(PostMessageA(GetParent(control), message, wParam, lParam));
            return CallWindowProcA(before, control, message, wParam, lParam);
        })));
    SetFocus(edit);
    Type('A');
    Type('B');
    EXPECT_EQ(log, (Log{"KEYDOWN 65", "CHAR 97", "UPDATE"}));
    EXPECT_EQ(Text(edit), "b");
}

class MenuTest : public DesktopTest {
protected:
    void SetUp() override {
        DesktopTest::SetUp();
        inner = CreatePopupMenu();
        Append(inner, "inner 0");
        Append(inner, "inner 1");
        menu = CreatePopupMenu();
        Append(menu, "first");
        Append(menu, "off", MFS_GRAYED);
        Append(menu, "");
        Append(menu, "more", 0, inner);
    }
    void TearDown() override {
        EXPECT_TRUE(DestroyMenu(menu));
        EXPECT_EQ(GetMenuItemCount(inner), -1) << "a sub-menu is destroyed with its menu";
        DesktopTest::TearDown();
    }
    static void Append(HMENU to, std::string text, UINT state = 0, HMENU subMenu = nullptr) {
        MENUITEMINFOA info{};
        info.fMask = MIIM_FTYPE | MIIM_STRING | MIIM_STATE | (subMenu ? MIIM_SUBMENU : 0);
        info.fType = text.empty() ? MFT_SEPARATOR : MFT_STRING;
        info.fState = state;
        info.dwTypeData = text.data();
        info.hSubMenu = subMenu;
        EXPECT_TRUE(InsertMenuItemA(to, static_cast<UINT>(GetMenuItemCount(to)), TRUE, &info));
    }
    // Shows the menu. Returns the menu and the index of the chosen item, which are posted to the owner.
    std::pair<HMENU, int> Track(int x = 200, int y = 200) {
        TrackPopupMenu(menu, TPM_RIGHTBUTTON, x, y, 0, window, nullptr);
        EXPECT_EQ(GetCapture(), nullptr);
        MSG message;
        if (!PeekMessageA(&message, window, WM_MENUCOMMAND, WM_MENUCOMMAND, PM_REMOVE)) return {nullptr, -1};
        return {reinterpret_cast<HMENU>(message.lParam), static_cast<int>(message.wParam)};
    }
    using Choice = std::pair<HMENU, int>;
    HMENU menu = nullptr, inner = nullptr;
};

TEST_F(MenuTest, Keyboard) {
    const Choice none{nullptr, -1};
    const std::pair<std::vector<int>, Choice> cases[] = {
        {{VK_DOWN, VK_RETURN}, {menu, 0}},
        {{VK_ESCAPE}, none},
        {{VK_DOWN, VK_DOWN, VK_RETURN, VK_ESCAPE}, none}, // disabled: nothing happens
        {{VK_UP, VK_RIGHT, VK_DOWN, VK_RETURN}, {inner, 1}},
        {{VK_UP, VK_RETURN, VK_RETURN}, {inner, 0}},
        {{VK_UP, VK_RIGHT, VK_LEFT, VK_DOWN, VK_RETURN}, {menu, 0}},
        {{VK_UP, VK_RIGHT, VK_ESCAPE, VK_ESCAPE}, none},
    };
    for (const auto& [keys, expected] : cases) {
        for (int key : keys)
            headless::TypeKey(key);
        EXPECT_EQ(Track(), expected) << "case " << &keys - &cases[0].first;
    }
    EXPECT_EQ(log, Log{}) << "the owner sees no key of the menu";
}

TEST_F(MenuTest, Mouse) {
    headless::Click(220, 215);
    EXPECT_EQ(Track(), Choice(menu, 0));
    headless::Click(700, 500);
    EXPECT_EQ(Track(), Choice(nullptr, -1)) << "a click outside closes";
    // A press opens the menu. Releasing that button chooses no item.
    headless::MoveMouse(200, 200);
    headless::PressButton(headless::Button::Right);
    headless::RunUntilIdle();
    headless::ReleaseButton(headless::Button::Right);
    headless::TypeKey(VK_ESCAPE);
    EXPECT_EQ(Track(), Choice(nullptr, -1));
    // In the corner of the screen, the menu opens above and to the left of the given position.
    headless::Click(790, 530);
    EXPECT_EQ(Track(799, 599).first, menu);
    // Many users double-click to open a menu. The second click must not close it, even if it misses the menu.
    headless::MoveMouse(300, 590);
    headless::RunUntilIdle();
    headless::Click(301, 591);
    for (const int key : {VK_DOWN, VK_RETURN})
        headless::TypeKey(key);
    EXPECT_EQ(Track(300, 590), Choice(menu, 0));
}

TEST_F(MenuTest, SubMenuOpensWhenThePointerRestsOnItsItem) {
    static constexpr int itemY = 268;
    headless::MoveMouse(220, itemY);
    SetTimer(window, 1, 300, [](HWND owner, UINT, UINT_PTR, DWORD) {
        KillTimer(owner, 1);
        RECT popup{};
        GetWindowRect(GetCapture(), &popup);
        headless::Click(popup.right + 20, itemY + 22); // the second item of the sub-menu
    });
    EXPECT_EQ(Track(), Choice(inner, 1));
}

TEST_F(MenuTest, ClosesWhenAnotherProgramBecomesActive) {
    SetForegroundWindow(window);
    headless::LeaveProgram();
    headless::Then([] { EXPECT_EQ(GetCapture(), nullptr); });
    EXPECT_EQ(Track(), Choice(nullptr, -1));
}

TEST_F(MenuTest, ItemsMayChangeWhileTheMenuIsOpen) {
    headless::TypeKey(VK_DOWN);
    headless::Then([this] {
        MENUITEMINFOA info{};
        info.fMask = MIIM_STATE;
        EXPECT_TRUE(SetMenuItemInfoA(menu, 1, TRUE, &info));
    });
    headless::TypeKey(VK_DOWN);
    headless::TypeKey(VK_RETURN);
    EXPECT_EQ(Track(), Choice(menu, 1));
}

TEST_F(MenuTest, ClosesWhenItsOwnerIsDestroyed) {
    headless::Then([this] { DestroyWindow(window); });
    headless::MoveMouse(220, 215);
    TrackPopupMenu(menu, TPM_RIGHTBUTTON, 200, 200, 0, window, nullptr);
    EXPECT_FALSE(IsWindow(window));
}

} // namespace
