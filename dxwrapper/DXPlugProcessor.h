#pragma once

#include "dxwrapper/DXSampleBuffer.h"
#include "dxwrapper/MediaParams.h"
#include "plugin/AudioPluginInternals.h"

#include <array>

namespace Ardel::Audio::DX {

// The plug-in between the host's formats and automation: the part of the filter that does
// the processing. The filter calls it under its lock and adds the soft synth's share.
class CDXPlugProcessor {
public:
    static constexpr int MaxChannels = 2;

    explicit CDXPlugProcessor(Plugin::CAudioPluginDefinition definition);
    CDXPlugProcessor(const CDXPlugProcessor&) = delete;
    CDXPlugProcessor& operator=(const CDXPlugProcessor&) = delete;
    virtual ~CDXPlugProcessor();

    void Connect(CUnknown& filter); // once that can answer for its interfaces
    void Close();                   // first of all in the filter's destructor

    void InitializeState(); // as a new instance starts
    HRESULT CheckChannelCount(const WAVEFORMATEX& format);
    HRESULT CheckTransformChannels(const WAVEFORMATEX& input, const WAVEFORMATEX& output);
    void SetInputFormat(const WAVEFORMATEX& format); // with the sample rate of the automation
    void SetOutputFormat(const WAVEFORMATEX& format) { outputFormat_ = format; }
    const WAVEFORMATEX& GetInputFormat() const { return inputFormat_; }
    const WAVEFORMATEX& GetOutputFormat() const { return outputFormat_; }
    bool IsInPlace() const; // the host's input buffers are changed and passed on

    void StartStreaming(int32_t maxFrames); // the longest buffer to come; -1: unknown
    void StopStreaming();

    // One piece of a buffer that has so many frames left; the output may be the input. Without
    // input the effect's tail comes out, and S_FALSE when that has ended.
    HRESULT Process(int64_t position, int64_t framesLeft, CDXSampleBuffer* input, CDXSampleBuffer& output);
    void PublishOutputParams(); // after each buffer

    bool AddMIDIEvent(const MIDI::IConstMIDIEvent& event); // for the next piece; false when full

    Plugin::CAudioPluginInternals& GetInternals() { return internals_; }
    CMediaParams& GetMediaParams() const { return *mediaParams_; }
    CDXParamsAdapter& GetInputParams() const { return mediaParams_->GetInputs(); }

    // The soft synth's.
    virtual const DSP::ITransportInfo& GetTransportInfo() const = 0;
    virtual void ProcessPendingCCEvents(int32_t frames) = 0; // those of the coming buffer
    virtual void SendOutputCC(int32_t output) = 0;           // its present value

private:
    // What a load changes is told at its end, since the host may store the state as soon as it hears of an
    // edit.
    class CInternals final : public Plugin::CAudioPluginInternals {
    public:
        using CAudioPluginInternals::CAudioPluginInternals;
        void SetFilter(CUnknown& filter) { filter_ = &filter; }
        std::unique_ptr<Plugin::CLoadingGuard> BeginLoading() override;
        std::shared_ptr<void> KeepPlugin() const override;

    private:
        CUnknown* filter_ = nullptr;
    };

    struct CFloatBuffers {
        float* input = nullptr;
        float* output = nullptr;
    };
    CFloatBuffers ConvertToFloat(BYTE* input, int32_t inputCount, BYTE* output, int32_t outputCount);
    void ConvertFromFloat(const float* samples, BYTE* output, int32_t count) const;
    DSP::CFilterPropertiesVariations* PrepareParamRamps(int32_t frames, int32_t framesLeft);
    bool HasTailEnded(const float* output, int32_t samplesCount);
    void OnPublish();

    WAVEFORMATEX inputFormat_ = {};
    WAVEFORMATEX outputFormat_ = {};
    CInternals internals_;
    const ComPtr<CMediaParams> mediaParams_;
    CDXParamsAdapter& inputParams_ = mediaParams_->GetInputs();
    CConstDXParamsAdapter& outputParams_ = mediaParams_->GetOutputs();
    Core::TCommand<CDXPlugProcessor> publish_{this, &CDXPlugProcessor::OnPublish};

    std::array<DSP::CAudioStream, MaxChannels> inputStreams_;
    std::array<DSP::CAudioStream, MaxChannels> outputStreams_;
    std::vector<float> inputBuffer_; // both for hosts that do not stream floats
    std::vector<float> outputBuffer_;
    CoreUtilities::TDynamicCollection<MIDI::CMIDIEvent, MIDI::IConstMIDIEvent,
                                      Containers::IConstVector<MIDI::IConstMIDIEvent>>
        midiEvents_;
    int64_t silentFrames_ = 0; // since there was sound in the input
    struct {
        int64_t frames = 0;
        int64_t quietFrames = 0; // at its end
    } tail_;                     // since the end of the stream, where the effect doesn't know how long it is
};

} // namespace Ardel::Audio::DX
