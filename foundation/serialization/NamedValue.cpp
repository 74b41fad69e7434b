#include "foundation/serialization/NamedValue.h"

namespace Ardel::Serialization {

namespace {

bool Write(IWriteDataStream& writer, const Core::CCharString& value) {
    return writer.WriteString("value", value.GetString());
}
bool Write(IWriteDataStream& writer, int32_t value) { return writer.WriteInt("value", value); }
bool Write(IWriteDataStream& writer, double value) { return writer.WriteDouble("value", value); }

bool Read(const IReadDataStream& reader, Core::CCharString& value) {
    return reader.ReadString("value", value);
}
bool Read(const IReadDataStream& reader, int32_t& value) { return reader.ReadInt("value", value); }
bool Read(const IReadDataStream& reader, double& value) { return reader.ReadDouble("value", value); }

} // namespace

template <class T>
bool TSerializableNamedValue<T>::SerializeTo(IWriteDataStream& writer) const {
    const bool named = writer.WriteString("name", name.GetString());
    return Write(writer, value) && named;
}

template <class T>
bool TSerializableNamedValue<T>::DeSerializeFrom(const IReadDataStream& reader) {
    const bool named = reader.ReadString("name", name);
    const bool valued = Read(reader, value);
    return (named && valued) || (std::is_same_v<T, const char*> && reader.IsIncremental());
}

template class TSerializableNamedValue<const char*>;
template class TSerializableNamedValue<int32_t>;
template class TSerializableNamedValue<double>;

} // namespace Ardel::Serialization
