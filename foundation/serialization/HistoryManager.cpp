#include "foundation/serialization/HistoryManager.h"

#include <iterator>

namespace Ardel::Serialization {

CIncrementalHistoryManager::~CIncrementalHistoryManager() { CIncrementalHistoryManager::Clear(); }

bool CIncrementalHistoryManager::CanRedo() const {
    const Core::CAutoLock hold(lock_);
    return !snapshots_.empty() && *cursor_ != snapshots_.back();
}

bool CIncrementalHistoryManager::CanUndo() const {
    const Core::CAutoLock hold(lock_);
    return !snapshots_.empty() && *cursor_ != snapshots_.front();
}

void CIncrementalHistoryManager::StoreState() {
    const Core::CAutoLock hold(lock_);
    if (!target_) return;
    const bool couldRedo = CanRedo();
    const bool couldUndo = CanUndo();
    auto state = std::make_unique<CIncrementalMemDataObject>(snapshots_.empty() ? nullptr : cursor_->get());
    target_->SerializeTo(*state);
    if (state->IsSameAsBase()) return;

    if (!snapshots_.empty()) snapshots_.erase(std::next(cursor_), snapshots_.end());
    cursor_ = snapshots_.insert(snapshots_.end(), std::move(state));
    if (maximum_ != -1 && static_cast<int>(snapshots_.size()) > maximum_ && snapshots_.size() > 1) {
        snapshots_.pop_front();
        snapshots_.front()->SetBase(nullptr);
    }
    stateStored_.Notify();
    if (!couldUndo && CanUndo()) undoChanged_.Notify();
    if (couldRedo) redoChanged_.Notify();
}

void CIncrementalHistoryManager::UpdateCurrentState() {
    const Core::CAutoLock hold(lock_);
    if (!target_) return;
    if (snapshots_.empty()) return StoreState();
    const CIncrementalMemDataObject before = **cursor_;
    CIncrementalMemDataObject now(&before);
    target_->SerializeTo(now);
    if (now.IsSameAsBase()) return;
    for (const auto& snapshot : snapshots_)
        snapshot->Follow(before, now);
}

void CIncrementalHistoryManager::Restore(const CIncrementalMemDataObject& from,
                                         const CIncrementalMemDataObject& to) {
    CIncrementalMemDataObject difference;
    if (incremental_ && CIncrementalMemDataObject::ComputeDifference(from, to, difference))
        target_->DeSerializeFrom(difference);
    else
        target_->DeSerializeFrom(to);
}

void CIncrementalHistoryManager::Undo() {
    const Core::CAutoLock hold(lock_);
    if (!target_ || !CanUndo()) return;
    const bool couldRedo = CanRedo();
    const CIncrementalMemDataObject& left = **cursor_--;
    Restore(left, **cursor_);
    if (!CanUndo()) undoChanged_.Notify();
    if (!couldRedo) redoChanged_.Notify();
}

void CIncrementalHistoryManager::Redo() {
    const Core::CAutoLock hold(lock_);
    if (!target_ || !CanRedo()) return;
    const bool couldUndo = CanUndo();
    const CIncrementalMemDataObject& left = **cursor_++;
    Restore(left, **cursor_);
    if (!CanRedo()) redoChanged_.Notify();
    if (!couldUndo) undoChanged_.Notify();
}

void CIncrementalHistoryManager::Clear() {
    const Core::CAutoLock hold(lock_);
    const bool couldRedo = CanRedo();
    const bool couldUndo = CanUndo();
    snapshots_.clear();
    cursor_ = snapshots_.end();
    if (couldRedo) redoChanged_.Notify();
    if (couldUndo) undoChanged_.Notify();
}

} // namespace Ardel::Serialization
