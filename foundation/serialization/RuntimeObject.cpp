#include "foundation/serialization/RuntimeObject.h"

#include "foundation/core/Text.h"

#include <string>

namespace Ardel::Serialization {

static thread_local constinit int depth = 0;

CDepthGuard::CDepthGuard() { ++depth; }
CDepthGuard::~CDepthGuard() { --depth; }
bool CDepthGuard::IsTooDeep() const { return depth > MaxObjectDepth; }

bool CTypeSerializer::SerializeTo(IWriteDataStream& writer) const {
    if (!writer.WriteBool("isNull", !object_)) return false;
    const char* typeId = object_ ? type_->GetTypeId() : nullptr;
    if (!typeId) return true; // there is no object, or its class can't be saved
    return writer.WriteString("type", typeId) && writer.WriteObject(ContentKey(typeId).GetString(), *object_);
}

Core::CCharString ContentKey(const char* typeId) {
    const std::string text = std::string("content") + typeId;
    return Core::Base64Encode(text.data(), static_cast<int>(text.size()));
}

// CTypeSerializer writes ContentKey(typeId), but data from elsewhere may use the plain key "content".
bool ReadContent(const IReadDataStream& reader, IDeSerialize& object, const char* typeId) {
    return reader.ReadObject(ContentKey(typeId).GetString(), object) || reader.ReadObject("content", object);
}

} // namespace Ardel::Serialization
