// The drop-down list: a closed box that shows the choice, and a popup with all
// choices while it is open.
#include "platform/Rect.h"
#include "platform/controls/Control.h"
#include "platform/controls/EditText.h"
#include "platform/controls/ItemList.h"
#include "platform/controls/Theme.h"
#include "platform/window/Input.h"
#include "platform/window/Painting.h"

#include <algorithm>
#include <utility>

namespace platform {
namespace {

constexpr int mostRowsShown = 16;
constexpr int border = 1;
constexpr int arrowWidth = 22;

class ComboBox;

// The popup. It holds the capture while it is open; the focus stays with the box.
class DropList final : public WindowObject {
public:
    explicit DropList(HWND window) : window(window) {}
    LRESULT OnMessage(HWND, UINT message, WPARAM wParam, LPARAM lParam) override;
    void Redraw() const { InvalidateRect(window, nullptr, FALSE); }

    ComboBox* box = nullptr;

private:
    const HWND window;
};

class ComboBox final : public Control {
public:
    explicit ComboBox(HWND window) : Control(window) {}

    void Close(bool choose);
    HWND Detach(); // forgets the popup and answers it
    bool Covers(POINT screen) const {
        RECT area{};
        GetWindowRect(window, &area);
        return Contains(area, screen);
    }
    using Control::Font;

    ItemList list; // its highlight is the choice offered while the list is open

private:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    LRESULT HandleList(UINT message, WPARAM wParam, LPARAM lParam);
    void Paint(HDC dc, const RECT& client) override;

    int Count() const { return static_cast<int>(list.items.size()); }
    bool IsOpen() const { return popup != nullptr; }
    void Open();
    void KeepHeight();
    void KeyDown(int key);
    void Character(unsigned char byte);
    void Move(int to);
    void Changed() {
        Redraw();
        if (auto* open = static_cast<DropList*>(GetWindowObject(popup))) open->Redraw();
    }

    HWND popup = nullptr;
    int selection = -1;
    std::string typed; // the bytes of a character that is not complete yet
    bool hot = false;
};

LRESULT DropList::OnMessage(HWND, UINT message, WPARAM wParam, LPARAM lParam) {
    const POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    if (!box) return DefWindowProcA(window, message, wParam, lParam);
    ItemList& list = box->list;
    switch (message) {
    case WM_PAINT: {
        PAINTSTRUCT paint;
        if (HDC dc = BeginPaint(window, &paint)) {
            RECT client{};
            GetClientRect(window, &client);
            theme::Fill(dc, client, theme::edge);
            list.Paint(dc, box->Font());
        }
        EndPaint(window, &paint);
        return 0;
    }
    case WM_ERASEBKGND:
        return 1;
    case WM_MOUSEMOVE:
        if (list.Drag(point)) {
            Redraw();
        } else if (const int item = list.ItemAt(point); item >= 0 && item != list.highlighted) {
            list.highlighted = item;
            Redraw();
        }
        return 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
    case WM_RBUTTONDOWN:
    case WM_MBUTTONDOWN: {
        RECT client{};
        GetClientRect(window, &client);
        if (!Contains(client, point)) {
            box->Close(false);
        } else if (list.Press(point)) {
            Redraw();
        }
        return 0;
    }
    case WM_LBUTTONUP:
        // Also the end of a drag that began on the closed box.
        if (list.Release()) {
            Redraw();
        } else if (const int item = list.ItemAt(point); item >= 0) {
            list.highlighted = item;
            box->Close(true);
        }
        return 0;
    case WM_MOUSEWHEEL:
        list.TurnWheel(wParam);
        Redraw();
        return 0;
    case WM_CAPTURECHANGED:
        box->Close(false);
        return 0;
    case WM_DESTROY:
        box->Detach();
        return 0;
    }
    return DefWindowProcA(window, message, wParam, lParam);
}

LRESULT ComboBox::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_NCCREATE:
        // The scroll bar that the style asks for is the popup's.
        SetWindowLongA(window, GWL_STYLE, Style() & ~WS_VSCROLL);
        break;
    case WM_CREATE:
    case WM_SIZE:
        KeepHeight();
        return 0;
    case WM_SETFONT: {
        const LRESULT result = Control::Handle(message, wParam, lParam);
        KeepHeight();
        return result;
    }
    case WM_GETDLGCODE: {
        const bool ends = wParam == VK_RETURN || wParam == VK_ESCAPE;
        return DLGC_WANTCHARS | DLGC_WANTARROWS | (IsOpen() && ends ? DLGC_WANTALLKEYS : 0);
    }
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        SetFocus(window);
        if (IsWindow(window) && !IsOpen()) Open();
        return 0;
    case WM_MOUSEMOVE:
        if (!hot) {
            hot = true;
            Redraw();
            AwaitLeave();
        }
        return 0;
    case WM_MOUSELEAVE:
        hot = false;
        Redraw();
        return 0;
    case WM_MOUSEWHEEL:
        if (IsOpen()) {
            list.TurnWheel(wParam);
            Changed();
        } else if (Count() > 0) {
            Move(selection + (static_cast<int16_t>(HIWORD(wParam)) < 0 ? 1 : -1));
        }
        return 0;
    case WM_KEYDOWN:
    case WM_SYSKEYDOWN:
        if (message == WM_SYSKEYDOWN && wParam != VK_DOWN && wParam != VK_UP) break;
        if (message == WM_SYSKEYDOWN) wParam = VK_F4;
        KeyDown(static_cast<int>(wParam));
        return 0;
    case WM_CHAR:
        Character(static_cast<unsigned char>(wParam));
        return 0;
    case WM_KILLFOCUS:
        Close(false);
        break;
    case WM_DESTROY:
        if (IsOpen()) DestroyWindow(Detach());
        return 0;
    }
    if (message >= CB_ADDSTRING && message <= CB_INITSTORAGE) return HandleList(message, wParam, lParam);
    return Control::Handle(message, wParam, lParam);
}

LRESULT ComboBox::HandleList(UINT message, WPARAM wParam, LPARAM lParam) {
    const int index = static_cast<int>(wParam);
    const auto* text = reinterpret_cast<const char*>(lParam);
    LRESULT result = CB_ERR;
    switch (message) {
    case CB_INITSTORAGE:
        return static_cast<LRESULT>(wParam);
    case CB_GETCOUNT:
        return Count();
    case CB_GETCURSEL:
        return selection;
    case CB_ADDSTRING:
        list.items.push_back({text ? text : ""});
        result = Count() - 1;
        break;
    case CB_INSERTSTRING: {
        if (index < -1 || index > Count()) return CB_ERR;
        result = index < 0 ? Count() : index;
        list.items.insert(list.items.begin() + result, {text ? text : ""});
        if (selection >= result) ++selection;
        break;
    }
    case CB_DELETESTRING:
        if (index < 0 || index >= Count()) return CB_ERR;
        list.items.erase(list.items.begin() + index);
        if (selection == index)
            selection = -1;
        else if (selection > index)
            --selection;
        result = Count();
        break;
    case CB_RESETCONTENT:
        list.items.clear();
        selection = -1;
        result = 0;
        break;
    case CB_SETCURSEL:
        selection = index >= 0 && index < Count() ? index : -1;
        result = selection;
        break;
    default:
        return Control::Handle(message, wParam, lParam);
    }
    list.Highlight(IsOpen() ? std::min(list.highlighted, Count() - 1) : selection);
    Changed();
    return result;
}

void ComboBox::KeepHeight() {
    RECT area{}, client{};
    GetWindowRect(window, &area);
    GetClientRect(window, &client);
    const int frame = (area.bottom - area.top) - client.bottom;
    const int height = ItemList::RowHeight(Font()) - 2 + frame;
    if (area.bottom - area.top != height)
        SetWindowPos(window, nullptr, 0, 0, area.right - area.left, height,
                     SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void ComboBox::Open() {
    RECT box{};
    GetWindowRect(window, &box);
    const int row = ItemList::RowHeight(Font());
    const RECT screen = ScreenArea();
    const int above = box.top - screen.top, below = screen.bottom - box.bottom;
    const int wanted = std::clamp(Count(), 1, mostRowsShown) * row + 2 * border;
    const bool up = wanted > below && above > below;
    const int room = std::max(1, (up ? above : below) / row) * row;
    const int height = std::min(wanted, room);
    const int width = box.right - box.left;

    list.Place({border, border, width - border, height - border}, Font());
    list.Highlight(selection);
    popup = CreateWindowExA(0, "ComboLBox", "", WS_POPUP, box.left, up ? box.top - height : box.bottom, width,
                            height, window, nullptr, nullptr, nullptr);
    auto* drop = static_cast<DropList*>(GetWindowObject(popup));
    if (!drop) return;
    drop->box = this;
    ShowWindow(popup, SW_SHOWNOACTIVATE);
    SetCapture(popup);
    Redraw();
}

HWND ComboBox::Detach() {
    list.Release();
    if (auto* drop = static_cast<DropList*>(GetWindowObject(popup))) drop->box = nullptr;
    return std::exchange(popup, nullptr);
}

void ComboBox::Close(bool choose) {
    if (!IsOpen()) return;
    const int chosen = list.highlighted;
    HWND open = Detach();
    if (GetCapture() == open) ReleaseCapture();
    DestroyWindow(open);
    choose = choose && chosen >= 0;
    if (choose) selection = chosen;
    Redraw();
    if (!Notify(choose ? CBN_SELENDOK : CBN_SELENDCANCEL) || !Notify(CBN_CLOSEUP)) return;
    if (!choose) return;
    // A handler that has shown its old value meanwhile must not undo the choice.
    if (chosen < Count()) selection = chosen;
    Notify(CBN_SELCHANGE);
}

// Chooses on the closed list.
void ComboBox::Move(int to) {
    to = std::clamp(to, 0, Count() - 1);
    if (to == selection) return;
    selection = to;
    list.Highlight(to);
    Redraw();
    Notify(CBN_SELCHANGE);
}

void ComboBox::KeyDown(int key) {
    if (key == VK_F4) {
        if (IsOpen())
            Close(true);
        else
            Open();
    } else if (IsOpen() && (key == VK_RETURN || key == VK_ESCAPE)) {
        Close(key == VK_RETURN);
    } else if (IsOpen()) {
        if (list.MoveByKey(key)) Changed();
    } else if (Count() > 0) {
        if (key == VK_LEFT) key = VK_UP;
        if (key == VK_RIGHT) key = VK_DOWN;
        list.Highlight(selection);
        if (list.MoveByKey(key)) Move(list.highlighted);
    }
}

// Goes to the next choice that starts with what is typed.
void ComboBox::Character(unsigned char byte) {
    if (byte < 0x20) return;
    const std::string character = CompleteTyped(typed, static_cast<char>(byte));
    if (character.empty()) return;
    const int found = list.Find(character);
    if (found < 0) return;
    if (IsOpen()) {
        list.Highlight(found);
        Changed();
    } else {
        Move(found);
    }
}

void ComboBox::Paint(HDC dc, const RECT& client) {
    const bool enabled = IsWindowEnabled(window);
    const COLORREF fill = !enabled   ? theme::face
                          : IsOpen() ? theme::pressed
                          : hot      ? theme::hover
                                     : theme::paper;
    theme::Fill(dc, client, fill);
    SetEdgeFill(window, fill);
    const RECT arrow{client.right - arrowWidth, 0, client.right, client.bottom};
    theme::DrawArrow(dc, arrow, theme::Arrow::Down, enabled ? theme::mark : theme::faint);
    if (selection >= 0)
        theme::DrawLabel(dc, list.items[selection].text.c_str(),
                         {theme::padding - 2, 0, arrow.left, client.bottom},
                         enabled ? theme::text : theme::faint);
}

const SystemClassRegistration
    boxRegistration({.name = "ComboBox", .style = CS_DBLCLKS, .create = MakeControl<ComboBox>});
const SystemClassRegistration
    dropRegistration({.name = "ComboLBox", .popup = true, .create = MakeControl<DropList>});

} // namespace
} // namespace platform
