/*
 * Builds a window with many kinds of controls, which tests can operate like a user. Creating the
 * window sends WM_CREATE, at which Fill adds the controls. Later clicks arrive as WM_COMMAND and
 * open a menu, a message or a file dialog, and most results appear as the label's text. The label,
 * the tooltip and the button's former procedure are global and belong to the window created last,
 * so only one such window should be in use at a time.
 */
#include "tests/platform/demo/DemoWindow.h"

#include "platform/controls/Controls.h"
#include "platform/dialogs/FileDialog.h"
#include "platform/dialogs/Menu.h"
#include "platform/dialogs/Question.h"
#include "platform/window/Painting.h"
#include "platform/window/System.h"

#include <string>
#include <utility>
#include <vector>

namespace demo {
namespace {

using platform::FileQuestion;

HWND label; // describes the user's last action
HWND tip;
// What the button did before ButtonWithTip took its place. Messages must still be passed on to it,
// or the button would neither draw itself nor react to clicks.
WNDPROC buttonProcedure;

void Say(const std::string& text) { SetWindowTextA(label, text.c_str()); }

// The place holds edges relative to the parent, not a size: {20, 44, 130, 72} becomes a control
// 110 wide and 28 high. For a child window, the menu parameter carries the id, which FindControl
// and WM_COMMAND use later.
HWND Add(HWND parent, const char* className, const char* text, DWORD style, int id, RECT place,
         DWORD exStyle = 0) {
    HWND control = CreateWindowExA(exStyle, className, text, WS_CHILD | WS_VISIBLE | style, place.left,
                                   place.top, place.right - place.left, place.bottom - place.top, parent,
                                   reinterpret_cast<HMENU>(static_cast<UINT_PTR>(id)), nullptr, nullptr);
    // Without this message a control would use the system's old default font.
    SendMessageA(control, WM_SETFONT, reinterpret_cast<WPARAM>(GetStockObject(DEFAULT_GUI_FONT)), 0);
    return control;
}

// The tooltip doesn't see the button's mouse messages by itself, so they are relayed to it before
// the button handles them.
LRESULT ButtonWithTip(HWND window, UINT type, WPARAM wParam, LPARAM lParam) {
    if (type == WM_MOUSEMOVE) {
        MSG relayed{window, type, 0, 0, 0, {}};
        SendMessageA(tip, TTM_RELAYEVENT, 0, reinterpret_cast<LPARAM>(&relayed));
    }
    if (type == WM_MOUSELEAVE) {
        // Switching the tooltip off hides it, and switching it on again lets it appear the next
        // time the mouse rests on the button.
        SendMessageA(tip, TTM_ACTIVATE, FALSE, 0);
        SendMessageA(tip, TTM_ACTIVATE, TRUE, 0);
    }
    return CallWindowProcA(buttonProcedure, window, type, wParam, lParam);
}

void AddTip(HWND parent, HWND tool, const char* text) {
    // The tooltip isn't a child, so the parent becomes its owner and it is destroyed together with
    // the parent.
    tip = CreateWindowExA(0, "tooltips_class32", "", TTS_ALWAYSTIP | TTS_NOPREFIX, 0, 0, 0, 0, parent,
                          nullptr, nullptr, nullptr);
    // The structure wants a pointer to writable text, which a constant string can't give.
    std::string copy = text;
    TOOLINFOA info{sizeof info, TTF_IDISHWND | TTF_TRANSPARENT,
                   tool,        reinterpret_cast<UINT_PTR>(tool),
                   {},          nullptr,
                   copy.data(), 0};
    SendMessageA(tip, TTM_ADDTOOLA, 0, reinterpret_cast<LPARAM>(&info));
    // A tooltip only breaks lines once it has a maximum width. This one is so large that only the
    // line break in the text itself takes effect.
    SendMessageA(tip, TTM_SETMAXTIPWIDTH, 0, 4096);
    buttonProcedure = reinterpret_cast<WNDPROC>(
        SetWindowLongA(tool, GWL_WNDPROC, reinterpret_cast<LONG_PTR>(&ButtonWithTip)));
}

// Controls with the id 0 are those that no command handler needs to tell apart. The label comes
// first because Say needs it.
void Fill(HWND window) {
    label = Add(window, "Static", "Everything that a window can hold.", SS_LEFT, 0, {20, 16, 540, 36});
    HWND first = Add(window, "Button", "Press me", WS_TABSTOP | BS_DEFPUSHBUTTON, button, {20, 44, 130, 72});
    Add(window, "Button", "Disabled", WS_TABSTOP | WS_DISABLED, 0, {140, 44, 250, 72});
    Add(window, "Button", "Play along", WS_TABSTOP | BS_AUTOCHECKBOX, checkBox, {270, 48, 390, 68});
    HWND on = Add(window, "Button", "Sync", WS_TABSTOP | BS_AUTOCHECKBOX | BS_PUSHLIKE, switchButton,
                  {400, 44, 540, 72});
    SendMessageA(on, BM_SETCHECK, BST_CHECKED, 0);
    AddTip(window, first, "A tip over a button,\nin two lines");

    // The height of a drop-down list includes its open list. That is why the rectangle reaches
    // down to 300 although the next control below starts at 124.
    HWND list = Add(window, "ComboBox", "", WS_TABSTOP | WS_VSCROLL | CBS_DROPDOWNLIST, combo,
                    {20, 88, 250, 300}, WS_EX_CLIENTEDGE);
    for (const char* item :
         {"Sine", "Triangle", "Saw up", "Saw down", "Square", "Sample and hold", "Noise", "Grüße 日本"})
        SendMessageA(list, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(item));
    // Selects "Triangle". A test that picks the first item can therefore see the index change from
    // 1 to 0.
    SendMessageA(list, CB_SETCURSEL, 1, 0);
    // RealDesktopTest.cpp compares this text after copying and pasting, so both must be changed
    // together.
    Add(window, "Edit", "Grüße 日本", WS_TABSTOP | ES_AUTOHSCROLL, edit, {270, 88, 540, 111},
        WS_EX_CLIENTEDGE);
    Add(window, "Edit", "Only to read", WS_TABSTOP | ES_AUTOHSCROLL | ES_READONLY, readOnly,
        {20, 124, 250, 147}, WS_EX_CLIENTEDGE);
    Add(window, "Edit", "secret", WS_TABSTOP | ES_AUTOHSCROLL | ES_PASSWORD, password, {270, 124, 540, 147},
        WS_EX_CLIENTEDGE);

    HWND pages = Add(window, "SysTabControl32", "", WS_TABSTOP, tabs, {20, 164, 540, 274});
    for (const char* caption : {"General", "MIDI", "Skins"}) {
        std::string copy = caption;
        TCITEMA item{TCIF_TEXT | TCIF_IMAGE, 0, 0, copy.data(), 0, -1, 0};
        // The index 99 is past the end, so each caption is appended and the tabs keep the order of
        // the list.
        SendMessageA(pages, TCM_INSERTITEMA, 99, reinterpret_cast<LPARAM>(&item));
    }
    // This text is a child of the tab control, so its place is relative to that and FindControl
    // doesn't find it from the main window. Nothing reacts to a change of the tab, so it stays
    // visible on all three.
    Add(pages, "Static",
        "The page of a tab. Its text is longer than the page is wide, so it is broken into lines at the "
        "blanks "
        "between its words.",
        SS_LEFT, 0, {10, 34, 510, 100});

    // Five buttons, each 96 wide with gaps of 10, start at 20, 126, 232, 338 and 444. The last
    // ends at 540, in line with the controls above.
    int x = 20;
    const std::pair<int, const char*> actions[] = {
        {menu, "Menu"}, {message, "Message"}, {open, "Open…"}, {save, "Save…"}, {folder, "Folder…"}};
    for (const auto& [id, text] : actions) {
        Add(window, "Button", text, WS_TABSTOP, id, {x, 290, x + 96, 318});
        x += 106;
    }
}

// An empty text makes a separator, and a text that ends with "bank" opens the given submenu. The
// number beside each text is the item's state, such as checked or grayed.
HMENU MakeMenu(const std::vector<std::pair<std::string, UINT>>& items, HMENU subMenu = nullptr) {
    HMENU made = CreatePopupMenu();
    for (const auto& [text, state] : items) {
        std::string copy = text;
        MENUITEMINFOA info{};
        info.fMask = MIIM_FTYPE | MIIM_STRING | MIIM_STATE;
        info.fType = text.empty() ? MFT_SEPARATOR : MFT_STRING;
        info.fState = state;
        info.dwTypeData = copy.data();
        if (text.ends_with("bank")) {
            info.fMask |= MIIM_SUBMENU;
            info.hSubMenu = subMenu;
        }
        // Inserting at the position that equals the current count appends the item.
        InsertMenuItemA(made, static_cast<UINT>(GetMenuItemCount(made)), TRUE, &info);
    }
    return made;
}

void ShowMenu(HWND window) {
    HMENU bank = MakeMenu({{"Warm strings", 0}, {"Rock & Roll", MFS_CHECKED}, {"Wide pad", 0}});
    HMENU top = MakeMenu({{"Load preset", 0},
                          {"Save preset", 0},
                          {"", 0},
                          {"Factory bank", 0},
                          {"Follow the host", MFS_CHECKED},
                          {"Not now", MFS_GRAYED}},
                         bank);
    RECT place{};
    GetWindowRect(FindControl(window, menu), &place);
    TrackPopupMenu(top, TPM_RIGHTBUTTON, place.left, place.bottom, 0, window, nullptr);
    MSG chosen;
    // The choice arrives as a message, which is taken from the queue here. If the user chose
    // nothing, there is none and the label keeps its text.
    if (PeekMessageA(&chosen, window, WM_MENUCOMMAND, WM_MENUCOMMAND, PM_REMOVE))
        Say("Menu item " + std::to_string(chosen.wParam));
    // This also destroys the submenu, so it must not be destroyed separately.
    DestroyMenu(top);
}

void AskForPath(HWND window, FileQuestion::Purpose purpose) {
    FileQuestion question;
    question.purpose = purpose;
    question.filters = {{"All files", "*.*"}, {"Presets (*.preset)", "*.preset"}};
    question.extension = "preset";
    // Without a path the label stays as it is. The function captures nothing, so it doesn't depend
    // on variables of AskForPath.
    platform::AskForFile(window, question, [](const std::optional<std::string>& path) {
        if (path) Say(*path);
    });
}

LRESULT Procedure(HWND window, UINT type, WPARAM wParam, LPARAM lParam) {
    switch (type) {
    case WM_CREATE:
        Fill(window);
        return 0;
    case WM_DESTROY:
        PostQuitMessage(0);
        return 0;
    case WM_COMMAND:
        // Only the id in the low word is examined. Controls whose ids aren't listed, such as the
        // check box, change nothing here.
        switch (LOWORD(wParam)) {
        case button:
            Say("Pressed");
            break;
        case menu:
            ShowMenu(window);
            break;
        case message:
            platform::Ask(window, "The preset “Wide pad” was saved.\nIt is in your documents folder now.",
                          "Demonstration", MB_ICONINFORMATION, {}, 0, [](int) {});
            break;
        case open:
            AskForPath(window, FileQuestion::Purpose::Open);
            break;
        case save:
            AskForPath(window, FileQuestion::Purpose::Save);
            break;
        case folder:
            AskForPath(window, FileQuestion::Purpose::Folder);
            break;
        }
        return 0;
    }
    return DefWindowProcA(window, type, wParam, lParam);
}

} // namespace

// Searches only direct children and returns the first with this id, or null if there is none.
HWND FindControl(HWND parent, int id) {
    HWND child = GetWindow(parent, GW_CHILD);
    while (child && GetWindowLongA(child, GWL_ID) != id)
        child = GetWindow(child, GW_HWNDNEXT);
    return child;
}

HWND CreateDemoWindow() {
    WNDCLASSA windowClass{};
    windowClass.lpfnWndProc = &Procedure;
    windowClass.lpszClassName = "Demonstration";
    windowClass.hbrBackground = GetSysColorBrush(COLOR_BTNFACE);
    // When a test creates a second window, the class already exists and this call fails. The
    // result is ignored because the first registration still serves.
    RegisterClassA(&windowClass);
    // The window spans 80 to 640 across and 60 to 396 down, so it just fits the screen of 640 by
    // 480 that the tests use. WS_CLIPCHILDREN keeps the background from being painted over the
    // controls.
    return CreateWindowExA(0, "Demonstration", "Demonstration",
                           WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN | WS_VISIBLE, 80, 60, 560, 336, nullptr,
                           nullptr, nullptr, nullptr);
}

} // namespace demo
