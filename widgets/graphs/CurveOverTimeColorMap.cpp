#include "widgets/graphs/CurveOverTimeColorMap.h"

#include "widgets/Rounding.h"

namespace Ardel::DataModel::GUIWidgets {

CGUICurveOverTimeColorMapDrawer::CGUICurveOverTimeColorMapDrawer(Controls::ICurveViewer& curve)
    : CZoomedGraphics(curve.GetXConfig(), curve.GetYConfig()), curve_(curve) {
    Reset();
}

void CGUICurveOverTimeColorMapDrawer::SetVertical(bool vertical) {
    if (vertical == vertical_) return;
    vertical_ = vertical;
    Reset();
    NotifyChanged();
}

void CGUICurveOverTimeColorMapDrawer::SetDuration(int ms) {
    if (ms == durationMs_) return;
    durationMs_ = ms;
    Reset();
    NotifyChanged();
}

void CGUICurveOverTimeColorMapDrawer::SetPaused(bool paused) {
    if (paused == paused_) return;
    paused_ = paused;
    if (!paused) Reset();
}

void CGUICurveOverTimeColorMapDrawer::Reset() {
    watch_.Start();
    history_.Reset(lines_, samples_);
    map_.Reset(vertical_ ? Core::C2DSize{samples_, lines_} : Core::C2DSize{lines_, samples_});
}

void CGUICurveOverTimeColorMapDrawer::UpdateGeometry() {
    const Core::C2DSize size = GetSize();
    const int timeAxisLength = vertical_ ? size.height : size.width;
    const int curveAxisLength = vertical_ ? size.width : size.height;
    const auto [lines, samples] =
        map_.LimitSize({GetSampleCount(timeAxisLength, samplesPerPixel_),
                        GetSampleCount(GetXAxis(), curveAxisLength, samplesPerPixel_)});
    if (lines == lines_ && samples == samples_) return;
    lines_ = lines;
    samples_ = samples;
    Reset();
}

void CGUICurveOverTimeColorMapDrawer::Tick() {
    if (paused_) return;
    UpdateGeometry();
    if (lines_ < 2 || samples_ < 2 || durationMs_ <= 0) return;
    history_.Advance(watch_.GetElapsedMs(), durationMs_, curve_,
                     [this](int line, const std::vector<double>& samples) { PaintLine(line, samples); });
    NotifyChanged();
}

void CGUICurveOverTimeColorMapDrawer::PaintLine(int line, const std::vector<double>& samples) {
    for (int i = 0; i < samples_; ++i) {
        const Graphics::CColor color = gradient_.GetColor(samples[static_cast<size_t>(i)]);
        vertical_ ? map_.SetPixel(i, line, color) : map_.SetPixel(line, samples_ - 1 - i, color);
    }
}

// The map is a ring buffer: the lines after the newest one are the oldest. It is therefore drawn in two
// parts, with the older lines at the left or top.
void CGUICurveOverTimeColorMapDrawer::Draw(Graphics::IDrawSurface& surface,
                                           const Graphics::ISimple2DRegion*) {
    UpdateGeometry();
    if (history_.GetNewestLine() < 0) return;
    const auto [width, height] = GetSize();
    const int newLines = history_.GetNewestLine() + 1;
    const int oldLines = lines_ - newLines;
    const int length = vertical_ ? height : width;
    const int newLength = static_cast<int>(RoundPosition(static_cast<double>(newLines) * length / lines_));
    const int oldLength = length - newLength;
    // Each call stretches a part of the map (first rectangle) over a part of the widget (second rectangle).
    if (vertical_) {
        map_.Draw(surface, {0, 0, samples_, newLines}, {0, oldLength, width, newLength});
        map_.Draw(surface, {0, newLines, samples_, oldLines}, {0, 0, width, oldLength});
    } else {
        map_.Draw(surface, {0, 0, newLines, samples_}, {oldLength, 0, newLength, height});
        map_.Draw(surface, {newLines, 0, oldLines, samples_}, {0, 0, oldLength, height});
    }
}

CGUICurveOverTimeColorMap::CGUICurveOverTimeColorMap(System::ITimerProvider& timers,
                                                     IConstCaptureCurve& curve)
    : viewer_(curve), timer_(timers, &graphics_, &CGUICurveOverTimeColorMapDrawer::Tick) {}

} // namespace Ardel::DataModel::GUIWidgets
