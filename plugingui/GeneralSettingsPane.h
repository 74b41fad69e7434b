// The page of the settings dialog with the skin file and the refresh rate of the plug-in's outputs.
#pragma once

#include "plugingui/SettingsPane.h"

namespace Ardel::Audio::Plugin {

class CGeneralSettingsPane : public CSettingsPane {
public:
    // The values are edited directly. The last two may be null: the page then has no control for them.
    CGeneralSettingsPane(DataModel::ICaptureString& skinFile, Core::TIValue<bool>* useGlobalSkin,
                         Core::TIValue<double>* outputRefreshRateHz);
    ~CGeneralSettingsPane() override { Destroy(); }

protected:
    void AddControls(CDialogContent& content) override;

private:
    void BrowseForSkin();

    DataModel::ICaptureString& skinFile_;
    Core::TIValue<bool>* const useGlobalSkin_;
    std::unique_ptr<DataModel::ICaptureParam> refreshRateParam_;
    Core::TCommand<CGeneralSettingsPane> onBrowse_{this, &CGeneralSettingsPane::BrowseForSkin};
};

} // namespace Ardel::Audio::Plugin
