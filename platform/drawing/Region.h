// A set of pixels as a list of rectangles.
#pragma once

#include "platform/Types.h"

#include <pixman.h>
#include <span>

class PLATFORM_API Region {
public:
    Region() { pixman_region32_init(&area_); }
    explicit Region(const RECT& rectangle); // empty when a side is not positive
    Region(const Region& other) : Region() { pixman_region32_copy(&area_, Own(other)); }
    Region& operator=(const Region& other) {
        pixman_region32_copy(&area_, Own(other));
        return *this;
    }
    ~Region() { pixman_region32_fini(&area_); }

    Region& operator&=(const Region& other) { return Do(pixman_region32_intersect, other); }
    Region& operator|=(const Region& other) { return Do(pixman_region32_union, other); }
    Region& operator-=(const Region& other) { return Do(pixman_region32_subtract, other); }
    friend Region operator&(Region a, const Region& b) { return a &= b; }
    friend Region operator|(Region a, const Region& b) { return a |= b; }
    friend Region operator-(Region a, const Region& b) { return a -= b; }
    friend bool operator==(const Region& a, const Region& b) {
        return pixman_region32_equal(Own(a), Own(b)) != 0;
    }

    void Offset(int x, int y) { pixman_region32_translate(&area_, x, y); }
    bool IsEmpty() const { return !pixman_region32_not_empty(Own(*this)); }
    bool Contains(int x, int y) const {
        return pixman_region32_contains_point(Own(*this), x, y, nullptr) != 0;
    }
    RECT Bounds() const; // all zero when empty
    // From top to bottom, then from left to right, none overlapping.
    std::span<const RECT> Rectangles() const;

private:
    // pixman asks for writable regions also where it only reads.
    static pixman_region32_t* Own(const Region& region) {
        return const_cast<pixman_region32_t*>(&region.area_);
    }

    template <typename Operation>
    Region& Do(Operation operation, const Region& other) {
        operation(&area_, &area_, Own(other));
        return *this;
    }

    pixman_region32_t area_;
};

int Kind(const Region& region);                              // NULLREGION, SIMPLEREGION or COMPLEXREGION
bool Combine(Region& region, const Region& other, int mode); // false for an unknown RGN_... mode
