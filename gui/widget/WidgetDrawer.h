// Draws a widget anywhere by having its window print itself, with its child windows if wanted.
#pragma once

#include "graphics/Bitmap.h"
#include "gui/Object.h"

namespace Ardel::GUI {

class CWidgetDrawer : public virtual Graphics::I2DDrawer {
public:
    explicit CWidgetDrawer(IWidget& widget, bool printChildren = false);
    CWidgetDrawer(const CWidgetDrawer&) = delete;
    CWidgetDrawer& operator=(const CWidgetDrawer&) = delete;
    ~CWidgetDrawer() override;

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* clip) override;
    bool HitTest(const Core::C2DPoint& point) override;

private:
    void OnOpacityChanged();

    IWidget& widget_;
    const bool printChildren_;
    std::unique_ptr<Graphics::IBitmap> bitmap_; // kept while the widget is translucent
    Core::TCommand<CWidgetDrawer> onOpacityChanged_{this, &CWidgetDrawer::OnOpacityChanged};
};

} // namespace Ardel::GUI
