// What the drawings of all graphs share: they follow their axes and their settings.
#pragma once

#include "graphics/2DGraphics.h"
#include "widgets/controls/ParamViewerConfig.h"

#include <list>

namespace Ardel::DataModel::GUIWidgets {

class CGraphGraphics : public Graphics::C2DGraphicsBase {
public:
    bool HitTest(const Core::C2DPoint&) override { return true; }

protected:
    // The provider must outlive the graphics.
    void RedrawOn(Core::IEventProvider& event) { listeners_.emplace_back(&event, &redraw_); }

private:
    void Redraw() { NotifyChanged(); }

    Core::TCommand<CGraphGraphics> redraw_{this, &CGraphGraphics::Redraw};
    std::list<CoreUtilities::CCallbackHelper> listeners_;
};

// A graph that shows a window on something larger once its axes are zoomed. A skin scrolls it
// over the pixels that do not fit in.
class CZoomedGraphics : public CGraphGraphics {
public:
    double GetXExtraPixels() const { return (x_.GetZoom() - 1) * GetSize().width; }
    double GetYExtraPixels() const { return (y_.GetZoom() - 1) * GetSize().height; }
    Core::IEventProvider& GetExtraPixelsChangedEvent() { return extraPixelsChanged_; }

protected:
    CZoomedGraphics(Controls::IParamViewerConfig& x, Controls::IParamViewerConfig& y)
        : x_(x), y_(y), xListener_(&x.GetZoomChangedEvent(), &onExtraPixels_),
          yListener_(&y.GetZoomChangedEvent(), &onExtraPixels_),
          sizeListener_(&GetSizeChangedEvent(), &onExtraPixels_) {}

    const Controls::IParamViewerConfig& GetXAxis() const { return x_; }
    const Controls::IParamViewerConfig& GetYAxis() const { return y_; }

private:
    void OnExtraPixels() { extraPixelsChanged_.Notify(); }

    Controls::IParamViewerConfig& x_;
    Controls::IParamViewerConfig& y_;
    Core::CEventProvider extraPixelsChanged_;
    Core::TCommand<CZoomedGraphics> onExtraPixels_{this, &CZoomedGraphics::OnExtraPixels};
    CoreUtilities::CCallbackHelper xListener_;
    CoreUtilities::CCallbackHelper yListener_;
    CoreUtilities::CCallbackHelper sizeListener_;
};

} // namespace Ardel::DataModel::GUIWidgets
