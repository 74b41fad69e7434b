// Loads the model files that come with a plug-in. Models consist of objects, links and formulas that are
// active even when no editor is open.
#pragma once

#include "foundation/serialization/KeptState.h"
#include "foundation/system/MessageLoop.h"
#include "plugin/GUIConnections.h"

#include <functional>
#include <memory>
#include <string>

namespace Ardel::AppEngine {
class ISkinModel;
class CSkinModel;
} // namespace Ardel::AppEngine
namespace Ardel::Core {
class IMessageLog;
}

namespace Ardel::Audio::Plugin {

// Models must be used on their own thread (see ISkinModel::GetThreadInvoker). A model is null if its file is
// missing or has errors. SetEnabled affects only the instance's own model.
class IAudioPluginModel : public virtual Core::IEnable {
public:
    virtual AppEngine::ISkinModel* GetModel() = 0;       // belongs to this instance
    virtual AppEngine::ISkinModel* GetSharedModel() = 0; // belongs to all instances in the process
    virtual AppEngine::ISkinModel* GetGlobalModel() = 0; // shared as well, and its values are kept in a file

    // Both events report changes of the instance's own model and the shared model. GetEditedEvent leaves out
    // changes that don't create undo steps.
    virtual Core::IEventProvider& GetChangedEvent() = 0;
    virtual Core::IEventProvider& GetEditedEvent() = 0;
    virtual const char* GetLoadingErrors() const = 0; // one line for each error
};

// Returns whether the caller runs on the thread that all models share. Other threads may hold locks while
// they wait for that thread, so code on it must not call the host directly: the host might need such a lock.
bool IsModelsThread();

class CAudioPluginModel : public virtual IAudioPluginModel, public virtual Serialization::ISerializable {
public:
    CAudioPluginModel() = default;
    CAudioPluginModel(const CAudioPluginModel&) = delete;
    CAudioPluginModel& operator=(const CAudioPluginModel&) = delete;
    ~CAudioPluginModel() override { SetGUIConnections(nullptr); }

    void SetGUIConnections(IPluginGUIConnections* connections); // loads the models; null unloads them
    void UnloadModel(); // unloads only the instance's own model, which uses the plug-in's inputs and outputs

    AppEngine::ISkinModel* GetModel() override;
    AppEngine::ISkinModel* GetSharedModel() override;
    AppEngine::ISkinModel* GetGlobalModel() override;
    Core::IEventProvider& GetChangedEvent() override { return changed_; }
    Core::IEventProvider& GetEditedEvent() override { return edited_; }
    const char* GetLoadingErrors() const override { return loadingErrors_.c_str(); }

    bool IsEnabled() const override;
    void SetEnabled(bool enabled) override;
    Core::IEventProvider& GetEnableChangedEvent() override { return enableChanged_; }

    // Writes and reads the state of the instance's own model. If that model couldn't be loaded, its state is
    // kept as it was read, so that saving the plug-in doesn't lose it.
    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

private:
    using CModel = AppEngine::CSkinModel;
    using CLoader = std::function<void(CModel& model, Core::IMessageLog& log)>;
    using CEventCommand = Core::TCommand<Core::CEventProvider>;

    template <class F>
    void RunOnModelsThread(F&& function) const; // waits until the function has returned
    std::shared_ptr<CModel> CreateModel(const CLoader& load);
    std::shared_ptr<CModel> GetCachedModel(const char* file, const char* stateFolder);
    void LoadModels(IPluginGUIConnections& connections);
    void Watch(CModel& model);
    void StopWatching(CModel& model);

    mutable System::TSingletonInstance<System::CMessageLoopThread, System::CCriticalSection> loop_;
    std::shared_ptr<CModel> model_;
    std::shared_ptr<CModel> sharedModel_;
    std::shared_ptr<CModel> globalModel_;
    std::string loadingErrors_;
    mutable System::CCriticalSection unreadLock_;
    Serialization::CKeptState unreadState_;

    System::CMTEventProvider changed_;
    System::CMTEventProvider edited_;
    System::CMTEventProvider enableChanged_;
    CEventCommand notifyChanged_{&changed_, &Core::CEventProvider::Notify};
    CEventCommand notifyEdited_{&edited_, &Core::CEventProvider::Notify};
    CEventCommand notifyEnableChanged_{&enableChanged_, &Core::CEventProvider::Notify};
};

} // namespace Ardel::Audio::Plugin
