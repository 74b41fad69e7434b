#include "plugin/AudioInit.h"

namespace Ardel::Audio {

using DataModel::Objects::IDynamicPropertyValue;

bool ApplyAudioSetup(IDynamicPropertyValue& value, const CAudioSetup& setup) {
    bool mayHaveChanged = false;
    auto* const sampleRate = Runtime::Query<ISampleRate>(value);
    if (sampleRate && sampleRate->GetSampleRate() != setup.sampleRate) {
        sampleRate->SetSampleRate(setup.sampleRate);
        mayHaveChanged = true;
    }
    if (auto* const init = Runtime::Query<IAudioInit>(value)) {
        init->Initialize(setup);
        mayHaveChanged = true; // Initialize doesn't report whether it has changed anything
    }
    return mayHaveChanged;
}

void DisconnectPreferences(const IDynamicPropertyValue& value) {
    // Disconnecting a copy would have no effect. The cast is safe, since the value's content doesn't change.
    auto& connected = const_cast<IDynamicPropertyValue&>(value);
    if (auto* const preferences = Runtime::Query<IPreferencesConnect>(connected)) preferences->Disconnect();
}

} // namespace Ardel::Audio
