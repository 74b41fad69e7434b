#include "plugin/XMLPresetFile.h"

#include "plugin/PresetsManager.h"

namespace Ardel::Audio::Plugin {

void CXMLPresetFile::SetFile(const char* path) {
    path_ = path;
    name_ = path_.DuplicateFileTitle();
}

// A listener may refresh the list that holds this preset: its members are gone then.
bool CXMLPresetFile::Load() {
    const Core::CCharString path = path_;
    return owner_ && owner_->LoadPreset(path.GetString());
}

} // namespace Ardel::Audio::Plugin
