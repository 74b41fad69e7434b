#include "plugingui/GeneralSettingsPane.h"

#include "datamodel/CaptureValueWrapper.h"
#include "foundation/system/Folders.h"
#include "gui/dialogs/FileDialog.h"

namespace Ardel::Audio::Plugin {

using DataModel::Objects::CParamInfo;

namespace {

constexpr double minRateHz = 1, maxRateHz = 500, defaultRateHz = 20;

template <class T>
std::unique_ptr<DataModel::ICaptureParam> CreateParam(Core::TIValue<T>* value, const CParamInfo& info) {
    if (!value) return nullptr;
    return DataModel::CreateCaptureValueWrapper(value, info, &Core::TIValue<T>::GetValue,
                                                &Core::TIValue<T>::SetValue, nullptr, nullptr,
                                                {.valueChanged = &value->GetValueChangedEvent()});
}

} // namespace

CGeneralSettingsPane::CGeneralSettingsPane(DataModel::ICaptureString& skinFile,
                                           Core::TIValue<bool>* useGlobalSkin,
                                           Core::TIValue<double>* outputRefreshRateHz)
    : CWidgetEventsTarget(CScrollablePane::GetEventsTarget()), skinFile_(skinFile),
      useGlobalSkin_(useGlobalSkin),
      useGlobalParam_(CreateParam(useGlobalSkin, {DataModel::Objects::ParamBoolean, 0, 1, 0, "", "", ""})),
      refreshRateParam_(CreateParam(outputRefreshRateHz, {DataModel::Objects::ParamContinuous, minRateHz,
                                                          maxRateHz, defaultRateHz, "", "Hz", ""})) {
    if (useGlobalSkin_) useGlobalSkin_->GetValueChangedEvent().AddListener(onUseGlobalSkin_);
}

CGeneralSettingsPane::~CGeneralSettingsPane() {
    Destroy();
    if (useGlobalSkin_) useGlobalSkin_->GetValueChangedEvent().RemoveListener(&onUseGlobalSkin_);
}

bool CGeneralSettingsPane::OnCreate(const GUI::IWindowCreateEvent& event) {
    if (!CWidgetEventsTarget::OnCreate(event)) return false;
    constexpr int horizontalMargin = 15, verticalMargin = 5, rowSpacing = 5;
    content_ = std::make_unique<CDialogContent>(horizontalMargin, verticalMargin, rowSpacing);
    CDialogContent& content = *content_;
    content.Create(this);
    const auto addRow = [&](int spacing) -> CDialogContent::CCell& {
        return content.AddGroup(content.GetRoot(), spacing, Layout::LayoutHorizontal);
    };
    constexpr int labelSpacing = 5, buttonSpacing = 10;
    if (useGlobalParam_) {
        auto& row = addRow(labelSpacing);
        content.AddCheckBox(row, *useGlobalParam_);
        content.AddLabel(row, "Use global skin");
    }
    content.AddLabel(content.GetRoot(), "Skin file path:", LabelNormal, Core::Align::HLeft);
    auto& fileRow = addRow(buttonSpacing);
    constexpr int fileBoxWidth = 450, rateBoxWidth = 35;
    skinFileBox_ = &content.AddTextBox(fileRow, skinFile_, fileBoxWidth);
    auto& browse = content.AddButton(fileRow, "Browse...");
    browse.GetClickEvent().AddListener(onBrowse_);
    browseButton_ = &browse;
    if (refreshRateParam_) {
        auto& row = addRow(labelSpacing);
        content.AddLabel(row, "Output data refresh rate:");
        content.AddEditBox(row, *refreshRateParam_, rateBoxWidth);
        content.AddLabel(row, "Hz");
    }
    UpdateEnabledControls();
    content.UpdateLayout();
    constexpr bool isOwned = false; // content_ owns the widget
    SetContent(&content.GetWidget(), isOwned);
    return true;
}

void CGeneralSettingsPane::OnDestroy(const GUI::IEvent& event) {
    CWidgetEventsTarget::OnDestroy(event);
    SetContent(nullptr, false);
    content_.reset();
}

void CGeneralSettingsPane::UpdateEnabledControls() {
    if (!content_) return;
    const bool isOwn = !useGlobalSkin_ || !useGlobalSkin_->GetValue();
    skinFileBox_->SetEnabled(isOwn);
    browseButton_->SetEnabled(isOwn);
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
