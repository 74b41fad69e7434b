// What everything in the interface is painted on.
#pragma once

#include "foundation/core/Geometry.h"
#include "graphics/Color.h"
#include "graphics/TextFormat.h"
#include "platform/Handles.h"

namespace Ardel::Graphics {

class IBitmap;
class IFont;
class IImage;
class IOffscreen;

// A point between the pixels, for smooth lines.
struct C2DFloatPoint {
    float x = 0;
    float y = 0;
};

// Coordinates count from the origin, which starts at the top left corner.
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
    virtual void DrawRectangle(const Core::C2DRectangle& rectangle) = 0; // its outline

    virtual void SetFillColor(const CColor& color) = 0; // of rectangles, and behind opaque text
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
    virtual void SelectFont(const IFont& font) = 0; // the font must live on
    virtual void SetTransparentBackground(bool transparent) = 0;
    virtual Core::C2DSize MeasureText(const char* text) = 0;
    virtual Core::C2DSize MeasureFormattedText(const char* text, const CTextFormat& format,
                                               int maximumWidth) = 0;

    virtual void OffsetOrigin(const Core::C2DVector& offset) = 0;
    virtual Core::C2DPoint GetOrigin() const = 0;
    virtual Core::C2DRectangle GetClipBox() const = 0;
    virtual void IntersectClip(const Core::C2DRectangle& rectangle) = 0;
    virtual void SaveState() = 0; // colour, style, clip and origin; pairs nest
    virtual void RestoreState() = 0;

    // The bitmap that is drawn into; null for windows.
    virtual const IBitmap* GetBitmap() const = 0;
    virtual IBitmap* GetBitmap() = 0;
    virtual ~IDrawSurface() = default;
};

// A surface around a device context that belongs to someone else.
class IAdaptedDrawSurface : public virtual IDrawSurface {
public:
    virtual HDC DetachDC() = 0; // it is neither deleted nor released then
};

} // namespace Ardel::Graphics
