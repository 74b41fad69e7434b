// Pixels in memory. Copies share them; they go with the last one.
#pragma once

#include "foundation/core/Geometry.h"
#include "graphics/Color.h"
#include "platform/Handles.h"

#include <memory>

namespace Ardel::Graphics {

class IDrawSurface;

// Points must lie inside the bitmap.
class IRGBPixelAccess {
public:
    virtual CColor GetPixel(const Core::C2DPoint& point) const = 0;
    virtual void SetPixel(const Core::C2DPoint& point, const CColor& color) = 0;
    virtual ~IRGBPixelAccess() = default;
};

// A picture, for reading only.
class IImage {
public:
    virtual HBITMAP GetHandle() const = 0;
    virtual Core::C2DSize GetSize() const = 0;
    virtual int GetBitsPerPixel() const = 0;
    virtual ~IImage() = default;
};

class ISharedImage : public virtual IImage {
public:
    virtual std::unique_ptr<ISharedImage> Clone() const = 0; // shares the pixels
    virtual int GetShareCount() const = 0;
};

// What is drawn aside before it is copied to a window.
class IOffscreen {
public:
    virtual HBITMAP GetHandle() const = 0;
    virtual Core::C2DSize GetSize() const = 0;
    virtual std::unique_ptr<IDrawSurface> CreateDrawSurface(const IDrawSurface* compatible) const = 0;
    virtual ~IOffscreen() = default;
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

} // namespace Ardel::Graphics
