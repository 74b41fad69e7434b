#include "gui/layout/BaseGroupLayoutCell.h"

#include "foundation/core/Text.h"

#include <vector>

namespace Ardel::Layout {

using Core::C2DPoint;
using Core::C2DSize;

void CBaseGroupLayoutCell::SetAutoLayout(bool automatic) {
    ForEachChild([automatic](ILayoutCell& child) { child.SetAutoLayout(automatic); });
    CLayoutCell::SetAutoLayout(automatic);
}

bool CBaseGroupLayoutCell::SetNotificationsEnabled(bool enabled) {
    if (!enabled) ForEachChild([](ILayoutCell& child) { child.SetNotificationsEnabled(false); });
    return CLayoutCell::SetNotificationsEnabled(enabled);
}

void CBaseGroupLayoutCell::EnableWithoutSending(std::vector<CHeldEvent>& held) {
    ForEachChild([&held](ILayoutCell& child) { child.EnableWithoutSending(held); });
    CLayoutCell::EnableWithoutSending(held);
}

void CBaseGroupLayoutCell::Layout(const C2DPoint& origin, const C2DPoint& position) {
    origin_ = origin;
    SetPosition(position);
    PlaceChildren(origin + GetOffset());
}

// The children's size and position events are held back until all of them have their places.
void CBaseGroupLayoutCell::PlaceChildren(const C2DPoint& corner) {
    std::vector<ILayoutCell*> paused;
    ForEachChild([&paused](ILayoutCell& child) {
        if (child.SetNotificationsEnabled(false)) paused.push_back(&child);
    });
    Arrange(corner);
    std::vector<CHeldEvent> held;
    for (ILayoutCell* const child : paused)
        child->EnableWithoutSending(held);
    Send(held);
}

bool CBaseGroupLayoutCell::AdaptToWidth() {
    bool hasChanged = false;
    ForEachChild([&](ILayoutCell& child) { hasChanged |= child.IsDisplayed() && child.AdaptToWidth(); });
    return hasChanged;
}

void CBaseGroupLayoutCell::MarkTreeDirty() {
    ForEachChild([](ILayoutCell& child) { child.MarkTreeDirty(); });
    CLayoutCell::MarkTreeDirty();
}

void CBaseGroupLayoutCell::UpdateSize() {
    if (!dirty_) return;
    ComputeContentSize(UpdateChildren);
    SetSize({auto_[AxisX] ? contentSize_.width : explicitSize_.width,
             auto_[AxisY] ? contentSize_.height : explicitSize_.height});
    dirty_ = false;
}

void CBaseGroupLayoutCell::SetAutoSize(bool automatic) {
    if (auto_[AxisX] == automatic && auto_[AxisY] == automatic) return;
    auto_[AxisX] = auto_[AxisY] = automatic;
    UpdateLayout();
}

void CBaseGroupLayoutCell::SetInternalAlignment(const CInternalAlignment& alignment) {
    const int horizontal = static_cast<int>(alignment.horizontal);
    const int vertical = static_cast<int>(alignment.vertical);
    if (internalAlignment_[AxisX] == horizontal && internalAlignment_[AxisY] == vertical) return;
    internalAlignment_[AxisX] = horizontal;
    internalAlignment_[AxisY] = vertical;
    UpdateLayout();
}

ILayoutOptions* CBaseGroupLayoutCell::InsertChild(CChildren& children, CChildren::iterator position,
                                                  ILayoutCell* child, const CLayoutOptions& options,
                                                  bool owned) {
    CLayoutOptions& stored = children.emplace(position, child, options, owned)->options;
    child->SetParent(this, &stored);
    UpdateLayout();
    stored.GetChangedEvent().AddListener(update_);
    return &stored;
}

void CBaseGroupLayoutCell::EraseChild(CChildren& children, CChildren::iterator position, bool destroy) {
    CChildren erased;
    erased.splice(erased.end(), children, position);
    auto& cell = erased.front().cell;
    if (!destroy) cell.Set(cell.Get(), false); // now unowned, so clear() doesn't destroy it
    UnlinkUnownedChildren(erased);
    erased.clear();
    UpdateLayout();
}

void CBaseGroupLayoutCell::UnlinkUnownedChildren(CChildren& children) {
    for (CChild& child : children)
        if (!child.cell.IsOwned()) child.cell->SetParent(nullptr, nullptr);
}

CBaseGroupLayoutCell::CChildren::iterator CBaseGroupLayoutCell::FindChild(CChildren& children,
                                                                          const ILayoutCell* child) {
    return std::find_if(children.begin(), children.end(),
                        [child](const CChild& entry) { return entry.cell.Get() == child; });
}

C2DSize CBaseGroupLayoutCell::MeasureChild(const CChild& child, bool updateChild) {
    if (updateChild) child.cell->UpdateSize();
    C2DSize size = child.cell->GetSize();
    if (updateChild && child.options.GetAxis(AxisX).IsRelative()) size.width = 0;
    if (updateChild && child.options.GetAxis(AxisY).IsRelative()) size.height = 0;
    return size;
}

int CBaseGroupLayoutCell::GetInnerExtent(EAxis axis) const {
    return At(GetSize(), axis) - 2 * margins_[axis];
}

int CBaseGroupLayoutCell::GetAlignmentShift(EAxis axis) const {
    const int leftover = At(GetSize(), axis) - At(contentSize_, axis);
    return GetAlignedStart(internalAlignment_[axis], 0, leftover, 0);
}

int GetAlignedStart(int alignment, int start, int available, int extent, int margin) {
    switch (alignment) { // vertical alignments have the same numbers
    case Core::Align::HLeft:
        return start + margin;
    case Core::Align::HCenter:
        return start + (available - extent) / 2; // equal margins on both sides cancel out
    case Core::Align::HRight:
        return start + available - margin - extent;
    default: // an unknown alignment
        return 0;
    }
}

namespace {

int ClampToPixels(float value) {
    constexpr float largest = 1 << 20;
    return Core::ToInt32(std::clamp(value, -largest, largest));
}

} // namespace

int RoundToPixel(float value) { return ClampToPixels(value < 0 ? value - 0.5f : value + 0.5f); }
int ScaleExtent(int extent, float fraction) { return ClampToPixels(static_cast<float>(extent) * fraction); }

} // namespace Ardel::Layout
