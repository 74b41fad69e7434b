/*
 * Copies bus descriptions, fills a configuration's channel lists and derives usable channel counts
 * from it.
 */
#include "dsp/filter/IOConfiguration.h"

namespace Ardel::Audio::DSP {

void CBusInfo::CopyFrom(const IBusInfo& other) {
    value1_ = other.GetBusValue1();
    value2_ = other.GetBusValue2();
    CObjectInfo::CopyFrom(other);
}

CIOConfiguration::CIOConfiguration(int32_t inputsCount, int32_t outputsCount, const char* name,
                                   const CInputInfo* inputsInfo, const COutputInfo* outputsInfo)
    : CObjectInfo(name) {
    inputs.store.SetCount(inputsCount, false);
    outputs.store.SetCount(outputsCount, false);
    // The lists must have their full size before this, because copy_n assigns to existing elements
    // and adds none.
    if (inputsInfo) std::copy_n(inputsInfo, inputsCount, inputs.store.begin());
    if (outputsInfo) std::copy_n(outputsInfo, outputsCount, outputs.store.begin());
}

void GetChannelCounts(const IIOConfiguration& configuration, int& inputs, int& outputs) {
    inputs = configuration.GetInputs().GetCount();
    outputs = configuration.GetOutputs().GetCount();
    if (inputs == 0) inputs = outputs;
    if (outputs == 0) outputs = inputs;
    // Still 0 only if both sides are empty: 0 and 1 have become 1 and 1 above, whereas 0 and 0
    // become 2 and 2 here.
    if (inputs == 0) inputs = outputs = 2;
}

} // namespace Ardel::Audio::DSP
