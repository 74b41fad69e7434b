// The sound of a hosted plug-in: gives it the blocks, the notes and the song position in the form that
// it expects, whatever the host streams.
#pragma once

#include "pluginhost/AudioPlugin.h"
#include "pluginhost/vst/BypassDelay.h"
#include "pluginhost/vst/HostParams.h"

#include <array>
#include <atomic>
#include <vector>

namespace Ardel::Audio::VSTHost {

// The plug-in is open, and stays so for as long as anything but the destructor is called.
class CVSTAudioProcessor : public virtual Plugin::IAudioProcessor {
public:
    static constexpr int32_t DefaultBlockSize = 1024; // where the host does not know its own

    CVSTAudioProcessor(AEffect& effect, VstDispatcher host);

    const DSP::IProcessInfo& GetProcessInfo() const override { return processInfo_; }
    int GetTailLength() override;
    int GetLatency() const override; // ten seconds at most
    void Initialize(double sampleRate, const Plugin::CProcessSettings& settings) override;
    void Resume() override;
    void Process(const Plugin::CProcessBlock& block) override;
    void Suspend() override;
    bool SetBypass(bool bypass) override;
    bool IsBypassed() const override { return bypassed_; }
    const CVSTHostParamsAdapter& GetParams() const override { return params_; }
    CVSTHostParamsAdapter& GetParams() override { return params_; }
    void SetParameter(int index, double value) override;

    // What the plug-in asks for, on any thread.
    double GetSampleRate() const { return sampleRate_; }
    int32_t GetBlockSize() const { return maxBlockSize_ > 0 ? maxBlockSize_.load() : DefaultBlockSize; }
    VstTimeInfo* AskForTimeInfo() {
        timeInfoWanted_ = true;
        return &timeInfo_;
    }

private:
    // The channels of one side. Each has a buffer of its own for what can't be handed over directly.
    struct CSide {
        void SetCount(int32_t count);
        void SetFramesCount(int32_t count);
        std::vector<float*> pointers;
        std::vector<DSP::CDynamicAudioStream> buffers;
    };

    void NameChannels();
    void AllocateChannels(int32_t hostOutputsCount);
    void SetSpeakerArrangement(int32_t inputsCount, int32_t outputsCount);
    void ConnectInputs(const Plugin::CProcessBlock& block);
    void ConnectOutputs(const Plugin::CProcessBlock& block);
    void ReturnOutputs(const Plugin::CProcessBlock& block);
    void SendEvents(const Plugin::CProcessBlock& block, int32_t first, int32_t count);

    AEffect& effect_;
    CVSTHostParamsAdapter params_;
    DSP::CProcessInfo processInfo_;
    std::atomic<double> sampleRate_ = 44100;
    std::atomic<int32_t> maxBlockSize_ = -1;
    CSide inputs_;
    CSide outputs_;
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
