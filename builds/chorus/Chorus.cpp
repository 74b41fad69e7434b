// Definitions that the mono and the stereo plug-in share.
#include "dsp/PluginDefinition.h"

#include "plugin/AudioPluginDefinition.h"
#include "plugingui/AudioPluginSkinGUI.h"

namespace Ardel::Audio::Plugin {

bool IsFilterAvailable() { return true; }
double GetDefaultOutputRefreshRate() { return 50; }
CPluginOptions GetPluginOptions() {
    return {.option1 = true, .option2 = true, .savesState = true, .option4 = true, .option5 = false};
}
std::unique_ptr<IPluginGUI> CreatePluginGUI() {
    return std::make_unique<CAudioPluginSkinGUI>(CMakerPages{}); // neither page exists yet
}

} // namespace Ardel::Audio::Plugin
