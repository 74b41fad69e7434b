#pragma once

#include "dxwrapper/DXSampleBuffer.h"
#include "dxwrapper/MediaParams.h"
#include "plugin/AudioPluginInternals.h"

#include <array>

namespace Ardel::Audio::DX {

// The part of the filter that processes sound. It converts the host's sample formats, and turns automation
// into parameter ramps for the effect. The filter holds its lock during processing.
class CDXPlugProcessor {
public:
    static constexpr int MaxChannels = 2;

    explicit CDXPlugProcessor(Plugin::CAudioPluginDefinition definition);
    CDXPlugProcessor(const CDXPlugProcessor&) = delete;
    CDXPlugProcessor& operator=(const CDXPlugProcessor&) = delete;
    virtual ~CDXPlugProcessor();

    void Connect(CUnknown& filter); // the filter calls this in its constructor, when all its members exist
    void Close();                   // the filter must call this first in its destructor

    void InitializeState(); // loads the default settings of a new instance
    HRESULT CheckChannelCount(const WAVEFORMATEX& format);
    HRESULT CheckTransformChannels(const WAVEFORMATEX& input, const WAVEFORMATEX& output);
    void SetInputFormat(const WAVEFORMATEX& format); // also sets the automation's sample rate
    void SetOutputFormat(const WAVEFORMATEX& format) { outputFormat_ = format; }
    const WAVEFORMATEX& GetInputFormat() const { return inputFormat_; }
    const WAVEFORMATEX& GetOutputFormat() const { return outputFormat_; }
    bool IsInPlace() const; // whether the input's buffers are modified and passed on, instead of new ones

    void StartStreaming(int32_t maxFrames); // the length of the longest buffer; -1: unknown
    void StopStreaming();

    // Processes the next part of a buffer, which has `framesLeft` frames from here to its end. `input` and
    // `output` may be the same part of one sample. If `input` is null, writes the effect's tail. Returns
    // S_FALSE if no more output will come.
    HRESULT Process(int64_t position, int64_t framesLeft, CDXSampleBuffer* input, CDXSampleBuffer& output);
    void PublishOutputParams(); // must be called after each buffer

    bool AddMIDIEvent(const MIDI::IConstMIDIEvent& event); // for the next Process; false: too many events

    Plugin::CAudioPluginInternals& GetInternals() { return internals_; }
    CMediaParams& GetMediaParams() const { return *mediaParams_; }
    CDXParamsAdapter& GetInputParams() const { return mediaParams_->GetInputs(); }

    virtual const DSP::ITransportInfo& GetTransportInfo() const = 0;
    // To be called before one or more buffers, which have up to `maxFrames` frames in total. This may call
    // the host, so the filter's locks must not be held.
    virtual void UpdatePendingCCEvents(int32_t maxFrames) = 0;
    virtual void ProcessPendingCCEvents(int32_t frames) = 0; // `frames`: the length of the next buffer
    virtual void SendOutputCC(int32_t output) = 0; // sends the output's new value over MIDI, if enabled

private:
    // Edits that are made while a state is loaded are reported to the host afterwards, because it may respond
    // by saving the state, which must be complete then.
    class CInternals final : public Plugin::CAudioPluginInternals {
    public:
        using CAudioPluginInternals::CAudioPluginInternals;
        void SetFilter(CUnknown& filter) { filter_ = &filter; }
        std::unique_ptr<Plugin::CLoadingGuard> BeginLoading() override;
        std::shared_ptr<void> KeepPluginAlive() const override;

    private:
        CUnknown* filter_ = nullptr;
    };

    int32_t FindIOConfiguration();
    struct CFloatBuffers {
        float* input = nullptr;
        float* output = nullptr;
    };
    CFloatBuffers ConvertToFloat(BYTE* input, int32_t inputCount, BYTE* output, int32_t outputCount);
    void ConvertFromFloat(const float* samples, BYTE* output, int32_t count) const;
    DSP::CFilterPropertiesVariations* PrepareParamRamps(int32_t frames, int32_t framesLeft);
    bool AddCurves(int32_t frames);
    bool AddCurve(int32_t param, int32_t frames);
    bool UpdateTail(const float* output, int32_t samplesCount);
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
    std::vector<float> inputBuffer_;  // used only if the input's samples aren't floats
    std::vector<float> outputBuffer_; // used only if the output's samples aren't floats
    CoreUtilities::TDynamicCollection<MIDI::CMIDIEvent, MIDI::IConstMIDIEvent,
                                      Containers::IConstVector<MIDI::IConstMIDIEvent>>
        midiEvents_;
    int64_t silentFrames_ = 0; // since the last sound in the input
    struct {
        int64_t frames = 0;      // since the end of the input
        int64_t quietFrames = 0; // since the last sound in the output
    } endlessTail_;
};

} // namespace Ardel::Audio::DX
