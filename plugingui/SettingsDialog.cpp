#include "plugingui/SettingsDialog.h"

#include "gui/Cursor.h"
#include "gui/layout/WidgetLayoutCell.h"
#include "gui/window/WindowLayer.h"
#include "platform/dialogs/FolderListing.h"
#include "platform/window/SystemClass.h"

#include <algorithm>

namespace Ardel::Audio::Plugin {

void CTypedPath::SetValue(const char* path) {
    // Other paths remain as they are. Even if they lead to the same file, a changed path would count as a
    // newly chosen skin.
    const bool isInHome = *path == '~';
    CCaptureString::SetValue(isInHome ? platform::ResolvePath("", path).c_str() : path);
}

bool CPluginSettings::IsEqual(const CPluginSettings& other) const {
    const auto areEqual = [](const auto& ours, const auto& theirs) {
        return ours.has_value() == theirs.has_value() && (!ours || ours->GetValue() == theirs->GetValue());
    };
    const auto haveSameItems = [](const auto& ours, const auto& theirs) {
        bool equal = ours.GetCount() == theirs.GetCount();
        for (int i = 0; equal && i < ours.GetCount(); ++i)
            equal = ours.At(i).IsEqual(theirs.At(i));
        return equal;
    };
    return haveSameItems(inputs, other.inputs) && haveSameItems(outputs, other.outputs) &&
           std::string_view(skinFile.GetValue()) == other.skinFile.GetValue() &&
           areEqual(useGlobalSkin, other.useGlobalSkin) && areEqual(useGlobalInputs, other.useGlobalInputs) &&
           areEqual(useGlobalOutputs, other.useGlobalOutputs) &&
           areEqual(outputRefreshRateHz, other.outputRefreshRateHz);
}

CPluginSettingsDialog::CPluginSettingsDialog(CPluginSettings& settings, CMIDILearnSource* learnSource,
                                             CParams inputs, CParams outputs)
    : settings_(settings), learnSource_(learnSource), inputs_(std::move(inputs)),
      outputs_(std::move(outputs)) {}

bool CPluginSettingsDialog::OnCreate(const GUI::IWindowCreateEvent& event) {
    const GUI::CTemporaryCursor working(GUI::WorkingCursor); // creating hundreds of controls takes a while
    GUI::IWidget* const content = GetContent();
    if (!CWidgetEventsTarget::OnCreate(event) || !content || !tabs_.Create(content) || !CreateButtons())
        return false;

    constexpr int otherHeight = 110; // of the title bar, the tabs and the buttons
    constexpr int minPageHeight = 200, maxPageHeight = 510;
    GUI::CenterWindow(*this); // moves the dialog to the owner's monitor, whose height limits the pages
    const Core::C2DPoint place = GUI::Win32Window::GetScreenPosition(GetHandle());
    const RECT work = platform::GetWorkArea({place.x, place.y});
    const int availableHeight = static_cast<int>(work.bottom - work.top) - otherHeight;
    const int pageHeight = std::clamp(availableHeight, minPageHeight, maxPageHeight);

    const auto getOptional = [](auto& value) { return value ? &*value : nullptr; };
    const auto addPage = [&](GUI::ICreatableWidget& page, const char* caption) {
        page.SetSize({685, pageHeight});
        page.SetPosition({5, 24}); // below the captions of the tabs
        constexpr bool ownedByTabs = false;
        tabs_.AddTab(&page, caption, ownedByTabs);
    };
    generalPane_.emplace(settings_.skinFile, getOptional(settings_.useGlobalSkin),
                         getOptional(settings_.outputRefreshRateHz));
    addPage(*generalPane_, "General");
    if (learnSource_) {
        const auto addSettings = [&](auto& pane, auto& settings, const CParams& params, auto& useGlobal,
                                     bool isOutput, const char* caption) {
            if (settings.GetCount() == 0) return;
            pane.emplace(*learnSource_,
                         CMIDICCSettingsPage{settings, params, getOptional(useGlobal), isOutput});
            addPage(*pane, caption);
        };
        constexpr bool isOutput = true;
        addSettings(inputPane_, settings_.inputs, inputs_, settings_.useGlobalInputs, !isOutput,
                    "Control Input");
        addSettings(outputPane_, settings_.outputs, outputs_, settings_.useGlobalOutputs, isOutput,
                    "Control Output");
    }
    tabs_.SetSize({700, pageHeight + 30}); // larger than the pages, for the captions and borders
    constexpr int noMargin = 0, noSpacing = 0;
    GUI::CWidgetLayoutCell tabs(&tabs_, noMargin, noMargin, noSpacing, Layout::LayoutVertical);
    constexpr int margin = 4, spacing = 4;
    LayOutWithButtons(tabs, margin, margin, spacing);
    return true;
}

void CPluginSettingsDialog::OnDestroy(const GUI::IEvent& event) {
    lastTab_ = tabs_.GetCurrentTab();
    CWidgetEventsTarget::OnDestroy(event);
    tabs_.RemoveAllTabs();
    outputPane_.reset();
    inputPane_.reset();
    generalPane_.reset();
}

bool CPluginSettingsDialog::SerializeTo(Serialization::IWriteDataStream& writer) const {
    const bool versionWritten = writer.WriteInt("v", 0);
    return writer.WriteInt("tab", IsCreated() ? tabs_.GetCurrentTab() : lastTab_) && versionWritten;
}

bool CPluginSettingsDialog::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    int32_t version = 0;
    int32_t page = 0;
    if (!reader.ReadInt("v", version) || !reader.ReadInt("tab", page)) return false;
    tabs_.SetCurrentTab(page);
    return true;
}

} // namespace Ardel::Audio::Plugin
