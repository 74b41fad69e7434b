#include "foundation/serialization/HistoryManager.h"

#include <iterator>

namespace Ardel::Serialization {

CIncrementalHistoryManager::~CIncrementalHistoryManager() { CIncrementalHistoryManager::Clear(); }

bool CIncrementalHistoryManager::IsEmpty() const {
    const Core::CAutoLock hold(lock_);
    return snapshots_.empty();
}

bool CIncrementalHistoryManager::CanRedo() const {
    const Core::CAutoLock hold(lock_);
    return !snapshots_.empty() && *cursor_ != snapshots_.back();
}

bool CIncrementalHistoryManager::CanUndo() const {
    const Core::CAutoLock hold(lock_);
    return !snapshots_.empty() && *cursor_ != snapshots_.front();
}

// If the target's state differs from the current snapshot, calls `function` with both while holding the lock.
template <class F>
void CIncrementalHistoryManager::IfTargetHasChanged(F&& function) {
    if (!target_) return;
    constexpr int maxAttempts = 4;
    for (int attempt = 1;; ++attempt) {
        const CCurrentSnapshot current = CopyCurrentSnapshot();
        std::unique_ptr<CIncrementalMemDataObject> state;
        // Reads without the lock: a hosted plug-in may have to wait for a thread that uses the history.
        readTarget_([&] {
            state = std::make_unique<CIncrementalMemDataObject>(current.state.get());
            target_->SerializeTo(*state);
        });
        const Core::CAutoLock hold(lock_);
        // If another thread has changed the history, it has probably changed the target as well. The last
        // attempt is used even then, because the target's change could otherwise be missed.
        const bool isOutdated = current.changeCount != changeCount_;
        const bool isLastAttempt = attempt == maxAttempts;
        if (isOutdated && !isLastAttempt) continue;
        if (!state->IsSameAsBase()) function(current.state.get(), std::move(state));
        return;
    }
}

void CIncrementalHistoryManager::StoreState() {
    isStepExpected_ = false;
    IfTargetHasChanged([this](auto* /*current*/, auto state) { AddSnapshot(std::move(state)); });
}

CIncrementalHistoryManager::CCurrentSnapshot CIncrementalHistoryManager::CopyCurrentSnapshot() const {
    const Core::CAutoLock hold(lock_);
    if (snapshots_.empty()) return {nullptr, changeCount_};
    return {std::make_unique<CIncrementalMemDataObject>(**cursor_), changeCount_};
}

size_t CIncrementalHistoryManager::CountBytes() const {
    size_t bytes = 0;
    for (const auto& snapshot : snapshots_)
        bytes += snapshot->GetUnsharedBytes();
    return bytes;
}

void CIncrementalHistoryManager::DeleteOldestSnapshot() {
    snapshots_.pop_front();
    snapshots_.front()->SetBase(nullptr);
}

void CIncrementalHistoryManager::DeleteSnapshotsBeyondLimits() {
    const bool hasTooMany = maxSnapshots_ != NoLimit && static_cast<int>(snapshots_.size()) > maxSnapshots_;
    // Snapshots are added one by one. So if the limit was set before the first snapshot was added, at most
    // one has to be deleted here. The new snapshot is kept, even if the limit is 0.
    if (hasTooMany && snapshots_.size() > 1) DeleteOldestSnapshot();
    while (snapshots_.size() > 2 && CountBytes() > maxBytes_) // with two snapshots, one undo step remains
        DeleteOldestSnapshot();
}

void CIncrementalHistoryManager::AddSnapshot(std::unique_ptr<CIncrementalMemDataObject> state) {
    const bool couldRedo = CanRedo();
    const bool couldUndo = CanUndo();
    ++changeCount_;
    if (snapshots_.empty()) {
        state->SetBase(nullptr);
    } else {
        state->SetBase(cursor_->get());
        snapshots_.erase(std::next(cursor_), snapshots_.end()); // the undone steps
    }
    cursor_ = snapshots_.insert(snapshots_.end(), std::move(state));
    DeleteSnapshotsBeyondLimits();
    stateStored_.Notify();
    if (!couldUndo && CanUndo()) undoChanged_.Notify();
    if (couldRedo) redoChanged_.Notify(); // the steps to redo have just been deleted
}

void CIncrementalHistoryManager::UpdateCurrentState() {
    isStepExpected_ = false;
    IfTargetHasChanged([this](auto* current, auto state) {
        if (!current) return AddSnapshot(std::move(state));
        ++changeCount_;
        for (const auto& snapshot : snapshots_)
            snapshot->ApplyChanges(*current, *state);
    });
}

void CIncrementalHistoryManager::MakeStep(EStep step) {
    CIncrementalMemDataObject state;
    bool couldUndo, couldRedo;
    {
        const Core::CAutoLock hold(lock_);
        couldUndo = CanUndo();
        couldRedo = CanRedo();
        const bool isUndo = step == EStep::Undo;
        const bool isPossible = isUndo ? couldUndo : couldRedo;
        if (!target_ || !isPossible) return;
        ++changeCount_;
        const CIncrementalMemDataObject& previous = **cursor_;
        std::advance(cursor_, isUndo ? -1 : 1);
        const CIncrementalMemDataObject& wanted = **cursor_;
        // In incremental mode, the target reads only the values that the step changes.
        const bool isDifference =
            incremental_ && CIncrementalMemDataObject::ComputeDifference(previous, wanted, state);
        if (!isDifference) state = wanted;
        state.SetBase(nullptr); // the base may be deleted when the lock isn't held
    }
    // The target may notify the host, which may call this history, even on another thread. So the lock isn't
    // held here, and `state` is a copy.
    target_->DeSerializeFrom(state);
    // Locked before Notify, which has a lock of its own: the same order everywhere prevents deadlocks.
    const Core::CAutoLock hold(lock_);
    if (CanUndo() != couldUndo) undoChanged_.Notify();
    if (CanRedo() != couldRedo) redoChanged_.Notify();
}

void CIncrementalHistoryManager::Clear() {
    const Core::CAutoLock hold(lock_);
    const bool couldRedo = CanRedo();
    const bool couldUndo = CanUndo();
    ++changeCount_;
    snapshots_.clear();
    cursor_ = snapshots_.end();
    if (couldRedo) redoChanged_.Notify();
    if (couldUndo) undoChanged_.Notify();
}

} // namespace Ardel::Serialization
