// The controls for the MIDI and automation settings of one parameter, as a row of a table.
#pragma once

#include "plugin/MIDILearner.h"
#include "plugingui/DialogContent.h"

#include <list>

namespace Ardel::Audio::Plugin {

// One parameter for each setting. `response` is an index into a list of responses, which is sorted from fast
// to slow for inputs, and from slow to fast for outputs.
struct CMIDICCSettingParams {
    using CParam = std::unique_ptr<DataModel::ICaptureParam>;

    CParam automation, midi, channel, number, response;
    CParam min, max; // null in the row "All Parameters", because the parameters' ranges differ
};

class CMIDICCSettingRow {
public:
    CMIDICCSettingRow(IMIDICCSetting& setting, CMIDILearnSource& learnSource,
                      const DataModel::Objects::IConstParamInfo& info, bool isOutput);

    void AddControls(CDialogContent& content, CDialogContent::CCell& table);
    CMIDICCSettingParams& GetParams() { return params_; }
    Core::IConstCapture& GetLearnGesture() { return learner_.GetGesture(); }

private:
    const bool isOutput_;
    CMIDICCSettingParams params_;
    CMIDILearner learner_;
    CMIDICCSettingParams::CParam learn_;
};

void AddSettingHeaders(CDialogContent& content, CDialogContent::CCell& table, bool isOutput);
// Setting a returned parameter sets its value in all rows, even if the parameter already had this value.
CMIDICCSettingParams CreateCommonSettingParams(std::list<CMIDICCSettingRow>& rows, bool isOutput);
void AddSettingControls(CDialogContent& content, CDialogContent::CCell& table, CMIDICCSettingParams& params,
                        DataModel::ICaptureParam* learn, bool isOutput);

} // namespace Ardel::Audio::Plugin
