// The presets that are built into the effect.
#pragma once

#include "foundation/containers/Collections.h"
#include "plugin/PresetsManager.h"

namespace Ardel::Audio::Plugin {

class CAudioPluginLegacyPreset : public virtual IPreset {
public:
    void Set(CPresetsManager* owner, int index) {
        owner_ = owner;
        index_ = index;
    }

    const char* GetName() const override;
    bool Load() override;

private:
    const DSP::ILegacyPreset* Find() const; // null when the effect has none such

    CPresetsManager* owner_ = nullptr;
    int index_ = 0;
};

class CAudioPluginLegacyPresets : public CoreUtilities::TDynamicCollection<CAudioPluginLegacyPreset, IPreset,
                                                                           Containers::IVector<IPreset>> {
public:
    explicit CAudioPluginLegacyPresets(CPresetsManager& owner);
};

} // namespace Ardel::Audio::Plugin
