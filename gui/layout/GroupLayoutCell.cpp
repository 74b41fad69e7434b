#include "gui/layout/GroupLayoutCell.h"

#include "foundation/core/Text.h"

namespace Ardel::Layout {

using Core::C2DPoint;
using Core::C2DSize;

CGroupLayoutCell::CGroupLayoutCell(const C2DSize& size, int horizontalMargin, int verticalMargin, int spacing,
                                   int layoutType)
    : CBaseGroupLayoutCell(horizontalMargin, verticalMargin), spacing_(spacing), layoutType_(layoutType) {
    explicitSize_ = size;
}

ILayoutOptions* CGroupLayoutCell::AddChild(ILayoutCell* child, const CLayoutOptions& options, bool owned) {
    return child ? InsertChild(children_, insertAt_, child, options, owned) : nullptr;
}

void CGroupLayoutCell::RemoveChild(ILayoutCell* child, bool destroy) {
    insertAt_ = children_.end();
    const auto found = FindChild(children_, child);
    if (found != children_.end()) EraseChild(children_, found, destroy);
}

void CGroupLayoutCell::SetInsertAfter(ILayoutCell* child) {
    if (child == GetInsertAfter()) return;
    insertAt_ = child ? FindChild(children_, child) : children_.begin();
    if (child && insertAt_ != children_.end()) ++insertAt_;
}

ILayoutCell* CGroupLayoutCell::GetInsertAfter() const {
    const CChildren::const_iterator position = insertAt_;
    return position == children_.begin() ? nullptr : std::prev(position)->cell.Get();
}

void CGroupLayoutCell::Clear() {
    for (CChild& child : children_)
        child.cell->Clear();
    UnlinkUnownedChildren(children_);
    children_.clear();
    insertAt_ = children_.end();
    UpdateLayout();
}

void CGroupLayoutCell::ForEachChild(const std::function<void(ILayoutCell&)>& call) const {
    for (const CChild& child : children_)
        call(*child.cell);
}

void CGroupLayoutCell::ComputeContentSize(bool updateChildren) {
    if (layoutType_ == LayoutStack)
        contentSize_ = MeasureStack(updateChildren);
    else
        contentSize_ = reflow_ ? MeasureWrapped(updateChildren) : MeasureFlow(updateChildren);
}

C2DSize CGroupLayoutCell::MeasureFlow(bool updateChildren) const {
    const EAxis flowAxis = GetFlowAxis();
    const EAxis crossAxis = GetOtherAxis(flowAxis);
    int next = margins_[flowAxis]; // where the next child begins, along the flow axis
    int breadth = 0;               // along the cross axis
    bool isEmpty = true;
    for (const CChild& child : children_) {
        if (!child.cell->IsDisplayed()) continue;
        isEmpty = false;
        const C2DSize size = MeasureChild(child, updateChildren);
        next = child.options.GetAxis(flowAxis).position.value_or(next) + At(size, flowAxis) + spacing_;
        const int start = child.options.GetAxis(crossAxis).position.value_or(margins_[crossAxis]);
        breadth = std::max(breadth, start + At(size, crossAxis) + margins_[crossAxis]);
    }
    const int endOfLast = isEmpty ? next : next - spacing_;
    C2DSize content;
    At(content, flowAxis) = endOfLast + margins_[flowAxis];
    At(content, crossAxis) = breadth;
    return content;
}

// Here, a column is a line of children along the flow axis, even if that is horizontal. As specified, the
// length of each column except the last one includes the spacing after the column's last child.
C2DSize CGroupLayoutCell::MeasureWrapped(bool updateChildren) const {
    const EAxis flowAxis = GetFlowAxis();
    const EAxis crossAxis = GetOtherAxis(flowAxis);
    // GetSize may still return the previous size if a new one has been set explicitly.
    const bool isExplicit = !IsAutoSized(flowAxis) && !IsExtentFixed(flowAxis);
    const int available = At(isExplicit ? explicitSize_ : GetSize(), flowAxis) - 2 * margins_[flowAxis];
    struct CColumn {
        int length = 0;  // along the flow axis
        int breadth = 0; // along the cross axis
    };
    std::vector<CColumn> columns;
    for (const CChild& child : children_) {
        if (!child.cell->IsDisplayed()) continue;
        const C2DSize size = MeasureChild(child, updateChildren);
        const bool startsColumn = columns.empty() || columns.back().length + At(size, flowAxis) > available;
        if (startsColumn) columns.emplace_back();
        CColumn& column = columns.back();
        // A child can have its own position in the column. Otherwise, it follows the previous child.
        const auto& ownStart = child.options.GetAxis(flowAxis).position;
        column.length = ownStart.value_or(column.length) + At(size, flowAxis) + spacing_;
        // With its own position on the cross axis, a child intentionally adds another margin.
        const auto& ownCrossStart = child.options.GetAxis(crossAxis).position;
        const int spaceBefore = ownCrossStart ? *ownCrossStart + margins_[crossAxis] : 0;
        column.breadth = std::max(column.breadth, spaceBefore + At(size, crossAxis));
    }
    if (columns.empty()) return {2 * margins_[AxisX], 2 * margins_[AxisY]};
    columns.back().length -= spacing_; // no spacing follows the last child

    int longest = 0;
    int totalBreadth = margins_[crossAxis]; // with a margin before the first column and after each
    for (const CColumn& column : columns) {
        longest = std::max(longest, column.length);
        totalBreadth += column.breadth + margins_[crossAxis];
    }
    C2DSize content;
    At(content, flowAxis) = longest + 2 * margins_[flowAxis];
    At(content, crossAxis) = totalBreadth;
    return content;
}

C2DSize CGroupLayoutCell::MeasureStack(bool updateChildren) const {
    C2DSize content;
    for (const CChild& child : children_) {
        if (!child.cell->IsDisplayed()) continue;
        const C2DSize size = MeasureChild(child, updateChildren);
        for (const EAxis axis : {AxisX, AxisY}) {
            const auto& pinned = child.options.GetAxis(axis).position;
            // A pinned position is measured from the edge, so only the right or bottom margin is added.
            const int spaceAround = pinned ? *pinned + margins_[axis] : 2 * margins_[axis];
            At(content, axis) = std::max(At(content, axis), spaceAround + At(size, axis));
        }
    }
    return content;
}

void CGroupLayoutCell::Arrange(const C2DPoint& corner) {
    // A child with flex may still have the size from the last layout, which already includes its share of the
    // free space. It is measured again, because it would otherwise grow with each layout.
    for (CChild& child : children_)
        if (child.options.GetFlex() != 0 && child.cell->IsDisplayed()) child.cell->UpdateSize();
    ApplyRelativeSizes();
    ComputeContentSize(KeepChildSizes); // flex and the internal alignment need it with the relative sizes
    switch (layoutType_) {
    case LayoutHorizontal:
    case LayoutVertical:
        if (reflow_) {
            PlaceWrapped(corner);
        } else {
            DistributeFlexInFlow();
            PlaceFlow(corner);
        }
        break;
    case LayoutStack:
        if (!reflow_) DistributeFlexInStack(); // with reflow, a stack ignores flex
        PlaceStack(corner);
        break;
    }
}

void CGroupLayoutCell::ApplyRelativeSizes() {
    for (CChild& child : children_) {
        if (!child.cell->IsDisplayed()) continue;
        C2DSize size = child.cell->GetSize();
        for (const EAxis axis : {AxisX, AxisY}) {
            const CAxisOptions& options = child.options.GetAxis(axis);
            if (options.IsRelative())
                At(size, axis) = ScaleExtent(GetInnerExtent(axis), options.relativeSize);
        }
        child.cell->SetSize(size);
    }
}

void CGroupLayoutCell::DistributeFlexInFlow() {
    float totalFlex = 0;
    for (const CChild& child : children_)
        if (child.cell->IsDisplayed()) totalFlex += child.options.GetFlex();
    const EAxis axis = GetFlowAxis();
    const int leftover = At(GetSize(), axis) - At(contentSize_, axis); // if negative, children shrink
    if (totalFlex == 0 || leftover == 0) return;
    const float pixelsPerFlex = static_cast<float>(leftover) / totalFlex;
    CPixelRounder rounder;
    for (CChild& child : children_) {
        const float flex = child.options.GetFlex();
        if (flex == 0 || !child.cell->IsDisplayed()) continue;
        C2DSize size = child.cell->GetSize();
        At(size, axis) += rounder.Round(flex * pixelsPerFlex);
        child.cell->SetSize(size);
    }
    ComputeContentSize(KeepChildSizes);
}

// The child with the largest flex fills the stack. With half that flex, a child gets half the way there.
void CGroupLayoutCell::DistributeFlexInStack() {
    float largest = 0;
    for (const CChild& child : children_)
        if (child.cell->IsDisplayed()) largest = std::max(largest, child.options.GetFlex());
    if (largest == 0) return;
    for (CChild& child : children_) {
        const float flex = child.options.GetFlex();
        if (flex == 0 || !child.cell->IsDisplayed()) continue;
        const float ratio = flex / largest;
        C2DSize size = child.cell->GetSize();
        for (const EAxis axis : {AxisX, AxisY})
            At(size, axis) += RoundToPixel(static_cast<float>(GetInnerExtent(axis) - At(size, axis)) * ratio);
        child.cell->SetSize(size);
    }
    ComputeContentSize(KeepChildSizes);
}

int CGroupLayoutCell::GetChildStart(EAxis axis, const CChild& child, const C2DPoint& corner) const {
    const CAxisOptions& options = child.options.GetAxis(axis);
    if (options.position) return At(corner, axis) + *options.position;
    return GetAlignedStart(options.alignment, At(corner, axis), At(GetSize(), axis),
                           At(child.cell->GetSize(), axis), margins_[axis]);
}

void CGroupLayoutCell::PlaceAt(ILayoutCell& cell, const C2DPoint& place, const C2DPoint& corner) const {
    cell.Layout(place, {place.x - corner.x - margins_[AxisX], place.y - corner.y - margins_[AxisY]});
}

void CGroupLayoutCell::PlaceFlow(const C2DPoint& corner) {
    const EAxis flowAxis = GetFlowAxis();
    const EAxis crossAxis = GetOtherAxis(flowAxis);
    int next = At(corner, flowAxis) + margins_[flowAxis] + GetAlignmentShift(flowAxis);
    for (CChild& child : children_) {
        if (!child.cell->IsDisplayed()) {
            child.cell->Layout({}, {}); // hides its widget
            continue;
        }
        const auto& pinned = child.options.GetAxis(flowAxis).position;
        C2DPoint place;
        At(place, flowAxis) = pinned ? At(corner, flowAxis) + *pinned : next;
        At(place, crossAxis) = GetChildStart(crossAxis, child, corner);
        PlaceAt(*child.cell, place, corner);
        next = At(place, flowAxis) + At(child.cell->GetSize(), flowAxis) + spacing_;
    }
}

// Lays out a temporary group for each column, with placeholders for the children, inside a group that puts
// the columns side by side. The children then get the placeholders' sizes and positions.
void CGroupLayoutCell::PlaceWrapped(const C2DPoint& corner) {
    struct CPlaceholder {
        ILayoutCell* child;
        const CGroupLayoutCell* column;
        const CGroupLayoutCell* cell;
    };
    std::vector<CPlaceholder> placeholders;
    constexpr int noMargin = 0, noSpacing = 0;
    constexpr bool owned = true;

    const EAxis flowAxis = GetFlowAxis();
    const EAxis crossAxis = GetOtherAxis(flowAxis);
    const int columnSpacing = margins_[crossAxis];
    CGroupLayoutCell columns(GetSize(), margins_[AxisX], margins_[AxisY], columnSpacing,
                             flowAxis == AxisY ? LayoutHorizontal : LayoutVertical);
    columns.SetAutoSize(false);
    columns.SetInternalHAlign(GetInternalHAlign());
    columns.SetInternalVAlign(GetInternalVAlign());

    C2DSize columnSize;
    At(columnSize, flowAxis) = GetInnerExtent(flowAxis);
    const auto addColumn = [&] {
        auto* const column = new CGroupLayoutCell(columnSize, noMargin, noMargin, spacing_, layoutType_);
        column->SetInternalHAlign(GetInternalHAlign());
        column->SetInternalVAlign(GetInternalVAlign());
        if (flowAxis == AxisY)
            column->SetAutoHeight(false);
        else
            column->SetAutoWidth(false);
        columns.AddChild(column, {}, owned);
        return column;
    };

    CGroupLayoutCell* column = nullptr;
    int columnLength = 0;
    for (CChild& child : children_) {
        if (!child.cell->IsDisplayed()) {
            child.cell->Layout({}, {}); // hides its widget
            continue;
        }
        const C2DSize size = child.cell->GetSize();
        const bool startsColumn = !column || columnLength + At(size, flowAxis) > At(columnSize, flowAxis);
        if (startsColumn) {
            column = addColumn();
            columnLength = 0;
        }
        auto* placeholder = new CGroupLayoutCell(size, noMargin, noMargin, noSpacing, LayoutVertical);
        placeholder->SetAutoSize(false);
        column->AddChild(placeholder, child.options, owned);
        placeholders.push_back({child.cell.Get(), column, placeholder});
        columnLength =
            child.options.GetAxis(flowAxis).position.value_or(columnLength) + At(size, flowAxis) + spacing_;
    }
    columns.LayoutAt({});

    for (const CPlaceholder& placeholder : placeholders) {
        // GetPosition doesn't include the parent's margins. `columns` has margins, but a column has none.
        const C2DPoint inColumn = placeholder.cell->GetPosition();
        const C2DPoint ofColumn = placeholder.column->GetPosition();
        placeholder.child->SetSize(placeholder.cell->GetSize());
        PlaceAt(*placeholder.child,
                {corner.x + margins_[AxisX] + ofColumn.x + inColumn.x,
                 corner.y + margins_[AxisY] + ofColumn.y + inColumn.y},
                corner);
    }
}

void CGroupLayoutCell::PlaceStack(const C2DPoint& corner) {
    for (CChild& child : children_)
        PlaceAt(*child.cell, {GetChildStart(AxisX, child, corner), GetChildStart(AxisY, child, corner)},
                corner);
}

} // namespace Ardel::Layout
