// Undo and redo over snapshots of one object's whole state.
#pragma once

#include "foundation/core/Event.h"
#include "foundation/serialization/IncrementalMemDataObject.h"

#include <functional>
#include <list>
#include <memory>

namespace Ardel::Serialization {

class IHistoryManager {
public:
    virtual bool CanRedo() const = 0;
    virtual bool CanUndo() const = 0;
    virtual void Redo() = 0;
    virtual void Undo() = 0;
    virtual void StoreState() = 0;
    // Before an edit, and whenever somebody begins to watch: takes up what has changed without a step,
    // by the host's automation for one, so that no step brings it back.
    virtual void UpdateCurrentState() = 0;
    virtual bool IsStepExpected() const = 0; // somebody has changed the target and will store it soon
    virtual void Clear() = 0;
    virtual Core::IEventProvider& GetRedoChangedEvent() = 0;
    virtual Core::IEventProvider& GetUndoChangedEvent() = 0;
    virtual ~IHistoryManager() = default;
};

// In incremental mode a step hands the target only the values that differ, so that what
// changed meanwhile without a step of its own stays. For any thread: hosts load states, each of them
// a step, while the editor opens on its own thread.
class CIncrementalHistoryManager : public virtual IHistoryManager {
public:
    explicit CIncrementalHistoryManager(ISerializable* target) : target_(target) {}
    ~CIncrementalHistoryManager() override;

    void SetMaxStates(int count) { maximum_ = count; } // -1: no limit
    // Of all values together. A single step back is always kept.
    void SetMaxBytes(size_t count) { maxBytes_ = count; }
    void SetIncremental(bool incremental) { incremental_ = incremental; }
    void ExpectStep() { isStepExpected_ = true; }
    // For a target that others change in several steps: it is read within this call, again and again if
    // need be.
    using CReading = std::function<void(const std::function<void()>& read)>;
    void SetReading(CReading reading) { reading_ = std::move(reading); }

    bool CanRedo() const override;
    bool CanUndo() const override;
    void Redo() override { Move(false); }
    void Undo() override { Move(true); }
    void StoreState() override;
    void UpdateCurrentState() override;
    bool IsStepExpected() const override { return isStepExpected_; }
    void Clear() override;
    Core::IEventProvider& GetRedoChangedEvent() override { return redoChanged_; }
    Core::IEventProvider& GetUndoChangedEvent() override { return undoChanged_; }
    virtual Core::IEventProvider& GetStateStoredEvent() { return stateStored_; }

private:
    using Snapshots = std::list<std::unique_ptr<CIncrementalMemDataObject>>;
    struct CPresent {
        std::unique_ptr<const CIncrementalMemDataObject> state; // a copy; null when nothing is stored
        unsigned changes;
    };

    CPresent GetPresent() const;
    template <class F>
    void CompareWithTarget(F&& use);
    size_t CountBytes() const;
    void ForgetOldest();
    void Add(std::unique_ptr<CIncrementalMemDataObject> state); // under the lock
    void Move(bool back);

    Snapshots snapshots_;
    Snapshots::iterator cursor_ = snapshots_.end();
    unsigned changes_ = 0; // of the two
    ISerializable* target_;
    CReading reading_ = [](const auto& read) { read(); };
    mutable System::CCriticalSection lock_;
    System::CMTEventProvider undoChanged_;
    System::CMTEventProvider redoChanged_;
    System::CMTEventProvider stateStored_;
    int maximum_ = -1;
    size_t maxBytes_ = SIZE_MAX;
    bool incremental_ = false;
    std::atomic<bool> isStepExpected_ = false;
};

} // namespace Ardel::Serialization
