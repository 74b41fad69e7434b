/*
 * Lays out and draws a track and a thumb in one coordinate system, whose origin is the top left
 * corner of the area that both can cover. The margins and the two centres give the overhang and
 * the centre line, and from these follow the track's origin and the thumb's position. Drawing, hit
 * tests and redraw notices all use these two points, which are computed anew for each call. Events
 * of the viewer and of the widget's state lead to UpdateValue and UpdateState, which pass the new
 * data to the track and the thumb and report the areas to redraw.
 */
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

// Each coordinate is resolved separately, so one can be set while the other stays at -1. The
// middle is the index of a pixel, rounded down: widths of 9 and 10 both give 4. A width of 0 gives
// 0, because -1 / 2 is truncated towards zero.
C2DPoint ResolveCenter(const C2DPoint& wanted, const C2DSize& size) {
    return {wanted.x != -1 ? wanted.x : (size.width - 1) / 2,
            wanted.y != -1 ? wanted.y : (size.height - 1) / 2};
}

} // namespace

// The listeners take the addresses of updateValue_ and updateState_. The class declares these
// commands before the listeners, so they are constructed earlier and destroyed later.
CGUISkinParamLinearMeterGraphics::CGUISkinParamLinearMeterGraphics(Controls::IParamViewer& viewer,
                                                                   CWidgetState& state, int imagesCount)
    : viewer_(viewer), state_(state), imagesCount_(imagesCount),
      positionListener_(&viewer.GetPositionChangedEvent(), &updateValue_),
      reverseListener_(&viewer.GetReverseChangedEvent(), &updateValue_),
      stateListener_(&state.GetValueChangedEvent(), &updateState_) {
    // All three sets of pictures have the same count, because UpdateState uses one index for them.
    track_.GetBackgroundImages().SetCount(imagesCount);
    track_.GetFilledImages().SetCount(imagesCount);
    thumb_.GetCatalog().SetCount(imagesCount);
    // The listeners only report later changes, so the present value and state are fetched here.
    UpdateValue();
    UpdateState();
}

C2DPoint CGUISkinParamLinearMeterGraphics::GetTrackCenter() const {
    return ResolveCenter(trackCenter_, track_.GetSize());
}

C2DPoint CGUISkinParamLinearMeterGraphics::GetThumbCenter() const {
    return ResolveCenter(thumbCenter_, thumb_.GetMaxSize());
}

// The margins are set in the direction of the track's values. A vertical track begins at the bottom.
CGUISkinParamLinearMeterGraphics::CEnds CGUISkinParamLinearMeterGraphics::GetTrackMargins() const {
    // With 3 before and 5 after, a horizontal track has 3 on the left and 5 on the right. A
    // vertical one has 5 at the top and 3 at the bottom.
    const int first = track_.GetMarginBefore(), last = track_.GetMarginAfter();
    return track_.IsHorizontal() ? CEnds{.leftOrTop = first, .rightOrBottom = last}
                                 : CEnds{.leftOrTop = last, .rightOrBottom = first};
}

CGUISkinParamLinearMeterGraphics::CEnds CGUISkinParamLinearMeterGraphics::GetThumbOverhang() const {
    const bool isHorizontal = track_.IsHorizontal();
    const int thumbLength = isHorizontal ? thumb_.GetMaxSize().width : thumb_.GetMaxSize().height;
    // Without a thumb nothing can extend beyond the track, but a centre set to 5 would still count
    // as 5 pixels before it.
    if (thumbLength == 0) return {0, 0};
    const int beforeCenter = isHorizontal ? GetThumbCenter().x : GetThumbCenter().y;
    const int afterCenter = thumbLength - beforeCenter - 1; // without the pixel at the centre
    const CEnds margins = GetTrackMargins();
    // The centre stops at the margin, so the margin takes up part of the thumb. A thumb 11 pixels
    // long with its centre at 5 has 5 pixels on either side; margins of 3 leave an overhang of 2
    // at both ends. A wide margin gives 0 rather than a negative length, which would reduce the
    // total.
    return {.leftOrTop = std::max(0, beforeCenter - margins.leftOrTop),
            .rightOrBottom = std::max(0, afterCenter - margins.rightOrBottom)};
}

// The larger distance is used so that neither picture begins before coordinate 0. With centres at
// 10 in the thumb and 4 in the track, the line is at 10, the thumb begins at 0 and the track at 6.
int CGUISkinParamLinearMeterGraphics::GetCenterLine() const {
    const C2DPoint trackCenter = GetTrackCenter(), thumbCenter = GetThumbCenter();
    return track_.IsHorizontal() ? std::max(thumbCenter.y, trackCenter.y)
                                 : std::max(thumbCenter.x, trackCenter.x);
}

// Leaves space to the left of the track and above it if the thumb can extend beyond the track there.
C2DPoint CGUISkinParamLinearMeterGraphics::GetTrackOrigin() const {
    const C2DPoint center = GetTrackCenter();
    if (track_.IsHorizontal()) return {GetThumbOverhang().leftOrTop, GetCenterLine() - center.y};
    return {GetCenterLine() - center.x, GetThumbOverhang().leftOrTop};
}

// Returns the thumb's top left corner. For example, take a horizontal track with an overhang of 2,
// a margin of 3 and a thumb centre at 5. If RoundFilledLength returns 25, the thumb is at 2 + 3 +
// 25 - 5 = 25; if it returns 0, the thumb touches the left edge at 0.
C2DPoint CGUISkinParamLinearMeterGraphics::GetThumbPosition() const {
    const C2DPoint thumbCenter = GetThumbCenter(), trackOrigin = GetTrackOrigin();
    const int travel = track_.GetUsableLength() - 1; // from the first usable pixel to the last
    if (track_.IsHorizontal()) {
        const int fromLeft = track_.GetMarginBefore() + RoundFilledLength(travel, track_.GetFraction());
        return {trackOrigin.x + fromLeft - thumbCenter.x, GetCenterLine() - thumbCenter.y};
    }
    // A vertical track begins at the bottom, so the rest of it is above the thumb.
    const int fromTop = track_.GetMarginAfter() + RoundFilledLength(travel, 1 - track_.GetFraction());
    return {GetCenterLine() - thumbCenter.x, trackOrigin.y + fromTop - thumbCenter.y};
}

C2DSize CGUISkinParamLinearMeterGraphics::GetThumbTravel() const {
    const C2DSize track = track_.GetSize(), thumb = thumb_.GetMaxSize();
    const C2DPoint trackCenter = GetTrackCenter(), thumbCenter = GetThumbCenter();
    if (track_.IsHorizontal()) {
        // The pixels of the centre line belong to this part. A track of height 9 with its centre
        // at 4 needs 5, and a thumb of height 21 with its centre at 10 needs 11. Together with the
        // 10 above the line, the height is 21.
        const int belowCenterLine = std::max(track.height - trackCenter.y, thumb.height - thumbCenter.y);
        return {track.width + GetThumbOverhang().GetTotal(), GetCenterLine() + belowCenterLine};
    }
    const int rightOfCenterLine = std::max(track.width - trackCenter.x, thumb.width - thumbCenter.x);
    return {GetCenterLine() + rightOfCenterLine, track.height + GetThumbOverhang().GetTotal()};
}

void CGUISkinParamLinearMeterGraphics::FitToImages() {
    track_.FitToImages();
    thumb_.FitToImages();
    // Both parts must have their new sizes before this. SetSize subtracts the overhang that
    // GetThumbTravel has added, so the track keeps the length of its picture.
    SetSize(GetThumbTravel());
}

void CGUISkinParamLinearMeterGraphics::SetSize(const C2DSize& size) {
    C2DSize track = track_.GetSize();
    // Refers to one side of the local copy, so the other side, the thickness, is passed back
    // unchanged.
    int& length = track_.IsHorizontal() ? track.width : track.height;
    const int totalLength = track_.IsHorizontal() ? size.width : size.height;
    // With a total of 200 and an overhang of 2 at both ends, the track gets 196. If the overhang
    // alone needs more than the total, the track gets 0.
    length = std::max(0, totalLength - GetThumbOverhang().GetTotal());
    track_.SetSize(track);
    C2DGraphicsBase::SetSize(size);
}

// Handles changes of both the position and the direction. The thumb's place depends on the track's
// fraction, so its old area must be reported before SetFraction. Otherwise a part of the old thumb
// beyond the track could stay visible.
void CGUISkinParamLinearMeterGraphics::UpdateValue() {
    RedrawThumb(); // at its old position
    track_.SetFraction(static_cast<float>(viewer_.GetPosition()));
    track_.SetReversed(viewer_.IsReverse());
    RedrawThumb(); // at its new position
    RedrawTrack();
}

void CGUISkinParamLinearMeterGraphics::UpdateState() {
    // With 3 pictures, a state of value 4 uses index 2.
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
    const C2DVector toTrack(GetTrackOrigin()), toThumb(GetThumbPosition());
    // The track expects the clip in its own coordinates: if the track begins at x = 2, an area at
    // x = 12 becomes 10.
    Graphics::CSimple2DRegion clipInTrack(GetPaintedArea(clip) + -toTrack);
    surface.OffsetOrigin(toTrack);
    track_.Draw(surface, &clipInTrack);
    // Each offset is undone, so that the thumb's offset starts from the widget's origin and the
    // caller gets the surface back with its origin unchanged. The thumb is drawn last because it
    // lies on top of the track.
    surface.OffsetOrigin(-toTrack);
    surface.OffsetOrigin(toThumb);
    thumb_.Draw(surface, nullptr); // null: all of it
    surface.OffsetOrigin(-toThumb);
}

// Both parts test the point in their own coordinates. The space reserved for the overhang counts
// only where the thumb is at the moment.
bool CGUISkinParamLinearMeterGraphics::HitTest(const C2DPoint& point) {
    return track_.HitTest(point + -C2DVector(GetTrackOrigin())) || IsOnThumb(point);
}

bool CGUISkinParamLinearMeterGraphics::IsOnThumb(const C2DPoint& point) {
    return thumb_.HitTest(point + -C2DVector(GetThumbPosition()));
}

bool CGUISkinParamLinearMeterGraphics::IsTransparent() const {
    const C2DSize all = GetThumbTravel(), track = track_.GetSize();
    // Where the thumb can extend beyond the track, the track can't cover the whole area, so the
    // background must show there even if the track's picture is opaque.
    return track_.IsTransparent() || all.width > track.width || all.height > track.height ||
           !IsFilledBy(track);
}

} // namespace Ardel::DataModel::GUIWidgets
