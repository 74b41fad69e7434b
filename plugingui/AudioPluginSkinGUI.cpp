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
    skinWindow_.SetDefaultRightClickCommand(&(*actions_)[ActionMenu]); // the way out of a skin without one
    RegisterCustomActionFactory(
        PluginHost::CLoadAudioPluginActionFactory::ActionType,
        new PluginHost::CLoadAudioPluginActionFactory({skinWindow_, changeCommand_, connections_}), true);
}

CAudioPluginSkinGUI::~CAudioPluginSkinGUI() {
    RunOnWindowThread([this] { Disconnect(); });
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
    return host_.IsCreated() && GetWindowThreadProcessId(host_.GetHandle(), nullptr) == GetCurrentThreadId();
}

void CAudioPluginSkinGUI::RunOnWindowThread(const std::function<void()>& function) {
    Core::CFunctionCommand command(function);
    if (host_.IsCreated() && !IsOnWindowThread() && host_.GetThreadInvoker().Send(&command, false)) return;
    function();
}

bool CAudioPluginSkinGUI::Post(std::function<void()> function) {
    return host_.GetThreadInvoker().Post(new Core::CFunctionCommand(std::move(function)), true);
}

void CAudioPluginSkinGUI::RunOrPost(const std::function<void()>& function) {
    if (IsOnWindowThread())
        function();
    else
        Post(function);
}

// Whoever waits for an answer gets none and finds that it was ended.
void CAudioPluginSkinGUI::EndSession() {
    session_.emplace();
    isShowingState_ = hasJustShownSkin_ = isResumeDue_ = false;
    if (host_.IsCreated()) GUI::CModalDialogs::CloseOver(host_.GetHandle());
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
    skinWindow_.DisconnectLeftSkins();
    modelErrorsTold_ = false;
    controllers_.reset();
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
        controllers_.emplace(*lastMessage_);
    }
    if (connections_.presetsManager) {
        listen(connections_.presetsManager->GetProgramChangedEvent(), presetChanged_);
        UpdateCurrentPresetName();
    }
    (*actions_)[ActionSaveAs].SetEnabled(connections_.options.savesState);
    (*actions_)[ActionSaveAsDefault].SetEnabled(connections_.options.savesState);
}

// ---- windows

bool CAudioPluginSkinGUI::Open(HWND parent) {
    if (!parent) return false;
    if (IsOpen()) {
        GUI::Win32Widget::SetParent(host_.GetHandle(), parent);
        host_.SetSize(skinWindow_.GetSize());
        skinWindow_.ReapplyOpacity();
        return true;
    }
    Close();
    const bool isAskedThere = GUI::CModalDialogs::AreOpenOver(parent);
    host_.SetPosition({0, 0});
    host_.SetVisible(false);
    if (!host_.CreateUnder(parent)) return false;

    const CLifeToken session = GetSession();
    UpdateCurrentPresetName();
    UpdateUndoActions();
    ChooseAndLoadSkin([this] {
        if (isResumeDue_) ResumeSkin(); // a load that began without a window has ended meanwhile
    });
    if (!session.IsAlive()) return false;
    ReportModelErrors();
    WaitForAnswers(!isAskedThere);
    if (!session.IsAlive()) return false;
    host_.SetSize(skinWindow_.GetSize());
    host_.BringToFront();
    if (connections_.history && !connections_.history->IsStepExpected())
        connections_.history->UpdateCurrentState();
    return true;
}

// The host goes on with the editor as it is now: which skin it has must be settled, and no message may end up
// behind a frame that is still to be shown. One with dialogs of others is there already.
void CAudioPluginSkinGUI::WaitForAnswers(bool ofDialogs) {
    const auto isAsking = [this, ofDialogs, session = GetSession()] {
        return session.IsAlive() &&
               (isShowingState_ || (ofDialogs && GUI::CModalDialogs::AreOpenOver(host_.GetHandle())));
    };
    if (!isAsking()) return;
    const GUI::CModalCall call(host_.GetHandle());
    platform::RunModalLoop([&] { return !isAsking(); });
}

// Once: with the first window, since the models have been loaded without one.
void CAudioPluginSkinGUI::ReportModelErrors() {
    if (!connections_.model || std::exchange(modelErrorsTold_, true)) return;
    const std::string errors = connections_.model->GetLoadingErrors();
    if (!errors.empty())
        GUI::ShowErrorMessage(host_.GetHandle(),
                              ("Could not load one of the plug-in's model files:\n" + errors).c_str(),
                              "Error");
}

void CAudioPluginSkinGUI::Close() {
    RunOnWindowThread([this] {
        EndSession();
        DestroyWindows();
        // What was to store it has gone with the window.
        if (connections_.history && connections_.history->IsStepExpected()) StoreUndoState();
    });
}

// The host may have opened it again by the end.
void CAudioPluginSkinGUI::DestroyWindows() {
    const CLifeToken session = GetSession();
    UnloadSkin();
    if (session.IsAlive()) host_.Destroy();
}

// What has been loaded and not shown yet stays the state.
void CAudioPluginSkinGUI::UnloadSkin() {
    skinWindow_.Destroy();
    state_.SetSkin(skinWindow_.GetState());
}

void CAudioPluginSkinGUI::SetVisible(bool visible) {
    if (host_.IsVisible() != visible) host_.SetVisible(visible);
}

void CAudioPluginSkinGUI::SetPosition(const Core::C2DRectangle& position) {
    host_.SetPosition(position.GetCorner());
    host_.SetSize(position.GetSize());
    skinWindow_.SetSize(position.GetSize());
}

void CAudioPluginSkinGUI::OnSkinWindowResized() {
    if (!skinWindow_.IsCreated()) return;
    host_.SetSize(skinWindow_.GetSize());
    Post([this] { sizeChanged_.Notify(); });
}

// ---- the skin

bool CAudioPluginSkinGUI::LoadSkin(const std::string& file) {
    const CLifeToken session = GetSession();
    UnloadSkin();
    if (!session.IsAlive()) return false;
    const auto loaded = state_.GetLoaded();
    const auto kept = loaded && connections_.keepPlugin ? connections_.keepPlugin() : nullptr;
    // Links carry to the sound what a skin begins with.
    if (loaded) skinWindow_.SetState(loaded->skin, false);
    if (!session.IsAlive()) return false;
    DefinePluginConstants(connections_, skinWindow_.GetVariables());
    AddCustomDefines(skinWindow_.GetVariables());
    const ISkinModelExposure* const usedNames = skinWindow_.PreParseSkin(file.c_str(), host_.GetHandle());
    if (!session.IsAlive() || !usedNames) return false;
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

    const bool opened = skinWindow_.OpenSkin(&host_, file.c_str(), true);
    if (!session.IsAlive() || !opened) return false;
    if (loaded && state_.IsSkinShown()) state_.SetShown(*loaded); // else it waits for a skin of its own
    OnSkinLoaded();
    return true;
}

namespace {

void ShowSkinError(HWND owner, std::function<void()> then) {
    GUI::ShowErrorMessage(owner, "Could not load skin. Please choose a valid skin file.", "Error",
                          std::move(then));
}

} // namespace

// What is shown in place of a skin that can't be loaded is nobody's choice: the state and the global
// settings keep theirs, for the day when the file is there again. `then` runs when a skin is there, at once
// if there is nothing to ask.
void CAudioPluginSkinGUI::ChooseAndLoadSkin(std::function<void()> then) {
    const CLifeToken session = GetSession();
    isShowingState_ = true;
    UnloadSkin(); // the gate still keeps what has been typed in it from the next state
    if (!session.IsAlive()) return;
    inputsGate_.TakeInEnd(); // what is loaded from now on waits for its own skin
    if (state_.IsGlobalSkinUsed() || state_.GetSkinFile().empty()) state_.UseGlobalSkin();
    const bool isGlobal = state_.IsGlobalSkinUsed();
    const std::string file = state_.TakeSkinFile();
    const auto finish = [this, session, then] {
        if (!session.IsAlive()) return;
        isShowingState_ = false;
        if (then) then();
    };
    if (file == missingSkin_ && !System::FileExists(file.c_str())) {
        LoadSubstituteSkin();
        return finish();
    }
    const bool loaded = LoadSkin(file);
    if (loaded || !session.IsAlive()) return finish();
    const auto onChosen = [this, session, isGlobal, file, finish](bool chosen) {
        IAudioPluginDefaultSettings* const settings = connections_.globalSettings;
        if (chosen && isGlobal && settings) {
            settings->Load();
            settings->SetSkinFile(state_.GetSkinFile().c_str());
            SaveGlobalSettings();
        }
        if (!chosen) {
            missingSkin_ = file;
            if (!isGlobal && settings)
                GUI::ShowInformationMessage(host_.GetHandle(), "Loading global skin.", "Information");
            LoadSubstituteSkin();
        }
        finish();
    };
    ShowSkinError(host_.GetHandle(), [this, session, isGlobal, onChosen] {
        if (session.IsAlive()) ChooseSkinFile(isGlobal, state_.GetSkinFile(), onChosen);
    });
}

// The global one, else that which the plug-in came with.
void CAudioPluginSkinGUI::LoadSubstituteSkin() {
    const CLifeToken session = GetSession();
    const HWND owner = host_.GetHandle();
    IAudioPluginDefaultSettings* const settings = connections_.globalSettings;
    if (!state_.IsGlobalSkinUsed() && settings) {
        if (LoadSkin(settings->GetSkinFile().GetString()) || !session.IsAlive()) return;
        GUI::ShowErrorMessage(owner, "Could not load global skin. Loading factory default skin instead.",
                              "Error");
    }
    if (settings && LoadSkin(settings->GetDefaultSkinFile().GetString())) return;
    if (session.IsAlive())
        GUI::ShowErrorMessage(owner, "Could not load factory default skin. Please reinstall the software.",
                              "Error");
}

// Until a file has been chosen, the state stays as it is: the host may store it meanwhile.
void CAudioPluginSkinGUI::ChooseSkinFile(bool isGlobal, const std::string& file,
                                         std::function<void(bool)> then) {
    GUI::Dialogs::CFileOpenDialog dialog;
    dialog.SetTitle(isGlobal ? "Choose global skin" : "Choose skin for current preset");
    dialog.AddFilter("Skin Files (*.xml)", "*.xml");
    dialog.SetDefaultExtension("xml");
    if (System::FileExists(file.c_str())) dialog.SetInitialFile(file.c_str());
    dialog.Show(&host_, [this, session = GetSession(), isGlobal, then](const auto& chosen) {
        if (!session.IsAlive()) return;
        if (!chosen) return then(false);
        const bool loaded = LoadSkin(*chosen);
        if (!session.IsAlive()) return;
        if (loaded) {
            state_.SetSkinFile(*chosen, isGlobal);
            state_.TakeSkinFile();
            return then(true);
        }
        ShowSkinError(host_.GetHandle(), [this, session, isGlobal, then, tried = *chosen] {
            if (session.IsAlive()) ChooseSkinFile(isGlobal, tried, then);
        });
    });
}

// ---- the stored state

void CAudioPluginSkinGUI::TakeInSkinState() const {
    if (IsOnWindowThread()) state_.SetSkin(skinWindow_.GetState());
}

bool CAudioPluginSkinGUI::SerializeTo(Serialization::IWriteDataStream& writer) const {
    TakeInSkinState();
    return state_.SerializeTo(writer);
}

// A skin that has to be replaced may ask questions, and who loads a state holds up the sound: always
// later.
bool CAudioPluginSkinGUI::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    TakeInSkinState();
    state_.DeSerializeFrom(reader);
    Post([this] { ShowLoadedState(); });
    return true;
}

void CAudioPluginSkinGUI::ShowLoadedState() {
    if (isShowingState_) return nextSkin_.Execute(); // an answer or a hosted plug-in is waited for
    const CLifeToken session = GetSession();
    if (!state_.IsSkinShown()) {
        // States may come faster than skins are loaded. In between the window has to live.
        if (hasJustShownSkin_) return;
        // A menu or a dialog may belong to the skin.
        if (GUI::CModalCall::IsOpenOver(host_.GetHandle()) ||
            GUI::CModalDialogs::AreOpenOver(host_.GetHandle()))
            return nextSkin_.Execute();
        return ChooseAndLoadSkin([this] {
            hasJustShownSkin_ = true;
            nextSkin_.Execute();
            if (state_.IsSkinShown()) ShowLoadedState();
        });
    }
    const auto kept = connections_.keepPlugin ? connections_.keepPlugin() : nullptr;
    if (const auto loaded = state_.GetLoaded()) {
        isShowingState_ = true;
        if (loaded->otherModified) modifiedChanged_.Notify();
        skinWindow_.SetState(loaded->skin, loaded->incremental);
        if (!session.IsAlive()) return;
        isShowingState_ = false;
        state_.SetShown(*loaded);
        if (state_.GetLoaded()) Post([this] { ShowLoadedState(); });
    }
    if (isResumeDue_) ResumeSkin();
}

void CAudioPluginSkinGUI::ShowNextSkin() {
    hasJustShownSkin_ = false;
    ShowLoadedState();
}

// The skin's model belongs to the window's thread, which may be replacing it right now. The gate works
// at once.
void CAudioPluginSkinGUI::DisableGUI() {
    inputsGate_.BeginChange();
    RunOrPost([this] { RestSkin(); });
}

void CAudioPluginSkinGUI::EnableGUI() {
    inputsGate_.EndChange();
    RunOrPost([this] { ResumeSkin(); });
}

void CAudioPluginSkinGUI::RestSkin() {
    if (skinWindow_.IsLoaded()) skinWindow_.GetSkinModel().SetEnabled(false);
}

// A skin that was loaded meanwhile isn't at rest, and its links are to find the new values in place.
void CAudioPluginSkinGUI::ResumeSkin() {
    isResumeDue_ = state_.GetLoaded().has_value();
    if (isResumeDue_) return;
    if (!inputsGate_.TakeInEnd() || !skinWindow_.IsLoaded()) return;
    RestSkin();
    skinWindow_.GetSkinModel().SetEnabled(true);
}

// ---- changes

void CAudioPluginSkinGUI::OnSkinModelChanged() {
    TakeInSkinState();
    if (skinWindow_.GetSkinUI()->IsCaptured()) SetModified(true);
    stateChanged_.Notify();
}

// What belongs to the plug-in's state and not to the skin. On any thread.
void CAudioPluginSkinGUI::OnSettingsChanged() {
    skinWindow_.GetModelChangedCommand().Execute();
    skinWindow_.GetStateChangedCommand().Execute();
}

void CAudioPluginSkinGUI::SetModified(bool modified) {
    if (state_.SetModified(modified)) modifiedChanged_.Notify();
}

void CAudioPluginSkinGUI::StoreUndoState() {
    if (connections_.history) connections_.history->StoreState();
}

bool CAudioPluginSkinGUI::PostStoreUndoState() {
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
