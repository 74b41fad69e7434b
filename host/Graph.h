// The host's filter graph: contains filters and connects their pins.
#pragma once

#include "platform/com/ComPtr.h"
#include "platform/streaming/Filters.h"

#include <mutex>
#include <vector>

namespace Host {

// Filters keep a plain pointer to their graph, so the destructor removes them all.
class Graph final : public IFilterGraph {
public:
    Graph() = default;
    ~Graph();
    Graph(const Graph&) = delete;
    Graph& operator=(const Graph&) = delete;

    // Lets the output pin choose the media type, and performs the reconnections that filters then request.
    HRESULT Connect(IBaseFilter& from, const WCHAR* output, IBaseFilter& to, const WCHAR* input);

    // Performs the reconnections that filters have requested, and returns the first failure. Reconnect
    // itself only records a request, because the filter that calls it may hold its lock.
    HRESULT DoReconnections();
    int GetReconnections() const { return reconnections_; }

    HRESULT QueryInterface(const GUID& wanted, void** object) override;
    ULONG AddRef() override { return 1; }
    ULONG Release() override { return 1; }

    HRESULT AddFilter(IBaseFilter* filter, const WCHAR* name) override;
    HRESULT RemoveFilter(IBaseFilter* filter) override;
    HRESULT EnumFilters(IEnumFilters**) override { return E_NOTIMPL; }
    HRESULT FindFilterByName(const WCHAR*, IBaseFilter**) override { return E_NOTIMPL; }
    HRESULT ConnectDirect(IPin* output, IPin* input, const AM_MEDIA_TYPE* type) override;
    HRESULT Reconnect(IPin* pin) override;
    HRESULT Disconnect(IPin* pin) override;
    HRESULT SetDefaultSyncSource() override { return E_NOTIMPL; }

private:
    std::mutex lock_; // protects pending_, since filters may request reconnections from any thread
    std::vector<ComPtr<IPin>> pending_;
    int reconnections_ = 0;
    std::vector<ComPtr<IBaseFilter>> filters_;
};

} // namespace Host
