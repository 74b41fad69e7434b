// Shows one frame of a film strip, an image with several frames. Each element of the catalog is a film strip.
#pragma once

#include "graphics/2DGraphics.h"
#include "graphics/ImageCatalog.h"

namespace Ardel::Graphics {

class CMultiFilmStripDrawer : public C2DGraphicsBase {
public:
    CImageCatalog& GetCatalog() { return catalog_; } // to be filled by the owner
    const CImageCatalog& GetCatalog() const { return catalog_; }
    void SetFrameCount(int count); // the same for all strips; at least 1
    int GetFrameCount() const { return frameCount_; }
    void SetVertical(bool vertical) { vertical_ = vertical; } // true if the frames are one below the other
    bool IsVertical() const { return vertical_; }

    void SetImageIndex(int index); // selects the film strip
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
