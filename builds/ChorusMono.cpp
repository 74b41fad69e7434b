/*
 * Supplies what sets the mono chorus apart from other plug-ins: its filter, its product and
 * package names, and its two class IDs.
 */
#include "dsp/PluginDefinition.h"
#include "dsp/chorus/Chorus.h"

#include <new>

namespace Ardel::Audio::Plugin {

// Running out of memory gives null instead of an exception, so callers must check the result.
// Other exceptions still pass through.
std::unique_ptr<DSP::IFilter> CreateFilter() {
    try {
        return std::make_unique<PluginsFilters::CChorus>();
    } catch (const std::bad_alloc&) {
        return nullptr;
    }
}

const DSP::IConstFilterProductInfo& GetPluginProductInfo() {
    static const DSP::CFilterProductInfo info("Quillon Audio", "Chorus Mono", "4.1",
                                              "Copyright Quillon Audio", "", 5);
    return info;
}

const IPackageInfo& GetPluginPackageInfo() {
    static const CPackageInfo info("Quillon Audio", "Chorus", "Mono");
    return info;
}

// Hosts find the plug-in by this ID, so it must stay the same and differ from the stereo one.
const GUID& GetFilterClassId() {
    static constexpr GUID id = {0x116DA54B, 0x4570, 0x4AFB, {0x9A, 0x1D, 0x6A, 0x9F, 0xB7, 0x47, 0xF7, 0xE7}};
    return id;
}

const GUID& GetPropertyPageClassId() {
    static constexpr GUID id = {0x9E9BED92, 0xD908, 0x4EC5, {0xBB, 0xF2, 0xD3, 0x61, 0x45, 0xCA, 0x67, 0x27}};
    return id;
}

} // namespace Ardel::Audio::Plugin
