#include "foundation/serialization/MemDataObject.h"

namespace Ardel::Serialization {

bool CMemDataObject::HasKey(const char* key) const { return Find(key); }

bool CMemDataObject::RemoveKey(const char* key) {
    const auto entry = entries_.find(key);
    if (entry != entries_.end()) entries_.erase(entry);
    return true;
}

void CMemDataObject::Clear() { entries_.clear(); }

CDataBuffer& CMemDataObject::ReplaceEntry(const char* key) {
    auto& buffer = entries_[key];
    buffer = std::make_unique<CDataBuffer>();
    return *buffer;
}

const CDataBuffer* CMemDataObject::Find(const char* key) const {
    const auto entry = entries_.find(key);
    return entry == entries_.end() ? nullptr : entry->second.get();
}

const CDataBlock* CMemDataObject::FindBlock(const char* key) const {
    const CDataBuffer* const buffer = Find(key);
    return buffer ? &buffer->GetBlock() : nullptr;
}

bool CMemDataObject::WriteObject(const char* key, const ISerialize& object) {
    return ReplaceEntry(key).SetObject(object);
}
bool CMemDataObject::WriteData(const char* key, const void* data, int size) {
    return ReplaceEntry(key).ChangeToPlainValue().SetData(data, size);
}
bool CMemDataObject::WriteString(const char* key, const char* text) {
    return ReplaceEntry(key).ChangeToPlainValue().SetString(text);
}
bool CMemDataObject::WriteDouble(const char* key, double value) {
    return ReplaceEntry(key).ChangeToPlainValue().SetDouble(value);
}
bool CMemDataObject::WriteFloat(const char* key, float value) {
    return ReplaceEntry(key).ChangeToPlainValue().SetFloat(value);
}
bool CMemDataObject::WriteInt(const char* key, int32_t value) {
    return ReplaceEntry(key).ChangeToPlainValue().SetInt(value);
}
bool CMemDataObject::WriteBool(const char* key, bool value) {
    return ReplaceEntry(key).ChangeToPlainValue().SetBool(value);
}

bool CMemDataObject::ReadObject(const char* key, IDeSerialize& object) const {
    const CDataBuffer* buffer = Find(key);
    return buffer && buffer->GetObject(object);
}

bool CMemDataObject::CopyTo(IWriteDataStream& writer) const {
    bool ok = true;
    for (const auto& [key, buffer] : entries_)
        ok &= buffer->CopyTo(writer, key.c_str());
    return ok;
}

bool CMemDataObject::SerializeTo(IWriteDataStream& writer) const {
    bool ok = writer.WriteInt("ItemsCount", static_cast<int32_t>(entries_.size()));
    int i = 0;
    for (const auto& [key, buffer] : entries_) {
        ok &= writer.WriteString(ItemKey("ItemName", i).GetString(), key.c_str());
        ok &= writer.WriteObject(ItemKey("Item", i).GetString(), *buffer);
        ++i;
    }
    return ok;
}

bool CMemDataObject::DeSerializeFrom(const IReadDataStream& reader) {
    Clear();
    int32_t n = 0;
    bool ok = reader.ReadInt("ItemsCount", n);
    for (int32_t i = 0; i < n; ++i) {
        auto buffer = std::make_unique<CDataBuffer>();
        Core::CCharString name;
        const bool hasValue = reader.ReadObject(ItemKey("Item", i).GetString(), *buffer);
        const bool hasName = reader.ReadString(ItemKey("ItemName", i).GetString(), name);
        if (!hasValue && !hasName) return false; // ItemsCount was too large
        if (hasValue && hasName) entries_.emplace(name.GetString(), std::move(buffer));
        ok &= hasValue && hasName;
    }
    return ok;
}

} // namespace Ardel::Serialization
