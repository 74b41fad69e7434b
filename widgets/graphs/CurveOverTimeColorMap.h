// Shows how a curve has changed in the last seconds. Each moment is a line of colours. The newest line is at
// the right or, if vertical, at the bottom.
#pragma once

#include "foundation/system/CpuWatch.h"
#include "foundation/system/RefreshTimer.h"
#include "gui/light/LightWidget.h"
#include "widgets/ColorGradient.h"
#include "widgets/graphs/CurveHistory.h"
#include "widgets/graphs/GraphGraphics.h"
#include "widgets/graphs/SampleMap.h"

namespace Ardel::DataModel::GUIWidgets {

// Samples the curve and is redrawn with each Tick, not when the curve changes.
class CGUICurveOverTimeColorMapDrawer final : public CZoomedGraphics {
public:
    explicit CGUICurveOverTimeColorMapDrawer(Controls::ICurveViewer& curve);

    void SetLowColor(const Graphics::CColor& color) { gradient_.SetLowColor(color); }
    void SetHighColor(const Graphics::CColor& color) { gradient_.SetHighColor(color); }
    void SetSampleRate(float samplesPerPixel) { samplesPerPixel_ = samplesPerPixel; }

    // A new orientation or duration clears the picture, and so does continuing after a pause.
    void SetVertical(bool vertical);
    void SetDuration(int ms); // the time that the whole picture covers
    void SetPaused(bool paused);
    bool IsPaused() const { return paused_; }

    void Tick();

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* clip) override;
    bool IsTransparent() const override { return history_.GetNewestLine() < 0; }

private:
    void Reset();
    void UpdateGeometry();
    void PaintLine(int line, const std::vector<double>& samples);

    Controls::ICurveViewer& curve_;
    CColorGradient gradient_;
    float samplesPerPixel_ = 1;
    bool vertical_ = false;
    int durationMs_ = 5000;
    bool paused_ = false;
    int lines_ = 0;
    int samples_ = 0; // per line
    System::CPreciseCPUWatch watch_;
    CCurveHistory history_;
    CSampleMap map_;
};

// `timers` must outlive the widget.
class CGUICurveOverTimeColorMap final : public GUI::CLightWidget {
public:
    CGUICurveOverTimeColorMap(System::ITimerProvider& timers, IConstCaptureCurve& curve);

    void SetRefreshInterval(int ms) { timer_.SetRefreshTime(ms); }
    Controls::CCurveViewer& GetViewer() { return viewer_; }
    CGUICurveOverTimeColorMapDrawer* GetGraphics() override { return &graphics_; }

private:
    Controls::CCurveViewer viewer_;
    CGUICurveOverTimeColorMapDrawer graphics_{viewer_};
    System::TRefreshTimer<CGUICurveOverTimeColorMapDrawer> timer_;
    CGraphicsConnection connection_{*this};
};

} // namespace Ardel::DataModel::GUIWidgets
