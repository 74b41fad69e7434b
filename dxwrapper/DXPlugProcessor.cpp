#include "dxwrapper/DXPlugProcessor.h"

#include "dxwrapper/HostCalls.h"
#include "platform/streaming/Results.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace Ardel::Audio::DX {

using DSP::CRampVectors;
using DSP::IProcessInfo;

namespace {

constexpr int MaxMIDIEvents = 2048;
constexpr int MaxRampOrders = 2;
constexpr double SilenceLevel = 1e-10;
constexpr int64_t EndlessTailSeconds = 30; // at most

// A host's sample format: integers of 8 or 16 bits; floats are used where they are.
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
void Read(const BYTE* data, float* samples, int32_t count) {
    using Format = TIntegerFormat<Sample>;
    const auto* const source = reinterpret_cast<const Sample*>(data);
    for (int32_t i = 0; i < count; ++i)
        samples[i] = static_cast<float>(source[i] - Format::Zero) * (1 / Format::Scale);
}

template <class Sample>
void Write(const float* samples, BYTE* data, int32_t count) {
    using Format = TIntegerFormat<Sample>;
    auto* const target = reinterpret_cast<Sample*>(data);
    for (int32_t i = 0; i < count; ++i) {
        // In this order not-a-number counts as the lower end.
        const float value = std::min(std::max(-1.0f, samples[i]), 1.0f);
        target[i] = static_cast<Sample>(static_cast<int>(value * Format::Scale) + Format::Zero);
    }
}

bool IsSilent(const float* samples, int32_t count) {
    return std::none_of(samples, samples + count,
                        [](float sample) { return std::fabs(static_cast<double>(sample)) > SilenceLevel; });
}

float* Grow(std::vector<float>& buffer, int32_t count) {
    if (static_cast<int32_t>(buffer.size()) < count) buffer.assign(static_cast<size_t>(count), 0);
    return buffer.data();
}

void SetStreams(std::array<DSP::CAudioStream, CDXPlugProcessor::MaxChannels>& streams, float* data,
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
    midiEvents_.store.SetCount(MaxMIDIEvents, false);
    midiEvents_.store.SetCount(0, false);
}

CDXPlugProcessor::~CDXPlugProcessor() { Close(); }

std::shared_ptr<void> CDXPlugProcessor::CInternals::KeepPlugin() const {
    return std::make_shared<CHostCall>(*filter_);
}

std::unique_ptr<Plugin::CLoadingGuard> CDXPlugProcessor::CInternals::BeginLoading() {
    struct CLoading : CHostCalls, Plugin::CLoadingGuard { // let go of in the opposite order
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
    const int outputs = info->GetOutputs().GetCount();
    const int count = outputs != 0 ? outputs : info->GetInputs().GetCount();
    return count == 0 || count == format.nChannels ? S_OK : VFW_E_TYPE_NOT_ACCEPTED;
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

void CDXPlugProcessor::StartStreaming(int32_t maxFrames) {
    int32_t configuration = -1;
    if (const IProcessInfo* const info = internals_.GetEffect()->GetProcessInfo()) {
        const auto& configurations = info->GetIOConfigurations();
        for (int32_t i = configurations.GetCount() - 1; i >= 0; --i)
            if (configurations.Get(i).GetInputs().GetCount() == inputFormat_.nChannels &&
                configurations.Get(i).GetOutputs().GetCount() == outputFormat_.nChannels)
                configuration = i;
    }
    internals_.Prepare(inputFormat_.nSamplesPerSec, {.applyDefaultValues = false,
                                                     .maxBlockSize = maxFrames,
                                                     .variationsCount = MaxRampOrders,
                                                     .ioConfigurationIndex = configuration});
    if (inputFormat_.wBitsPerSample != 32) Grow(inputBuffer_, maxFrames * inputFormat_.nChannels);
    if (outputFormat_.wBitsPerSample != 32) Grow(outputBuffer_, maxFrames * outputFormat_.nChannels);
    const auto& settings = internals_.GetMIDIController().outputs;
    for (int i = 0; i < outputParams_.GetCount(); ++i)
        if (settings.At(i).IsAutomationEnabled()) outputParams_.At(i).BeginCapture();
}

// What the person holds goes on after it.
void CDXPlugProcessor::StopStreaming() {
    const Plugin::IPluginGUI* const gui = internals_.GetGUI();
    if (!gui || !gui->IsHeld())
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
    midiEvents_.store.SetCount(count + 1, false);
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
    if (input) tail_ = {};
    const int32_t frames = output.frames;
    const int32_t inputSamples = inputData ? input->frames * inputFormat_.nChannels : 0;
    const int32_t outputSamples = frames * outputFormat_.nChannels;

    internals_.BeginProcessing();
    const CFloatBuffers samples = ConvertToFloat(inputData, inputSamples, outputData, outputSamples);
    SetStreams(inputStreams_, samples.input, inputFormat_.nChannels, inputData ? input->frames : 0, position);
    SetStreams(outputStreams_, samples.output, outputFormat_.nChannels, frames, position);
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
    HRESULT result = S_OK;
    internals_.LockDSPState();
    if (hasInputs && (!inputData || IsSilent(samples.input, inputSamples))) {
        // Before the effect is prepared, nobody writes the output.
        if (!inputData) std::fill_n(samples.output, outputSamples, 0.0f);
        bypassManager.ProcessSilentInput(data);
        if (!inputData && HasTailEnded(samples.output, outputSamples)) result = S_FALSE;
        silentFrames_ += frames;
    } else {
        silentFrames_ = 0;
        if (inputData) data.inputs = &inputs;
        bypassManager.Process(data);
        if (!inputData) result = S_FALSE;
    }
    internals_.UnlockDSPState();

    const bool hasOutputs = io && io->GetOutputs().GetCount() > 0;
    if (!hasOutputs && inputData && samples.input != samples.output)
        std::copy_n(samples.input, std::min(inputSamples, outputSamples), samples.output);
    ConvertFromFloat(samples.output, outputData, outputSamples);
    internals_.AdvanceOutputDataSync(frames);
    if (changes) changes->Commit();
    midiEvents_.store.SetCount(0, false);
    internals_.EndProcessing();
    return result;
}

// Whether the present piece comes after the end. An endless tail ends once nothing has been heard of it
// for a second.
bool CDXPlugProcessor::HasTailEnded(const float* output, int32_t samplesCount) {
    const int32_t length = internals_.GetEffect()->GetTailLength();
    if (length >= 0) return silentFrames_ >= length;
    const int32_t frames = samplesCount / outputFormat_.nChannels;
    const int64_t second = outputFormat_.nSamplesPerSec;
    tail_.frames += frames;
    tail_.quietFrames = IsSilent(output, samplesCount) ? tail_.quietFrames + frames : 0;
    return tail_.quietFrames > second || tail_.frames > EndlessTailSeconds * second;
}

// Floats are processed where the host has them. Each side goes by its own format.
CDXPlugProcessor::CFloatBuffers CDXPlugProcessor::ConvertToFloat(BYTE* input, int32_t inputCount,
                                                                 BYTE* output, int32_t outputCount) {
    CFloatBuffers samples;
    if (input && inputFormat_.wBitsPerSample == 32) {
        samples.input = reinterpret_cast<float*>(input);
    } else if (input) {
        samples.input = Grow(inputBuffer_, inputCount);
        if (inputFormat_.wBitsPerSample == 16)
            Read<int16_t>(input, samples.input, inputCount);
        else
            Read<BYTE>(input, samples.input, inputCount);
    }
    if (outputFormat_.wBitsPerSample == 32)
        samples.output = reinterpret_cast<float*>(output);
    else
        samples.output = input == output ? samples.input : Grow(outputBuffer_, outputCount);
    return samples;
}

void CDXPlugProcessor::ConvertFromFloat(const float* samples, BYTE* output, int32_t count) const {
    if (outputFormat_.wBitsPerSample == 16)
        Write<int16_t>(samples, output, count);
    else if (outputFormat_.wBitsPerSample == 8)
        Write<BYTE>(samples, output, count);
}

// The inputs' changes go in straight lines to the end of the buffer, wherever the automation of
// others cuts it: in a short piece the way would be a jump. Parameters that follow the host's
// automation take its curve instead: a parabola through their values at the beginning, in the
// middle and at the end, as the steps and second differences that effects work with. Both
// ends are flagged, so that a jump is there with the first frame.
DSP::CFilterPropertiesVariations* CDXPlugProcessor::PrepareParamRamps(int32_t frames, int32_t framesLeft) {
    DSP::CFilterPropertiesVariations* const changes = internals_.GetParamsChanges(frames, framesLeft);
    if (frames < 1 || mediaParams_->AreParamsSettled()) return changes;
    DSP::CFilterPropertiesVariations& record = internals_.GetParamsRecord();
    DSP::CFilterProperties& starts = record.GetStartValues();
    DSP::CFilterProperties& ends = record.GetEndValues();
    CRampVectors& ramps = record.GetVariations(DSP::InputParams);
    const int32_t count = ends.GetParamsValues().GetCount();

    bool automated = false;
    for (int32_t i = 0; i < count; ++i) {
        const int32_t row = i + 1; // after "Bypass"
        const auto& control = mediaParams_->GetRamp(static_cast<DWORD>(row));
        if (!control) continue;
        const CDXParamAdapter& adapter = inputParams_.At(row);
        const auto getValue = [&](double frame) {
            return adapter.FromControlValue(static_cast<MP_DATA>(control->GetAt(frame)));
        };
        const double first = getValue(0);
        const bool isSteady = control->IsSteady();
        if (isSteady && first == starts.GetParamsValues().GetValue(i) &&
            first == ends.GetParamsValues().GetValue(i))
            continue;

        if (!automated) {
            automated = true;
            const int32_t orders = ramps.GetCount();
            ramps.store.SetCount(MaxRampOrders, false);
            for (int32_t order = orders; order < MaxRampOrders; ++order)
                for (int32_t j = 0; j < count; ++j)
                    ramps.At(order).SetValue(j, 0);
        }
        // Where the curve ends within the last frame, its formula holds no longer.
        const double n = isSteady ? frames : std::min<double>(frames, control->framesLeft);
        const double middle = isSteady ? first : getValue(n / 2);
        const double last = isSteady ? first : getValue(n);
        const double slope = -(3 * first + last - 4 * middle) / n;
        const double curvature = 2 * (first + last - 2 * middle) / (n * n);
        ramps.At(0).SetValue(i, slope - curvature);
        ramps.At(1).SetValue(i, 2 * curvature);
        starts.GetParamsValues().SetValue(i, first);
        ends.GetParamsValues().SetValue(i, last);
        starts.GetChanges(DSP::InputParams).Get(i).SetDirty();
        ends.GetChanges(DSP::InputParams).Get(i).SetDirty();
    }
    if (!automated) return changes;
    DSP::TrimVariations(ramps);
    return &record;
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

void CDXPlugProcessor::OnPublish() {
    const auto& values = internals_.GetEffect()->GetOutputParamsValues();
    for (int32_t i = 0; i < outputParams_.GetCount(); ++i)
        outputParams_.At(i).SetFromPlugin(values.GetValue(i));
}

} // namespace Ardel::Audio::DX
