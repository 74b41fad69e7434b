// Base classes for the graphics of graphs, grids and rulers.
#pragma once

#include "graphics/2DGraphics.h"
#include "widgets/controls/ParamViewerConfig.h"

#include <list>

namespace Ardel::DataModel::GUIWidgets {

class CGraphGraphics : public Graphics::C2DGraphicsBase {
public:
    bool HitTest(const Core::C2DPoint&) override { return true; }

protected:
    // `event` must outlive this object.
    void RedrawOn(Core::IEventProvider& event) { listeners_.emplace_back(&event, &redraw_); }

private:
    void Redraw() { NotifyChanged(); }

    Core::TCommand<CGraphGraphics> redraw_{this, &CGraphGraphics::Redraw};
    std::list<CoreUtilities::CCallbackHelper> listeners_;
};

// Graphics with two axes that can be zoomed and then show only a part of the whole picture. The extra pixels
// are those that don't fit into the widget. Skins can use their number, for example to scroll.
class CZoomedGraphics : public CGraphGraphics {
public:
    double GetXExtraPixels() const { return (x_.GetZoom() - 1) * GetSize().width; }
    double GetYExtraPixels() const { return (y_.GetZoom() - 1) * GetSize().height; }
    Core::IEventProvider& GetExtraPixelsChangedEvent() { return extraPixelsChanged_; }

protected:
    CZoomedGraphics(Controls::IParamViewerConfig& x, Controls::IParamViewerConfig& y)
        : x_(x), y_(y), xListener_(&x.GetZoomChangedEvent(), &onExtraPixelsChanged_),
          yListener_(&y.GetZoomChangedEvent(), &onExtraPixelsChanged_),
          sizeListener_(&GetSizeChangedEvent(), &onExtraPixelsChanged_) {}

    const Controls::IParamViewerConfig& GetXAxis() const { return x_; }
    const Controls::IParamViewerConfig& GetYAxis() const { return y_; }

private:
    void OnExtraPixelsChanged() { extraPixelsChanged_.Notify(); }

    Controls::IParamViewerConfig& x_;
    Controls::IParamViewerConfig& y_;
    Core::CEventProvider extraPixelsChanged_;
    Core::TCommand<CZoomedGraphics> onExtraPixelsChanged_{this, &CZoomedGraphics::OnExtraPixelsChanged};
    CoreUtilities::CCallbackHelper xListener_;
    CoreUtilities::CCallbackHelper yListener_;
    CoreUtilities::CCallbackHelper sizeListener_;
};

} // namespace Ardel::DataModel::GUIWidgets
