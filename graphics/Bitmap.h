// Bitmaps in memory. Copies of a bitmap object share the pixels, which are freed with the last copy.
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
constexpr const IDrawSurface* CompatibleWithScreen = nullptr; // for IBitmap::CreateDrawSurface

// The functions don't check whether the point is inside the bitmap.
class IRGBPixelAccess {
public:
    virtual CColor GetPixel(const Core::C2DPoint& point) const = 0;
    virtual void SetPixel(const Core::C2DPoint& point, const CColor& color) = 0;
    virtual ~IRGBPixelAccess() = default;
};

// Rows are stored bottom-up, each padded to a multiple of 4 bytes. 32-bit pixels are 0xAARRGGBB with the
// colours multiplied by alpha. A bitmap's draw surfaces must be destroyed before the bitmap.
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
    explicit CBitmap(HBITMAP bitmap) : bitmap_(MakeSharedGDIHandle(bitmap)) {} // takes ownership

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
    // If the size changes, all pixels become 0.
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

// All pixels are 0 at first. If CreateDIB fails because of the size, the handle is null.
class CDIBBitmap : public CSharedBitmap {
public:
    CDIBBitmap(const Core::C2DSize& size, int bitsPerPixel);
    int GetBitsPerPixel() const override; // known even if the handle is null

private:
    int bitsPerPixel_;
};

// For a bitmap that belongs to someone else: the destructor doesn't delete it.
class CBitmapAdapter : public CBitmap {
public:
    using CBitmap::CBitmap;
    CBitmapAdapter(const CBitmapAdapter&) = delete;
    CBitmapAdapter& operator=(const CBitmapAdapter&) = delete;
    ~CBitmapAdapter() override { Detach(); }
    HBITMAP Detach() { return static_cast<HBITMAP>(std::exchange(bitmap_->handle, nullptr)); }
};

// Supports 1, 8 (both with shades of grey), 16, 24 and 32 bits per pixel. Returns null if the size isn't
// positive or is too large.
HBITMAP CreateDIB(const Core::C2DSize& size, int bitsPerPixel);
Core::C2DSize GetBitmapSize(HBITMAP bitmap);
int GetBitmapBitsPerPixel(HBITMAP bitmap);
void* GetBitmapBits(HBITMAP bitmap);                 // null unless the bitmap is a DIB section
std::span<uint32_t> GetBitmapPixels(HBITMAP bitmap); // empty unless it is a DIB section with 32 bits
HBITMAP GetDIBOfDC(HDC dc);                          // null unless the context draws into a DIB section

} // namespace Ardel::Graphics
