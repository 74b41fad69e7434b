#include "dsp/filter/FilterBypassManager.h"

#include "dsp/streams/StreamOperations.h"

#include <algorithm>
#include <cmath>

namespace Ardel::Audio::DSP {

namespace {
int32_t CountInputs(const IFilter& filter) {
    const IIOConfiguration* const configuration = filter.GetCurrentIOConfiguration();
    return configuration ? configuration->GetInputs().GetCount() : 0;
}

int32_t CountOutputs(const IFilter& filter) {
    const IIOConfiguration* const configuration = filter.GetCurrentIOConfiguration();
    return configuration ? configuration->GetOutputs().GetCount() : 0;
}
} // namespace

void CFilterBypassManager::Prepare(IFilter* filter, double sampleRate, int32_t maxFrames) {
    filter_ = filter;
    sampleRate_ = sampleRate;
    latency_ = filter ? std::max(filter->GetLatency(), 0) : 0;
    const int32_t inputs = filter ? CountInputs(*filter) : 0;
    workBuffers_.store.SetCount(std::max(inputs, filter ? CountOutputs(*filter) : 0), false);
    delayLines_.store.SetCount(inputs, true);
    maxFrames = std::max(maxFrames, 0);
    if (maxFrames > 0)
        for (CDynamicAudioStream& buffer : workBuffers_.store)
            buffer.SetFramesCount(maxFrames);
    for (CDynamicAudioStream& line : delayLines_.store)
        line.SetFramesCount(maxFrames + latency_);
    ClearStreams(delayLines_);
    state_ = Settled;
    position_ = active_ ? 1 : 0;
    isHeard_ = false;
}

void CFilterBypassManager::UpdateFadeStep(double fadeTimeMs) {
    if (!(sampleRate_ > 0) || !(fadeTimeMs > 0)) {
        step_ = 0;
        state_ = Settled;
        return;
    }
    // The input's fade must outlast the latency, or its end would be heard.
    const float latencyStep = latency_ >= 1 ? static_cast<float>(1.0 / latency_) : 0;
    const float timeStep = static_cast<float>(1 / (sampleRate_ * fadeTimeMs * 0.001f));
    step_ = std::min(latencyStep, timeStep);
    if (!active_) step_ = -step_;
}

void CFilterBypassManager::SetBypass(bool bypass) {
    if (active_ != bypass) return;
    active_ = !bypass;
    step_ = -step_;
    if (step_ == 0 || !isHeard_ || state_ != Settled) return; // a running fade turns round
    state_ = active_ ? InputFade : OutputCrossfade;
    position_ = active_ ? 0 : 1;
    step_ = active_ ? std::fabs(step_) : -std::fabs(step_);
}

void CFilterBypassManager::Reset() { ClearStreams(delayLines_); }

// The dry signal in time with the filter's output.
const IConstAudioStreams& CFilterBypassManager::DelayInput(const IConstAudioStreams& inputs,
                                                           int32_t framesCount) {
    latency_ = std::max(filter_->GetLatency(), 0);
    if (latency_ == 0) return inputs;
    const CEmptyStream silence(framesCount);
    for (int32_t i = 0; i < delayLines_.GetCount(); ++i) {
        CDynamicAudioStream& line = delayLines_.At(i);
        const int32_t held = line.GetFramesCount();
        if (held >= latency_) std::copy_n(line.GetBuffer() + held - latency_, latency_, line.GetBuffer());
        line.SetFramesCount(latency_ + framesCount);
        if (held < latency_) std::fill_n(line.GetBuffer(), latency_, 0.0f);
        CAudioStream end(line.GetBuffer(), latency_, framesCount, 1);
        CopyStream(i < inputs.GetCount() ? inputs.Get(i) : silence, end, framesCount);
    }
    return delayLines_;
}

IAudioStreams& CFilterBypassManager::SizeWorkBuffers(int32_t count, int32_t framesCount) {
    workBuffers_.store.SetCount(count, false);
    for (CDynamicAudioStream& buffer : workBuffers_.store)
        buffer.SetFramesCount(framesCount);
    return workBuffers_;
}

void CFilterBypassManager::CrossfadeOutput(const IConstAudioStreams& dry, const CFilterProcessData& data) {
    if (CrossfadeStreams(dry, workBuffers_, *data.outputs, data.framesCount, position_, step_)) return;
    state_ = step_ < 0 ? InputFade : Settled;
    if (step_ < 0) position_ = 1;
}

void CFilterBypassManager::Process(const CFilterProcessData& data) {
    if (!filter_) return;
    isHeard_ = true;
    const int32_t frames = data.framesCount;
    const CEmptyStreams none(0, frames);
    const IConstAudioStreams& inputs = data.inputs ? *data.inputs : none;
    const IConstAudioStreams& dry = DelayInput(inputs, frames);
    if (state_ == Settled && active_) {
        filter_->Process(data);
        return;
    }
    if (!data.outputs) return;
    CFilterProcessData hidden = data;
    if (state_ == Settled) {
        hidden.inputs = nullptr;
        hidden.outputs = &SizeWorkBuffers(CountOutputs(*filter_), frames);
        filter_->ProcessTail(hidden);
        CopyStreams(dry, *data.outputs, frames);
    } else if (state_ == OutputCrossfade) {
        hidden.outputs = &SizeWorkBuffers(CountOutputs(*filter_), frames);
        filter_->Process(hidden);
        CrossfadeOutput(dry, data);
    } else {
        const int32_t count = CountInputs(*filter_);
        hidden.outputs = &SizeWorkBuffers(std::max(count, CountOutputs(*filter_)), frames);
        hidden.inputs = hidden.outputs;
        if (!CrossfadeStreams(CEmptyStreams(count, frames), inputs, *hidden.outputs, frames, position_,
                              step_)) {
            state_ = step_ < 0 ? Settled : OutputCrossfade;
            if (step_ >= 0) position_ = 0;
        }
        filter_->Process(hidden);
        CopyStreams(dry, *data.outputs, frames);
    }
}

// An effect that says it is silent may leave in its buffer what was there before.
bool CFilterBypassManager::ProcessTail(const CFilterProcessData& data) {
    if (filter_->ProcessTail(data)) return true;
    ClearStreams(*data.outputs);
    return false;
}

bool CFilterBypassManager::ProcessSilentInput(const CFilterProcessData& data) {
    if (!filter_ || !data.outputs) return false;
    isHeard_ = true;
    const int32_t frames = data.framesCount;
    const CEmptyStreams silence(CountInputs(*filter_), frames);
    const IConstAudioStreams& dry = DelayInput(silence, frames);
    if (state_ != OutputCrossfade && active_) return ProcessTail(data);

    CFilterProcessData hidden = data;
    hidden.outputs = &SizeWorkBuffers(CountOutputs(*filter_), frames);
    const bool sounds = ProcessTail(hidden);
    if (state_ == OutputCrossfade)
        CrossfadeOutput(dry, data);
    else
        CopyStreams(dry, *data.outputs, frames);
    return sounds;
}

} // namespace Ardel::Audio::DSP
