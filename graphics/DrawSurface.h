// The interface through which all widgets draw, and its implementation for device contexts.
#pragma once

#include "foundation/core/Geometry.h"
#include "graphics/Color.h"
#include "graphics/TextFormat.h"
#include "platform/Handles.h"

#include <memory>

namespace Ardel::Graphics {

class IBitmap;
class IFont;
class IImage;
class IOffscreen;
class CPen;

// For anti-aliased lines and points, which can start between two pixels.
struct C2DFloatPoint {
    float x = 0;
    float y = 0;
};

// Coordinates are relative to the origin. At first, that is the top left corner.
class IDrawSurface {
public:
    virtual HDC GetHDC() const = 0;

    virtual void SetColor(const CColor& color) = 0; // of lines, points and text
    virtual void SetLineStyle(int style) = 0;       // 0 solid, 1 dash, 2 dot, 3 dash-dot, 4 dash-dot-dot
    virtual void DrawSmoothLine(const C2DFloatPoint& from, const C2DFloatPoint& to) = 0;
    virtual void DrawLine(const Core::C2DPoint& from, const Core::C2DPoint& to) = 0;
    virtual void DrawSmoothPolyline(const C2DFloatPoint* points, int count) = 0;
    virtual void DrawPolyline(const Core::C2DPoint* points, int count) = 0;
    virtual void DrawSmoothPoint(const C2DFloatPoint& point) = 0;
    virtual void DrawPoint(const Core::C2DPoint& point) = 0;
    virtual void DrawSmoothPoints(const C2DFloatPoint* points, int count) = 0;
    virtual void DrawPoints(const Core::C2DPoint* points, int count) = 0;
    virtual void DrawRectangle(const Core::C2DRectangle& rectangle) = 0; // only the outline

    virtual void SetFillColor(const CColor& color) = 0; // for FillRectangle, and behind opaque text
    virtual void FillRectangle(const Core::C2DRectangle& rectangle) = 0;

    virtual void DrawImage(const IImage& image, const Core::C2DPoint& source,
                           const Core::C2DPoint& destination, const Core::C2DSize& size) = 0;
    virtual void DrawImageBlended(const IImage& image, const Core::C2DPoint& source,
                                  const Core::C2DPoint& destination, const Core::C2DSize& size,
                                  uint8_t alpha) = 0;
    virtual void DrawImageStretched(const IImage& image, const Core::C2DRectangle& source,
                                    const Core::C2DRectangle& destination) = 0;
    virtual void DrawBitmap(const IBitmap& bitmap, const Core::C2DPoint& source,
                            const Core::C2DPoint& destination, const Core::C2DSize& size) = 0;
    virtual void DrawBitmapBlended(const IBitmap& bitmap, const Core::C2DPoint& source,
                                   const Core::C2DPoint& destination, const Core::C2DSize& size,
                                   uint8_t alpha) = 0;
    virtual void DrawBitmapStretched(const IBitmap& bitmap, const Core::C2DRectangle& source,
                                     const Core::C2DRectangle& destination) = 0;
    virtual void DrawOffscreen(const IOffscreen& offscreen, const Core::C2DPoint& destination) = 0;
    virtual void DrawOffscreenBlended(const IOffscreen& offscreen, const Core::C2DPoint& destination,
                                      uint8_t alpha) = 0;
    virtual void DrawOffscreenStretched(const IOffscreen& offscreen,
                                        const Core::C2DRectangle& destination) = 0;
    virtual void CopyFrom(const IDrawSurface& source, const Core::C2DPoint& sourcePoint,
                          const Core::C2DPoint& destination, const Core::C2DSize& size) = 0;

    virtual void DrawText(const char* text, const Core::C2DPoint& position) = 0;
    virtual void DrawTextInRectangle(const char* text, const Core::C2DRectangle& rectangle,
                                     const CTextFormat& format) = 0;
    virtual void SelectFont(const IFont& font) = 0; // the font may be destroyed while it is selected
    virtual void SetTransparentBackground(bool transparent) = 0;
    virtual Core::C2DSize MeasureText(const char* text) = 0;
    virtual Core::C2DSize MeasureFormattedText(const char* text, const CTextFormat& format,
                                               int maximumWidth) = 0;

    virtual void OffsetOrigin(const Core::C2DVector& offset) = 0;
    virtual Core::C2DPoint GetOrigin() const = 0;
    virtual Core::C2DRectangle GetClipBox() const = 0;
    virtual void IntersectClip(const Core::C2DRectangle& rectangle) = 0;
    virtual void SaveState() = 0; // saves colour, line style, font, clip and origin; can be nested
    virtual void RestoreState() = 0;

    // The bitmap into which the surface draws; null unless that is a DIB section.
    virtual const IBitmap* GetBitmap() const = 0;
    virtual IBitmap* GetBitmap() = 0;
    virtual ~IDrawSurface() = default;
};

class IAdaptedDrawSurface : public virtual IDrawSurface {
public:
    // To be called if the context belongs to someone else: the destructor then doesn't delete it.
    virtual HDC DetachDC() = 0;
};

class CDrawSurface : public virtual IAdaptedDrawSurface {
public:
    explicit CDrawSurface(HDC dc);
    CDrawSurface(const CDrawSurface&) = delete;
    CDrawSurface& operator=(const CDrawSurface&) = delete;
    ~CDrawSurface() override;

    HDC GetHDC() const override { return dc_; }
    HDC DetachDC() override;

    void SetColor(const CColor& color) override;
    void SetLineStyle(int style) override;
    void DrawSmoothLine(const C2DFloatPoint& from, const C2DFloatPoint& to) override;
    void DrawLine(const Core::C2DPoint& from, const Core::C2DPoint& to) override; // omits the pixel at `to`
    void DrawSmoothPolyline(const C2DFloatPoint* points, int count) override;
    void DrawPolyline(const Core::C2DPoint* points, int count) override;
    void DrawSmoothPoint(const C2DFloatPoint& point) override;
    void DrawPoint(const Core::C2DPoint& point) override;
    void DrawSmoothPoints(const C2DFloatPoint* points, int count) override;
    void DrawPoints(const Core::C2DPoint* points, int count) override;
    void DrawRectangle(const Core::C2DRectangle& rectangle) override;

    void SetFillColor(const CColor& color) override;
    void FillRectangle(const Core::C2DRectangle& rectangle) override;

    void DrawImage(const IImage& image, const Core::C2DPoint& source, const Core::C2DPoint& destination,
                   const Core::C2DSize& size) override;
    void DrawImageBlended(const IImage& image, const Core::C2DPoint& source,
                          const Core::C2DPoint& destination, const Core::C2DSize& size,
                          uint8_t alpha) override;
    void DrawImageStretched(const IImage& image, const Core::C2DRectangle& source,
                            const Core::C2DRectangle& destination) override;
    void DrawBitmap(const IBitmap& bitmap, const Core::C2DPoint& source, const Core::C2DPoint& destination,
                    const Core::C2DSize& size) override;
    void DrawBitmapBlended(const IBitmap& bitmap, const Core::C2DPoint& source,
                           const Core::C2DPoint& destination, const Core::C2DSize& size,
                           uint8_t alpha) override;
    void DrawBitmapStretched(const IBitmap& bitmap, const Core::C2DRectangle& source,
                             const Core::C2DRectangle& destination) override;
    void DrawOffscreen(const IOffscreen& offscreen, const Core::C2DPoint& destination) override;
    void DrawOffscreenBlended(const IOffscreen& offscreen, const Core::C2DPoint& destination,
                              uint8_t alpha) override;
    void DrawOffscreenStretched(const IOffscreen& offscreen, const Core::C2DRectangle& destination) override;
    void CopyFrom(const IDrawSurface& source, const Core::C2DPoint& sourcePoint,
                  const Core::C2DPoint& destination, const Core::C2DSize& size) override;

    void DrawText(const char* text, const Core::C2DPoint& position) override;
    void DrawTextInRectangle(const char* text, const Core::C2DRectangle& rectangle,
                             const CTextFormat& format) override;
    void SelectFont(const IFont& font) override;
    void SetTransparentBackground(bool transparent) override;
    Core::C2DSize MeasureText(const char* text) override;
    Core::C2DSize MeasureFormattedText(const char* text, const CTextFormat& format,
                                       int maximumWidth) override;

    void OffsetOrigin(const Core::C2DVector& offset) override;
    Core::C2DPoint GetOrigin() const override;
    Core::C2DRectangle GetClipBox() const override;
    void IntersectClip(const Core::C2DRectangle& rectangle) override;
    void SaveState() override;
    void RestoreState() override;

    const IBitmap* GetBitmap() const override { return nullptr; }
    IBitmap* GetBitmap() override { return nullptr; }

protected:
    CPen& GetPen();

private:
    void ReleaseDC();
    void Copy(HBITMAP bitmap, const Core::C2DPoint& source, const Core::C2DPoint& destination,
              const Core::C2DSize& size);
    void Blend(HBITMAP bitmap, const Core::C2DPoint& source, const Core::C2DPoint& destination,
               const Core::C2DSize& size, uint8_t alpha);
    void Stretch(HBITMAP bitmap, const Core::C2DRectangle& source, const Core::C2DRectangle& destination);

    HDC dc_;
    HBRUSH fillBrush_ = nullptr;
    int savedLevel_ = 0;
    std::unique_ptr<CPen> pen_;
};

// Creates a CBitmapSurface for a DIB section, otherwise a CDrawSurface. Returns null for a null context.
std::unique_ptr<IAdaptedDrawSurface> CreateDrawSurface(HDC dc);

} // namespace Ardel::Graphics
