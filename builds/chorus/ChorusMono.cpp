/*
 * Supplies the mono chorus's filter, names and class IDs, next to the definitions in Chorus.cpp
 * that it shares with the stereo plug-in.
 */
#include "dsp/PluginDefinition.h"
#include "dsp/chorus/Chorus.h"
#include "platform/Guid.h"

namespace Ardel::Audio::Plugin {

// If memory runs out, the exception reaches the caller; null isn't returned.
std::unique_ptr<DSP::IFilter> CreateFilter() { return std::make_unique<PluginsFilters::CChorus>(); }

const DSP::IConstFilterProductInfo& GetPluginProductInfo() {
    constexpr const char* description = "";
    constexpr int32_t productCode = 5;
    static const DSP::CFilterProductInfo info("Quillon Audio", "Chorus Mono", "4.1",
                                              "Copyright Quillon Audio", description, productCode);
    return info;
}

const IPackageInfo& GetPluginPackageInfo() {
    static const CPackageInfo info("Quillon Audio", "Chorus", "Mono");
    return info;
}

// As a constexpr variable, the ID is converted from its text at compile time and stays valid after
// the return.
const GUID& GetFilterClassId() {
    static constexpr GUID id = ToGuid("116DA54B-4570-4AFB-9A1D-6A9FB747F7E7");
    return id;
}

const GUID& GetPropertyPageClassId() {
    static constexpr GUID id = ToGuid("9E9BED92-D908-4EC5-BBF2-D36145CA6727");
    return id;
}

} // namespace Ardel::Audio::Plugin
