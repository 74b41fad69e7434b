// Draws a surface as a landscape that is coloured by height.
#pragma once

#include "gui/opengl/Object3D.h"
#include "widgets/ColorGradient.h"
#include "widgets/controls/CurveViewer.h"

namespace Ardel::DataModel::GUIWidgets {

// The viewer supplies the heights and the two axes, and the gradient turns each height into a
// colour. Both are read anew whenever the object is drawn.
class C3DColorSurface final : public GUI::OpenGL::C3DObjectBase {
public:
    enum E3DDrawStyle { Points, WireFrame, Solid };

    explicit C3DColorSurface(IConstCaptureSurface& surface) : viewer_(surface) {}

    void SetLowColor(const Graphics::CColor& color);
    void SetHighColor(const Graphics::CColor& color);
    // Numbers other than Points and WireFrame are drawn like Solid.
    void SetDrawStyle(int style) { ChangeSetting(drawStyle_, style); }
    int GetDrawStyle() const { return drawStyle_; }
    Controls::CSurfaceViewer& GetViewer() { return viewer_; }

private:
    void DrawContent() override;

    Controls::CSurfaceViewer viewer_;
    CColorGradient gradient_;
    int drawStyle_ = Solid;
    // Declared after viewer_, because it needs the viewer's event, and therefore destroyed before
    // it.
    CoreUtilities::CCallbackHelper listener_{&viewer_.GetChangedEvent(), &GetChangeListener()};
};

} // namespace Ardel::DataModel::GUIWidgets
