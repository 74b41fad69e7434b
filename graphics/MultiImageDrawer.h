// Shows one image of a catalog, for example the one for the current state of a button.
#pragma once

#include "graphics/2DGraphics.h"
#include "graphics/ImageCatalog.h"

namespace Ardel::Graphics {

class CMultiImageDrawer : public C2DGraphicsBase {
public:
    CImageCatalog& GetCatalog() { return catalog_; } // to be filled by the owner
    const CImageCatalog& GetCatalog() const { return catalog_; }
    void SetImageIndex(int index) { Change(index_, index); }
    int GetImageIndex() const { return index_; }
    Core::C2DSize GetMaxSize() const { return catalog_.GetMaxSize(); }
    void FitToImages() { SetSize(GetMaxSize()); }

    void Draw(IDrawSurface& surface, const ISimple2DRegion* clip) override;
    bool HitTest(const Core::C2DPoint& point) override { return catalog_.HitTestElement(index_, point); }
    bool IsTransparent() const override {
        return catalog_.IsElementTransparent(index_) || !IsFilledBy(catalog_.GetElementSize(index_));
    }

private:
    CImageCatalog catalog_;
    int index_ = 0;
};

} // namespace Ardel::Graphics
