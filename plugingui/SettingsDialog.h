// Asks for the settings of the current preset, or for those that all instances share.
#pragma once

#include "gui/controls/TabWidget.h"
#include "gui/dialogs/ConfirmDialog.h"
#include "plugingui/GeneralSettingsPane.h"
#include "plugingui/MIDICCSettingsPane.h"

#include <optional>

namespace Ardel::Audio::Plugin {

// What is edited, all copies. A part that is absent isn't offered.
struct CPluginSettings {
    using CFlag = Core::TValue<bool>;

    TMIDICCSettings<CMIDICCSetting> inputs;
    TMIDICCSettings<CMIDICCSetting> outputs;
    DataModel::Objects::CCaptureString skinFile;
    std::optional<CFlag> useGlobalSkin;
    std::optional<CFlag> useGlobalInputs;
    std::optional<CFlag> useGlobalOutputs;
    std::optional<Core::TValue<double>> outputRefreshRateHz;

    bool IsEqual(const CPluginSettings& other) const;
};

// The settings count when the person has said "Ok". What the dialog serializes is the page that is open.
class CPluginSettingsDialog final : public GUI::CConfirmDialog, public virtual Serialization::ISerializable {
public:
    using CParams = std::vector<const DataModel::Objects::IConstParamInfo*>;

    // Without controllers to learn, only the general page is offered.
    CPluginSettingsDialog(CPluginSettings& settings, CMIDILearnSource* controllers, CParams inputs,
                          CParams outputs);
    ~CPluginSettingsDialog() override { Destroy(); }

    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

    bool OnCreate(const GUI::IWindowCreateEvent& event) override;
    void OnDestroy(const GUI::IEvent& event) override;

private:
    CPluginSettings& settings_;
    CMIDILearnSource* const controllers_;
    const CParams inputs_;
    const CParams outputs_;
    std::optional<CGeneralSettingsPane> generalPane_; // these three while there is a window
    std::optional<CMIDICCSettingsPane> inputPane_;
    std::optional<CMIDICCSettingsPane> outputPane_;
    mutable GUI::Widgets::CTabWidget tabs_;
    int page_ = 0;
};

} // namespace Ardel::Audio::Plugin
