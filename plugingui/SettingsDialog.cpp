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
    const auto areControllersEqual = [&](const CControllers& ours, const CControllers& theirs) {
        const int count = ours.settings.GetCount();
        bool equal = count == theirs.settings.GetCount() && areEqual(ours.useGlobal, theirs.useGlobal);
        for (int i = 0; equal && i < count; ++i)
            equal = ours.settings.At(i).IsEqual(theirs.settings.At(i));
        return equal;
    };
    return areControllersEqual(inputs, other.inputs) && areControllersEqual(outputs, other.outputs) &&
           std::string_view(skinFile.GetValue()) == other.skinFile.GetValue() &&
           areEqual(useGlobalSkin, other.useGlobalSkin) &&
           areEqual(outputRefreshRateHz, other.outputRefreshRateHz);
}

namespace {

template <class T>
T* GetPointer(std::optional<T>& value) { // null if there is no value
    return value ? &*value : nullptr;
}

// Returns the largest height that fits the dialog's monitor, within limits.
int ChoosePageHeight(HWND dialog) {
    constexpr int otherHeight = 110; // the title bar, the tabs and the buttons together
    constexpr int minPageHeight = 200, maxPageHeight = 510;
    const Core::C2DPoint place = GUI::Win32Window::GetScreenPosition(dialog);
    const RECT work = platform::GetWorkArea({place.x, place.y});
    const int availableHeight = static_cast<int>(work.bottom - work.top) - otherHeight;
    return std::clamp(availableHeight, minPageHeight, maxPageHeight);
}

} // namespace

CPluginSettingsDialog::CPluginSettingsDialog(CPluginSettings& settings, CMIDILearnSource* learnSource,
                                             CParams inputs, CParams outputs)
    : settings_(settings), learnSource_(learnSource), inputs_(std::move(inputs)),
      outputs_(std::move(outputs)) {}

bool CPluginSettingsDialog::OnCreate(const GUI::IWindowCreateEvent& event) {
    const GUI::CTemporaryCursor working(GUI::WorkingCursor); // creating hundreds of controls takes a while
    GUI::IWidget* const content = GetContent();
    if (!CWidgetEventsTarget::OnCreate(event) || !content || !tabs_.Create(content) || !CreateButtons())
        return false;

    GUI::CenterWindow(*this); // moves the dialog to the owner's monitor
    constexpr int pageWidth = 685;
    const int pageHeight = ChoosePageHeight(GetHandle());
    // The tab control shows the captions above the page, and has borders on the other sides.
    constexpr int captionsHeight = 24, leftBorder = 5, rightBorder = 10, bottomBorder = 6;
    const auto addPage = [&](GUI::ICreatableWidget& page, const char* caption) {
        page.SetSize({pageWidth, pageHeight});
        page.SetPosition({leftBorder, captionsHeight});
        constexpr bool ownedByTabs = false;
        tabs_.AddTab(&page, caption, ownedByTabs);
    };
    generalPane_.emplace(settings_.skinFile, GetPointer(settings_.useGlobalSkin),
                         GetPointer(settings_.outputRefreshRateHz));
    addPage(*generalPane_, "General");
    if (learnSource_ && settings_.inputs.settings.GetCount() > 0) {
        inputPane_.emplace(*learnSource_,
                           CMIDICCSettingsPage{.settings = settings_.inputs.settings,
                                               .params = inputs_,
                                               .useGlobal = GetPointer(settings_.inputs.useGlobal),
                                               .isOutput = false});
        addPage(*inputPane_, "Control Input");
    }
    if (learnSource_ && settings_.outputs.settings.GetCount() > 0) {
        outputPane_.emplace(*learnSource_,
                            CMIDICCSettingsPage{.settings = settings_.outputs.settings,
                                                .params = outputs_,
                                                .useGlobal = GetPointer(settings_.outputs.useGlobal),
                                                .isOutput = true});
        addPage(*outputPane_, "Control Output");
    }
    tabs_.SetSize({leftBorder + pageWidth + rightBorder, captionsHeight + pageHeight + bottomBorder});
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
