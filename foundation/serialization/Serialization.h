// The interfaces with which objects save and restore themselves. A *data stream* contains typed values and
// nested objects, each under a key. A nested object is a data stream, too.
//
// Writing a key again replaces its value. Reading a missing key returns false and leaves the target
// unchanged. If a number in an XML file can't be parsed, the target is also unchanged, but reading returns
// true. So always initialise the target.
#pragma once

#include "foundation/core/CharString.h"

#include <cstdint>
#include <vector>

namespace Ardel::Serialization {

class IWriteDataStream;
class IReadDataStream;

class ISerialize {
public:
    virtual bool SerializeTo(IWriteDataStream& writer) const = 0;
    virtual ~ISerialize() = default;
};

class IDeSerialize {
public:
    virtual bool DeSerializeFrom(const IReadDataStream& reader) = 0;
    virtual ~IDeSerialize() = default;
};

class ISerializable : public virtual ISerialize, public virtual IDeSerialize {};

class ITypeSerializable {
public:
    virtual const char* GetTypeId() const = 0; // the class identifier for Runtime::CreateObject
    virtual ~ITypeSerializable() = default;
};

using CByteBlock = std::vector<uint8_t>;

class IWriteDataStream {
public:
    virtual bool WriteObject(const char* key, const ISerialize& object) = 0;
    virtual bool WriteData(const char* key, const void* data, int size) = 0;
    virtual bool WriteString(const char* key, const char* text) = 0;
    virtual bool WriteDouble(const char* key, double value) = 0;
    virtual bool WriteFloat(const char* key, float value) = 0;
    virtual bool WriteInt(const char* key, int32_t value) = 0;
    virtual bool WriteBool(const char* key, bool value) = 0;

    // Streams for undo compare each object with its previous state. An object whose content can be replaced
    // by something unrelated, for example by another plug-in, must call SetSubject before it writes its
    // values: if the subject has changed, none of them are compared.
    virtual void SetSubject(const char* /*subject*/) {}
    // Writes the name of a list's element, which must be unique in the list. Streams for undo never mix the
    // values of elements with different names, and contain the name in each change of the element.
    virtual bool WriteName(const char* key, const char* name) { return WriteString(key, name); }
    // Takes a nested object from the previous state. If this returns false, the object must be written.
    virtual bool KeepPreviousObject(const char* /*key*/) { return false; }
    virtual ~IWriteDataStream() = default;
};

class IReadDataStream {
public:
    // An *incremental stream* contains only the values that differ from an earlier state. An object that
    // reads it leaves its other values unchanged, and normally doesn't treat a missing key as an error.
    virtual bool IsIncremental() const = 0;
    virtual bool ReadObject(const char* key, IDeSerialize& object) const = 0;
    virtual bool ReadData(const char* key, CByteBlock& data) const = 0;
    virtual bool ReadString(const char* key, Core::CCharString& text) const = 0;
    virtual bool ReadDouble(const char* key, double& value) const = 0;
    virtual bool ReadFloat(const char* key, float& value) const = 0;
    virtual bool ReadInt(const char* key, int32_t& value) const = 0;
    virtual bool ReadBool(const char* key, bool& value) const = 0;
    virtual bool CopyTo(IWriteDataStream& writer) const = 0;
    virtual ~IReadDataStream() = default;
};

// Copies a stream into a nested object of another one: writer.WriteObject(key, CStreamCopy(source)).
class CStreamCopy : public virtual ISerialize {
public:
    explicit CStreamCopy(const IReadDataStream& source) : source_(source) {}
    bool SerializeTo(IWriteDataStream& writer) const override { return source_.CopyTo(writer); }

private:
    const IReadDataStream& source_;
};

class IReadWriteDataStream : public virtual IReadDataStream, public virtual IWriteDataStream {};

// The keys of a list, for example "item0" for its first element and "itemCount" for its length.
Core::CCharString ItemKey(const char* itemName, int index);
Core::CCharString CountKey(const char* itemName);

} // namespace Ardel::Serialization
