#include "widgets/XYPad.h"

#include "foundation/core/Text.h"
#include "graphics/DrawSurface.h"
#include "platform/window/Messages.h"
#include "widgets/Rounding.h"

#include <algorithm>

namespace Ardel::DataModel::GUIWidgets {

using Core::C2DPoint;
using Core::C2DRectangle;
using Core::C2DSize;

namespace {

C2DRectangle Span(const C2DPoint& a, const C2DPoint& b) {
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::abs(a.x - b.x), std::abs(a.y - b.y)};
}

} // namespace

void CMouseCoordinatesMouseControl::Write(const C2DPoint& point) {
    const C2DSize size = area_.GetSize();
    if (!C2DRectangle({}, size).Contains(point)) return;
    if (size.width > 1) x_.SetPosition(point.x / (size.width - 1.0));
    if (size.height > 1) y_.SetPosition((size.height - point.y - 1) / (size.height - 1.0));
}

void CMouseCoordinatesMouseControl::OnMouseMove(const GUI::IMouseEvent& event) {
    Write(event.GetPosition());
    CMouseTarget::OnMouseMove(event);
}

// Something else may have been written since the last move, by a text box that lost the focus.
void CMouseCoordinatesMouseControl::OnLeftButtonDown(const GUI::IMouseEvent& event) {
    Write(event.GetPosition());
    CMouseTarget::OnLeftButtonDown(event);
}

// ---- the selection

void CGUIXYZoomSelectorGraphics::SetColor(const Graphics::CColor& color) {
    frame_.SetColor(color);
    NotifyChanged(selection_);
}

void CGUIXYZoomSelectorGraphics::SetSelection(const C2DRectangle& selection) {
    if (selection == selection_) return;
    const C2DRectangle previous = std::exchange(selection_, selection);
    frame_.SetSize(selection_.GetSize());
    NotifyChanged(previous);
    NotifyChanged(selection_);
}

void CGUIXYZoomSelectorGraphics::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion*) {
    surface.SaveState();
    surface.OffsetOrigin(Core::C2DVector(selection_.GetCorner()));
    frame_.Draw(surface, nullptr);
    surface.RestoreState();
}

// ---- the hand on it

CGUIXYZoomSelectorMouseControl::CGUIXYZoomSelectorMouseControl(GUI::IMouseTarget& next,
                                                               CGUIXYZoomSelectorGraphics& graphics,
                                                               CZoomSelectorControls& controls)
    : CMouseCoordinatesMouseControl(next, graphics, controls[CZoomSelectorControls::X],
                                    controls[CZoomSelectorControls::Y]),
      graphics_(graphics), controls_(controls) {}

void CGUIXYZoomSelectorMouseControl::OnLeftButtonDown(const GUI::IMouseEvent& event) {
    if (event.IsKeyDown(resetKey_)) {
        Controls::ResetToDefault(controls_.GetZoomGroup());
    } else {
        anchor_ = event.GetPosition();
        graphics_.SetSelection({anchor_, C2DSize()});
        select_.Hold();
    }
    CMouseCoordinatesMouseControl::OnLeftButtonDown(event);
}

void CGUIXYZoomSelectorMouseControl::OnMouseDrag(const GUI::IMouseEvent& event) {
    if (select_.IsHolding()) graphics_.SetSelection(Span(anchor_, event.GetPosition()));
    CMouseTarget::OnMouseDrag(event);
}

// Without the message of a release the press was lost, and with it the selection.
void CGUIXYZoomSelectorMouseControl::OnLeftButtonUp(const GUI::IMouseEvent& event) {
    const bool released = event.GetNativeEvent().GetMessage() == WM_LBUTTONUP;
    if (released && select_.IsHolding()) ZoomTo(event.GetPosition());
    select_.LetGo();
    graphics_.SetSelection({event.GetPosition(), C2DSize()});
    CMouseTarget::OnLeftButtonUp(event);
}

void CGUIXYZoomSelectorMouseControl::OnRightButtonDown(const GUI::IMouseEvent& event) {
    reset_.Hold();
    CMouseTarget::OnRightButtonDown(event);
}

void CGUIXYZoomSelectorMouseControl::OnRightButtonUp(const GUI::IMouseEvent& event) {
    if (reset_.IsHolding()) Controls::SetDefaultValues(controls_.GetZoomGroup());
    reset_.LetGo();
    CMouseTarget::OnRightButtonUp(event);
}

namespace {

// What a pad shows of an axis, counted in its own direction.
struct CAxisView {
    CAxisView(double zoom, double offset, int length)
        : zoom(zoom), shift((zoom - 1) * offset), last(length - 1) {}

    // The range of the parameter may reach beyond the pad.
    int ClampToRange(int pixel) const {
        return Core::ToInt32(
            std::clamp<double>(pixel, RoundPosition(-shift * last), RoundPosition((zoom - shift) * last)));
    }
    double GetPositionInRange(double pixel) const { return (pixel / last + shift) / zoom; }

    double zoom;
    double shift;
    double last;
};

// Zooms in on a part of the axis and puts its middle into the middle of the view.
void ZoomAxis(Controls::IParamControl& zoomControl, Controls::IParamControl& offsetControl, double zoom,
              int length, int selected, double middle) {
    ICaptureParam& zoomParam = zoomControl.GetConnectedObject();
    zoomParam.SetValue(selected > 1 ? zoom * length / selected : zoom);
    const double written = zoomParam.GetValue(); // within its range
    if (written != 1) offsetControl.GetConnectedObject().SetValue((written * middle - 0.5) / (written - 1));
}

} // namespace

void CGUIXYZoomSelectorMouseControl::ZoomTo(const C2DPoint& point) {
    const C2DSize size = graphics_.GetSize();
    if (size.width <= 1 || size.height <= 1) return;
    const CAxisView x(x_.GetZoom(), x_.GetOffset(), size.width);
    const CAxisView y(y_.GetZoom(), 1 - y_.GetOffset(), size.height); // from the top
    const C2DRectangle selection = Span(anchor_, {x.ClampToRange(point.x), y.ClampToRange(point.y)});
    graphics_.SetSelection(selection);

    using Control = CZoomSelectorControls;
    ZoomAxis(controls_[Control::XZoom], controls_[Control::XOffset], x.zoom, size.width, selection.width,
             x.GetPositionInRange(selection.x + selection.width * 0.5));
    ZoomAxis(controls_[Control::YZoom], controls_[Control::YOffset], y.zoom, size.height, selection.height,
             1 - y.GetPositionInRange(selection.y + selection.height * 0.5));
}

CGUIXYZoomSelector::CGUIXYZoomSelector(ICaptureParam& x, ICaptureParam& y, ICaptureParam& xZoom,
                                       ICaptureParam& yZoom, ICaptureParam& xOffset, ICaptureParam& yOffset)
    : controls_{{{Controls::CParamControl(x), Controls::CParamControl(y), Controls::CParamControl(xZoom),
                  Controls::CParamControl(yZoom), Controls::CParamControl(xOffset),
                  Controls::CParamControl(yOffset)}}} {}

} // namespace Ardel::DataModel::GUIWidgets
