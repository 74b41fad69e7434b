#pragma once

#include "dsp/filter/Filter.h"
#include "plugin/AudioInit.h"
#include "plugin/MTCaptureObjectFactories.h"

namespace Ardel::Audio::Plugin {

// The non-numeric inputs of an effect. Any thread may set them. The effect gets changes with its next block,
// or later if another thread is using the inputs or loading a state.
class CEffectInputs {
public:
    explicit CEffectInputs(const DSP::IFilter& effect);

    bool IsEmpty() const;
    void ResetToDefaults();
    void ReleaseUnusedItems(); // destroys replaced values that the effect no longer uses
    void AddListener(Core::ICommand& command);
    void RemoveListener(Core::ICommand& command);
    void SetAudioSetup(const CAudioSetup& setup); // some custom properties, such as hosted plug-ins, need it
    void DisconnectPreferences();

    // Copies changed inputs to `values` and sets their change flags there. Returns false if there are none.
    // If `wait` is false and another thread is using the inputs, the changes are left for the next call.
    bool CollectChanges(DSP::CFilterProperties& values, bool wait);

private:
    template <class Call>
    void ForEachInput(Call call);

    System::CCriticalSection lock_; // shared by all inputs

public:
    TMTRefCountCaptureObjectFactories<DataModel::CStringKind> strings;
    TMTRefCountCaptureObjectFactories<DataModel::CCurveKind> curves;
    TMTRefCountCaptureObjectFactories<DataModel::CSurfaceKind> surfaces;
    TMTRefCountCaptureObjectFactories<DataModel::CCustomPropertyKind> customProperties;
};

} // namespace Ardel::Audio::Plugin
