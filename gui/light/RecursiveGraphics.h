// Draws a light widget with all its descendants. A buffered or translucent widget is first drawn into a
// picture. If that would take too much memory or time, the widget is drawn directly and opaque.
#pragma once

#include "graphics/PictureShare.h"
#include "gui/light/LightWidget.h"

namespace Ardel::Graphics {
class IBitmap;
}

namespace Ardel::GUI {

class CLightWidget::CRecursiveGraphics : public Graphics::I2DGraphics {
public:
    explicit CRecursiveGraphics(CLightWidget& owner);
    ~CRecursiveGraphics() override;

    Core::C2DSize GetSize() const override { return owner_.GetSize(); }
    void SetSize(const Core::C2DSize& size) override { owner_.SetSize(size); }
    Core::IEventProvider& GetSizeChangedEvent() override {
        return owner_.GetGraphics()->GetSizeChangedEvent();
    }
    Core::TIArgEventProvider<const Core::C2DRectangle&>& GetRedrawEvent() override { return redraw_; }
    bool IsTransparent() const override { return owner_.GetGraphics()->IsTransparent(); }
    bool HitTest(const Core::C2DPoint& point) override;
    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* clip) override;

    void SetBuffered(bool buffered);
    bool IsBuffered() const { return buffered_; }

private:
    // Children behind one that covers the whole painted area can't be seen, so that one is drawn first.
    std::list<Child>::const_iterator FindFirstToDraw(const Core::C2DRectangle& painted) const;
    void DrawContent(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion& region);
    // Draws a part of the widget from the picture, in which that part starts at the given corner.
    void DrawFromPicture(Graphics::IDrawSurface& surface, const Graphics::IBitmap& picture,
                         const Core::C2DPoint& corner, const Core::C2DRectangle& part, uint8_t alpha) const;
    bool UpdateCache();
    bool DrawFaded(Graphics::IDrawSurface& surface, const Core::C2DRectangle& part, uint8_t alpha);
    void OnRedraw(const Core::C2DRectangle& rectangle);

    CLightWidget& owner_;
    Core::TArgEventProvider<const Core::C2DRectangle&> redraw_;
    Core::TArgCommand<CRecursiveGraphics, const Core::C2DRectangle&> onRedraw_{this,
                                                                               &CRecursiveGraphics::OnRedraw};
    Graphics::CPictureShare cacheShare_;
    std::unique_ptr<Graphics::IBitmap> cache_; // the picture of a buffered widget
    bool buffered_ = false;
    bool dirty_ = true;
};

} // namespace Ardel::GUI
