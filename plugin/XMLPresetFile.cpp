#include "plugin/XMLPresetFile.h"

#include "plugin/PresetsManager.h"

namespace Ardel::Audio::Plugin {

void CXMLPresetFile::SetFile(const char* path) {
    path_ = path;
    name_ = path_.DuplicateFileTitle();
}

bool CXMLPresetFile::Load() {
    // The path is copied, because a listener may refresh the list of presets, which destroys this one.
    const Core::CCharString path = path_;
    return owner_ && owner_->LoadPreset(path.GetString());
}

} // namespace Ardel::Audio::Plugin
