// Transparent pads over a graph. One only reports the pointer's position; the other also selects a zoom area.
#pragma once

#include "gui/light/LightWidget.h"
#include "widgets/2DEmptyGraphics.h"
#include "widgets/2DRectangleGraphics.h"
#include "widgets/controls/ParamGestures.h"

#include <array>

namespace Ardel::DataModel::GUIWidgets {

// Writes the pointer's position to two parameters. There is no gesture, because the user isn't editing them.
class CMouseCoordinatesMouseControl : public GUI::CMouseTarget {
public:
    CMouseCoordinatesMouseControl(GUI::IMouseTarget& next, const Graphics::IConst2DSize& area,
                                  Controls::IParamControl& x, Controls::IParamControl& y)
        : CMouseTarget(&next), area_(area), x_(x), y_(y) {}
    void OnMouseMove(const GUI::IMouseEvent& event) override;
    void OnLeftButtonDown(const GUI::IMouseEvent& event) override;

protected:
    const Graphics::IConst2DSize& area_;
    Controls::IParamControl& x_;
    Controls::IParamControl& y_;

private:
    void WritePosition(const Core::C2DPoint& point);
};

class CGUIParamMouseCoordinates final : public GUI::CLightWidget {
public:
    CGUIParamMouseCoordinates(ICaptureParam& x, ICaptureParam& y) : x_(x), y_(y) {}

    Controls::CParamControl& GetXControl() { return x_; }
    Controls::CParamControl& GetYControl() { return y_; }
    Graphics::C2DEmptyGraphics* GetGraphics() override { return &graphics_; }
    GUI::IMouseTarget& GetUserMouseTarget() override { return mouse_; }

private:
    Controls::CParamControl x_;
    Controls::CParamControl y_;
    Graphics::C2DEmptyGraphics graphics_;
    CMouseCoordinatesMouseControl mouse_{CLightWidget::GetUserMouseTarget(), graphics_, x_, y_};
    CGraphicsConnection connection_{*this};
};

// Draws only the outline of the selection, but receives mouse events on the whole pad.
class CGUIXYZoomSelectorGraphics final : public Graphics::C2DGraphicsBase {
public:
    void SetColor(const Graphics::CColor& color);
    void SetSelection(const Core::C2DRectangle& selection);
    const Core::C2DRectangle& GetSelection() const { return selection_; } // empty unless the user is dragging
    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* clip) override;
    bool HitTest(const Core::C2DPoint&) override { return true; }
    bool IsTransparent() const override { return true; }

private:
    Core::C2DRectangle selection_;
    Graphics::C2DRectangleGraphics frame_;
};

// GetZoom and GetOffset of the controls X and Y describe which part of the graph is visible. To zoom to the
// area that the user has selected, the selector changes XZoom, YZoom, XOffset and YOffset.
struct CZoomSelectorControls {
    enum EControl { X, Y, XZoom, YZoom, XOffset, YOffset, Count };

    Controls::CParamControl& operator[](EControl control) { return controls[control]; }
    std::span<Controls::CParamControl> GetZoomAndOffsetControls() {
        return std::span(controls).subspan(XZoom);
    }

    std::array<Controls::CParamControl, Count> controls;
};

class CGUIXYZoomSelectorMouseControl final : public CMouseCoordinatesMouseControl {
public:
    CGUIXYZoomSelectorMouseControl(GUI::IMouseTarget& next, CGUIXYZoomSelectorGraphics& graphics,
                                   CZoomSelectorControls& controls);

    void SetResetModifierKey(GUI::EModifierKey key) { resetKey_ = key; }

    void OnLeftButtonDown(const GUI::IMouseEvent& event) override;
    void OnLeftButtonUp(const GUI::IMouseEvent& event) override;
    void OnRightButtonDown(const GUI::IMouseEvent& event) override;
    void OnRightButtonUp(const GUI::IMouseEvent& event) override;
    void OnMouseDrag(const GUI::IMouseEvent& event) override;

private:
    void ZoomTo(const Core::C2DPoint& point);

    CGUIXYZoomSelectorGraphics& graphics_;
    CZoomSelectorControls& controls_;
    Controls::CMultiParamGesture select_{controls_.GetZoomAndOffsetControls()};
    Controls::CMultiParamGesture reset_{controls_.GetZoomAndOffsetControls()};
    Core::C2DPoint dragStart_;
    GUI::EModifierKey resetKey_ = GUI::AltModifier;
};

class CGUIXYZoomSelector final : public GUI::CLightWidget {
public:
    CGUIXYZoomSelector(ICaptureParam& x, ICaptureParam& y, ICaptureParam& xZoom, ICaptureParam& yZoom,
                       ICaptureParam& xOffset, ICaptureParam& yOffset);

    Controls::CParamControl& GetControl(CZoomSelectorControls::EControl control) {
        return controls_[control];
    }
    CGUIXYZoomSelectorGraphics* GetGraphics() override { return &graphics_; }
    GUI::IMouseTarget& GetUserMouseTarget() override { return mouse_; }

    void SetResetModifierKey(GUI::EModifierKey key) { mouse_.SetResetModifierKey(key); }

private:
    CZoomSelectorControls controls_;
    CGUIXYZoomSelectorGraphics graphics_;
    CGUIXYZoomSelectorMouseControl mouse_{CLightWidget::GetUserMouseTarget(), graphics_, controls_};
    CGraphicsConnection connection_{*this};
};

} // namespace Ardel::DataModel::GUIWidgets
