// The menu of CLoadAudioPluginAction, and its commands. While a menu, a dialog or a message box is open, the
// skin may be closed. The code that continues afterwards therefore checks the life token from GetConnection.
#include "foundation/serialization/ObjectClipboard.h"
#include "gui/Cursor.h"
#include "gui/dialogs/DropDownDialog.h"
#include "gui/dialogs/FileDialog.h"
#include "gui/dialogs/MessageBox.h"
#include "gui/window/WindowLayer.h"
#include "pluginhost/LoadAudioPluginAction.h"
#include "pluginhost/vst/PluginAdapter.h"

#include <filesystem>

namespace Ardel::Audio::PluginHost {

namespace {

const std::string Architecture = "64-bit"; // a process can load only libraries of its own architecture
const std::string PluginKind = "VST Plug-In (" + Architecture + ")";

constexpr bool Owned = true; // by the menu or the action to which the object is added

std::string lastPluginFolder;

Serialization::CObjectClipboard GetClipboard() {
    return Serialization::CObjectClipboard(&System::CClipboard::GetInstance());
}

} // namespace

int CLoadAudioPluginAction::AddItem(GUI::IMenu& menu, const char* name, std::function<void()> run) const {
    auto action = std::make_unique<DataModel::Objects::CAction>(
        new Core::CFunctionCommand([connection = GetConnection(), run = std::move(run)] {
            if (connection.IsAlive()) run();
        }),
        Owned);
    action->GetInfo().SetName(GUI::EscapeAmpersands(name).c_str());
    return menu.AddCommandItem(action.release(), Owned);
}

void CLoadAudioPluginAction::Execute() {
    if (!property_ || !sampleRate_) return;
    const Core::CLifeToken connection = GetConnection();
    GUI::CPopupMenu menu;
    const bool hasValue = GetPluginValue() != nullptr;
    if (hasValue) {
        // Asks the plug-in for the names of its presets. Meanwhile, the host may close the skin, and the
        // plug-in is released. In this case, the rest of the menu is still built, but not shown.
        AddPluginItems(menu);
        menu.AddSeparator();
    }
    AddLoadItems(menu);
    menu.AddSeparator();
    if (CanMap()) {
        const int mappingIndex = menu.AddSubMenu(CreateMappingMenu().release(), Owned);
        menu.SetItemEnabled(mappingIndex, plugin_->GetProcessor().GetParams().GetCount() > 0);
    }
    const int trackUndoIndex = AddItem(menu, "Track Undo", [this] { ToggleTrackUndo(); });
    menu.SetItemChecked(trackUndoIndex, tracksUndo_);
    if (connection.IsAlive()) menu.Show(services_.skinWindow, GUI::GetCursorScreenPosition());
}

void CLoadAudioPluginAction::AddPluginItems(GUI::IMenu& menu) {
    const bool isMissing = !plugin_; // the property contains a plug-in, but it couldn't be loaded
    // The skin's parameter for showing the editor may be on although the plug-in has no editor.
    const bool isShown = HasEditor() && IsEditorShown();
    const char* const editorLabel = isMissing ? "More Info" : isShown ? "Hide Editor" : "Show Editor";
    const int editorIndex = AddItem(menu, editorLabel, [this, isShown] { ShowEditorOrError(!isShown); });
    menu.SetItemEnabled(editorIndex, HasEditor() || isMissing);
    const int bypassIndex = AddItem(menu, "Bypass", [this] { ToggleBypass(); });
    menu.SetItemEnabled(bypassIndex, plugin_ != nullptr);
    menu.SetItemChecked(bypassIndex, plugin_ && plugin_->GetProcessor().IsBypassed());
    if (isMissing) return;

    auto presets = std::make_unique<GUI::CMenu>("Presets");
    const auto plugin = plugin_; // a copy: the host may close the skin while the plug-in is asked for names
    const int32_t count = plugin->GetPresets().GetCount();
    for (int32_t i = 0; i < count; ++i)
        AddItem(*presets, plugin->GetPresets().Get(i).GetName(), [this, i] { LoadPreset(i); });
    const int presetsIndex = menu.AddSubMenu(presets.release(), Owned);
    menu.SetItemEnabled(presetsIndex, count > 0);
    AddItem(menu, "Copy", [this] { CopyPlugin(); });
    const int centerIndex = AddItem(menu, "Center Editor", [this] { CenterEditor(); });
    menu.SetItemEnabled(centerIndex, HasEditor());
}

void CLoadAudioPluginAction::AddLoadItems(GUI::IMenu& menu) {
    AddItem(menu, "Load VST...", [this] { ChooseFile(); });
    const int paste = AddItem(menu, "Paste", [this] { PastePlugin(); });
    menu.SetItemEnabled(paste, GetClipboard().IsAvailable(IAudioPluginPropertyValue::InterfaceId, nullptr));
    if (GetPluginValue()) AddItem(menu, "No Plug-in", [this] { RemovePlugin(); });
}

std::unique_ptr<GUI::IMenu> CLoadAudioPluginAction::CreateMappingMenu() {
    auto menu = std::make_unique<GUI::CMenu>("Params Map");
    AddItem(*menu, "Map All Params", [this] { MapAllParams(); });
    const int learnIndex = AddItem(*menu, isLearning_ ? "Learn Mode (On)" : "Learn Mode (Off)",
                                   [this] { SetLearning(!isLearning_); });
    menu->SetItemChecked(learnIndex, isLearning_);
    AddItem(*menu, "Reset All Assignments", [this] { ResetMapping(); });
    menu->AddSeparator();

    const CParamsMappingTable table = GetMapping();
    const auto& params = plugin_->GetProcessor().GetParams();
    for (int32_t i = 0; i < params.GetCount(); ++i) {
        std::string label = params.Get(i).GetInfo().GetName();
        const auto entry = std::find(table.entries.begin(), table.entries.end(),
                                     CParamsMappingTable::PluginParamIndex(propertyIndex_, i));
        const bool isMapped = entry != table.entries.end();
        if (isMapped) {
            const auto slot = static_cast<size_t>(entry - table.entries.begin());
            if (slot < controls_.size() && controls_[slot])
                label += std::string(" (") + GetControlName(slot) + ")";
            else // the skin has no such control
                label += " (Assign # " + std::to_string(slot) + ")";
        }
        const int itemIndex = AddItem(*menu, label.c_str(), [this, i] { MapFromMenu(i); });
        menu->SetItemChecked(itemIndex, isMapped);
    }
    return menu;
}

// ---- the items

void CLoadAudioPluginAction::ShowEditorOrError(bool show) {
    ShowEditor(show);
    SetShowEditorParam(show && HasEditor());
    const IAudioPluginPropertyValue* const value = GetPluginValue();
    const auto* const missing =
        value && !plugin_ ? Runtime::Query<CVSTAudioPluginPropertyValue>(*value) : nullptr;
    if (!missing) return;
    const std::string caption = std::string("Error Loading ") + missing->GetName().GetString();
    std::string text =
        std::string("Could not load the following plug-in:\n") + missing->GetPath().GetString() +
        "\n\nPlease check that your VST plug-in is properly installed and " + Architecture + " compatible.";
    if (missing->IsFolderFromPreferences())
        text += "\n\nYou may also want to verify your vst plug-ins directory in the preferences.";
    GUI::ShowInformationMessage(GetOwner(), text.c_str(), caption.c_str());
}

// `edit` returns whether it has changed the plug-in. If "Track Undo" is on, the change becomes an undo step.
void CLoadAudioPluginAction::EditPlugin(const std::function<bool(Plugin::IAudioPlugin& plugin)>& edit) {
    if (!plugin_) return;
    const Core::CLifeToken connection = GetConnection();
    const auto plugin = plugin_;
    Serialization::IHistoryManager* const history = tracksUndo_ ? services_.connections.history : nullptr;
    if (history) history->UpdateCurrentState(); // so that the step excludes earlier automation
    // UpdateCurrentState and `edit` run the plug-in's code. Meanwhile, the host may close the skin.
    if (!connection.IsAlive()) return;
    const bool hasChanged = edit(*plugin);
    if (!hasChanged || !connection.IsAlive()) return;
    bypass_.Set(plugin->GetProcessor().IsBypassed());
    if (tracksUndo_) StoreEditAsUndoStep();
}

void CLoadAudioPluginAction::ToggleBypass() {
    EditPlugin([](Plugin::IAudioPlugin& plugin) {
        plugin.GetProcessor().SetBypass(!plugin.GetProcessor().IsBypassed());
        return true;
    });
}

void CLoadAudioPluginAction::LoadPreset(int32_t index) {
    EditPlugin([this, index, connection = GetConnection()](Plugin::IAudioPlugin& plugin) {
        const bool isLoaded = index < plugin.GetPresets().GetCount() && plugin.GetPresets().Get(index).Load();
        if (!isLoaded) return false;
        // Updates the mapped controls now, so that they are part of the undo step. The plug-in may report its
        // new values only later, or not at all.
        for (size_t i = 0; connection.IsAlive() && i < mappedParams_.size(); ++i)
            mappedParams_[i]->OnValueChanged();
        return true;
    });
}

void CLoadAudioPluginAction::CopyPlugin() {
    const IAudioPluginPropertyValue* const value = GetPluginValue();
    if (!value) return;
    auto clipboard = GetClipboard();
    clipboard.Clear();
    clipboard.CopyTyped(*value, *value, IAudioPluginPropertyValue::InterfaceId, nullptr);
}

void CLoadAudioPluginAction::CenterEditor() {
    if (!HasEditorWindow()) {
        ShowEditor(true);
        SetShowEditorParam(HasEditor());
    }
    if (!HasEditorWindow()) return;
    GUI::CenterWindow(*editorWindow_);
    editorWindow_->BringToFront();
}

void CLoadAudioPluginAction::ChooseFile() {
    CVSTAudioPluginPropertyValue value; // only used to find the plug-ins folder
    PreparePluginValue(value);

    GUI::Dialogs::CFileOpenDialog dialog;
    dialog.SetTitle(("Open " + PluginKind).c_str());
    dialog.AddFilter(PluginKind.c_str(), (std::string("*") + VSTHost::LibraryExtension).c_str());
    if (!lastPluginFolder.empty())
        dialog.SetInitialFolder(lastPluginFolder.c_str());
    else
        dialog.SetInitialFolder(pluginsFolder_ ? pluginsFolder_->GetValue()
                                               : value.GetPluginsFolder().GetString());
    dialog.Show(&services_.skinWindow, [this, connection = GetConnection()](const auto& file) {
        if (file && connection.IsAlive()) ChoosePluginInFile(*file);
    });
}

// Asks the user which plug-in to load if the library is a shell that contains several.
void CLoadAudioPluginAction::ChoosePluginInFile(const std::string& file) {
    const Core::CLifeToken connection = GetConnection();
    const auto plugins = VSTHost::EnumerateShellPlugins(file.c_str());
    if (!connection.IsAlive()) return; // the library's code may have let the host close the skin
    constexpr int32_t onlyPlugin = 0;
    if (plugins.size() <= 1) return LoadPluginFile(file, onlyPlugin);
    const auto choice = std::make_shared<GUI::CDropDownDialog>();
    choice->SetTitle("VST Plug-In Shell - Select");
    choice->SetPrompt("Please select the plug-in to insert:");
    for (const VSTHost::CShellPlugin& plugin : plugins)
        choice->AddEntry(plugin.name.GetString());
    if (!choice->CreateNativeWindow(GetOwner())) return;
    choice->RunDialog([this, connection, choice, file, plugins](int selection) {
        const bool isCancelled = selection < 0;
        if (!isCancelled && connection.IsAlive())
            LoadPluginFile(file, plugins[static_cast<size_t>(selection)].id);
    });
}

void CLoadAudioPluginAction::LoadPluginFile(const std::string& file, int32_t pluginId) {
    const Core::CLifeToken connection = GetConnection();
    CVSTAudioPluginPropertyValue value;
    PreparePluginValue(value);
    if (!value.Load(file.c_str(), pluginId)) {
        const std::string text = std::string("Could not load \"") + value.GetName().GetString() +
                                 "\"\n\nPlease check that this is a compatible " + Architecture +
                                 " VST plug-in.";
        if (connection.IsAlive())
            GUI::ShowErrorMessage(GetOwner(), text.c_str(), "Error Loading the Plug-In");
        return;
    }
    lastPluginFolder = std::filesystem::path(file).parent_path();
    if (!connection.IsAlive() || value.IsEqual(property_->GetValue())) return;
    GetGesture().BeginCapture(); // combines the following changes in one undo step
    // If this plug-in was missing until now, it gets its stored state back and keeps its mapping.
    const auto* const former = Runtime::Query<CVSTAudioPluginPropertyValue>(property_->GetValue());
    const bool wasFoundAgain = former && value.ApplyStateOfMissing(*former);
    if (!wasFoundAgain) ResetMapping();
    // The host may close the skin during each of these steps, which ends the connection.
    if (connection.IsAlive()) SetPlugin(value);
    constexpr bool show = true;
    if (connection.IsAlive() && !HasEditorWindow()) ShowEditorOrError(show);
    if (connection.IsAlive()) GetGesture().EndCapture();
}

void CLoadAudioPluginAction::PastePlugin() {
    const Core::CLifeToken connection = GetConnection();
    auto clipboard = GetClipboard();
    constexpr const char* anyCategory = nullptr;
    const std::unique_ptr<IAudioPluginPropertyValue> value(static_cast<IAudioPluginPropertyValue*>(
        clipboard.CreateFromClipboard(IAudioPluginPropertyValue::InterfaceId, anyCategory)));
    if (!value) return;
    // The value is still empty. To load its plug-in, Paste needs the plug-ins folder and the audio setup.
    PreparePluginValue(*value);
    const bool isPasted = clipboard.Paste(*value, IAudioPluginPropertyValue::InterfaceId, anyCategory);
    if (!isPasted || !connection.IsAlive()) return;
    ResetMapping();
    SetPlugin(*value);
    constexpr bool show = true;
    if (connection.IsAlive() && !HasEditorWindow()) ShowEditorOrError(show);
}

void CLoadAudioPluginAction::RemovePlugin() {
    const Core::CLifeToken connection = GetConnection();
    const bool hadEditor = editorWindow_ != nullptr;
    ResetMapping();
    SetPlugin(DataModel::Objects::CEmptyDynamicPropertyValue());
    if (connection.IsAlive() && hadEditor) ForgetEditorPosition();
}

void CLoadAudioPluginAction::ToggleTrackUndo() {
    tracksUndo_ = !tracksUndo_;
    trackUndoParam_.Edit(tracksUndo_);
}

} // namespace Ardel::Audio::PluginHost
