#pragma once

#include "dsp/filter/Filter.h"
#include "dsp/filter/PackageInfo.h"
#include "plugin/PluginGUI.h"
#include "plugin/PluginOptions.h"

#include <memory>

namespace Ardel::Audio::Plugin {

// The parts of a plug-in instance that differ from product to product. The instance copies productInfo and
// packageInfo.
struct CAudioPluginDefinition {
    std::unique_ptr<DSP::IFilter> effect;
    std::unique_ptr<IPluginGUI> gui; // null: no editor
    double defaultOutputRefreshRateHz = 50;
    const DSP::IConstFilterProductInfo* productInfo = nullptr; // null: the effect's own
    const IPackageInfo* packageInfo = nullptr; // null: the user's folders are named after the library
    CPluginOptions options;
};

// Each product implements these functions, as well as those in "dsp/PluginDefinition.h".
CPluginOptions GetPluginOptions();
std::unique_ptr<IPluginGUI> CreatePluginGUI(); // null: no editor

} // namespace Ardel::Audio::Plugin
