// Calculations with rectangles, for the platform's own code.
#pragma once

#include "platform/Types.h"

#include <algorithm>

namespace platform {

constexpr LONG Width(const RECT& rect) { return rect.right - rect.left; }
constexpr LONG Height(const RECT& rect) { return rect.bottom - rect.top; }
constexpr POINT Middle(const RECT& rect) {
    return {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
}

constexpr bool operator==(const RECT& a, const RECT& b) {
    return a.left == b.left && a.top == b.top && a.right == b.right && a.bottom == b.bottom;
}

constexpr bool Contains(const RECT& rect, POINT point) {
    return point.x >= rect.left && point.x < rect.right && point.y >= rect.top && point.y < rect.bottom;
}

constexpr RECT Moved(const RECT& rect, LONG x, LONG y) {
    return {rect.left + x, rect.top + y, rect.right + x, rect.bottom + y};
}

// Returns an all-zero rectangle if the two don't overlap.
constexpr RECT Intersect(const RECT& a, const RECT& b) {
    const RECT both{std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
                    std::min(a.bottom, b.bottom)};
    return both.left < both.right && both.top < both.bottom ? both : RECT{};
}

constexpr RECT Union(const RECT& a, const RECT& b) {
    return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right),
            std::max(a.bottom, b.bottom)};
}

// Moves the rectangle into `space`. Reduces it only if it is too large.
constexpr RECT FitInto(const RECT& space, const RECT& rect) {
    const LONG width = std::min(Width(rect), Width(space)), height = std::min(Height(rect), Height(space));
    const LONG left = std::clamp(rect.left, space.left, space.right - width);
    const LONG top = std::clamp(rect.top, space.top, space.bottom - height);
    return {left, top, left + width, top + height};
}

} // namespace platform
