#pragma once

#include "dsp/filter/Filter.h"

namespace Ardel::Audio::DSP {

// Switches a filter on and off without clicks.
//
// A filter with latency is switched on in two steps: first its input is faded in; then its output is
// crossfaded with the original signal, which is delayed by the same latency. Switching off works the other
// way round. A filter without latency is switched without fades. While bypassed, the filter processes
// silence, so that old echoes die away.
class CFilterBypassManager {
public:
    CFilterBypassManager() = default;
    CFilterBypassManager(const CFilterBypassManager&) = delete;
    CFilterBypassManager& operator=(const CFilterBypassManager&) = delete;

    // Blocks of up to maxFrames are processed without allocating memory. Less than 1 means unknown.
    void Prepare(IFilter* filter, double sampleRate, int32_t maxFrames);
    void UpdateFadeStep(double fadeTimeMs); // to be called after Prepare
    void SetBypass(bool bypass);            // to be called between blocks
    void Reset();                           // clears the delayed original signal

    void Process(const CFilterProcessData& data);
    bool ProcessSilentInput(const CFilterProcessData& data); // returns whether the filter still sounds

private:
    enum EState { Off, InputFade, OutputCrossfade, On }; // switching a filter on passes through all of them

    const IConstAudioStreams& DelayInput(const IConstAudioStreams& inputs, int32_t framesCount);
    IAudioStreams& ResizeWorkBuffers(int32_t count, int32_t framesCount);
    bool ProcessTail(const CFilterProcessData& data);
    void EnterNextState();
    void Fade(const IConstAudioStreams& dry, const IConstAudioStreams& wet, IAudioStreams& output,
              int32_t framesCount);

    CDynamicAudioStreams workBuffers_; // for the filter's output while it is faded or not used
    CDynamicAudioStreams delayLines_;  // one for each input
    double sampleRate_ = 0;
    EState state_ = On;
    float fadePosition_ = 0; // level of the filter's input or output, whichever is being faded: 0 to 1
    float fadeStep_ = 0;     // per frame; 0: switches without fades
    bool isActive_ = true;   // false while the filter is bypassed or being switched off
    IFilter* filter_ = nullptr;
    int32_t latency_ = 0;
    bool hasProcessed_ = false; // since Prepare; if not, nothing has been heard yet, and no fade is needed
};

} // namespace Ardel::Audio::DSP
