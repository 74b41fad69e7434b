// The value of a property: for each control of a skin, the parameter of a hosted plug-in that it follows.
#pragma once

#include "foundation/description/CustomProperty.h"

#include <vector>

namespace Ardel::Audio::PluginHost {

class CParamsMappingTable : public virtual DataModel::Objects::IDynamicPropertyValue {
public:
    static constexpr const char* TypeId = "{D0A22DA4-83B1-4dd4-A037-7509D066EE26}";
    static constexpr const char* InterfaceId = TypeId;

    struct PluginParamIndex : public virtual Serialization::ISerializable {
        PluginParamIndex() = default;
        PluginParamIndex(int32_t plugin, int32_t param) : plugin(plugin), param(param) {}
        bool IsFree() const { return plugin < 0 || param < 0; }
        bool operator==(const PluginParamIndex& other) const {
            return plugin == other.plugin && param == other.param;
        }

        bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
        bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

        int32_t plugin = -1; // N if the plug-in is in the property "dsp.input_propertyN"
        int32_t param = -1;
    };

    void* QueryInterface(const char* interfaceId) override;
    const void* QueryInterface(const char* interfaceId) const override;
    const char* GetTypeId() const override { return TypeId; }
    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;
    std::unique_ptr<IDynamicPropertyValue> Clone() const override;
    bool IsEqual(const IDynamicPropertyValue& other) const override;

    // In the order of the skin's list of controls. The number of entries may differ from that of the
    // controls.
    std::vector<PluginParamIndex> entries;
};

} // namespace Ardel::Audio::PluginHost
