#include "plugin/XMLPresetFile.h"

#include "plugin/PresetsManager.h"

#include <filesystem>

namespace Ardel::Audio::Plugin {

Core::CCharString GetPresetName(const char* path) { return std::filesystem::path(path).stem().c_str(); }

void CXMLPresetFile::SetFile(const char* path) {
    path_ = path;
    name_ = GetPresetName(path);
}

bool CXMLPresetFile::Load() {
    // The path is copied, because a listener may refresh the list of presets, which destroys this one.
    const Core::CCharString path = path_;
    return owner_ && owner_->LoadPreset(path.GetString());
}

} // namespace Ardel::Audio::Plugin
