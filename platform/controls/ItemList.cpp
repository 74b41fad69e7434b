#include "platform/controls/ItemList.h"

#include "platform/Rect.h"
#include "platform/Utf8.h"
#include "platform/controls/Theme.h"
#include "platform/window/Input.h"
#include "platform/window/SystemClass.h"

#include <algorithm>

namespace platform {
namespace {

constexpr int shortestThumb = 24;
constexpr int separatorHeight = 9;
constexpr int checkWidth = 24, arrowWidth = 20; // of menus
constexpr uint64_t typingPauseMs = 1000;        // after it a new word begins

} // namespace

int ItemList::RowHeight(HFONT font) {
    HDC dc = CreateCompatibleDC(nullptr);
    SelectObject(dc, font);
    const int height = theme::TextHeight(dc) + theme::rowGap;
    DeleteDC(dc);
    return height;
}

void ItemList::Place(const RECT& place, HFONT font) {
    area_ = place;
    row_ = RowHeight(font);
    ScrollBy(0);
}

SIZE ItemList::WholeSize(HFONT font) const {
    HDC dc = CreateCompatibleDC(nullptr);
    SelectObject(dc, font);
    const int height = theme::TextHeight(dc) + theme::rowGap;
    SIZE size{0, 2 * inset};
    for (const ListItem& item : items) {
        size.cx = std::max<LONG>(size.cx, theme::TextWidth(dc, item.text.c_str()));
        size.cy += item.separator ? separatorHeight : height;
    }
    DeleteDC(dc);
    size.cx += 2 * (inset + theme::padding) + (isMenu_ ? checkWidth + arrowWidth : 0);
    return size;
}

// ---- places

int ItemList::TopOf(int index) const {
    int top = inset;
    for (int i = 0; i < index; ++i)
        top += items[i].separator ? separatorHeight : row_;
    return top;
}

int ItemList::MostScrolled() const { return std::max(0, TopOf(Count()) + inset - Room()); }

void ItemList::ScrollBy(int pixels) { scrolled_ = std::clamp(scrolled_ + pixels, 0, MostScrolled()); }

RECT ItemList::Bar() const {
    if (MostScrolled() == 0) return {};
    return {area_.right - theme::scrollBar, area_.top, area_.right, area_.bottom};
}

RECT ItemList::Thumb() const {
    const int most = MostScrolled(), room = Room();
    const int size = std::min(room, std::max<int>(shortestThumb, int64_t{room} * room / (room + most)));
    const int start = area_.top + static_cast<int>(int64_t{room - size} * scrolled_ / std::max(1, most));
    return {area_.right - theme::scrollBar, start, area_.right, start + size};
}

RECT ItemList::RowArea(int index) const {
    const int top = area_.top + TopOf(index) - scrolled_;
    return {area_.left + inset, top, area_.right - inset - Width(Bar()),
            top + (items[index].separator ? separatorHeight : row_)};
}

int ItemList::ItemAt(POINT point) const {
    if (!Contains(area_, point) || Contains(Bar(), point)) return -1;
    int bottom = area_.top + inset - scrolled_;
    if (point.y < bottom) return -1;
    for (int index = 0; index < Count(); ++index) {
        bottom += items[index].separator ? separatorHeight : row_;
        if (point.y < bottom) return items[index].separator ? -1 : index;
    }
    return -1;
}

void ItemList::Highlight(int index) {
    highlighted = index;
    if (index >= 0 && row_ > 0) {
        // As far as the row and what separates it from the edge.
        const int top = TopOf(index) - inset, bottom = TopOf(index) + row_ + inset;
        scrolled_ = std::min(std::max(scrolled_, bottom - Room()), top);
    }
    ScrollBy(0);
}

// ---- looks

void ItemList::Paint(HDC dc, HFONT font, bool hasFocus) const {
    const int state = SaveDC(dc);
    SelectObject(dc, font);
    IntersectClipRect(dc, area_.left, area_.top, area_.right, area_.bottom);
    theme::Fill(dc, area_, theme::paper);
    const RECT bar = Bar();
    RECT place{area_.left + inset, 0, area_.right - inset - Width(bar), area_.top + inset - scrolled_};
    for (int index = 0; index < Count() && place.bottom < area_.bottom; ++index) {
        const ListItem& item = items[index];
        place.top = place.bottom;
        place.bottom += item.separator ? separatorHeight : row_;
        if (place.bottom <= area_.top) continue;
        if (item.separator) {
            const int middle = (place.top + place.bottom) / 2;
            theme::Fill(dc, {place.left, middle, place.right, middle + 1}, theme::hairline);
            continue;
        }
        const bool strong = index == highlighted && hasFocus && item.enabled;
        if (index == highlighted) {
            const COLORREF fill = strong ? theme::accent : theme::selected;
            theme::DrawBox(dc, place, fill, fill);
        }
        const COLORREF color = strong ? theme::onAccent : item.enabled ? theme::text : theme::faint;
        const COLORREF quiet = strong ? theme::onAccent : item.enabled ? theme::mark : theme::faint;
        RECT label{place.left + theme::padding, place.top, place.right - theme::padding, place.bottom};
        if (isMenu_) {
            label.left = place.left + checkWidth;
            label.right = place.right - arrowWidth;
            if (item.checked)
                theme::DrawCheckMark(dc, {place.left, place.top, label.left, place.bottom}, color);
            if (item.opensMenu)
                theme::DrawArrow(dc, {label.right, place.top, place.right, place.bottom}, theme::Arrow::Right,
                                 quiet);
        }
        if (item.icon != ListItem::None) {
            const RECT icon{label.left, place.top, label.left + 16, place.bottom};
            item.icon == ListItem::Folder ? theme::DrawFolder(dc, icon) : theme::DrawFile(dc, icon);
            label.left += 16 + 6;
        }
        if (!item.note.empty()) {
            theme::DrawLabel(dc, item.note.c_str(), label, quiet, DT_RIGHT);
            label.right -= theme::TextWidth(dc, item.note.c_str()) + theme::padding;
        }
        theme::DrawLabel(dc, item.text.c_str(), label, color);
    }
    if (Width(bar) > 0) theme::DrawThumb(dc, Thumb(), IsDragged());
    RestoreDC(dc, state);
}

// ---- the mouse

bool ItemList::HandleScrolling(UINT message, WPARAM wParam, POINT point) {
    const RECT thumb = Thumb();
    switch (message) {
    case WM_MOUSEWHEEL:
        ScrollBy(-3 * row_ * static_cast<int16_t>(HIWORD(wParam)) / WHEEL_DELTA);
        return true;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        if (!Contains(Bar(), point)) return false;
        if (point.y < thumb.top)
            ScrollBy(-Room());
        else if (point.y >= thumb.bottom)
            ScrollBy(Room());
        else
            grip_ = point.y - thumb.top;
        return true;
    case WM_MOUSEMOVE:
        if (!IsDragged()) return false;
        if (const int way = Room() - Height(thumb); way > 0) {
            scrolled_ = static_cast<int>(int64_t{point.y - grip_ - area_.top} * MostScrolled() / way);
            ScrollBy(0);
        }
        return true;
    case WM_LBUTTONUP:
    case WM_CAPTURECHANGED:
        if (!IsDragged()) return false;
        grip_ = -1;
        return true;
    }
    return false;
}

ItemList::Answer ItemList::HandlePopupMouse(UINT message, WPARAM wParam, POINT point) {
    if (HandleScrolling(message, wParam, point)) return Answer::Changed;
    const int item = ItemAt(point);
    if (item < 0) return Answer::Nothing;
    const bool moved = message == WM_MOUSEMOVE && item != highlighted;
    const bool released = message == WM_LBUTTONUP || message == WM_RBUTTONUP;
    if (moved || released) highlighted = item; // without scrolling: it is under the pointer
    return released ? Answer::Chosen : moved ? Answer::Changed : Answer::Nothing;
}

// ---- the keyboard

bool ItemList::MoveByKey(int key) {
    const int page = std::max(1, Room() / std::max(1, row_) - 1);
    int to = highlighted, way = 1;
    switch (key) {
    case VK_UP:
        to = std::max(to, 0) - 1;
        way = -1;
        break;
    case VK_DOWN:
        ++to;
        break;
    case VK_PRIOR:
        to -= page;
        break;
    case VK_NEXT:
        to += page;
        way = -1;
        break;
    case VK_HOME:
        to = 0;
        break;
    case VK_END:
        to = Count() - 1;
        way = -1;
        break;
    default:
        return false;
    }
    if (items.empty()) return true;
    const bool around = isMenu_ && (key == VK_UP || key == VK_DOWN);
    to = around ? (to + Count()) % Count() : std::clamp(to, 0, Count() - 1);
    for (int tries = Count(); tries > 0 && items[to].separator; --tries)
        to = (to + way + Count()) % Count();
    Highlight(to);
    return true;
}

int ItemList::Find(const std::string& start, int from) const {
    for (int step = 0; step < Count(); ++step) {
        const int index = (from + step) % Count();
        if (!items[index].separator && LowerCase(items[index].text).starts_with(start)) return index;
    }
    return -1;
}

int ItemList::FindTyped(WPARAM byte) {
    if (byte < 0x20) return -1;
    const uint64_t now = GetDisplayTime();
    if (now - lastTyped_ > typingPauseMs) {
        word_.clear();
        incomplete_.clear();
    }
    lastTyped_ = now;
    const std::string character = LowerCase(CompleteTyped(incomplete_, static_cast<char>(byte)));
    if (character.empty()) return -1;
    const int next = highlighted + 1;
    if (word_.empty()) return Find(word_ = character, next);
    const int found = Find(word_ + character, std::max(highlighted, 0));
    if (found < 0 && word_ == character) return Find(character, next);
    word_ += character;
    return found;
}

} // namespace platform
