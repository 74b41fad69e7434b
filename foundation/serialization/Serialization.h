// How objects write and read themselves: typed values and nested objects under text keys.
//
// A stream is one level of a tree. Writing a key again replaces it. A read answers
// whether the key was there, and leaves its target untouched when it was not; a number
// whose text does not parse is "there" too, so callers preset their targets.
//
// An incremental stream holds only what changed against a former state. Its readers
// leave the rest as it is and do not count a missing key as a failure.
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
    virtual const char* GetTypeId() const = 0; // the class identifier under which the object factory knows it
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

    // For streams that compare a state with the one before; others need not know.
    // What this object is about, told first: with another subject it has nothing in common with the former
    // one.
    virtual void SetSubject(const char* /*subject*/) {}
    // Leaves a nested object as it was before; false when it has to be written.
    virtual bool KeepObject(const char* /*key*/) { return false; }
    virtual ~IWriteDataStream() = default;
};

class IReadDataStream {
public:
    virtual bool IsIncremental() const = 0;
    virtual bool ReadObject(const char* key, IDeSerialize& object) const = 0;
    virtual bool ReadData(const char* key, CByteBlock& data) const = 0;
    virtual bool ReadString(const char* key, Core::CCharString& text) const = 0;
    virtual bool ReadDouble(const char* key, double& value) const = 0;
    virtual bool ReadFloat(const char* key, float& value) const = 0;
    virtual bool ReadInt(const char* key, int32_t& value) const = 0;
    virtual bool ReadBool(const char* key, bool& value) const = 0;
    virtual bool CopyTo(IWriteDataStream& writer) const = 0; // all that is there, whatever it means
    virtual ~IReadDataStream() = default;
};

// Writes a stream's entries as they are, as a nested object of another one.
class CStreamCopy : public virtual ISerialize {
public:
    explicit CStreamCopy(const IReadDataStream& source) : source_(source) {}
    bool SerializeTo(IWriteDataStream& writer) const override { return source_.CopyTo(writer); }

private:
    const IReadDataStream& source_;
};

class IReadWriteDataStream : public virtual IReadDataStream, public virtual IWriteDataStream {};

// The keys of a list: the item name followed by the element's number ("item0"), and
// followed by "Count".
Core::CCharString ItemKey(const char* itemName, int index);
Core::CCharString CountKey(const char* itemName);

} // namespace Ardel::Serialization
