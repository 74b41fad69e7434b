// Shows one picture as it is, repeated or stretched.
#pragma once

#include "graphics/2DGraphics.h"
#include "graphics/ImageCatalog.h"
#include "graphics/PictureShare.h"

namespace Ardel::Graphics {

class CImageGraphics : public C2DGraphicsBase {
public:
    enum EDrawMode { DrawPlain, DrawTiled, DrawStretched };

    void SetNormalImage(const ISharedImage& image, const ISharedBitmap* mask);
    void SetAlphaImage(const ISharedImage& image, const ISharedBitmap* mask, uint8_t alpha);
    void SetDrawMode(EDrawMode mode) { Change(mode_, mode); }
    EDrawMode GetDrawMode() const { return mode_; }
    Core::C2DSize GetImageSize() const { return catalog_.GetElementSize(0); }
    void FitToImage() { SetSize(GetImageSize()); }

    void Draw(IDrawSurface& surface, const ISimple2DRegion* clip) override;
    bool HitTest(const Core::C2DPoint& point) override; // always true if the picture is stretched
    bool IsTransparent() const override {
        return catalog_.IsElementTransparent(0) || (mode_ == DrawPlain && !IsFilledBy(GetImageSize()));
    }

private:
    void OnImageChanged();
    void DrawTiles(IDrawSurface& surface, const Core::C2DRectangle& area) const;
    void DrawScaled(IDrawSurface& surface, const Core::C2DRectangle& area);

    CImageCatalog catalog_{1};
    EDrawMode mode_ = DrawPlain;
    CPictureShare scaledMemory_;
    std::unique_ptr<IBitmap> scaled_; // the stretched picture, which is kept because stretching is slow
};

} // namespace Ardel::Graphics
