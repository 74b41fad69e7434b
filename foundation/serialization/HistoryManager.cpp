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

// The target may tell a host of it, which may do anything before it returns, also store a state: neither
// the lock nor the snapshots are in use by then.
void CIncrementalHistoryManager::Move(bool back) {
    CIncrementalMemDataObject state;
    bool couldUndo, couldRedo;
    {
        const Core::CAutoLock hold(lock_);
        couldUndo = CanUndo();
        couldRedo = CanRedo();
        if (!target_ || !(back ? couldUndo : couldRedo)) return;
        const CIncrementalMemDataObject& left = back ? **cursor_-- : **cursor_++;
        if (!incremental_ || !CIncrementalMemDataObject::ComputeDifference(left, **cursor_, state))
            state = **cursor_;
        state.SetBase(nullptr);
    }
    target_->DeSerializeFrom(state);
    const Core::CAutoLock hold(lock_); // before that of the events, as everywhere
    if (CanUndo() != couldUndo) undoChanged_.Notify();
    if (CanRedo() != couldRedo) redoChanged_.Notify();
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
