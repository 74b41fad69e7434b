#pragma once

#include "dsp/chorus/Chorus.h"
#include "dsp/chorus/StereoModulationFilter.h"

namespace Ardel::PluginsFilters {

class CStereoChorus : public Audio::DSP::TStereoModulationFilter<CChorus> {
public:
    std::unique_ptr<Audio::DSP::IFilter> Clone() const override {
        return std::make_unique<CStereoChorus>(*this);
    }
    const Audio::DSP::IConstFilterProductInfo& GetProductInfo() const override;
};

} // namespace Ardel::PluginsFilters
