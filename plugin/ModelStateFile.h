#pragma once

#include "SkinEngine/model/SkinModelState.h"

namespace Ardel::Audio::Plugin {

// Under which a model's state is stored: its identifier, unless files could not hold that as a
// name. The answer lives as long as both.
const char* GetModelKey(const AppEngine::ISkinModel& model, const char* otherwise);

// As the model itself is stored.
struct CModelContent final : public virtual Serialization::ISerializable {
    bool SerializeTo(Serialization::IWriteDataStream& writer) const override {
        return writer.WriteObject("state", state);
    }
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override {
        const bool ok = reader.ReadObject("state", state);
        if (!ok && !reader.IsIncremental()) state.Clear();
        return ok;
    }
    AppEngine::CSkinModel::CState state;
};

// Keeps the state of a model in a file from one run of the plug-in to the next.
class CModelStateFile {
public:
    // Reads the file in the folder that is named after the model, or else after the model's own
    // file, and writes it whenever the state changes, until the model goes. What other programs have written
    // meanwhile stays, where nothing has changed here.
    static void Attach(AppEngine::CSkinModel& model, const char* folder, const char* modelFile);

    CModelStateFile(AppEngine::CSkinModel& model, const char* folder, const char* modelFile);
    CModelStateFile(const CModelStateFile&) = delete;
    CModelStateFile& operator=(const CModelStateFile&) = delete;
    ~CModelStateFile() { model_.GetStateChangedEvent().RemoveListener(&save_); }

private:
    void Save();

    AppEngine::CSkinModel& model_;
    const Core::CCharString modelFileName_;
    Core::CCharString path_;
    AppEngine::CSkinModel::CState saved_; // or read
    Core::TCommand<CModelStateFile> save_{this, &CModelStateFile::Save};
};

} // namespace Ardel::Audio::Plugin
