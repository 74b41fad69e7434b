// An action with which the user loads a plug-in into a property of the skin's model. It shows a menu and the
// plug-in's own editor, and lets the plug-in's parameters move controls of the skin.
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

// Provided by our editor. These objects exist at least until the action is disconnected.
struct CHostServices {
    AppEngine::ISkinWindow& skinWindow;
    Core::ICommand& stateChangedCommand;        // executed when a hosted plug-in's state has changed
    const Plugin::CGUIConnections& connections; // the pointers in it can change
};

// Used on the skin's thread only. The plug-in may change its parameters on any thread, but the resulting
// events are posted to the skin's thread.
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
    // The skin's model is disabled, for example, while our own plug-in is loading a state.
    bool IsModelEnabled() const { return !alive_ || alive_->GetValue() != 0; }
    HWND GetOwner() const { return services_.skinWindow.GetHandle(); }

    // LoadAudioPluginAction.cpp: the plug-in and its editor
    const IAudioPluginPropertyValue* GetPluginValue() const; // null if the property is empty
    CAudioSetup GetAudioSetup() const;
    void PreparePluginValue(IAudioPluginPropertyValue& value) const;
    void OnPluginChanged();
    void ReplacePlugin(std::unique_ptr<DataModel::Objects::IDynamicPropertyValue> value,
                       std::shared_ptr<Plugin::IAudioPlugin> plugin, bool showEditor);
    void ListenToParams();
    void SetPlugin(const DataModel::Objects::IDynamicPropertyValue& value);
    void ReleasePlugin();
    void UpdateStatusInModel();
    void RunWithOpenEditHidden(const std::function<void()>& function);
    void OnEditBegin();
    void OnEdited();
    void OnEditEnd();
    void StoreEditAsUndoStep();
    void OnBypassChanged();
    bool HasEditor() const { return plugin_ && plugin_->GetEditor(); }
    bool HasEditorWindow() const { return editorWindow_ && editorWindow_->IsCreated(); }
    bool IsEditorShown() const;
    bool IsEditorActive() const;
    void ShowEditor(bool show);
    void SetShowEditorParam(bool shown);
    void OpenEditorWindow();
    void ShowEditorOverSkin();
    void CloseEditorWindow();
    void OnShowEditorChanged();
    void OnEditorClosed();
    void OnEditorMoved();
    void ApplyEditorPosition();
    void ForgetEditorPosition();
    void OnTopLevelChanged();

    // LoadAudioPluginMenu.cpp: the menu and its commands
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
    void ChooseFile();
    void ChoosePluginInFile(const std::string& file);
    void LoadPluginFile(const std::string& file, int32_t pluginId);
    void PastePlugin();
    void RemovePlugin();
    void ToggleTrackUndo();

    // ParamsMapping.cpp: controls that follow the plug-in's parameters
    const char* GetControlName(size_t slot) const; // the control must exist
    bool CanMap() const { return plugin_ && mapping_ && propertyIndex_ != -1; }
    CParamsMappingTable GetMapping() const;
    void StoreMapping(const CParamsMappingTable& table) { mapping_.Edit(table); }
    void ApplyMapping();
    void ResetUnassignedControls(const CParamsMappingTable& table);
    void DisconnectControls();
    void ResetMapping();
    void FreeOwnEntries(CParamsMappingTable& table) const;
    bool ToggleMapping(CParamsMappingTable& table, int32_t param); // returns false if no control is free
    void MoveControlToParam(size_t slot, int32_t param);
    bool ToggleMapping(int32_t param);
    void MapFromMenu(int32_t param);
    void MapAllParams();
    void SetLearning(bool learning);
    void CreateLearners();
    void MapEditedParam(int32_t param);
    void DestroyLater(std::unique_ptr<CParameterListener> listener);

    const CHostServices services_;
    std::optional<Core::CLife> connection_{std::in_place}; // renewed by Disconnect, which ends earlier tokens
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
    CReferences<ICaptureParam> controls_; // in the same order as the next two lists
    CReferences<ICaptureString> controlNames_;
    CReferences<ICaptureParam> controlEnabled_;
    const std::string titlePrefix_;
    int32_t propertyIndex_ = -1; // N of "dsp.input_propertyN"; with other properties, nothing can be mapped

    std::unique_ptr<DataModel::Objects::IDynamicPropertyValue> value_; // a copy of the property's value
    std::shared_ptr<Plugin::IAudioPlugin> plugin_;                     // null if none is loaded
    unsigned lastChange_ = 0; // counts the calls of OnPluginChanged, so that a call notices nested ones
    std::unique_ptr<CPluginEditorWindow> editorWindow_;
    bool isUpdatingShowEditor_ = false; // while the action itself sets showEditor_
    bool isPlacingEditor_ = false;   // while the action itself sets the window's position or its parameters
    bool wasEditorCentered_ = false; // without editorX_ and editorY_, the window is only centred once

    std::optional<CPostedCommand> editBegin_, edited_, editEnd_; // listen to all parameters of the plug-in
    bool tracksUndo_ = true;
    int editDepth_ = 0;
    bool hasChanged_ = false; // whether a parameter has changed since the edit began

    std::vector<std::unique_ptr<CParameterListener>> mappedParams_;
    std::vector<std::unique_ptr<CParamLearner>> learners_; // by parameter number; empty if not learning
    bool isLearning_ = false;

    Core::TCommand<CLoadAudioPluginAction> showEditorOverSkin_{this,
                                                               &CLoadAudioPluginAction::ShowEditorOverSkin};
    Core::TCommand<CLoadAudioPluginAction> onEditorClosed_{this, &CLoadAudioPluginAction::OnEditorClosed};
    Core::TCommand<CLoadAudioPluginAction> onEditorMoved_{this, &CLoadAudioPluginAction::OnEditorMoved};
    Core::TCommand<CLoadAudioPluginAction> onTopLevelChanged_{this,
                                                              &CLoadAudioPluginAction::OnTopLevelChanged};
    std::list<CoreUtilities::CCallbackHelper> paramListeners_;
    std::list<CoreUtilities::CCallbackHelper> editorListeners_;
    std::optional<CoreUtilities::CCallbackHelper> topLevelListener_;
};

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
