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

// The target may be made of plug-ins, which wait for any thread before they answer: nobody is to wait for
// the history then. Whoever changes it meanwhile has likely changed the target, too, which is asked again,
// but not for ever. Hands over the present snapshot and the target's state, under the lock, if they differ.
template <class F>
void CIncrementalHistoryManager::CompareWithTarget(F&& use) {
    constexpr int mostTries = 4;
    for (int tries = 1; target_; ++tries) {
        const CPresent present = GetPresent();
        std::unique_ptr<CIncrementalMemDataObject> state;
        reading_([&] {
            state = std::make_unique<CIncrementalMemDataObject>(present.state.get());
            target_->SerializeTo(*state);
        });
        const Core::CAutoLock hold(lock_);
        if (present.changes != changes_ && tries < mostTries) continue;
        if (!state->IsSameAsBase()) use(present.state.get(), std::move(state));
        return;
    }
}

void CIncrementalHistoryManager::StoreState() {
    isStepExpected_ = false;
    CompareWithTarget([this](auto*, auto state) { Add(std::move(state)); });
}

CIncrementalHistoryManager::CPresent CIncrementalHistoryManager::GetPresent() const {
    const Core::CAutoLock hold(lock_);
    if (snapshots_.empty()) return {nullptr, changes_};
    return {std::make_unique<CIncrementalMemDataObject>(**cursor_), changes_};
}

size_t CIncrementalHistoryManager::CountBytes() const {
    size_t bytes = 0;
    for (const auto& snapshot : snapshots_)
        bytes += snapshot->GetOwnBytes();
    return bytes;
}

void CIncrementalHistoryManager::ForgetOldest() {
    snapshots_.pop_front();
    snapshots_.front()->SetBase(nullptr);
}

void CIncrementalHistoryManager::Add(std::unique_ptr<CIncrementalMemDataObject> state) {
    const bool couldRedo = CanRedo();
    const bool couldUndo = CanUndo();
    ++changes_;
    state->SetBase(snapshots_.empty() ? nullptr : cursor_->get());
    if (!snapshots_.empty()) snapshots_.erase(std::next(cursor_), snapshots_.end());
    cursor_ = snapshots_.insert(snapshots_.end(), std::move(state));
    if (maximum_ != -1 && static_cast<int>(snapshots_.size()) > maximum_ && snapshots_.size() > 1)
        ForgetOldest();
    while (snapshots_.size() > 2 && CountBytes() > maxBytes_)
        ForgetOldest();
    stateStored_.Notify();
    if (!couldUndo && CanUndo()) undoChanged_.Notify();
    if (couldRedo) redoChanged_.Notify();
}

void CIncrementalHistoryManager::UpdateCurrentState() {
    isStepExpected_ = false;
    CompareWithTarget([this](auto* before, auto now) {
        if (!before) return Add(std::move(now));
        ++changes_;
        for (const auto& snapshot : snapshots_)
            snapshot->Follow(*before, *now);
    });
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
        ++changes_;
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
    ++changes_;
    snapshots_.clear();
    cursor_ = snapshots_.end();
    if (couldRedo) redoChanged_.Notify();
    if (couldUndo) undoChanged_.Notify();
}

} // namespace Ardel::Serialization
