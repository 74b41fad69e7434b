// Positions and extents in whole pixels.
#pragma once

#include <cstdint>

namespace Ardel::Core {

struct C2DPoint;

struct C2DVector {
    int32_t dx = 0;
    int32_t dy = 0;

    C2DVector() = default;
    C2DVector(int32_t dx, int32_t dy) : dx(dx), dy(dy) {}
    C2DVector(const C2DPoint& from, const C2DPoint& to);
    explicit C2DVector(const C2DPoint& point); // from (0, 0) to the point
    void Negate() { dx = -dx, dy = -dy; }
    C2DVector operator-() const { return {-dx, -dy}; }
    bool operator==(const C2DVector&) const = default;
};

struct C2DPoint {
    int32_t x = 0;
    int32_t y = 0;

    C2DPoint& operator+=(const C2DVector& v) { return x += v.dx, y += v.dy, *this; }
    C2DPoint operator+(const C2DVector& v) const { return {x + v.dx, y + v.dy}; }
    C2DVector operator-(const C2DPoint& from) const { return {from, *this}; }
    bool operator==(const C2DPoint&) const = default;
};

inline C2DVector::C2DVector(const C2DPoint& from, const C2DPoint& to)
    : dx(to.x - from.x), dy(to.y - from.y) {}
inline C2DVector::C2DVector(const C2DPoint& point) : dx(point.x), dy(point.y) {}

struct C2DSize {
    int32_t width = 0;
    int32_t height = 0;
    bool operator==(const C2DSize&) const = default;
};

// Contains the pixels from x to x + width - 1 and from y to y + height - 1.
struct C2DRectangle {
    int32_t x = 0;
    int32_t y = 0;
    int32_t width = 0;
    int32_t height = 0;

    C2DRectangle() = default;
    C2DRectangle(int32_t x, int32_t y, int32_t width, int32_t height)
        : x(x), y(y), width(width), height(height) {}
    C2DRectangle(const C2DPoint& corner, const C2DSize& size)
        : C2DRectangle(corner.x, corner.y, size.width, size.height) {}
    // From the top left to the bottom right pixel. Both belong to the rectangle.
    C2DRectangle(const C2DPoint& first, const C2DPoint& second)
        : C2DRectangle(first.x, first.y, second.x - first.x + 1, second.y - first.y + 1) {}

    C2DSize GetSize() const { return {width, height}; }
    C2DPoint GetCorner() const { return {x, y}; }
    C2DRectangle& operator+=(const C2DVector& v) { return x += v.dx, y += v.dy, *this; }
    C2DRectangle operator+(const C2DVector& v) const { return {x + v.dx, y + v.dy, width, height}; }
    bool operator==(const C2DRectangle&) const = default;
    bool IsEmpty() const { return width <= 0 || height <= 0; }
    bool Contains(const C2DPoint& p) const {
        return x <= p.x && p.x < x + width && y <= p.y && p.y < y + height;
    }

    void Normalize(); // a negative width or height becomes positive, and x or y moves to the opposite edge
    static C2DRectangle Intersection(const C2DRectangle& a, const C2DRectangle& b);
    void Union(const C2DRectangle& other);    // an empty rectangle isn't ignored: its position counts
    void Subtract(const C2DRectangle& other); // no change if the rest wouldn't be a rectangle
};

} // namespace Ardel::Core
