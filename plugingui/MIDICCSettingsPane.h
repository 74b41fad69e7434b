// The page with the controllers of all inputs, or of all outputs.
#pragma once

#include "foundation/core/Value.h"
#include "gui/widget/ScrollablePane.h"
#include "plugingui/MIDICCSettingRow.h"

namespace Ardel::Audio::Plugin {

struct CMIDICCSettingsPage {
    IMIDICCSettings& settings; // edited as they are
    std::vector<const DataModel::Objects::IConstParamInfo*> params;
    Core::TIValue<bool>* useGlobal; // null: there is no such choice
    bool isOutput;
};

class CMIDICCSettingsPane : public GUI::Widgets::CScrollablePane, public GUI::CWidgetEventsTarget {
public:
    CMIDICCSettingsPane(CMIDILearnSource& controllers, CMIDICCSettingsPage page);
    ~CMIDICCSettingsPane() override;

    GUI::IWidgetEventsTarget* GetEventsTarget() override { return this; }
    bool OnCreate(const GUI::IWindowCreateEvent& event) override;
    void OnDestroy(const GUI::IEvent& event) override;

private:
    struct CContent;
    CMIDILearnSource& controllers_;
    const CMIDICCSettingsPage page_;
    std::unique_ptr<CContent> content_; // while there is a window
};

} // namespace Ardel::Audio::Plugin
