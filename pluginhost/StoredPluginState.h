// Keeps the state of a plug-in that isn't loaded, so that it isn't lost, for example, if the plug-in's
// library is missing.
#pragma once

#include "foundation/serialization/Serialization.h"

#include <optional>
#include <vector>

namespace Ardel::Audio::PluginHost {

struct CStoredPluginState : public virtual Serialization::ISerializable {
    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    // An incremental stream replaces only the values that it contains.
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;
    bool operator==(const CStoredPluginState& other) const;

    std::optional<int32_t> version;
    std::optional<bool> bypassed;
    std::optional<int32_t> uniqueId;
    std::optional<Serialization::CByteBlock> chunk;
    std::vector<double> params;
    std::optional<int32_t> programNumber;
    std::optional<Core::CCharString> programName;
};

} // namespace Ardel::Audio::PluginHost
