// Which plug-in a deliverable is. Everything above `builds/` is the same in all of them; there
// each gives these functions its own content.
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
