// What is drawn aside before it is copied to a window.
#pragma once

#include "foundation/core/Geometry.h"
#include "graphics/SharedGDIHandle.h"

#include <memory>
#include <utility>

namespace Ardel::Graphics {

class IDrawSurface;

class IOffscreen {
public:
    virtual HBITMAP GetHandle() const = 0;
    virtual Core::C2DSize GetSize() const = 0;
    virtual std::unique_ptr<IDrawSurface> CreateDrawSurface(const IDrawSurface* compatible) const = 0;
    virtual ~IOffscreen() = default;
};

// Copies share the pixels; they go with the last one.
class COffscreen : public virtual IOffscreen {
public:
    explicit COffscreen(HBITMAP bitmap) : bitmap_(MakeSharedGDIHandle(bitmap)) {} // owns it

    HBITMAP GetHandle() const override { return static_cast<HBITMAP>(bitmap_->handle); }
    Core::C2DSize GetSize() const override;
    std::unique_ptr<IDrawSurface> CreateDrawSurface(const IDrawSurface* compatible) const override;

    void SetHandle(HBITMAP bitmap) { bitmap_ = MakeSharedGDIHandle(bitmap); }
    // The bitmap is the caller's from then on.
    HBITMAP Detach() { return static_cast<HBITMAP>(std::exchange(bitmap_->handle, nullptr)); }

private:
    std::shared_ptr<CSharedGDIHandle> bitmap_;
};

// With pixels like those of a surface, or of the screen: they are opaque always.
class CDDBOffscreen : public COffscreen {
public:
    CDDBOffscreen(const Core::C2DSize& size, const IDrawSurface* compatible);
    void Resize(const Core::C2DSize& size, const IDrawSurface& compatible);
};

} // namespace Ardel::Graphics
