// Read-only pictures. Copies share the pixels, which are freed with the last copy.
#pragma once

#include "foundation/core/Geometry.h"
#include "graphics/SharedGDIHandle.h"

#include <memory>

namespace Ardel::Graphics {

class IBitmap;
class IDrawSurface;

class IImage {
public:
    virtual HBITMAP GetHandle() const = 0;
    virtual Core::C2DSize GetSize() const = 0;
    virtual int GetBitsPerPixel() const = 0;
    virtual ~IImage() = default;
};

class ISharedImage : public virtual IImage {
public:
    virtual std::unique_ptr<ISharedImage> Clone() const = 0;
    virtual int GetShareCount() const = 0;
};

class CImage : public virtual IImage {
public:
    explicit CImage(HBITMAP bitmap) : CImage(MakeSharedGDIHandle(bitmap)) {} // takes ownership
    explicit CImage(std::shared_ptr<CSharedGDIHandle> bitmap) : bitmap_(std::move(bitmap)) {}

    HBITMAP GetHandle() const override { return static_cast<HBITMAP>(bitmap_->handle); }
    Core::C2DSize GetSize() const override;
    int GetBitsPerPixel() const override;

protected:
    std::shared_ptr<CSharedGDIHandle> bitmap_; // never null, but may contain a null handle
};

class CSharedImage : public CImage, public virtual ISharedImage {
public:
    using CImage::CImage;
    std::unique_ptr<ISharedImage> Clone() const override { return std::make_unique<CSharedImage>(*this); }
    int GetShareCount() const override { return static_cast<int>(bitmap_.use_count()); }
};

void DrawImageAt(const IImage& image, IDrawSurface& surface, const Core::C2DPoint& destination);
void DrawImageRegionAt(const IImage& image, IDrawSurface& surface, const Core::C2DRectangle& region,
                       const Core::C2DPoint& destination);
void DrawImageBlendedAt(const IImage& image, IDrawSurface& surface, const Core::C2DPoint& destination,
                        int alpha);
void DrawImageRegionBlendedAt(const IImage& image, IDrawSurface& surface, const Core::C2DRectangle& region,
                              const Core::C2DPoint& destination, int alpha);
void DrawImageIntoBitmap(const IImage& image, IBitmap& bitmap, const IDrawSurface* compatible,
                         const Core::C2DPoint& destination);

} // namespace Ardel::Graphics
