/*
 * Implements regions with GDI region handles. Rectangles are converted from corner and size to
 * GDI's edges and back, and intersections are left to CombineRgn. Queries that need an
 * intersection work on a temporary region, so the object itself stays unchanged.
 */
#include "graphics/Region.h"

#include "platform/drawing/Gdi.h"

namespace Ardel::Graphics {

using Core::C2DRectangle;

namespace {

HRGN MakeRegion(const C2DRectangle& rectangle) {
    // The right and bottom edges are exclusive: x 10 and width 5 cover the columns 10 to 14.
    return CreateRectRgn(rectangle.x, rectangle.y, rectangle.x + rectangle.width,
                         rectangle.y + rectangle.height);
}

} // namespace

CSimple2DRegion::CSimple2DRegion(const C2DRectangle& rectangle)
    : region_(MakeRegion(rectangle)), owned_(true) {}

CSimple2DRegion::~CSimple2DRegion() {
    if (owned_) DeleteObject(region_);
}

C2DRectangle CSimple2DRegion::GetBoundingBox() const {
    RECT box{};
    GetRgnBox(region_, &box);
    return {box.left, box.top, box.right - box.left, box.bottom - box.top};
}

bool CSimple2DRegion::IsEmpty() const { return IsRegionEmpty(region_); }

std::unique_ptr<ISimple2DRegion> CSimple2DRegion::Clone() const {
    // CombineRgn needs an existing region as its target, so an empty one is made first and then
    // overwritten. The copy owns its handle even if this object doesn't.
    auto copy = std::make_unique<CSimple2DRegion>(C2DRectangle());
    CombineRgn(copy->region_, region_, nullptr, RGN_COPY);
    return copy;
}

void CSimple2DRegion::Intersect(const C2DRectangle& rectangle) {
    const CSimple2DRegion other(rectangle);
    CombineRgn(region_, region_, other.region_, RGN_AND);
}

void CSimple2DRegion::Offset(const Core::C2DVector& offset) { OffsetRgn(region_, offset.dx, offset.dy); }

C2DRectangle CSimple2DRegion::GetIntersectionBox(const C2DRectangle& rectangle) const {
    CSimple2DRegion both(rectangle);
    CombineRgn(both.region_, both.region_, region_, RGN_AND);
    return both.GetBoundingBox();
}

bool IsRegionEmpty(HRGN region) {
    RECT box{};
    // GetRgnBox returns 0 on failure, which is below NULLREGION, so an invalid handle counts as
    // empty too.
    return GetRgnBox(region, &box) <= NULLREGION || box.left == box.right || box.top == box.bottom;
}

} // namespace Ardel::Graphics
