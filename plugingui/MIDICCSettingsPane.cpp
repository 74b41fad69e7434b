#include "plugingui/MIDICCSettingsPane.h"

#include "datamodel/CaptureValueWrapper.h"

namespace Ardel::Audio::Plugin {

using DataModel::ICaptureParam;
using namespace DataModel::Objects;

struct CMIDICCSettingsPane::CContent {
    CContent(CMIDICCSettingsPane& pane, CMIDILearnSource& learnSource, const CMIDICCSettingsPage& page);
    ~CContent() {
        if (page.useGlobal) page.useGlobal->GetValueChangedEvent().RemoveListener(&onUseGlobal);
    }

    void AddUseGlobalSwitch();
    void AddAllParametersRow(Layout::CTableLayoutCell& table);
    void AddRow(Layout::CTableLayoutCell& table, CMIDILearnSource& learnSource, int index);
    void UpdateEnabledControls();

    const CMIDICCSettingsPage& page;
    std::list<CMIDICCSettingRow> rows;
    CMIDICCSettingParams allParams;                // for the row "All Parameters"
    std::unique_ptr<ICaptureParam> useGlobalParam; // for the check box
    Core::TCommand<CContent> onUseGlobal{this, &CContent::UpdateEnabledControls};
    CDialogContent dialog{15, 5, 15};
    size_t firstTableControl = 0; // the earlier controls stay enabled while the global settings are used
};

CMIDICCSettingsPane::CContent::CContent(CMIDICCSettingsPane& pane, CMIDILearnSource& learnSource,
                                        const CMIDICCSettingsPage& page)
    : page(page), allParams(CreateCommonSettingParams(rows, page.isOutput)) {
    dialog.Create(&pane);
    if (page.useGlobal) AddUseGlobalSwitch();
    firstTableControl = dialog.GetControls().size(); // the index of the next control

    constexpr int columnSpacing = 10;
    constexpr int rowSpacing = 5;
    constexpr int automatic = 0, noMargin = 0;
    auto* const table =
        new Layout::CTableLayoutCell(automatic, automatic, noMargin, noMargin, columnSpacing, rowSpacing);
    table->SetAutoSize(true);
    constexpr bool ownedByParent = true;
    dialog.GetRoot().AddChild(table, {}, ownedByParent);
    table->AddRow({});
    dialog.AddLabel(*table, "Parameter Name", LabelBold, Core::Align::HLeft);
    AddSettingHeaders(dialog, *table, page.isOutput);
    AddAllParametersRow(*table);
    table->AddRow({.fixedHeight = rowSpacing}); // stays empty, as a gap
    const int count = std::min(page.settings.GetCount(), static_cast<int>(page.params.size()));
    for (int i = 0; i < count; ++i)
        AddRow(*table, learnSource, i);
    UpdateEnabledControls();
    dialog.UpdateLayout();
}

void CMIDICCSettingsPane::CContent::AddUseGlobalSwitch() {
    const CParamInfo info(ParamBoolean, 0, 1, 0, "", "", ""); // from 0 to 1, and 0 by default
    constexpr auto noGestures = nullptr;
    useGlobalParam = DataModel::CreateCaptureValueWrapper(
        page.useGlobal, info, &Core::TIValue<bool>::GetValue, &Core::TIValue<bool>::SetValue, noGestures,
        noGestures, {.valueChanged = &page.useGlobal->GetValueChangedEvent()});
    page.useGlobal->GetValueChangedEvent().AddListener(onUseGlobal);
    constexpr int spacing = 5;
    auto& row = dialog.AddGroup(dialog.GetRoot(), spacing, Layout::LayoutHorizontal);
    dialog.AddCheckBox(row, *useGlobalParam);
    dialog.AddLabel(row, "Use global setting");
}

void CMIDICCSettingsPane::CContent::AddAllParametersRow(Layout::CTableLayoutCell& table) {
    table.AddRow({});
    dialog.AddLabel(table, "All Parameters ", LabelBoldItalic, Core::Align::HLeft);
    AddSettingControls(dialog, table, allParams, nullptr, page.isOutput);
}

void CMIDICCSettingsPane::CContent::AddRow(Layout::CTableLayoutCell& table, CMIDILearnSource& learnSource,
                                           int index) {
    const IConstParamInfo& info = *page.params[static_cast<size_t>(index)];
    rows.emplace_back(page.settings.Get(index), learnSource, info, page.isOutput);
    table.AddRow({});
    dialog.AddLabel(table, info.GetName(), LabelNormal, Core::Align::HLeft);
    rows.back().AddControls(dialog, table);
}

void CMIDICCSettingsPane::CContent::UpdateEnabledControls() {
    const bool isOwn = !page.useGlobal || !page.useGlobal->GetValue();
    const auto& controls = dialog.GetControls();
    for (size_t i = firstTableControl; i < controls.size(); ++i)
        controls[i]->SetEnabled(isOwn);
}

CMIDICCSettingsPane::CMIDICCSettingsPane(CMIDILearnSource& learnSource, CMIDICCSettingsPage page)
    : CWidgetEventsTarget(CScrollablePane::GetEventsTarget()), learnSource_(learnSource),
      page_(std::move(page)) {
    SetLineStepX(5);
    SetLineStepY(20);
}

CMIDICCSettingsPane::~CMIDICCSettingsPane() { Destroy(); }

bool CMIDICCSettingsPane::OnCreate(const GUI::IWindowCreateEvent& event) {
    if (!CWidgetEventsTarget::OnCreate(event)) return false;
    content_ = std::make_unique<CContent>(*this, learnSource_, page_);
    SetContent(&content_->dialog.GetWidget(), false);
    SetVerticalScrollBar(true);
    SetHorizontalScrollBar(true);
    return true;
}

void CMIDICCSettingsPane::OnDestroy(const GUI::IEvent& event) {
    CWidgetEventsTarget::OnDestroy(event);
    SetContent(nullptr, false);
    content_.reset();
}

} // namespace Ardel::Audio::Plugin
