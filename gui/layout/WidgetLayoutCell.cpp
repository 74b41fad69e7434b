#include "gui/layout/WidgetLayoutCell.h"

#include "gui/window/WindowLayer.h"

namespace Ardel::GUI {

using Core::C2DPoint;
using Core::C2DRectangle;
using Core::C2DSize;

namespace {

// Many widgets keep a picture of themselves. One that is scrolled may be longer than the screen.
C2DSize LimitArea(C2DSize size) {
    constexpr int longest = 32767;
    size = {std::clamp(size.width, 0, longest), std::clamp(size.height, 0, longest)};
    const bool fits = size.width * size.height <= LargestScreen.width * LargestScreen.height;
    return fits ? size : LimitToScreen(size);
}

} // namespace

CWidgetLayoutCellBase::CWidgetLayoutCellBase(IWidgetBase& widget, int horizontalMargin, int verticalMargin,
                                             int spacing, int layoutType)
    : CGroupLayoutCell(widget.GetSize(), horizontalMargin, verticalMargin, spacing, layoutType),
      widget_(widget), visible_(widget.IsVisible()), opacity_(widget.GetOpacity()) {
    SetAutoSize(false);
}

void CWidgetLayoutCellBase::SetVisible(bool visible) {
    const bool changed = std::exchange(visible_, visible) != visible;
    widget_.SetVisible(IsWidgetWanted());
    if (changed) UpdateContent();
}

void CWidgetLayoutCellBase::SetOpacity(float opacity) {
    opacity = std::clamp(opacity, 0.0F, 1.0F);
    if (std::exchange(opacity_, opacity) == opacity) return;
    widget_.SetOpacity(GetWidgetOpacity());
    UpdateContent();
}

// The native widgets inside come, fade and go with it.
void CWidgetLayoutCellBase::UpdateContent() {
    if (IsAutoLayout()) Layout(origin_, GetPosition());
}

void CWidgetLayoutCellBase::SetExplicitSize(const C2DSize& size) {
    explicitSizeGiven_ = true;
    CGroupLayoutCell::SetExplicitSize(size);
}

void CWidgetLayoutCellBase::UpdateSize() {
    // The widget may have got its size after the cell was made.
    if (!explicitSizeGiven_) SetExplicitSize(widget_.GetSize());
    CGroupLayoutCell::UpdateSize();
}

bool CWidgetLayoutCellBase::FollowWidth() {
    bool changed = CGroupLayoutCell::FollowWidth();
    const int width = GetSize().width;
    if (measure_ && std::exchange(measuredWidth_, width) != width) {
        const C2DSize size = measure_(width);
        changed |= std::exchange(explicitSize_, size) != size;
    }
    return changed;
}

void CWidgetLayoutCellBase::PlaceWidget(const C2DPoint& place) {
    // A new offset places a cell that was never measured: the widget must not shrink to nothing.
    if (!explicitSizeGiven_) UpdateSize();
    widget_.SetVisible(IsWidgetWanted());
    widget_.SetOpacity(GetWidgetOpacity());
    widget_.SetPosition(place);
    widget_.SetSize(LimitArea(GetSize()));
}

void CLightWidgetLayoutCell::Layout(const C2DPoint& origin, const C2DPoint& position) {
    SetPosition(position);
    PlaceWidget(origin + GetOffset());
    origin_ = origin;
    PlaceChildren({}); // in the widget's own coordinates
}

CWidgetLayoutCell::CWidgetLayoutCell(IWidget* widget, int horizontalMargin, int verticalMargin, int spacing,
                                     int layoutType)
    : CWidgetLayoutCellBase(*widget, 0, 0, 0, Layout::LayoutVertical), widget_(*widget),
      client_(0, 0, horizontalMargin, verticalMargin, spacing, layoutType) {
    const C2DRectangle area = widget->GetClientArea();
    Layout::CLayoutOptions options;
    options.SetHorizontalPosition(area.x);
    options.SetVerticalPosition(area.y);
    CGroupLayoutCell::AddChild(&client_, options, false);
}

void CWidgetLayoutCell::ComputeContentSize(bool updateChildren) {
    CWidgetLayoutCellBase::ComputeContentSize(updateChildren);
    // The content reaches from the left and upper frame to the end of the client area.
    const C2DRectangle area = widget_.GetClientArea();
    const C2DSize whole = widget_.GetSize();
    if (IsAutoSized(Layout::AxisX)) contentSize_.width += whole.width - area.x - area.width;
    if (IsAutoSized(Layout::AxisY)) contentSize_.height += whole.height - area.y - area.height;
}

void CWidgetLayoutCell::Layout(const C2DPoint& origin, const C2DPoint& position) {
    SetPosition(position);
    C2DPoint place = origin;
    if (originWidget_ && widget_.IsCreated()) {
        const C2DPoint start = originWidget_->GetPositionInParent();
        place += {start.x, start.y};
    }
    if (const IWidget* parent = widget_.GetParent()) {
        // The place counts from the parent's corner, a native widget's position from the client area.
        const C2DRectangle area = parent->GetClientArea();
        place += {-area.x, -area.y};
    }
    PlaceWidget(place + GetOffset());
    client_.SetSize(widget_.GetClientSize());
    origin_ = origin;
    PlaceChildren({});
}

} // namespace Ardel::GUI
