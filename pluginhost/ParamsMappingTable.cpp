#include "pluginhost/ParamsMappingTable.h"

#include "foundation/serialization/Lists.h"

namespace Ardel::Audio::PluginHost {

bool CParamsMappingTable::PluginParamIndex::SerializeTo(Serialization::IWriteDataStream& writer) const {
    const bool ok = writer.WriteInt("pluginPropIndex", plugin);
    return writer.WriteInt("paramIndex", param) && ok;
}

bool CParamsMappingTable::PluginParamIndex::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    const bool ok = reader.ReadInt("pluginPropIndex", plugin);
    return (reader.ReadInt("paramIndex", param) && ok) || reader.IsIncremental();
}

void* CParamsMappingTable::QueryInterface(const char* interfaceId) {
    return Core::AreStringsEqual(interfaceId, InterfaceId) ? this : nullptr;
}

const void* CParamsMappingTable::QueryInterface(const char* interfaceId) const {
    return Core::AreStringsEqual(interfaceId, InterfaceId) ? this : nullptr;
}

bool CParamsMappingTable::SerializeTo(Serialization::IWriteDataStream& writer) const {
    return Serialization::SerializeStdContainer(writer, "map", entries, "m");
}

bool CParamsMappingTable::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    return Serialization::DeSerializeStdContainer(reader, "map", entries, "m") || reader.IsIncremental();
}

std::unique_ptr<DataModel::Objects::IDynamicPropertyValue> CParamsMappingTable::Clone() const {
    return std::make_unique<CParamsMappingTable>(*this);
}

bool CParamsMappingTable::IsEqual(const IDynamicPropertyValue& other) const {
    const auto* const table = Runtime::Query<CParamsMappingTable>(other);
    return table && entries == table->entries;
}

} // namespace Ardel::Audio::PluginHost

template struct Ardel::Runtime::TStaticFactory<Ardel::Audio::PluginHost::CParamsMappingTable,
                                               Ardel::DataModel::Objects::IDynamicPropertyValue>;
