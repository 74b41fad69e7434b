/*
 * Supplies the stereo chorus's filter, names and class IDs, next to the definitions in Chorus.cpp
 * that it shares with the mono plug-in.
 */
#include "dsp/PluginDefinition.h"
#include "dsp/chorus/StereoChorus.h"
#include "platform/Guid.h"

namespace Ardel::Audio::Plugin {

std::unique_ptr<DSP::IFilter> CreateFilter() { return std::make_unique<PluginsFilters::CStereoChorus>(); }

// The object is made at the first call and kept, so the returned reference stays valid.
const DSP::IConstFilterProductInfo& GetPluginProductInfo() {
    constexpr const char* description = "";
    constexpr int32_t productCode = 5;
    static const DSP::CFilterProductInfo info("Quillon Audio", "Chorus Stereo", "4.1",
                                              "Copyright Quillon Audio", description, productCode);
    return info;
}

const IPackageInfo& GetPluginPackageInfo() {
    static const CPackageInfo info("Quillon Audio", "Chorus", "Stereo");
    return info;
}

const GUID& GetFilterClassId() {
    static constexpr GUID id = ToGuid("94DCEE97-654E-4027-B8B1-CA7CF69FAC46");
    return id;
}

// Must differ from the filter's own ID and from the mono plug-in's page, as a class ID stands for
// one class.
const GUID& GetPropertyPageClassId() {
    static constexpr GUID id = ToGuid("E62A995A-CB31-4EB7-A056-4FF0754BE4AA");
    return id;
}

} // namespace Ardel::Audio::Plugin
