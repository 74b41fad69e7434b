// The page with the skin and the rate at which the plug-in's outputs are refreshed.
#pragma once

#include "gui/widget/ScrollablePane.h"
#include "plugingui/DialogContent.h"

namespace Ardel::Audio::Plugin {

class CGeneralSettingsPane : public GUI::Widgets::CScrollablePane, public GUI::CWidgetEventsTarget {
public:
    // The last two are null where they can't be set. All is edited as it is.
    CGeneralSettingsPane(DataModel::ICaptureString& skinFile, Core::TIValue<bool>* useGlobalSkin,
                         Core::TIValue<double>* outputRefreshRateHz);
    ~CGeneralSettingsPane() override;

    GUI::IWidgetEventsTarget* GetEventsTarget() override { return this; }
    bool OnCreate(const GUI::IWindowCreateEvent& event) override;
    void OnDestroy(const GUI::IEvent& event) override;

private:
    void FollowUseGlobalSkin();
    void Browse();

    DataModel::ICaptureString& skinFile_;
    Core::TIValue<bool>* const useGlobalSkin_;
    std::unique_ptr<DataModel::ICaptureParam> useGlobalParam_;
    std::unique_ptr<DataModel::ICaptureParam> refreshRateParam_;
    std::unique_ptr<CDialogContent> content_; // while there is a window
    Core::IEnable* skinFileBox_ = nullptr;
    Core::IEnable* browseButton_ = nullptr;
    Core::TCommand<CGeneralSettingsPane> onUseGlobalSkin_{this, &CGeneralSettingsPane::FollowUseGlobalSkin};
    Core::TCommand<CGeneralSettingsPane> onBrowse_{this, &CGeneralSettingsPane::Browse};
};

} // namespace Ardel::Audio::Plugin
