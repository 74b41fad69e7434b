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

// If the strip's length isn't a multiple of the frame count, some frames are one pixel longer than others.
Core::C2DRectangle CMultiFilmStripDrawer::GetFrameOnStrip() const {
    Core::C2DRectangle frame({}, catalog_.GetElementSize(index_));
    int& start = vertical_ ? frame.y : frame.x;
    int& length = vertical_ ? frame.height : frame.width;
    const int64_t stripLength = length;
    start = static_cast<int>(stripLength * frame_ / frameCount_);
    length = static_cast<int>(stripLength * (frame_ + 1) / frameCount_) - start;
    return frame;
}

void CMultiFilmStripDrawer::Draw(IDrawSurface& surface, const ISimple2DRegion* clip) {
    const Core::C2DRectangle area = GetPaintedArea(clip), frame = GetFrameOnStrip();
    // The drawer can be larger than this frame, but must not show parts of the next one.
    const auto part = Core::C2DRectangle::Intersection(area + Core::C2DVector(frame.GetCorner()), frame);
    catalog_.DrawElementRegion(index_, surface, part, area.GetCorner());
}

bool CMultiFilmStripDrawer::HitTest(const Core::C2DPoint& point) {
    return catalog_.HitTestElement(index_, point + Core::C2DVector(GetFrameOnStrip().GetCorner()));
}

} // namespace Ardel::Graphics
