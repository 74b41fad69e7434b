// The part of CAudioPluginInternals that receives and sends MIDI controller messages.
#include "dsp/filter/ControlValue.h"
#include "plugin/AudioPluginInternals.h"
#include "plugin/ShortMIDIMessage.h"

#include <algorithm>

namespace Ardel::Audio::Plugin {

namespace {
constexpr int ControlChangeSetting = 0;
constexpr double MaxController = 127;
} // namespace

// Returns true for every complete controller message, even if no input is assigned to it. Events
// that are turned down leave `message` untouched. One message can set several inputs, because the
// loop doesn't stop at the first match.
bool CAudioPluginInternals::ApplyMIDIEvent(const MIDI::IConstMIDIEvent& event, IMIDICCMessage& message) {
    if (!inputParams_ || MIDI::GetMIDIEventType(event) != MIDI::ControlChange) return false;
    const int channel = MIDI::GetMIDIChannel(event) + 1; // settings count channels from 1
    const int number = MIDI::GetMIDIData1(event);
    const int value = MIDI::GetMIDIData2(event);
    if (value < 0) return false; // the message is incomplete
    message.SetChannel(channel);
    message.SetNumber(number);
    message.SetValue(value);
    for (int i = 0; i < midiController_.inputs.GetCount(); ++i) {
        // Setting i belongs to input i, so both lists must keep the same order.
        const IMIDICCSetting& setting = midiController_.inputs.At(i);
        const bool isAssigned = setting.IsMIDIEnabled() && setting.GetType() == ControlChangeSetting &&
                                setting.GetNumber() == number &&
                                (setting.GetChannel() == AnyMIDIChannel || setting.GetChannel() == channel);
        if (!isAssigned) continue;
        DataModel::ICaptureParam& input = inputParams_->Get(i);
        const bool wasCaptured = input.IsCaptured(); // by the user, whose gesture must not end here
        input.BeginCapture();                        // has no effect if the input is captured already
        // The controller value is scaled to the range from 0 to 1 first: 127 becomes 1. The
        // setting and the input's info then determine the parameter value.
        input.SetValue(
            DSP::ControlValueToParamValue(inputParamsInfo_.Get(i), setting, value / MaxController));
        if (!wasCaptured) input.EndCapture();
    }
    return true;
}

// Returns false, with `event` unchanged, if the output is disabled or its controller value is the
// same as last time.
bool CAudioPluginInternals::MakeOutputMIDIEvent(int32_t output, MIDI::IMIDIEvent& event) {
    const IMIDICCSetting& setting = midiController_.outputs.At(output);
    if (!setting.IsMIDIEnabled()) return false;
    const auto& info = effect_->GetOutputParamsInfo().Get(output);
    const double paramValue = effect_->GetOutputParamsValues().GetValue(output);
    const double control = DSP::ParamValueToControlValue(info, setting, paramValue) * MaxController;
    // The limit is applied before the half is added, so the result can't exceed 127. For example,
    // 0.5 * 127 = 63.5 becomes 64.
    const int value = Core::ToInt32(std::min(control, MaxController) + 0.5); // rounded
    // Stores the new value and fetches the previous one in a single atomic step. Comparing rounded
    // values means that changes too small to move the controller send nothing. The value counts as
    // sent from here on, so the caller must deliver the event.
    const int lastSentValue = sentControllers_[static_cast<size_t>(output)].exchange(value);
    if (value == lastSentValue) return false;
    event.SetSize(3); // status, controller number and value
    MIDI::SetMIDIEventType(event, MIDI::ControlChange);
    MIDI::SetMIDIChannel(event, setting.GetChannel() - 1); // settings count channels from 1
    MIDI::SetMIDIData1(event, setting.GetNumber());
    MIDI::SetMIDIData2(event, value);
    event.SetTime(0);
    return true;
}

// Makes MakeOutputMIDIEvent report the enabled outputs again, even if their values haven't
// changed. Prepare relies on this when processing starts anew.
void CAudioPluginInternals::ForgetSentControllers() {
    for (auto& value : sentControllers_)
        value = NothingSent;
}

void CAudioPluginInternals::OnInputCCSettingsChanged() {
    // Settings that belong to this instance alone are left as they are when the defaults change.
    if (inputMIDIDefault_.GetValue()) config_.GetDefaultSettings().GetInputCCSettings(midiController_.inputs);
}

void CAudioPluginInternals::OnOutputCCSettingsChanged() {
    if (outputMIDIDefault_.GetValue())
        config_.GetDefaultSettings().GetOutputCCSettings(midiController_.outputs);
}

} // namespace Ardel::Audio::Plugin
