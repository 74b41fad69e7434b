#pragma once

#include "dsp/filter/Filter.h"
#include "dsp/filter/PackageInfo.h"
#include "plugin/PluginGUI.h"
#include "plugin/PluginOptions.h"

#include <memory>

namespace Ardel::Audio::Plugin {

// Which plug-in an instance is. The two descriptions are copied.
struct CAudioPluginDefinition {
    std::unique_ptr<DSP::IFilter> effect;
    std::unique_ptr<IPluginGUI> gui; // may be null, like the descriptions
    double defaultOutputRefreshRateHz = 50;
    const DSP::IConstFilterProductInfo* productInfo = nullptr; // null: the effect's own
    const IPackageInfo* packageInfo = nullptr;
    CPluginOptions options;
};

} // namespace Ardel::Audio::Plugin
