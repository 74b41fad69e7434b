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

void CMultiFilmStripDrawer::SetFrame(int frame) {
    if (frame == frame_) return;
    frame_ = frame;
    NotifyChanged();
}

void CMultiFilmStripDrawer::FitToFrames() {
    Core::C2DSize size = catalog_.GetMaxSize();
    (vertical_ ? size.height : size.width) /= frameCount_;
    SetSize(size);
}

// Strips need not divide evenly: the frames then begin where their share of the whole does.
Core::C2DVector CMultiFilmStripDrawer::GetFrameOffset() const {
    const Core::C2DSize strip = catalog_.GetElementSize(index_);
    const auto start = [&](int length) { return static_cast<int>(int64_t{length} * frame_ / frameCount_); };
    return vertical_ ? Core::C2DVector(0, start(strip.height)) : Core::C2DVector(start(strip.width), 0);
}

void CMultiFilmStripDrawer::Draw(IDrawSurface& surface, const ISimple2DRegion* clip) {
    const Core::C2DRectangle area = GetPaintedArea(clip);
    Core::C2DRectangle part = area;
    part += GetFrameOffset();
    catalog_.DrawElementRegion(index_, surface, part, {area.x, area.y});
}

bool CMultiFilmStripDrawer::HitTest(const Core::C2DPoint& point) {
    Core::C2DPoint onStrip = point;
    onStrip += GetFrameOffset();
    return catalog_.HitTestElement(index_, onStrip);
}

} // namespace Ardel::Graphics
