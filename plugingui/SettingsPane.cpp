#include "plugingui/SettingsPane.h"

namespace Ardel::Audio::Plugin {

bool CSettingsPane::OnCreate(const GUI::IWindowCreateEvent& event) {
    if (!CWidgetEventsTarget::OnCreate(event)) return false;
    constexpr int horizontalMargin = 15, verticalMargin = 5;
    content_ = std::make_unique<CDialogContent>(horizontalMargin, verticalMargin, rowSpacing_);
    content_->Create(this);
    AddControls(*content_);
    content_->UpdateLayout();
    constexpr bool isOwned = false; // content_ owns the widget
    SetContent(&content_->GetWidget(), isOwned);
    return true;
}

void CSettingsPane::OnDestroy(const GUI::IEvent& event) {
    CWidgetEventsTarget::OnDestroy(event);
    SetContent(nullptr, false);
    content_.reset();
}

} // namespace Ardel::Audio::Plugin
