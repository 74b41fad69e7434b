// The editor's menus, and the actions and values that it offers to skins.
#include "datamodel/CaptureValueWrapper.h"
#include "foundation/system/Folders.h"
#include "gui/Cursor.h"
#include "gui/Menu.h"
#include "plugingui/AudioPluginSkinGUI.h"
#include "plugingui/MIDIAutomSetupCommand.h"

namespace Ardel::Audio::Plugin {

using AppEngine::ISkinModel;
using AppEngine::ISkinModelExposure;
using DataModel::Objects::CParamInfo;

struct CAudioPluginSkinGUI::CActionEntry {
    EAction action;
    const char* skinName; // null if skins can't use the action
    const char* label;
    // A posted action runs only after the skin's widget that triggered it has returned. Actions that may load
    // another skin or show a menu need this: the widget could otherwise be destroyed during its own call.
    bool isPosted;
    ENeed need;
    void (CAudioPluginSkinGUI::*run)();
};

#define RUN(method) &CAudioPluginSkinGUI::method
const std::array<CAudioPluginSkinGUI::CActionEntry, CAudioPluginSkinGUI::ActionsCount>
    CAudioPluginSkinGUI::ActionTable{{
        {ActionMenu, "OpenMenu", "", true, NeedNothing, RUN(OpenMainMenu)},
        {ActionPresetsMenu, "OpenPresetsMenu", "Presets", true, NeedNothing, RUN(OpenPresetsMenu)},
        {ActionLoad, "LoadPreset", "Load...", true, NeedPresets, RUN(LoadPresetFromFile)},
        {ActionSaveAs, "SavePreset", "Save As...", false, NeedPresets, RUN(SavePresetToFile)},
        {ActionSaveAsDefault, "SaveAsDefaultPreset", "Save As Default", false, NeedPresets,
         RUN(SaveAsDefaultPreset)},
        {ActionResetDefault, nullptr, "Reset Default", false, NeedPresets, RUN(ResetDefaultPreset)},
        {ActionCopy, nullptr, "Copy", false, NeedPresets, RUN(CopyPreset)},
        {ActionPaste, nullptr, "Paste", false, NeedPresets, RUN(PastePreset)},
        {ActionNext, "NextPreset", "Next Preset", true, NeedPresets, RUN(LoadNextPreset)},
        {ActionPrevious, "PreviousPreset", "Previous Preset", true, NeedPresets, RUN(LoadPreviousPreset)},
        {ActionUndo, "Undo", "Undo", true, NeedHistory, RUN(Undo)},
        {ActionRedo, "Redo", "Redo", true, NeedHistory, RUN(Redo)},
        {ActionResetMIDISettings, "ResetPresetMIDISettings", "", false, NeedNothing,
         RUN(ResetPresetMIDISettings)},
        {ActionSetPresetSkin, nullptr, "Set Preset Skin...", false, NeedNothing, RUN(SetPresetSkinFromMenu)},
        {ActionUseGlobalSkin, nullptr, "Use Global Skin", false, NeedNothing, RUN(UseGlobalSkin)},
        {ActionPresetSettings, nullptr, "Preset Settings...", false, NeedNothing, RUN(OpenPresetSettings)},
        {ActionGlobalSettings, nullptr, "Global Settings...", false, NeedNothing, RUN(OpenGlobalSettings)},
        {ActionUserManual, "OpenManual", "User Manual", false, NeedNothing, RUN(OpenUserManual)},
        {ActionCheckForUpdates, "OpenWebsite", "Check for Updates", false, NeedNothing, RUN(OpenProductPage)},
        {ActionMoreSkins, nullptr, "Get More Skins", false, NeedNothing, RUN(OpenSkinsPage)},
        {ActionLegalInformation, nullptr, "Legal Information", false, NeedNothing, RUN(OpenLegalInformation)},
        {ActionAbout, "DisplayAbout", "About", true, NeedNothing, RUN(ShowAbout)},
    }};
#undef RUN

void CAudioPluginSkinGUI::CreateActions() {
    for (const CActionEntry& entry : ActionTable) {
        const auto run = [this, method = entry.run] { (this->*method)(); };
        Action& action = (*actions_)[entry.action];
        constexpr bool ownedByAction = true;
        action.SetCommand(entry.isPosted ? new Core::CFunctionCommand([this, run] { Post(run); })
                                         : new Core::CFunctionCommand(run),
                          ownedByAction);
        action.GetInfo().SetName(entry.label);
    }
    (*actions_)[ActionCheckForUpdates].SetEnabled(!pages_.product.empty()); // for skins that use this action
}

bool CAudioPluginSkinGUI::IsAvailable(ENeed need) const {
    return need == NeedNothing ||
           (need == NeedHistory ? connections_.history != nullptr : connections_.presetsManager != nullptr);
}

// ---- for skins

void CAudioPluginSkinGUI::AddSkinActions(const ISkinModelExposure& usedNames, ISkinModel& model) {
    for (const CActionEntry& entry : ActionTable)
        if (entry.skinName && IsAvailable(entry.need) && usedNames.GetActionUsage(entry.skinName))
            model.AddAction(entry.skinName, &(*actions_)[entry.action], !AppEngine::OwnedByModel);
    // Without a MIDI controller, skins don't get the preset values either, although these don't depend on it.
    const bool hasMIDIController = learnSource_.has_value();
    if (!hasMIDIController) return;
    AddSetupActions(usedNames, model);
    AddPresetValues(usedNames, model);
}

void CAudioPluginSkinGUI::AddSetupActions(const ISkinModelExposure& usedNames, ISkinModel& model) {
    const auto add = [&](const char* direction, IMIDICCSettings& settings, auto* params,
                         Core::TIValue<bool>* useGlobal, bool isOutput) {
        const int count = params ? std::min(settings.GetCount(), params->GetCount()) : 0;
        for (int i = 0; i < count; ++i) {
            // For example "Show_dsp.input0_ControlSetup".
            const std::string name =
                std::string("Show_dsp.") + direction + std::to_string(i) + "_ControlSetup";
            if (!usedNames.GetActionUsage(name.c_str())) continue;
            auto* const command = new CMIDIAutomSetupCommand({.owner = skinWindow_,
                                                              .setting = settings.Get(i),
                                                              .learnSource = *learnSource_,
                                                              .info = params->Get(i).GetInfo(),
                                                              .gesture = *skinWindow_.GetSkinUI(),
                                                              .changed = changeCommand_,
                                                              .useGlobal = useGlobal,
                                                              .isOutput = isOutput});
            model.AddDisconnectable(command, AppEngine::OwnedByModel);
            constexpr bool isActionOwnedByModel = false; // it is a part of the command
            model.AddAction(name.c_str(), &command->GetAction(), isActionOwnedByModel);
        }
    };
    IMIDIController& midi = *connections_.midiController;
    constexpr bool isOutput = true;
    add("input", midi.GetInputSettings(), connections_.inputParams, connections_.inputMIDIDefault, !isOutput);
    add("output", midi.GetOutputSettings(), connections_.outputParams, connections_.outputMIDIDefault,
        isOutput);
}

void CAudioPluginSkinGUI::AddPresetValues(const ISkinModelExposure& usedNames, ISkinModel& model) {
    constexpr char nameId[] = "current_preset.name";
    constexpr char modifiedId[] = "current_preset.modified";
    if (const int uses = usedNames.GetStringUsage(nameId)) {
        const DataModel::Objects::CStringInfo info("Preset Name", "", "No Name");
        auto name = DataModel::CreateConstCaptureValueWrapper(
            this, info, [](const CAudioPluginSkinGUI& gui) { return gui.presetName_.c_str(); },
            {.valueChanged = &presetNameChanged_});
        model.AddString(nameId, name.release(), uses, AppEngine::OwnedByModel);
    }
    if (const int uses = usedNames.GetParamUsage(modifiedId)) {
        const CParamInfo info(DataModel::Objects::ParamBoolean, 0, 1, 0, "Preset Modified", "", "");
        auto modified = DataModel::CreateConstCaptureValueWrapper(&state_, info, &CEditorState::IsModified,
                                                                  {.valueChanged = &modifiedChanged_});
        model.AddParam(modifiedId, modified.release(), uses, AppEngine::OwnedByModel);
    }
}

// ---- menus

namespace {

using CLoadPreset = std::function<void(IPreset& preset)>;

void AddNoneItem(GUI::IMenu& menu) { menu.SetItemEnabled(menu.AddItem("(None)"), false); }

void AddPresetFolderItems(GUI::IMenu& menu, IPresetsManager::IPresetsFolder& folder,
                          IPresetsManager::IPresets& presets, const CLoadPreset& load) {
    constexpr bool owned = true;
    for (int i = 0; i < folder.GetSubFolders().GetCount(); ++i) {
        IPresetsManager::IPresetsFolder& subFolder = folder.GetSubFolders().Get(i);
        auto* const subMenu = new GUI::CMenu(GUI::EscapeAmpersands(subFolder.GetName()).c_str());
        if (subFolder.GetSubFolders().GetCount() == 0 && subFolder.GetItems().GetCount() == 0)
            AddNoneItem(*subMenu);
        else
            AddPresetFolderItems(*subMenu, subFolder, presets, load);
        menu.AddSubMenu(subMenu, owned);
    }
    for (int i = 0; i < folder.GetItems().GetCount(); ++i) {
        const int index = folder.GetItems().Get(i); // an index of `presets`
        if (index >= presets.GetCount()) continue;
        IPreset& preset = presets.Get(index);
        auto* const action = new DataModel::Objects::CAction(
            new Core::CFunctionCommand([load, &preset] { load(preset); }), owned);
        action->GetInfo().SetName(GUI::EscapeAmpersands(preset.GetName()).c_str());
        menu.AddCommandItem(action, owned);
    }
}

} // namespace

void CAudioPluginSkinGUI::AddActionItems(GUI::IMenu& menu, std::initializer_list<EAction> actions) {
    for (const EAction action : actions)
        menu.AddCommandItem(&(*actions_)[action], false);
}

void CAudioPluginSkinGUI::BuildPresetsMenu(GUI::IMenu& menu) {
    IPresetsManager* const manager = connections_.presetsManager;
    if (!manager) return;
    const CLoadPreset load = [this](IPreset& preset) { LoadPresetFromMenu(preset); };
    const int factoryCount = manager->GetFactoryPresets().GetCount();
    const int userCountBeforeRefresh = manager->GetUserPresets().GetCount();
    // Deliberately decided before RefreshPresets is called below: "(None)" is added even if that function
    // then finds the first presets.
    if (factoryCount == 0 && userCountBeforeRefresh == 0) AddNoneItem(menu);
    if (factoryCount > 0) {
        auto* const factory = new GUI::CMenu(manager->GetFactoryPresetsRoot().GetName());
        AddPresetFolderItems(*factory, manager->GetFactoryPresetsRoot(), manager->GetFactoryPresets(), load);
        constexpr bool ownedByMenu = true;
        menu.AddSubMenu(factory, ownedByMenu);
    }
    manager->RefreshPresets();
    AddPresetFolderItems(menu, manager->GetUserPresetsRoot(), manager->GetUserPresets(), load);
    if (!connections_.state) return;
    menu.AddSeparator();
    AddActionItems(menu, {ActionLoad, ActionSaveAs});
    menu.AddSeparator();
    (*actions_)[ActionPaste].SetEnabled(CanPastePreset());
    AddActionItems(menu, {ActionCopy, ActionPaste});
    menu.AddSeparator();
    (*actions_)[ActionResetDefault].SetEnabled(manager->HasUserDefault());
    AddActionItems(menu, {ActionSaveAsDefault, ActionResetDefault});
}

void CAudioPluginSkinGUI::OpenPresetsMenu() {
    const auto used = actions_; // the editor may be destroyed on another thread while the menu is open
    GUI::CPopupMenu menu;
    BuildPresetsMenu(menu);
    if (connections_.presetsManager) menu.Show(skinWindow_, GUI::GetCursorScreenPosition());
}

void CAudioPluginSkinGUI::OpenMainMenu() {
    const auto used = actions_; // the editor may be destroyed on another thread while the menu is open
    GUI::CPopupMenu menu;
    if (connections_.presetsManager) {
        auto* const presets = new GUI::CMenu("Presets");
        BuildPresetsMenu(*presets);
        constexpr bool ownedByMenu = true;
        menu.AddSubMenu(presets, ownedByMenu);
        menu.AddSeparator();
    }
    AddActionItems(menu, {ActionSetPresetSkin});
    // This item is checked and disabled if the global skin is already used.
    (*actions_)[ActionUseGlobalSkin].SetEnabled(!state_.IsGlobalSkinUsed());
    constexpr bool isActionOwnedByMenu = false;
    const int useGlobalSkin = menu.AddCommandItem(&(*actions_)[ActionUseGlobalSkin], isActionOwnedByMenu);
    menu.SetItemChecked(useGlobalSkin, state_.IsGlobalSkinUsed());
    menu.AddSeparator();
    if (connections_.history) {
        AddActionItems(menu, {ActionUndo, ActionRedo});
        menu.AddSeparator();
    }
    AddActionItems(menu, {ActionPresetSettings, ActionGlobalSettings});
    menu.AddSeparator();
    const IAudioPluginDataPath* const paths = connections_.dataPath;
    const bool hasManual = paths && System::FileExists(paths->GetUserManualPath());
    const bool hasProductPage = !pages_.product.empty(), hasSkinsPage = !pages_.skins.empty();
    if (hasManual) AddActionItems(menu, {ActionUserManual});
    if (hasProductPage) AddActionItems(menu, {ActionCheckForUpdates});
    if (hasSkinsPage) AddActionItems(menu, {ActionMoreSkins});
    if (hasManual || hasProductPage || hasSkinsPage) menu.AddSeparator();
    if (paths && System::IsDirectory(paths->GetLegalFolder())) AddActionItems(menu, {ActionLegalInformation});
    AddActionItems(menu, {ActionAbout});
    menu.Show(skinWindow_, GUI::GetCursorScreenPosition());
}

} // namespace Ardel::Audio::Plugin
