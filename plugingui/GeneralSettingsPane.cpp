#include "plugingui/GeneralSettingsPane.h"

#include "datamodel/CaptureValueWrapper.h"
#include "foundation/system/Folders.h"
#include "gui/dialogs/FileDialog.h"

namespace Ardel::Audio::Plugin {

namespace {

constexpr int GeneralRowSpacing = 5;

std::unique_ptr<DataModel::ICaptureParam> CreateRefreshRateParam(Core::TIValue<double>& rateHz) {
    constexpr double minRateHz = 1, maxRateHz = 500, defaultRateHz = 20;
    constexpr auto noGestures = nullptr;
    const DataModel::Objects::CParamInfo info(DataModel::Objects::ParamContinuous, minRateHz, maxRateHz,
                                              defaultRateHz, "", "Hz", "");
    return DataModel::CreateCaptureValueWrapper(&rateHz, info, &Core::TIValue<double>::GetValue,
                                                &Core::TIValue<double>::SetValue, noGestures, noGestures,
                                                {.valueChanged = &rateHz.GetValueChangedEvent()});
}

} // namespace

CGeneralSettingsPane::CGeneralSettingsPane(DataModel::ICaptureString& skinFile,
                                           Core::TIValue<bool>* useGlobalSkin,
                                           Core::TIValue<double>* outputRefreshRateHz)
    : CSettingsPane(GeneralRowSpacing), skinFile_(skinFile), useGlobalSkin_(useGlobalSkin),
      refreshRateParam_(outputRefreshRateHz ? CreateRefreshRateParam(*outputRefreshRateHz) : nullptr) {}

void CGeneralSettingsPane::AddControls(CDialogContent& content) {
    if (useGlobalSkin_) content.AddUseGlobalSwitch(*useGlobalSkin_, "Use global skin");
    content.AddLabel(content.GetRoot(), "Skin file path:", LabelNormal, Core::Align::HLeft);
    constexpr int buttonSpacing = 10, fileBoxWidth = 450;
    auto& fileRow = content.AddGroup(content.GetRoot(), buttonSpacing, Layout::LayoutHorizontal);
    content.AddTextBox(fileRow, skinFile_, fileBoxWidth);
    content.AddButton(fileRow, "Browse...").GetClickEvent().AddListener(onBrowse_);
    if (!refreshRateParam_) return;
    constexpr int labelSpacing = 5, rateBoxWidth = 35;
    auto& rateRow = content.AddGroup(content.GetRoot(), labelSpacing, Layout::LayoutHorizontal);
    content.AddLabel(rateRow, "Output data refresh rate:");
    content.AddEditBox(rateRow, *refreshRateParam_, rateBoxWidth);
    content.AddLabel(rateRow, "Hz");
}

void CGeneralSettingsPane::BrowseForSkin() {
    GUI::Dialogs::CFileOpenDialog dialog;
    dialog.AddFilter("Skin Files (*.xml)", "*.xml");
    dialog.SetDefaultExtension("xml");
    if (System::FileExists(skinFile_.GetValue())) dialog.SetInitialFile(skinFile_.GetValue());
    dialog.Show(this, [this, life = GetLifeToken()](const auto& file) {
        if (file && life.IsAlive()) skinFile_.SetValue(file->c_str());
    });
}

} // namespace Ardel::Audio::Plugin
