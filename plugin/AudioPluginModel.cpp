#include "plugin/AudioPluginModel.h"

#include "SkinEngine/model/ModelFile.h"
#include "foundation/system/Folders.h"
#include "plugin/ModelStateFile.h"
#include "plugin/PluginModelObjects.h"

#include <map>

namespace Ardel::Audio::Plugin {

using AppEngine::CSkinModel;

namespace {

// The shared and global models of the process by their files. Only the models' thread uses it.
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
void CAudioPluginModel::Run(F&& function) const {
    Core::CFunctionCommand command(std::ref(function));
    loop_.Acquire()->Send(&command, false);
}

void CAudioPluginModel::SetGUIConnections(IPluginGUIConnections* connections) {
    UnloadModel();
    if (sharedModel_ || globalModel_)
        Run([this] {
            if (sharedModel_) StopWatching(*sharedModel_);
            sharedModel_.reset();
            globalModel_.reset();
            std::erase_if(GetModelCache(), [](const auto& entry) { return entry.second.expired(); });
        });
    loadingErrors_.clear();
    if (connections && connections->dataPath) Load(*connections);
}

void CAudioPluginModel::UnloadModel() {
    if (!model_) return;
    Run([this] {
        StopWatching(*model_);
        model_->GetEnableChangedEvent().RemoveListener(&notifyEnableChanged_);
        model_.reset();
    });
}

// The own model may use the objects of the other two.
void CAudioPluginModel::Load(IPluginGUIConnections& connections) {
    const IAudioPluginDataPath& paths = *connections.dataPath;
    const auto exists = [](const char* file) { return *file && System::FileExists(file); };
    if (exists(paths.GetGlobalModelFilePath()))
        Run([&] {
            globalModel_ = GetCachedModel(paths.GetGlobalModelFilePath(), paths.GetUserDataFolder());
        });
    if (exists(paths.GetSharedModelFilePath()))
        Run([&] {
            sharedModel_ = GetCachedModel(paths.GetSharedModelFilePath(), "");
            if (sharedModel_) Watch(*sharedModel_);
        });
    if (exists(paths.GetModelFilePath()))
        Run([&] {
            model_ = CreateModel([&](CSkinModel& model, Core::IMessageLog& log) {
                LoadPluginModelFile(paths.GetModelFilePath(), model, connections, log,
                                    {.changed = &notifyChanged_, .edited = &notifyEdited_},
                                    {sharedModel_.get(), globalModel_.get()});
            });
            if (!model_) return;
            Watch(*model_);
            model_->GetEnableChangedEvent().AddListener(notifyEnableChanged_);
        });
}

// A model with errors in its file is no model.
std::shared_ptr<CSkinModel> CAudioPluginModel::CreateModel(const CLoader& load) {
    isModelsThread = true;
    System::CMessageLoop& loop = *loop_.Acquire();
    CoreUtilities::CMemMessageLog log;
    const auto model = std::make_shared<CSkinModel>(&loop.GetTimerSerializer(), &loop, &log);
    load(*model, log);
    loop.GetTimerSerializer().ResetPhases();
    model->SetMessageLog(nullptr);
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
    if (model_) Run([&] { enabled = model_->IsEnabled(); });
    return enabled;
}

void CAudioPluginModel::SetEnabled(bool enabled) {
    if (model_) Run([&] { model_->SetEnabled(enabled); });
}

// The values are copied on the models' thread and written on this one: hosted plug-ins among them may need
// any thread for their part, and everybody waits for that of the models.
bool CAudioPluginModel::SerializeTo(Serialization::IWriteDataStream& writer) const {
    if (!model_) {
        const Core::CAutoLock hold(unreadLock_);
        return unreadState_.SerializeTo(writer);
    }
    CModelContent content;
    Run([&] { model_->SaveState(content.state); });
    return writer.WriteObject(GetModelKey(*model_, "model"), content);
}

bool CAudioPluginModel::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    if (!model_) {
        const Core::CAutoLock hold(unreadLock_);
        unreadState_.DeSerializeFrom(reader);
        return true;
    }
    const bool incremental = reader.IsIncremental();
    CModelContent content;
    if (incremental) Run([&] { model_->SaveState(content.state); });
    if (reader.ReadObject(GetModelKey(*model_, "model"), content) || !incremental)
        Run([&] { model_->RestoreState(content.state, incremental); });
    return true;
}

} // namespace Ardel::Audio::Plugin
