#include "foundation/core/Geometry.h"

#include <algorithm>

namespace Ardel::Core {

namespace {

// One axis of a rectangle.
struct Span {
    int32_t start;
    int32_t length;

    int32_t GetEnd() const { return start + length; }
    bool Covers(const Span& other) const { return start <= other.start && other.GetEnd() <= GetEnd(); }

    void Subtract(const Span& other) {
        if (start < other.start) {
            if (other.start < GetEnd() && other.GetEnd() >= GetEnd()) length = other.start - start;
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
    Span across{x, width};
    Span down{y, height};
    const Span otherAcross{other.x, other.width};
    const Span otherDown{other.y, other.height};
    if (otherAcross.Covers(across))
        down.Subtract(otherDown);
    else if (otherDown.Covers(down))
        across.Subtract(otherAcross);
    *this = {across.start, down.start, std::max(across.length, 0), std::max(down.length, 0)};
}

} // namespace Ardel::Core
