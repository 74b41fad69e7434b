// Objects stored together with their class, so that reading can create them again.
//
// The record holds "isNull", "type" (the class identifier) and the object's own content
// under a key made of that identifier.
#pragma once

#include "foundation/core/Command.h"
#include "foundation/core/Ownership.h"
#include "foundation/runtime/ObjectFactory.h"
#include "foundation/serialization/Serialization.h"

#include <memory>

namespace Ardel::Serialization {

// Function objects, and whatever else nests by type, go no deeper than this, whether
// built or read: all that was accepted can be read again.
constexpr int MaxObjectDepth = 400;

// Counts the runtime-typed objects being read on this thread.
class CDepthGuard {
public:
    CDepthGuard();
    CDepthGuard(const CDepthGuard&) = delete;
    CDepthGuard& operator=(const CDepthGuard&) = delete;
    ~CDepthGuard();
    bool IsTooDeep() const;
};

// Writes a runtime-typed object; null is allowed.
class CTypeSerializer : public virtual ISerialize {
public:
    CTypeSerializer(const ITypeSerializable* type, const ISerialize* object) : type_(type), object_(object) {}
    template <class T>
    explicit CTypeSerializer(const T* object) : CTypeSerializer(object, object) {}
    bool SerializeTo(IWriteDataStream& writer) const override;

private:
    const ITypeSerializable* type_;
    const ISerialize* object_;
};

template <class T>
bool WriteTypedObject(IWriteDataStream& writer, const char* key, const T* object) {
    return writer.WriteObject(key, CTypeSerializer(object));
}

Core::CCharString ContentKey(const char* typeId);
bool ReadContent(const IReadDataStream& reader, IDeSerialize& object, const char* typeId);

// Reads a runtime-typed object into a holder: into the object there when it is of the
// stored class, else into a new one that replaces it. A stored null empties the holder.
// A new object that fails to read, or a class that nobody knows, leaves it empty too.
// The observer is told of each new object before its content is read.
template <class T>
class TRuntimeDeSerializer : public virtual IDeSerialize {
public:
    explicit TRuntimeDeSerializer(std::unique_ptr<T>& holder, Core::TIArgCommand<T*>* observer = nullptr)
        : holder_(holder), observer_(observer) {}

    bool DeSerializeFrom(const IReadDataStream& reader) override {
        const CDepthGuard depth;
        if (depth.IsTooDeep()) return false;
        bool isNull = false;
        const bool known = reader.ReadBool("isNull", isNull);
        if (known && isNull) {
            holder_.reset();
            return true;
        }
        if (!known && !reader.IsIncremental()) return false;
        Core::CCharString type;
        if (!reader.ReadString("type", type))
            return reader.IsIncremental() && holder_ && ReadContent(reader, *holder_, holder_->GetTypeId());
        if (holder_ && type == holder_->GetTypeId()) return ReadContent(reader, *holder_, type.GetString());
        holder_ = Runtime::Create<T>(type.GetString());
        if (!holder_) return false;
        if (observer_) observer_->Execute(holder_.get());
        if (ReadContent(reader, *holder_, type.GetString())) return true;
        holder_.reset();
        return false;
    }

private:
    std::unique_ptr<T>& holder_;
    Core::TIArgCommand<T*>* observer_;
};

template <class T>
bool ReadRuntimeObject(const IReadDataStream& reader, const char* key, std::unique_ptr<T>& holder,
                       Core::TIArgCommand<T*>* observer = nullptr) {
    TRuntimeDeSerializer<T> deserializer(holder, observer);
    return reader.ReadObject(key, deserializer);
}

} // namespace Ardel::Serialization
