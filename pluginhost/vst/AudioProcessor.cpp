#include "pluginhost/vst/AudioProcessor.h"

#include "dsp/streams/StreamOperations.h"
#include "foundation/core/Text.h"
#include "pluginhost/vst/TimeInfo.h"

#include <algorithm>

namespace Ardel::Audio::VSTHost {

namespace {

constexpr double LongestLatencySeconds = 10;

bool CanDo(AEffect& effect, const char* what) {
    return Dispatch(effect, effCanDo, 0, 0, const_cast<char*>(what)) == 1;
}

// The plug-in may change its channel counts at any time, even to invalid values.
int32_t ClampChannelCount(int32_t channels) { return std::clamp(channels, 0, MaxEffectChannels); }

// Returns a buffer that contains a VstSpeakerArrangement, followed by the properties of its speakers.
std::vector<char> CreateSpeakerArrangement(int32_t count) {
    constexpr int32_t leastSpeakers = 8; // required by the plug-in interface
    const auto speakers = static_cast<size_t>(std::max(count, leastSpeakers));
    std::vector<char> buffer(sizeof(VstSpeakerArrangement) + speakers * sizeof(VstSpeakerProperties));
    auto& arrangement = *reinterpret_cast<VstSpeakerArrangement*>(buffer.data());
    arrangement.type = count == 0   ? kSpeakerArrEmpty
                       : count == 1 ? kSpeakerArrMono
                       : count == 2 ? kSpeakerArrStereo
                                    : kSpeakerArrUserDefined;
    arrangement.numChannels = count;
    auto* const first = reinterpret_cast<VstSpeakerProperties*>(&arrangement + 1);
    for (size_t i = 0; i < speakers; ++i)
        first[i].type = kSpeakerUndefined;
    return buffer;
}

bool CanBeUsedDirectly(const DSP::IAudioStream& stream) {
    return stream.GetConstBuffer() && stream.GetStride() == 1;
}

// Copies the stream into `buffer`, and returns the copied samples.
float* CopyToBuffer(const DSP::IAudioStream& stream, DSP::CDynamicAudioStream& buffer, int32_t framesCount) {
    buffer.SetFramesCount(framesCount);
    DSP::CopyStream(stream, buffer, framesCount);
    return buffer.GetBuffer();
}

} // namespace

void CVSTAudioProcessor::CChannels::SetCount(int32_t count) {
    pointers.resize(static_cast<size_t>(count));
    buffers.resize(static_cast<size_t>(count));
}

void CVSTAudioProcessor::CChannels::SetFramesCount(int32_t count) {
    for (DSP::CDynamicAudioStream& buffer : buffers)
        buffer.SetFramesCount(count);
}

CVSTAudioProcessor::CVSTAudioProcessor(AEffect& effect, VstDispatcher host)
    : effect_(effect), params_(effect, host),
      processInfo_(ClampChannelCount(effect.numInputs), ClampChannelCount(effect.numOutputs)) {
    for (size_t i = 0; i < midiEvents_.size(); ++i)
        events_.events[i] = &midiEvents_[i];
    UpdateTimeInfo(timeInfo_, nullptr, sampleRate_); // the transport isn't known yet
    ReadChannelNames();
    constexpr int32_t unknownHostOutputs = 0;
    AllocateChannels(unknownHostOutputs);
    bypassesItself_ = CanDo(effect, "bypass");
    if (CanDo(effect, "receiveTimeInfo")) timeInfoWanted_ = true; // or later, in RequestTimeInfo
}

void CVSTAudioProcessor::ReadChannelNames() {
    const auto readNames = [this](auto& channels, EEffectOpcode opcode) {
        for (int32_t i = 0; i < channels.GetCount(); ++i) {
            struct {
                VstPinProperties pin;
                char reserve[1024]; // in case the plug-in writes a label that is too long
            } properties{};
            if (!Dispatch(effect_, opcode, i, 0, &properties)) continue;
            properties.pin.label[sizeof properties.pin.label - 1] = 0;
            channels.At(i).SetName(properties.pin.label);
        }
    };
    readNames(processInfo_.inputs, effGetInputProperties);
    readNames(processInfo_.outputs, effGetOutputProperties);
}

void CVSTAudioProcessor::AllocateChannels(int32_t hostOutputsCount) {
    // The host may have the usual two outputs even if hostOutputsCount is less, for example because it is
    // unknown. So the delay gets at least two lines. Otherwise, Process would have to allocate them.
    constexpr int32_t usualOutputs = 2;
    inputs_.SetCount(ClampChannelCount(effect_.numInputs));
    outputs_.SetCount(ClampChannelCount(effect_.numOutputs));
    // The delay needs a line for each of the host's outputs, even if the plug-in has fewer.
    bypassDelay_.SetLineCount(
        std::max({usualOutputs, hostOutputsCount, bypassDelay_.GetLineCount(),
                  ClampChannelCount(effect_.numInputs), ClampChannelCount(effect_.numOutputs)}));
    bypassDelay_.SetDelay(GetLatency());
    bypassDelay_.Clear();
}

int CVSTAudioProcessor::GetTailLength() {
    const VstIntPtr tail = Dispatch(effect_, effGetTailSize); // 0: unknown; 1: no tail; otherwise its length
    return tail == 0 ? -1 : tail == 1 ? 0 : Core::ToInt32(static_cast<double>(tail));
}

int CVSTAudioProcessor::GetLatency() const {
    const int32_t longest = Core::ToInt32(sampleRate_ * LongestLatencySeconds);
    return std::clamp(effect_.initialDelay, 0, std::max(longest, 0));
}

void CVSTAudioProcessor::Initialize(double sampleRate, const Plugin::CProcessSettings& settings) {
    Suspend();
    if (sampleRate > 0) sampleRate_ = sampleRate; // it may be 0 until the host starts playback
    Dispatch(effect_, effSetSampleRate, 0, 0, nullptr, static_cast<float>(sampleRate_));
    maxBlockSize_ = std::max(settings.maxBlockSize, 0);
    Dispatch(effect_, effSetBlockSize, 0, GetBlockSize()); // a usual size if maxBlockSize_ is unknown
    const bool areCountsKnown = settings.inputsCount >= 0 && settings.outputsCount >= 0;
    if (areCountsKnown)
        SetSpeakerArrangement(std::min(settings.inputsCount, ClampChannelCount(effect_.numInputs)),
                              std::min(settings.outputsCount, ClampChannelCount(effect_.numOutputs)));
    Resume();
    AllocateChannels(settings.outputsCount); // also accepts an unknown count
    inputs_.SetFramesCount(GetBlockSize());
    outputs_.SetFramesCount(GetBlockSize());
}

void CVSTAudioProcessor::SetSpeakerArrangement(int32_t inputsCount, int32_t outputsCount) {
    std::vector<char> inputs = CreateSpeakerArrangement(inputsCount);
    std::vector<char> outputs = CreateSpeakerArrangement(outputsCount);
    Dispatch(effect_, effSetSpeakerArrangement, 0, reinterpret_cast<VstIntPtr>(inputs.data()),
             outputs.data());
}

void CVSTAudioProcessor::Resume() {
    if (!std::exchange(resumed_, true)) Dispatch(effect_, effMainsChanged, 0, 1);
}

void CVSTAudioProcessor::Suspend() {
    if (std::exchange(resumed_, false)) Dispatch(effect_, effMainsChanged, 0, 0);
}

bool CVSTAudioProcessor::SetBypass(bool bypass) {
    bypassed_ = bypass;
    return bypassesItself_ && Dispatch(effect_, effSetBypass, 0, bypass) != 0;
}

void CVSTAudioProcessor::SetParameter(int index, double value) {
    if (index >= 0 && index < params_.GetCount() && params_.At(index).IsAvailable())
        effect_.setParameter(&effect_, index, static_cast<float>(value));
}

void CVSTAudioProcessor::Process(const Plugin::CProcessBlock& block) {
    const int32_t hostOutputs = block.outputs ? block.outputs->GetCount() : 0;
    // The plug-in or the host may have more channels than in the previous block.
    const bool hasNewChannels =
        ClampChannelCount(effect_.numInputs) > static_cast<int32_t>(inputs_.pointers.size()) ||
        ClampChannelCount(effect_.numOutputs) > static_cast<int32_t>(outputs_.pointers.size()) ||
        hostOutputs > bypassDelay_.GetLineCount();
    if (hasNewChannels) AllocateChannels(hostOutputs);
    if (timeInfoWanted_) UpdateTimeInfo(timeInfo_, block.transport, sampleRate_);

    // With too many channels, the plug-in would access memory beyond the end of our arrays, so it is bypassed
    // even if the user hasn't chosen this.
    const bool hasTooManyChannels =
        effect_.numInputs > MaxEffectChannels || effect_.numOutputs > MaxEffectChannels;
    // A plug-in that can bypass itself is called even while the user bypasses it.
    const bool isReplacedByDelay = hasTooManyChannels || (bypassed_ && !bypassesItself_);
    if (isReplacedByDelay) {
        bypassDelay_.SetDelay(GetLatency());
        if (block.outputs) bypassDelay_.Process(block.inputs, *block.outputs, block.framesCount);
        return;
    }
    if (!bypassesItself_) { // so that the delay can replace the plug-in later without a gap
        bypassDelay_.SetDelay(GetLatency());
        bypassDelay_.Feed(block.inputs, block.framesCount);
    }

    ConnectInputs(block);
    ConnectOutputs(block);
    const int32_t blockSize = GetBlockSize();
    for (int32_t first = 0; first < block.framesCount; first += blockSize) {
        const int32_t count = std::min(blockSize, block.framesCount - first);
        SendMidiEvents(block, first, count);
        effect_.processReplacing(&effect_, inputs_.pointers.data(), outputs_.pointers.data(), count);
        for (CChannels* const channels : {&inputs_, &outputs_}) // moves on to the next part of the block
            for (float*& pointer : channels->pointers)
                pointer += count;
    }
    CompleteOutputs(block);
}

void CVSTAudioProcessor::ConnectInputs(const Plugin::CProcessBlock& block) {
    const int32_t hostInputs = block.inputs ? block.inputs->GetCount() : 0;
    for (int32_t i = 0; i < static_cast<int32_t>(inputs_.pointers.size()); ++i) {
        float*& pointer = inputs_.pointers[static_cast<size_t>(i)];
        DSP::CDynamicAudioStream& ownBuffer = inputs_.buffers[static_cast<size_t>(i)];
        if (i < hostInputs && CanBeUsedDirectly(block.inputs->Get(i)))
            // Plug-ins don't write to their inputs, although the interface has no const.
            pointer = const_cast<float*>(block.inputs->Get(i).GetConstBuffer());
        else if (i < hostInputs)
            pointer = CopyToBuffer(block.inputs->Get(i), ownBuffer, block.framesCount);
        else if (hostInputs == 1) // all inputs of the plug-in get the host's only channel
            pointer = CopyToBuffer(block.inputs->Get(0), ownBuffer, block.framesCount);
        else
            pointer = CopyToBuffer(DSP::CEmptyStream(), ownBuffer, block.framesCount);
    }
}

// Returns the stream to which the plug-in writes one of its outputs: the host's stream if its samples are
// adjacent, otherwise our own buffer.
DSP::IAudioStream& CVSTAudioProcessor::GetTarget(const Plugin::CProcessBlock& block, int32_t output) {
    if (block.outputs && output < block.outputs->GetCount()) {
        DSP::IAudioStream& hostStream = block.outputs->Get(output);
        if (hostStream.GetBuffer() && hostStream.GetStride() == 1) return hostStream;
    }
    return outputs_.buffers[static_cast<size_t>(output)];
}

void CVSTAudioProcessor::ConnectOutputs(const Plugin::CProcessBlock& block) {
    for (size_t i = 0; i < outputs_.pointers.size(); ++i) {
        DSP::IAudioStream& target = GetTarget(block, static_cast<int32_t>(i));
        DSP::CDynamicAudioStream& ownBuffer = outputs_.buffers[i];
        if (&target == &ownBuffer) ownBuffer.SetFramesCount(block.framesCount);
        outputs_.pointers[i] = target.GetBuffer();
    }
}

// Fills the host's outputs that the plug-in hasn't written to directly. If the host has more outputs than the
// plug-in, the additional ones get a copy of the plug-in's output if it has exactly one. Otherwise, they get
// the host's inputs or, if there are none left, silence.
void CVSTAudioProcessor::CompleteOutputs(const Plugin::CProcessBlock& block) {
    const int32_t hostInputs = block.inputs ? block.inputs->GetCount() : 0;
    const int32_t hostOutputs = block.outputs ? block.outputs->GetCount() : 0;
    const auto pluginOutputs = static_cast<int32_t>(outputs_.pointers.size());
    for (int32_t i = 0; i < hostOutputs; ++i) {
        DSP::IAudioStream& output = block.outputs->Get(i);
        if (i < pluginOutputs) // does nothing if the plug-in has written directly to this output
            DSP::CopyStream(GetTarget(block, i), output, block.framesCount);
        else if (pluginOutputs == 1)
            DSP::CopyStream(GetTarget(block, 0), output, block.framesCount);
        else if (i < hostInputs)
            DSP::CopyStream(block.inputs->Get(i), output, block.framesCount);
        else
            DSP::CopyStream(DSP::CEmptyStream(), output, block.framesCount);
    }
}

// Sends the events for one part of the block. Those outside the block are moved to its start or end.
void CVSTAudioProcessor::SendMidiEvents(const Plugin::CProcessBlock& block, int32_t first, int32_t count) {
    const int32_t available = block.midiEvents ? std::min(block.midiEvents->GetCount(), VstMaxEvents) : 0;
    events_.numEvents = 0;
    for (int32_t i = 0; i < available; ++i) {
        const MIDI::IConstMIDIEvent& source = block.midiEvents->Get(i);
        const int32_t time = std::clamp(Core::ToInt32(source.GetTime()), 0, block.framesCount - 1);
        const bool isInThisPart = time >= first && time < first + count;
        if (!isInThisPart) continue;
        // Long system exclusive messages, for example, are skipped.
        constexpr int maxSize = sizeof(VstMidiEvent::midiData);
        const bool canBeSent = source.GetSize() > 0 && source.GetSize() <= maxSize;
        if (!canBeSent) continue;
        VstMidiEvent& target = midiEvents_[static_cast<size_t>(events_.numEvents)];
        target = {};
        target.type = kVstMidiType;
        target.byteSize = sizeof target;
        target.deltaFrames = time - first;
        std::copy_n(source.GetData(), source.GetSize(), target.midiData);
        ++events_.numEvents;
    }
    if (events_.numEvents > 0) Dispatch(effect_, effProcessEvents, 0, 0, &events_);
}

} // namespace Ardel::Audio::VSTHost
