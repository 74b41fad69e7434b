#include "plugin/AudioInit.h"

namespace Ardel::Audio {

using DataModel::Objects::IDynamicPropertyValue;

bool ApplyAudioSetup(IDynamicPropertyValue& value, const CAudioSetup& setup) {
    bool asked = false;
    auto* const sampleRate = Runtime::Query<ISampleRate>(value);
    if (sampleRate && sampleRate->GetSampleRate() != setup.sampleRate) {
        sampleRate->SetSampleRate(setup.sampleRate);
        asked = true;
    }
    if (auto* const init = Runtime::Query<IAudioInit>(value)) {
        init->Initialize(setup);
        asked = true;
    }
    return asked;
}

// Letting go does not change what a value is, and it has to happen to the value in use.
void DisconnectPreferences(const IDynamicPropertyValue& value) {
    auto& used = const_cast<IDynamicPropertyValue&>(value);
    if (auto* const preferences = Runtime::Query<IPreferencesConnect>(used)) preferences->Disconnect();
}

} // namespace Ardel::Audio
