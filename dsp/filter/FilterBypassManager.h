#pragma once

#include "dsp/filter/Filter.h"

namespace Ardel::Audio::DSP {

// Switches a filter on and off without clicks.
//
// A filter with latency is faded: its output is crossfaded with the input delayed by that
// latency, and before its output is used, or after, its own input is faded in or out. One
// without latency switches at once. While bypassed it runs on without input, so that old
// echoes die away.
class CFilterBypassManager {
public:
    CFilterBypassManager() = default;
    CFilterBypassManager(const CFilterBypassManager&) = delete;
    CFilterBypassManager& operator=(const CFilterBypassManager&) = delete;

    // Blocks up to maxFrames will not allocate; less than 1: unknown.
    void Prepare(IFilter* filter, double sampleRate, int32_t maxFrames);
    void UpdateFadeStep(double fadeTimeMs); // after Prepare
    void SetBypass(bool bypass);            // before a block
    void Reset();                           // forgets what was played

    void Process(const CFilterProcessData& data);
    bool ProcessSilentInput(const CFilterProcessData& data); // whether the filter still sounds

private:
    enum EState { InputFade, OutputCrossfade, Settled };

    const IConstAudioStreams& DelayInput(const IConstAudioStreams& inputs, int32_t framesCount);
    IAudioStreams& SizeWorkBuffers(int32_t count, int32_t framesCount);
    bool ProcessTail(const CFilterProcessData& data);
    void CrossfadeOutput(const IConstAudioStreams& dry, const CFilterProcessData& data);

    CDynamicAudioStreams workBuffers_; // for a filter whose output is not delivered directly
    CDynamicAudioStreams delayLines_;  // one for each input
    double sampleRate_ = 0;
    EState state_ = Settled;
    float position_ = 0;
    float step_ = 0;     // a frame; 0: no fades
    bool active_ = true; // where it is, or is going to
    IFilter* filter_ = nullptr;
    int32_t latency_ = 0;
    bool isHeard_ = false; // since Prepare: nothing else needs a fade
};

} // namespace Ardel::Audio::DSP
