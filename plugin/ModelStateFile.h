#pragma once

#include "SkinEngine/model/SkinModel.h"

namespace Ardel::Audio::Plugin {

// Under which a model's state is stored: its identifier, unless files could not hold that as a
// name. The answer lives as long as both.
const char* GetModelKey(const AppEngine::ISkinModel& model, const char* otherwise);

// Keeps the state of a model in a file from one run of the plug-in to the next.
class CModelStateFile {
public:
    // Reads the file in the folder that is named after the model, or else after the model's own
    // file, and writes it whenever the state changes, until the model goes.
    static void Attach(AppEngine::ISkinModel& model, const char* folder, const char* modelFile);

    CModelStateFile(AppEngine::ISkinModel& model, const char* folder, const char* modelFile);
    CModelStateFile(const CModelStateFile&) = delete;
    CModelStateFile& operator=(const CModelStateFile&) = delete;
    ~CModelStateFile() { model_.GetStateChangedEvent().RemoveListener(&save_); }

private:
    void Save();

    AppEngine::ISkinModel& model_;
    const Core::CCharString modelFileName_;
    Core::CCharString path_;
    Core::TCommand<CModelStateFile> save_{this, &CModelStateFile::Save};
};

} // namespace Ardel::Audio::Plugin
