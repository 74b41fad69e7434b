// The base class of the pages in the settings dialog.
#pragma once

#include "gui/widget/ScrollablePane.h"
#include "plugingui/DialogContent.h"

namespace Ardel::Audio::Plugin {

// The controls may use members of the derived class, so the destructor of that class must call Destroy.
class CSettingsPane : public GUI::Widgets::CScrollablePane, public GUI::CWidgetEventsTarget {
public:
    GUI::IWidgetEventsTarget* GetEventsTarget() override { return this; }
    bool OnCreate(const GUI::IWindowCreateEvent& event) override;
    void OnDestroy(const GUI::IEvent& event) override;

protected:
    explicit CSettingsPane(int rowSpacing)
        : CWidgetEventsTarget(CScrollablePane::GetEventsTarget()), rowSpacing_(rowSpacing) {}
    virtual void AddControls(CDialogContent& content) = 0; // called when the page is first shown

private:
    const int rowSpacing_;
    std::unique_ptr<CDialogContent> content_; // null without a window
};

} // namespace Ardel::Audio::Plugin
