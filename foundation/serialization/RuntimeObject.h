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

// Reads what CTypeSerializer has written, either into the current object or into a new one.
template <class T>
class TStoredObjectReader : public virtual IDeSerialize {
public:
    // `current` may be null. `observer` gets a new object before its content is read.
    explicit TStoredObjectReader(T* current, Core::TIArgCommand<T*>* observer = nullptr)
        : current_(current), observer_(observer) {}

    bool DeSerializeFrom(const IReadDataStream& reader) override {
        const CDepthGuard depth;
        bool isNull = false;
        const bool hasIsNull = reader.ReadBool("isNull", isNull);
        if (isNull) {
            isReplaced = true;
            return true;
        }
        // An incremental stream lacks `isNull` and the type if they haven't changed. The object then has the
        // same class as the current one.
        Core::CCharString type = current_ ? current_->GetTypeId() : "";
        const bool hasType = reader.ReadString("type", type);
        const bool isComplete = hasIsNull && hasType;
        if (!isComplete && !reader.IsIncremental()) return false;
        if (depth.IsTooDeep()) return false;
        const bool hasSameClass = current_ && type == current_->GetTypeId();
        return hasSameClass ? ReadContent(reader, *current_, type.GetString())
                            : ReadNewObject(reader, type.GetString());
    }

    bool isReplaced = false;    // whether null or an object of another class was stored
    std::unique_ptr<T> created; // the new object; null if null was stored or the object can't be read

private:
    bool ReadNewObject(const IReadDataStream& reader, const char* type) {
        isReplaced = true;
        created = Runtime::Create<T>(type);
        if (!created) return false; // the class is unknown
        if (observer_) observer_->Execute(created.get());
        const bool wasRead = ReadContent(reader, *created, type);
        if (!wasRead) created.reset();
        return wasRead;
    }

    T* const current_;
    Core::TIArgCommand<T*>* const observer_;
};

// Reads into the object in `holder` if it has the stored class. Otherwise, a new object replaces it. The
// holder becomes empty if null was stored or the new object can't be read.
template <class T>
class TRuntimeDeSerializer : public virtual IDeSerialize {
public:
    explicit TRuntimeDeSerializer(std::unique_ptr<T>& holder, Core::TIArgCommand<T*>* observer = nullptr)
        : holder_(holder), observer_(observer) {}

    bool DeSerializeFrom(const IReadDataStream& reader) override {
        TStoredObjectReader<T> stored(holder_.get(), observer_);
        const bool wasRead = stored.DeSerializeFrom(reader);
        if (stored.isReplaced) holder_ = std::move(stored.created);
        return wasRead;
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
