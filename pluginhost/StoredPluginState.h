// The state of a plug-in that is not there: kept as it was read, and written back.
#pragma once

#include "foundation/serialization/Serialization.h"

#include <optional>
#include <vector>

namespace Ardel::Audio::PluginHost {

struct CStoredPluginState : public virtual Serialization::ISerializable {
    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override; // of a difference: over this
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
