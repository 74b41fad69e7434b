#pragma once

#include "foundation/core/CharString.h"
#include "plugin/Preset.h"

namespace Ardel::Audio::Plugin {

class CPresetsManager;

// Returns the file's name without the extension. It may contain a backslash, for example "AC\DC".
Core::CCharString GetPresetName(const char* path);

class CXMLPresetFile : public virtual IPreset {
public:
    void SetOwner(CPresetsManager* owner) { owner_ = owner; }
    void SetFile(const char* path);

    const char* GetName() const override { return name_.GetString(); }
    const char* GetPath() const override { return path_.GetString(); }
    bool Load() override;

private:
    Core::CCharString path_;
    Core::CCharString name_;
    CPresetsManager* owner_ = nullptr;
};

} // namespace Ardel::Audio::Plugin
