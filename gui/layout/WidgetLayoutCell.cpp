#include "gui/layout/WidgetLayoutCell.h"

#include "gui/window/WindowLayer.h"

namespace Ardel::GUI {

using Core::C2DPoint;
using Core::C2DRectangle;
using Core::C2DSize;
using Core::C2DVector;

namespace {

constexpr int noMargin = 0, noSpacing = 0;

// Many widgets keep an image of themselves, so their area is limited to that of the largest screen. A widget
// may still be longer than the screen, for example as the content of a scrollable pane.
C2DSize LimitImageArea(C2DSize size) {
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
    widget_.SetVisible(ShouldShowWidget());
    if (changed) UpdateContent();
}

void CWidgetLayoutCellBase::SetOpacity(float opacity) {
    opacity = std::clamp(opacity, 0.0F, 1.0F);
    if (std::exchange(opacity_, opacity) == opacity) return;
    widget_.SetOpacity(GetWidgetOpacity());
    UpdateContent();
}

// Native widgets inside this widget must be shown, hidden or faded together with it.
void CWidgetLayoutCellBase::UpdateContent() {
    if (IsAutoLayout()) Layout(origin_, GetPosition());
}

void CWidgetLayoutCellBase::SetExplicitSize(const C2DSize& size) {
    hasExplicitSize_ = true;
    CGroupLayoutCell::SetExplicitSize(size);
}

void CWidgetLayoutCellBase::UpdateSize() {
    // The widget may have been resized since the cell was created.
    if (!hasExplicitSize_) SetExplicitSize(widget_.GetSize());
    CGroupLayoutCell::UpdateSize();
}

bool CWidgetLayoutCellBase::AdaptToWidth() {
    bool hasChanged = CGroupLayoutCell::AdaptToWidth();
    const int width = GetSize().width;
    if (measure_ && width != measuredWidth_) { // a wrapped text, whose height depends on the width
        measuredWidth_ = width;
        const C2DSize size = measure_(width);
        if (size != explicitSize_) hasChanged = true;
        explicitSize_ = size; // SetExplicitSize would also update the layout, but the caller does that
    }
    return hasChanged;
}

void CWidgetLayoutCellBase::PlaceWidget(const C2DPoint& place) {
    // SetOffset may place the cell before its first UpdateSize. The widget would then get the size 0.
    if (!hasExplicitSize_) UpdateSize();
    widget_.SetVisible(ShouldShowWidget());
    widget_.SetOpacity(GetWidgetOpacity());
    widget_.SetPosition(place);
    widget_.SetSize(LimitImageArea(GetSize()));
}

float CLightWidgetLayoutCell::GetContentOpacity() const {
    // Links can fix a size. They use the width or height 0 to fold a panel completely.
    const bool isFolded = (IsExtentFixed(Layout::AxisX) && GetSize().width <= 0) ||
                          (IsExtentFixed(Layout::AxisY) && GetSize().height <= 0);
    return IsVisible() && !isFolded ? CWidgetLayoutCellBase::GetContentOpacity() : 0;
}

// Elements inside a label may be shown next to its text. The widget's width or height therefore limits them
// only if the skin or a link has set it, if it is adapted to the elements inside, or if it results from flex.
bool CLightWidgetLayoutCell::LimitsContent(Layout::EAxis axis) const {
    // If the size isn't automatic, explicitSize_ is that of the element's own text or picture.
    const bool isResizedByFlex = HasFlex() && At(GetSize(), axis) != At(explicitSize_, axis);
    return isGiven_[axis] || IsAutoSized(axis) || IsExtentFixed(axis) || isResizedByFlex;
}

bool CLightWidgetLayoutCell::IsOutsideWidgets(C2DRectangle area) const {
    const C2DSize size = GetSize();
    // An element without a width or height can still be used to group others. For example, a text element
    // without a text can set the font of the elements inside it.
    const bool onlyGroups = C2DRectangle({}, size).IsEmpty();
    if (!onlyGroups) {
        // Along an axis on which the widget doesn't limit its content, `limits` stays the same as `area`.
        C2DRectangle limits = area;
        if (LimitsContent(Layout::AxisX)) limits.x = 0, limits.width = size.width;
        if (LimitsContent(Layout::AxisY)) limits.y = 0, limits.height = size.height;
        area = C2DRectangle::Intersection(area, limits);
    }
    if (area.IsEmpty()) return true;
    area += C2DVector(origin_ + GetOffset()); // now relative to the widget around this one
    return CWidgetLayoutCellBase::IsOutsideWidgets(area);
}

void CLightWidgetLayoutCell::Layout(const C2DPoint& origin, const C2DPoint& position) {
    SetPosition(position);
    PlaceWidget(origin + GetOffset());
    origin_ = origin;
    PlaceChildren({}); // the children are inside the widget, whose own corner is (0, 0)
}

CWidgetLayoutCell::CWidgetLayoutCell(IWidget* widget, int horizontalMargin, int verticalMargin, int spacing,
                                     int layoutType)
    : CWidgetLayoutCellBase(*widget, noMargin, noMargin, noSpacing, Layout::LayoutVertical), widget_(*widget),
      client_({}, horizontalMargin, verticalMargin, spacing, layoutType) {
    const C2DRectangle area = widget->GetClientArea();
    Layout::CLayoutOptions options;
    options.SetHorizontalPosition(area.x);
    options.SetVerticalPosition(area.y);
    constexpr bool notOwned = false;
    CGroupLayoutCell::AddChild(&client_, options, notOwned);
}

void CWidgetLayoutCell::ComputeContentSize(bool updateChildren) {
    CWidgetLayoutCellBase::ComputeContentSize(updateChildren);
    // The client group's position already adds the left and top parts of the frame. Here, the right and
    // bottom parts are added.
    const C2DRectangle area = widget_.GetClientArea();
    const C2DSize whole = widget_.GetSize();
    if (IsAutoSized(Layout::AxisX)) contentSize_.width += whole.width - area.x - area.width;
    if (IsAutoSized(Layout::AxisY)) contentSize_.height += whole.height - area.y - area.height;
}

bool CWidgetLayoutCell::ShouldShowWidget() const {
    if (!CWidgetLayoutCellBase::ShouldShowWidget() || CGroupLayoutCell::GetContentOpacity() <= 0)
        return false;
    if (!originWidget_) return true; // it is directly inside a native widget, which clips it
    const C2DRectangle area(origin_ + GetOffset(), GetSize());
    const bool isLaidOut = !area.IsEmpty();
    return !isLaidOut || !CGroupLayoutCell::IsOutsideWidgets(area);
}

// Although this widget clips the native widgets inside it, those that are completely outside are hidden. They
// would otherwise keep the focus.
bool CWidgetLayoutCell::IsOutsideWidgets(C2DRectangle area) const {
    const C2DRectangle whole(C2DPoint(), GetSize());
    return !whole.IsEmpty() && C2DRectangle::Intersection(area, whole).IsEmpty();
}

// `origin` is the cell's place in the widget around it. `position` is the cell's place in its parent cell,
// and doesn't influence where the widget is put.
void CWidgetLayoutCell::Layout(const C2DPoint& origin, const C2DPoint& position) {
    SetPosition(position);
    origin_ = origin;
    // If the widget is inside a light widget, the origin is relative to that, not to the native parent.
    C2DPoint placeInParent = origin;
    if (originWidget_ && widget_.IsCreated())
        placeInParent += C2DVector(originWidget_->GetPositionInParent());
    // Layout uses coordinates from the parent's corner, but a native widget's position is relative to the
    // parent's client area.
    C2DPoint placeInClientArea = placeInParent;
    if (const IWidget* parent = widget_.GetParent())
        placeInClientArea += -C2DVector(parent->GetClientArea().GetCorner());
    PlaceWidget(placeInClientArea + GetOffset());
    client_.SetSize(widget_.GetClientSize());
    PlaceChildren({}); // the children are inside the widget, whose own corner is (0, 0)
}

} // namespace Ardel::GUI
