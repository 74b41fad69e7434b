#include "widgets/ParamLinearGraphics.h"

#include "graphics/DrawSurface.h"
#include "graphics/Region.h"
#include "widgets/Rounding.h"

#include <algorithm>

namespace Ardel::DataModel::GUIWidgets {

using Core::C2DPoint;
using Core::C2DRectangle;
using Core::C2DSize;
using Core::C2DVector;

namespace {

C2DPoint GetCenter(const C2DPoint& wanted, const C2DSize& size) {
    return {wanted.x != -1 ? wanted.x : (size.width - 1) / 2,
            wanted.y != -1 ? wanted.y : (size.height - 1) / 2};
}

} // namespace

CGUISkinParamLinearMeterGraphics::CGUISkinParamLinearMeterGraphics(Controls::IParamViewer& viewer,
                                                                   CWidgetState& state, int imagesCount)
    : viewer_(viewer), state_(state), imagesCount_(imagesCount),
      positionListener_(&viewer.GetPositionChangedEvent(), &updateValue_),
      reverseListener_(&viewer.GetReverseChangedEvent(), &updateValue_),
      stateListener_(&state.GetValueChangedEvent(), &updateState_) {
    track_.GetBackgroundImages().SetCount(imagesCount);
    track_.GetFilledImages().SetCount(imagesCount);
    thumb_.GetCatalog().SetCount(imagesCount);
    UpdateValue();
    UpdateState();
}

C2DPoint CGUISkinParamLinearMeterGraphics::GetTrackCenter() const {
    return GetCenter(trackCenter_, track_.GetSize());
}

C2DPoint CGUISkinParamLinearMeterGraphics::GetThumbCenter() const {
    return GetCenter(thumbCenter_, thumb_.GetMaxSize());
}

CGUISkinParamLinearMeterGraphics::COverhang CGUISkinParamLinearMeterGraphics::GetOverhang() const {
    const C2DSize thumb = thumb_.GetMaxSize();
    const C2DPoint hot = GetThumbCenter();
    const int before = track_.GetMarginBefore(), after = track_.GetMarginAfter();
    if (track_.IsHorizontal()) {
        if (thumb.width == 0) return {0, 0};
        return {std::max(0, hot.x - before), std::max(0, thumb.width - hot.x - 1 - after)};
    }
    if (thumb.height == 0) return {0, 0};
    return {std::max(0, hot.y - after), std::max(0, thumb.height - hot.y - 1 - before)};
}

C2DPoint CGUISkinParamLinearMeterGraphics::GetTrackOrigin() const {
    const C2DPoint center = GetTrackCenter(), hot = GetThumbCenter();
    if (track_.IsHorizontal()) return {GetOverhang().before, std::max(hot.y, center.y) - center.y};
    return {std::max(hot.x, center.x) - center.x, GetOverhang().before};
}

C2DPoint CGUISkinParamLinearMeterGraphics::GetThumbPosition() const {
    const C2DPoint center = GetTrackCenter(), hot = GetThumbCenter(), origin = GetTrackOrigin();
    const int travel = track_.GetUsableLength() - 1;
    if (track_.IsHorizontal())
        return {RoundFilledLength(travel, track_.GetFraction()) + track_.GetMarginBefore() + origin.x - hot.x,
                std::max(hot.y, center.y) - hot.y};
    return {std::max(hot.x, center.x) - hot.x,
            RoundFilledLength(travel, 1 - track_.GetFraction()) + track_.GetMarginAfter() + origin.y - hot.y};
}

C2DSize CGUISkinParamLinearMeterGraphics::GetThumbTravel() const {
    const C2DSize track = track_.GetSize(), thumb = thumb_.GetMaxSize();
    const C2DPoint center = GetTrackCenter(), hot = GetThumbCenter();
    if (track_.IsHorizontal())
        return {track.width + GetOverhang().GetTotal(),
                std::max(track.height - center.y, thumb.height - hot.y) + std::max(center.y, hot.y)};
    return {std::max(track.width - center.x, thumb.width - hot.x) + std::max(center.x, hot.x),
            track.height + GetOverhang().GetTotal()};
}

void CGUISkinParamLinearMeterGraphics::FitToImages() {
    track_.FitToImages();
    thumb_.FitToImages();
    SetSize(GetThumbTravel());
}

void CGUISkinParamLinearMeterGraphics::SetSize(const C2DSize& size) {
    C2DSize track = track_.GetSize();
    int& length = track_.IsHorizontal() ? track.width : track.height;
    const int room = track_.IsHorizontal() ? size.width : size.height;
    length = std::max(0, room - GetOverhang().GetTotal());
    track_.SetSize(track);
    C2DGraphicsBase::SetSize(size);
}

void CGUISkinParamLinearMeterGraphics::UpdateValue() {
    RedrawThumb();
    track_.SetFraction(static_cast<float>(viewer_.GetPosition()));
    track_.SetReversed(viewer_.IsReverse());
    RedrawThumb();
    RedrawTrack();
}

void CGUISkinParamLinearMeterGraphics::UpdateState() {
    const int image = std::min<int>(state_.GetValue(), imagesCount_ - 1);
    track_.SetState(image);
    thumb_.SetImageIndex(image);
    RedrawThumb();
    RedrawTrack();
}

void CGUISkinParamLinearMeterGraphics::RedrawThumb() {
    NotifyChanged({GetThumbPosition(), thumb_.GetSize()});
}

void CGUISkinParamLinearMeterGraphics::RedrawTrack() { NotifyChanged({GetTrackOrigin(), track_.GetSize()}); }

void CGUISkinParamLinearMeterGraphics::Draw(Graphics::IDrawSurface& surface,
                                            const Graphics::ISimple2DRegion* clip) {
    const C2DVector origin(GetTrackOrigin()), thumb(GetThumbPosition());
    Graphics::CSimple2DRegion trackClip(GetPaintedArea(clip) + -origin);
    surface.OffsetOrigin(origin);
    track_.Draw(surface, &trackClip);
    surface.OffsetOrigin({thumb.dx - origin.dx, thumb.dy - origin.dy});
    thumb_.Draw(surface, nullptr);
    surface.OffsetOrigin(-thumb);
}

bool CGUISkinParamLinearMeterGraphics::HitTest(const C2DPoint& point) {
    return track_.HitTest(point + -C2DVector(GetTrackOrigin())) || IsOnThumb(point);
}

bool CGUISkinParamLinearMeterGraphics::IsOnThumb(const C2DPoint& point) {
    return thumb_.HitTest(point + -C2DVector(GetThumbPosition()));
}

bool CGUISkinParamLinearMeterGraphics::IsTransparent() const {
    const C2DSize all = GetThumbTravel(), track = track_.GetSize();
    return track_.IsTransparent() || all.width > track.width || all.height > track.height ||
           !IsFilledBy(track);
}

} // namespace Ardel::DataModel::GUIWidgets
