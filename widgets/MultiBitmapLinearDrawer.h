// A bar that fills up, pieced together from a picture of the empty bar and one of the filled bar. It may have
// a margin at each end, which isn't filled gradually: it looks either empty or filled.
#pragma once

#include "graphics/2DGraphics.h"
#include "graphics/ImageCatalog.h"

namespace Ardel::Graphics {

// Both catalogs contain one picture for each state. The bar fills from the left or from the bottom. If it is
// reversed, the filled part looks empty and the empty part looks filled.
class CMultiBitmapLinearDrawer : public C2DGraphicsBase {
public:
    CImageCatalog& GetBackgroundImages() { return background_; }
    CImageCatalog& GetFilledImages() { return filled_; }

    void SetFraction(float fraction) { Change(fraction_, fraction); }
    float GetFraction() const { return fraction_; }
    void SetState(int state) { Change(state_, state); }
    void SetReversed(bool reversed) { Change(reversed_, reversed); }
    void SetHorizontal(bool horizontal) { Change(horizontal_, horizontal); }
    bool IsHorizontal() const { return horizontal_; }
    void SetMarginBefore(int pixels) { Change(marginBefore_, pixels); } // at the left or at the bottom
    int GetMarginBefore() const { return marginBefore_; }
    void SetMarginAfter(int pixels) { Change(marginAfter_, pixels); }
    int GetMarginAfter() const { return marginAfter_; }

    int GetLength() const { return horizontal_ ? GetSize().width : GetSize().height; }
    int GetUsableLength() const { return GetLength() - marginBefore_ - marginAfter_; }
    Core::C2DSize GetMaxSize() const;
    void FitToImages() { SetSize(GetMaxSize()); }

    void Draw(IDrawSurface& surface, const ISimple2DRegion* clip) override;
    bool HitTest(const Core::C2DPoint& point) override;
    bool IsTransparent() const override;

private:
    CImageCatalog background_;
    CImageCatalog filled_;
    float fraction_ = 0;
    int state_ = 0;
    bool reversed_ = false;
    bool horizontal_ = false;
    int marginBefore_ = 0;
    int marginAfter_ = 0;
};

} // namespace Ardel::Graphics
