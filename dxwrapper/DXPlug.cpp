#include "dxwrapper/DXPlug.h"

#include "dxwrapper/HostCalls.h"
#include "foundation/serialization/XmlDataObject.h"
#include "foundation/serialization/XmlText.h"
#include "platform/Text.h"
#include "platform/com/TaskMemory.h"
#include "platform/streaming/Results.h"

#include <algorithm>
#include <optional>
#include <string>

namespace Ardel::Audio::DX {

namespace {

constexpr const char* RootElement = "Preset";

// Hosted plug-ins may store up to a gigabyte in total, which is written as Base64.
struct CStateDocument : Serialization::CXmlDataObject {
    static constexpr size_t MaxHostedData = ((size_t{1} << 30) + 2) / 3 * 4;
    static constexpr size_t MaxSize = Serialization::MaxXmlSize + MaxHostedData;
    CStateDocument() : CXmlDataObject(RootElement, Serialization::EXmlLayout::Attributes, MaxHostedData) {}
};

const WAVEFORMATEX& GetWaveFormat(const CMediaType& type) {
    return *reinterpret_cast<const WAVEFORMATEX*>(type.pbFormat);
}

bool IsSupported(const WAVEFORMATEX& format) {
    const int bits = format.wBitsPerSample;
    // WAVE_FORMAT_EXTENSIBLE may also stand for floats, but these don't have 8 or 16 bits.
    const bool isInteger =
        format.wFormatTag == WAVE_FORMAT_PCM || format.wFormatTag == WAVE_FORMAT_EXTENSIBLE;
    const bool isFloat = format.wFormatTag == WAVE_FORMAT_IEEE_FLOAT;
    const bool isKnown = (isInteger && (bits == 8 || bits == 16)) || (isFloat && bits == 32);
    return isKnown && format.nChannels >= 1 && format.nChannels <= CDXPlugProcessor::MaxChannels &&
           format.nSamplesPerSec > 0 && format.nSamplesPerSec <= INT32_MAX &&
           format.nBlockAlign == format.nChannels * bits / 8;
}

bool ReadExactly(IStream& stream, void* data, ULONG size) {
    ULONG read = 0;
    return SUCCEEDED(stream.Read(data, size, &read)) && read == size;
}

bool WriteExactly(IStream& stream, const void* data, ULONG size) {
    ULONG written = 0;
    return SUCCEEDED(stream.Write(data, size, &written)) && written == size;
}

// The size in a damaged stream may be far too large. So memory is allocated in steps, as more data is read.
bool ReadState(IStream& stream, CStateDocument& state) {
    ULONG size = 0; // includes the text's terminating zero
    if (!ReadExactly(stream, &size, sizeof size) || size == 0 || size - 1 > CStateDocument::MaxSize)
        return false;
    constexpr size_t firstStep = Serialization::MaxXmlSize;
    constexpr size_t growthFactor = 4;
    std::string text;
    while (text.size() < size) {
        const size_t readSize = text.size();
        const size_t nextSize = readSize == 0 ? firstStep : growthFactor * readSize;
        text.resize(std::min<size_t>(nextSize, size));
        if (!ReadExactly(stream, text.data() + readSize, static_cast<ULONG>(text.size() - readSize)))
            return false;
    }
    return state.ReadFromString(std::move(text));
}

} // namespace

CDXPlug::CDXPlug(IUnknown* outer, const AMOVIESETUP_FILTER& setup, const GUID& pageClassId, bool isSoftSynth,
                 Plugin::CAudioPluginDefinition definition)
    : CDXPlugProcessor(std::move(definition)), CBaseFilter(outer, lock_, *setup.clsID), setup_(setup),
      pageClassId_(pageClassId), isSoftSynth_(isSoftSynth) {
    Connect(*this);
    InitializeState();
}

CDXPlug::~CDXPlug() { Close(); }

HRESULT CDXPlug::NonDelegatingQueryInterface(const GUID& wanted, void** object) {
    if (wanted == ISpecifyPropertyPages::iid) return GetInterface<ISpecifyPropertyPages>(this, object);
    if (wanted == IPersistStream::iid) return GetInterface<IPersistStream>(this, object);
    if (wanted == IDXCustomData::iid) return GetInterface<IDXCustomData>(this, object);
    if (wanted == IStaticFilterPreset::iid) return GetInterface<IStaticFilterPreset>(this, object);
    if (isSoftSynth_ && wanted == IMfxInputPort::iid) return GetInterface<IMfxInputPort>(&dxi_, object);
    if (isSoftSynth_ && wanted == IMfxSoftSynth::iid) return GetInterface<IMfxSoftSynth>(&dxi_, object);
    if (GetMediaParams().GetOwnInterface(wanted, object)) return S_OK;
    return CBaseFilter::NonDelegatingQueryInterface(wanted, object);
}

CBasePin* CDXPlug::GetPin(int index) {
    if (index == 0) return &inputPin_;
    return index == 1 ? &outputPin_ : nullptr;
}

HRESULT CDXPlug::GetPages(CAUUID* pages) {
    if (!pages) return E_POINTER;
    *pages = {0, static_cast<GUID*>(CoTaskMemAlloc(sizeof(GUID)))};
    if (!pages->pElems) return E_OUTOFMEMORY;
    pages->cElems = 1;
    *pages->pElems = pageClassId_;
    return S_OK;
}

HRESULT CDXPlug::CheckMediaType(const CMediaType& type) {
    if (type.majortype != MEDIATYPE_Audio || type.bTemporalCompression || !type.pbFormat ||
        type.cbFormat < sizeof(WAVEFORMATEX) || !IsSupported(GetWaveFormat(type)))
        return VFW_E_TYPE_NOT_ACCEPTED;
    return CheckChannelCount(GetWaveFormat(type));
}

HRESULT CDXPlug::CheckTransform(const CMediaType& input, const CMediaType& output) {
    if (const HRESULT result = CheckMediaType(input); result != S_OK) return result;
    if (const HRESULT result = CheckMediaType(output); result != S_OK) return result;
    const WAVEFORMATEX& inputFormat = GetWaveFormat(input);
    const WAVEFORMATEX& outputFormat = GetWaveFormat(output);
    if (inputFormat.nSamplesPerSec != outputFormat.nSamplesPerSec) return VFW_E_TYPE_NOT_ACCEPTED;
    return CheckTransformChannels(inputFormat, outputFormat);
}

HRESULT CDXPlug::SetMediaType(PIN_DIRECTION direction, const CMediaType& type) {
    const std::lock_guard hold(lock_);
    const HRESULT result = CheckMediaType(type);
    if (result != S_OK) return result;
    if (direction == PINDIR_INPUT)
        SetInputFormat(GetWaveFormat(type));
    else
        SetOutputFormat(GetWaveFormat(type));
    return S_OK;
}

int32_t CDXPlug::GetMaxFrames() {
    IMemAllocator* const allocator = inputPin_.GetCurrentAllocator();
    const int blockAlign = GetInputFormat().nBlockAlign;
    ALLOCATOR_PROPERTIES properties = {};
    if (!allocator || blockAlign == 0 || FAILED(allocator->GetProperties(&properties))) return -1;
    return properties.cbBuffer > 0 ? properties.cbBuffer / blockAlign : -1;
}

HRESULT CDXPlug::Stop() {
    const CHostCallQueue deferredCalls;
    const std::scoped_lock hold(pipeline_.GetStreamLock(), lock_);
    if (IsStopped()) return S_OK;
    const HRESULT result = CBaseFilter::Stop();
    if (SUCCEEDED(result)) StopStreaming();
    return result;
}

HRESULT CDXPlug::Pause() {
    const CHostCallQueue deferredCalls; // made after the locks have been released
    {
        const std::lock_guard hold(lock_);
        const FILTER_STATE before = GetCurrentState();
        if (before == State_Paused) return S_OK;
        pipeline_.ResetPosition();
        if (const HRESULT result = CBaseFilter::Pause(); FAILED(result)) return result;
        if (before == State_Stopped) StartStreaming(GetMaxFrames());
    }
    // Without an input, the stream ends immediately. EndOfStream takes the stream's lock, which must not be
    // taken while lock_ is held.
    if (!inputPin_.IsConnected()) pipeline_.EndOfStream();
    return S_OK;
}

HRESULT CDXPlug::Run(REFERENCE_TIME start) {
    // The base class would call Pause while holding lock_, but Pause may have to wait for the stream's lock.
    HRESULT result = IsStopped() ? Pause() : S_OK;
    if (SUCCEEDED(result)) result = CBaseFilter::Run(start);
    if (!inputPin_.IsConnected()) pipeline_.EndOfStream();
    return result;
}

HRESULT CDXPlug::GetPresetCount(LONG* count) {
    if (!count) return E_INVALIDARG;
    *count = GetInternals().GetPresetsManager().GetFactoryPresets().GetCount();
    return S_OK;
}

HRESULT CDXPlug::GetPresetName(LONG index, WCHAR* name, LONG size) {
    const auto& presets = GetInternals().GetPresetsManager().GetFactoryPresets();
    if (index < 0 || index >= presets.GetCount() || !name || size <= 0) return E_INVALIDARG;
    MultiByteToWideChar(presets.Get(index).GetName(), name, size);
    return S_OK;
}

HRESULT CDXPlug::LoadPreset(LONG index) {
    auto& presets = GetInternals().GetPresetsManager().GetFactoryPresets();
    if (index < 0 || index >= presets.GetCount()) return E_INVALIDARG;
    const CHostCallQueue deferredCalls;
    GetInternals().UpdateUndoState(); // so that undo returns to the current values
    if (!presets.Get(index).Load()) return E_FAIL;
    GetInternals().StoreUndoState();
    return S_OK;
}

// In the host's project, the state is an XML text with a terminating zero, after its size in 32 bits. Saving
// and loading may take long, so the filter's lock isn't held meanwhile: playback must continue.

bool CDXPlug::SaveStateAsText(std::string& text) {
    bool isSaved = false;
    ++savesInProgress_; // checked by ReadFromStream
    GetInternals().ReadBetweenLoads([&] {
        CStateDocument state;
        // The result is ignored: if a hosted plug-in has too much data to be saved, the rest is still useful.
        GetInternals().SaveState(state);
        isSaved = state.WriteToString(text);
    });
    --savesInProgress_;
    return isSaved;
}

// The state may grow before the host saves it, so half of the current size is added.
uint64_t CDXPlug::GetBodySizeMax() {
    std::string text;
    return SaveStateAsText(text) ? 3 * (uint64_t{text.size()} + 1) / 2 + sizeof(ULONG) : 0;
}

HRESULT CDXPlug::WriteToStream(IStream* stream) {
    std::string text;
    if (!SaveStateAsText(text)) return E_FAIL;
    const auto size = static_cast<ULONG>(text.size() + 1); // includes the terminating zero
    return WriteExactly(*stream, &size, sizeof size) && WriteExactly(*stream, text.c_str(), size) ? S_OK
                                                                                                  : E_FAIL;
}

HRESULT CDXPlug::ReadFromStream(IStream* stream) {
    std::optional<CStateDocument> state(std::in_place);
    bool loaded = ReadState(*stream, *state);
    const CHostCallQueue deferredCalls; // made after the state has been loaded
    if (loaded) {
        // Undo will return to the current values. A new song has no history, and gets no undo step.
        const bool isUndoStep = !GetInternals().GetHistory().IsEmpty();
        // While another thread saves a hosted plug-in, this thread would have to wait for the plug-in's
        // values. The plug-in may in turn be waiting for this thread.
        const bool canReadValues = savesInProgress_ == 0;
        if (isUndoStep && canReadValues) GetInternals().UpdateUndoState();
        loaded = GetInternals().LoadState(*state);
    }
    state.reset();                   // frees memory before the undo step is created
    GetInternals().StoreUndoState(); // adds no step if the state equals the history's current one
    return loaded ? S_OK : E_FAIL;
}

} // namespace Ardel::Audio::DX
