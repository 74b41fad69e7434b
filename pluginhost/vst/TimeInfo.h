#pragma once

#include "dsp/filter/TransportInfo.h"
#include "pluginhost/vst/VstInterface.h"

namespace Ardel::Audio::VSTHost {

// Fills in the song position and tempo for a plug-in. `transport` is null if the host doesn't provide them.
void UpdateTimeInfo(VstTimeInfo& info, const DSP::ITransportInfo* transport, double sampleRate);

} // namespace Ardel::Audio::VSTHost
