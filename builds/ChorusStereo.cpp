/*
 * Supplies what sets the stereo chorus apart from other plug-ins: its filter, its product and
 * package names, and its two class IDs.
 */
#include "dsp/PluginDefinition.h"
#include "dsp/chorus/StereoChorus.h"

#include <new>

namespace Ardel::Audio::Plugin {

// Returns null if memory runs out, so callers must check the result. Other exceptions still pass
// through.
std::unique_ptr<DSP::IFilter> CreateFilter() {
    try {
        return std::make_unique<PluginsFilters::CStereoChorus>();
    } catch (const std::bad_alloc&) {
        return nullptr;
    }
}

const DSP::IConstFilterProductInfo& GetPluginProductInfo() {
    static const DSP::CFilterProductInfo info("Quillon Audio", "Chorus Stereo", "4.1",
                                              "Copyright Quillon Audio", "", 5);
    return info;
}

const IPackageInfo& GetPluginPackageInfo() {
    static const CPackageInfo info("Quillon Audio", "Chorus", "Stereo");
    return info;
}

// bench/FilterBench.cpp creates the effect by this ID, so a change here has to be made there too.
const GUID& GetFilterClassId() {
    static constexpr GUID id = {0x94DCEE97, 0x654E, 0x4027, {0xB8, 0xB1, 0xCA, 0x7C, 0xF6, 0x9F, 0xAC, 0x46}};
    return id;
}

const GUID& GetPropertyPageClassId() {
    static constexpr GUID id = {0xE62A995A, 0xCB31, 0x4EB7, {0xA0, 0x56, 0x4F, 0xF0, 0x75, 0x4B, 0xE4, 0xAA}};
    return id;
}

} // namespace Ardel::Audio::Plugin
