#include "graphics/MultiFilmStripDrawer.h"

#include <algorithm>

namespace Ardel::Graphics {

void CMultiFilmStripDrawer::SetFrameCount(int count) { frameCount_ = std::max(count, 1); }

void CMultiFilmStripDrawer::SetImageIndex(int index) {
    if (index == index_) return;
    const bool looksTheSame = catalog_.AreElementsSameImage(index_, index);
    index_ = index;
    if (!looksTheSame) NotifyChanged();
}

void CMultiFilmStripDrawer::FitToFrames() {
    Core::C2DSize size = catalog_.GetMaxSize();
    (vertical_ ? size.height : size.width) /= frameCount_;
    SetSize(size);
}

// Strips need not divide evenly: the frames then begin where their share of the whole does.
Core::C2DRectangle CMultiFilmStripDrawer::GetFrameOnStrip() const {
    Core::C2DRectangle place({}, catalog_.GetElementSize(index_));
    int& start = vertical_ ? place.y : place.x;
    int& length = vertical_ ? place.height : place.width;
    const int64_t whole = length;
    start = static_cast<int>(whole * frame_ / frameCount_);
    length = static_cast<int>(whole * (frame_ + 1) / frameCount_) - start;
    return place;
}

void CMultiFilmStripDrawer::Draw(IDrawSurface& surface, const ISimple2DRegion* clip) {
    const Core::C2DRectangle area = GetPaintedArea(clip), frame = GetFrameOnStrip();
    // The frames of another strip may be larger, and the drawer with them.
    const auto part = Core::C2DRectangle::Intersection(area + Core::C2DVector(frame.GetCorner()), frame);
    catalog_.DrawElementRegion(index_, surface, part, area.GetCorner());
}

bool CMultiFilmStripDrawer::HitTest(const Core::C2DPoint& point) {
    return catalog_.HitTestElement(index_, point + Core::C2DVector(GetFrameOnStrip().GetCorner()));
}

} // namespace Ardel::Graphics
