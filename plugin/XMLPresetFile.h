#pragma once

#include "foundation/core/CharString.h"
#include "plugin/Preset.h"

namespace Ardel::Audio::Plugin {

class CPresetsManager;

// A preset in a file, named after it.
class CXMLPresetFile : public virtual IPreset {
public:
    void SetOwner(CPresetsManager* owner) { owner_ = owner; }
    void SetFile(int program, const char* path);

    const char* GetName() const override { return name_.GetString(); }
    bool Load() override;

private:
    Core::CCharString path_;
    Core::CCharString name_;
    int program_ = -1;
    CPresetsManager* owner_ = nullptr;
};

} // namespace Ardel::Audio::Plugin
