#pragma once

#include "dsp/filter/Filter.h"
#include "plugin/AudioInit.h"
#include "plugin/MTCaptureObjectFactories.h"

namespace Ardel::Audio::Plugin {

// The inputs of an effect that are no numbers. Any thread may set them; the effect takes
// over what changed before its next block.
class CEffectInputs {
public:
    explicit CEffectInputs(const DSP::IFilter& effect);

    bool IsEmpty() const;
    void Reset();              // to the defaults
    void ReleaseUnusedItems(); // the values that the effect has given back
    void AddListener(Core::ICommand& command);
    void RemoveListener(Core::ICommand& command);
    void SetAudioSetup(const CAudioSetup& setup); // for the custom properties that take an interest
    void DisconnectPreferences();

    // Hands new values over and flags them; answers whether there were any. Where it may not
    // wait, values that are just being set come with the next block.
    bool CollectChanges(DSP::CFilterProperties& values, bool wait);

private:
    template <class Call>
    void ForEach(Call call);

    System::CCriticalSection lock_; // of the values

public:
    TMTRefCountCaptureObjectFactories<DataModel::CStringKind> strings;
    TMTRefCountCaptureObjectFactories<DataModel::CCurveKind> curves;
    TMTRefCountCaptureObjectFactories<DataModel::CSurfaceKind> surfaces;
    TMTRefCountCaptureObjectFactories<DataModel::CCustomPropertyKind> customProperties;
};

} // namespace Ardel::Audio::Plugin
