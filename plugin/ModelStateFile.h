#pragma once

#include "SkinEngine/model/SkinModelState.h"

namespace Ardel::Audio::Plugin {

// Returns the key under which a model's state is stored: its identifier, or `otherwise` if that isn't a valid
// XML name. The result is one of these texts, not a copy.
const char* GetModelKey(const AppEngine::ISkinModel& model, const char* otherwise);

// A copy of a model's state. It is stored in the same format as the model itself.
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

// Saves the state of a model in a file, so that it is still available after a restart of the host.
class CModelStateFile {
public:
    // Loads the state, and saves it whenever it changes, as long as the model exists. The state's file in
    // `folder` is named after the model's identifier, or after `modelFile` if it has none. Saving keeps
    // changes that other programs have made to the file, unless the same value has changed here, too.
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
    AppEngine::CSkinModel::CState saved_; // the model's state when the file was last read or written
    Core::TCommand<CModelStateFile> save_{this, &CModelStateFile::Save};
};

} // namespace Ardel::Audio::Plugin
