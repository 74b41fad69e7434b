// The action by which a skin loads a plug-in into a property of its model: its menu, the plug-in's own
// editor, and the controls that the plug-in's parameters move.
#pragma once

#include "SkinEngine/action/CustomAction.h"
#include "SkinEngine/model/ModelReference.h"
#include "SkinEngine/ui/SkinWindow.h"
#include "gui/Menu.h"
#include "plugin/GUIConnections.h"
#include "pluginhost/AudioPluginPropertyValue.h"
#include "pluginhost/ParameterListener.h"
#include "pluginhost/ParamsMappingTable.h"
#include "pluginhost/PluginEditorWindow.h"

#include <deque>
#include <list>
#include <optional>
#include <vector>

namespace Ardel::Audio::PluginHost {

using AppEngine::IModelReference;
using AppEngine::TModelReference;

// What the editor lends to the actions of its skins. It outlives them.
struct CHostServices {
    AppEngine::ISkinWindow& skinWindow;
    Core::ICommand& edited;                     // a hosted plug-in has another state now
    const Plugin::CGUIConnections& connections; // as they are whenever they are used
};

// Everything happens on the thread of the skin.
class CLoadAudioPluginAction final : public AppEngine::CBaseCustomAction {
public:
    CLoadAudioPluginAction(const Containers::IConstNamedAttributes& attributes,
                           const CHostServices& services);
    ~CLoadAudioPluginAction() override { Disconnect(); }

    bool Connect(AppEngine::IAppModelConnect& model) override;
    void Disconnect() override;
    void Execute() override; // shows the menu

private:
    using ICaptureParam = DataModel::ICaptureParam;
    using IConstCaptureParam = DataModel::IConstCaptureParam;
    using ICaptureString = DataModel::ICaptureString;
    using IProperty = DataModel::ICaptureCustomProperty;
    template <class I>
    using CReferences = std::deque<TModelReference<I>>;

    Core::CLifeToken GetConnection() const { return connection_->GetToken(); }
    std::vector<IModelReference*> GetReferences();
    Core::ICapture& GetGesture() const { return *services_.skinWindow.GetSkinUI(); }
    bool IsAwake() const { return !alive_ || alive_->GetValue() != 0; } // not while a state is put in place
    HWND GetOwner() const { return services_.skinWindow.GetHandle(); }

    // LoadAudioPluginAction.cpp: the plug-in and its editor
    const IAudioPluginPropertyValue* GetPluginValue() const; // null when the property holds none
    CAudioSetup GetAudioSetup() const;
    void Prepare(IAudioPluginPropertyValue& value) const;
    void OnPluginChanged();
    void ReplacePlugin(std::unique_ptr<DataModel::Objects::IDynamicPropertyValue> value,
                       std::shared_ptr<Plugin::IAudioPlugin> plugin, bool showEditor);
    void ListenToParams();
    void SetPlugin(const DataModel::Objects::IDynamicPropertyValue& value);
    void ReleasePlugin();
    void ShowPluginState();
    void HideOpenEdit(const std::function<void()>& function);
    void OnEditBegin();
    void OnEdited();
    void OnEditEnd();
    void StoreEdit();
    void OnBypassChanged();
    bool HasEditor() const { return plugin_ && plugin_->GetEditor(); }
    bool HasEditorWindow() const { return editorWindow_ && editorWindow_->IsCreated(); }
    bool IsEditorShown() const;
    bool IsHandInEditor() const;
    void ShowEditor(bool show);
    void ReportEditorShown(bool shown);
    void OpenEditorWindow();
    void ShowEditorWindow();
    void CloseEditorWindow();
    void OnShowEditorChanged();
    void OnEditorClosed();
    void OnEditorMoved();
    void ApplyEditorPosition();
    void ForgetEditorPosition();
    void OnTopLevelChanged();

    // LoadAudioPluginMenu.cpp: what the menu offers
    const char* GetControlName(size_t slot) const; // of one that is there
    int AddItem(GUI::IMenu& menu, const char* name, std::function<void()> run) const;
    void AddPluginItems(GUI::IMenu& menu);
    void AddLoadItems(GUI::IMenu& menu);
    std::unique_ptr<GUI::IMenu> CreateMappingMenu();
    void ShowEditorOrError(bool show);
    void EditPlugin(const std::function<bool(Plugin::IAudioPlugin& plugin)>& edit);
    void ToggleBypass();
    void LoadPreset(int32_t index);
    void CopyPlugin();
    void CenterEditor();
    void LoadFromFile();
    void ChooseFromShell(const std::string& file);
    void LoadFrom(const std::string& file, int32_t pluginId);
    void Paste();
    void RemovePlugin();
    void ToggleTrackUndo();

    // ParamsMapping.cpp: parameters and controls
    bool CanMap() const { return plugin_ && mapping_ && propertyIndex_ != -1; }
    CParamsMappingTable GetMapping() const;
    void StoreMapping(const CParamsMappingTable& table) { mapping_.Edit(table); }
    void ApplyMapping();
    void RemoveMapping();
    void ResetMapping();
    void ResetMapping(CParamsMappingTable& table) const;
    bool ToggleMapping(CParamsMappingTable& table, int32_t param);
    bool ToggleMapping(int32_t param);
    void MapFromMenu(int32_t param);
    void MapAllParams();
    void SetLearning(bool learning);
    void CreateLearners();
    void Learn(int32_t param);
    void Dispose(std::unique_ptr<CParameterListener> listener);

    const CHostServices services_;
    std::optional<Core::CLife> connection_{std::in_place}; // ends with the model's objects
    bool isConnected_ = false;
    System::IThreadInvoker* invoker_ = nullptr;

    TModelReference<IProperty> property_;
    TModelReference<IConstCaptureParam> sampleRate_;
    TModelReference<IConstCaptureParam> maxBlockSize_;
    TModelReference<IConstCaptureParam> inputsCount_;
    TModelReference<IConstCaptureParam> outputsCount_;
    TModelReference<IConstCaptureParam> alive_;
    TModelReference<ICaptureString> name_;
    TModelReference<ICaptureParam> error_;
    TModelReference<ICaptureParam> bypass_;
    TModelReference<ICaptureParam> showEditor_;
    TModelReference<ICaptureParam> editorX_;
    TModelReference<ICaptureParam> editorY_;
    TModelReference<ICaptureParam> loaded_;
    TModelReference<ICaptureParam> trackUndoParam_;
    TModelReference<DataModel::IConstCaptureString> pluginsFolder_;
    TModelReference<ICaptureString> message_;
    TModelReference<IProperty> mapping_;
    CReferences<ICaptureParam> controls_; // these three by the number of the control
    CReferences<ICaptureString> controlNames_;
    CReferences<ICaptureParam> controlEnabled_;
    const std::string titlePrefix_;
    int32_t propertyIndex_ = -1; // -1: nothing can be mapped

    std::unique_ptr<DataModel::Objects::IDynamicPropertyValue> value_; // a copy of the one in use
    std::shared_ptr<Plugin::IAudioPlugin> plugin_;                     // null when it is missing
    unsigned lastChange_ = 0; // the number of the property's latest change
    std::unique_ptr<CPluginEditorWindow> editorWindow_;
    bool isReportingEditor_ = false; // the action itself writes what it also follows
    bool isPlacingEditor_ = false;
    bool isEditorPlaced_ = false; // without parameters for its position: it stays where it was left then

    std::optional<CPostedCommand> editBegin_, edited_, editEnd_; // listen to all parameters of the plug-in
    bool tracksUndo_ = true;
    int editDepth_ = 0;
    bool hasChanged_ = false; // since the edit began

    std::vector<std::unique_ptr<CParameterListener>> mapped_;
    std::vector<std::unique_ptr<CParamLearner>> learners_; // by parameter, while there are any
    bool isLearning_ = false;

    Core::TCommand<CLoadAudioPluginAction> showEditorWindow_{this, &CLoadAudioPluginAction::ShowEditorWindow};
    Core::TCommand<CLoadAudioPluginAction> onEditorClosed_{this, &CLoadAudioPluginAction::OnEditorClosed};
    Core::TCommand<CLoadAudioPluginAction> onEditorMoved_{this, &CLoadAudioPluginAction::OnEditorMoved};
    Core::TCommand<CLoadAudioPluginAction> onTopLevelChanged_{this,
                                                              &CLoadAudioPluginAction::OnTopLevelChanged};
    std::list<CoreUtilities::CCallbackHelper> paramListeners_;  // while there is a plug-in
    std::list<CoreUtilities::CCallbackHelper> editorListeners_; // and its editor's window
    std::optional<CoreUtilities::CCallbackHelper> topLevelListener_;
};

// For actions of the type "load_plugin_action".
class CLoadAudioPluginActionFactory : public virtual AppEngine::ICustomActionFactory {
public:
    static constexpr const char* ActionType = "load_plugin_action";

    explicit CLoadAudioPluginActionFactory(const CHostServices& services) : services_(services) {}
    Core::IMessageLog* SetMessageLog(Core::IMessageLog*) override { return nullptr; }
    std::unique_ptr<AppEngine::ICustomAction>
    CreateAction(const Containers::IConstNamedAttributes& attributes) const override {
        return std::make_unique<CLoadAudioPluginAction>(attributes, services_);
    }

private:
    const CHostServices services_;
};

} // namespace Ardel::Audio::PluginHost
