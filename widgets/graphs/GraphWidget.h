// A light widget that consists of a graph's graphics and of the viewer that provides what they show: an axis,
// a curve or a surface.
#pragma once

#include "gui/light/LightWidget.h"

namespace Ardel::DataModel::GUIWidgets {

template <class Viewer, class GraphicsClass>
class TGraphWidget final : public GUI::CLightWidget {
public:
    // The viewer can be connected to another object later.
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
