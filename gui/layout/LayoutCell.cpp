#include "gui/layout/LayoutCell.h"

#include <utility>

namespace Ardel::Layout {

using Core::C2DPoint;
using Core::C2DSize;
using Core::C2DVector;

void CLayoutCell::SetSize(const C2DSize& size) {
    if (size == size_ || (fixed_[AxisX] && fixed_[AxisY])) return;
    if (!fixed_[AxisX]) size_.width = size.width;
    if (!fixed_[AxisY]) size_.height = size.height;
    dirty_ = true;
    sizeChanged_.Notify();
}

void CLayoutCell::SetPosition(const C2DPoint& position) {
    if (position == position_) return;
    position_ = position;
    positionChanged_.Notify();
}

void CLayoutCell::LayoutAt(const C2DPoint& origin) {
    UpdateSize();
    Layout(origin, {});
}

void CLayoutCell::SetParent(IGroupLayoutCell* parent, ILayoutOptions* options) {
    parent_ = parent;
    options_ = options;
}

void CLayoutCell::Detach() {
    if (!parent_) return;
    options_ = nullptr;
    parent_->RemoveChild(this, false);
    parent_ = nullptr;
}

void CLayoutCell::SetDisplayed(bool displayed) {
    if (displayed == displayed_) return;
    displayed_ = displayed;
    displayChanged_ = true;
    UpdateLayout();
}

bool CLayoutCell::IsDisplayedInTree() const {
    return displayed_ && (!parent_ || parent_->IsDisplayedInTree());
}

void CLayoutCell::SetAutoLayout(bool automatic) {
    autoLayout_ = automatic;
    if (automatic && dirty_) UpdateLayout();
}

// UpdateSize replaces extents relative to the parent by measured ones. They are restored: otherwise, the cell
// would seem to have changed each time, and the parent would be laid out again, too. With flex, the size also
// depends on the siblings, so only the parent can compute it.
void CLayoutCell::RestoreRelativeExtents(const C2DSize& before) {
    if (!options_ || HasFlex()) return;
    C2DSize size = size_;
    if (options_->GetRelativeWidth() >= 0) size.width = before.width;
    if (options_->GetRelativeHeight() >= 0) size.height = before.height;
    SetSize(size);
}

void CLayoutCell::UpdateLayout() {
    dirty_ = true;
    if (!autoLayout_) return;
    const Core::CLifeToken life = life_.GetToken();
    const bool wereNotificationsEnabled = SetNotificationsEnabled(false); // until the layout is complete
    const C2DSize before = size_;
    UpdateSize();
    // UpdateSize may have replaced a width or height that is relative to the parent by a measured one.
    RestoreRelativeExtents(before);
    const bool affectsSiblings = displayChanged_ || size_ != before;
    if (parent_ && affectsSiblings)
        parent_->UpdateLayout(); // the parent's layout includes this cell
    else
        LayoutInPlace();
    if (!life.IsAlive()) return; // the parent has sent events, whose listeners may remove cells
    displayChanged_ = false;
    if (wereNotificationsEnabled) SetNotificationsEnabled(true);
}

void CLayoutCell::LayoutInPlace() {
    Layout(origin_, position_);
    // The layout is repeated only once. If cells wrap into columns, the new heights may change the widths
    // again, which changes the heights, and so on.
    const bool mustRepeat = !isAdaptingToWidth_ && AdaptToWidth();
    if (!mustRepeat) return;
    isAdaptingToWidth_ = true;
    MarkTreeDirty(); // AdaptToWidth has changed the heights of texts anywhere in the tree
    UpdateLayout();  // may call this function again for this cell, which then doesn't repeat the layout
    isAdaptingToWidth_ = false;
}

bool CLayoutCell::SetNotificationsEnabled(bool enabled) {
    const bool wereEnabled = sizeChanged_.AreNotificationsEnabled();
    if (enabled) {
        std::vector<CHeldEvent> held;
        EnableWithoutSending(held); // a group also does this for its children
        Send(held);
    } else if (wereEnabled) { // if they are already off, the stored values are kept
        sizeChanged_.SetNotificationsEnabled(false);
        positionChanged_.SetNotificationsEnabled(false);
        sizeBefore_ = size_;
        positionBefore_ = position_;
    }
    return wereEnabled;
}

void CLayoutCell::EnableWithoutSending(std::vector<CHeldEvent>& held) {
    if (sizeChanged_.AreNotificationsEnabled()) return;
    sizeChanged_.SetNotificationsEnabled(true);
    positionChanged_.SetNotificationsEnabled(true);
    if (size_ != sizeBefore_) held.push_back({&sizeChanged_, life_.GetToken()});
    if (position_ != positionBefore_) held.push_back({&positionChanged_, life_.GetToken()});
}

// The listeners may start another layout or remove cells, so EnableWithoutSending must have been called for
// all cells before.
void CLayoutCell::Send(const std::vector<CHeldEvent>& held) {
    for (const auto& [event, cell] : held)
        if (cell.IsAlive()) event->Notify();
}

void CLayoutCell::SetFixedSize(const C2DSize& size) { StoreFixedSize(size, {true, true}); }

void CLayoutCell::SetFixedHeight(const C2DSize& size) {
    if (size.height == NoFixedExtent) return ClearFixedExtent(AxisY);
    StoreFixedSize({size_.width, size.height}, {fixed_[AxisX], true});
}

void CLayoutCell::SetFixedWidth(const C2DSize& size) {
    if (size.width == NoFixedExtent) return ClearFixedExtent(AxisX);
    StoreFixedSize({size.width, size_.height}, {true, fixed_[AxisY]});
}

// The layout also has to be updated if the cell keeps its size but the size is now fixed: flex no longer
// applies then, and the cell of a light widget hides native widgets that are outside the fixed size.
void CLayoutCell::StoreFixedSize(const C2DSize& size, const std::array<bool, 2>& fixed) {
    const bool isResized = size != size_;
    if (!isResized && fixed == fixed_) return;
    size_ = size;
    fixed_ = fixed;
    dirty_ = true;
    if (isResized) sizeChanged_.Notify();
    if (!autoLayout_) return;
    if (parent_)
        parent_->UpdateLayout();
    else
        LayoutInPlace();
}

// The extent may now depend on the parent, so the layout is updated from there.
void CLayoutCell::ClearFixedExtent(EAxis axis) {
    if (!std::exchange(fixed_[axis], false)) return;
    dirty_ = true;
    if (parent_)
        parent_->UpdateLayout();
    else
        UpdateLayout();
}

void CLayoutCell::SetOffset(const C2DVector& offset) {
    if (offset == offset_) return;
    offset_ = offset;
    Layout(origin_, position_);
}

} // namespace Ardel::Layout
