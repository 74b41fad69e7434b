// The dialog for the settings of the current preset, and for the global settings, which all instances share.
#pragma once

#include "gui/controls/TabWidget.h"
#include "gui/dialogs/ConfirmDialog.h"
#include "plugingui/GeneralSettingsPane.h"
#include "plugingui/MIDICCSettingsPane.h"

#include <optional>

namespace Ardel::Audio::Plugin {

// The path of a file, which the user can type. As in the file dialogs, "~" refers to the home folder.
class CTypedPath final : public DataModel::Objects::CCaptureString {
public:
    void SetValue(const char* path) override;
};

// Copies of the settings that the dialog edits. It has no controls for optional settings that are missing.
struct CPluginSettings {
    using CFlag = Core::TValue<bool>;
    struct CControllers { // the MIDI settings of all inputs, or those of all outputs
        TMIDICCSettings<CMIDICCSetting> settings;
        std::optional<CFlag> useGlobal;
    };

    CControllers inputs;
    CControllers outputs;
    CTypedPath skinFile;
    std::optional<CFlag> useGlobalSkin;
    std::optional<Core::TValue<double>> outputRefreshRateHz;

    bool IsEqual(const CPluginSettings& other) const;
};

// Edits `settings` directly: the caller must apply them only if the user has confirmed the dialog.
// Serialization saves and restores which tab is open.
class CPluginSettingsDialog final : public GUI::CConfirmDialog, public virtual Serialization::ISerializable {
public:
    using CParams = std::vector<const DataModel::Objects::IConstParamInfo*>;

    // If `learnSource` is null, the dialog has only the "General" tab.
    CPluginSettingsDialog(CPluginSettings& settings, CMIDILearnSource* learnSource, CParams inputs,
                          CParams outputs);
    ~CPluginSettingsDialog() override { Destroy(); }

    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

    bool OnCreate(const GUI::IWindowCreateEvent& event) override;
    void OnDestroy(const GUI::IEvent& event) override;

private:
    CPluginSettings& settings_;
    CMIDILearnSource* const learnSource_;
    const CParams inputs_;
    const CParams outputs_;
    std::optional<CGeneralSettingsPane> generalPane_; // the panes exist only while the dialog is open
    std::optional<CMIDICCSettingsPane> inputPane_;
    std::optional<CMIDICCSettingsPane> outputPane_;
    mutable GUI::Widgets::CTabWidget tabs_;
    int lastTab_ = 0;
};

} // namespace Ardel::Audio::Plugin
