// The controls for the MIDI and automation settings of one parameter, as a row of a table.
#pragma once

#include "plugin/MIDILearner.h"
#include "plugingui/DialogContent.h"

#include <list>

namespace Ardel::Audio::Plugin {

// One parameter for each thing that can be set. The curve is a position in a list that goes from fast
// to slow for inputs, from slow to fast for outputs.
struct CMIDICCSettingParams {
    using CParam = std::unique_ptr<DataModel::ICaptureParam>;

    CParam automation, midi, channel, number, curve;
    CParam min, max; // null where no parameter gives them a range
};

class CMIDICCSettingRow {
public:
    // Everything is borrowed.
    CMIDICCSettingRow(IMIDICCSetting& setting, CMIDILearnSource& controllers,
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

// The first cells are the caller's.
void AddSettingHeaders(CDialogContent& content, CDialogContent::CCell& table, bool isOutput);
// Whatever is set here, all the rows get, also when it was set here before.
CMIDICCSettingParams CreateCommonSettingParams(std::list<CMIDICCSettingRow>& rows, bool isOutput);
void AddSettingControls(CDialogContent& content, CDialogContent::CCell& table, CMIDICCSettingParams& params,
                        DataModel::ICaptureParam* learn, bool isOutput);

} // namespace Ardel::Audio::Plugin
