#include "plugingui/MIDICCSettingsPane.h"

namespace Ardel::Audio::Plugin {

namespace {

constexpr int MIDIRowSpacing = 15;

} // namespace

CMIDICCSettingsPane::CMIDICCSettingsPane(CMIDILearnSource& learnSource, CMIDICCSettingsPage page)
    : CSettingsPane(MIDIRowSpacing), learnSource_(learnSource), page_(std::move(page)),
      allParams_(CreateCommonSettingParams(rows_, page_.isOutput)) {
    SetLineStepX(5);
    SetLineStepY(20);
}

bool CMIDICCSettingsPane::OnCreate(const GUI::IWindowCreateEvent& event) {
    if (!CSettingsPane::OnCreate(event)) return false;
    SetVerticalScrollBar(true);
    SetHorizontalScrollBar(true);
    return true;
}

void CMIDICCSettingsPane::OnDestroy(const GUI::IEvent& event) {
    CSettingsPane::OnDestroy(event);
    rows_.clear(); // after the controls, which use them
}

void CMIDICCSettingsPane::AddControls(CDialogContent& content) {
    if (page_.useGlobal) content.AddUseGlobalSwitch(*page_.useGlobal, "Use global setting");

    constexpr int columnSpacing = 10, rowSpacing = 5;
    constexpr int automatic = 0, noMargin = 0;
    auto* const table =
        new Layout::CTableLayoutCell(automatic, automatic, noMargin, noMargin, columnSpacing, rowSpacing);
    table->SetAutoSize(true);
    constexpr bool ownedByParent = true;
    content.GetRoot().AddChild(table, {}, ownedByParent);

    table->AddRow({});
    content.AddLabel(*table, "Parameter Name", LabelBold, Core::Align::HLeft);
    AddSettingHeaders(content, *table, page_.isOutput);

    table->AddRow({});
    content.AddLabel(*table, "All Parameters ", LabelBoldItalic, Core::Align::HLeft);
    constexpr auto noLearnButton = nullptr;
    AddSettingControls(content, *table, allParams_, noLearnButton, page_.isOutput);
    table->AddRow({.fixedHeight = rowSpacing}); // stays empty, as a gap

    const int count = std::min(page_.settings.GetCount(), static_cast<int>(page_.params.size()));
    for (int i = 0; i < count; ++i) {
        const auto& info = *page_.params[static_cast<size_t>(i)];
        CMIDICCSettingRow& row =
            rows_.emplace_back(page_.settings.Get(i), learnSource_, info, page_.isOutput);
        table->AddRow({});
        content.AddLabel(*table, info.GetName(), LabelNormal, Core::Align::HLeft);
        row.AddControls(content, *table);
    }
}

} // namespace Ardel::Audio::Plugin
