/*
 * Creates DIB sections and reads their size, depth and pixels, for bare handles as well as for the
 * bitmap classes. The queries go through GetBitmapInfo, which asks the system afresh, so the
 * classes hold no size or pixel pointer that a new handle could make stale. Pixel accesses and
 * draw surfaces are built from the handle of that moment and don't follow a later Resize or
 * SetHandle, which may free the old pixels.
 */
#include "graphics/Bitmap.h"

#include "graphics/BitmapSurface.h"
#include "platform/drawing/Gdi.h"

#include <cstring>

namespace Ardel::Graphics {

using Core::C2DPoint;
using Core::C2DSize;

namespace {

// The structure starts zeroed, so a null handle gives size 0 x 0, depth 0 and no pixels.
BITMAP GetBitmapInfo(HBITMAP bitmap) {
    BITMAP info{};
    GetObjectA(bitmap, sizeof info, &info);
    return info;
}

template <typename Iterator>
class TDIBPixelAccess : public IRGBPixelAccess {
public:
    explicit TDIBPixelAccess(const BITMAP& bitmap)
        : pixels_(bitmap.bmBits, bitmap.bmWidth, bitmap.bmHeight) {}
    CColor GetPixel(const C2DPoint& point) const override { return pixels_.At(point.x, point.y).Get(); }
    void SetPixel(const C2DPoint& point, const CColor& color) override {
        pixels_.At(point.x, point.y).Set(color);
    }

private:
    TDIBPixels<Iterator> pixels_;
};

// For the depths that DibPixel.h doesn't support. Their pixels contain indices into a palette.
class CSysBitmapPixelAccess : public IRGBPixelAccess {
public:
    // The bitmap stays selected into the surface's own device context for as long as this object
    // lives.
    explicit CSysBitmapPixelAccess(const IBitmap& bitmap)
        : surface_(bitmap.CreateDrawSurface(CompatibleWithScreen)) {}
    CColor GetPixel(const C2DPoint& point) const override {
        return CColor::FromColorRef(::GetPixel(surface_->GetHDC(), point.x, point.y));
    }
    void SetPixel(const C2DPoint& point, const CColor& color) override {
        ::SetPixel(surface_->GetHDC(), point.x, point.y, color.GetColorRef());
    }

private:
    std::unique_ptr<IDrawSurface> surface_;
};

} // namespace

HBITMAP CreateDIB(const C2DSize& size, int bitsPerPixel) {
    // A negative height would make the system store the rows top-down, while TDIBPixels expects
    // them bottom-up.
    if (size.width < 1 || size.height < 1) return nullptr;
    struct {
        BITMAPINFOHEADER header;
        RGBQUAD colors[256];
    } info{};
    info.header.biSize = sizeof info.header;
    info.header.biWidth = size.width;
    info.header.biHeight = size.height;
    info.header.biPlanes = 1;
    info.header.biBitCount = static_cast<WORD>(bitsPerPixel);
    const bool hasPalette = bitsPerPixel > 0 && bitsPerPixel <= 8;
    const int colorCount = hasPalette ? 1 << bitsPerPixel : 0;
    for (int i = 0; i < colorCount; i++) { // from black to white
        // The divisor makes the last entry exactly 255: 1 bit gives 0 and 255, 4 bits give steps
        // of 17, and with 8 bits the index is the grey value itself, which CDIB8MonoIterator
        // relies on.
        const BYTE grey = static_cast<BYTE>(i * 255 / (colorCount - 1));
        info.colors[i] = {grey, grey, grey, 0};
    }
    void* bits = nullptr; // not needed here
    return CreateDIBSection(nullptr, reinterpret_cast<const BITMAPINFO*>(&info), DIB_RGB_COLORS, &bits,
                            nullptr, 0);
}

C2DSize GetBitmapSize(HBITMAP bitmap) {
    const BITMAP info = GetBitmapInfo(bitmap);
    return {info.bmWidth, info.bmHeight};
}

int GetBitmapBitsPerPixel(HBITMAP bitmap) { return GetBitmapInfo(bitmap).bmBitsPixel; }
void* GetBitmapBits(HBITMAP bitmap) { return GetBitmapInfo(bitmap).bmBits; }

std::span<uint32_t> GetBitmapPixels(HBITMAP bitmap) {
    auto* const pixels = static_cast<uint32_t*>(GetBitmapBits(bitmap));
    if (!pixels || GetBitmapBitsPerPixel(bitmap) != 32) return {};
    const C2DSize size = GetBitmapSize(bitmap);
    // 32-bit rows need no padding, so the pixels are contiguous. The first is the bottom left one:
    // at 3 x 2 pixels, the top row starts at index 3.
    return {pixels, static_cast<size_t>(size.width) * static_cast<size_t>(size.height)};
}

HBITMAP GetDIBOfDC(HDC dc) {
    const HBITMAP bitmap = static_cast<HBITMAP>(GetCurrentObject(dc, OBJ_BITMAP));
    return GetBitmapBits(bitmap) ? bitmap : nullptr;
}

C2DSize CBitmap::GetSize() const { return GetBitmapSize(GetHandle()); }
int CBitmap::GetBitsPerPixel() const { return GetBitmapBitsPerPixel(GetHandle()); }
void* CBitmap::GetBits() { return GetBitmapBits(GetHandle()); }
const void* CBitmap::GetBits() const { return GetBitmapBits(GetHandle()); }

std::unique_ptr<IDrawSurface> CBitmap::CreateDrawSurface(const IDrawSurface* compatible) const {
    return CreateDrawSurfaceForBitmap(*this, compatible);
}

void CBitmap::Clear() {
    const BITMAP info = GetBitmapInfo(GetHandle());
    if (info.bmBits && info.bmBitsPixel >= 8)
        std::memset(info.bmBits, 0,
                    static_cast<size_t>(info.bmWidthBytes) * static_cast<size_t>(info.bmHeight));
}

std::unique_ptr<ISharedImage> CBitmap::CreateImage() const { return std::make_unique<CSharedImage>(bitmap_); }

std::unique_ptr<IRGBPixelAccess> CBitmap::CreatePixelAccess() const {
    const BITMAP info = GetBitmapInfo(GetHandle());
    if (!info.bmBits) return nullptr;
    // The iterator argument serves only as a type. Depths without one, such as 1 bit, yield an
    // empty pointer and get the access through the system below.
    std::unique_ptr<IRGBPixelAccess> access = ForDIBDepth(info.bmBitsPixel, [&]<typename Iterator>(Iterator) {
        return std::unique_ptr<IRGBPixelAccess>(std::make_unique<TDIBPixelAccess<Iterator>>(info));
    });
    return access ? std::move(access) : std::make_unique<CSysBitmapPixelAccess>(*this);
}

void CBitmap::Resize(const C2DSize& size) {
    // Other copies keep the old handle and its pixels, because only this object's pointer is
    // replaced. A size below 1 leaves a null handle.
    if (size != GetSize()) SetHandle(CreateDIB(size, GetBitsPerPixel()));
}

CDIBBitmap::CDIBBitmap(const C2DSize& size, int bitsPerPixel)
    : CSharedBitmap(CreateDIB(size, bitsPerPixel)), bitsPerPixel_(bitsPerPixel) {}

// The remembered depth lets Resize create a bitmap again after a size that failed.
int CDIBBitmap::GetBitsPerPixel() const { return GetHandle() ? CBitmap::GetBitsPerPixel() : bitsPerPixel_; }

} // namespace Ardel::Graphics
