#include "pluginhost/StoredPluginState.h"

#include "pluginhost/vst/VstInterface.h"

#include <tuple>

namespace Ardel::Audio::PluginHost {

using Serialization::IReadDataStream;
using Serialization::IWriteDataStream;

namespace {

auto ParamKey(size_t index) { return Serialization::ItemKey("p", static_cast<int>(index)); }

template <class T>
void ReadIfStored(const IReadDataStream& reader, bool (IReadDataStream::*read)(const char*, T&) const,
                  const char* key, std::optional<T>& target) {
    T value{};
    if ((reader.*read)(key, value)) target = std::move(value);
}

} // namespace

bool CStoredPluginState::SerializeTo(IWriteDataStream& writer) const {
    bool ok = true;
    if (version) ok &= writer.WriteInt("version", *version);
    if (bypassed) ok &= writer.WriteBool("bypassed", *bypassed);
    if (uniqueId) ok &= writer.WriteInt("uniqueID", *uniqueId);
    if (chunk) ok &= writer.WriteData("chunk", chunk->data(), static_cast<int>(chunk->size()));
    for (size_t i = 0; i < params.size(); ++i)
        ok &= writer.WriteDouble(ParamKey(i).GetString(), params[i]);
    if (programNumber) ok &= writer.WriteInt("programNumber", *programNumber);
    if (programName) ok &= writer.WriteString("programName", programName->GetString());
    return ok;
}

bool CStoredPluginState::DeSerializeFrom(const IReadDataStream& reader) {
    if (!reader.IsIncremental()) *this = CStoredPluginState();
    ReadIfStored(reader, &IReadDataStream::ReadInt, "version", version);
    ReadIfStored(reader, &IReadDataStream::ReadBool, "bypassed", bypassed);
    ReadIfStored(reader, &IReadDataStream::ReadInt, "uniqueID", uniqueId);
    ReadIfStored(reader, &IReadDataStream::ReadData, "chunk", chunk);
    // An incremental state may omit parameters, which keep their values then. So the list ends only at a
    // number that is neither stored nor known.
    for (size_t i = 0; i < VSTHost::MaxEffectParams; ++i) {
        double value = 0;
        const bool isStored = reader.ReadDouble(ParamKey(i).GetString(), value);
        const bool isKnown = i < params.size();
        if (!isStored && !isKnown) break;
        if (!isKnown) params.emplace_back();
        if (isStored) params[i] = value;
    }
    ReadIfStored(reader, &IReadDataStream::ReadInt, "programNumber", programNumber);
    ReadIfStored(reader, &IReadDataStream::ReadString, "programName", programName);
    return true;
}

bool CStoredPluginState::operator==(const CStoredPluginState& other) const {
    const auto getFields = [](const CStoredPluginState& s) {
        return std::tie(s.version, s.bypassed, s.uniqueId, s.chunk, s.params, s.programNumber, s.programName);
    };
    return getFields(*this) == getFields(other);
}

} // namespace Ardel::Audio::PluginHost
