#include "widgets/MultiBitmapLinearDrawer.h"

#include "graphics/DrawSurface.h"
#include "widgets/Rounding.h"

#include <algorithm>

namespace Ardel::Graphics {

using Core::C2DRectangle;
using DataModel::GUIWidgets::RoundFilledLength;

Core::C2DSize CMultiBitmapLinearDrawer::GetMaxSize() const {
    const Core::C2DSize a = background_.GetMaxSize();
    const Core::C2DSize b = filled_.GetMaxSize();
    return {std::max(a.width, b.width), std::max(a.height, b.height)};
}

void CMultiBitmapLinearDrawer::Draw(IDrawSurface& surface, const ISimple2DRegion* clip) {
    const C2DRectangle area = GetPaintedArea(clip);
    const int length = GetLength();

    // Both distances are measured from the end where the bar begins to fill.
    const auto drawPiece = [&](int from, int to, const CImageCatalog& images) {
        const C2DRectangle piece = horizontal_ ? C2DRectangle(from, 0, to - from, GetSize().height)
                                               : C2DRectangle(0, length - to, GetSize().width, to - from);
        const C2DRectangle part = C2DRectangle::Intersection(piece, area);
        if (part.IsEmpty()) return;
        images.DrawElementRegion(state_, surface, part, part.GetCorner());
    };
    // A reversed bar only exchanges the pictures. The distances remain the same.
    const CImageCatalog& filled = reversed_ ? background_ : filled_;
    const CImageCatalog& empty = reversed_ ? filled_ : background_;
    // The margins are never partly filled: the first one is filled unless the bar is empty, the last one only
    // if the bar is full.
    const CImageCatalog& firstMargin = fraction_ != 0 ? filled : empty;
    const CImageCatalog& lastMargin = fraction_ == 1 ? filled : empty;
    const int endOfFilled = marginBefore_ + RoundFilledLength(GetUsableLength(), fraction_);
    const int startOfMarginAfter = length - marginAfter_;
    drawPiece(0, marginBefore_, firstMargin);
    drawPiece(marginBefore_, endOfFilled, filled);
    drawPiece(endOfFilled, startOfMarginAfter, empty);
    drawPiece(startOfMarginAfter, length, lastMargin);
}

// Approximate: uses the size of the picture, and ignores the margins and whether the bar is reversed.
bool CMultiBitmapLinearDrawer::HitTest(const Core::C2DPoint& point) {
    const Core::C2DSize size = background_.GetElementSize(state_);
    const bool filled = horizontal_ ? point.x < RoundFilledLength(size.width, fraction_)
                                    : point.y >= size.height - RoundFilledLength(size.height, fraction_);
    return (filled ? filled_ : background_).HitTestElement(state_, point);
}

bool CMultiBitmapLinearDrawer::IsTransparent() const {
    return background_.IsElementTransparent(state_) || filled_.IsElementTransparent(state_) ||
           !IsFilledBy(background_.GetElementSize(state_)) || !IsFilledBy(filled_.GetElementSize(state_));
}

} // namespace Ardel::Graphics
