// A set of pixels as a list of rectangles.
#pragma once

#include "platform/Types.h"

#include <pixman.h>
#include <span>

class PLATFORM_API Region {
public:
    Region() { pixman_region32_init(&area_); }
    explicit Region(const RECT& rectangle); // empty if the width or the height is not positive
    Region(const Region& other) : Region() { pixman_region32_copy(&area_, Writable(other)); }
    Region& operator=(const Region& other) {
        pixman_region32_copy(&area_, Writable(other));
        return *this;
    }
    ~Region() { pixman_region32_fini(&area_); }

    Region& operator&=(const Region& other) { return Apply(pixman_region32_intersect, other); }
    Region& operator|=(const Region& other) { return Apply(pixman_region32_union, other); }
    Region& operator-=(const Region& other) { return Apply(pixman_region32_subtract, other); }
    friend Region operator&(Region a, const Region& b) { return a &= b; }
    friend Region operator|(Region a, const Region& b) { return a |= b; }
    friend Region operator-(Region a, const Region& b) { return a -= b; }
    friend bool operator==(const Region& a, const Region& b) {
        return pixman_region32_equal(Writable(a), Writable(b)) != 0;
    }

    void Offset(int x, int y) { pixman_region32_translate(&area_, x, y); }
    bool IsEmpty() const { return !pixman_region32_not_empty(Writable(*this)); }
    bool Contains(int x, int y) const {
        return pixman_region32_contains_point(Writable(*this), x, y, nullptr) != 0;
    }
    RECT Bounds() const; // all zero if the region is empty
    // They don't overlap, and are sorted from top to bottom, then from left to right.
    std::span<const RECT> Rectangles() const;

private:
    // pixman's functions require non-const regions even if they don't change them.
    static pixman_region32_t* Writable(const Region& region) {
        return const_cast<pixman_region32_t*>(&region.area_);
    }

    template <typename Operation>
    Region& Apply(Operation operation, const Region& other) {
        operation(&area_, &area_, Writable(other));
        return *this;
    }

    pixman_region32_t area_;
};

int GetComplexity(const Region& region);                     // NULLREGION, SIMPLEREGION or COMPLEXREGION
bool Combine(Region& region, const Region& other, int mode); // false if the RGN_... mode is not supported
