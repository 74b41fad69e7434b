// The controls for the MIDI and automation settings of one parameter, as a row of a table.
#pragma once

#include "plugin/MIDILearner.h"
#include "plugingui/DialogContent.h"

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
    CMIDICCSettingRow(IMIDICCSetting& setting, IConstMIDICCMessage& lastMessage,
                      const DataModel::Objects::IConstParamInfo& info, bool isOutput);

    void AddControls(CDialogContent& content, CDialogContent::CCell& table);
    CMIDICCSettingParams& GetParams() { return params_; }
    CMIDILearner& GetLearner() { return learner_; }

private:
    const bool isOutput_;
    CMIDICCSettingParams params_;
    CMIDILearner learner_;
    CMIDICCSettingParams::CParam learn_;
};

// The first cells are the caller's.
void AddSettingHeaders(CDialogContent& content, CDialogContent::CCell& table, bool isOutput);
// For values that are not a setting's own, the ones that a person gives to all parameters at once.
CMIDICCSettingParams CreateFreeSettingParams(bool isOutput);
void AddSettingControls(CDialogContent& content, CDialogContent::CCell& table, CMIDICCSettingParams& params,
                        DataModel::ICaptureParam* learn, bool isOutput);

} // namespace Ardel::Audio::Plugin
