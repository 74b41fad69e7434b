#include "gui/layout/GroupLayoutCell.h"

#include "foundation/core/Text.h"

#include <numeric>

namespace Ardel::Layout {

using Core::C2DPoint;
using Core::C2DSize;

namespace {

constexpr int noMargin = 0, noSpacing = 0;
constexpr bool ownedByGroup = true;

// Divides children into columns of limited length. If the flow is horizontal, the columns are rows, and their
// length is a width.
class CColumnFiller {
public:
    CColumnFiller(EAxis flowAxis, int available, int spacing)
        : flowAxis_(flowAxis), available_(available), spacing_(spacing) {}

    // Adds a child to the last column, or to a new one if it doesn't fit. Returns whether the column is new.
    bool Add(const C2DSize& size, const CLayoutOptions& options) {
        const int length = At(size, flowAxis_);
        const bool startsColumn = isEmpty_ || next_ + length > available_;
        if (startsColumn) {
            longestBefore_ = std::max(longestBefore_, next_);
            next_ = 0;
        }
        isEmpty_ = false;
        const int start = options.GetAxis(flowAxis_).position.value_or(next_);
        end_ = start + length;
        next_ = end_ + spacing_;
        return startsColumn;
    }

    // The last column ends with its last child. The length of each other column intentionally includes the
    // spacing after its last child.
    int GetLongestColumn() const { return std::max(longestBefore_, end_); }

private:
    const EAxis flowAxis_;
    const int available_, spacing_;
    bool isEmpty_ = true;
    int end_ = 0;           // where the last child ends
    int next_ = 0;          // where the next child begins, if it fits and has no position of its own
    int longestBefore_ = 0; // the length of the longest column before the last one
};

// Reserves a place of the child's size in a temporary group.
class CPlaceholder : public CGroupLayoutCell {
public:
    explicit CPlaceholder(ILayoutCell& child)
        : CGroupLayoutCell(child.GetSize(), noMargin, noMargin, noSpacing, LayoutVertical), child(child) {
        SetAutoSize(false);
    }

    ILayoutCell& child;
};

void CopyInternalAlignment(const IGroupLayoutCell& from, IGroupLayoutCell& to) {
    to.SetInternalHAlign(from.GetInternalHAlign());
    to.SetInternalVAlign(from.GetInternalVAlign());
}

} // namespace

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
        const int flowStart = child.options.GetAxis(flowAxis).position.value_or(next);
        next = flowStart + At(size, flowAxis) + spacing_;
        const int crossStart = child.options.GetAxis(crossAxis).position.value_or(margins_[crossAxis]);
        breadth = std::max(breadth, crossStart + At(size, crossAxis) + margins_[crossAxis]);
    }
    const int endOfLast = isEmpty ? next : next - spacing_; // `next` includes spacing after the last child
    C2DSize content;
    At(content, flowAxis) = endOfLast + margins_[flowAxis];
    At(content, crossAxis) = breadth;
    return content;
}

int CGroupLayoutCell::GetLengthToFill() const {
    const EAxis axis = GetFlowAxis();
    const bool isExplicit = !IsAutoSized(axis) && !IsExtentFixed(axis);
    return At(isExplicit ? explicitSize_ : GetSize(), axis) - 2 * margins_[axis];
}

// Here, a column is a line of children along the flow axis, even if that is horizontal. Its breadth is its
// size along the cross axis.
C2DSize CGroupLayoutCell::MeasureWrapped(bool updateChildren) const {
    const EAxis flowAxis = GetFlowAxis();
    const EAxis crossAxis = GetOtherAxis(flowAxis);
    const int crossMargin = margins_[crossAxis];
    CColumnFiller filler(flowAxis, GetLengthToFill(), spacing_);
    std::vector<int> breadths; // one for each column
    for (const CChild& child : children_) {
        if (!child.cell->IsDisplayed()) continue;
        const C2DSize size = MeasureChild(child, updateChildren);
        const bool startsColumn = filler.Add(size, child.options);
        if (startsColumn) breadths.push_back(0);
        // With its own position on the cross axis, a child intentionally adds another margin.
        const auto& ownPosition = child.options.GetAxis(crossAxis).position;
        const int spaceBefore = ownPosition ? *ownPosition + crossMargin : 0;
        breadths.back() = std::max(breadths.back(), spaceBefore + At(size, crossAxis));
    }
    const int gaps = std::max(static_cast<int>(breadths.size()) - 1, 0); // each as wide as the margin
    C2DSize content{2 * margins_[AxisX], 2 * margins_[AxisY]};
    At(content, flowAxis) += filler.GetLongestColumn();
    At(content, crossAxis) += std::accumulate(breadths.begin(), breadths.end(), 0) + gaps * crossMargin;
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
    // Flex and the internal alignment use the content's size, which depends on the relative sizes.
    ComputeContentSize(KeepChildSizes);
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

// If the flow is horizontal, the column is a row, and `length` is its width.
CGroupLayoutCell* CGroupLayoutCell::AddColumn(CGroupLayoutCell& columns, int length) const {
    const bool isRow = GetFlowAxis() == AxisX;
    const C2DSize size = isRow ? C2DSize{length, 0} : C2DSize{0, length};
    auto* const column = new CGroupLayoutCell(size, noMargin, noMargin, spacing_, layoutType_);
    if (isRow)
        column->SetAutoWidth(false);
    else
        column->SetAutoHeight(false);
    CopyInternalAlignment(*this, *column);
    columns.AddChild(column, {}, ownedByGroup);
    return column;
}

// Lays out a temporary group for each column, with placeholders for the children, inside a group that puts
// the columns side by side. The children then get the placeholders' sizes and places.
void CGroupLayoutCell::PlaceWrapped(const C2DPoint& corner) {
    const EAxis flowAxis = GetFlowAxis();
    const int columnSpacing = margins_[GetOtherAxis(flowAxis)];
    CGroupLayoutCell columns(GetSize(), margins_[AxisX], margins_[AxisY], columnSpacing,
                             flowAxis == AxisY ? LayoutHorizontal : LayoutVertical);
    columns.SetAutoSize(false);
    CopyInternalAlignment(*this, columns);

    const int columnLength = GetInnerExtent(flowAxis);
    CColumnFiller filler(flowAxis, columnLength, spacing_);
    CGroupLayoutCell* column = nullptr;
    std::vector<CPlaceholder*> placeholders;
    for (CChild& child : children_) {
        if (!child.cell->IsDisplayed()) {
            child.cell->Layout({}, {}); // hides its widget
            continue;
        }
        const bool startsColumn = filler.Add(child.cell->GetSize(), child.options);
        if (startsColumn) column = AddColumn(columns, columnLength);
        placeholders.push_back(new CPlaceholder(*child.cell));
        column->AddChild(placeholders.back(), child.options, ownedByGroup);
    }
    columns.LayoutAt({});
    for (const CPlaceholder* placeholder : placeholders) {
        const Core::C2DVector fromCorner(placeholder->origin_); // since the corner of `columns` is at (0, 0)
        placeholder->child.SetSize(placeholder->GetSize());
        PlaceAt(placeholder->child, corner + fromCorner, corner);
    }
}

void CGroupLayoutCell::PlaceStack(const C2DPoint& corner) {
    for (CChild& child : children_)
        PlaceAt(*child.cell, {GetChildStart(AxisX, child, corner), GetChildStart(AxisY, child, corner)},
                corner);
}

} // namespace Ardel::Layout
