#include "widgets/ImageParamJoystick.h"

#include "widgets/Rounding.h"

namespace Ardel::DataModel::GUIWidgets {

using Core::C2DPoint;
using Core::C2DRectangle;
using Core::C2DSize;
using Core::C2DVector;

CImageJoystickGraphics::CImageJoystickGraphics(Core::TIConstValue<PushableWidget::EStateValue>& state,
                                               Controls::IParamViewer& x, Controls::IParamViewer& y)
    : state_(state), x_(x), y_(y) {}

void CImageJoystickGraphics::ChangeMargin(int& margin, int pixels) {
    if (pixels == margin) return;
    margin = pixels;
    marginsChanged_.Notify();
    RedrawMovedThumb();
    NotifyChanged();
}

C2DSize CImageJoystickGraphics::GetFieldSize() const {
    const C2DSize size = GetSize();
    return {size.width - 2 * horizontalMargin_, size.height - 2 * verticalMargin_};
}

C2DPoint CImageJoystickGraphics::GetThumbCenter() const {
    const C2DSize thumb = GetThumbSize();
    return {thumbCenter_.x != -1 ? thumbCenter_.x : thumb.width / 2,
            thumbCenter_.y != -1 ? thumbCenter_.y : thumb.height / 2};
}

C2DPoint CImageJoystickGraphics::GetThumbPosition() const {
    const C2DSize field = GetFieldSize();
    const C2DPoint center = GetThumbCenter();
    const auto toPixels = [](int length, double position) {
        return static_cast<int>(RoundPosition(length * position));
    };
    return {toPixels(field.width, x_.GetPosition()) + horizontalMargin_ - center.x,
            toPixels(field.height, 1 - y_.GetPosition()) + verticalMargin_ - center.y};
}

void CImageJoystickGraphics::RedrawMovedThumb() {
    NotifyChanged({lastThumbPosition_, GetThumbSize()});
    lastThumbPosition_ = GetThumbPosition();
    NotifyChanged({lastThumbPosition_, GetThumbSize()});
}

void CImageJoystickGraphics::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* clip) {
    const C2DPoint corner = GetThumbPosition();
    const C2DRectangle area = C2DRectangle::Intersection(GetPaintedArea(clip), {corner, GetThumbSize()});
    if (area.IsEmpty()) return;
    thumbs_.DrawElementRegion(state_.GetValue(), surface, area + -C2DVector(corner), area.GetCorner());
}

bool CImageJoystickGraphics::HitTest(const C2DPoint& point) {
    return thumbs_.HitTestElement(state_.GetValue(), point + -C2DVector(GetThumbPosition()));
}

void CGUIImageParamJoystick::UpdateDragRanges() {
    const C2DSize field = graphics_.GetFieldSize();
    SetPixelRange(PadX, field.width);
    SetPixelRange(PadY, field.height);
}

} // namespace Ardel::DataModel::GUIWidgets
