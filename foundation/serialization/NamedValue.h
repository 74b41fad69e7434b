// Named values and named objects as elements of stored lists.
#pragma once

#include "foundation/serialization/RuntimeObject.h"

#include <memory>
#include <type_traits>

namespace Ardel::Serialization {

// T: const char* (kept as an own copy), int32_t or double.
template <class T>
class TSerializableNamedValue : public virtual ISerializable {
public:
    using Stored = std::conditional_t<std::is_same_v<T, const char*>, Core::CCharString, T>;

    TSerializableNamedValue() = default;
    TSerializableNamedValue(const char* name, T value) : name(name), value(value) {}

    bool SerializeTo(IWriteDataStream& writer) const override;
    // An incremental stream may lack the parts of a text, but not those of a number.
    bool DeSerializeFrom(const IReadDataStream& reader) override;

    Core::CCharString name;
    Stored value{};
};
extern template class TSerializableNamedValue<const char*>;
extern template class TSerializableNamedValue<int32_t>;
extern template class TSerializableNamedValue<double>;

// A named object of interface I that is stored with its class; null is allowed.
template <class I>
class TSerializableNamedTypedPointer : public virtual ISerializable {
public:
    TSerializableNamedTypedPointer() = default;
    TSerializableNamedTypedPointer(const char* name, std::unique_ptr<I> object)
        : name(name), object(std::move(object)) {}
    TSerializableNamedTypedPointer(TSerializableNamedTypedPointer&&) = default;
    TSerializableNamedTypedPointer& operator=(TSerializableNamedTypedPointer&&) = default;

    bool SerializeTo(IWriteDataStream& writer) const override {
        const bool named = writer.WriteString("name", name.GetString());
        return WriteTypedObject(writer, "value", object.get()) && named;
    }
    bool DeSerializeFrom(const IReadDataStream& reader) override {
        const bool named = reader.ReadString("name", name);
        const bool valued = ReadRuntimeObject(reader, "value", object);
        if (!valued && !reader.IsIncremental()) object.reset();
        return (named && valued) || reader.IsIncremental();
    }

    Core::CCharString name;
    std::unique_ptr<I> object;
};

// A named object that belongs to somebody else and is there before it is read.
template <class T>
class TSerializableNamedPointer : public virtual ISerializable {
public:
    TSerializableNamedPointer(const char* name, T* object) : name(name), object(object) {}

    bool SerializeTo(IWriteDataStream& writer) const override {
        const bool named = writer.WriteString("name", name.GetString());
        return writer.WriteObject("value", *object) && named;
    }
    bool DeSerializeFrom(const IReadDataStream& reader) override {
        const bool named = reader.ReadString("name", name);
        const bool valued = reader.ReadObject("value", *object);
        return (named && valued) || reader.IsIncremental();
    }

    Core::CCharString name;
    T* object;
};

} // namespace Ardel::Serialization
