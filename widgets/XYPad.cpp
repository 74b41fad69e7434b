#include "widgets/XYPad.h"

#include "datamodel/CaptureParam.h"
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

C2DRectangle GetRectangleBetween(const C2DPoint& a, const C2DPoint& b) {
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::abs(a.x - b.x), std::abs(a.y - b.y)};
}

} // namespace

void CMouseCoordinatesMouseControl::WritePosition(const C2DPoint& point) {
    const C2DSize size = area_.GetSize();
    if (!C2DRectangle({}, size).Contains(point)) return;
    if (size.width > 1) x_.SetPosition(point.x / (size.width - 1.0));
    if (size.height > 1) y_.SetPosition((size.height - point.y - 1) / (size.height - 1.0));
}

void CMouseCoordinatesMouseControl::OnMouseMove(const GUI::IMouseEvent& event) {
    WritePosition(event.GetPosition());
    CMouseTarget::OnMouseMove(event);
}

// Writes the position again, because a text box that has lost the focus may have changed the parameters.
void CMouseCoordinatesMouseControl::OnLeftButtonDown(const GUI::IMouseEvent& event) {
    WritePosition(event.GetPosition());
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

// ---- the selector's mouse control

CGUIXYZoomSelectorMouseControl::CGUIXYZoomSelectorMouseControl(GUI::IMouseTarget& next,
                                                               CGUIXYZoomSelectorGraphics& graphics,
                                                               CZoomSelectorControls& controls)
    : CMouseCoordinatesMouseControl(next, graphics, controls[CZoomSelectorControls::X],
                                    controls[CZoomSelectorControls::Y]),
      graphics_(graphics), controls_(controls) {}

void CGUIXYZoomSelectorMouseControl::OnLeftButtonDown(const GUI::IMouseEvent& event) {
    if (event.IsKeyDown(resetKey_)) {
        Controls::ResetToDefault(controls_.GetZoomAndOffsetControls());
    } else {
        dragStart_ = event.GetPosition();
        graphics_.SetSelection({dragStart_, C2DSize()});
        select_.Begin();
    }
    CMouseCoordinatesMouseControl::OnLeftButtonDown(event);
}

void CGUIXYZoomSelectorMouseControl::OnMouseDrag(const GUI::IMouseEvent& event) {
    if (select_.IsActive()) graphics_.SetSelection(GetRectangleBetween(dragStart_, event.GetPosition()));
    CMouseTarget::OnMouseDrag(event);
}

void CGUIXYZoomSelectorMouseControl::OnLeftButtonUp(const GUI::IMouseEvent& event) {
    // Without a real release, for example if the pad is removed during the drag, the selection is discarded.
    const bool wasReleased = event.GetNativeEvent().GetMessage() == WM_LBUTTONUP;
    if (wasReleased && select_.IsActive()) ZoomTo(event.GetPosition());
    select_.End();
    graphics_.SetSelection({event.GetPosition(), C2DSize()});
    CMouseTarget::OnLeftButtonUp(event);
}

void CGUIXYZoomSelectorMouseControl::OnRightButtonDown(const GUI::IMouseEvent& event) {
    reset_.Begin();
    CMouseTarget::OnRightButtonDown(event);
}

void CGUIXYZoomSelectorMouseControl::OnRightButtonUp(const GUI::IMouseEvent& event) {
    if (reset_.IsActive()) Controls::SetDefaultValues(controls_.GetZoomAndOffsetControls());
    reset_.End();
    CMouseTarget::OnRightButtonUp(event);
}

namespace {

// The visible part of a parameter's range. Like pixels, positions are counted from the left or from the top.
struct CAxisView {
    CAxisView(double zoom, double offset, int length)
        : zoom(zoom), shift((zoom - 1) * offset), lastPixel(length - 1) {}

    // The result can be outside the pad, because the parameter's range may extend beyond the visible part.
    int ClampToRange(int pixel) const {
        return Core::ToInt32(std::clamp<double>(pixel, RoundPosition(-shift * lastPixel),
                                                RoundPosition((zoom - shift) * lastPixel)));
    }
    double GetPositionInRange(double pixel) const { return (pixel / lastPixel + shift) / zoom; }

    double zoom;
    double shift; // length of the hidden part before the visible part, divided by the visible length
    double lastPixel;
};

// Widgets accept any zoom and offset, so the value must be limited before it is set.
void SetValueInRange(ICaptureParam& param, double value) {
    param.SetValue(Objects::ClampToRange(value, param.GetInfo()));
}

struct CAxisSelection {
    int length;     // in pixels
    int viewLength; // in pixels
    double center;  // as a position in the parameter's whole range
};

// Makes the selected part of an axis fill the view.
void ZoomAxis(Controls::IParamControl& zoomControl, Controls::IParamControl& offsetControl, double oldZoom,
              const CAxisSelection& selection) {
    ICaptureParam& zoomParam = zoomControl.GetConnectedObject();
    const bool isClickOnly = selection.length <= 1; // moves the point to the centre without zooming
    SetValueInRange(zoomParam, isClickOnly ? oldZoom : oldZoom * selection.viewLength / selection.length);
    const double zoom = zoomParam.GetValue();
    // With this offset, the centre is in the middle of the view: center * zoom - (zoom - 1) * offset is 0.5.
    // For example, if the centre is 0.25 and the zoom is 2, the offset is 0, and the first half of the range
    // is visible.
    if (zoom != 1)
        SetValueInRange(offsetControl.GetConnectedObject(), (zoom * selection.center - 0.5) / (zoom - 1));
}

} // namespace

void CGUIXYZoomSelectorMouseControl::ZoomTo(const C2DPoint& point) {
    const C2DSize size = graphics_.GetSize();
    if (size.width <= 1 || size.height <= 1) return;
    // CAxisView counts from the top, but the y parameters count from the bottom. So y values are converted
    // with 1 - value, both before and after the calculation.
    const double yOffsetFromTop = 1 - y_.GetOffset();
    const CAxisView x(x_.GetZoom(), x_.GetOffset(), size.width);
    const CAxisView y(y_.GetZoom(), yOffsetFromTop, size.height);
    const C2DRectangle selection =
        GetRectangleBetween(dragStart_, {x.ClampToRange(point.x), y.ClampToRange(point.y)});
    graphics_.SetSelection(selection);

    const double xCenter = x.GetPositionInRange(selection.x + selection.width * 0.5);
    const double yCenterFromTop = y.GetPositionInRange(selection.y + selection.height * 0.5);
    using Control = CZoomSelectorControls;
    ZoomAxis(controls_[Control::XZoom], controls_[Control::XOffset], x.zoom,
             {.length = selection.width, .viewLength = size.width, .center = xCenter});
    ZoomAxis(controls_[Control::YZoom], controls_[Control::YOffset], y.zoom,
             {.length = selection.height, .viewLength = size.height, .center = 1 - yCenterFromTop});
}

CGUIXYZoomSelector::CGUIXYZoomSelector(ICaptureParam& x, ICaptureParam& y, ICaptureParam& xZoom,
                                       ICaptureParam& yZoom, ICaptureParam& xOffset, ICaptureParam& yOffset)
    : controls_{{{Controls::CParamControl(x), Controls::CParamControl(y), Controls::CParamControl(xZoom),
                  Controls::CParamControl(yZoom), Controls::CParamControl(xOffset),
                  Controls::CParamControl(yOffset)}}} {}

} // namespace Ardel::DataModel::GUIWidgets
