// Values and objects with a name, as elements of stored lists.
#pragma once

#include "foundation/serialization/RuntimeObject.h"

#include <memory>
#include <type_traits>

namespace Ardel::Serialization {

// T is const char*, int32_t or double. A text is copied.
template <class T>
class TSerializableNamedValue : public virtual ISerializable {
public:
    using Stored = std::conditional_t<std::is_same_v<T, const char*>, Core::CCharString, T>;

    TSerializableNamedValue() = default;
    TSerializableNamedValue(const char* name, T value) : name(name), value(value) {}

    bool SerializeTo(IWriteDataStream& writer) const override;
    // Returns false if the name or value is missing, except for a text in an incremental stream.
    bool DeSerializeFrom(const IReadDataStream& reader) override;

    Core::CCharString name;
    Stored value{};
};
extern template class TSerializableNamedValue<const char*>;
extern template class TSerializableNamedValue<int32_t>;
extern template class TSerializableNamedValue<double>;

// A named object that is stored with its class identifier, so that reading can create it. It may be null.
template <class I>
class TSerializableNamedTypedPointer : public virtual ISerializable {
public:
    TSerializableNamedTypedPointer() = default;
    TSerializableNamedTypedPointer(const char* name, std::unique_ptr<I> object)
        : name(name), object(std::move(object)) {}
    TSerializableNamedTypedPointer(TSerializableNamedTypedPointer&&) = default;
    TSerializableNamedTypedPointer& operator=(TSerializableNamedTypedPointer&&) = default;

    bool SerializeTo(IWriteDataStream& writer) const override {
        const bool isNameWritten = writer.WriteName("name", name.GetString());
        return WriteTypedObject(writer, "value", object.get()) && isNameWritten;
    }
    bool DeSerializeFrom(const IReadDataStream& reader) override {
        const bool hasName = reader.ReadString("name", name);
        const bool hasObject = ReadRuntimeObject(reader, "value", object);
        if (!hasObject && !reader.IsIncremental()) object.reset();
        return (hasName && hasObject) || reader.IsIncremental();
    }

    Core::CCharString name;
    std::unique_ptr<I> object;
};

// A named object that already exists when it is read, and isn't owned.
template <class T>
class TSerializableNamedPointer : public virtual ISerializable {
public:
    TSerializableNamedPointer(const char* name, T* object) : name(name), object(object) {}

    bool SerializeTo(IWriteDataStream& writer) const override {
        const bool isNameWritten = writer.WriteName("name", name.GetString());
        return writer.WriteObject("value", *object) && isNameWritten;
    }
    bool DeSerializeFrom(const IReadDataStream& reader) override {
        const bool hasName = reader.ReadString("name", name);
        const bool hasObject = reader.ReadObject("value", *object);
        return (hasName && hasObject) || reader.IsIncremental();
    }

    Core::CCharString name;
    T* object;
};

} // namespace Ardel::Serialization
