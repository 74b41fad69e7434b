// The rows of drop-down lists, menus and the lists in file dialogs, with a scroll bar and one highlighted
// item. An ItemList isn't a window: the window that shows it passes on the messages.
#pragma once

#include "platform/controls/Theme.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace platform {

struct ListItem {
    std::string text;
    std::string note = {}; // a second text at the right end of the row
    enum Icon { None, Folder, File } icon = None;
    // Only for menus.
    bool separator = false, enabled = true, checked = false, opensMenu = false;
};

class ItemList {
public:
    static constexpr int inset = 4; // the distance from the rows to the edge of the list

    explicit ItemList(bool isMenu = false) : isMenu_(isMenu) {}

    std::vector<ListItem> items;
    int highlighted = -1;
    theme::Shorten shorten = theme::Shorten::End; // for items that are too long

    void SetArea(const RECT& area, HFONT font);
    static int RowHeight(HFONT font);
    SIZE FullSize(HFONT font) const; // the size at which all rows are completely visible
    RECT RowArea(int index) const;
    void Paint(HDC dc, HFONT font, bool hasFocus = true) const;

    void Highlight(int index); // also scrolls to the item; -1 highlights none
    void ScrollToTop() { scrolled_ = 0; }
    int ItemAt(POINT point) const; // -1 if there is no item, or a separator

    // Handles the mouse wheel and the scroll bar. If this returns true, the list must be repainted.
    bool HandleScrolling(UINT message, WPARAM wParam, POINT point);
    bool IsThumbDragged() const { return dragOffset_.has_value(); }

    // For popups: the highlight follows the pointer, and releasing a mouse button chooses an item.
    // After all answers but Nothing, the list must be repainted.
    enum class Answer { Nothing, Scrolled, Highlighted, Chosen };
    Answer HandlePopupMouse(UINT message, WPARAM wParam, POINT point);

    // Handles Up, Down, Page Up, Page Down, Home and End. Returns false for other keys.
    bool MoveByKey(int key);
    // Must be called for each WM_CHAR. Returns the item that starts with the letters that the user has typed
    // without a pause, or -1. If the user repeats a letter, and no item starts with "aa", for example,
    // returns the next item that starts with "a".
    int FindTyped(WPARAM byte);

private:
    int Count() const { return static_cast<int>(items.size()); }
    int HeightOf(int index) const;
    int RowTop(int index) const; // in an unscrolled list. RowTop(Count()) is the end of the last row
    int VisibleHeight() const { return area_.bottom - area_.top; }
    int MaxScroll() const;
    void ScrollTo(int position); // a position beyond either end of the list is clamped
    void ScrollBy(int pixels) { ScrollTo(scrolled_ + pixels); }
    RECT ScrollBarRect() const; // empty if all rows are visible
    RECT ThumbRect() const;
    void PaintRow(HDC dc, int index, const RECT& place, bool hasFocus) const;
    // Highlights the item at `index` or, if that is outside the list, the first or last one. If this is a
    // separator, tries the following items (with a skipStep of 1) or the previous ones (-1).
    void HighlightNearest(int index, int skipStep);
    int FindByPrefix(const std::string& start, int from) const;

    const bool isMenu_; // if true, there are columns for check marks and arrows, and Up and Down wrap around
    RECT area_{};
    int rowHeight_ = 0;
    int scrolled_ = 0;              // pixels
    std::optional<int> dragOffset_; // from the top of the thumb to the pointer, while the user drags it

    std::string incompleteCharacter_; // see AddTypedByte
    std::string typedWord_;
    uint64_t lastTyped_ = 0;
};

} // namespace platform
