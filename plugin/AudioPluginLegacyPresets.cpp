/*
 * Presents the presets built into an effect as a collection of IPreset objects. Each wrapper
 * stores only its manager and an index, and looks the preset up again on every call. If the effect
 * has gone, the name is therefore empty and loading fails. Loading writes to the plug-in's input
 * parameters, not to the effect.
 */
#include "plugin/AudioPluginLegacyPresets.h"

#include "math/Random.h"

#include <algorithm>

namespace Ardel::Audio::Plugin {

namespace {

// Makes each change a gesture of its own, so that the host and the editor treat it as a user's edit.
void EditParam(DataModel::ICaptureParam& param, double value) {
    param.BeginCapture();
    param.SetValue(value);
    param.EndCapture();
}

} // namespace

const DSP::ILegacyPreset* CAudioPluginLegacyPreset::FindInEffect() const {
    const DSP::ILegacyPresets* const presets = owner_ ? owner_->GetTarget().GetLegacyPresets() : nullptr;
    return presets && index_ < presets->GetCount() ? &presets->GetPreset(index_) : nullptr;
}

const char* CAudioPluginLegacyPreset::GetName() const {
    const DSP::ILegacyPreset* const preset = FindInEffect();
    const char* const name = preset ? preset->GetName() : nullptr;
    return name ? name : "";
}

bool CAudioPluginLegacyPreset::Load() {
    const DSP::ILegacyPreset* const preset = FindInEffect();
    // A preset is found only through `owner_`, so the pointer needs no check of its own here.
    auto* const inputs = preset ? owner_->GetTarget().GetInputParams() : nullptr;
    if (!inputs) return false;
    const auto loading = owner_->GetTarget().BeginLoading();
    owner_->SetCurrentProgram(index_);
    if (inputs->GetCount() > BypassInput) inputs->Get(BypassInput).SetValue(0);
    const DSP::IConstParamsValues& values = preset->GetValues();
    // Value i belongs to input FirstEffectInput + i. The smaller count keeps both indexes in
    // range; at zero or below, the loops don't run.
    const int count = std::min(inputs->GetCount() - FirstEffectInput, values.GetCount());
    if (preset->GetPresetType() == DSP::PlainPreset) {
        for (int i = 0; i < count; ++i)
            EditParam(inputs->Get(FirstEffectInput + i), values.GetValue(i));
    } else if (preset->GetPresetType() == DSP::RandomizingPreset) {
        Math::SeedRandom();
        for (int i = 0; i < count; ++i) {
            DataModel::ICaptureParam& param = inputs->Get(FirstEffectInput + i);
            const bool isRandomized = values.GetValue(i) != 0; // these presets contain only flags
            // An input whose flag is 0 keeps its current value; the others get a random one within
            // their own range.
            if (isRandomized)
                EditParam(param, Math::RandomDouble(param.GetInfo().GetMin(), param.GetInfo().GetMax()));
        }
    }
    return true;
}

CAudioPluginLegacyPresets::CAudioPluginLegacyPresets(CPresetsManager& owner) {
    const DSP::ILegacyPresets* const presets = owner.GetTarget().GetLegacyPresets();
    // The count is taken once, here, which is why FindInEffect checks the index each time.
    store.SetCount(presets ? presets->GetCount() : 0, true);
    for (int i = 0; i < GetCount(); ++i)
        store[i].Set(&owner, i);
}

} // namespace Ardel::Audio::Plugin
