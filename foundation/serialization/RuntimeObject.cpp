#include "foundation/serialization/RuntimeObject.h"

#include "foundation/core/Text.h"

#include <string>

namespace Ardel::Serialization {

namespace {

thread_local constinit int depth = 0;

// Tells a record that is missing from one that did not read.
class CRecordReader final : public virtual IDeSerialize {
public:
    explicit CRecordReader(IDeSerialize& object) : object_(object) {}
    bool DeSerializeFrom(const IReadDataStream& reader) override {
        found = true;
        return object_.DeSerializeFrom(reader);
    }
    bool found = false;

private:
    IDeSerialize& object_;
};

} // namespace

CDepthGuard::CDepthGuard() { ++depth; }
CDepthGuard::~CDepthGuard() { --depth; }
bool CDepthGuard::IsTooDeep() const { return depth > MaxObjectDepth; }

bool CTypeSerializer::SerializeTo(IWriteDataStream& writer) const {
    if (!writer.WriteBool("isNull", !object_)) return false;
    const char* typeId = object_ ? type_->GetTypeId() : nullptr;
    if (!typeId) return true;
    return writer.WriteString("type", typeId) && writer.WriteObject(ContentKey(typeId).GetString(), *object_);
}

Core::CCharString ContentKey(const char* typeId) {
    const std::string text = std::string("content") + typeId;
    return Core::Base64Encode(text.data(), static_cast<int>(text.size()));
}

bool ReadContent(const IReadDataStream& reader, IDeSerialize& object, const char* typeId) {
    // Only where the record is missing: with both tried at each level, a nested object that
    // does not read would double the time with every level.
    CRecordReader record(object);
    const bool ok = reader.ReadObject(ContentKey(typeId).GetString(), record);
    return record.found ? ok : reader.ReadObject("content", object);
}

} // namespace Ardel::Serialization
