// The page of the settings dialog with the MIDI settings of all inputs, or of all outputs.
#pragma once

#include "foundation/core/Value.h"
#include "gui/widget/ScrollablePane.h"
#include "plugingui/MIDICCSettingRow.h"

namespace Ardel::Audio::Plugin {

struct CMIDICCSettingsPage {
    IMIDICCSettings& settings; // edited directly
    std::vector<const DataModel::Objects::IConstParamInfo*> params;
    Core::TIValue<bool>* useGlobal; // null if the page has no "Use global setting" check box
    bool isOutput;
};

class CMIDICCSettingsPane : public GUI::Widgets::CScrollablePane, public GUI::CWidgetEventsTarget {
public:
    CMIDICCSettingsPane(CMIDILearnSource& learnSource, CMIDICCSettingsPage page);
    ~CMIDICCSettingsPane() override;

    GUI::IWidgetEventsTarget* GetEventsTarget() override { return this; }
    bool OnCreate(const GUI::IWindowCreateEvent& event) override;
    void OnDestroy(const GUI::IEvent& event) override;

private:
    struct CContent;
    CMIDILearnSource& learnSource_;
    const CMIDICCSettingsPage page_;
    std::unique_ptr<CContent> content_; // null without a window
};

} // namespace Ardel::Audio::Plugin
