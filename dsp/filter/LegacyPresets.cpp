/*
 * Copies an array of presets and counts the plain ones once, at construction.
 */
#include "dsp/filter/LegacyPresets.h"

#include <algorithm>

namespace Ardel::Audio::DSP {

CLegacyPresets::CLegacyPresets(int32_t count, const CLegacyPreset* presets) {
    // Without an array, `count` is ignored.
    if (!presets) return;
    presets_.assign(presets, presets + count);
    plainCount_ =
        static_cast<int32_t>(std::count_if(presets_.begin(), presets_.end(), [](const auto& preset) {
            return preset.GetPresetType() == PlainPreset;
        }));
}

} // namespace Ardel::Audio::DSP
