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

// The plug-in may change its counts at any time.
int32_t CountOf(int32_t channels) { return std::clamp(channels, 0, MaxEffectChannels); }

// The room for an arrangement with its speakers.
std::vector<char> MakeSpeakers(int32_t count) {
    constexpr int32_t leastSpeakers = 8;
    const auto speakers = static_cast<size_t>(std::max(count, leastSpeakers));
    std::vector<char> room(sizeof(VstSpeakerArrangement) + speakers * sizeof(VstSpeakerProperties));
    auto& arrangement = *reinterpret_cast<VstSpeakerArrangement*>(room.data());
    arrangement.type = count == 0   ? kSpeakerArrEmpty
                       : count == 1 ? kSpeakerArrMono
                       : count == 2 ? kSpeakerArrStereo
                                    : kSpeakerArrUserDefined;
    arrangement.numChannels = count;
    auto* const first = reinterpret_cast<VstSpeakerProperties*>(&arrangement + 1);
    for (size_t i = 0; i < speakers; ++i)
        first[i].type = kSpeakerUndefined;
    return room;
}

bool CanBeHandedOver(const DSP::IAudioStream& stream) {
    return stream.GetConstBuffer() && stream.GetStride() == 1;
}

} // namespace

void CVSTAudioProcessor::CSide::SetCount(int32_t count) {
    pointers.resize(static_cast<size_t>(count));
    buffers.resize(static_cast<size_t>(count));
}

void CVSTAudioProcessor::CSide::SetFramesCount(int32_t count) {
    for (DSP::CDynamicAudioStream& buffer : buffers)
        buffer.SetFramesCount(count);
}

CVSTAudioProcessor::CVSTAudioProcessor(AEffect& effect, VstDispatcher host)
    : effect_(effect), params_(effect, host),
      processInfo_(CountOf(effect.numInputs), CountOf(effect.numOutputs)) {
    for (size_t i = 0; i < midiEvents_.size(); ++i)
        events_.events[i] = &midiEvents_[i];
    UpdateTimeInfo(timeInfo_, nullptr, sampleRate_);
    NameChannels();
    AllocateChannels(0);
    bypassesItself_ = CanDo(effect, "bypass");
    if (CanDo(effect, "receiveTimeInfo")) timeInfoWanted_ = true;
}

void CVSTAudioProcessor::NameChannels() {
    const auto name = [this](auto& channels, EEffectOpcode opcode) {
        for (int32_t i = 0; i < channels.GetCount(); ++i) {
            struct {
                VstPinProperties pin;
                char more[1024]; // for labels that are too long
            } properties{};
            if (!Dispatch(effect_, opcode, i, 0, &properties)) continue;
            properties.pin.label[sizeof properties.pin.label - 1] = 0;
            channels.At(i).SetName(properties.pin.label);
        }
    };
    name(processInfo_.inputs, effGetInputProperties);
    name(processInfo_.outputs, effGetOutputProperties);
}

// The lines of the delay serve the host's channels, of which there may be more than the plug-in has.
void CVSTAudioProcessor::AllocateChannels(int32_t hostOutputsCount) {
    constexpr int32_t usualOutputs = 2;
    inputs_.SetCount(CountOf(effect_.numInputs));
    outputs_.SetCount(CountOf(effect_.numOutputs));
    bypassDelay_.SetLineCount(std::max({usualOutputs, hostOutputsCount, bypassDelay_.GetLineCount(),
                                        CountOf(effect_.numInputs), CountOf(effect_.numOutputs)}));
    bypassDelay_.SetDelay(GetLatency());
    bypassDelay_.Clear();
}

int CVSTAudioProcessor::GetTailLength() {
    const VstIntPtr tail = Dispatch(effect_, effGetTailSize);
    return tail == 0 ? -1 : tail == 1 ? 0 : Core::ToInt32(static_cast<double>(tail));
}

int CVSTAudioProcessor::GetLatency() const {
    const int32_t longest = Core::ToInt32(sampleRate_ * LongestLatencySeconds);
    return std::clamp(effect_.initialDelay, 0, std::max(longest, 0));
}

void CVSTAudioProcessor::Initialize(double sampleRate, const Plugin::CProcessSettings& settings) {
    Suspend();
    if (sampleRate > 0) sampleRate_ = sampleRate; // unknown until the host plays
    Dispatch(effect_, effSetSampleRate, 0, 0, nullptr, static_cast<float>(sampleRate_));
    maxBlockSize_ = std::max(settings.maxBlockSize, 0);
    Dispatch(effect_, effSetBlockSize, 0, GetBlockSize());
    if (settings.inputsCount >= 0 && settings.outputsCount >= 0)
        SetSpeakerArrangement(std::min(settings.inputsCount, CountOf(effect_.numInputs)),
                              std::min(settings.outputsCount, CountOf(effect_.numOutputs)));
    Resume();
    AllocateChannels(settings.outputsCount);
    inputs_.SetFramesCount(GetBlockSize());
    outputs_.SetFramesCount(GetBlockSize());
}

void CVSTAudioProcessor::SetSpeakerArrangement(int32_t inputsCount, int32_t outputsCount) {
    std::vector<char> inputs = MakeSpeakers(inputsCount), outputs = MakeSpeakers(outputsCount);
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
    if (index >= 0 && index < params_.GetCount() && params_.At(index).IsThere())
        effect_.setParameter(&effect_, index, static_cast<float>(value));
}

void CVSTAudioProcessor::Process(const Plugin::CProcessBlock& block) {
    const int32_t hostOutputs = block.outputs ? block.outputs->GetCount() : 0;
    if (CountOf(effect_.numInputs) > static_cast<int32_t>(inputs_.pointers.size()) ||
        CountOf(effect_.numOutputs) > static_cast<int32_t>(outputs_.pointers.size()) ||
        hostOutputs > bypassDelay_.GetLineCount())
        AllocateChannels(hostOutputs);
    if (timeInfoWanted_) UpdateTimeInfo(timeInfo_, block.transport, sampleRate_);

    // One that has grown beyond all measure would read past the end of what it gets.
    const bool isTooWide = effect_.numInputs > MaxEffectChannels || effect_.numOutputs > MaxEffectChannels;
    if (!bypassesItself_ || isTooWide) {
        bypassDelay_.SetDelay(GetLatency());
        if (bypassed_ || isTooWide) {
            if (block.outputs) bypassDelay_.Process(block.inputs, *block.outputs, block.framesCount);
            return;
        }
        bypassDelay_.Feed(block.inputs, block.framesCount);
    }

    ConnectInputs(block);
    ConnectOutputs(block);
    const int32_t blockSize = GetBlockSize();
    for (int32_t first = 0; first < block.framesCount; first += blockSize) {
        const int32_t count = std::min(blockSize, block.framesCount - first);
        SendEvents(block, first, count);
        effect_.processReplacing(&effect_, inputs_.pointers.data(), outputs_.pointers.data(), count);
        for (CSide* const side : {&inputs_, &outputs_})
            for (float*& pointer : side->pointers)
                pointer += count;
    }
    ReturnOutputs(block);
}

// A single channel feeds all inputs.
void CVSTAudioProcessor::ConnectInputs(const Plugin::CProcessBlock& block) {
    const int32_t hostInputs = block.inputs ? block.inputs->GetCount() : 0;
    for (int32_t i = 0; i < static_cast<int32_t>(inputs_.pointers.size()); ++i) {
        const auto at = static_cast<size_t>(i);
        if (i < hostInputs && CanBeHandedOver(block.inputs->Get(i))) {
            // Plug-ins leave their inputs alone.
            inputs_.pointers[at] = const_cast<float*>(block.inputs->Get(i).GetConstBuffer());
            continue;
        }
        DSP::CDynamicAudioStream& buffer = inputs_.buffers[at];
        buffer.SetFramesCount(block.framesCount);
        const DSP::CEmptyStream silence;
        const DSP::IAudioStream* source = &silence;
        if (i < hostInputs)
            source = &block.inputs->Get(i);
        else if (hostInputs == 1)
            source = &block.inputs->Get(0);
        DSP::CopyStream(*source, buffer, block.framesCount);
        inputs_.pointers[at] = buffer.GetBuffer();
    }
}

void CVSTAudioProcessor::ConnectOutputs(const Plugin::CProcessBlock& block) {
    const int32_t hostOutputs = block.outputs ? block.outputs->GetCount() : 0;
    for (int32_t i = 0; i < static_cast<int32_t>(outputs_.pointers.size()); ++i) {
        const auto at = static_cast<size_t>(i);
        if (i < hostOutputs && block.outputs->Get(i).GetBuffer() && block.outputs->Get(i).GetStride() == 1) {
            outputs_.pointers[at] = block.outputs->Get(i).GetBuffer();
            continue;
        }
        outputs_.buffers[at].SetFramesCount(block.framesCount);
        outputs_.pointers[at] = outputs_.buffers[at].GetBuffer();
    }
}

// What the plug-in has not written itself. A single output goes to all channels.
void CVSTAudioProcessor::ReturnOutputs(const Plugin::CProcessBlock& block) {
    const int32_t hostInputs = block.inputs ? block.inputs->GetCount() : 0;
    const int32_t hostOutputs = block.outputs ? block.outputs->GetCount() : 0;
    const auto count = static_cast<int32_t>(outputs_.pointers.size());
    for (int32_t i = 0; i < hostOutputs; ++i) {
        DSP::IAudioStream& output = block.outputs->Get(i);
        if (i < count) {
            if (output.GetStride() != 1)
                DSP::CopyStream(outputs_.buffers[static_cast<size_t>(i)], output, block.framesCount);
        } else if (count == 1) {
            const bool isDirect = block.outputs->Get(0).GetBuffer() && block.outputs->Get(0).GetStride() == 1;
            const DSP::IAudioStream& only = outputs_.buffers[0];
            DSP::CopyStream(isDirect ? block.outputs->Get(0) : only, output, block.framesCount);
        } else if (i < hostInputs) {
            DSP::CopyStream(block.inputs->Get(i), output, block.framesCount);
        } else {
            DSP::CopyStream(DSP::CEmptyStream(), output, block.framesCount);
        }
    }
}

// Those of a part of the block; the first part takes what is early, the last one what is late.
void CVSTAudioProcessor::SendEvents(const Plugin::CProcessBlock& block, int32_t first, int32_t count) {
    const int32_t available = block.midiEvents ? std::min(block.midiEvents->GetCount(), VstMaxEvents) : 0;
    events_.numEvents = 0;
    for (int32_t i = 0; i < available; ++i) {
        const MIDI::IConstMIDIEvent& source = block.midiEvents->Get(i);
        const int32_t time = std::clamp(Core::ToInt32(source.GetTime()), 0, block.framesCount - 1);
        VstMidiEvent& event = midiEvents_[static_cast<size_t>(events_.numEvents)];
        if (time < first || time >= first + count || source.GetSize() <= 0 ||
            source.GetSize() > static_cast<int>(sizeof event.midiData))
            continue;
        event = {};
        event.type = kVstMidiType;
        event.byteSize = sizeof event;
        event.deltaFrames = time - first;
        std::copy_n(source.GetData(), source.GetSize(), event.midiData);
        ++events_.numEvents;
    }
    if (events_.numEvents > 0) Dispatch(effect_, effProcessEvents, 0, 0, &events_);
}

} // namespace Ardel::Audio::VSTHost
