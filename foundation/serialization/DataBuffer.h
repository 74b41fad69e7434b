// The values of data streams that are held in memory.
#pragma once

#include "foundation/serialization/Serialization.h"

#include <memory>

namespace Ardel::Serialization {

class CMemDataObject;
class CIncrementalMemDataObject;

enum EDataKind : int {
    DataEmpty = -1,
    DataObject = 0,
    DataBool = 1,
    DataInt = 2,
    DataFloat = 3,
    DataDouble = 4,
    DataText = 5, // including the terminating zero; a null text has no bytes
    DataBytes = 6
};

// A typed value. Values are never converted: GetInt and EqualsInt, for example, return false for a float.
class CDataBlock {
public:
    EDataKind GetKind() const { return kind_; }
    const CByteBlock& GetBytes() const { return bytes_; }
    void Set(EDataKind kind, const void* data, int size);
    void Set(EDataKind kind, CByteBlock bytes);

    bool GetData(CByteBlock& data) const;
    bool GetString(Core::CCharString& text) const;
    bool GetDouble(double& value) const;
    bool GetFloat(float& value) const;
    bool GetInt(int32_t& value) const;
    bool GetBool(bool& value) const;

    bool SetData(const void* data, int size);
    bool SetString(const char* text);
    bool SetDouble(double value);
    bool SetFloat(float value);
    bool SetInt(int32_t value);
    bool SetBool(bool value);

    bool EqualsData(const void* data, int size) const;
    bool EqualsString(const char* text) const;
    bool EqualsDouble(double value) const;
    bool EqualsFloat(float value) const;
    bool EqualsInt(int32_t value) const;
    bool EqualsBool(bool value) const;

    bool CopyTo(IWriteDataStream& writer, const char* key) const;

private:
    EDataKind kind_ = DataEmpty;
    CByteBlock bytes_;
};

// Implements the reading functions of streams that store their values in a CDataBlock each.
class CBlockReader : public virtual IReadDataStream {
public:
    bool ReadData(const char* key, CByteBlock& data) const override;
    bool ReadString(const char* key, Core::CCharString& text) const override;
    bool ReadDouble(const char* key, double& value) const override;
    bool ReadFloat(const char* key, float& value) const override;
    bool ReadInt(const char* key, int32_t& value) const override;
    bool ReadBool(const char* key, bool& value) const override;

protected:
    virtual const CDataBlock* FindBlock(const char* key) const = 0; // null if the key is missing
};

// An entry of a CMemDataObject: a plain value or a nested object.
class CDataBuffer : public virtual ISerializable, public virtual ITypeSerializable {
public:
    static constexpr const char* TypeId = "{E39EF26D-BED5-40a7-8E3F-F563B4FC5CCE}";
    static constexpr const char* InterfaceId = TypeId;

    CDataBuffer();
    ~CDataBuffer() override;
    const char* GetTypeId() const override { return TypeId; }
    const CDataBlock& GetBlock() const { return block_; }
    CDataBlock& ChangeToPlainValue(); // deletes a nested object and returns the block for the value
    bool CopyTo(IWriteDataStream& writer, const char* key) const;

    bool GetObject(IDeSerialize& target) const;
    bool SetObject(const ISerialize& source);

    bool SerializeTo(IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const IReadDataStream& reader) override;

private:
    CDataBlock block_;
    std::unique_ptr<CMemDataObject> object_;
};

} // namespace Ardel::Serialization
