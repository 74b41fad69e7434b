#include "plugingui/AudioPluginSkinGUI.h"

#include "SkinEngine/model/SharedObjects.h"
#include "foundation/system/Folders.h"
#include "gui/ModalCall.h"
#include "gui/dialogs/FileDialog.h"
#include "gui/dialogs/MessageBox.h"
#include "gui/window/WindowLayer.h"
#include "platform/window/System.h"
#include "platform/window/SystemClass.h"
#include "plugin/AudioPluginModel.h"
#include "plugin/DataFolders.h"
#include "plugin/PluginModelObjects.h"
#include "pluginhost/LoadAudioPluginAction.h"

namespace Ardel::Audio::Plugin {

using AppEngine::ISkinModel;
using AppEngine::ISkinModelExposure;
using Core::CLifeToken;

CAudioPluginSkinGUI::CAudioPluginSkinGUI(CMakerPages pages)
    : pages_(std::move(pages)), state_(GetDllDataFolder().GetString()) {
    CreateActions();
    // With a right click, the user can choose another skin even if the current one has no menu button.
    skinWindow_.SetDefaultRightClickCommand(&(*actions_)[ActionMenu]);
    RegisterCustomActionFactory(
        PluginHost::CLoadAudioPluginActionFactory::ActionType,
        new PluginHost::CLoadAudioPluginActionFactory({skinWindow_, changeCommand_, connections_}), true);
}

CAudioPluginSkinGUI::~CAudioPluginSkinGUI() {
    RunOnWindowThread([this] { Disconnect(); });
    // An open menu may still use the actions. The function object keeps them until all menus are closed.
    GUI::CModalCall::RunAfterAll([used = std::move(actions_)] {});
}

bool CAudioPluginSkinGUI::RegisterCustomActionFactory(const char* type,
                                                      AppEngine::ICustomActionFactory* factory, bool owned) {
    return skinWindow_.GetFactory().GetModelFactory().RegisterCustomActionFactory(type, factory, owned);
}

bool CAudioPluginSkinGUI::RegisterCustomWidgetFactory(const char* element,
                                                      AppEngine::ICustomWidgetFactory* factory, bool owned) {
    return skinWindow_.GetFactory().RegisterCustomWidgetFactory(element, factory, owned);
}

// ---- threads

bool CAudioPluginSkinGUI::IsOnWindowThread() const {
    return outerWindow_.IsCreated() &&
           GetWindowThreadProcessId(outerWindow_.GetHandle(), nullptr) == GetCurrentThreadId();
}

void CAudioPluginSkinGUI::RunOnWindowThread(const std::function<void()>& function) {
    Core::CFunctionCommand command(function);
    if (outerWindow_.IsCreated() && !IsOnWindowThread() &&
        outerWindow_.GetThreadInvoker().Send(&command, false))
        return;
    function();
}

bool CAudioPluginSkinGUI::Post(std::function<void()> function) {
    return outerWindow_.GetThreadInvoker().Post(new Core::CFunctionCommand(std::move(function)), true);
}

void CAudioPluginSkinGUI::RunOrPost(const std::function<void()>& function) {
    if (IsOnWindowThread())
        function();
    else
        Post(function);
}

// Closes the editor's dialogs. Code that is still waiting for the user finds that its session has ended.
void CAudioPluginSkinGUI::EndSession() {
    session_.emplace();
    isShowingState_ = isResumeDue_ = false;
    if (outerWindow_.IsCreated()) GUI::CModalDialogs::CloseOver(outerWindow_.GetHandle());
}

// ---- connections

void CAudioPluginSkinGUI::SetConnections(IPluginGUIConnections* connections) {
    RunOnWindowThread([&] {
        Disconnect();
        if (connections) Connect(*connections);
    });
}

void CAudioPluginSkinGUI::Disconnect() {
    EndSession();
    DestroyWindows();
    skinWindow_.DisconnectUnloadedSkins();
    areModelErrorsReported_ = false;
    learnSource_.reset(); // before lastMessage_, which it uses
    lastMessage_.reset();
    connectionListeners_.clear();
    skinWindow_.SetHistoryManager(nullptr);
    state_.SetGlobalSettings(nullptr);
    connections_ = {};
}

void CAudioPluginSkinGUI::Connect(IPluginGUIConnections& connections) {
    connections_ = connections;
    skinWindow_.SetHistoryManager(connections_.history);
    state_.SetGlobalSettings(connections_.globalSettings);
    const auto listen = [this](Core::IEventProvider& event, Core::ICommand& listener) {
        connectionListeners_.emplace_back(&event, &listener);
    };
    if (connections_.model) {
        listen(connections_.model->GetChangedEvent(), skinWindow_.GetModelChangedCommand());
        listen(connections_.model->GetEditedEvent(), skinWindow_.GetStateChangedCommand());
    }
    if (connections_.history) {
        listen(connections_.history->GetUndoChangedEvent(), onUndoChanged_);
        listen(connections_.history->GetRedoChangedEvent(), onUndoChanged_);
    }
    if (connections_.midiController) {
        lastMessage_.emplace(connections_.midiController->GetLastMessage(), skinWindow_.GetTimerProvider());
        learnSource_.emplace(CMIDILearnSource{*lastMessage_});
    }
    if (connections_.presetsManager) {
        listen(connections_.presetsManager->GetProgramChangedEvent(), presetChangedTimer_);
        UpdateCurrentPresetName();
    }
    (*actions_)[ActionSaveAs].SetEnabled(connections_.options.savesState);
    (*actions_)[ActionSaveAsDefault].SetEnabled(connections_.options.savesState);
}

// ---- windows

bool CAudioPluginSkinGUI::Open(HWND parent) {
    if (!parent) return false;
    if (IsOpen()) {
        GUI::Win32Widget::SetParent(outerWindow_.GetHandle(), parent);
        outerWindow_.SetSize(skinWindow_.GetSize());
        skinWindow_.ReapplyOpacity();
        return true;
    }
    Close(); // in case only one of the two windows exists
    // Some hosts show their window only after Open has returned. It would then cover any dialogs that Open
    // has shown, so these must be closed first. But a window that already has dialogs has been shown before.
    const bool isHostWindowSurelyShown = GUI::CModalDialogs::AreOpenOver(parent);
    outerWindow_.SetPosition({0, 0});
    outerWindow_.SetVisible(false);
    if (!outerWindow_.CreateUnder(parent)) return false;

    const CLifeToken session = GetSession();
    UpdateCurrentPresetName();
    UpdateUndoActions();
    ChooseAndLoadSkin([this] {
        // If the plug-in finished loading a state before the skin was loaded, ResumeSkin had to wait.
        if (isResumeDue_) ResumeSkin();
    });
    if (!session.IsAlive()) return false;
    ReportModelErrors();
    WaitForAnswers(!isHostWindowSurelyShown);
    if (!session.IsAlive()) return false;
    outerWindow_.SetSize(skinWindow_.GetSize());
    outerWindow_.BringToFront();
    // Undo must not revert changes that were made while the editor was closed, for example by automation. But
    // changes that are still to be stored as a step must remain part of it.
    if (connections_.history && !connections_.history->IsStepExpected())
        connections_.history->UpdateCurrentState();
    return true;
}

// Waits until the skin is loaded, because the host uses the editor's size as soon as Open returns. If
// `includesDialogs` is true, also waits until the user has closed all dialogs: the host may show its window
// only after Open has returned, and the window would then cover them.
void CAudioPluginSkinGUI::WaitForAnswers(bool includesDialogs) {
    const auto isAsking = [this, includesDialogs, session = GetSession()] {
        if (!session.IsAlive()) return false;
        // isShowingState_ is also true while ChooseAndLoadSkin loads a skin or asks the user for one, but not
        // while SetPresetSkinFromMenu does.
        if (isShowingState_) return true;
        return includesDialogs && GUI::CModalDialogs::AreOpenOver(outerWindow_.GetHandle());
    };
    if (!isAsking()) return;
    // Until the loop has ended, the module stays loaded, and the destruction of objects in use is postponed.
    const GUI::CModalCall call(outerWindow_.GetHandle());
    platform::RunModalLoop([&] { return !isAsking(); });
}

// Models are loaded before there is a window, so their errors are reported when the first one opens.
void CAudioPluginSkinGUI::ReportModelErrors() {
    if (!connections_.model || std::exchange(areModelErrorsReported_, true)) return;
    const std::string errors = connections_.model->GetLoadingErrors();
    if (!errors.empty())
        GUI::ShowErrorMessage(outerWindow_.GetHandle(),
                              ("Could not load one of the plug-in's model files:\n" + errors).c_str(),
                              "Error");
}

void CAudioPluginSkinGUI::Close() {
    RunOnWindowThread([this] {
        EndSession();
        DestroyWindows();
        // The undo step was to be stored by a posted call, which was discarded together with the window.
        if (connections_.history && connections_.history->IsStepExpected()) StoreUndoState();
    });
}

void CAudioPluginSkinGUI::DestroyWindows() {
    const CLifeToken session = GetSession();
    UnloadSkin();
    // While the skin was being unloaded, the host may have closed the editor and opened it again.
    if (session.IsAlive()) outerWindow_.Destroy();
}

// Keeps the skin's values in state_, unless a newer state has been loaded and not been shown yet.
void CAudioPluginSkinGUI::UnloadSkin() {
    skinWindow_.Destroy();
    state_.SetSkinState(skinWindow_.GetState());
}

void CAudioPluginSkinGUI::SetVisible(bool visible) {
    if (outerWindow_.IsVisible() == visible) return;
    const CLifeToken session = GetSession();
    if (!visible) CloseFieldForTyping();
    if (session.IsAlive()) outerWindow_.SetVisible(visible);
}

namespace {

// Returns whether the window is the field in which the user types a value of this editor.
bool IsFieldForTyping(HWND window, HWND editor) {
    using namespace GUI::Win32Window;
    if (!window || GetOwner(window) != GetTopLevelHandle(editor)) return false;
    const bool hasTitle = GUI::HasStyleBits(window, WS_CAPTION); // dialogs have a title, but fields don't
    if (hasTitle) return false;
    // The host's window may also contain other editors, with fields of their own.
    const auto getPlace = [](HWND at) {
        return Core::C2DRectangle(GUI::GetWindowPosition(at), GUI::GetWindowSize(at));
    };
    return !Core::C2DRectangle::Intersection(getPlace(window), getPlace(editor)).IsEmpty();
}

} // namespace

// The field in which the user types a value is a window of its own, which would stay on the screen alone. It
// closes and accepts the value when it loses the focus. The host is then told about the edit, and may close
// the editor.
void CAudioPluginSkinGUI::CloseFieldForTyping() {
    const HWND active = GUI::Win32Window::GetTopLevelHandle(GetFocus());
    if (IsFieldForTyping(active, outerWindow_.GetHandle())) outerWindow_.SetFocus(true);
}

void CAudioPluginSkinGUI::SetPosition(const Core::C2DRectangle& position) {
    outerWindow_.SetPosition(position.GetCorner());
    outerWindow_.SetSize(position.GetSize());
    skinWindow_.SetSize(position.GetSize());
}

void CAudioPluginSkinGUI::OnSkinWindowResized() {
    if (!skinWindow_.IsCreated()) return;
    outerWindow_.SetSize(skinWindow_.GetSize());
    Post([this] { sizeChanged_.Notify(); });
}

// ---- the skin

// A substitute starts with the values that were shown last. Those of the skin that it replaces stay kept.
bool CAudioPluginSkinGUI::LoadSkin(const std::string& file, bool isSubstitute) {
    const CLifeToken session = GetSession(); // several of the calls below may lead to the editor being closed
    UnloadSkin();
    if (!session.IsAlive()) return false;
    const auto newState = state_.GetLoadedState(); // empty if no loaded state is waiting to be shown
    // While hosted plug-ins read the state, the host may try to release our plug-in.
    const auto keptPlugin =
        newState && connections_.keepPluginAlive ? connections_.keepPluginAlive() : nullptr;
    // A skin that is shown again has its values already. GetValuesFor could return those of another skin
    // with the same file name.
    const bool isShownAgain = file == loadedSkin_ && !newState;
    const auto values = isSubstitute || isShownAgain ? state_.GetSkinState() : state_.GetValuesFor(file);
    // Set before the skin is opened, because its links then immediately pass these values on to the plug-in.
    constexpr bool isIncremental = false;
    skinWindow_.SetState(values, isIncremental);
    if (!session.IsAlive()) return false;
    // If this skin can't be loaded, the next one must not get values that were kept for this one.
    const auto fail = [&, previousValues = state_.GetSkinState()] {
        if (session.IsAlive()) skinWindow_.SetState(previousValues, isIncremental);
        return false;
    };
    DefinePluginConstants(connections_, skinWindow_.GetVariables());
    AddCustomDefines(skinWindow_.GetVariables());
    // With the names that the skin uses, the functions below can leave out objects that it doesn't need.
    const ISkinModelExposure* const usedNames =
        skinWindow_.PreParseSkin(file.c_str(), outerWindow_.GetHandle());
    if (!session.IsAlive() || !usedNames) return fail();
    OnSkinPreParsed(*usedNames);

    ISkinModel& model = skinWindow_.GetSkinModel();
    CreatePluginModelObjects(connections_, model, usedNames,
                             {.changed = &skinWindow_.GetModelChangedCommand(),
                              .edited = &skinWindow_.GetStateChangedCommand(),
                              .inputMIDIChanged = &onInputMIDIChanged_,
                              .outputMIDIChanged = &onOutputMIDIChanged_},
                             &inputsGate_);
    AddSkinActions(*usedNames, model);
    if (IAudioPluginModel* const models = connections_.model)
        for (ISkinModel* const other :
             {models->GetModel(), models->GetSharedModel(), models->GetGlobalModel()})
            if (other) AppEngine::CreateMTProxies(model, *other, usedNames);
    OnSkinModelReady(*usedNames, model);

    constexpr bool visible = true;
    const bool opened = skinWindow_.OpenSkin(&outerWindow_, file.c_str(), visible);
    if (!session.IsAlive() || !opened) return fail();
    // If state_ already names another skin, that skin must show the new state as well when it is loaded.
    if (newState && state_.IsSkinShown()) state_.MarkStateAsShown(*newState);
    loadedSkin_ = file;
    if (!isSubstitute) state_.OnSkinShown(file, values);
    OnSkinLoaded();
    return true;
}

namespace {

void ShowSkinError(HWND owner, std::function<void()> then) {
    GUI::ShowErrorMessage(owner, "Could not load skin. Please choose a valid skin file.", "Error",
                          std::move(then));
}

} // namespace

// Loads the skin that state_ names. If this fails, asks the user for another one. If the user doesn't choose
// any, loads a substitute, but doesn't save its name, so that the original skin can be used again when its
// file is back. Finally calls `then`, unless the editor is closed in the meantime. If the user has to be
// asked, this function returns before that.
void CAudioPluginSkinGUI::ChooseAndLoadSkin(std::function<void()> then) {
    // The host may have closed the editor during UpdateUndoState. The skin is then loaded when the editor is
    // opened again. `then` is called now, because it may store the choice of this skin as an undo step.
    if (!outerWindow_.IsCreated()) {
        if (then) then();
        return;
    }
    const CLifeToken session = GetSession();
    const bool isStateNew = !skinWindow_.IsLoaded() || state_.GetLoadedState();
    isShowingState_ = true;
    // Unloading the skin commits text that is still being typed. If the plug-in has just loaded a state,
    // `inputsGate_` is still closed, so that the text doesn't overwrite the new values.
    UnloadSkin();
    if (!session.IsAlive()) return;
    // The new skin may write values to the plug-in, so the gate is opened. This can't wait until the user has
    // chosen a skin: another state may have been loaded by then, for which the gate must stay closed.
    inputsGate_.TryOpen();
    // Called even if the global skin is already used, because another one may have been chosen since.
    if (state_.IsGlobalSkinUsed() || state_.GetSkinFile().empty()) state_.UseGlobalSkin();
    const bool isGlobal = state_.IsGlobalSkinUsed();
    const std::string wanted = state_.GetSkinFile();
    const auto found = foundSkins_.find(wanted);
    const bool hasUserFoundIt =
        !isGlobal && found != foundSkins_.end() && !System::FileExists(wanted.c_str());
    if (hasUserFoundIt) state_.SetSkinFile(found->second, isGlobal);
    // Marked even though loading may fail, so that ShowLoadedState doesn't try to load the same skin again.
    const std::string file = state_.MarkSkinAsShown();
    const auto finish = [this, session, then] {
        if (!session.IsAlive()) return;
        isShowingState_ = false;
        if (then) then();
    };
    const bool isMissing = !System::FileExists(file.c_str());
    if (!isMissing) missingSkins_.erase(file);
    const bool wasUserAskedForIt = missingSkins_.contains(file);
    if (wasUserAskedForIt) {
        state_.KeepValues();
        LoadSubstituteSkin(file);
        return finish();
    }
    const bool isSubstitute = state_.IsSubstitute(file);
    if (isSubstitute) state_.KeepValues();
    // If the editor was already showing its state, the user has chosen another skin. The only exception is a
    // global skin that another instance has replaced while it was shown here.
    const bool wasReplacedElsewhere = isSubstitute && !state_.IsSubstitute(loadedSkin_);
    const bool isChosen = !isStateNew && !wasReplacedElsewhere;
    const bool loaded = LoadSkin(file, isSubstitute);
    if (loaded && isChosen) state_.OnSkinChosen();
    if (loaded || !session.IsAlive()) return finish();
    // The values of the skin that has failed are kept for later. But if a state with another skin has been
    // loaded meanwhile, state_ no longer contains them.
    if (state_.IsSkinShown()) state_.KeepValues();

    // The skin couldn't be loaded. After an error message, the user can choose another one. `onChosen` is
    // called when a chosen skin has been loaded, or when the user has cancelled the dialog.
    const auto onChosen = [this, session, isGlobal, file, isMissing, finish](bool chosen) {
        IAudioPluginDefaultSettings* const settings = connections_.globalSettings;
        if (chosen && isGlobal && settings) {
            settings->Load(); // another instance may have changed them
            settings->SetSkinFile(state_.GetSkinFile().c_str());
            SaveGlobalSettings();
        }
        // Other presets must not lose their skin because the user has chosen a different one for this preset.
        const bool wasMoved = chosen && state_.IsMovedSkin(state_.GetSkinFile(), file);
        if (isMissing && wasMoved) foundSkins_[file] = state_.GetSkinFile();
        if (isMissing && !wasMoved) missingSkins_.insert(file);
        if (!chosen) {
            if (!isGlobal && settings)
                GUI::ShowInformationMessage(outerWindow_.GetHandle(), "Loading global skin.", "Information");
            LoadSubstituteSkin(file);
        }
        finish();
    };
    ShowSkinError(outerWindow_.GetHandle(), [this, session, isGlobal, onChosen] {
        if (session.IsAlive()) ChooseSkinFile(isGlobal, state_.GetSkinFile(), onChosen);
    });
}

// Loads the global skin. If this fails, or if it is the one that has already failed, loads the factory
// default, which then becomes the global skin. Otherwise, the user would be asked again in each editor.
void CAudioPluginSkinGUI::LoadSubstituteSkin(const std::string& failedFile) {
    const CLifeToken session = GetSession();
    const HWND owner = outerWindow_.GetHandle();
    constexpr bool isSubstitute = true;
    IAudioPluginDefaultSettings* const settings = connections_.globalSettings;
    if (settings) settings->Load(); // the user may have chosen another global skin in another instance
    const std::string global = settings ? settings->GetSkinFile().GetString() : "";
    const bool canTryGlobalSkin = settings && global != failedFile;
    bool isLoaded = false;
    if (canTryGlobalSkin) {
        isLoaded = LoadSkin(global, isSubstitute);
        if (!session.IsAlive()) return;
        if (!isLoaded)
            GUI::ShowErrorMessage(owner, "Could not load global skin. Loading factory default skin instead.",
                                  "Error");
    }
    if (!isLoaded) {
        const std::string factoryDefault = settings ? settings->GetDefaultSkinFile().GetString() : "";
        isLoaded = settings && LoadSkin(factoryDefault, isSubstitute);
        if (!session.IsAlive()) return;
        if (!isLoaded)
            return GUI::ShowErrorMessage(
                owner, "Could not load factory default skin. Please reinstall the software.", "Error");
        settings->ReplaceSkin();
        SaveGlobalSettings();
    }
    if (!state_.IsGlobalSkinUsed()) return;
    state_.UseGlobalSkin();
    state_.MarkSkinAsShown();
}

// Changes the skin file in state_ only when the chosen skin has been loaded, because the host may save the
// state before that. `then` receives false if the user cancels the dialog.
void CAudioPluginSkinGUI::ChooseSkinFile(bool isGlobal, const std::string& file,
                                         std::function<void(bool)> then) {
    GUI::Dialogs::CFileOpenDialog dialog;
    dialog.SetTitle(isGlobal ? "Choose global skin" : "Choose skin for current preset");
    dialog.AddFilter("Skin Files (*.xml)", "*.xml");
    dialog.SetDefaultExtension("xml");
    if (System::FileExists(file.c_str())) dialog.SetInitialFile(file.c_str());
    dialog.Show(&outerWindow_, [this, session = GetSession(), isGlobal, then](const auto& chosen) {
        // The host may close the editor while the dialog is open, and during UpdateUndoState and LoadSkin.
        if (!session.IsAlive()) return;
        if (!chosen) return then(false);
        UpdateUndoState();
        if (!session.IsAlive()) return;
        constexpr bool isSubstitute = false;
        const bool loaded = LoadSkin(*chosen, isSubstitute);
        if (!session.IsAlive()) return;
        if (loaded) {
            state_.SetSkinFile(*chosen, isGlobal);
            state_.MarkSkinAsShown();
            state_.OnSkinChosen();
            return then(true);
        }
        // After the error message, the dialog opens again, so that the user can choose another file.
        ShowSkinError(outerWindow_.GetHandle(), [this, session, isGlobal, then, tried = *chosen] {
            if (session.IsAlive()) ChooseSkinFile(isGlobal, tried, then);
        });
    });
}

// ---- the stored state

void CAudioPluginSkinGUI::StoreSkinValues() const {
    if (IsOnWindowThread()) state_.SetSkinState(skinWindow_.GetState());
}

bool CAudioPluginSkinGUI::SerializeTo(Serialization::IWriteDataStream& writer) const {
    StoreSkinValues();
    return state_.SerializeTo(writer);
}

bool CAudioPluginSkinGUI::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    StoreSkinValues();
    state_.DeSerializeFrom(reader);
    // Posted even on the window's thread. Showing the state may take long, for example if it needs another
    // skin, and the effect keeps its old inputs until the caller has finished loading the state.
    Post([this] { ShowLoadedState(); });
    return true;
}

// Returns true if another skin is shown because the file of the state's skin was missing, and this file now
// exists again. An incremental state doesn't bring the skin back, because it lacks most of the skin's values.
bool CAudioPluginSkinGUI::IsMissingSkinBack() const {
    const auto loaded = state_.GetLoadedState();
    const std::string file = state_.GetSkinFile();
    return loaded && !loaded->isIncremental && missingSkins_.contains(file) &&
           System::FileExists(file.c_str());
}

// Shows the latest state that was loaded. If this isn't possible yet, nextSkinTimer_ calls this function
// again.
void CAudioPluginSkinGUI::ShowLoadedState() {
    // The previous state is still being shown: the user is asked for a skin, or a hosted plug-in is loading.
    if (isShowingState_) return nextSkinTimer_.Execute();
    const CLifeToken session = GetSession();
    const bool needsOtherSkin = !state_.IsSkinShown() || IsMissingSkinBack();
    if (needsOtherSkin) {
        // States may arrive faster than their skins can be loaded. After each skin, the window gets time to
        // handle other messages until the timer calls this function.
        if (nextSkinTimer_.IsPending()) return;
        const bool isSkinInUse = GUI::CModalCall::IsOpenOver(outerWindow_.GetHandle()) ||
                                 GUI::CModalDialogs::AreOpenOver(outerWindow_.GetHandle());
        if (isSkinInUse)
            return nextSkinTimer_.Execute(); // the open menu or dialog may belong to the current skin
        return ChooseAndLoadSkin([this] {
            nextSkinTimer_.Execute();
            // If the skin has to be replaced again, the timer does that. Otherwise, the state is shown now.
            if (state_.IsSkinShown()) ShowLoadedState();
        });
    }
    const auto keptPlugin = connections_.keepPluginAlive ? connections_.keepPluginAlive() : nullptr;
    if (const auto loaded = state_.GetLoadedState()) {
        isShowingState_ = true;
        if (loaded->hasModifiedChanged) modifiedChanged_.Notify();
        const bool isSubstitute = state_.IsSubstitute(loadedSkin_);
        if (isSubstitute) state_.KeepValues();
        const auto values = isSubstitute ? state_.GetSkinState() : state_.GetValuesFor(loadedSkin_);
        skinWindow_.SetState(values, loaded->isIncremental);
        if (!session.IsAlive()) return;
        isShowingState_ = false;
        state_.MarkStateAsShown(*loaded);
        if (!isSubstitute) state_.OnSkinShown(loadedSkin_, values);
        const bool isNewerStateLoaded = state_.GetLoadedState().has_value();
        if (isNewerStateLoaded) Post([this] { ShowLoadedState(); });
    }
    if (isResumeDue_) ResumeSkin();
}

// The gate takes effect immediately. The skin can only be paused on the window's thread.
void CAudioPluginSkinGUI::DisableGUI() {
    inputsGate_.BeginChange();
    RunOrPost([this] { PauseSkin(); });
}

void CAudioPluginSkinGUI::EnableGUI() {
    inputsGate_.EndChange();
    RunOrPost([this] { ResumeSkin(); });
}

void CAudioPluginSkinGUI::PauseSkin() {
    if (skinWindow_.IsLoaded()) skinWindow_.GetSkinModel().SetEnabled(false);
}

void CAudioPluginSkinGUI::ResumeSkin() {
    isResumeDue_ = state_.GetLoadedState().has_value();
    if (isResumeDue_) return; // this function is called again when the loaded state has been shown
    if (!inputsGate_.TryOpen() || !skinWindow_.IsLoaded()) return;
    // The skin's links must start again with the new values. If the skin was loaded after the pause had
    // begun, it is still running and has to be paused first.
    PauseSkin();
    // Updated during the pause, so that links with trigger_condition="modify" don't take the new name for an
    // edit and overwrite a restored text.
    UpdateCurrentPresetName();
    skinWindow_.GetSkinModel().SetEnabled(true);
}

// ---- changes

void CAudioPluginSkinGUI::OnSkinModelChanged() {
    StoreSkinValues();
    if (skinWindow_.GetSkinUI()->IsCaptured()) SetModified(true);
    stateChanged_.Notify();
}

// If a newer state is waiting to be shown, it will replace the values that were edited. For example, this
// happens to text that was still being typed when another song was loaded.
void CAudioPluginSkinGUI::OnSkinEdited() {
    if (state_.GetLoadedState()) return;
    SetModified(true);
    // Values that are kept for another skin would later replace this edit, so they are deleted. But they stay
    // kept while a substitute is edited. The factory default counts as one: on another computer, it may be
    // the global skin because the other skin was never there.
    const bool isSubstitute = state_.IsSubstitute(loadedSkin_) || state_.IsFactoryDefault(loadedSkin_);
    if (!isSubstitute) state_.OnSkinChosen();
}

// Called on any thread when a change concerns the plug-in's state, but not the skin's own values.
void CAudioPluginSkinGUI::OnSettingsChanged() {
    skinWindow_.GetModelChangedCommand().Execute();
    skinWindow_.GetStateChangedCommand().Execute();
}

void CAudioPluginSkinGUI::SetModified(bool modified) {
    if (state_.SetModified(modified)) modifiedChanged_.Notify();
}

void CAudioPluginSkinGUI::UpdateUndoState() {
    if (!connections_.history) return;
    // An edit that is in progress or not yet stored must remain part of the next step.
    const bool isEditPending =
        skinWindow_.IsInGesture() || isShowingState_ || connections_.history->IsStepExpected();
    if (!isEditPending) connections_.history->UpdateCurrentState();
}

void CAudioPluginSkinGUI::StoreUndoState() {
    if (connections_.history) connections_.history->StoreState();
}

bool CAudioPluginSkinGUI::PostStoreUndoState() {
    if (connections_.history) connections_.history->ExpectStep();
    return Post([this] { StoreUndoState(); });
}

void CAudioPluginSkinGUI::UpdateUndoActions() {
    if (!connections_.history || !IsOnWindowThread()) return;
    (*actions_)[ActionUndo].SetEnabled(connections_.history->CanUndo());
    (*actions_)[ActionRedo].SetEnabled(connections_.history->CanRedo());
}

void CAudioPluginSkinGUI::UpdateCurrentPresetName() {
    if (!connections_.presetsManager) return;
    const std::string name = connections_.presetsManager->GetProgramName().GetString();
    if (name == presetName_) return;
    presetName_ = name;
    presetNameChanged_.Notify();
}

} // namespace Ardel::Audio::Plugin
