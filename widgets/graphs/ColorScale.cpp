#include "widgets/graphs/ColorScale.h"

#include "math/FunctionsLibrary.h"

namespace Ardel::DataModel::GUIWidgets {

void CColorScaleGraphics::SetLowColor(const Graphics::CColor& color) {
    gradient_.SetLowColor(color);
    NotifyChanged();
}

void CColorScaleGraphics::SetHighColor(const Graphics::CColor& color) {
    gradient_.SetHighColor(color);
    NotifyChanged();
}

void CColorScaleGraphics::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion*) {
    const Core::C2DSize size = GetSize();
    constexpr float samplesPerPixel = 1;
    const int length = vertical_ ? size.height : size.width;
    const int count = GetSampleCount(axis_, length, samplesPerPixel);
    strip_.Reset(vertical_ ? Core::C2DSize{1, count} : Core::C2DSize{count, 1});
    // The colour depends on the value, not on its position: the axis may be zoomed or logarithmic.
    const Objects::IConstParamInfo& info = axis_.GetParamInfo();
    for (int i = 0; i < count; ++i) {
        const double value = axis_.PositionToValue(GetSamplePosition(i, count));
        const Graphics::CColor color =
            gradient_.GetColor(Math::FunctionsLibrary::Normalize(value, info.GetMin(), info.GetMax()));
        if (vertical_)
            strip_.SetPixel(0, count - 1 - i, color); // from the bottom upwards
        else
            strip_.SetPixel(i, 0, color);
    }
    const Core::C2DRectangle wholeStrip({}, strip_.GetSize()), wholeWidget({}, size);
    strip_.Draw(surface, wholeStrip, wholeWidget);
}

} // namespace Ardel::DataModel::GUIWidgets
