// Undo and redo. Each step is a snapshot of the complete state of an object, the target.
#pragma once

#include "foundation/core/Event.h"
#include "foundation/serialization/IncrementalMemDataObject.h"

#include <functional>
#include <list>
#include <memory>

namespace Ardel::Serialization {

class IHistoryManager {
public:
    virtual bool IsEmpty() const = 0; // there are no snapshots yet
    virtual bool CanRedo() const = 0;
    virtual bool CanUndo() const = 0;
    virtual void Redo() = 0;
    virtual void Undo() = 0;
    virtual void StoreState() = 0;
    // Adds changes that aren't steps, for example those by the host's automation, to the existing snapshots,
    // so that undo doesn't revert them. To be called before a step begins, and when an editor opens.
    virtual void UpdateCurrentState() = 0;
    virtual void ExpectStep() = 0; // to be called if the target has changed, but StoreState follows later
    virtual bool IsStepExpected() const = 0;
    virtual void Clear() = 0;
    virtual Core::IEventProvider& GetRedoChangedEvent() = 0;
    virtual Core::IEventProvider& GetUndoChangedEvent() = 0;
    virtual ~IHistoryManager() = default;
};

// In incremental mode, undo and redo restore only the values that the step has changed. Thread-safe, because
// a host may load a state, which is also a step, while the editor opens on another thread.
class CIncrementalHistoryManager : public virtual IHistoryManager {
public:
    explicit CIncrementalHistoryManager(ISerializable* target) : target_(target) {}
    ~CIncrementalHistoryManager() override;

    void SetMaxStates(int count) { maxSnapshots_ = count; }
    // Limits the total size of the stored values. One undo step remains even if it is larger.
    void SetMaxBytes(size_t count) { maxBytes_ = count; }
    void SetIncremental(bool incremental) { incremental_ = incremental; }
    // Needed if other threads may change the target: old and new values could be mixed. `reader` should wait
    // until they have finished, then call `readState`, and repeat this if another change began meanwhile.
    using CTargetReader = std::function<void(const std::function<void()>& readState)>;
    void SetTargetReader(CTargetReader reader) { readTarget_ = std::move(reader); }

    bool IsEmpty() const override;
    bool CanRedo() const override;
    bool CanUndo() const override;
    void Redo() override { MakeStep(EStep::Redo); }
    void Undo() override { MakeStep(EStep::Undo); }
    void StoreState() override;
    void UpdateCurrentState() override;
    void ExpectStep() override { isStepExpected_ = true; }
    bool IsStepExpected() const override { return isStepExpected_; }
    void Clear() override;
    Core::IEventProvider& GetRedoChangedEvent() override { return redoChanged_; }
    Core::IEventProvider& GetUndoChangedEvent() override { return undoChanged_; }
    virtual Core::IEventProvider& GetStateStoredEvent() { return stateStored_; }

private:
    using Snapshots = std::list<std::unique_ptr<CIncrementalMemDataObject>>;
    struct CCurrentSnapshot {
        std::unique_ptr<const CIncrementalMemDataObject> state; // a copy; null if there are no snapshots
        unsigned changeCount;
    };
    enum class EStep : bool { Redo, Undo };
    static constexpr int NoLimit = -1;

    CCurrentSnapshot CopyCurrentSnapshot() const;
    template <class F>
    void IfTargetHasChanged(F&& function);
    size_t CountBytes() const;
    void DeleteOldestSnapshot();
    void DeleteSnapshotsBeyondLimits();
    void AddSnapshot(std::unique_ptr<CIncrementalMemDataObject> state); // lock_ must be held
    void MakeStep(EStep step);

    Snapshots snapshots_;
    Snapshots::iterator cursor_ = snapshots_.end(); // the current snapshot
    unsigned changeCount_ = 0;                      // increased whenever snapshots_ or cursor_ change
    ISerializable* target_;
    CTargetReader readTarget_ = [](const auto& read) { read(); };
    mutable System::CCriticalSection lock_;
    System::CMTEventProvider undoChanged_;
    System::CMTEventProvider redoChanged_;
    System::CMTEventProvider stateStored_;
    int maxSnapshots_ = NoLimit;
    size_t maxBytes_ = SIZE_MAX;
    bool incremental_ = false;
    std::atomic<bool> isStepExpected_ = false;
};

} // namespace Ardel::Serialization
