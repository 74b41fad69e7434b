#include "dsp/chorus/StereoChorus.h"

namespace Ardel::PluginsFilters {

const Audio::DSP::IConstFilterProductInfo& CStereoChorus::GetProductInfo() const {
    static const Audio::DSP::CFilterProductInfo info("Quillon Audio", "Stereo Chorus", "2.0",
                                                     "Copyright Quillon Audio",
                                                     "Classic Stereo Chorus Effect", 9);
    return info;
}

} // namespace Ardel::PluginsFilters
