/*
 * Draws all labels with a single value and a single text drawer: Draw sets the value for one
 * position, works out where its text belongs, draws it there and goes on to the next.
 */
#include "widgets/graphs/Ruler.h"

#include "graphics/DrawSurface.h"
#include "widgets/Rounding.h"
#include "widgets/graphs/Scale.h"

namespace Ardel::DataModel::GUIWidgets {

CGUIRulerGraphics::CGUIRulerGraphics(Controls::IParamViewerConfig& axis) : axis_(axis) {
    label_.SetTransparent(true);
    RedrawOn(axis.GetMappingChangedEvent());
}

void CGUIRulerGraphics::SetTextColor(const Graphics::CColor& color) {
    if (color == label_.GetTextColor()) return;
    label_.SetTextColor(color);
    NotifyChanged();
}

void CGUIRulerGraphics::SetFont(const Graphics::IFont& font) {
    label_.SetFont(font);
    NotifyChanged();
}

void CGUIRulerGraphics::FitHeightToLabel() {
    if (const int height = label_.GetSize().height) SetSize({GetSize().width, height});
}

Core::C2DPoint CGUIRulerGraphics::GetLabelCorner(double position) const {
    const Core::C2DSize size = GetSize();
    const Core::C2DSize label = label_.GetSize();
    const int length = (vertical_ ? size.height : size.width) - 2 * margin_ - 1;
    // With a width of 121 and margins of 10, the axis is 100 pixels long, so position 0.5 is at
    // 60. A centred label 20 pixels wide then begins at 50.
    const int place = margin_ + static_cast<int>(RoundPosition(position * length));
    if (vertical_)
        return {size.width - label.width - 1, size.height - place - (centred_ ? label.height / 2 : 0)};
    return {place - (centred_ ? label.width / 2 : 0), 0};
}

void CGUIRulerGraphics::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion*) {
    value_.GetInfo().CopyFrom(axis_.GetParamInfo());
    const int length = vertical_ ? GetSize().height : GetSize().width;
    for (const double position : GetLabelPositions(axis_, length)) {
        value_.SetValue(axis_.PositionToValue(position));
        // Only after SetValue, because the corner depends on the size of the new text.
        const Core::C2DVector toLabel(GetLabelCorner(position));
        surface.OffsetOrigin(toLabel);
        label_.Draw(surface, nullptr); // null: all of it
        // Undone for each label, or the offsets would add up.
        surface.OffsetOrigin(-toLabel);
    }
}

} // namespace Ardel::DataModel::GUIWidgets
