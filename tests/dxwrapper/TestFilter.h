// A minimal filter, in which CBufferPipeline passes the host's buffers to an effect.
#pragma once

#include "dxwrapper/BufferPipeline.h"
#include "platform/streaming/BaseFilter.h"

#include <optional>

namespace Ardel::Audio::DX {

class CNoTransport : public DSP::ITransportInfo {
public:
    double GetTempo() const override { return 0; }
    int GetTimeSignatureNumerator() const override { return 0; }
    int GetTimeSignatureDenominator() const override { return 0; }
    bool IsPlaying() const override { return false; }
    bool IsLooping() const override { return false; }
    bool IsRecording() const override { return false; }
    int64_t GetSamplePosition() const override { return 0; }
    double GetSecondsPosition() const override { return 0; }
    double GetQuarterNotePosition() const override { return 0; }
    double GetBarStart() const override { return 0; }
    double GetLoopStart() const override { return 0; }
    double GetLoopEnd() const override { return 0; }
    int GetFrameTimeFormat() const override { return 0; }
    double GetFrameTimeOffset() const override { return 0; }
};

class CTestFilter final : public CDXPlugProcessor, public CBaseFilter {
public:
    explicit CTestFilter(std::unique_ptr<DSP::IFilter> effect)
        : CDXPlugProcessor(Define(std::move(effect))), CBaseFilter(nullptr, lock_, GUID{}) {
        Connect(*this);
    }
    ~CTestFilter() override { Close(); }

    int GetPinCount() override { return 2; }
    CBasePin* GetPin(int index) override {
        return index == 0 ? static_cast<CBasePin*>(&input_) : index == 1 ? &output_ : nullptr;
    }
    HRESULT Pause() override {
        const std::lock_guard hold(lock_);
        const bool wasStopped = IsStopped();
        pipeline.ResetPosition();
        const HRESULT result = CBaseFilter::Pause();
        if (wasStopped && SUCCEEDED(result)) StartStreaming(maxFrames);
        return result;
    }
    HRESULT Stop() override {
        const std::scoped_lock hold(pipeline.GetStreamLock(), lock_);
        const HRESULT result = CBaseFilter::Stop();
        StopStreaming();
        return result;
    }

    const DSP::ITransportInfo& GetTransportInfo() const override { return transport_; }
    void UpdatePendingCCEvents(int32_t) override {}
    void ProcessPendingCCEvents(int32_t) override {}
    void SendOutputCC(int32_t) override {}

    std::optional<CMediaType> outputType; // by default, the type of the input
    int32_t outputFrames = 512;           // the size of each output buffer
    int32_t maxFrames = 9600;

protected:
    HRESULT NonDelegatingQueryInterface(const GUID& wanted, void** object) override {
        if (GetMediaParams().GetOwnInterface(wanted, object)) return S_OK;
        return CBaseFilter::NonDelegatingQueryInterface(wanted, object);
    }

private:
    static Plugin::CAudioPluginDefinition Define(std::unique_ptr<DSP::IFilter> effect) {
        effect->Initialize(44100, {});
        Plugin::CAudioPluginDefinition definition;
        definition.effect = std::move(effect);
        return definition;
    }
    static const WAVEFORMATEX& GetFormat(const CMediaType& type) {
        return *reinterpret_cast<const WAVEFORMATEX*>(type.pbFormat);
    }

    struct CInput final : CBaseInputPin {
        explicit CInput(CTestFilter& owner) : CBaseInputPin(owner, owner.lock_, u"Input"), owner(owner) {}
        HRESULT CheckMediaType(const CMediaType&) override { return S_OK; }
        HRESULT SetMediaType(const CMediaType& type) override {
            owner.SetInputFormat(GetFormat(type));
            return CBaseInputPin::SetMediaType(type);
        }
        HRESULT Receive(IMediaSample* sample) override { return owner.pipeline.Receive(sample); }
        HRESULT EndOfStream() override { return owner.pipeline.EndOfStream(); }
        CTestFilter& owner;
    };
    struct COutput final : CBaseOutputPin {
        explicit COutput(CTestFilter& owner) : CBaseOutputPin(owner, owner.lock_, u"Output"), owner(owner) {}
        HRESULT CheckMediaType(const CMediaType&) override { return S_OK; }
        HRESULT GetMediaType(int position, CMediaType& type) override {
            if (position > 0) return 1;
            type = owner.outputType.value_or(owner.input_.GetConnectionType());
            return S_OK;
        }
        HRESULT SetMediaType(const CMediaType& type) override {
            owner.SetOutputFormat(GetFormat(type));
            return CBaseOutputPin::SetMediaType(type);
        }
        HRESULT DecideBufferSize(IMemAllocator& allocator, ALLOCATOR_PROPERTIES& request) override {
            request.cBuffers = 16;
            request.cbBuffer = owner.outputFrames * owner.GetOutputFormat().nBlockAlign;
            const ALLOCATOR_PROPERTIES wanted = request;
            return allocator.SetProperties(&wanted, &request);
        }
        CTestFilter& owner;
    };

    CCritSec lock_;
    CInput input_{*this};
    COutput output_{*this};
    CNoTransport transport_;

public:
    CBufferPipeline pipeline{lock_, *this, output_};
};

} // namespace Ardel::Audio::DX
