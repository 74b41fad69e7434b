/*
 * Keeps one value of a data stream in memory as a kind plus raw bytes, and moves it between typed
 * variables and streams. A getter whose kind doesn't match returns false and leaves the caller's
 * variable alone. The reader functions look up a block by its key and hand the request to that
 * block's getter. A CDataBuffer adds an optional nested object, which takes precedence over the
 * block when the buffer is copied or serialized.
 */
#include "foundation/serialization/DataBuffer.h"

#include "foundation/core/Text.h"
#include "foundation/runtime/ObjectFactory.h"
#include "foundation/serialization/MemDataObject.h"

#include <bit>
#include <cstring>

namespace Ardel::Serialization {

// Numbers are copied to and from blocks without swapping bytes. The int 1 is stored as 01 00 00
// 00, which a big-endian machine would read as 16777216.
static_assert(std::endian::native == std::endian::little, "stored blocks are little-endian memory images");

namespace {

// The size is checked as well as the kind, because both may come from a damaged stream: with only
// 3 bytes in a DataInt block, memcpy would read past the end. On failure, `value` stays unchanged.
template <class T>
bool Get(const CDataBlock& block, EDataKind kind, T& value) {
    if (block.GetKind() != kind || block.GetBytes().size() != sizeof value) return false;
    std::memcpy(&value, block.GetBytes().data(), sizeof value);
    return true;
}

// Compares numbers, not bytes: 0.0 equals -0.0, but a NaN never equals itself and therefore always
// counts as different.
template <class T>
bool Equals(const CDataBlock& block, EDataKind kind, T value) {
    T own{};
    return Get(block, kind, own) && own == value;
}

} // namespace

void CDataBlock::Set(EDataKind kind, const void* data, int size) {
    const auto* bytes = static_cast<const uint8_t*>(data);
    // Null data or a size that isn't positive gives a block without bytes, so a null text needs no
    // case of its own in SetString.
    Set(kind, bytes && size > 0 ? CByteBlock(bytes, bytes + size) : CByteBlock());
}
void CDataBlock::Set(EDataKind kind, CByteBlock bytes) {
    kind_ = kind;
    bytes_ = std::move(bytes);
}

bool CDataBlock::GetData(CByteBlock& data) const {
    if (kind_ != DataBytes) return false;
    data = bytes_;
    return true;
}
bool CDataBlock::GetString(Core::CCharString& text) const {
    if (kind_ != DataText) return false;
    // A null text has no bytes, so there is no terminating zero at which reading through data()
    // could stop.
    text = bytes_.empty() ? "" : reinterpret_cast<const char*>(bytes_.data());
    return true;
}
bool CDataBlock::GetDouble(double& value) const { return Get(*this, DataDouble, value); }
bool CDataBlock::GetFloat(float& value) const { return Get(*this, DataFloat, value); }
bool CDataBlock::GetInt(int32_t& value) const { return Get(*this, DataInt, value); }
bool CDataBlock::GetBool(bool& value) const {
    uint8_t byte = 0; // not a bool, because damaged data may contain other values than 0 and 1
    if (!Get(*this, DataBool, byte)) return false;
    value = byte != 0;
    return true;
}

bool CDataBlock::SetData(const void* data, int size) {
    Set(DataBytes, data, size);
    return true;
}
bool CDataBlock::SetString(const char* text) {
    // The terminating zero is stored, too: "abc" takes 4 bytes. GetString and EqualsString rely on
    // it, as they use the bytes as a C string.
    Set(DataText, text, Core::StringLength(text) + 1);
    return true;
}
bool CDataBlock::SetDouble(double value) {
    Set(DataDouble, &value, sizeof value);
    return true;
}
bool CDataBlock::SetFloat(float value) {
    Set(DataFloat, &value, sizeof value);
    return true;
}
bool CDataBlock::SetInt(int32_t value) {
    Set(DataInt, &value, sizeof value);
    return true;
}
bool CDataBlock::SetBool(bool value) {
    const uint8_t byte = value;
    Set(DataBool, &byte, 1);
    return true;
}

bool CDataBlock::EqualsData(const void* data, int size) const {
    if (kind_ != DataBytes) return false;
    // Matches what Set stores for such arguments, and keeps null pointers away from memcmp.
    if (!data || size <= 0) return bytes_.empty();
    return bytes_.size() == static_cast<size_t>(size) && std::memcmp(bytes_.data(), data, bytes_.size()) == 0;
}
bool CDataBlock::EqualsString(const char* text) const {
    if (kind_ != DataText) return false;
    // Null equals only null. A text of length 0 is different, because its block contains one byte,
    // the terminating zero.
    if (!text || bytes_.empty()) return !text && bytes_.empty();
    return std::strcmp(reinterpret_cast<const char*>(bytes_.data()), text) == 0;
}
bool CDataBlock::EqualsDouble(double value) const { return Equals(*this, DataDouble, value); }
bool CDataBlock::EqualsFloat(float value) const { return Equals(*this, DataFloat, value); }
bool CDataBlock::EqualsInt(int32_t value) const { return Equals(*this, DataInt, value); }
bool CDataBlock::EqualsBool(bool value) const {
    // Uses GetBool instead of the Equals template, so that a damaged byte such as 2 counts as true
    // and is never copied into a bool.
    bool own = false;
    return GetBool(own) && own == value;
}

bool CDataBlock::CopyTo(IWriteDataStream& writer, const char* key) const {
    switch (kind_) {
    case DataBool: {
        bool value = false;
        return GetBool(value) && writer.WriteBool(key, value);
    }
    case DataInt: {
        int32_t value = 0;
        return GetInt(value) && writer.WriteInt(key, value);
    }
    case DataFloat: {
        float value = 0;
        return GetFloat(value) && writer.WriteFloat(key, value);
    }
    case DataDouble: {
        double value = 0;
        return GetDouble(value) && writer.WriteDouble(key, value);
    }
    case DataText: // without bytes, the text is null
        return writer.WriteString(key,
                                  bytes_.empty() ? nullptr : reinterpret_cast<const char*>(bytes_.data()));
    case DataBytes:
        return writer.WriteData(key, bytes_.data(), static_cast<int>(bytes_.size()));
    // DataEmpty, DataObject and unknown kinds from a damaged stream end here, and nothing is
    // written.
    default:
        return false;
    }
}

// A missing key and a value of another kind both return false without touching the argument, so
// callers can preset a default, as CDataBuffer::DeSerializeFrom does with the kind.
bool CBlockReader::ReadData(const char* key, CByteBlock& data) const {
    const CDataBlock* const block = FindBlock(key);
    return block && block->GetData(data);
}
bool CBlockReader::ReadString(const char* key, Core::CCharString& text) const {
    const CDataBlock* const block = FindBlock(key);
    return block && block->GetString(text);
}
bool CBlockReader::ReadDouble(const char* key, double& value) const {
    const CDataBlock* const block = FindBlock(key);
    return block && block->GetDouble(value);
}
bool CBlockReader::ReadFloat(const char* key, float& value) const {
    const CDataBlock* const block = FindBlock(key);
    return block && block->GetFloat(value);
}
bool CBlockReader::ReadInt(const char* key, int32_t& value) const {
    const CDataBlock* const block = FindBlock(key);
    return block && block->GetInt(value);
}
bool CBlockReader::ReadBool(const char* key, bool& value) const {
    const CDataBlock* const block = FindBlock(key);
    return block && block->GetBool(value);
}

// Constructor and destructor are defined here because the header only declares CMemDataObject, and
// unique_ptr needs the complete type to delete it.
CDataBuffer::CDataBuffer() = default;
CDataBuffer::~CDataBuffer() = default;

bool CDataBuffer::CopyTo(IWriteDataStream& writer, const char* key) const {
    return object_ ? writer.WriteObject(key, CStreamCopy(*object_)) : block_.CopyTo(writer, key);
}

bool CDataBuffer::GetObject(IDeSerialize& target) const {
    return object_ && target.DeSerializeFrom(*object_);
}

bool CDataBuffer::SetObject(const ISerialize& source) {
    auto object = std::make_unique<CMemDataObject>();
    source.SerializeTo(*object);
    // SerializeTo writes the block's kind even for an object, so it must be set here. This also
    // drops the bytes of an earlier plain value.
    block_.Set(DataObject, {});
    object_ = std::move(object);
    return true;
}

// After an object, the block's kind is still DataObject until the caller sets a value.
CDataBlock& CDataBuffer::ChangeToPlainValue() {
    object_.reset();
    return block_;
}

bool CDataBuffer::SerializeTo(IWriteDataStream& writer) const {
    const bool isKindWritten = writer.WriteInt("type", block_.GetKind());
    // The write stands before && so that the value is written even if writing the kind has failed.
    if (object_) return writer.WriteObject("value", *object_) && isKindWritten;
    const CByteBlock& bytes = block_.GetBytes();
    return writer.WriteData("value", bytes.data(), static_cast<int>(bytes.size())) && isKindWritten;
}

bool CDataBuffer::DeSerializeFrom(const IReadDataStream& reader) {
    object_.reset();
    int32_t kind = block_.GetKind(); // an incremental stream lacks the kind if it hasn't changed
    const bool hasKind = reader.ReadInt("type", kind);
    if (kind == DataObject) {
        block_.Set(DataObject, {});
        auto object = std::make_unique<CMemDataObject>();
        const bool hasObject = reader.ReadObject("value", *object);
        // An incremental stream may contain only some of the object's values. ReadObject then returns false,
        // but what it has read into `object` is kept.
        if (hasObject || reader.IsIncremental()) object_ = std::move(object);
        return hasObject && hasKind;
    }
    CByteBlock bytes;
    const bool hasBytes = reader.ReadData("value", bytes);
    // In damaged data, the terminating zero may be missing.
    if (kind == DataText && !bytes.empty() && bytes.back() != 0) bytes.push_back(0);
    // Any number fits into EDataKind, whose underlying type is int. An unknown kind or a wrong
    // size is therefore stored as it is, and is only noticed when a getter or CopyTo returns
    // false.
    block_.Set(static_cast<EDataKind>(kind), std::move(bytes));
    return hasBytes && hasKind;
}

} // namespace Ardel::Serialization

template struct Ardel::Runtime::TStaticFactory<Ardel::Serialization::CDataBuffer,
                                               Ardel::Serialization::CDataBuffer>;
