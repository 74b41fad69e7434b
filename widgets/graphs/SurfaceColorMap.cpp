#include "widgets/graphs/SurfaceColorMap.h"

namespace Ardel::DataModel::GUIWidgets {

CGUISurfaceColorMapDrawer::CGUISurfaceColorMapDrawer(Controls::ISurfaceViewer& surface)
    : CZoomedGraphics(surface.GetXConfig(), surface.GetYConfig()), surface_(surface),
      changeListener_(&surface.GetChangedEvent(), &onChanged_) {}

void CGUISurfaceColorMapDrawer::OnChanged() {
    isMapStale_ = true;
    NotifyChanged();
}

void CGUISurfaceColorMapDrawer::SetLowColor(const Graphics::CColor& color) {
    gradient_.SetLowColor(color);
    OnChanged();
}

void CGUISurfaceColorMapDrawer::SetHighColor(const Graphics::CColor& color) {
    gradient_.SetHighColor(color);
    OnChanged();
}

void CGUISurfaceColorMapDrawer::SetSampleRate(float samplesPerPixel) {
    Change(samplesPerPixel_, samplesPerPixel); // Draw updates the map if its size changes
}

void CGUISurfaceColorMapDrawer::SetVertical(bool vertical) {
    if (vertical == vertical_) return;
    vertical_ = vertical;
    OnChanged();
}

void CGUISurfaceColorMapDrawer::FillMap(const Core::C2DSize& samples) {
    map_.Reset(samples);
    for (int row = 0; row < samples.height; ++row) {
        const double up = GetSamplePosition(samples.height - 1 - row, samples.height);
        for (int column = 0; column < samples.width; ++column) {
            const double across = GetSamplePosition(column, samples.width);
            // In a vertical map, the x axis points upwards.
            const double height = vertical_ ? surface_.GetPosition(up, across, Controls::Clamped)
                                            : surface_.GetPosition(across, up, Controls::Clamped);
            map_.SetPixel(column, row, gradient_.GetColor(height));
        }
    }
    isMapStale_ = false;
}

void CGUISurfaceColorMapDrawer::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion*) {
    const Core::C2DSize size = GetSize();
    const Controls::IParamViewerConfig& horizontalAxis = vertical_ ? GetYAxis() : GetXAxis();
    const Controls::IParamViewerConfig& verticalAxis = vertical_ ? GetXAxis() : GetYAxis();
    const Core::C2DSize samples =
        map_.LimitSize({GetSampleCount(horizontalAxis, size.width, samplesPerPixel_),
                        GetSampleCount(verticalAxis, size.height, samplesPerPixel_)});
    // The map is only filled when necessary: evaluating the surface may take long, and this function is also
    // called whenever a widget in front of this one changes.
    if (isMapStale_ || samples != map_.GetSize()) FillMap(samples);
    map_.Draw(surface, {{}, samples}, {{}, size});
}

} // namespace Ardel::DataModel::GUIWidgets
