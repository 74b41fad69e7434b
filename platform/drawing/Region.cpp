#include "platform/drawing/Region.h"

#include "platform/drawing/Gdi.h"
#include "platform/drawing/Object.h"
#include "platform/drawing/WindowSurface.h"

#include <algorithm>
#include <cstddef>

// Region::Rectangles returns pixman's boxes as RECTs.
static_assert(sizeof(RECT) == sizeof(pixman_box32_t) &&
              offsetof(RECT, bottom) == offsetof(pixman_box32_t, y2));

Region::Region(const RECT& rectangle) : Region() {
    if (rectangle.left < rectangle.right && rectangle.top < rectangle.bottom) {
        const pixman_box32_t box{rectangle.left, rectangle.top, rectangle.right, rectangle.bottom};
        pixman_region32_reset(&area_, &box);
    }
}

RECT Region::Bounds() const {
    if (IsEmpty()) return {};
    const pixman_box32_t* box = pixman_region32_extents(Writable(*this));
    return {box->x1, box->y1, box->x2, box->y2};
}

std::span<const RECT> Region::Rectangles() const {
    int count = 0;
    const pixman_box32_t* boxes = pixman_region32_rectangles(Writable(*this), &count);
    return {reinterpret_cast<const RECT*>(boxes), static_cast<size_t>(count)};
}

namespace {

struct RegionObject : drawing::Object {
    explicit RegionObject(const RECT& rectangle) : region(rectangle) {}
    Region region;
};

} // namespace

int GetComplexity(const Region& region) {
    const size_t count = region.Rectangles().size();
    return count == 0 ? NULLREGION : count == 1 ? SIMPLEREGION : COMPLEXREGION;
}

bool Combine(Region& region, const Region& other, int mode) {
    switch (mode) {
    case RGN_AND:
        region &= other;
        return true;
    case RGN_OR:
        region |= other;
        return true;
    case RGN_DIFF:
        region -= other;
        return true;
    case RGN_COPY:
        region = other;
        return true;
    }
    return false;
}

bool ReadRegion(HRGN handle, Region& region) {
    const auto object = drawing::Find<RegionObject>(handle);
    if (object) region = object->region;
    return object != nullptr;
}

bool WriteRegion(HRGN handle, const Region& region) {
    const auto object = drawing::Find<RegionObject>(handle);
    if (object) object->region = region;
    return object != nullptr;
}

HRGN CreateRectRgn(int left, int top, int right, int bottom) {
    const auto [x1, x2] = std::minmax(left, right);
    const auto [y1, y2] = std::minmax(top, bottom);
    return drawing::MakeObject<HRGN, RegionObject>(RECT{x1, y1, x2, y2});
}

int CombineRgn(HRGN result, HRGN first, HRGN second, int mode) {
    Region a, b;
    if (!ReadRegion(first, a)) return RGN_ERROR;
    if (mode != RGN_COPY && (!ReadRegion(second, b) || !Combine(a, b, mode))) return RGN_ERROR;
    return WriteRegion(result, a) ? GetComplexity(a) : RGN_ERROR;
}

int OffsetRgn(HRGN handle, int x, int y) {
    const auto object = drawing::Find<RegionObject>(handle);
    if (!object) return RGN_ERROR;
    object->region.Offset(x, y);
    return GetComplexity(object->region);
}

int GetRgnBox(HRGN handle, RECT* box) {
    const auto object = drawing::Find<RegionObject>(handle);
    if (!object || !box) return RGN_ERROR;
    *box = object->region.Bounds();
    return GetComplexity(object->region);
}

DWORD GetRegionData(HRGN handle, DWORD size, RGNDATA* data) {
    const auto object = drawing::Find<RegionObject>(handle);
    if (!object) return 0;
    const auto rectangles = object->region.Rectangles();
    const DWORD rectanglesSize = static_cast<DWORD>(rectangles.size_bytes());
    const DWORD neededSize = sizeof(RGNDATAHEADER) + rectanglesSize;
    if (!data) return neededSize;
    if (size < neededSize) return 0;
    constexpr DWORD listOfRectangles = 1;
    data->rdh = {.dwSize = sizeof(RGNDATAHEADER),
                 .iType = listOfRectangles,
                 .nCount = static_cast<DWORD>(rectangles.size()),
                 .nRgnSize = rectanglesSize,
                 .rcBound = object->region.Bounds()};
    if (rectanglesSize)
        std::memcpy(reinterpret_cast<char*>(data) + sizeof(RGNDATAHEADER), rectangles.data(), rectanglesSize);
    return neededSize;
}
