#include "platform/controls/ItemList.h"

#include "platform/Rect.h"
#include "platform/controls/EditText.h"
#include "platform/controls/Theme.h"
#include "platform/window/Input.h"

#include <algorithm>

namespace platform {
namespace {

constexpr int shortestThumb = 24;

} // namespace

int ItemList::RowHeight(HFONT font) {
    HDC dc = CreateCompatibleDC(nullptr);
    SelectObject(dc, font);
    const int height = theme::TextHeight(dc) + theme::rowGap;
    DeleteDC(dc);
    return height;
}

void ItemList::Place(const RECT& place, HFONT font) {
    area = place;
    row = RowHeight(font);
    top = std::clamp(top, 0, LastTop());
}

int ItemList::LastTop() const { return std::max(0, Count() - std::max(1, Shown())); }

RECT ItemList::Thumb() const {
    const int length = area.bottom - area.top;
    const int size = std::min(length, std::max(shortestThumb, length * Shown() / std::max(1, Count())));
    const int start = area.top + (length - size) * top / std::max(1, LastTop());
    return {area.right - theme::scrollBar, start, area.right, start + size};
}

void ItemList::Paint(HDC dc, HFONT font) const {
    const int state = SaveDC(dc);
    SelectObject(dc, font);
    IntersectClipRect(dc, area.left, area.top, area.right, area.bottom);
    theme::Fill(dc, area, theme::paper);
    const int right = area.right - (HasBar() ? theme::scrollBar : 0);
    for (int index = top; index < Count(); ++index) {
        const int y = area.top + (index - top) * row;
        if (y >= area.bottom) break;
        const ListItem& item = items[index];
        const bool chosen = index == highlighted;
        if (chosen) theme::Fill(dc, {area.left, y, right, y + row}, theme::accent);
        RECT label{area.left + theme::padding, y, right - theme::padding, y + row};
        if (item.folder) {
            theme::DrawFolder(dc, {label.left, y, label.left + 16, y + row});
            label.left += 16 + 6;
        }
        if (!item.note.empty()) {
            theme::DrawLabel(dc, item.note.c_str(), label, chosen ? theme::onAccent : theme::faint, DT_RIGHT);
            label.right -= theme::TextWidth(dc, item.note.c_str()) + theme::padding;
        }
        theme::DrawLabel(dc, item.text.c_str(), label, chosen ? theme::onAccent : theme::text);
    }
    if (HasBar()) {
        theme::Fill(dc, {right, area.top, area.right, area.bottom}, theme::face);
        theme::DrawThumb(dc, Thumb(), grip >= 0);
    }
    RestoreDC(dc, state);
}

void ItemList::Highlight(int index) {
    highlighted = index;
    if (index >= 0 && row > 0) top = std::clamp(top, index - std::max(1, Shown()) + 1, index);
    top = std::clamp(top, 0, LastTop());
}

void ItemList::Scroll(int rows) { top = std::clamp(top + rows, 0, LastTop()); }

void ItemList::TurnWheel(WPARAM wParam) { Scroll(-3 * static_cast<int16_t>(HIWORD(wParam)) / WHEEL_DELTA); }

int ItemList::ItemAt(POINT point) const {
    RECT rows = area;
    if (HasBar()) rows.right -= theme::scrollBar;
    if (row <= 0 || !Contains(rows, point)) return -1;
    const int index = top + (point.y - area.top) / row;
    return index < Count() ? index : -1;
}

bool ItemList::MoveByKey(int key) {
    int to = highlighted;
    switch (key) {
    case VK_UP:
        --to;
        break;
    case VK_DOWN:
        ++to;
        break;
    case VK_PRIOR:
        to -= std::max(1, Shown() - 1);
        break;
    case VK_NEXT:
        to += std::max(1, Shown() - 1);
        break;
    case VK_HOME:
        to = 0;
        break;
    case VK_END:
        to = Count() - 1;
        break;
    default:
        return false;
    }
    if (Count() > 0) Highlight(std::clamp(to, 0, Count() - 1));
    return true;
}

int ItemList::Find(const std::string& start) const {
    const std::string wanted = LowerCase(start);
    for (int step = 1; step <= Count(); ++step) {
        const int index = (std::max(highlighted, -1) + step) % Count();
        if (LowerCase(items[index].text).starts_with(wanted)) return index;
    }
    return -1;
}

bool ItemList::Press(POINT point) {
    if (!HasBar() || !Contains({area.right - theme::scrollBar, area.top, area.right, area.bottom}, point))
        return false;
    const RECT thumb = Thumb();
    if (point.y < thumb.top)
        Scroll(-Shown());
    else if (point.y >= thumb.bottom)
        Scroll(Shown());
    else
        grip = point.y - thumb.top;
    return true;
}

bool ItemList::Drag(POINT point) {
    if (grip < 0) return false;
    const RECT thumb = Thumb();
    const int way = area.bottom - area.top - (thumb.bottom - thumb.top);
    if (way > 0) top = std::clamp(((point.y - grip - area.top) * LastTop() + way / 2) / way, 0, LastTop());
    return true;
}

bool ItemList::Release() {
    const bool held = grip >= 0;
    grip = -1;
    return held;
}

} // namespace platform
