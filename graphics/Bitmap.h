// Pixels in memory. Copies share them; they go with the last one.
#pragma once

#include "foundation/core/Geometry.h"
#include "graphics/Color.h"
#include "graphics/Image.h"
#include "graphics/SharedGDIHandle.h"

#include <cstdint>
#include <memory>
#include <span>
#include <utility>

namespace Ardel::Graphics {

class IDrawSurface;

// Points must lie inside the bitmap.
class IRGBPixelAccess {
public:
    virtual CColor GetPixel(const Core::C2DPoint& point) const = 0;
    virtual void SetPixel(const Core::C2DPoint& point, const CColor& color) = 0;
    virtual ~IRGBPixelAccess() = default;
};

// Rows lie bottom-up in memory, each padded to 4 bytes. 32-bit pixels are 0xAARRGGBB with the
// colours multiplied by alpha. A surface must go before its bitmap does.
class IBitmap {
public:
    virtual HBITMAP GetHandle() const = 0;
    virtual Core::C2DSize GetSize() const = 0;
    virtual int GetBitsPerPixel() const = 0;
    virtual void* GetBits() = 0;
    virtual const void* GetBits() const = 0;
    virtual std::unique_ptr<IDrawSurface> CreateDrawSurface(const IDrawSurface* compatible) const = 0;
    virtual void Clear() = 0;
    virtual std::unique_ptr<ISharedImage> CreateImage() const = 0;
    virtual std::unique_ptr<IRGBPixelAccess> CreatePixelAccess() const = 0;
    virtual ~IBitmap() = default;
};

class ISharedBitmap : public virtual IBitmap {
public:
    virtual std::unique_ptr<ISharedBitmap> Clone() const = 0;
    virtual int GetShareCount() const = 0;
};

class CBitmap : public virtual IBitmap {
public:
    explicit CBitmap(HBITMAP bitmap) : bitmap_(MakeSharedGDIHandle(bitmap)) {} // owns it

    HBITMAP GetHandle() const override { return static_cast<HBITMAP>(bitmap_->handle); }
    Core::C2DSize GetSize() const override;
    int GetBitsPerPixel() const override;
    void* GetBits() override;
    const void* GetBits() const override;
    std::unique_ptr<IDrawSurface> CreateDrawSurface(const IDrawSurface* compatible) const override;
    void Clear() override;
    std::unique_ptr<ISharedImage> CreateImage() const override;
    std::unique_ptr<IRGBPixelAccess> CreatePixelAccess() const override;

    void SetHandle(HBITMAP bitmap) { bitmap_ = MakeSharedGDIHandle(bitmap); }
    // Makes new pixels unless the size stays.
    void Resize(const Core::C2DSize& size);

protected:
    std::shared_ptr<CSharedGDIHandle> bitmap_;
};

class CSharedBitmap : public CBitmap, public virtual ISharedBitmap {
public:
    using CBitmap::CBitmap;
    std::unique_ptr<ISharedBitmap> Clone() const override { return std::make_unique<CSharedBitmap>(*this); }
    int GetShareCount() const override { return static_cast<int>(bitmap_.use_count()); }
};

// Has pixels that are all 0 at first; none when the size is not positive.
class CDIBBitmap : public CSharedBitmap {
public:
    CDIBBitmap(const Core::C2DSize& size, int bitsPerPixel);
    int GetBitsPerPixel() const override; // also without pixels

private:
    int bitsPerPixel_;
};

// A bitmap that belongs to someone else.
class CBitmapAdapter : public CBitmap {
public:
    using CBitmap::CBitmap;
    CBitmapAdapter(const CBitmapAdapter&) = delete;
    CBitmapAdapter& operator=(const CBitmapAdapter&) = delete;
    ~CBitmapAdapter() override { Detach(); }
    HBITMAP Detach() { return static_cast<HBITMAP>(std::exchange(bitmap_->handle, nullptr)); }
};

// With 1, 8, 16, 24 or 32 bits for each pixel, in shades of grey up to 8. Null for a size that
// is not positive or too large.
HBITMAP CreateDIB(const Core::C2DSize& size, int bitsPerPixel);
Core::C2DSize GetBitmapSize(HBITMAP bitmap);
int GetBitmapBitsPerPixel(HBITMAP bitmap);
void* GetBitmapBits(HBITMAP bitmap);                 // null when its pixels are out of reach
std::span<uint32_t> GetBitmapPixels(HBITMAP bitmap); // of 32 bits; empty when out of reach
HBITMAP GetDIBOfDC(HDC dc);                          // null when its pixels are out of reach

} // namespace Ardel::Graphics
