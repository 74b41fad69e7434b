#include "foundation/serialization/NamedValue.h"

namespace Ardel::Serialization {

namespace {

bool WriteValue(IWriteDataStream& writer, const Core::CCharString& value) {
    return writer.WriteString("value", value.GetString());
}
bool WriteValue(IWriteDataStream& writer, int32_t value) { return writer.WriteInt("value", value); }
bool WriteValue(IWriteDataStream& writer, double value) { return writer.WriteDouble("value", value); }

bool ReadValue(const IReadDataStream& reader, Core::CCharString& value) {
    return reader.ReadString("value", value);
}
bool ReadValue(const IReadDataStream& reader, int32_t& value) { return reader.ReadInt("value", value); }
bool ReadValue(const IReadDataStream& reader, double& value) { return reader.ReadDouble("value", value); }

} // namespace

template <class T>
bool TSerializableNamedValue<T>::SerializeTo(IWriteDataStream& writer) const {
    const bool isNameWritten = writer.WriteName("name", name.GetString());
    return WriteValue(writer, value) && isNameWritten;
}

template <class T>
bool TSerializableNamedValue<T>::DeSerializeFrom(const IReadDataStream& reader) {
    const bool hasName = reader.ReadString("name", name);
    const bool hasValue = ReadValue(reader, value);
    const bool mayBeIncomplete = std::is_same_v<T, const char*> && reader.IsIncremental();
    return (hasName && hasValue) || mayBeIncomplete;
}

template class TSerializableNamedValue<const char*>;
template class TSerializableNamedValue<int32_t>;
template class TSerializableNamedValue<double>;

} // namespace Ardel::Serialization
