// Shows one frame of a film strip: of the pictures that lie one below or beside the other in
// a single image. Each element of the catalog is such a strip.
#pragma once

#include "graphics/2DGraphics.h"
#include "graphics/ImageCatalog.h"

namespace Ardel::Graphics {

class CMultiFilmStripDrawer : public C2DGraphicsBase {
public:
    CImageCatalog& GetCatalog() { return catalog_; } // for the owner to fill
    const CImageCatalog& GetCatalog() const { return catalog_; }
    void SetFrameCount(int count); // of each strip, at least 1
    int GetFrameCount() const { return frameCount_; }
    void SetVertical(bool vertical) { vertical_ = vertical; } // else the first frame is at the left
    bool IsVertical() const { return vertical_; }

    void SetImageIndex(int index); // which strip
    int GetImageIndex() const { return index_; }
    void SetFrame(int frame) { Change(frame_, frame); }
    int GetFrame() const { return frame_; }
    void FitToFrames();

    void Draw(IDrawSurface& surface, const ISimple2DRegion* clip) override;
    bool HitTest(const Core::C2DPoint& point) override;
    bool IsTransparent() const override {
        return catalog_.IsElementTransparent(index_) || !IsFilledBy(GetFrameOnStrip().GetSize());
    }

private:
    Core::C2DRectangle GetFrameOnStrip() const;

    CImageCatalog catalog_;
    int frameCount_ = 1;
    bool vertical_ = true;
    int index_ = 0;
    int frame_ = 0;
};

} // namespace Ardel::Graphics
