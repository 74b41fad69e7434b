// Converts parameter values to positions of a MIDI controller or automation curve (from 0 to 1), and back.
#pragma once

#include "dsp/filter/MIDICCSetting.h"
#include "foundation/description/ParamInfo.h"

namespace Ardel::Audio::DSP {

double ParamValueToControlValue(const DataModel::Objects::IConstParamInfo& info,
                                const Plugin::IMIDICCSetting& setting, double value);
double ControlValueToParamValue(const DataModel::Objects::IConstParamInfo& info,
                                const Plugin::IMIDICCSetting& setting, double control);

} // namespace Ardel::Audio::DSP
