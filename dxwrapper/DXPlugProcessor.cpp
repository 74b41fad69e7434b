#include "dxwrapper/DXPlugProcessor.h"

#include "dxwrapper/HostCalls.h"
#include "platform/streaming/Results.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace Ardel::Audio::DX {

using DSP::IProcessInfo;
using DSP::KeepMemory;

namespace {

constexpr int MaxMIDIEvents = 2048;
constexpr double SilenceLevel = 1e-10;
constexpr int64_t MaxEndlessTailSeconds = 30;

template <class Sample>
struct TIntegerFormat;
template <>
struct TIntegerFormat<int16_t> {
    static constexpr float Scale = 32767;
    static constexpr int Zero = 0;
};
template <>
struct TIntegerFormat<BYTE> {
    static constexpr float Scale = 127;
    static constexpr int Zero = 128;
};

template <class Sample>
void FromIntegers(const BYTE* data, float* samples, int32_t count) {
    using Format = TIntegerFormat<Sample>;
    const auto* const source = reinterpret_cast<const Sample*>(data);
    for (int32_t i = 0; i < count; ++i)
        samples[i] = static_cast<float>(source[i] - Format::Zero) * (1 / Format::Scale);
}

template <class Sample>
void ToIntegers(const float* samples, BYTE* data, int32_t count) {
    using Format = TIntegerFormat<Sample>;
    auto* const target = reinterpret_cast<Sample*>(data);
    for (int32_t i = 0; i < count; ++i) {
        // With the arguments in this order, not-a-number becomes -1.
        const float value = std::min(std::max(-1.0f, samples[i]), 1.0f);
        target[i] = static_cast<Sample>(static_cast<int>(value * Format::Scale) + Format::Zero);
    }
}

bool IsSilent(const float* samples, int32_t count) {
    return std::none_of(samples, samples + count,
                        [](float sample) { return std::fabs(static_cast<double>(sample)) > SilenceLevel; });
}

float* EnsureSize(std::vector<float>& buffer, int32_t count) {
    if (static_cast<int32_t>(buffer.size()) < count) buffer.assign(static_cast<size_t>(count), 0);
    return buffer.data();
}

void SetInterleavedStreams(std::array<DSP::CAudioStream, CDXPlugProcessor::MaxChannels>& streams, float* data,
                           int32_t channels, int32_t frames, int64_t position) {
    for (int32_t i = 0; i < channels; ++i) {
        DSP::CAudioStream& stream = streams[static_cast<size_t>(i)];
        stream.data = data;
        stream.offset = i;
        stream.length = channels * frames;
        stream.stride = channels;
        stream.position = position;
    }
}

} // namespace

CDXPlugProcessor::CDXPlugProcessor(Plugin::CAudioPluginDefinition definition)
    : internals_(std::move(definition)),
      mediaParams_(MakeComponent<CMediaParams>(internals_.GetInputParamsInfo(),
                                               internals_.GetOutputParamsInfo(),
                                               internals_.ShareMIDIController())) {
    // Allocates the memory for all events now, because the audio thread must not do so.
    midiEvents_.store.SetCount(MaxMIDIEvents, KeepMemory);
    midiEvents_.store.SetCount(0, KeepMemory);
}

CDXPlugProcessor::~CDXPlugProcessor() { Close(); }

std::shared_ptr<void> CDXPlugProcessor::CInternals::KeepPluginAlive() const {
    return std::make_shared<CHostCallGuard>(*filter_);
}

std::unique_ptr<Plugin::CLoadingGuard> CDXPlugProcessor::CInternals::BeginLoading() {
    // The base classes are destroyed in reverse order: the load ends before the queue calls the host.
    struct CLoading : CHostCallQueue, Plugin::CLoadingGuard {
        using CLoadingGuard::CLoadingGuard;
    };
    return std::make_unique<CLoading>(GetLoadingLock());
}

void CDXPlugProcessor::Connect(CUnknown& filter) {
    internals_.SetFilter(filter);
    mediaParams_->Connect(filter);
    internals_.Connect(inputParams_, outputParams_, nullptr, &publish_);
}

void CDXPlugProcessor::Close() {
    internals_.Close();
    mediaParams_->Disconnect();
}

void CDXPlugProcessor::InitializeState() {
    internals_.GetPresetsManager().LoadDefaultSettings();
    mediaParams_->UpdateNeutralValues();
    silentFrames_ = 0;
}

// The format may be for the input or for the output, so it is enough if one of them matches.
HRESULT CDXPlugProcessor::CheckChannelCount(const WAVEFORMATEX& format) {
    const IProcessInfo* const info = internals_.GetEffect()->GetProcessInfo();
    if (!info) return S_OK;
    const auto& configurations = info->GetIOConfigurations();
    for (int i = 0; i < configurations.GetCount(); ++i) {
        int inputs = 0;
        int outputs = 0;
        DSP::GetChannelCounts(configurations.Get(i), inputs, outputs);
        if (inputs == format.nChannels || outputs == format.nChannels) return S_OK;
    }
    // If no configuration matches, the effect's outputs are counted or, if it has none, its inputs.
    const int outputs = info->GetOutputs().GetCount();
    const int neededChannels = outputs != 0 ? outputs : info->GetInputs().GetCount();
    const bool isAnyCountAllowed = neededChannels == 0;
    return isAnyCountAllowed || neededChannels == format.nChannels ? S_OK : VFW_E_TYPE_NOT_ACCEPTED;
}

HRESULT CDXPlugProcessor::CheckTransformChannels(const WAVEFORMATEX& input, const WAVEFORMATEX& output) {
    return input.nChannels == output.nChannels ? S_OK : VFW_E_TYPE_NOT_ACCEPTED;
}

void CDXPlugProcessor::SetInputFormat(const WAVEFORMATEX& format) {
    inputFormat_ = format;
    mediaParams_->SetSampleRate(static_cast<int>(format.nSamplesPerSec));
}

bool CDXPlugProcessor::IsInPlace() const {
    return std::memcmp(&inputFormat_, &outputFormat_, sizeof inputFormat_) == 0;
}

// Returns the index of the effect's first configuration with the stream's numbers of channels.
int32_t CDXPlugProcessor::FindIOConfiguration() {
    constexpr int32_t mainConfiguration = -1;
    const IProcessInfo* const info = internals_.GetEffect()->GetProcessInfo();
    if (!info) return mainConfiguration;
    const auto& configurations = info->GetIOConfigurations();
    for (int32_t i = 0; i < configurations.GetCount(); ++i)
        if (configurations.Get(i).GetInputs().GetCount() == inputFormat_.nChannels &&
            configurations.Get(i).GetOutputs().GetCount() == outputFormat_.nChannels)
            return i;
    return mainConfiguration;
}

void CDXPlugProcessor::StartStreaming(int32_t maxFrames) {
    internals_.Prepare(inputFormat_.nSamplesPerSec, {.applyDefaultValues = false,
                                                     .maxBlockSize = maxFrames,
                                                     .variationsCount = DSP::CurveRampVectors,
                                                     .ioConfigurationIndex = FindIOConfiguration()});

    // Samples of 32 bits are floats already. All others are converted in these buffers, which are allocated
    // in advance, because processing must not allocate.
    if (inputFormat_.wBitsPerSample != 32) EnsureSize(inputBuffer_, maxFrames * inputFormat_.nChannels);
    if (outputFormat_.wBitsPerSample != 32) EnsureSize(outputBuffer_, maxFrames * outputFormat_.nChannels);

    // Outputs with automation report their changes to the host as edits. The whole playback is one edit.
    const auto& settings = internals_.GetMIDIController().outputs;
    for (int i = 0; i < outputParams_.GetCount(); ++i)
        if (settings.At(i).IsAutomationEnabled()) outputParams_.At(i).BeginCapture();
}

void CDXPlugProcessor::StopStreaming() {
    const Plugin::IPluginGUI* const gui = internals_.GetGUI();
    // A gesture that the user is making in the editor must not end with the playback.
    if (!gui || !gui->IsInGesture())
        for (CDXParamAdapter& input : inputParams_.store)
            input.EndCapture();
    for (CDXParamAdapter& output : outputParams_.store)
        output.EndCapture();
    inputBuffer_ = {};
    outputBuffer_ = {};
}

bool CDXPlugProcessor::AddMIDIEvent(const MIDI::IConstMIDIEvent& event) {
    const int count = midiEvents_.GetCount();
    if (count >= MaxMIDIEvents) return false;
    midiEvents_.store.SetCount(count + 1, KeepMemory);
    midiEvents_.At(count) = MIDI::CMIDIEvent(event);
    return true;
}

HRESULT CDXPlugProcessor::Process(int64_t position, int64_t framesLeft, CDXSampleBuffer* input,
                                  CDXSampleBuffer& output) {
    DSP::IFilter* const effect = internals_.GetEffect();
    if (!effect) return S_FALSE;
    BYTE* const inputData = input ? input->GetData() : nullptr;
    BYTE* const outputData = output.GetData();
    if (!outputData) return S_FALSE;
    if (input) endlessTail_ = {};
    const int32_t frames = output.frames;
    const int32_t inputSamples = inputData ? input->frames * inputFormat_.nChannels : 0;
    const int32_t outputSamples = frames * outputFormat_.nChannels;

    internals_.BeginProcessing();
    const CFloatBuffers samples = ConvertToFloat(inputData, inputSamples, outputData, outputSamples);
    SetInterleavedStreams(inputStreams_, samples.input, inputFormat_.nChannels, inputData ? input->frames : 0,
                          position);
    SetInterleavedStreams(outputStreams_, samples.output, outputFormat_.nChannels, frames, position);
    const DSP::CAudioStreams inputs(inputFormat_.nChannels, inputStreams_.data());
    DSP::CAudioStreams outputs(outputFormat_.nChannels, outputStreams_.data());

    DSP::CFilterPropertiesVariations* const changes =
        PrepareParamRamps(frames, static_cast<int32_t>(framesLeft));
    DSP::CFilterProcessData data = {.outputs = &outputs,
                                    .framesCount = frames,
                                    .variations = changes,
                                    .midiEvents = &midiEvents_,
                                    .transportInfo = &GetTransportInfo()};
    DSP::CFilterBypassManager& bypassManager = internals_.GetBypassManager();

    const DSP::IIOConfiguration* const io = effect->GetCurrentIOConfiguration();
    const bool hasInputs = io && io->GetInputs().GetCount() > 0;
    bool hasOutputEnded = false;
    internals_.LockDSPState();
    const bool isInputSilent = hasInputs && (!inputData || IsSilent(samples.input, inputSamples));
    if (isInputSilent) {
        // ProcessSilentInput writes nothing if the effect hasn't been prepared yet.
        if (!inputData) std::fill_n(samples.output, outputSamples, 0.0f);
        bypassManager.ProcessSilentInput(data);
        hasOutputEnded = !inputData && UpdateTail(samples.output, outputSamples);
        silentFrames_ += frames;
    } else {
        silentFrames_ = 0;
        if (inputData) data.inputs = &inputs;
        bypassManager.Process(data);
        hasOutputEnded = !inputData; // an effect without inputs has no tail
    }
    internals_.UnlockDSPState();

    // An effect without outputs only analyses the sound, which is passed on unchanged.
    const bool hasOutputs = io && io->GetOutputs().GetCount() > 0;
    if (!hasOutputs && inputData && samples.input != samples.output)
        std::copy_n(samples.input, std::min(inputSamples, outputSamples), samples.output);
    ConvertFromFloat(samples.output, outputData, outputSamples);
    internals_.AdvanceOutputDataSync(frames);
    if (changes) changes->Commit();
    midiEvents_.store.SetCount(0, KeepMemory);
    internals_.EndProcessing();
    return hasOutputEnded ? S_FALSE : S_OK;
}

// Returns true if the effect's tail ended before this part of the output. An endless tail is considered to
// end after a second of silence, and after MaxEndlessTailSeconds at the latest.
bool CDXPlugProcessor::UpdateTail(const float* output, int32_t samplesCount) {
    const int32_t tailFrames = internals_.GetEffect()->GetTailLength();
    const bool isEndless = tailFrames < 0;
    if (!isEndless) return silentFrames_ >= tailFrames; // counted since the input became silent or ended
    const int32_t frames = samplesCount / outputFormat_.nChannels;
    const int64_t framesPerSecond = outputFormat_.nSamplesPerSec;
    endlessTail_.frames += frames;
    endlessTail_.quietFrames = IsSilent(output, samplesCount) ? endlessTail_.quietFrames + frames : 0;
    return endlessTail_.quietFrames > framesPerSecond ||
           endlessTail_.frames > MaxEndlessTailSeconds * framesPerSecond;
}

// Floats aren't copied: the effect works in the host's buffers. Input and output may have different formats.
CDXPlugProcessor::CFloatBuffers CDXPlugProcessor::ConvertToFloat(BYTE* input, int32_t inputCount,
                                                                 BYTE* output, int32_t outputCount) {
    CFloatBuffers samples;
    if (input && inputFormat_.wBitsPerSample == 32) {
        samples.input = reinterpret_cast<float*>(input);
    } else if (input) {
        samples.input = EnsureSize(inputBuffer_, inputCount);
        if (inputFormat_.wBitsPerSample == 16)
            FromIntegers<int16_t>(input, samples.input, inputCount);
        else
            FromIntegers<BYTE>(input, samples.input, inputCount);
    }
    // CBufferPipeline uses one buffer for input and output only if they have the same format. The effect then
    // also works in a single buffer: the host's, or the one with the converted input.
    if (outputFormat_.wBitsPerSample == 32)
        samples.output = reinterpret_cast<float*>(output);
    else
        samples.output = input == output ? samples.input : EnsureSize(outputBuffer_, outputCount);
    return samples;
}

void CDXPlugProcessor::ConvertFromFloat(const float* samples, BYTE* output, int32_t count) const {
    if (outputFormat_.wBitsPerSample == 16)
        ToIntegers<int16_t>(samples, output, count);
    else if (outputFormat_.wBitsPerSample == 8)
        ToIntegers<BYTE>(samples, output, count);
}

// Describes how the inputs change during the next `frames` frames, or returns null if none changes.
DSP::CFilterPropertiesVariations* CDXPlugProcessor::PrepareParamRamps(int32_t frames, int32_t framesLeft) {
    // An edited continuous parameter changes evenly until the whole buffer ends, after `framesLeft` frames:
    // `frames` may be so few that a faster change would be audible as a jump.
    const bool hasNewValues = internals_.GetParamsChanges(frames, framesLeft) != nullptr;
    const bool hasCurves = frames > 0 && !mediaParams_->AreParamsUnchanged() && AddCurves(frames);
    return hasNewValues || hasCurves ? &internals_.GetInputVariations() : nullptr;
}

// Lets the automated inputs follow their curves during the next `frames` frames. Returns false if this
// changes none of them.
bool CDXPlugProcessor::AddCurves(int32_t frames) {
    DSP::CFilterPropertiesVariations& variations = internals_.GetInputVariations();
    bool hasChanges = false;
    for (int32_t i = 0; i < variations.GetEndValues().GetParamsValues().GetCount(); ++i)
        hasChanges |= AddCurve(i, frames);
    DSP::TrimVariations(variations.GetVariations(DSP::InputParams));
    return hasChanges;
}

// Like AddCurves, but for a single input of the effect.
bool CDXPlugProcessor::AddCurve(int32_t param, int32_t frames) {
    const int32_t row = param + 1; // row 0 is "Bypass"
    const auto& curve = mediaParams_->GetRamp(static_cast<DWORD>(row));
    if (!curve) return false;
    const auto getValue = [&](double frame) {
        return inputParams_.At(row).FromControlValue(static_cast<MP_DATA>(curve->GetAt(frame)));
    };
    DSP::CFilterPropertiesVariations& variations = internals_.GetInputVariations();
    const double first = getValue(0);
    if (curve->IsSteady()) {
        // The value is read only once. It could otherwise differ, because another thread may change the MIDI
        // settings, on which FromControlValue depends.
        const bool isNewValue = first != variations.GetStartValues().GetParamsValues().GetValue(param) ||
                                first != variations.GetEndValues().GetParamsValues().GetValue(param);
        if (isNewValue) variations.SetCurve(param, first, first, first, frames);
        return isNewValue;
    }
    // The curve's formula isn't valid beyond its end, which may be within the last frame.
    const double length = std::min<double>(frames, curve->framesLeft);
    const double middle = getValue(length / 2);
    const double last = getValue(length);
    variations.SetCurve(param, first, middle, last, length);
    return true;
}

void CDXPlugProcessor::PublishOutputParams() {
    const bool isNew = internals_.UpdateOutputs();
    if (isNew) {
        const auto& values = internals_.GetEffect()->GetOutputParamsValues();
        const auto& settings = internals_.GetMIDIController().outputs;
        for (int32_t i = 0; i < outputParams_.GetCount(); ++i) {
            const double value = values.GetValue(i);
            // Unlike SetFromPlugin, SetValue reports the new value to the host as an edit.
            if (settings.At(i).IsAutomationEnabled())
                outputParams_.At(i).SetValue(value);
            else
                outputParams_.At(i).SetFromPlugin(value);
            SendOutputCC(i);
        }
    }
    internals_.PublishOutputs(isNew);
}

// Runs when the outputs have been updated although the host sends no sound.
void CDXPlugProcessor::OnPublish() {
    const auto& values = internals_.GetEffect()->GetOutputParamsValues();
    for (int32_t i = 0; i < outputParams_.GetCount(); ++i)
        outputParams_.At(i).SetFromPlugin(values.GetValue(i));
}

} // namespace Ardel::Audio::DX
