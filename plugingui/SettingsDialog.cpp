#include "plugingui/SettingsDialog.h"

#include "gui/layout/WidgetLayoutCell.h"
#include "gui/window/WindowLayer.h"

namespace Ardel::Audio::Plugin {

CPluginSettingsDialog::CPluginSettingsDialog(CPluginSettings& settings, IConstMIDICCMessage* lastMessage,
                                             CParams inputs, CParams outputs)
    : CWidgetEventsTarget(CWindow::GetEventsTarget()), settings_(settings), source_(lastMessage),
      inputs_(std::move(inputs)), outputs_(std::move(outputs)) {
    ok_.SetText("Ok");
    ok_.GetClickEvent().AddListener(onOk_);
    cancel_.SetText("Cancel");
    cancel_.GetClickEvent().AddListener(onCancel_);
    GetDefaultButtonManager().Register(&ok_);
    GetDefaultButtonManager().Register(&cancel_);
    SetCloseOnEscape(true);
}

CPluginSettingsDialog::~CPluginSettingsDialog() {
    Destroy();
    GetDefaultButtonManager().SetDefault(nullptr);
    GetDefaultButtonManager().Clear();
}

bool CPluginSettingsDialog::RunDialog() {
    const Core::CLifeToken life = GetLifeToken();
    confirmed_ = false;
    RunModal(true);
    return life.IsAlive() && confirmed_;
}

void CPluginSettingsDialog::Leave(bool confirmed) {
    confirmed_ = confirmed;
    Destroy();
}

bool CPluginSettingsDialog::OnCreate(const GUI::IWindowCreateEvent& event) {
    GUI::IWidget* const content = GetContent();
    if (!CWidgetEventsTarget::OnCreate(event) || !content || !tabs_.Create(content) || !ok_.Create(content) ||
        !cancel_.Create(content))
        return false;

    const auto getOptional = [](auto& value) { return value ? &*value : nullptr; };
    const auto addPage = [this](GUI::ICreatableWidget& page, const char* caption) {
        page.SetSize({685, 510});
        page.SetPosition({5, 24});
        tabs_.AddTab(&page, caption, false);
    };
    generalPane_.emplace(settings_.skinFile, getOptional(settings_.useGlobalSkin),
                         getOptional(settings_.outputRefreshRateHz));
    addPage(*generalPane_, "General");
    if (source_) {
        lastMessage_.emplace(*source_, GetTimerProvider());
        const auto addSettings = [&](auto& pane, auto& settings, const CParams& params, auto& useGlobal,
                                     bool isOutput, const char* caption) {
            if (settings.GetCount() == 0) return;
            pane.emplace(*lastMessage_, CMIDICCSettingsPage{settings, params, getOptional(useGlobal), isOutput});
            addPage(*pane, caption);
        };
        addSettings(inputPane_, settings_.inputs, inputs_, settings_.useGlobalInputs, false, "Control Input");
        addSettings(outputPane_, settings_.outputs, outputs_, settings_.useGlobalOutputs, true,
                    "Control Output");
    }
    tabs_.SetSize({700, 540});
    LayOut();
    GetDefaultButtonManager().SetDefault(&ok_);
    return true;
}

void CPluginSettingsDialog::OnDestroy(const GUI::IEvent& event) {
    page_ = tabs_.GetCurrentTab();
    CWidgetEventsTarget::OnDestroy(event);
    tabs_.RemoveAllTabs();
    outputPane_.reset();
    inputPane_.reset();
    generalPane_.reset();
    lastMessage_.reset();
}

void CPluginSettingsDialog::LayOut() {
    using namespace Layout;
    GUI::CWidgetLayoutCell dialog(GetContent(), 4, 4, 4, LayoutVertical);
    GUI::CWidgetLayoutCell tabs(&tabs_, 0, 0, 0, LayoutVertical);
    CGroupLayoutCell buttons(0, 0, 2, 2, 5, LayoutHorizontal);
    GUI::CWidgetLayoutCell ok(&ok_, 0, 0, 0, LayoutVertical);
    GUI::CWidgetLayoutCell cancel(&cancel_, 0, 0, 0, LayoutVertical);
    CLayoutOptions right;
    right.SetHorizontalAlignment(Core::Align::HRight);
    dialog.AddChild(&tabs, {}, false);
    dialog.AddChild(&buttons, right, false);
    buttons.AddChild(&ok, {}, false);
    buttons.AddChild(&cancel, {}, false);
    dialog.SetAutoSize(true);
    dialog.LayoutAt({});
}

bool CPluginSettingsDialog::SerializeTo(Serialization::IWriteDataStream& writer) const {
    const bool versionWritten = writer.WriteInt("v", 0);
    return writer.WriteInt("tab", IsCreated() ? tabs_.GetCurrentTab() : page_) && versionWritten;
}

bool CPluginSettingsDialog::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    int32_t version = 0;
    int32_t page = 0;
    if (!reader.ReadInt("v", version) || !reader.ReadInt("tab", page)) return false;
    tabs_.SetCurrentTab(page);
    return true;
}

} // namespace Ardel::Audio::Plugin
