#pragma once

#include "dxwrapper/DXCustomData.h"
#include "dxwrapper/DXPlugPins.h"
#include "dxwrapper/DXTransportInfo.h"
#include "platform/com/PropertyPage.h"
#include "platform/streaming/FilterPresets.h"
#include "platform/streaming/PersistStream.h"

namespace Ardel::Audio::DX {

// The object that the host creates to use the plug-in: an audio filter with one input and one output. The
// host can automate its parameters, save its state in projects, and use it as a software synthesizer.
class CDXPlug final : public CDXPlugProcessor,
                      public CBaseFilter,
                      public ISpecifyPropertyPages,
                      public CPersistStream,
                      public IStaticFilterPreset,
                      public IDXCustomData {
public:
    // `setup` must outlive the filter.
    CDXPlug(IUnknown* outer, const AMOVIESETUP_FILTER& setup, const GUID& pageClassId, bool isSoftSynth,
            Plugin::CAudioPluginDefinition definition);
    ~CDXPlug() override;
    DECLARE_IUNKNOWN

    HRESULT CheckMediaType(const CMediaType& type);
    HRESULT CheckTransform(const CMediaType& input, const CMediaType& output);
    HRESULT SetMediaType(PIN_DIRECTION direction, const CMediaType& type);
    int32_t GetMaxFrames(); // the capacity of the input's buffers; -1: unknown
    CDXPlugOutputPin& GetOutputPin() { return outputPin_; }
    CBufferPipeline& GetBufferPipeline() { return pipeline_; }

    int GetPinCount() override { return 2; }
    CBasePin* GetPin(int index) override;
    const AMOVIESETUP_FILTER* GetSetupData() override { return &setup_; }
    HRESULT GetClassID(GUID* classId) override { return CBaseFilter::GetClassID(classId); }

    HRESULT Stop() override;
    HRESULT Pause() override;
    HRESULT Run(REFERENCE_TIME start) override;

    HRESULT GetPages(CAUUID* pages) override;

    HRESULT GetPresetCount(LONG* count) override;
    HRESULT GetPresetName(LONG index, WCHAR* name, LONG size) override;
    HRESULT LoadPreset(LONG index) override;

    Plugin::IPluginGUIConnections* GetGUIConnections() override {
        return &GetInternals().GetGUIConnections();
    }
    Plugin::IPluginGUI* GetPluginGUI() override { return GetInternals().GetGUI(); }

    const DSP::ITransportInfo& GetTransportInfo() const override { return transport_; }
    void UpdatePendingCCEvents(int32_t maxFrames) override { dxi_.UpdatePendingCCEvents(maxFrames); }
    void ProcessPendingCCEvents(int32_t frames) override { dxi_.ProcessPendingCCEvents(frames); }
    void SendOutputCC(int32_t output) override { dxi_.SendOutputCC(output); }

protected:
    HRESULT NonDelegatingQueryInterface(const GUID& wanted, void** object) override;
    HRESULT WriteToStream(IStream* stream) override;
    HRESULT ReadFromStream(IStream* stream) override;
    uint64_t GetBodySizeMax() override;

private:
    bool SaveStateAsText(std::string& text);

    std::atomic<int> savesInProgress_ = 0;
    CCritSec lock_; // shared by the filter, its pins and its helper objects
    const AMOVIESETUP_FILTER& setup_;
    const GUID pageClassId_;
    const bool isSoftSynth_;
    CDXPlugInputPin inputPin_{*this, lock_};
    CDXPlugOutputPin outputPin_{*this, lock_, inputPin_};
    CBufferPipeline pipeline_{lock_, *this, outputPin_};
    CDXi dxi_{*this, lock_, *this, pipeline_};
    CDXTransportInfo transport_{*this, *this, dxi_};
};

} // namespace Ardel::Audio::DX
