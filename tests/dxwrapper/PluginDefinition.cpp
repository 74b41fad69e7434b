// Each product implements these functions. Here, the test program takes its place.
#include "tests/dxwrapper/PluginDefinition.h"

#include "dsp/PluginDefinition.h"
#include "dsp/chorus/StereoChorus.h"
#include "platform/Guid.h"
#include "plugin/AudioPluginDefinition.h"

namespace Ardel::Audio::Plugin {

bool IsFilterAvailable() { return true; }
// Tests can clear `canCreateFilter` to see what happens when there is no filter: the result is
// then null.
std::unique_ptr<DSP::IFilter> CreateFilter() {
    return canCreateFilter ? std::make_unique<PluginsFilters::CStereoChorus>() : nullptr;
}
double GetDefaultOutputRefreshRate() { return 50; }
CPluginOptions GetPluginOptions() { return {}; }
std::unique_ptr<IPluginGUI> CreatePluginGUI() { return nullptr; }

const DSP::IConstFilterProductInfo& GetPluginProductInfo() {
    // Static, because the caller gets a reference that must outlive the call. The same holds for
    // the other functions here that return one.
    static const DSP::CFilterProductInfo info("Quillon Audio", "Test");
    return info;
}
const IPackageInfo& GetPluginPackageInfo() {
    static const CPackageInfo info("Quillon Audio", "Chorus", "Test");
    return info;
}
const GUID& GetFilterClassId() {
    static constexpr GUID id = ToGuid("6A1C1E0B-6C52-4B0B-8C57-2B4A3C0D9E01");
    return id;
}
const GUID& GetPropertyPageClassId() {
    // Differs from the filter's id in the last digit: COM tells classes apart by their ids, so the
    // two must not be equal.
    static constexpr GUID id = ToGuid("6A1C1E0B-6C52-4B0B-8C57-2B4A3C0D9E02");
    return id;
}

} // namespace Ardel::Audio::Plugin
