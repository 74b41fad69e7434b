// Stores objects with their class identifier, so that reading can create them. The keys are "isNull", "type"
// (the class identifier) and ContentKey(type) for the object itself.
#pragma once

#include "foundation/core/Command.h"
#include "foundation/core/Ownership.h"
#include "foundation/runtime/ObjectFactory.h"
#include "foundation/serialization/Serialization.h"

#include <memory>

namespace Ardel::Serialization {

// The greatest nesting of objects stored with their class identifier, such as functions within functions.
// Formulas have the same limit when they are created, so that they can be saved and read again.
constexpr int MaxObjectDepth = 400;

// Create one while reading an object: it counts how deeply the objects being read on this thread are nested.
class CDepthGuard {
public:
    CDepthGuard();
    CDepthGuard(const CDepthGuard&) = delete;
    CDepthGuard& operator=(const CDepthGuard&) = delete;
    ~CDepthGuard();
    bool IsTooDeep() const;
};

// Writes an object with its class identifier. The object may be null.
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

// Reads what CTypeSerializer has written. If `holder` already contains an object of the stored class, that
// object is reused; otherwise a new one replaces it. The holder becomes empty if the stored object was null,
// if its class is unknown, or if a new object can't be read. `observer` gets each new object before its
// content is read.
template <class T>
class TRuntimeDeSerializer : public virtual IDeSerialize {
public:
    explicit TRuntimeDeSerializer(std::unique_ptr<T>& holder, Core::TIArgCommand<T*>* observer = nullptr)
        : holder_(holder), observer_(observer) {}

    bool DeSerializeFrom(const IReadDataStream& reader) override {
        const CDepthGuard depth;
        if (depth.IsTooDeep()) return false;
        bool isNull = false;
        const bool hasIsNull = reader.ReadBool("isNull", isNull);
        if (hasIsNull && isNull) {
            holder_.reset();
            return true;
        }
        // An incremental stream lacks `isNull` and the type if they haven't changed.
        if (!hasIsNull && !reader.IsIncremental()) return false;
        Core::CCharString type;
        const bool hasType = reader.ReadString("type", type);
        if (!hasType)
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
