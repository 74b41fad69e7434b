#include "dxwrapper/DXPlugPins.h"

#include "dxwrapper/DXPlug.h"
#include "platform/streaming/Results.h"

#include <algorithm>
#include <limits>

namespace Ardel::Audio::DX {

CDXPlugInputPin::CDXPlugInputPin(CDXPlug& filter, CCritSec& lock)
    : CBaseInputPin(filter, lock, u"Input"), filter_(filter) {}

HRESULT CDXPlugInputPin::CheckMediaType(const CMediaType& type) {
    const std::lock_guard hold(GetLock());
    const CDXPlugOutputPin& output = filter_.GetOutputPin();
    return output.IsConnected() ? filter_.CheckTransform(type, output.GetConnectionType())
                                : filter_.CheckMediaType(type);
}

HRESULT CDXPlugInputPin::SetMediaType(const CMediaType& type) {
    const HRESULT result = CBaseInputPin::SetMediaType(type);
    return SUCCEEDED(result) ? filter_.SetMediaType(PINDIR_INPUT, type) : result;
}

HRESULT CDXPlugInputPin::CompleteConnect(IPin*) {
    CDXPlugOutputPin& output = filter_.GetOutputPin();
    if (!output.IsConnected() ||
        filter_.CheckTransform(GetConnectionType(), output.GetConnectionType()) == S_OK)
        return S_OK;
    IFilterGraph* const graph = filter_.GetFilterGraph();
    return graph ? graph->Reconnect(&output) : VFW_E_NOT_IN_GRAPH;
}

HRESULT CDXPlugInputPin::Receive(IMediaSample* sample) { return filter_.GetBufferPipeline().Receive(sample); }
HRESULT CDXPlugInputPin::EndOfStream() { return filter_.GetBufferPipeline().EndOfStream(); }

// Must not take the stream's lock: the streaming thread may hold it while the next filter keeps a buffer
// waiting. In that case, it is this flush that ends the wait.
HRESULT CDXPlugInputPin::BeginFlush() {
    CDXPlugOutputPin& output = filter_.GetOutputPin();
    const HRESULT result = output.IsConnected() ? output.DeliverBeginFlush() : S_OK;
    return SUCCEEDED(result) ? CBaseInputPin::BeginFlush() : result;
}

HRESULT CDXPlugInputPin::EndFlush() {
    const std::lock_guard stream(filter_.GetBufferPipeline().GetStreamLock());
    // Echoes of the buffers before the flush must not be heard in those after it.
    filter_.GetInternals().ResetProcessing();
    CDXPlugOutputPin& output = filter_.GetOutputPin();
    const HRESULT result = output.IsConnected() ? output.DeliverEndFlush() : S_OK;
    return SUCCEEDED(result) ? CBaseInputPin::EndFlush() : result;
}

HRESULT CDXPlugInputPin::NewSegment(REFERENCE_TIME start, REFERENCE_TIME stop, double rate) {
    const std::lock_guard stream(filter_.GetBufferPipeline().GetStreamLock());
    CDXPlugOutputPin& output = filter_.GetOutputPin();
    return output.IsConnected() ? output.DeliverNewSegment(start, stop, rate) : S_OK;
}

CDXPlugOutputPin::CDXPlugOutputPin(CDXPlug& filter, CCritSec& lock, CDXPlugInputPin& input)
    : CBaseOutputPin(filter, lock, u"Output"), filter_(filter), input_(input),
      position_(static_cast<IPin*>(this), input) {}

HRESULT CDXPlugOutputPin::QueryInterface(const GUID& wanted, void** object) {
    if (object && (wanted == IMediaPosition::iid || wanted == IMediaSeeking::iid))
        return position_.GetNonDelegatingUnknown()->QueryInterface(wanted, object);
    return CBaseOutputPin::QueryInterface(wanted, object);
}

HRESULT CDXPlugOutputPin::EnumMediaTypes(IEnumMediaTypes** types) {
    if (!types) return E_POINTER;
    *types = nullptr;
    const std::lock_guard hold(GetLock());
    return input_.IsConnected() ? input_.GetConnected()->EnumMediaTypes(types) : VFW_E_NOT_CONNECTED;
}

HRESULT CDXPlugOutputPin::CheckMediaType(const CMediaType& type) {
    const std::lock_guard hold(GetLock());
    return input_.IsConnected() ? filter_.CheckTransform(input_.GetConnectionType(), type)
                                : VFW_E_NOT_CONNECTED;
}

HRESULT CDXPlugOutputPin::SetMediaType(const CMediaType& type) {
    const std::lock_guard hold(GetLock());
    if (!input_.IsConnected()) return VFW_E_NOT_CONNECTED;
    const HRESULT result = CBaseOutputPin::SetMediaType(type);
    return SUCCEEDED(result) ? filter_.SetMediaType(PINDIR_OUTPUT, type) : result;
}

// Requests as many buffers as the input has, each for the same number of frames.
HRESULT CDXPlugOutputPin::DecideBufferSize(IMemAllocator& allocator, ALLOCATOR_PROPERTIES& request) {
    const std::lock_guard hold(GetLock());
    IMemAllocator* const source = input_.GetCurrentAllocator();
    if (!source) return VFW_E_NO_ALLOCATOR;
    // `request` starts with the input's properties, of which only the size is changed.
    const HRESULT result = source->GetProperties(&request);
    if (FAILED(result)) return result;
    const int64_t size = int64_t{filter_.GetMaxFrames()} * filter_.GetOutputFormat().nBlockAlign;
    request.cbBuffer = static_cast<LONG>(std::min<int64_t>(size, std::numeric_limits<LONG>::max()));
    const ALLOCATOR_PROPERTIES wanted = request;
    return allocator.SetProperties(&wanted, &request); // `request` receives the actual properties
}

} // namespace Ardel::Audio::DX
