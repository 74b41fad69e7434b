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
    explicit C2DVector(const C2DPoint& point); // from the origin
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

// Covers x .. x + width - 1 and y .. y + height - 1; empty when either extent is 0 or less.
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
    // Both corners are inside.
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

    void Normalize(); // makes negative extents positive over the same pixels
    static C2DRectangle Intersection(const C2DRectangle& a, const C2DRectangle& b);
    void Union(const C2DRectangle& other);    // an empty rectangle widens it too
    void Subtract(const C2DRectangle& other); // only ever cuts a whole strip off one side
};

} // namespace Ardel::Core
