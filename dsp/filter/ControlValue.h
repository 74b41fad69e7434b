// Parameter values as positions of a MIDI controller or an automation lane, and back.
#pragma once

#include "dsp/filter/MIDICCSetting.h"
#include "foundation/description/ParamInfo.h"

namespace Ardel::Audio::DSP {

double ParamValueToControlValue(const DataModel::Objects::IConstParamInfo& info,
                                const Plugin::IMIDICCSetting& setting, double value); // 0 to 1
double ControlValueToParamValue(const DataModel::Objects::IConstParamInfo& info,
                                const Plugin::IMIDICCSetting& setting, double control);

} // namespace Ardel::Audio::DSP
