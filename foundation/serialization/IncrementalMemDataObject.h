// A data stream for the snapshots of the undo history. A snapshot shares every unchanged value with the
// previous one, its *base*. The difference between two snapshots is such a stream, too.
#pragma once

#include "foundation/containers/StringMap.h"
#include "foundation/serialization/DataBuffer.h"

#include <memory>
#include <unordered_map>

namespace Ardel::Serialization {

class CIncrementalMemDataObject;

// A value or nested object of a snapshot. Once written, it isn't changed: several snapshots may share it.
class CIncrementalDataBuffer {
public:
    CDataBlock block;
    std::shared_ptr<CIncrementalMemDataObject> object; // null for a plain value

    bool Equals(const CIncrementalDataBuffer& other) const; // compares the content of nested objects, too
};

class CIncrementalMemDataObject : public CBlockReader, public virtual IReadWriteDataStream {
public:
    using Entry = std::shared_ptr<const CIncrementalDataBuffer>;

    explicit CIncrementalMemDataObject(const CIncrementalMemDataObject* base = nullptr,
                                       bool incremental = false)
        : base_(base), sameAsBase_(base != nullptr), incremental_(incremental) {}

    const CIncrementalMemDataObject* GetBase() const { return base_; }
    void SetBase(const CIncrementalMemDataObject* base) {
        base_ = base;
        baseElements_ = nullptr;
        sameAsBase_ = false;
    }
    bool IsSameAsBase() const { return sameAsBase_ && entries_.size() == base_->entries_.size(); }
    // The size of the values that weren't shared with the base when they were written.
    size_t GetUnsharedBytes() const { return unsharedBytes_; }
    void ResetSameAsBase() { sameAsBase_ = base_ != nullptr; }

    bool HasSameEntries(const CIncrementalMemDataObject& other) const;

    virtual bool HasKey(const char* key) const;
    virtual void Clear();
    virtual bool RemoveKey(const char* key);

    bool WriteObject(const char* key, const ISerialize& object) override;
    bool WriteData(const char* key, const void* data, int size) override;
    bool WriteString(const char* key, const char* text) override;
    bool WriteDouble(const char* key, double value) override;
    bool WriteFloat(const char* key, float value) override;
    bool WriteInt(const char* key, int32_t value) override;
    bool WriteBool(const char* key, bool value) override;
    void SetSubject(const char* subject) override;
    bool WriteName(const char* key, const char* name) override;
    bool KeepPreviousObject(const char* key) override;

    bool IsIncremental() const override { return incremental_; }
    bool ReadObject(const char* key, IDeSerialize& object) const override;
    bool CopyTo(IWriteDataStream& writer) const override;

    // Applies the changes between two other states to this one. Values that this state doesn't share with
    // `from` stay as they are.
    void ApplyChanges(const CIncrementalMemDataObject& from, const CIncrementalMemDataObject& to);

    // Fills `out` with the values of `to` that are new or different from those of `from`. Does nothing and
    // returns false unless one of the two is the other's base.
    static bool ComputeDifference(const CIncrementalMemDataObject& from, const CIncrementalMemDataObject& to,
                                  CIncrementalMemDataObject& out);

private:
    using CElements = std::unordered_map<const char*, Entry, Core::CCharHash, Core::CCharEquals>;

    bool HasSameSubject(const CIncrementalMemDataObject& other) const { return subject_ == other.subject_; }
    static bool AreVersionsOfSameObject(const Entry& a, const Entry& b);
    static bool IsNamedElement(const Entry& entry);
    bool HasNamedElements() const;
    CElements GetNamedElements() const; // by name
    Entry FindMovedElement(const Entry& element);
    static Entry MergeEntry(const Entry& own, const Entry& from, const Entry& to);
    void ApplyChangesToElements(const CIncrementalMemDataObject& from, const CIncrementalMemDataObject& to);
    bool HasSameKeysAndNames(const CIncrementalMemDataObject& other) const;
    static void CollectDifference(const CIncrementalMemDataObject& from, const CIncrementalMemDataObject& to,
                                  CIncrementalMemDataObject& out);
    Entry Find(const char* key) const;
    Entry FindInBase(const char* key) const; // null if there is no base
    const CDataBlock* FindBlock(const char* key) const override;
    template <class... A>
    bool Write(const char* key, bool (CDataBlock::*equals)(A...) const, bool (CDataBlock::*set)(A...),
               A... value);

    const CIncrementalMemDataObject* base_; // not owned; may be null
    Containers::TStringMap<Entry> entries_;
    std::shared_ptr<const CElements> baseElements_; // null until FindMovedElement needs them
    Core::CCharString subject_;
    Core::CCharString nameKey_; // the key that was passed to WriteName; otherwise empty
    size_t unsharedBytes_ = 0;
    bool sameAsBase_;
    bool incremental_;
};

} // namespace Ardel::Serialization
