// A column of choices with a highlighted one and a scroll bar of its own: the inside of
// drop-down lists, menus and the file dialogs.
#pragma once

#include "platform/drawing/Gdi.h"

#include <cstdint>
#include <string>
#include <vector>

namespace platform {

struct ListItem {
    std::string text;
    std::string note = {}; // at the right end
    enum Icon { None, Folder, File } icon = None;
    // Of menus.
    bool separator = false, enabled = true, checked = false, opensMenu = false;
};

class ItemList {
public:
    static constexpr int inset = 4; // around the rows

    explicit ItemList(bool isMenu = false) : isMenu_(isMenu) {}

    std::vector<ListItem> items;
    int highlighted = -1;

    // Puts the rows into an area. Their height comes from the font.
    void Place(const RECT& area, HFONT font);
    static int RowHeight(HFONT font);
    SIZE WholeSize(HFONT font) const; // with which nothing is cut
    RECT RowArea(int index) const;
    void Paint(HDC dc, HFONT font, bool hasFocus = true) const;

    void Highlight(int index); // and scrolls to it; -1 for none
    void ScrollToTop() { scrolled_ = 0; }
    int ItemAt(POINT point) const; // -1: none

    // Wheel and scroll bar. True when the message was theirs: then paint again.
    bool HandleScrolling(UINT message, WPARAM wParam, POINT point);
    bool IsDragged() const { return grip_ >= 0; }

    // In a list that has opened by itself the highlight follows the pointer, and a release
    // chooses what is under it.
    enum class Answer { Nothing, Changed, Chosen };
    Answer HandlePopupMouse(UINT message, WPARAM wParam, POINT point);

    // Up, Down, Page up, Page down, Home and End; false for any other key.
    bool MoveByKey(int key);
    // Takes a byte of WM_CHAR and answers the item that is meant, or -1. Letters typed quickly
    // are one word; one letter again and again leads through all that begin with it.
    int FindTyped(WPARAM byte);

private:
    int Count() const { return static_cast<int>(items.size()); }
    int TopOf(int index) const; // from the start of the content; that of Count() is its end
    int Room() const { return area_.bottom - area_.top; }
    int MostScrolled() const;
    void ScrollBy(int pixels);
    RECT Bar() const; // empty when there is nothing to scroll
    RECT Thumb() const;
    int Find(const std::string& start, int from) const;

    const bool isMenu_; // with columns for check marks and arrows; the keys go round its ends
    RECT area_{};
    int row_ = 0;
    int scrolled_ = 0; // pixels
    int grip_ = -1;    // where the thumb is held, while it is dragged

    std::string incomplete_; // the bytes of a character
    std::string word_;
    uint64_t lastTyped_ = 0;
};

} // namespace platform
