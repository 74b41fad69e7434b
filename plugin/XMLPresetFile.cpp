#include "plugin/XMLPresetFile.h"

#include "plugin/PresetsManager.h"

namespace Ardel::Audio::Plugin {

void CXMLPresetFile::SetFile(int program, const char* path) {
    program_ = program;
    path_ = path;
    name_ = path_.DuplicateFileTitle();
}

// A listener may refresh the list that holds this preset: its members are gone then.
bool CXMLPresetFile::Load() {
    if (!owner_) return false;
    CPresetsManager& owner = *owner_;
    const Core::CCharString path = path_;
    const Core::CCharString previousName = owner.GetProgramName();
    owner.SetCurrentProgram(program_);
    if (owner.LoadPreset(path.GetString())) return true;
    // The number stays, so that the next step gets past this preset.
    owner.SetProgramName(previousName.GetString());
    return false;
}

} // namespace Ardel::Audio::Plugin
