/*
 * Turns a press on the track into a parameter position, and passes the slider's direction and drag
 * range on to its drawing and input objects.
 */
#include "widgets/ImageParamSlider.h"

namespace Ardel::DataModel::GUIWidgets {

void CParamSliderMouseTarget::OnPress(const Core::C2DPoint& point) {
    // Grabbing the thumb leaves the value alone, so a drag starts without a jump.
    if (!graphics_.IsOnThumb(point)) control_.SetPosition(GetPositionAt(point));
}

double CParamSliderMouseTarget::GetPositionAt(const Core::C2DPoint& point) const {
    const Graphics::CMultiBitmapLinearDrawer& track = graphics_.GetTrack();
    const Core::C2DPoint origin = graphics_.GetTrackOrigin();
    const double length = track.GetUsableLength();
    if (length <= 0) return 0;
    // With an origin of 5, a margin of 10 and a usable length of 100, x = 65 gives 50 / 100 = 0.5.
    if (track.IsHorizontal()) return (point.x - track.GetMarginBefore() - origin.x) / length;
    return 1 - (point.y - origin.y - track.GetMarginAfter()) / length; // position 0 is at the bottom
}

CSkinLinearParamSlider::CSkinLinearParamSlider(ICaptureParam& param) : control_(param) {
    SetFocusOnMouseOver(true);
}

void CSkinLinearParamSlider::SetHorizontal(bool horizontal) {
    graphics_.GetTrack().SetHorizontal(horizontal);
    mouse_.SetHorizontalDrag(horizontal);
}

void CSkinLinearParamSlider::SetPixelRange(int pixels) {
    mouse_.SetDragRange(pixels);
    keyboard_.SetDragRange(pixels);
}

} // namespace Ardel::DataModel::GUIWidgets
