#include "plugin/AudioPluginModel.h"

#include "SkinEngine/model/ModelFile.h"
#include "foundation/system/Folders.h"
#include "plugin/ModelStateFile.h"
#include "plugin/PluginModelObjects.h"

#include <map>

namespace Ardel::Audio::Plugin {

using AppEngine::CSkinModel;

namespace {

// Maps the paths of model files to the shared and global models, which several instances use. Accessed only
// on the models' thread.
using CModelCache = std::map<Core::CCharString, std::weak_ptr<CSkinModel>>;
CModelCache& GetModelCache() {
    static CModelCache cache;
    return cache;
}

thread_local bool isModelsThread = false;

} // namespace

bool IsModelsThread() { return isModelsThread; }

AppEngine::ISkinModel* CAudioPluginModel::GetModel() { return model_.get(); }
AppEngine::ISkinModel* CAudioPluginModel::GetSharedModel() { return sharedModel_.get(); }
AppEngine::ISkinModel* CAudioPluginModel::GetGlobalModel() { return globalModel_.get(); }

template <class F>
void CAudioPluginModel::RunOnModelsThread(F&& function) const {
    Core::CFunctionCommand command(std::ref(function));
    loop_.Acquire()->Send(&command, false);
}

void CAudioPluginModel::SetGUIConnections(IPluginGUIConnections* connections) {
    UnloadModel();
    if (sharedModel_ || globalModel_)
        RunOnModelsThread([this] {
            if (sharedModel_) StopWatching(*sharedModel_);
            sharedModel_.reset();
            globalModel_.reset();
            std::erase_if(GetModelCache(), [](const auto& entry) { return entry.second.expired(); });
        });
    loadingErrors_.clear();
    if (connections && connections->dataPath) LoadModels(*connections);
}

void CAudioPluginModel::UnloadModel() {
    if (!model_) return;
    RunOnModelsThread([this] {
        StopWatching(*model_);
        model_->GetEnableChangedEvent().RemoveListener(&notifyEnableChanged_);
        model_.reset();
    });
}

void CAudioPluginModel::LoadModels(IPluginGUIConnections& connections) {
    const IAudioPluginDataPath& paths = *connections.dataPath;
    const auto exists = [](const char* file) { return *file && System::FileExists(file); };
    if (exists(paths.GetGlobalModelFilePath()))
        RunOnModelsThread([&] {
            globalModel_ = GetCachedModel(paths.GetGlobalModelFilePath(), paths.GetUserDataFolder());
        });
    if (exists(paths.GetSharedModelFilePath()))
        RunOnModelsThread([&] {
            constexpr const char* noStateFolder = ""; // its values are not saved
            sharedModel_ = GetCachedModel(paths.GetSharedModelFilePath(), noStateFolder);
            if (sharedModel_) Watch(*sharedModel_);
        });
    // The instance's own model is loaded last, because it may use objects of the other two.
    const auto loadOwnModel = [&](CSkinModel& model, Core::IMessageLog& log) {
        const CPluginObjectsListeners listeners{.changed = &notifyChanged_, .edited = &notifyEdited_};
        LoadPluginModelFile(paths.GetModelFilePath(), model, connections, log, listeners,
                            {sharedModel_.get(), globalModel_.get()});
    };
    if (exists(paths.GetModelFilePath()))
        RunOnModelsThread([&] {
            model_ = CreateModel(loadOwnModel);
            if (!model_) return;
            Watch(*model_);
            model_->GetEnableChangedEvent().AddListener(notifyEnableChanged_);
        });
}

// Returns null if there are errors in the file.
std::shared_ptr<CSkinModel> CAudioPluginModel::CreateModel(const CLoader& load) {
    isModelsThread = true; // this function runs only on the models' thread
    System::CMessageLoop& loop = *loop_.Acquire();
    CoreUtilities::CMemMessageLog log;
    const auto model = std::make_shared<CSkinModel>(&loop.GetTimerSerializer(), &loop, &log);
    load(*model, log);
    loop.GetTimerSerializer().ResetPhases(); // the periods of all timers begin together
    model->SetMessageLog(nullptr);           // `log` is about to be destroyed
    if (log.GetCount(Core::MessageError) == 0) return model;
    for (const auto& entry : log.GetDistinctEntries())
        if (entry.type == Core::MessageError) loadingErrors_ += entry.text.GetString() + std::string("\n");
    return nullptr;
}

std::shared_ptr<CSkinModel> CAudioPluginModel::GetCachedModel(const char* file, const char* stateFolder) {
    std::weak_ptr<CSkinModel>& cached = GetModelCache()[file];
    if (auto model = cached.lock()) return model;
    const auto model = CreateModel(
        [file](CSkinModel& target, Core::IMessageLog& log) { AppEngine::LoadModelFile(file, target, log); });
    cached = model;
    if (model && *stateFolder) CModelStateFile::Attach(*model, stateFolder, file);
    return model;
}

void CAudioPluginModel::Watch(CModel& model) {
    model.GetStateChangedEvent().AddListener(notifyChanged_);
    model.GetFlaggedChangeEvent().AddListener(notifyEdited_);
}

void CAudioPluginModel::StopWatching(CModel& model) {
    model.GetStateChangedEvent().RemoveListener(&notifyChanged_);
    model.GetFlaggedChangeEvent().RemoveListener(&notifyEdited_);
}

bool CAudioPluginModel::IsEnabled() const {
    bool enabled = true;
    if (model_) RunOnModelsThread([&] { enabled = model_->IsEnabled(); });
    return enabled;
}

void CAudioPluginModel::SetEnabled(bool enabled) {
    if (model_) RunOnModelsThread([&] { model_->SetEnabled(enabled); });
}

// The values are copied on the models' thread, but not written there. They may include hosted plug-ins: to
// write its state, a hosted plug-in may need another thread, which may be waiting for the models' thread.
bool CAudioPluginModel::SerializeTo(Serialization::IWriteDataStream& writer) const {
    if (!model_) {
        const Core::CAutoLock hold(unreadLock_);
        return unreadState_.SerializeTo(writer);
    }
    CModelContent content;
    RunOnModelsThread([&] { model_->SaveState(content.state); });
    return writer.WriteObject(GetModelKey(*model_, "model"), content);
}

bool CAudioPluginModel::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    if (!model_) { // the state is kept, so that saving the plug-in doesn't lose it
        const Core::CAutoLock hold(unreadLock_);
        unreadState_.DeSerializeFrom(reader);
        return true;
    }
    const bool isIncremental = reader.IsIncremental();
    CModelContent content;
    if (isIncremental) { // the stream contains only changes to the current state
        RunOnModelsThread([&] { model_->SaveState(content.state); });
        const bool hasChanges = reader.ReadObject(GetModelKey(*model_, "model"), content);
        if (!hasChanges) return true;
    } else { // if the stream contains nothing for this model, the empty content restores the default values
        reader.ReadObject(GetModelKey(*model_, "model"), content);
    }
    RunOnModelsThread([&] { model_->RestoreState(content.state, isIncremental); });
    return true;
}

} // namespace Ardel::Audio::Plugin
