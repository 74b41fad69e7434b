#include "plugingui/MIDICCSettingRow.h"

#include "datamodel/CaptureParam.h"
#include "datamodel/CaptureValueWrapper.h"

#include <algorithm>
#include <iterator>

namespace Ardel::Audio::Plugin {

using namespace DataModel::Objects;
using CParam = CMIDICCSettingParams::CParam;

namespace {

constexpr bool learnsOnlyOnce = true;
constexpr auto noGestures = nullptr;

struct CResponse {
    const char* label;
    int curve;
};
// From fast to slow. Old songs may also contain the curves "Log0" and "Exp0", which count as linear.
constexpr CResponse Responses[] = {
    {"Fast 5", CurveLog3}, {"Fast 4", CurveLog2},   {"Fast 3", CurveLog1}, {"Fast 1", CurveSquareRoot},
    {"Fast", CurveLog},    {"Linear", CurveLinear}, {"Slow", CurveExp},    {"Slow 1", CurveSquare},
    {"Slow 3", CurveExp1}, {"Slow 4", CurveExp2},   {"Slow 5", CurveExp3}};
constexpr int LastResponse = std::size(Responses) - 1;
constexpr int LinearResponse = 5; // the index of "Linear"

int GetResponse(const IMIDICCSetting& setting) {
    for (int i = 0; i <= LastResponse; ++i)
        if (Responses[i].curve == setting.GetCurve()) return i;
    return LinearResponse;
}
void SetResponse(IMIDICCSetting& setting, double response) {
    setting.SetCurve(Responses[std::clamp(Core::ToInt32(response), 0, LastResponse)].curve);
}
CParamInfo GetResponseInfo() { return {ParamInteger, 0, LastResponse, LinearResponse, "", "", ""}; }

CParamInfo GetSwitchInfo() { return {ParamBoolean, 0, 1, 0, "", "", ""}; }
CParamInfo GetNumberInfo() { return {ParamInteger, 0, 127, 65, "", "", ""}; }
// Inputs can also use channel 0, which means any channel.
CParamInfo GetChannelInfo(bool isOutput) {
    const double first = isOutput ? 1 : 0;
    return {ParamInteger, first, 16, first, "", "", ""};
}

CParamInfo GetLimitInfo(const IConstParamInfo& param, const char* prefix, double value) {
    CParamInfo info(param);
    info.SetName((std::string(prefix) + (param.GetName() ? param.GetName() : "")).c_str());
    info.SetDefaultValue(value);
    return info;
}

template <class Get, class Set>
CParam CreateSettingParam(IMIDICCSetting& setting, const CParamInfo& info, Get get, Set set) {
    return DataModel::CreateCaptureValueWrapper(&setting, info, get, set, noGestures, noGestures,
                                                {.valueChanged = &setting.GetChangedEvent()});
}

class CCommonParam final : public CCaptureParam {
public:
    using CRows = std::list<CMIDICCSettingRow>;

    CCommonParam(const CParamInfo& info, CRows& rows, CParam CMIDICCSettingParams::*param)
        : rows_(rows), param_(param) {
        GetInfo().CopyFrom(info);
        CCaptureParam::SetValue(info.GetDefaultValue());
    }
    void SetValue(double value) override {
        CCaptureParam::SetValue(value);
        for (CMIDICCSettingRow& row : rows_)
            (row.GetParams().*param_)->SetValue(GetValue());
    }

private:
    CRows& rows_;
    CParam CMIDICCSettingParams::*const param_;
};

} // namespace

CMIDICCSettingRow::CMIDICCSettingRow(IMIDICCSetting& setting, CMIDILearnSource& learnSource,
                                     const IConstParamInfo& info, bool isOutput)
    : isOutput_(isOutput), learner_(learnSource, setting, !learnsOnlyOnce) {
    using I = IMIDICCSetting;
    if (isOutput)
        params_.automation =
            CreateSettingParam(setting, GetSwitchInfo(), &I::IsAutomationEnabled, &I::SetAutomationEnabled);
    params_.midi = CreateSettingParam(setting, GetSwitchInfo(), &I::IsMIDIEnabled, &I::SetMIDIEnabled);
    params_.channel = CreateSettingParam(setting, GetChannelInfo(isOutput), &I::GetChannel, &I::SetChannel);
    params_.number = CreateSettingParam(setting, GetNumberInfo(), &I::GetNumber, &I::SetNumber);
    params_.response = CreateSettingParam(setting, GetResponseInfo(), &GetResponse, &SetResponse);
    params_.min =
        CreateSettingParam(setting, GetLimitInfo(info, "Min ", info.GetMin()), &I::GetMin, &I::SetMin);
    params_.max =
        CreateSettingParam(setting, GetLimitInfo(info, "Max ", info.GetMax()), &I::GetMax, &I::SetMax);
    learn_ = DataModel::CreateCaptureValueWrapper(&learner_, GetSwitchInfo(), &CMIDILearner::IsEnabled,
                                                  &CMIDILearner::SetEnabled, noGestures, noGestures,
                                                  {.valueChanged = &learner_.GetEnableChangedEvent()});
}

void CMIDICCSettingRow::AddControls(CDialogContent& content, CDialogContent::CCell& table) {
    AddSettingControls(content, table, params_, learn_.get(), isOutput_);
}

CMIDICCSettingParams CreateCommonSettingParams(std::list<CMIDICCSettingRow>& rows, bool isOutput) {
    using CParams = CMIDICCSettingParams;
    CParams params;
    // `member` selects one setting: CCommonParam writes the same member in all rows.
    const auto add = [&](CParam CParams::*member, const CParamInfo& info) {
        params.*member = std::make_unique<CCommonParam>(info, rows, member);
    };
    if (isOutput) add(&CParams::automation, GetSwitchInfo());
    add(&CParams::midi, GetSwitchInfo());
    add(&CParams::channel, GetChannelInfo(isOutput));
    add(&CParams::response, GetResponseInfo());
    return params;
}

void AddSettingHeaders(CDialogContent& content, CDialogContent::CCell& table, bool isOutput) {
    const auto add = [&](const char* first, const char* second, ELabelFont secondFont = LabelBold) {
        constexpr int noSpacing = 0;
        auto& group = content.AddGroup(table, noSpacing, Layout::LayoutVertical, Core::Align::HCenter);
        content.AddLabel(group, first, LabelBold);
        content.AddLabel(group, second, secondFont);
    };
    if (isOutput) add("Enable", "Autom.");
    add("Enable", "MIDI");
    add("Channel", isOutput ? "(1-16)" : "(0-16)", LabelNormal);
    add("CC", "(0-127)", LabelNormal);
    content.AddSpace(table);
    add("Control", "Response");
    add("Control", "Min");
    add("Control", "Max");
}

void AddSettingControls(CDialogContent& content, CDialogContent::CCell& table, CMIDICCSettingParams& params,
                        DataModel::ICaptureParam* learn, bool isOutput) {
    constexpr int boxWidth = 30;
    // The row "All Parameters" lacks some settings. Their cells stay empty.
    const auto add = [&](auto method, CParam& param, auto... arguments) {
        if (param)
            (content.*method)(table, *param, arguments...);
        else
            content.AddSpace(table);
    };
    if (isOutput) add(&CDialogContent::AddCheckBox, params.automation);
    add(&CDialogContent::AddCheckBox, params.midi);
    add(&CDialogContent::AddEditBox, params.channel, boxWidth);
    add(&CDialogContent::AddEditBox, params.number, boxWidth);
    if (learn)
        content.AddToggleButton(table, *learn, "Learn");
    else
        content.AddSpace(table);

    std::vector<const char*> labels;
    for (const CResponse& response : Responses)
        labels.push_back(response.label);
    // Outputs apply the inverse of the curve, which turns fast into slow.
    if (isOutput) std::reverse(labels.begin(), labels.end());
    content.AddList(table, *params.response, std::move(labels));
    add(&CDialogContent::AddValueField, params.min);
    add(&CDialogContent::AddValueField, params.max);
}

} // namespace Ardel::Audio::Plugin
