// Holds filters and joins them.
#pragma once

#include "platform/com/ComPtr.h"
#include "platform/streaming/Filters.h"

#include <mutex>
#include <vector>

namespace Host {

// Filters know the graph by a plain pointer: it must outlive their membership.
class Graph final : public IFilterGraph {
public:
    Graph() = default;
    ~Graph();
    Graph(const Graph&) = delete;
    Graph& operator=(const Graph&) = delete;

    // Connects two pins that are known by name, in the output's own choice of types, and
    // does the reconnections that this leads to.
    HRESULT Connect(IBaseFilter& from, const WCHAR* output, IBaseFilter& to, const WCHAR* input);

    // A filter asks for a reconnection while it holds its lock, hence it is only noted;
    // this does it, and answers the first failure.
    HRESULT DoReconnections();
    int GetReconnections() const { return reconnections_; } // done so far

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
    std::mutex lock_; // of the list below; requests come from any thread
    std::vector<ComPtr<IPin>> pending_;
    int reconnections_ = 0;
    std::vector<ComPtr<IBaseFilter>> filters_;
};

} // namespace Host
