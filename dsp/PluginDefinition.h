// Describes a plug-in and creates its effect. Each plug-in implements these functions in its own folder in
// `builds/`. The code in all other folders is the same for all plug-ins.
#pragma once

#include "dsp/filter/Filter.h"
#include "dsp/filter/PackageInfo.h"
#include "platform/Types.h"

#include <memory>

namespace Ardel::Audio::Plugin {

bool IsFilterAvailable();
std::unique_ptr<DSP::IFilter> CreateFilter();
const DSP::IConstFilterProductInfo& GetPluginProductInfo();
const IPackageInfo& GetPluginPackageInfo();
double GetDefaultOutputRefreshRate(); // Hz
const GUID& GetFilterClassId();
const GUID& GetPropertyPageClassId();

} // namespace Ardel::Audio::Plugin
