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
    ForEachChild([enabled](ILayoutCell& child) { child.SetNotificationsEnabled(enabled); });
    return CLayoutCell::SetNotificationsEnabled(enabled);
}

void CBaseGroupLayoutCell::Layout(const C2DPoint& origin, const C2DPoint& position) {
    origin_ = origin;
    SetPosition(position);
    PlaceChildren(origin + GetOffset());
}

// Their events wait for the end.
void CBaseGroupLayoutCell::PlaceChildren(const C2DPoint& corner) {
    std::vector<ILayoutCell*> paused;
    ForEachChild([&paused](ILayoutCell& child) {
        if (child.SetNotificationsEnabled(false)) paused.push_back(&child);
    });
    Arrange(corner);
    for (ILayoutCell* const child : paused)
        child->SetNotificationsEnabled(true);
}

bool CBaseGroupLayoutCell::FollowWidth() {
    bool any = false;
    ForEachChild([&any](ILayoutCell& child) { any |= child.IsDisplayed() && child.FollowWidth(); });
    return any;
}

void CBaseGroupLayoutCell::MeasureAnew() {
    ForEachChild([](ILayoutCell& child) { child.MeasureAnew(); });
    CLayoutCell::MeasureAnew();
}

void CBaseGroupLayoutCell::UpdateSize() {
    if (!dirty_) return;
    ComputeContentSize(true);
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
    if (!destroy) cell.Set(cell.Get(), false);
    ReleaseLent(erased);
    erased.clear();
    UpdateLayout();
}

void CBaseGroupLayoutCell::ReleaseLent(CChildren& children) {
    for (CChild& child : children)
        if (!child.cell.IsOwned()) child.cell->SetParent(nullptr, nullptr);
}

CBaseGroupLayoutCell::CChildren::iterator CBaseGroupLayoutCell::FindChild(CChildren& children,
                                                                          const ILayoutCell* child) {
    return std::find_if(children.begin(), children.end(),
                        [child](const CChild& entry) { return entry.cell.Get() == child; });
}

C2DSize CBaseGroupLayoutCell::Measure(const CChild& child, bool update) {
    if (update) child.cell->UpdateSize();
    C2DSize size = child.cell->GetSize();
    if (update && child.options.GetAxis(AxisX).IsRelative()) size.width = 0;
    if (update && child.options.GetAxis(AxisY).IsRelative()) size.height = 0;
    return size;
}

int CBaseGroupLayoutCell::GetInnerExtent(EAxis axis) const {
    return At(GetSize(), axis) - 2 * margins_[axis];
}

int CBaseGroupLayoutCell::GetBlockShift(EAxis axis) const {
    const int room = At(GetSize(), axis) - At(contentSize_, axis);
    return Align(internalAlignment_[axis], 0, room, 0);
}

int Align(int alignment, int start, int room, int extent, int margin) {
    switch (alignment) {
    case 0:
        return start + margin;
    case 1:
        return start + (room - extent) / 2;
    case 2:
        return start + room - margin - extent;
    default:
        return 0;
    }
}

namespace {

int ToPixels(float value) {
    constexpr float farthest = 1 << 20;
    return Core::ToInt32(std::clamp(value, -farthest, farthest));
}

} // namespace

int ToNearest(float value) { return ToPixels(value < 0 ? value - 0.5f : value + 0.5f); }
int TakeFraction(int extent, float fraction) { return ToPixels(static_cast<float>(extent) * fraction); }

} // namespace Ardel::Layout
