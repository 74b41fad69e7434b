// The editor's commands for presets, skins and settings.
#include "SkinEngine/ui/AboutDialog.h"
#include "foundation/serialization/ObjectClipboard.h"
#include "foundation/system/Folders.h"
#include "gui/dialogs/FileDialog.h"
#include "gui/dialogs/MessageBox.h"
#include "gui/dialogs/OpenDocument.h"
#include "gui/window/WindowLayer.h"
#include "plugingui/AudioPluginSkinGUI.h"
#include "plugingui/SettingsDialog.h"

namespace Ardel::Audio::Plugin {

using Core::CCharString;
using Core::CLifeToken;

void CAudioPluginSkinGUI::ShowError(const char* text, const char* caption) {
    GUI::ShowErrorMessage(skinWindow_.GetHandle(), text, caption);
}

// ---- presets

namespace {

void SetUpPresetDialog(GUI::Dialogs::CFileDialog& dialog, const char* title) {
    dialog.SetTitle(title);
    dialog.SetDefaultExtension("preset");
    dialog.AddFilter("Presets Files (*.preset)", "*.preset");
}

// The dialog adds ".preset" to the returned path. But if the preset's file is called "Bell.PRESET", that name
// is suggested, so that the file is replaced. Otherwise, there would be a second preset called "Bell".
CCharString SuggestPresetPath(const char* folder, const char* name) {
    CCharString path(folder);
    path.AddTrailingSeparator();
    path.Append(name); // AppendPath would take a backslash in the name for a separator
    CCharString usualFile(path);
    usualFile.Append(".preset");
    const CCharString file = System::FindPathIgnoringCase(usualFile.GetString());
    const bool differsOnlyInExtension = file != usualFile && file.DuplicateFileTitle() == name;
    return differsOnlyInExtension ? file : path;
}

Serialization::CObjectClipboard GetClipboard() {
    return Serialization::CObjectClipboard(&System::CClipboard::GetInstance());
}

} // namespace

void CAudioPluginSkinGUI::LoadPreset(const std::function<bool()>& load) {
    UpdateUndoState();
    // An invalid preset has not changed anything, so there is no undo step.
    if (!load()) return ShowError("Could not load preset file. Invalid preset file.", "Load Preset Error");
    SetModified(false);
    PostStoreUndoState();
}

void CAudioPluginSkinGUI::LoadPresetFromFile() {
    if (!connections_.presetsManager) return;
    GUI::Dialogs::CFileOpenDialog dialog;
    SetUpPresetDialog(dialog, "Load Preset");
    const char* const folder = connections_.dataPath ? connections_.dataPath->GetUserPresetsFolder() : "";
    if (System::IsDirectory(folder)) dialog.SetInitialFolder(folder);
    dialog.Show(&skinWindow_, [this, session = GetSession()](const auto& path) {
        if (path && session.IsAlive())
            LoadPreset([&] { return connections_.presetsManager->LoadPreset(path->c_str()); });
    });
}

void CAudioPluginSkinGUI::LoadPresetFromMenu(IPreset& preset) {
    LoadPreset([&preset] { return preset.Load(); });
}

void CAudioPluginSkinGUI::LoadNextPreset() {
    if (connections_.presetsManager) LoadPreset([this] { return connections_.presetsManager->NextPreset(); });
}

void CAudioPluginSkinGUI::LoadPreviousPreset() {
    if (connections_.presetsManager)
        LoadPreset([this] { return connections_.presetsManager->PreviousPreset(); });
}

bool CAudioPluginSkinGUI::SavePreset(const std::function<bool()>& save) {
    UpdateUndoState();
    const bool wasModified = state_.IsModified();
    SetModified(false); // before saving, because the preset file also contains this flag
    const bool saved = save();
    if (!saved) SetModified(wasModified);
    PostStoreUndoState();
    if (!saved) ShowError("Could not save preset file.", "Save Preset Error");
    return saved;
}

void CAudioPluginSkinGUI::SavePresetToFile() {
    if (!connections_.presetsManager) return;
    GUI::Dialogs::CFileSaveDialog dialog;
    SetUpPresetDialog(dialog, "Save Preset As");
    if (connections_.dataPath) {
        const char* folder = connections_.dataPath->GetUserPresetsFolder();
        if (!System::CreateFolderTree(folder)) folder = ""; // the dialog then starts in the home folder
        const CCharString name = connections_.presetsManager->GetProgramName();
        dialog.SetInitialFile(SuggestPresetPath(folder, name.GetString()).GetString());
    }
    dialog.Show(&skinWindow_, [this, session = GetSession()](const auto& path) {
        if (path && session.IsAlive())
            SavePreset([&] { return connections_.presetsManager->SavePreset(path->c_str()); });
    });
}

void CAudioPluginSkinGUI::SaveAsDefaultPreset() {
    if (!connections_.presetsManager) return;
    const auto save = [this] {
        SavePreset([this] { return connections_.presetsManager->SaveAsDefaultPreset(); });
    };
    connections_.presetsManager->RefreshPresets(); // another instance may have saved a default
    if (!connections_.presetsManager->HasUserDefault()) return save();
    constexpr int replaceButton = 1;
    const GUI::CMessageRequest request = {
        .owner = skinWindow_.GetHandle(),
        .text = "Replace your preset “Default”?\n\nNew instances will then start with the current sound.",
        .caption = "Save As Default",
        .buttons = {"Cancel", "Replace"},
        .kind = GUI::WarningMessage};
    GUI::ShowMessage(request, [save, session = GetSession()](int pressed) {
        if (pressed == replaceButton && session.IsAlive()) save();
    });
}

// In other plug-ins, these words reset the knobs. So the question says what is deleted.
void CAudioPluginSkinGUI::ResetDefaultPreset() {
    if (!connections_.presetsManager) return;
    constexpr int deleteButton = 1;
    const GUI::CMessageRequest request = {
        .owner = skinWindow_.GetHandle(),
        .text =
            "Delete your preset “Default”?\n\nNew instances will then start with the default that came with "
            "the plug-in.\nThe current sound doesn't change.",
        .caption = "Reset Default",
        .buttons = {"Cancel", "Delete"},
        .kind = GUI::WarningMessage};
    GUI::ShowMessage(request, [this, session = GetSession()](int pressed) {
        if (pressed != deleteButton || !session.IsAlive()) return;
        if (!connections_.presetsManager->ResetDefaultPreset())
            ShowError("Could not delete preset file.", "Error Resetting the Default Preset");
    });
}

CCharString CAudioPluginSkinGUI::GetPresetClipboardType() const {
    std::string type = "Preset_"; // becomes, for example, "Preset_Maker_Product_Variant"
    const auto add = [&type](const char* first, const char* second, const char* third) {
        for (const char* const part : {first, "_", second, "_", third})
            type += part ? part : "";
    };
    if (connections_.packageInfo)
        add(connections_.packageInfo->GetManufacturer(), connections_.packageInfo->GetProduct(),
            connections_.packageInfo->GetVariant());
    else if (connections_.productInfo)
        add(connections_.productInfo->GetManufacturer(), connections_.productInfo->GetName(), "");
    return type.c_str();
}

void CAudioPluginSkinGUI::CopyPreset() {
    if (!connections_.state) return;
    auto clipboard = GetClipboard();
    clipboard.Clear();
    if (!clipboard.Copy(*connections_.state, GetPresetClipboardType().GetString(), nullptr))
        ShowError("Failed to copy preset to clipboard.", "Copy Preset Error");
}

void CAudioPluginSkinGUI::PastePreset() {
    if (!connections_.state) return;
    UpdateUndoState();
    const bool pasted =
        GetClipboard().Paste(*connections_.state, GetPresetClipboardType().GetString(), nullptr);
    PostStoreUndoState();
    if (!pasted) ShowError("Could not paste preset from clipboard.", "Paste Preset Error");
}

bool CAudioPluginSkinGUI::CanPastePreset() const {
    return connections_.state && GetClipboard().IsAvailable(GetPresetClipboardType().GetString(), nullptr);
}

void CAudioPluginSkinGUI::Undo() {
    if (!connections_.history) return;
    UpdateUndoState();
    connections_.history->Undo();
}

void CAudioPluginSkinGUI::Redo() {
    if (!connections_.history) return;
    UpdateUndoState();
    connections_.history->Redo();
}

// ---- controllers

void CAudioPluginSkinGUI::ResetPresetMIDISettings() {
    if (!connections_.midiController || !connections_.globalSettings) return;
    const auto hasOwnSettings = [](const Core::TIValue<bool>* useGlobal) {
        return useGlobal && !useGlobal->GetValue();
    };
    const bool changesPreset =
        hasOwnSettings(connections_.inputMIDIDefault) || hasOwnSettings(connections_.outputMIDIDefault);
    // These calls copy the global settings to the preset's.
    connections_.globalSettings->GetInputCCSettings(connections_.midiController->GetInputSettings());
    connections_.globalSettings->GetOutputCCSettings(connections_.midiController->GetOutputSettings());
    for (auto* const useGlobal : {connections_.inputMIDIDefault, connections_.outputMIDIDefault})
        if (useGlobal) useGlobal->SetValue(true);
    if (changesPreset) SetModified(true); // before the step is stored: otherwise, this would be another step
    StoreUndoState();
}

void CAudioPluginSkinGUI::SetInputMIDISettingsOwn() {
    if (connections_.inputMIDIDefault) connections_.inputMIDIDefault->SetValue(false);
}

void CAudioPluginSkinGUI::SetOutputMIDISettingsOwn() {
    if (connections_.outputMIDIDefault) connections_.outputMIDIDefault->SetValue(false);
}

// ---- skins

void CAudioPluginSkinGUI::OnOtherSkinChosen() {
    SetModified(true);
    StoreUndoState();
}

void CAudioPluginSkinGUI::SetPresetSkinFromMenu() {
    // Each skin that is loaded here appears at the same place as the current one.
    const auto restorePosition = [this, position = skinWindow_.GetPosition()] {
        skinWindow_.SetPosition(position);
    };
    constexpr bool isGlobal = false;
    ChooseSkinFile(isGlobal, state_.GetSkinFile(), [this, restorePosition](bool chosen) {
        if (chosen) {
            restorePosition();
            OnOtherSkinChosen();
            return;
        }
        // If the user tried an invalid skin before cancelling, the previous skin has been unloaded. Loading
        // it again may require an answer from the user, so ChooseAndLoadSkin calls restorePosition later.
        const bool mustReload = !skinWindow_.IsLoaded();
        if (mustReload) ChooseAndLoadSkin(restorePosition);
    });
}

void CAudioPluginSkinGUI::UseGlobalSkin() {
    UpdateUndoState();
    const std::string file = state_.GetSkinFile();
    state_.UseGlobalSkin();
    if (state_.GetSkinFile() != file) ChooseAndLoadSkin([this] { OnOtherSkinChosen(); });
}

// ---- settings

void CAudioPluginSkinGUI::OpenSettingsDialog(std::shared_ptr<CPluginSettings> settings, const char* title,
                                             Serialization::CMemDataObject& page,
                                             std::function<void()> confirmed) {
    const auto getInfos = [](const auto* params) {
        CPluginSettingsDialog::CParams infos;
        for (int i = 0; params && i < params->GetCount(); ++i)
            infos.push_back(&params->Get(i).GetInfo());
        return infos;
    };
    const auto dialog = std::make_shared<CPluginSettingsDialog>(
        *settings, learnSource_ ? &*learnSource_ : nullptr, getInfos(connections_.inputParams),
        getInfos(connections_.outputParams));
    std::string caption;
    if (connections_.productInfo) caption = std::string(connections_.productInfo->GetName()) + " ";
    dialog->SetTitle((caption + title).c_str());
    dialog->SetVisible(false); // until it is centered and shows the right tab
    if (!dialog->Create(&outerWindow_)) return;
    GUI::CenterWindow(*dialog);
    dialog->DeSerializeFrom(page);
    dialog->SetVisible(true);
    dialog->RunDialog([settings, dialog, &page, confirmed, session = GetSession()](bool isConfirmed) {
        if (!session.IsAlive()) return;
        // `page` is a member of the editor. It remembers the open tab, even if the dialog was cancelled.
        page.Clear();
        dialog->SerializeTo(page);
        if (isConfirmed) confirmed();
    });
}

std::shared_ptr<CPluginSettings> CAudioPluginSkinGUI::ReadPresetSettings(IMIDIController& midi) const {
    const auto copyControllers = [](const IMIDICCSettings& source, const Core::TIValue<bool>* useGlobal,
                                    CPluginSettings::CControllers& copies) {
        constexpr bool shrink = true;
        copies.settings.store.SetCount(source.GetCount(), shrink); // CopyMIDICCSettings doesn't add any
        CopyMIDICCSettings(source, copies.settings);
        if (useGlobal) copies.useGlobal.emplace(useGlobal->GetValue());
    };
    auto settings = std::make_shared<CPluginSettings>();
    copyControllers(midi.GetInputSettings(), connections_.inputMIDIDefault, settings->inputs);
    copyControllers(midi.GetOutputSettings(), connections_.outputMIDIDefault, settings->outputs);
    settings->skinFile.SetValue(state_.GetSkinFile().c_str());
    settings->useGlobalSkin.emplace(state_.IsGlobalSkinUsed());
    return settings;
}

void CAudioPluginSkinGUI::OpenPresetSettings() {
    IMIDIController* const midi = connections_.midiController;
    if (!midi) return;
    // The dialog changes `edited`. A comparison with `original` shows later what the user has changed.
    const auto edited = ReadPresetSettings(*midi);
    const auto original = ReadPresetSettings(*midi);
    OpenSettingsDialog(edited, "Current Preset Settings", presetSettingsPage_, [this, edited, original] {
        if (!edited->IsEqual(*original)) ApplyPresetSettings(*original, *edited);
    });
}

namespace {

using CSettings = TMIDICCSettings<CMIDICCSetting>;

// Applies only what the user has changed in a dialog: the values that differ between `before` and `edited`.
// Others may have changed elsewhere while the dialog was open. Returns whether there was anything to apply.
// A controller's channel and number are applied together, because the number from the dialog wouldn't fit a
// channel that a song has set in the meantime. So are the limits: the minimum could otherwise exceed the
// maximum.
bool ApplyEdits(const CSettings& before, const CSettings& edited, IMIDICCSettings& current) {
    bool hasEdits = false;
    for (int i = 0; i < edited.GetCount(); ++i) {
        const CMIDICCSetting &old = before.At(i), &wanted = edited.At(i);
        IMIDICCSetting& setting = current.Get(i);
        if (wanted.GetChannel() != old.GetChannel() || wanted.GetNumber() != old.GetNumber()) {
            setting.SetChannel(wanted.GetChannel());
            setting.SetNumber(wanted.GetNumber());
        }
        if (wanted.GetMin() != old.GetMin() || wanted.GetMax() != old.GetMax()) {
            setting.SetMax(wanted.GetMax());
            setting.SetMin(wanted.GetMin());
        }
        if (wanted.IsMIDIEnabled() != old.IsMIDIEnabled()) setting.SetMIDIEnabled(wanted.IsMIDIEnabled());
        if (wanted.IsAutomationEnabled() != old.IsAutomationEnabled())
            setting.SetAutomationEnabled(wanted.IsAutomationEnabled());
        if (wanted.GetCurve() != old.GetCurve()) setting.SetCurve(wanted.GetCurve());
        hasEdits |= !wanted.IsEqual(old);
    }
    return hasEdits;
}

// Applies what the user has changed in the settings of a preset. `copyGlobalTo` copies the global settings.
void ApplyControllers(const CPluginSettings::CControllers& original,
                      const CPluginSettings::CControllers& edited, IMIDICCSettings& current,
                      Core::TIValue<bool>* currentUseGlobal,
                      const std::function<void(IMIDICCSettings&)>& copyGlobalTo) {
    const auto usesGlobal = [](const CPluginSettings::CControllers& controllers) {
        return controllers.useGlobal && controllers.useGlobal->GetValue();
    };
    const bool isGlobal = usesGlobal(edited);
    const bool hasSwitched = isGlobal != usesGlobal(original);
    if (isGlobal && hasSwitched) copyGlobalTo(current);
    const bool hasEdits = !isGlobal && ApplyEdits(original.settings, edited.settings, current);
    // Also needed if the user has only edited a setting: a song that uses the global settings may have been
    // loaded while the dialog was open.
    if ((hasSwitched || hasEdits) && currentUseGlobal) currentUseGlobal->SetValue(isGlobal);
}

} // namespace

void CAudioPluginSkinGUI::ApplyPresetSettings(const CPluginSettings& original,
                                              const CPluginSettings& edited) {
    UpdateUndoState();
    IMIDIController* const midi = connections_.midiController;
    const IAudioPluginDefaultSettings* const global = connections_.globalSettings;
    ApplyControllers(original.inputs, edited.inputs, midi->GetInputSettings(), connections_.inputMIDIDefault,
                     [global](IMIDICCSettings& settings) {
                         if (global) global->GetInputCCSettings(settings);
                     });
    ApplyControllers(original.outputs, edited.outputs, midi->GetOutputSettings(),
                     connections_.outputMIDIDefault, [global](IMIDICCSettings& settings) {
                         if (global) global->GetOutputCCSettings(settings);
                     });

    const std::string previousSkin = state_.GetSkinFile();
    ApplySkinChoice(original, edited);
    const auto finish = [this] {
        OnOtherSkinChosen();
        stateChanged_.Notify();
    };
    if (state_.GetSkinFile() != previousSkin)
        ChooseAndLoadSkin(finish);
    else
        finish();
}

// Only changes state_. The caller must load the new skin.
void CAudioPluginSkinGUI::ApplySkinChoice(const CPluginSettings& original, const CPluginSettings& edited) {
    const bool usesGlobalSkin = edited.useGlobalSkin->GetValue();
    const bool hasSwitched = usesGlobalSkin != original.useGlobalSkin->GetValue();
    const std::string file = edited.skinFile.GetValue();
    constexpr bool isGlobalSkin = false;
    if (usesGlobalSkin && hasSwitched) state_.UseGlobalSkin();
    if (!usesGlobalSkin && (hasSwitched || file != original.skinFile.GetValue()))
        state_.SetSkinFile(file, isGlobalSkin);
}

void CAudioPluginSkinGUI::SaveGlobalSettings() {
    if (!connections_.globalSettings->Save())
        ShowError("Could not save the global settings.", "Save Settings Error");
}

std::shared_ptr<CPluginSettings>
CAudioPluginSkinGUI::ReadGlobalSettings(const IAudioPluginDefaultSettings& global) const {
    auto settings = std::make_shared<CPluginSettings>();
    if (IMIDIController* const midi = connections_.midiController) {
        constexpr bool shrink = true; // GetInputCCSettings and GetOutputCCSettings don't change the counts
        settings->inputs.settings.store.SetCount(midi->GetInputSettings().GetCount(), shrink);
        settings->outputs.settings.store.SetCount(midi->GetOutputSettings().GetCount(), shrink);
    }
    global.GetInputCCSettings(settings->inputs.settings);
    global.GetOutputCCSettings(settings->outputs.settings);
    settings->skinFile.SetValue(global.GetSkinFile().GetString());
    settings->outputRefreshRateHz.emplace(global.GetOutputRefreshRate());
    return settings;
}

void CAudioPluginSkinGUI::OpenGlobalSettings() {
    IAudioPluginDefaultSettings* const global = connections_.globalSettings;
    if (!global) return;
    global->Load();
    // The dialog changes `edited`. A comparison with `original` shows later what the user has changed.
    const auto edited = ReadGlobalSettings(*global);
    const auto original = ReadGlobalSettings(*global);
    OpenSettingsDialog(edited, "Global Settings", globalSettingsPage_,
                       [this, edited, original] { ApplyGlobalSettings(*original, *edited); });
}

void CAudioPluginSkinGUI::ApplyGlobalSettings(const CPluginSettings& original,
                                              const CPluginSettings& edited) {
    IAudioPluginDefaultSettings* const global = connections_.globalSettings;
    global->Load(); // another instance may have changed them while the dialog was open
    CSettings inputs = original.inputs.settings; // has the right size; the current values are copied to it
    global->GetInputCCSettings(inputs);
    ApplyEdits(original.inputs.settings, edited.inputs.settings, inputs);
    global->SetInputCCSettings(inputs);
    CSettings outputs = original.outputs.settings;
    global->GetOutputCCSettings(outputs);
    ApplyEdits(original.outputs.settings, edited.outputs.settings, outputs);
    global->SetOutputCCSettings(outputs);

    const std::string skinFile = edited.skinFile.GetValue();
    if (skinFile != original.skinFile.GetValue()) global->SetSkinFile(skinFile.c_str());
    const double rateHz = edited.outputRefreshRateHz->GetValue();
    if (rateHz != original.outputRefreshRateHz->GetValue()) global->SetOutputRefreshRate(rateHz);
    SaveGlobalSettings();
    const bool showsFormerGlobalSkin =
        state_.IsGlobalSkinUsed() && state_.GetSkinFile() != global->GetSkinFile().GetString();
    if (showsFormerGlobalSkin) {
        UpdateUndoState();
        ChooseAndLoadSkin([this] { OnOtherSkinChosen(); });
    }
}

// ---- documents

void CAudioPluginSkinGUI::OpenSkinsPage() {
    GUI::OpenDocument(skinWindow_.GetHandle(), pages_.skins.c_str());
}
void CAudioPluginSkinGUI::OpenProductPage() {
    GUI::OpenDocument(skinWindow_.GetHandle(), pages_.product.c_str());
}

void CAudioPluginSkinGUI::OpenUserManual() {
    if (connections_.dataPath)
        GUI::OpenDocument(skinWindow_.GetHandle(), connections_.dataPath->GetUserManualPath());
}

void CAudioPluginSkinGUI::OpenLegalInformation() {
    if (connections_.dataPath)
        GUI::OpenDocument(skinWindow_.GetHandle(), connections_.dataPath->GetLegalFolder());
}

namespace {

const char* OrElse(const char* text, const char* substitute) { return text && *text ? text : substitute; }

} // namespace

void CAudioPluginSkinGUI::ShowAbout() {
    const CLifeToken session = GetSession();
    const bool isShown = ShowAboutDialog();
    if (!isShown && session.IsAlive()) ShowAboutMessage();
}

std::string CAudioPluginSkinGUI::GetSkinLanguageVersion() const {
    return OrElse(skinWindow_.GetLanguageVersion(), skinWindow_.GetEngineVersion());
}

// Returns false if there is no skin for the dialog, or if it can't be created.
bool CAudioPluginSkinGUI::ShowAboutDialog() {
    const IAudioPluginDataPath* const paths = connections_.dataPath;
    if (!paths || !System::FileExists(paths->GetAboutFilePath())) return false;
    const auto dialog = std::make_shared<AppEngine::CGUISkinAboutDialog>(paths->GetAboutFilePath());
    if (connections_.productInfo) dialog->SetProductInfo(*connections_.productInfo);
    dialog->SetSkinVariable("SKIN_NAME", OrElse(skinWindow_.GetName(), "No Name"));
    dialog->SetSkinVariable("SKIN_AUTHOR", OrElse(skinWindow_.GetAuthor(), "Unknown"));
    dialog->SetSkinVariable("SKIN_ENGINE_VERSION", GetSkinLanguageVersion().c_str());
    dialog->SetVisible(false); // until it is centered
    if (!dialog->Create(&skinWindow_)) return false;
    GUI::CenterWindow(*dialog);
    dialog->SetVisible(true);
    dialog->ShowModal([dialog] {}); // the function object keeps the dialog until it is closed
    return true;
}

void CAudioPluginSkinGUI::ShowAboutMessage() {
    std::string name = "This Plug-in", version, manufacturer, copyright;
    if (const DataModel::Objects::IConstProductInfo* const product = connections_.productInfo) {
        name = product->GetName();
        version = std::string(" (v") + OrElse(product->GetVersion(), "") + ")";
        manufacturer = OrElse(product->GetManufacturer(), "");
        copyright = OrElse(product->GetCopyright(), "");
    }
    const std::string page = pages_.product.empty() ? "" : ", " + pages_.product;
    std::string text = name + version + "\n" + manufacturer + page + "\n";
    const auto addLine = [&](const char* label, const char* value) {
        if (value && *value) text += std::string("\n") + label + value;
    };
    addLine("Skin: ", skinWindow_.GetName());
    addLine("Skin design: ", skinWindow_.GetAuthor());
    addLine("Skin comment: ", skinWindow_.GetComment());
    addLine("Skinning engine version: ", GetSkinLanguageVersion().c_str());
    constexpr char emptyLine[] = "\n";
    addLine(emptyLine, copyright.c_str());
    GUI::ShowInformationMessage(skinWindow_.GetHandle(), text.c_str(), ("About " + name).c_str());
}

} // namespace Ardel::Audio::Plugin
