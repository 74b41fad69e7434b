#include "foundation/core/Geometry.h"

#include <algorithm>

namespace Ardel::Core {

namespace {

// The horizontal or vertical extent of a rectangle.
struct Span {
    int32_t start;
    int32_t length;

    int32_t GetEnd() const { return start + length; }
    bool Covers(const Span& other) const { return start <= other.start && other.GetEnd() <= GetEnd(); }

    // Removes the part that both have in common, unless it lies in the middle and would leave two parts. If
    // the other span covers all of this one, the length becomes 0 or negative.
    void Subtract(const Span& other) {
        if (start < other.start) {
            const bool coversEnd = other.start < GetEnd() && other.GetEnd() >= GetEnd();
            if (coversEnd) length = other.start - start;
        } else if (other.GetEnd() > start) {
            length -= other.GetEnd() - start;
            start = other.GetEnd();
        }
    }
};

void MakePositive(int32_t& start, int32_t& length) {
    if (length >= 0) return;
    start += length;
    length = -length;
}

} // namespace

void C2DRectangle::Normalize() {
    MakePositive(x, width);
    MakePositive(y, height);
}

C2DRectangle C2DRectangle::Intersection(const C2DRectangle& a, const C2DRectangle& b) {
    const int32_t left = std::max(a.x, b.x);
    const int32_t top = std::max(a.y, b.y);
    const int32_t right = std::min(a.x + a.width, b.x + b.width);
    const int32_t bottom = std::min(a.y + a.height, b.y + b.height);
    return {left, top, std::max(right - left, 0), std::max(bottom - top, 0)};
}

void C2DRectangle::Union(const C2DRectangle& other) {
    const int32_t right = std::max(x + width, other.x + other.width);
    const int32_t bottom = std::max(y + height, other.y + other.height);
    x = std::min(x, other.x);
    y = std::min(y, other.y);
    width = std::max(right - x, 0);
    height = std::max(bottom - y, 0);
}

void C2DRectangle::Subtract(const C2DRectangle& other) {
    Span horizontal{x, width};
    Span vertical{y, height};
    const Span otherHorizontal{other.x, other.width};
    const Span otherVertical{other.y, other.height};
    // The rest is a rectangle only if the other one covers the full width or the full height.
    if (otherHorizontal.Covers(horizontal))
        vertical.Subtract(otherVertical);
    else if (otherVertical.Covers(vertical))
        horizontal.Subtract(otherHorizontal);
    *this = {horizontal.start, vertical.start, std::max(horizontal.length, 0), std::max(vertical.length, 0)};
}

} // namespace Ardel::Core
