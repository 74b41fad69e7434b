// The plug-in's editor. It shows a skin in the host's window, and implements the menus and the commands for
// presets, skins and settings.
#pragma once

#include "SkinEngine/action/CustomAction.h"
#include "datamodel/Action.h"
#include "datamodel/ProxyGate.h"
#include "foundation/serialization/MemDataObject.h"
#include "foundation/system/Timers.h"
#include "plugin/GUIConnections.h"
#include "plugin/MIDICCMessageTimerProxy.h"
#include "plugin/MIDILearner.h"
#include "plugin/PluginGUI.h"
#include "plugingui/EditorState.h"

#include <array>
#include <list>
#include <map>
#include <set>

namespace Ardel::GUI {
class IMenu;
} // namespace Ardel::GUI

namespace Ardel::Audio::Plugin {

struct CPluginSettings;

struct CMakerPages { // web addresses; if one is empty, the main menu has no item for it
    std::string product;
    std::string skins;
};

// Lets a plug-in add its own actions and widgets to the skin language.
class ICustomPluginGUI : public virtual IPluginGUI {
public:
    virtual bool RegisterCustomActionFactory(const char* type, AppEngine::ICustomActionFactory* factory,
                                             bool owned) = 0;
    virtual bool RegisterCustomWidgetFactory(const char* element, AppEngine::ICustomWidgetFactory* factory,
                                             bool owned) = 0;
};

// Calls from other threads only use thread-safe members such as state_, or are passed on to the window's
// thread. While a menu or a dialog is open, the editor may be closed, disconnected or destroyed. Code that
// runs after the user's answer must therefore first check the token from GetSession.
class CAudioPluginSkinGUI : public virtual ICustomPluginGUI {
public:
    explicit CAudioPluginSkinGUI(CMakerPages pages);
    CAudioPluginSkinGUI(const CAudioPluginSkinGUI&) = delete;
    CAudioPluginSkinGUI& operator=(const CAudioPluginSkinGUI&) = delete;
    ~CAudioPluginSkinGUI() override;

    void SetConnections(IPluginGUIConnections* connections) override;
    bool Open(HWND parent) override;
    void Close() override;
    void SetVisible(bool visible) override;
    void SetPosition(const Core::C2DRectangle& position) override;
    void Invalidate() override { outerWindow_.Invalidate(); }
    Core::C2DSize GetSize() const override { return skinWindow_.GetSize(); }
    const char* GetTitle() const override { return ""; }
    HWND GetWindowHandle() const override { return outerWindow_.GetHandle(); }
    Core::IEventProvider& GetSizeChangedEvent() override { return sizeChanged_; }
    Core::IEventProvider& GetStateChangedEvent() override { return stateChanged_; }
    double GetOpacity() const override { return skinWindow_.GetWindowOpacity(); }
    Core::IEventProvider& GetOpacityChangedEvent() override { return skinWindow_.GetOpacityChangedEvent(); }
    void DisableGUI() override;
    void EnableGUI() override;
    bool IsInGesture() const override { return skinWindow_.IsInGesture(); }
    bool PostStoreUndoState() override;

    bool RegisterCustomActionFactory(const char* type, AppEngine::ICustomActionFactory* factory,
                                     bool owned) override;
    bool RegisterCustomWidgetFactory(const char* element, AppEngine::ICustomWidgetFactory* factory,
                                     bool owned) override;

    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

protected:
    // Called in this order while a skin is loaded. Derived editors can add objects of their own to the skin.
    virtual void AddCustomDefines(Containers::INamedAttributes&) {}
    virtual void OnSkinPreParsed(const AppEngine::ISkinModelExposure&) {}
    virtual void OnSkinModelReady(const AppEngine::ISkinModelExposure&, AppEngine::ISkinModel&) {}
    virtual void OnSkinLoaded() {}

    // Menu items and skins run these commands. Derived editors can replace them.
    virtual void ShowAbout();
    virtual void OpenSkinsPage();
    virtual void OpenProductPage();
    virtual void OpenUserManual();
    virtual void OpenLegalInformation();
    virtual void OpenMainMenu();
    virtual void OpenPresetsMenu();

private:
    enum EAction { // ActionTable describes them
        ActionMenu,
        ActionPresetsMenu,
        ActionLoad,
        ActionSaveAs,
        ActionSaveAsDefault,
        ActionResetDefault,
        ActionCopy,
        ActionPaste,
        ActionNext,
        ActionPrevious,
        ActionUndo,
        ActionRedo,
        ActionResetMIDISettings,
        ActionSetPresetSkin,
        ActionUseGlobalSkin,
        ActionPresetSettings,
        ActionGlobalSettings,
        ActionUserManual,
        ActionCheckForUpdates,
        ActionMoreSkins,
        ActionLegalInformation,
        ActionAbout,
        ActionsCount
    };
    enum ENeed { NeedNothing, NeedHistory, NeedPresets };
    struct CActionEntry;
    static const std::array<CActionEntry, ActionsCount> ActionTable;
    using Action = DataModel::Objects::CAction;

    // Defined in AudioPluginSkinGUI.cpp: threads, windows and the skin.
    bool IsOpen() const { return outerWindow_.IsCreated() && skinWindow_.IsCreated(); }
    bool IsOnWindowThread() const;
    void RunOnWindowThread(const std::function<void()>& function); // waits until the function has returned
    bool Post(std::function<void()> function);                     // runs it later, on the window's thread
    void RunOrPost(const std::function<void()>& function); // runs it now if this is the window's thread
    Core::CLifeToken GetSession() const { return session_->GetToken(); }
    void EndSession();
    void UnloadSkin();
    void CloseFieldForTyping();
    void DestroyWindows();
    void ReportModelErrors();
    void WaitForAnswers(bool includesDialogs);
    void Disconnect();
    void Connect(IPluginGUIConnections& connections);
    bool LoadSkin(const std::string& file, bool isSubstitute);
    void ChooseAndLoadSkin(std::function<void()> then = {});
    void LoadSubstituteSkin(const std::string& failedFile);
    void ChooseSkinFile(bool isGlobal, const std::string& file, std::function<void(bool chosen)> then);
    bool IsMissingSkinBack() const;
    void ShowLoadedState();
    void StoreSkinValues() const;
    void PauseSkin();
    void ResumeSkin();
    void OnSkinWindowResized();
    void OnSkinModelChanged();
    void OnSkinEdited();
    void OnSettingsChanged();
    void SetModified(bool modified);
    // To be called before a command changes something. Earlier changes, for example by automation while a
    // dialog was open, must not become part of the command's undo step. The host may close the editor during
    // this call, because hosted plug-ins write their state, too.
    void UpdateUndoState();
    void StoreUndoState();
    void UpdateUndoActions();
    void UpdateCurrentPresetName();

    // Defined in EditorActions.cpp: the menus, and the actions and values that skins can use.
    void CreateActions();
    bool IsAvailable(ENeed need) const;
    void AddSkinActions(const AppEngine::ISkinModelExposure& usedNames, AppEngine::ISkinModel& model);
    void AddSetupActions(const AppEngine::ISkinModelExposure& usedNames, AppEngine::ISkinModel& model);
    void AddPresetValues(const AppEngine::ISkinModelExposure& usedNames, AppEngine::ISkinModel& model);
    void BuildPresetsMenu(GUI::IMenu& menu);
    void AddActionItems(GUI::IMenu& menu, std::initializer_list<EAction> actions);

    // Defined in EditorCommands.cpp: the commands for presets, skins and settings.
    void LoadPresetFromFile();
    void LoadPresetFromMenu(IPreset& preset);
    void LoadNextPreset();
    void LoadPreviousPreset();
    void LoadPreset(const std::function<bool()>& load);
    void SavePresetToFile();
    void SaveAsDefaultPreset();
    bool SavePreset(const std::function<bool()>& save);
    void ResetDefaultPreset();
    Core::CCharString GetPresetClipboardType() const;
    void CopyPreset();
    void PastePreset();
    bool CanPastePreset() const;
    void Undo();
    void Redo();
    void ResetPresetMIDISettings();
    void SetInputMIDISettingsOwn(); // the preset then no longer uses the global settings
    void SetOutputMIDISettingsOwn();
    void SetPresetSkinFromMenu();
    void UseGlobalSkin();
    void OnOtherSkinChosen();
    std::shared_ptr<CPluginSettings> ReadPresetSettings(IMIDIController& midi) const;
    void OpenPresetSettings();
    void ApplyPresetSettings(const CPluginSettings& original, const CPluginSettings& edited);
    void ApplySkinChoice(const CPluginSettings& original, const CPluginSettings& edited);
    std::shared_ptr<CPluginSettings> ReadGlobalSettings(const IAudioPluginDefaultSettings& global) const;
    void OpenGlobalSettings();
    void ApplyGlobalSettings(const CPluginSettings& original, const CPluginSettings& edited);
    void SaveGlobalSettings();
    void OpenSettingsDialog(std::shared_ptr<CPluginSettings> settings, const char* title,
                            Serialization::CMemDataObject& page, std::function<void()> confirmed);
    std::string GetSkinLanguageVersion() const;
    bool ShowAboutDialog();
    void ShowAboutMessage();
    void ShowError(const char* text, const char* caption);

    const CMakerPages pages_;
    mutable CEditorState state_; // SerializeTo first copies the skin's current values to it
    CGUIConnections connections_;
    DataModel::CProxyGate inputsGate_;                  // closed at least while the plug-in loads a state
    std::optional<Core::CLife> session_{std::in_place}; // replaced when the editor is closed or disconnected

    GUI::CIsolationWidget outerWindow_;
    AppEngine::CGUISkinWindow skinWindow_;
    std::string loadedSkin_; // the file of the skin that is shown, or was shown last
    // The user is asked for each missing skin only once.
    std::set<std::string> missingSkins_;            // the user didn't find them
    std::map<std::string, std::string> foundSkins_; // missing files, and where the user found them
    bool isShowingState_ = false; // also true while ChooseAndLoadSkin asks the user for a skin
    bool isResumeDue_ = false;    // ResumeSkin must be called when the loaded state has been shown
    bool areModelErrorsReported_ = false;

    // Shared with open menus, which may still use the actions after the editor has been destroyed.
    using CActions = std::array<Action, ActionsCount>;
    std::shared_ptr<CActions> actions_ = std::make_shared<CActions>();
    std::optional<CConstMIDICCMessageTimerProxy> lastMessage_;
    std::optional<CMIDILearnSource> learnSource_;
    Serialization::CMemDataObject presetSettingsPage_; // the tab that was open when the dialog was closed
    Serialization::CMemDataObject globalSettingsPage_;
    std::string presetName_;

    Core::CEventProvider sizeChanged_;
    Core::CEventProvider stateChanged_;
    Core::CEventProvider presetNameChanged_;
    Core::CEventProvider modifiedChanged_;

    using Command = Core::TCommand<CAudioPluginSkinGUI>;
    Command onResized_{this, &CAudioPluginSkinGUI::OnSkinWindowResized};
    Command onModelChanged_{this, &CAudioPluginSkinGUI::OnSkinModelChanged};
    Command onEdited_{this, &CAudioPluginSkinGUI::OnSkinEdited};
    Command onWindowDestroyed_{this, &CAudioPluginSkinGUI::EndSession};
    Command onInputMIDIChanged_{this, &CAudioPluginSkinGUI::SetInputMIDISettingsOwn};
    Command onOutputMIDIChanged_{this, &CAudioPluginSkinGUI::SetOutputMIDISettingsOwn};
    Command changeCommand_{this, &CAudioPluginSkinGUI::OnSettingsChanged};
    Command onUndoChanged_{this, &CAudioPluginSkinGUI::UpdateUndoActions};
    Command onNextSkin_{this, &CAudioPluginSkinGUI::ShowLoadedState};
    System::CTimerCommandAdapter nextSkinTimer_{&outerWindow_.GetTimerProvider(), &onNextSkin_, false};
    Command onPresetChanged_{this, &CAudioPluginSkinGUI::UpdateCurrentPresetName};
    System::CTimerCommandAdapter presetChangedTimer_{&outerWindow_.GetTimerProvider(), &onPresetChanged_,
                                                     false};

    using Listener = CoreUtilities::CCallbackHelper;
    Listener sizeListener_{&skinWindow_.GetSizeChangedEvent(), &onResized_};
    Listener modelListener_{&skinWindow_.GetModelChangedEvent(), &onModelChanged_};
    Listener editListener_{&skinWindow_.GetStateModifiedEvent(), &onEdited_};
    Listener windowListener_{&outerWindow_.GetDestroyEvent(), &onWindowDestroyed_};
    std::list<Listener> connectionListeners_;
};

} // namespace Ardel::Audio::Plugin
