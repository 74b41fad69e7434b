// The snapshot of the undo history: it shares every unchanged value with the snapshot
// before it, and the difference of two snapshots is again a stream.
#pragma once

#include "foundation/core/Text.h"
#include "foundation/serialization/DataBuffer.h"

#include <boost/unordered_map.hpp>

#include <memory>

namespace Ardel::Serialization {

class CIncrementalMemDataObject;

// One value of a snapshot; never changed once it is shared.
class CIncrementalDataBuffer {
public:
    CDataBlock block;
    std::shared_ptr<CIncrementalMemDataObject> object; // for a nested object

    bool Equals(const CIncrementalDataBuffer& other) const; // nested objects by their content
};

class CIncrementalMemDataObject : public CBlockReader, public virtual IReadWriteDataStream {
public:
    using Entry = std::shared_ptr<const CIncrementalDataBuffer>;

    explicit CIncrementalMemDataObject(const CIncrementalMemDataObject* base = nullptr,
                                       bool incremental = false)
        : base_(base), sameAsBase_(base != nullptr), incremental_(incremental) {}

    const CIncrementalMemDataObject* GetBase() const { return base_; }
    void SetBase(const CIncrementalMemDataObject* base) { base_ = base, sameAsBase_ = false; }
    bool IsSameAsBase() const { return sameAsBase_ && entries_.size() == base_->entries_.size(); }
    size_t GetOwnBytes() const { return ownBytes_; } // of the values that it did not share when written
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
    bool KeepObject(const char* key) override;

    bool IsIncremental() const override { return incremental_; }
    bool ReadObject(const char* key, IDeSerialize& object) const override;
    bool CopyTo(IWriteDataStream& writer) const override;

    // Takes over what has changed from one state to another, wherever this one still shares the first
    // one's value.
    void Follow(const CIncrementalMemDataObject& from, const CIncrementalMemDataObject& to);

    // Fills out with what to has that from has not or has otherwise. False, and nothing
    // done, unless one of the two was made over the other.
    static bool ComputeDifference(const CIncrementalMemDataObject& from, const CIncrementalMemDataObject& to,
                                  CIncrementalMemDataObject& out);

private:
    // Whether a difference of the two makes sense.
    bool IsComparable(const CIncrementalMemDataObject& other) const { return subject_ == other.subject_; }
    static Entry Merge(const Entry& own, const Entry& from, const Entry& to);
    bool HasSameKeys(const CIncrementalMemDataObject& other) const;
    static void Subtract(const CIncrementalMemDataObject& from, const CIncrementalMemDataObject& to,
                         CIncrementalMemDataObject& out);
    Entry Find(const char* key) const;
    const CDataBlock* FindBlock(const char* key) const override;
    template <class... A>
    bool Write(const char* key, bool (CDataBlock::*equals)(A...) const, bool (CDataBlock::*set)(A...),
               A... value);

    const CIncrementalMemDataObject* base_; // not owned
    boost::unordered_map<Core::CCharString, Entry, Core::CCharHash, Core::CCharEquals> entries_;
    Core::CCharString subject_;
    size_t ownBytes_ = 0;
    bool sameAsBase_;
    bool incremental_;
};

} // namespace Ardel::Serialization
