// Bitmaps for drawing something before it is copied to a window.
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

// Copies share the pixels, which are freed with the last copy.
class COffscreen : public virtual IOffscreen {
public:
    explicit COffscreen(HBITMAP bitmap) : bitmap_(MakeSharedGDIHandle(bitmap)) {} // takes ownership

    HBITMAP GetHandle() const override { return static_cast<HBITMAP>(bitmap_->handle); }
    Core::C2DSize GetSize() const override;
    std::unique_ptr<IDrawSurface> CreateDrawSurface(const IDrawSurface* compatible) const override;

    void SetHandle(HBITMAP bitmap) { bitmap_ = MakeSharedGDIHandle(bitmap); }
    // The caller must delete the bitmap.
    HBITMAP Detach() { return static_cast<HBITMAP>(std::exchange(bitmap_->handle, nullptr)); }

private:
    std::shared_ptr<CSharedGDIHandle> bitmap_;
};

// Has the pixel format of the `compatible` surface (null: of the screen), but no alpha.
class CDDBOffscreen : public COffscreen {
public:
    CDDBOffscreen(const Core::C2DSize& size, const IDrawSurface* compatible);
    void Resize(const Core::C2DSize& size, const IDrawSurface& compatible);
};

} // namespace Ardel::Graphics
