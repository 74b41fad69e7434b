// Factory presets that are built into the effect, not stored in files.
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
    const DSP::ILegacyPreset* FindInEffect() const; // null after the plug-in has destroyed its effect

    CPresetsManager* owner_ = nullptr;
    int index_ = 0;
};

class CAudioPluginLegacyPresets : public CoreUtilities::TDynamicCollection<CAudioPluginLegacyPreset, IPreset,
                                                                           Containers::IVector<IPreset>> {
public:
    explicit CAudioPluginLegacyPresets(CPresetsManager& owner);
};

} // namespace Ardel::Audio::Plugin
