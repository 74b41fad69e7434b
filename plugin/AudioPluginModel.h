// The models that a plug-in brings along as files: objects, links and formulas that work with
// or without an editor.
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

// The models live on the thread of their invoker; each is null where there is none. Enabling
// concerns the instance's own.
class IAudioPluginModel : public virtual Core::IEnable {
public:
    virtual AppEngine::ISkinModel* GetModel() = 0;       // of this instance
    virtual AppEngine::ISkinModel* GetSharedModel() = 0; // of all instances in the process
    virtual AppEngine::ISkinModel* GetGlobalModel() = 0; // the same, and kept in a file

    // Of the own model and the shared one. The second event leaves out what is no edit.
    virtual Core::IEventProvider& GetChangedEvent() = 0;
    virtual Core::IEventProvider& GetEditedEvent() = 0;
    virtual const char* GetLoadingErrors() const = 0; // a line for each; empty when all is well
};

// One thread serves the models of all instances. Whoever comes from another one waits for it, and may
// hold locks meanwhile.
bool IsModelsThread();

class CAudioPluginModel : public virtual IAudioPluginModel, public virtual Serialization::ISerializable {
public:
    CAudioPluginModel() = default;
    CAudioPluginModel(const CAudioPluginModel&) = delete;
    CAudioPluginModel& operator=(const CAudioPluginModel&) = delete;
    ~CAudioPluginModel() override { SetGUIConnections(nullptr); }

    // Loads the models; null unloads them. A file that is missing or has errors gives no model.
    void SetGUIConnections(IPluginGUIConnections* connections);
    void UnloadModel(); // only the own one, whose objects refer to the plug-in's

    AppEngine::ISkinModel* GetModel() override;
    AppEngine::ISkinModel* GetSharedModel() override;
    AppEngine::ISkinModel* GetGlobalModel() override;
    Core::IEventProvider& GetChangedEvent() override { return changed_; }
    Core::IEventProvider& GetEditedEvent() override { return edited_; }
    const char* GetLoadingErrors() const override { return loadingErrors_.c_str(); }

    bool IsEnabled() const override;
    void SetEnabled(bool enabled) override;
    Core::IEventProvider& GetEnableChangedEvent() override { return enableChanged_; }

    // The own model's state. As long as its file can't be loaded, what others have stored is kept.
    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

private:
    using CModel = AppEngine::CSkinModel;
    using CLoader = std::function<void(CModel& model, Core::IMessageLog& log)>;
    using CEventCommand = Core::TCommand<Core::CEventProvider>;

    template <class F>
    void Run(F&& function) const; // on the models' thread
    std::shared_ptr<CModel> CreateModel(const CLoader& load);
    std::shared_ptr<CModel> GetCachedModel(const char* file, const char* stateFolder);
    void Load(IPluginGUIConnections& connections);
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
