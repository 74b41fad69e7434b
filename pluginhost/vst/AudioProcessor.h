// Processes sound with a hosted VST 2 plug-in. Converts the audio streams, the MIDI events and the song
// position to the form that the plug-in expects.
#pragma once

#include "pluginhost/AudioPlugin.h"
#include "pluginhost/vst/BypassDelay.h"
#include "pluginhost/vst/HostParams.h"

#include <array>
#include <atomic>
#include <vector>

namespace Ardel::Audio::VSTHost {

// The plug-in must be open whenever a function other than the destructor is called.
class CVSTAudioProcessor : public virtual Plugin::IAudioProcessor {
public:
    static constexpr int32_t DefaultBlockSize = 1024; // used if the host's block size is unknown

    CVSTAudioProcessor(AEffect& effect, VstDispatcher host);

    const DSP::IProcessInfo& GetProcessInfo() const override { return processInfo_; }
    int GetTailLength() override;
    int GetLatency() const override; // at most 10 seconds, whatever the plug-in reports
    void Initialize(double sampleRate, const Plugin::CProcessSettings& settings) override;
    void Resume() override;
    void Process(const Plugin::CProcessBlock& block) override;
    void Suspend() override;
    bool SetBypass(bool bypass) override;
    bool IsBypassed() const override { return bypassed_; }
    const CVSTHostParamsAdapter& GetParams() const override { return params_; }
    CVSTHostParamsAdapter& GetParams() override { return params_; }
    void SetParameter(int index, double value) override;

    // The plug-in calls these through HostCallback, on any thread.
    double GetSampleRate() const { return sampleRate_; }
    int32_t GetBlockSize() const { return maxBlockSize_ > 0 ? maxBlockSize_.load() : DefaultBlockSize; }
    VstTimeInfo* RequestTimeInfo() {
        timeInfoWanted_ = true; // from now on, Process updates it
        return &timeInfo_;
    }

private:
    // The plug-in's inputs or outputs. Each pointer points to the samples of one of the host's streams or, if
    // the plug-in can't use these directly, to those in the buffer with the same index.
    struct CChannels {
        void SetCount(int32_t count);
        void SetFramesCount(int32_t count);
        std::vector<float*> pointers;
        std::vector<DSP::CDynamicAudioStream> buffers;
    };

    void ReadChannelNames();
    void AllocateChannels(int32_t hostOutputsCount);
    void SetSpeakerArrangement(int32_t inputsCount, int32_t outputsCount);
    void ConnectInputs(const Plugin::CProcessBlock& block);
    DSP::IAudioStream& GetTarget(const Plugin::CProcessBlock& block, int32_t output);
    void ConnectOutputs(const Plugin::CProcessBlock& block);
    void CompleteOutputs(const Plugin::CProcessBlock& block);
    void SendMidiEvents(const Plugin::CProcessBlock& block, int32_t first, int32_t count);

    AEffect& effect_;
    CVSTHostParamsAdapter params_;
    DSP::CProcessInfo processInfo_;
    std::atomic<double> sampleRate_ = 44100;
    std::atomic<int32_t> maxBlockSize_ = -1;
    CChannels inputs_;
    CChannels outputs_;
    CBypassDelay bypassDelay_;
    std::array<VstMidiEvent, VstMaxEvents> midiEvents_{};
    VstEvents events_{};
    VstTimeInfo timeInfo_{};
    bool resumed_ = false;
    std::atomic<bool> bypassed_ = false;
    bool bypassesItself_ = false;
    std::atomic<bool> timeInfoWanted_ = false;
};

} // namespace Ardel::Audio::VSTHost
