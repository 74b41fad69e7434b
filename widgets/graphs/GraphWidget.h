// A light widget around the drawing of one graph and around what that looks at: an axis, a curve
// or a surface.
#pragma once

#include "gui/light/LightWidget.h"

namespace Ardel::DataModel::GUIWidgets {

template <class Viewer, class GraphicsClass>
class TGraphWidget final : public GUI::CLightWidget {
public:
    // Of what the viewer is connected to at first.
    template <class Object>
    explicit TGraphWidget(Object& object) : viewer_(object) {}

    Viewer& GetViewer() { return viewer_; }
    GraphicsClass* GetGraphics() override { return &graphics_; }

private:
    Viewer viewer_;
    GraphicsClass graphics_{viewer_};
    CGraphicsConnection connection_{*this};
};

} // namespace Ardel::DataModel::GUIWidgets
