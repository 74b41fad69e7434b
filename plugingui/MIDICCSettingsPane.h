// The page of the settings dialog with the MIDI settings of all inputs, or of all outputs.
#pragma once

#include "plugingui/MIDICCSettingRow.h"
#include "plugingui/SettingsPane.h"

namespace Ardel::Audio::Plugin {

struct CMIDICCSettingsPage {
    IMIDICCSettings& settings; // edited directly
    std::vector<const DataModel::Objects::IConstParamInfo*> params;
    Core::TIValue<bool>* useGlobal; // null if the page has no "Use global setting" check box
    bool isOutput;
};

class CMIDICCSettingsPane : public CSettingsPane {
public:
    CMIDICCSettingsPane(CMIDILearnSource& learnSource, CMIDICCSettingsPage page);
    ~CMIDICCSettingsPane() override { Destroy(); }

    bool OnCreate(const GUI::IWindowCreateEvent& event) override;
    void OnDestroy(const GUI::IEvent& event) override;

protected:
    void AddControls(CDialogContent& content) override;

private:
    CMIDILearnSource& learnSource_;
    const CMIDICCSettingsPage page_;
    std::list<CMIDICCSettingRow> rows_; // empty without a window
    CMIDICCSettingParams allParams_;    // for the row "All Parameters"
};

} // namespace Ardel::Audio::Plugin
