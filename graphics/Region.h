// Regions tell a widget which part of it must be painted. They can have any shape.
#pragma once

#include "foundation/core/Geometry.h"
#include "platform/Handles.h"

#include <memory>

namespace Ardel::Graphics {

class ISimple2DRegion {
public:
    virtual Core::C2DRectangle GetBoundingBox() const = 0;
    virtual bool IsEmpty() const = 0;
    // The copy is independent: later changes to one region don't affect the other.
    virtual std::unique_ptr<ISimple2DRegion> Clone() const = 0;
    // Changes this region itself, so a caller that still needs the old shape must clone it first.
    virtual void Intersect(const Core::C2DRectangle& rectangle) = 0;
    virtual void Offset(const Core::C2DVector& offset) = 0;
    // Leaves the region unchanged. The result is a bounding box, so for an irregular shape it can
    // include points outside the region.
    virtual Core::C2DRectangle GetIntersectionBox(const Core::C2DRectangle& rectangle) const = 0;
    virtual ~ISimple2DRegion() = default;
};

class CSimple2DRegion : public virtual ISimple2DRegion {
public:
    explicit CSimple2DRegion(const Core::C2DRectangle& rectangle);
    // If `owned` is false, the caller must keep the handle valid while this object is in use.
    // Intersect and Offset change the caller's region in that case, as no copy is made.
    CSimple2DRegion(HRGN region, bool owned) : region_(region), owned_(owned) {}
    CSimple2DRegion(const CSimple2DRegion&) = delete;
    CSimple2DRegion& operator=(const CSimple2DRegion&) = delete;
    ~CSimple2DRegion() override;

    Core::C2DRectangle GetBoundingBox() const override;
    bool IsEmpty() const override;
    std::unique_ptr<ISimple2DRegion> Clone() const override;
    void Intersect(const Core::C2DRectangle& rectangle) override;
    void Offset(const Core::C2DVector& offset) override;
    Core::C2DRectangle GetIntersectionBox(const Core::C2DRectangle& rectangle) const override;

private:
    HRGN region_;
    bool owned_;
};

bool IsRegionEmpty(HRGN region);

} // namespace Ardel::Graphics
