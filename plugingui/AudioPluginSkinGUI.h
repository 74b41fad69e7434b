// The plug-in's editor: a skin in the window that the host gives it, the menus, and all that a person
// can do with presets, skins and settings.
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

namespace Ardel::GUI {
class IMenu;
} // namespace Ardel::GUI

namespace Ardel::Audio::Plugin {

struct CPluginSettings;

struct CMakerPages { // web addresses; the menu leaves out what has none
    std::string product;
    std::string skins;
};

// What a plug-in with an editor of its own adds to the language of the skins.
class ICustomPluginGUI : public virtual IPluginGUI {
public:
    virtual bool RegisterCustomActionFactory(const char* type, AppEngine::ICustomActionFactory* factory,
                                             bool owned) = 0;
    virtual bool RegisterCustomWidgetFactory(const char* element, AppEngine::ICustomWidgetFactory* factory,
                                             bool owned) = 0;
};

// What other threads ask for is in the state, or is done on the window's thread. What follows a menu or a
// dialog may find the editor closed, connected to nothing or gone: Close, SetConnections and the
// destructor don't wait for an answer.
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
    void Invalidate() override { host_.Invalidate(); }
    Core::C2DSize GetSize() const override { return skinWindow_.GetSize(); }
    const char* GetTitle() const override { return ""; }
    HWND GetWindowHandle() const override { return host_.GetHandle(); }
    Core::IEventProvider& GetSizeChangedEvent() override { return sizeChanged_; }
    Core::IEventProvider& GetStateChangedEvent() override { return stateChanged_; }
    double GetOpacity() const override { return skinWindow_.GetWindowOpacity(); }
    Core::IEventProvider& GetOpacityChangedEvent() override { return skinWindow_.GetOpacityChangedEvent(); }
    void DisableGUI() override;
    void EnableGUI() override;
    bool IsHeld() const override { return skinWindow_.IsHeld(); }
    bool PostStoreUndoState() override;

    bool RegisterCustomActionFactory(const char* type, AppEngine::ICustomActionFactory* factory,
                                     bool owned) override;
    bool RegisterCustomWidgetFactory(const char* element, AppEngine::ICustomWidgetFactory* factory,
                                     bool owned) override;

    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

protected:
    // Steps of loading a skin, for editors that add something to it.
    virtual void AddCustomDefines(Containers::INamedAttributes&) {}
    virtual void OnSkinPreParsed(const AppEngine::ISkinModelExposure&) {}
    virtual void OnSkinModelReady(const AppEngine::ISkinModelExposure&, AppEngine::ISkinModel&) {}
    virtual void OnSkinLoaded() {}

    // What the menus offer.
    virtual void ShowAbout();
    virtual void OpenSkinsPage();
    virtual void OpenProductPage();
    virtual void OpenUserManual();
    virtual void OpenLegalInformation();
    virtual void OpenMainMenu();
    virtual void OpenPresetsMenu();

private:
    // All that a person can ask for, in the order of the table in EditorActions.cpp.
    enum EAction {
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

    // AudioPluginSkinGUI.cpp: the windows and the skin in them
    bool IsOpen() const { return host_.IsCreated() && skinWindow_.IsCreated(); }
    bool IsOnWindowThread() const;
    void RunOnWindowThread(const std::function<void()>& function); // returns when it has run
    bool Post(std::function<void()> function);                     // for the window's thread
    void RunOrPost(const std::function<void()>& function);         // the same, but there it runs at once
    Core::CLifeToken GetSession() const { return session_->GetToken(); }
    void EndSession();
    void UnloadSkin();
    void DestroyWindows();
    void ReportModelErrors();
    void WaitForAnswers(bool ofDialogs);
    void Disconnect();
    void Connect(IPluginGUIConnections& connections);
    bool LoadSkin(const std::string& file);
    void ChooseAndLoadSkin(std::function<void()> then = {});
    void LoadSubstituteSkin();
    void ChooseSkinFile(bool isGlobal, const std::string& file, std::function<void(bool chosen)> then);
    void ShowLoadedState();
    void ShowNextSkin();
    void TakeInSkinState() const;
    void RestSkin();
    void ResumeSkin();
    void OnSkinWindowResized();
    void OnSkinModelChanged();
    void OnSkinEdited() { SetModified(true); }
    void OnSettingsChanged();
    void SetModified(bool modified);
    void StoreUndoState();
    void UpdateUndoActions();
    void UpdateCurrentPresetName();

    // EditorActions.cpp: the actions, the menus and the names that skins know
    void CreateActions();
    bool Has(ENeed need) const;
    void AddSkinActions(const AppEngine::ISkinModelExposure& usedNames, AppEngine::ISkinModel& model);
    void AddSetupActions(const AppEngine::ISkinModelExposure& usedNames, AppEngine::ISkinModel& model);
    void AddPresetValues(const AppEngine::ISkinModelExposure& usedNames, AppEngine::ISkinModel& model);
    void BuildPresetsMenu(GUI::IMenu& menu);
    void AddActionItems(GUI::IMenu& menu, std::initializer_list<EAction> actions);

    // EditorCommands.cpp: presets, skins and settings
    void LoadPresetFromFile();
    void LoadPresetFromMenu(IPreset& preset);
    void LoadNextPreset();
    void LoadPreviousPreset();
    void OnPresetLoaded(bool loaded);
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
    void SetInputMIDISettingsOwn();
    void SetOutputMIDISettingsOwn();
    void SetPresetSkinFromMenu();
    void UseGlobalSkin();
    void OnOtherSkinChosen();
    void OpenPresetSettings();
    void ApplyPresetSettings(const CPluginSettings& settings);
    void OpenGlobalSettings();
    void SaveGlobalSettings();
    void RunSettingsDialog(std::shared_ptr<CPluginSettings> settings, const char* title,
                           Serialization::CMemDataObject& page, std::function<void()> confirmed);
    void ShowError(const char* text, const char* caption);

    const CMakerPages pages_;
    mutable CEditorState state_; // asked on the window's thread, it takes in what the skin shows
    CGUIConnections connections_;
    DataModel::CProxyGate inputsGate_;                  // between the skin and the plug-in's inputs
    std::optional<Core::CLife> session_{std::in_place}; // ends with the windows and with the connections

    GUI::CIsolationWidget host_;
    AppEngine::CGUISkinWindow skinWindow_;
    std::string missingSkin_;       // the person has been asked for another one
    bool isShowingState_ = false;   // or the person is asked for its skin
    bool hasJustShownSkin_ = false; // of a loaded state
    bool isResumeDue_ = false;      // once the loaded state is shown
    bool modelErrorsTold_ = false;

    // Menus may be open over them when the editor goes.
    using CActions = std::array<Action, ActionsCount>;
    std::shared_ptr<CActions> actions_ = std::make_shared<CActions>();
    std::optional<CConstMIDICCMessageTimerProxy> lastMessage_;
    std::optional<CMIDILearnSource> controllers_;      // both if there is a MIDI controller
    Serialization::CMemDataObject presetSettingsPage_; // where the dialogs were left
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
    Command onWindowGone_{this, &CAudioPluginSkinGUI::EndSession}; // with the host's
    Command onInputMIDIChanged_{this, &CAudioPluginSkinGUI::SetInputMIDISettingsOwn};
    Command onOutputMIDIChanged_{this, &CAudioPluginSkinGUI::SetOutputMIDISettingsOwn};
    Command changeCommand_{this, &CAudioPluginSkinGUI::OnSettingsChanged};
    Command onUndoChanged_{this, &CAudioPluginSkinGUI::UpdateUndoActions};
    Command onNextSkin_{this, &CAudioPluginSkinGUI::ShowNextSkin};
    System::CTimerCommandAdapter nextSkin_{&host_.GetTimerProvider(), &onNextSkin_, false};
    Command onPresetChanged_{this, &CAudioPluginSkinGUI::UpdateCurrentPresetName};
    System::CTimerCommandAdapter presetChanged_{&host_.GetTimerProvider(), &onPresetChanged_, false};

    using Listener = CoreUtilities::CCallbackHelper;
    Listener sizeListener_{&skinWindow_.GetSizeChangedEvent(), &onResized_};
    Listener modelListener_{&skinWindow_.GetModelChangedEvent(), &onModelChanged_};
    Listener editListener_{&skinWindow_.GetStateModifiedEvent(), &onEdited_};
    Listener windowListener_{&host_.GetDestroyEvent(), &onWindowGone_};
    std::list<Listener> connectionListeners_; // while there are connections
};

} // namespace Ardel::Audio::Plugin
