#include "dsp/filter/FilterBypassManager.h"

#include "dsp/streams/StreamOperations.h"

#include <algorithm>

namespace Ardel::Audio::DSP {

namespace {
constexpr bool FreeMemory = !KeepMemory; // for SetCount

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
    const int32_t outputs = filter ? CountOutputs(*filter) : 0;
    workBuffers_.store.SetCount(std::max(inputs, outputs), KeepMemory);
    delayLines_.store.SetCount(inputs, FreeMemory);
    const bool isMaxKnown = maxFrames > 0;
    if (isMaxKnown)
        for (CDynamicAudioStream& buffer : workBuffers_.store)
            buffer.SetFramesCount(maxFrames);
    for (CDynamicAudioStream& line : delayLines_.store)
        line.SetFramesCount(latency_ + (isMaxKnown ? maxFrames : 0));
    ClearStreams(delayLines_);
    state_ = isActive_ ? On : Off;
    hasProcessed_ = false;
}

void CFilterBypassManager::UpdateFadeStep(double fadeTimeMs) {
    constexpr float withoutFade = 0;
    if (!(sampleRate_ > 0) || !(fadeTimeMs > 0)) { // also if a value is NaN
        fadeStep_ = withoutFade;
        state_ = isActive_ ? On : Off; // a running fade would never end
        return;
    }
    if (latency_ == 0) {
        fadeStep_ = withoutFade;
        return;
    }
    // A fade takes at least as long as the latency: the output's crossfade must not end before the input's
    // fade-in has passed through the filter.
    const auto latencyStep = static_cast<float>(1.0 / latency_);
    const auto timeStep = static_cast<float>(1 / (sampleRate_ * fadeTimeMs * 0.001f));
    fadeStep_ = std::min(latencyStep, timeStep);
}

void CFilterBypassManager::SetBypass(bool bypass) {
    const bool mustBeActive = !bypass;
    if (isActive_ == mustBeActive) return;
    isActive_ = mustBeActive;
    const bool isFading = state_ == InputFade || state_ == OutputCrossfade;
    if (isFading) return; // the fade now runs in the other direction
    if (fadeStep_ != 0 && hasProcessed_)
        EnterNextState(); // the states next to On and Off are fades
    else
        state_ = isActive_ ? On : Off;
}

// While the filter is being switched on, the next state is the next one of EState, otherwise the previous
// one.
void CFilterBypassManager::EnterNextState() {
    state_ = static_cast<EState>(isActive_ ? state_ + 1 : state_ - 1);
    fadePosition_ = isActive_ ? 0 : 1;
}

void CFilterBypassManager::Reset() { ClearStreams(delayLines_); }

// Returns the input, delayed by the filter's latency. With latency, the returned streams are longer than the
// block: their first framesCount frames are the delayed input, and the rest is kept for later blocks.
const IConstAudioStreams& CFilterBypassManager::DelayInput(const IConstAudioStreams& inputs,
                                                           int32_t framesCount) {
    latency_ = std::max(filter_->GetLatency(), 0);
    if (latency_ == 0) return inputs;
    const CEmptyStream silence(framesCount);
    for (int32_t i = 0; i < delayLines_.GetCount(); ++i) {
        CDynamicAudioStream& line = delayLines_.At(i);
        // Moves the line's last frames to its beginning, as many as the latency, and appends the new ones.
        // For example, with a latency of 3, the line 1 2 3 4 5 and the new frames 6 7 become 3 4 5 6 7.
        const int32_t oldCount = line.GetFramesCount();
        if (oldCount >= latency_)
            std::copy_n(line.GetBuffer() + oldCount - latency_, latency_, line.GetBuffer());
        line.SetFramesCount(latency_ + framesCount);
        // If the latency has grown, there may be too few earlier frames. They are replaced by silence.
        if (oldCount < latency_) std::fill_n(line.GetBuffer(), latency_, 0.0f);
        CAudioStream newFrames(line.GetBuffer(), latency_, framesCount, 1); // 1: the stride
        CopyStream(i < inputs.GetCount() ? inputs.Get(i) : silence, newFrames, framesCount);
    }
    return delayLines_;
}

IAudioStreams& CFilterBypassManager::ResizeWorkBuffers(int32_t count, int32_t framesCount) {
    workBuffers_.store.SetCount(count, KeepMemory);
    for (CDynamicAudioStream& buffer : workBuffers_.store)
        buffer.SetFramesCount(framesCount);
    return workBuffers_;
}

// Fades from `dry` to `wet`, or back while the filter is being switched off.
void CFilterBypassManager::Fade(const IConstAudioStreams& dry, const IConstAudioStreams& wet,
                                IAudioStreams& output, int32_t framesCount) {
    const float step = isActive_ ? fadeStep_ : -fadeStep_;
    const bool isStillFading = CrossfadeStreams(dry, wet, output, framesCount, fadePosition_, step);
    if (!isStillFading) EnterNextState();
}

void CFilterBypassManager::Process(const CFilterProcessData& data) {
    if (!filter_) return;
    hasProcessed_ = true;
    const int32_t frames = data.framesCount;
    const CEmptyStreams none(0, frames);
    const IConstAudioStreams& inputs = data.inputs ? *data.inputs : none;
    // The delay lines need every block, even if the delayed input isn't used now.
    const IConstAudioStreams& dry = DelayInput(inputs, frames);
    if (state_ == On) return filter_->Process(data);
    if (!data.outputs) return;

    CFilterProcessData workData = data; // with other buffers, because the filter isn't heard directly
    const int32_t inputsCount = CountInputs(*filter_), outputsCount = CountOutputs(*filter_);
    if (state_ == OutputCrossfade) {
        workData.outputs = &ResizeWorkBuffers(outputsCount, frames);
        filter_->Process(workData);
        return Fade(dry, workBuffers_, *data.outputs, frames);
    }
    if (state_ == InputFade) { // the filter replaces the faded input by its output, which isn't heard
        workData.outputs = &ResizeWorkBuffers(std::max(inputsCount, outputsCount), frames);
        workData.inputs = workData.outputs;
        Fade(CEmptyStreams(inputsCount, frames), inputs, workBuffers_, frames);
        filter_->Process(workData);
    } else { // Off: the filter gets silence, so that old echoes die away
        workData.outputs = &ResizeWorkBuffers(outputsCount, frames);
        workData.inputs = nullptr;
        filter_->ProcessTail(workData);
    }
    CopyStreams(dry, *data.outputs, frames);
}

// A filter that returns false may not have written to its outputs, which then still contain old samples.
bool CFilterBypassManager::ProcessTail(const CFilterProcessData& data) {
    if (filter_->ProcessTail(data)) return true;
    ClearStreams(*data.outputs);
    return false;
}

bool CFilterBypassManager::ProcessSilentInput(const CFilterProcessData& data) {
    if (!filter_ || !data.outputs) return false;
    hasProcessed_ = true;
    const int32_t frames = data.framesCount;
    const CEmptyStreams silence(CountInputs(*filter_), frames);
    const IConstAudioStreams& dry = DelayInput(silence, frames); // needed for every block, as in Process
    const bool isOutputFading = state_ == OutputCrossfade;
    // An active filter is heard directly, even if its input was being faded in. Silence pauses that fade.
    const bool isHeardDirectly = isActive_ && !isOutputFading;
    if (isHeardDirectly) return ProcessTail(data);

    // Even if only the original signal is heard, the filter's tail is processed, so that old echoes die away.
    CFilterProcessData workData = data;
    workData.outputs = &ResizeWorkBuffers(CountOutputs(*filter_), frames);
    const bool isTailPlaying = ProcessTail(workData);
    if (isOutputFading)
        Fade(dry, workBuffers_, *data.outputs, frames);
    else // the filter is off, or its input was being faded out
        CopyStreams(dry, *data.outputs, frames);
    return isTailPlaying;
}

} // namespace Ardel::Audio::DSP
