#pragma once

#include "dsp/filter/TransportInfo.h"
#include "pluginhost/vst/VstInterface.h"

namespace Ardel::Audio::VSTHost {

// Tells a plug-in where the host's song stands, as far as the host says so itself; null: it does not.
void UpdateTimeInfo(VstTimeInfo& info, const DSP::ITransportInfo* transport, double sampleRate);

} // namespace Ardel::Audio::VSTHost
