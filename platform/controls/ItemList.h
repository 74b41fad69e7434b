// A column of choices with a highlighted one and a scroll bar of its own: the inside
// of drop-down lists and of the file dialogs.
#pragma once

#include "platform/drawing/Gdi.h"

#include <string>
#include <vector>

namespace platform {

struct ListItem {
    std::string text;
    std::string note = {}; // at the right end, faint
    bool folder = false;
};

class ItemList {
public:
    std::vector<ListItem> items;
    int highlighted = -1;

    // Puts the rows into an area; the text height comes from the font.
    void Place(const RECT& area, HFONT font);
    static int RowHeight(HFONT font);
    void Paint(HDC dc, HFONT font) const;

    void Highlight(int index); // and scrolls to it; -1 for none
    void Scroll(int rows);
    void TurnWheel(WPARAM wParam); // of WM_MOUSEWHEEL
    int ItemAt(POINT point) const; // -1: none

    // Up, Down, Page up, Page down, Home and End; false for any other key.
    bool MoveByKey(int key);
    // The next item that starts with the text, after the highlighted one; -1: none.
    int Find(const std::string& start) const;

    // The scroll bar. Each answers whether it took the mouse.
    bool Press(POINT point);
    bool Drag(POINT point);
    bool Release();

private:
    int Count() const { return static_cast<int>(items.size()); }
    int Shown() const { return row > 0 ? (area.bottom - area.top) / row : 0; }
    int LastTop() const;
    bool HasBar() const { return LastTop() > 0; }
    RECT Thumb() const;

    RECT area{};
    int row = 0;
    int top = 0;   // the first row shown
    int grip = -1; // where the thumb is held, while it is dragged
};

} // namespace platform
