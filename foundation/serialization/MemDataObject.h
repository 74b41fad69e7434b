// A data stream held in memory. Its content can be written to any other stream and read back.
#pragma once

#include "foundation/serialization/DataBuffer.h"

#include <map>
#include <memory>
#include <string>

namespace Ardel::Serialization {

class CMemDataObject : public CBlockReader,
                       public virtual IReadWriteDataStream,
                       public virtual ISerializable {
public:
    virtual bool HasKey(const char* key) const;
    virtual bool RemoveKey(const char* key); // returns true even if the key is missing
    virtual void Clear();

    // Returns true even if the object's own SerializeTo fails.
    bool WriteObject(const char* key, const ISerialize& object) override;
    bool WriteData(const char* key, const void* data, int size) override;
    bool WriteString(const char* key, const char* text) override;
    bool WriteDouble(const char* key, double value) override;
    bool WriteFloat(const char* key, float value) override;
    bool WriteInt(const char* key, int32_t value) override;
    bool WriteBool(const char* key, bool value) override;

    bool IsIncremental() const override { return false; }
    bool ReadObject(const char* key, IDeSerialize& object) const override;
    bool CopyTo(IWriteDataStream& writer) const override;

    bool SerializeTo(IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const IReadDataStream& reader) override;

private:
    CDataBuffer& ReplaceEntry(const char* key);
    const CDataBuffer* Find(const char* key) const;
    const CDataBlock* FindBlock(const char* key) const override;

    // Sorted by key, so that a CKeptState is always saved in the same order. With std::less<>, `find` also
    // takes a const char* without creating a string.
    std::map<std::string, std::unique_ptr<CDataBuffer>, std::less<>> entries_;
};

} // namespace Ardel::Serialization
