#include "platform/controls/ItemList.h"

#include "platform/Rect.h"
#include "platform/Utf8.h"
#include "platform/window/Input.h"
#include "platform/window/SystemClass.h"

#include <algorithm>

namespace platform {
namespace {

constexpr int shortestThumb = 24;
constexpr int separatorHeight = 9;
constexpr int checkWidth = 24, arrowWidth = 20; // columns that only menus have
constexpr uint64_t typingPauseMs = 1000;        // after a longer pause, the user starts a new word

} // namespace

int ItemList::RowHeight(HFONT font) {
    return theme::TextHeight(theme::MeasuringContext(font)) + theme::rowPadding;
}

void ItemList::SetArea(const RECT& place, HFONT font) {
    area_ = place;
    rowHeight_ = RowHeight(font);
    ScrollBy(0);
}

SIZE ItemList::FullSize(HFONT font) const {
    const theme::MeasuringContext dc(font);
    const int height = theme::TextHeight(dc) + theme::rowPadding;
    SIZE size{0, 2 * inset};
    for (const ListItem& item : items) {
        size.cx = std::max<LONG>(size.cx, theme::TextWidth(dc, item.text.c_str()));
        size.cy += item.separator ? separatorHeight : height;
    }
    size.cx += 2 * (inset + theme::padding) + (isMenu_ ? checkWidth + arrowWidth : 0);
    return size;
}

// ---- layout

int ItemList::HeightOf(int index) const { return items[index].separator ? separatorHeight : rowHeight_; }

int ItemList::RowTop(int index) const {
    int top = inset;
    for (int i = 0; i < index; ++i)
        top += HeightOf(i);
    return top;
}

int ItemList::MaxScroll() const { return std::max(0, RowTop(Count()) + inset - VisibleHeight()); }

void ItemList::ScrollTo(int position) { scrolled_ = std::clamp(position, 0, MaxScroll()); }

RECT ItemList::ScrollBarRect() const {
    if (MaxScroll() == 0) return {};
    return {area_.right - theme::scrollBarWidth, area_.top, area_.right, area_.bottom};
}

RECT ItemList::ThumbRect() const {
    const int most = MaxScroll(), track = VisibleHeight();
    const int size = std::min(track, std::max<int>(shortestThumb, int64_t{track} * track / (track + most)));
    const int start = area_.top + static_cast<int>(int64_t{track - size} * scrolled_ / std::max(1, most));
    return {area_.right - theme::scrollBarWidth, start, area_.right, start + size};
}

RECT ItemList::RowArea(int index) const {
    const int top = area_.top + RowTop(index) - scrolled_;
    return {area_.left + inset, top, area_.right - inset - Width(ScrollBarRect()), top + HeightOf(index)};
}

int ItemList::ItemAt(POINT point) const {
    if (!Contains(area_, point) || Contains(ScrollBarRect(), point)) return -1;
    int nextRowTop = area_.top + inset - scrolled_; // at first, the top of the first row
    if (point.y < nextRowTop) return -1;
    for (int index = 0; index < Count(); ++index) {
        nextRowTop += HeightOf(index);
        if (point.y < nextRowTop) return items[index].separator ? -1 : index;
    }
    return -1;
}

void ItemList::Highlight(int index) {
    highlighted = index;
    if (index >= 0 && rowHeight_ > 0) {
        // Scrolls only as far as necessary to show the row and the inset next to it.
        const int top = RowTop(index) - inset, bottom = RowTop(index) + rowHeight_ + inset;
        scrolled_ = std::min(std::max(scrolled_, bottom - VisibleHeight()), top);
    }
    ScrollBy(0);
}

// ---- painting

void ItemList::Paint(HDC dc, HFONT font, bool hasFocus) const {
    const int state = SaveDC(dc);
    SelectObject(dc, font);
    IntersectClipRect(dc, area_.left, area_.top, area_.right, area_.bottom);
    theme::Fill(dc, area_, theme::paper);
    const RECT bar = ScrollBarRect();
    const int left = area_.left + inset, right = area_.right - inset - Width(bar);
    int top = area_.top + inset - scrolled_;
    for (int index = 0; index < Count() && top < area_.bottom; ++index) {
        const int bottom = top + HeightOf(index);
        if (bottom > area_.top) PaintRow(dc, index, {left, top, right, bottom}, hasFocus);
        top = bottom;
    }
    if (Width(bar) > 0) theme::DrawThumb(dc, ThumbRect(), IsThumbDragged());
    RestoreDC(dc, state);
}

void ItemList::PaintRow(HDC dc, int index, const RECT& place, bool hasFocus) const {
    const ListItem& item = items[index];
    if (item.separator) {
        const int middle = (place.top + place.bottom) / 2;
        theme::Fill(dc, {place.left, middle, place.right, middle + 1}, theme::hairline);
        return;
    }
    const bool isHighlighted = index == highlighted;
    const bool isAccented = isHighlighted && hasFocus && item.enabled;
    if (isHighlighted) {
        const COLORREF fill = isAccented ? theme::accent : theme::selected;
        theme::DrawBox(dc, place, fill, fill);
    }
    const COLORREF color = isAccented ? theme::onAccent : item.enabled ? theme::text : theme::disabled;
    const COLORREF noteColor = isAccented ? theme::onAccent : item.enabled ? theme::mark : theme::disabled;
    // The parts of the row are drawn from both sides. `label` is the space that remains for the text.
    RECT label{place.left + theme::padding, place.top, place.right - theme::padding, place.bottom};
    if (isMenu_) {
        label.left = place.left + checkWidth;
        label.right = place.right - arrowWidth;
        if (item.checked) theme::DrawCheckMark(dc, {place.left, place.top, label.left, place.bottom}, color);
        if (item.opensMenu)
            theme::DrawArrow(dc, {label.right, place.top, place.right, place.bottom}, theme::Arrow::Right,
                             noteColor);
    }
    if (item.icon != ListItem::None) {
        constexpr int iconWidth = 16, gap = 6;
        const RECT icon{label.left, place.top, label.left + iconWidth, place.bottom};
        if (item.icon == ListItem::Folder)
            theme::DrawFolder(dc, icon);
        else
            theme::DrawFile(dc, icon);
        label.left += iconWidth + gap;
    }
    if (!item.note.empty()) {
        theme::DrawLabel(dc, item.note.c_str(), label, noteColor, DT_RIGHT);
        label.right -= theme::TextWidth(dc, item.note.c_str()) + theme::padding;
    }
    theme::DrawLabel(dc, item.text.c_str(), label, color, DT_LEFT, shorten);
}

// ---- mouse

bool ItemList::HandleScrolling(UINT message, WPARAM wParam, POINT point) {
    const RECT thumb = ThumbRect();
    constexpr int rowsPerWheelStep = 3;
    switch (message) {
    case WM_MOUSEWHEEL:
        ScrollBy(-rowsPerWheelStep * rowHeight_ * static_cast<int16_t>(HIWORD(wParam)) / WHEEL_DELTA);
        return true;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        if (!Contains(ScrollBarRect(), point)) return false;
        if (point.y < thumb.top)
            ScrollBy(-VisibleHeight());
        else if (point.y >= thumb.bottom)
            ScrollBy(VisibleHeight());
        else
            dragOffset_ = point.y - thumb.top;
        return true;
    case WM_MOUSEMOVE:
        if (!IsThumbDragged()) return false;
        if (const int thumbRange = VisibleHeight() - Height(thumb); thumbRange > 0) {
            const int64_t thumbTop = point.y - *dragOffset_ - area_.top;
            ScrollTo(static_cast<int>(thumbTop * MaxScroll() / thumbRange));
        }
        return true;
    case WM_LBUTTONUP:
    case WM_CAPTURECHANGED:
        if (!IsThumbDragged()) return false;
        dragOffset_.reset();
        return true;
    }
    return false;
}

ItemList::Answer ItemList::HandlePopupMouse(UINT message, WPARAM wParam, POINT point) {
    if (HandleScrolling(message, wParam, point)) return Answer::Scrolled;
    const int item = ItemAt(point);
    if (item < 0) return Answer::Nothing;
    const bool isNewlyHovered = message == WM_MOUSEMOVE && item != highlighted;
    const bool isChosen = message == WM_LBUTTONUP || message == WM_RBUTTONUP;
    if (!isNewlyHovered && !isChosen) return Answer::Nothing;
    highlighted = item; // Highlight() could scroll the item away from the pointer
    return isChosen ? Answer::Chosen : Answer::Highlighted;
}

// ---- keyboard

bool ItemList::MoveByKey(int key) {
    const int page = std::max(1, VisibleHeight() / std::max(1, rowHeight_) - 1);
    const int count = std::max(1, Count());
    const auto wrapInMenu = [&](int index) { return isMenu_ ? (index + count) % count : index; };
    // Up and Down skip separators in their own direction. The other keys may have jumped to either end of the
    // list, so they skip separators in the opposite direction: if the last row is a separator, End highlights
    // an item above it.
    constexpr int upwards = -1, downwards = 1;
    switch (key) {
    case VK_UP: // if nothing is highlighted (-1), does the same as on the first item (0)
        HighlightNearest(wrapInMenu(std::max(highlighted, 0) - 1), upwards);
        return true;
    case VK_DOWN:
        HighlightNearest(wrapInMenu(highlighted + 1), downwards);
        return true;
    case VK_PRIOR:
        HighlightNearest(highlighted - page, downwards);
        return true;
    case VK_NEXT:
        HighlightNearest(highlighted + page, upwards);
        return true;
    case VK_HOME:
        HighlightNearest(0, downwards);
        return true;
    case VK_END:
        HighlightNearest(Count() - 1, upwards);
        return true;
    }
    return false;
}

void ItemList::HighlightNearest(int index, int skipStep) {
    if (items.empty()) return;
    index = std::clamp(index, 0, Count() - 1);
    for (int tries = Count(); tries > 0 && items[index].separator; --tries)
        index = (index + skipStep + Count()) % Count();
    Highlight(index);
}

int ItemList::FindByPrefix(const std::string& start, int from) const {
    for (int step = 0; step < Count(); ++step) {
        const int index = (from + step) % Count();
        if (!items[index].separator && LowerCase(items[index].text).starts_with(start)) return index;
    }
    return -1;
}

int ItemList::FindTyped(WPARAM byte) {
    if (byte < 0x20) return -1; // a control character
    const uint64_t now = GetDisplayTime();
    if (now - lastTyped_ > typingPauseMs) {
        typedWord_.clear();
        incompleteCharacter_.clear();
    }
    lastTyped_ = now;
    const std::string character = LowerCase(AddTypedByte(incompleteCharacter_, static_cast<char>(byte)));
    if (character.empty()) return -1; // it has more bytes, which follow in further messages
    // Typing "a" again starts a new word, unless an item starts with "aa".
    const bool isRepeated = typedWord_ == character && FindByPrefix(character + character, 0) < 0;
    if (typedWord_.empty() || isRepeated) {
        typedWord_ = character;
        return FindByPrefix(character, highlighted + 1); // a new word always moves on to the next item
    }
    typedWord_ += character;
    return FindByPrefix(typedWord_, std::max(highlighted, 0)); // the highlighted item may still be right
}

} // namespace platform
