#include "host/Graph.h"

#include "platform/streaming/Results.h"

#include <algorithm>

namespace Host {

namespace {

void DisconnectBothEnds(IPin& pin) {
    ComPtr<IPin> peer;
    pin.ConnectedTo(peer.Out());
    pin.Disconnect();
    if (peer) peer->Disconnect();
}

} // namespace

Graph::~Graph() {
    while (!filters_.empty())
        RemoveFilter(filters_.back().Get());
}

HRESULT Graph::QueryInterface(const GUID& wanted, void** object) {
    if (!object) return E_POINTER;
    *object = wanted == IUnknown::iid || wanted == IFilterGraph::iid ? this : nullptr;
    return *object ? S_OK : E_NOINTERFACE;
}

HRESULT Graph::AddFilter(IBaseFilter* filter, const WCHAR* name) {
    if (!filter) return E_POINTER;
    const HRESULT result = filter->JoinFilterGraph(this, name);
    if (SUCCEEDED(result)) filters_.emplace_back(filter);
    return result;
}

HRESULT Graph::RemoveFilter(IBaseFilter* filter) {
    const auto found =
        std::find_if(filters_.begin(), filters_.end(), [&](auto& member) { return member.Get() == filter; });
    if (found == filters_.end()) return VFW_E_NOT_FOUND;
    const ComPtr<IBaseFilter> kept = *found; // the graph's reference may be the last one
    filters_.erase(found);
    kept->Stop();
    ComPtr<IEnumPins> pins;
    ComPtr<IPin> pin;
    if (SUCCEEDED(kept->EnumPins(pins.Out())))
        while (pins->Next(1, pin.Out(), nullptr) == S_OK)
            DisconnectBothEnds(*pin);
    return kept->JoinFilterGraph(nullptr, nullptr); // null: the filter leaves the graph
}

HRESULT Graph::Connect(IBaseFilter& from, const WCHAR* output, IBaseFilter& to, const WCHAR* input) {
    ComPtr<IPin> source, target;
    HRESULT result = from.FindPin(output, source.Out());
    if (SUCCEEDED(result)) result = to.FindPin(input, target.Out());
    if (SUCCEEDED(result)) result = ConnectDirect(source.Get(), target.Get(), nullptr);
    return result;
}

HRESULT Graph::ConnectDirect(IPin* output, IPin* input, const AM_MEDIA_TYPE* type) {
    if (!output || !input) return E_POINTER;
    const HRESULT result = output->Connect(input, type);
    return SUCCEEDED(result) ? DoReconnections() : result;
}

HRESULT Graph::Reconnect(IPin* pin) {
    if (!pin) return E_POINTER;
    std::lock_guard guard(lock_);
    pending_.emplace_back(pin);
    return S_OK;
}

HRESULT Graph::DoReconnections() {
    HRESULT firstFailure = S_OK;
    constexpr int maxRounds = 16; // filters that disagree might request reconnections for ever
    for (int round = 0; round < maxRounds; ++round) {
        std::vector<ComPtr<IPin>> pending;
        {
            std::lock_guard guard(lock_);
            pending.swap(pending_);
        }
        if (pending.empty()) return firstFailure;
        for (const auto& pin : pending) {
            ComPtr<IPin> peer;
            if (FAILED(pin->ConnectedTo(peer.Out()))) continue;
            DisconnectBothEnds(*pin);
            PIN_DIRECTION direction = PINDIR_OUTPUT;
            pin->QueryDirection(&direction);
            const bool isOutput = direction == PINDIR_OUTPUT;
            constexpr const AM_MEDIA_TYPE* anyFormat = nullptr;
            const HRESULT result = // the output pin makes the connection
                isOutput ? pin->Connect(peer.Get(), anyFormat) : peer->Connect(pin.Get(), anyFormat);
            ++reconnections_;
            if (FAILED(result) && SUCCEEDED(firstFailure)) firstFailure = result;
        }
    }
    // Too many rounds are a failure, even if all reconnections have succeeded.
    return FAILED(firstFailure) ? firstFailure : E_FAIL;
}

HRESULT Graph::Disconnect(IPin* pin) { return pin ? pin->Disconnect() : E_POINTER; }

} // namespace Host
