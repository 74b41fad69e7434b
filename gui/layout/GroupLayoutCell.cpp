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
    ReleaseLent(children_);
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
    const EAxis along = GetFlowAxis();
    const EAxis across = GetOtherAxis(along);
    int length = margins_[along];
    int breadth = 0;
    bool any = false;
    for (const CChild& child : children_) {
        if (!child.cell->IsDisplayed()) continue;
        any = true;
        const C2DSize size = Measure(child, updateChildren);
        length = child.options.GetAxis(along).position.value_or(length) + At(size, along) + spacing_;
        const int start = child.options.GetAxis(across).position.value_or(margins_[across]);
        breadth = std::max(breadth, start + At(size, across) + margins_[across]);
    }
    if (any) length -= spacing_;
    C2DSize content;
    At(content, along) = length + margins_[along];
    At(content, across) = breadth;
    return content;
}

// For columns; rows are the same with the axes exchanged.
C2DSize CGroupLayoutCell::MeasureWrapped(bool updateChildren) const {
    const EAxis along = GetFlowAxis();
    const EAxis across = GetOtherAxis(along);
    const bool isExplicit = !IsAutoSized(along) && !IsExtentFixed(along);
    const int room = At(isExplicit ? explicitSize_ : GetSize(), along) - 2 * margins_[along];
    int length = 0;  // of the longest column
    int breadth = 0; // of the finished columns
    int filled = 0;  // in the present column, with the spacing after its last child
    int columnBreadth = 0;
    bool isEmpty = true;
    for (const CChild& child : children_) {
        if (!child.cell->IsDisplayed()) continue;
        const C2DSize size = Measure(child, updateChildren);
        const auto& pinned = child.options.GetAxis(along).position;
        if (isEmpty || filled + At(size, along) > room) {
            length = std::max(length, filled);
            breadth += columnBreadth + (isEmpty ? 0 : margins_[across]);
            columnBreadth = 0;
            filled = 0;
        }
        isEmpty = false;
        filled = pinned.value_or(filled) + At(size, along) + spacing_;
        const auto& shifted = child.options.GetAxis(across).position;
        columnBreadth =
            std::max(columnBreadth, At(size, across) + (shifted ? *shifted + margins_[across] : 0));
    }
    if (!isEmpty) filled -= spacing_;
    C2DSize content;
    At(content, along) = std::max(length, filled) + 2 * margins_[along];
    At(content, across) = breadth + columnBreadth + 2 * margins_[across];
    return content;
}

C2DSize CGroupLayoutCell::MeasureStack(bool updateChildren) const {
    C2DSize content;
    for (const CChild& child : children_) {
        if (!child.cell->IsDisplayed()) continue;
        const C2DSize size = Measure(child, updateChildren);
        for (const EAxis axis : {AxisX, AxisY}) {
            const auto& pinned = child.options.GetAxis(axis).position;
            // A pinned child keeps the margin on both sides of its place.
            const int start = pinned ? *pinned + margins_[axis] : 2 * margins_[axis];
            At(content, axis) = std::max(At(content, axis), start + At(size, axis));
        }
    }
    return content;
}

void CGroupLayoutCell::Arrange(const C2DPoint& base) {
    // In a stack what a child takes depends on its own size, not on what it took the last time.
    if (layoutType_ == LayoutStack)
        for (CChild& child : children_)
            if (child.options.GetFlex() != 0 && child.cell->IsDisplayed()) child.cell->UpdateSize();
    ApplyRelativeSizes();
    switch (layoutType_) {
    case LayoutHorizontal:
    case LayoutVertical:
        if (reflow_) {
            PlaceWrapped(base);
        } else {
            ShareFlow();
            PlaceFlow(base);
        }
        break;
    case LayoutStack:
        if (!reflow_) ShareStack();
        PlaceStack(base);
        break;
    }
}

void CGroupLayoutCell::ApplyRelativeSizes() {
    bool any = false;
    for (CChild& child : children_) {
        if (!child.cell->IsDisplayed()) continue;
        C2DSize size = child.cell->GetSize();
        for (const EAxis axis : {AxisX, AxisY}) {
            const CAxisOptions& options = child.options.GetAxis(axis);
            if (!options.IsRelative()) continue;
            any = true;
            At(size, axis) = TakeFraction(GetInnerExtent(axis), options.relativeSize);
        }
        child.cell->SetSize(size);
    }
    // Also where every child had its size already: measuring from the inside counted them 0.
    if (any) ComputeContentSize(false);
}

void CGroupLayoutCell::ShareFlow() {
    float total = 0;
    for (const CChild& child : children_)
        if (child.cell->IsDisplayed()) total += child.options.GetFlex();
    const EAxis axis = GetFlowAxis();
    const int left = At(GetSize(), axis) - At(contentSize_, axis);
    if (total == 0 || left == 0) return;
    const float unit = static_cast<float>(left) / total;
    CPixelShares shares;
    for (CChild& child : children_) {
        const float flex = child.options.GetFlex();
        if (flex == 0 || !child.cell->IsDisplayed()) continue;
        C2DSize size = child.cell->GetSize();
        At(size, axis) += shares.Take(flex * unit);
        child.cell->SetSize(size);
    }
    ComputeContentSize(false);
}

// The child with the largest flex fills the stack.
void CGroupLayoutCell::ShareStack() {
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
            At(size, axis) += ToNearest(static_cast<float>(GetInnerExtent(axis) - At(size, axis)) * ratio);
        child.cell->SetSize(size);
    }
    ComputeContentSize(false);
}

int CGroupLayoutCell::PlaceAcross(EAxis axis, const CChild& child, const C2DPoint& base) const {
    const CAxisOptions& options = child.options.GetAxis(axis);
    if (options.position) return At(base, axis) + *options.position;
    return Align(options.alignment, At(base, axis), At(GetSize(), axis), At(child.cell->GetSize(), axis),
                 margins_[axis]);
}

void CGroupLayoutCell::PlaceAt(ILayoutCell& cell, const C2DPoint& place, const C2DPoint& base) const {
    cell.Layout(place, {place.x - base.x - margins_[AxisX], place.y - base.y - margins_[AxisY]});
}

void CGroupLayoutCell::PlaceFlow(const C2DPoint& base) {
    const EAxis along = GetFlowAxis();
    const EAxis across = GetOtherAxis(along);
    int next = At(base, along) + margins_[along] + GetBlockShift(along);
    for (CChild& child : children_) {
        if (!child.cell->IsDisplayed()) {
            child.cell->Layout({}, {}); // so that its widget learns of it
            continue;
        }
        const auto& pinned = child.options.GetAxis(along).position;
        C2DPoint place;
        At(place, along) = pinned ? At(base, along) + *pinned : next;
        At(place, across) = PlaceAcross(across, child, base);
        PlaceAt(*child.cell, place, base);
        next = At(place, along) + At(child.cell->GetSize(), along) + spacing_;
    }
}

// Each column is a flow of its own, laid out with stand-ins for the children, and the columns are
// a flow across.
void CGroupLayoutCell::PlaceWrapped(const C2DPoint& base) {
    struct CStandIn {
        ILayoutCell* child;
        const CGroupLayoutCell* column;
        const CGroupLayoutCell* cell;
    };
    std::vector<CStandIn> standIns;

    const EAxis along = GetFlowAxis();
    const EAxis across = GetOtherAxis(along);
    CGroupLayoutCell columns(GetSize(), margins_[AxisX], margins_[AxisY], margins_[across],
                             along == AxisY ? LayoutHorizontal : LayoutVertical);
    columns.SetAutoSize(false);
    columns.SetInternalHAlign(GetInternalHAlign());
    columns.SetInternalVAlign(GetInternalVAlign());

    C2DSize columnSize;
    At(columnSize, along) = GetInnerExtent(along);
    CGroupLayoutCell* column = nullptr;
    int filled = 0;
    for (CChild& child : children_) {
        if (!child.cell->IsDisplayed()) {
            child.cell->Layout({}, {});
            continue;
        }
        const C2DSize size = child.cell->GetSize();
        if (!column || filled + At(size, along) > At(columnSize, along)) {
            column = new CGroupLayoutCell(columnSize, 0, 0, spacing_, layoutType_);
            column->SetInternalHAlign(GetInternalHAlign());
            column->SetInternalVAlign(GetInternalVAlign());
            if (along == AxisY)
                column->SetAutoHeight(false);
            else
                column->SetAutoWidth(false);
            columns.AddChild(column, {}, true);
            filled = 0;
        }
        auto* standIn = new CGroupLayoutCell(size, 0, 0, 0, LayoutVertical);
        standIn->SetAutoSize(false);
        column->AddChild(standIn, child.options, true);
        standIns.push_back({child.cell.Get(), column, standIn});
        filled = child.options.GetAxis(along).position.value_or(filled) + At(size, along) + spacing_;
    }
    columns.LayoutAt({});

    for (const CStandIn& standIn : standIns) {
        const C2DPoint inColumn = standIn.cell->GetPosition();
        const C2DPoint ofColumn = standIn.column->GetPosition();
        standIn.child->SetSize(standIn.cell->GetSize());
        PlaceAt(*standIn.child,
                {base.x + margins_[AxisX] + ofColumn.x + inColumn.x,
                 base.y + margins_[AxisY] + ofColumn.y + inColumn.y},
                base);
    }
}

void CGroupLayoutCell::PlaceStack(const C2DPoint& base) {
    for (CChild& child : children_)
        PlaceAt(*child.cell, {PlaceAcross(AxisX, child, base), PlaceAcross(AxisY, child, base)}, base);
}

} // namespace Ardel::Layout
