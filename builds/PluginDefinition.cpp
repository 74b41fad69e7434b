// What all deliverables have in common.
#include "dsp/PluginDefinition.h"

namespace Ardel::Audio::Plugin {

bool IsFilterAvailable() { return true; }
double GetDefaultOutputRefreshRate() { return 50; }

} // namespace Ardel::Audio::Plugin
