// The page of the settings dialog with the skin file and the refresh rate of the plug-in's outputs.
#pragma once

#include "gui/widget/ScrollablePane.h"
#include "plugingui/DialogContent.h"

namespace Ardel::Audio::Plugin {

class CGeneralSettingsPane : public GUI::Widgets::CScrollablePane, public GUI::CWidgetEventsTarget {
public:
    // The values are edited directly. The last two may be null: the page then has no control for them.
    CGeneralSettingsPane(DataModel::ICaptureString& skinFile, Core::TIValue<bool>* useGlobalSkin,
                         Core::TIValue<double>* outputRefreshRateHz);
    ~CGeneralSettingsPane() override;

    GUI::IWidgetEventsTarget* GetEventsTarget() override { return this; }
    bool OnCreate(const GUI::IWindowCreateEvent& event) override;
    void OnDestroy(const GUI::IEvent& event) override;

private:
    void UpdateEnabledControls();
    void BrowseForSkin();

    DataModel::ICaptureString& skinFile_;
    Core::TIValue<bool>* const useGlobalSkin_;
    std::unique_ptr<DataModel::ICaptureParam> useGlobalParam_;
    std::unique_ptr<DataModel::ICaptureParam> refreshRateParam_;
    std::unique_ptr<CDialogContent> content_; // null without a window
    Core::IEnable* skinFileBox_ = nullptr;
    Core::IEnable* browseButton_ = nullptr;
    Core::TCommand<CGeneralSettingsPane> onUseGlobalSkin_{this, &CGeneralSettingsPane::UpdateEnabledControls};
    Core::TCommand<CGeneralSettingsPane> onBrowse_{this, &CGeneralSettingsPane::BrowseForSkin};
};

} // namespace Ardel::Audio::Plugin
