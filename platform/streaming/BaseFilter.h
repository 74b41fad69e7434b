// A filter processes a stream of media data. Hosts connect the pins of several filters to a graph.
#pragma once

#include "platform/streaming/BasePin.h"
#include "platform/streaming/Registration.h"

#include <string>

class CBaseFilter : public CUnknown, public IBaseFilter, public IAMovieSetup {
public:
    CBaseFilter(IUnknown* outer, CCritSec& lock, const GUID& classId)
        : CUnknown(outer), lock_(lock), classId_(classId) {}
    DECLARE_IUNKNOWN

    virtual int GetPinCount() = 0;
    virtual CBasePin* GetPin(int index) = 0; // returns null if there is no such pin
    virtual const AMOVIESETUP_FILTER* GetSetupData() { return nullptr; }

    bool IsStopped() const { return state_ == State_Stopped; }
    FILTER_STATE GetCurrentState() const { return state_; }
    IFilterGraph* GetFilterGraph() const { return graph_; } // doesn't add a reference

    HRESULT GetClassID(GUID* classId) override;

    HRESULT Stop() override;
    HRESULT Pause() override;
    HRESULT Run(REFERENCE_TIME start) override;
    HRESULT GetState(DWORD timeoutMs, FILTER_STATE* state) override;
    HRESULT SetSyncSource(IReferenceClock* clock) override;
    HRESULT GetSyncSource(IReferenceClock** clock) override;

    HRESULT EnumPins(IEnumPins** pins) override;
    HRESULT FindPin(const WCHAR* id, IPin** pin) override;
    HRESULT QueryFilterInfo(FILTER_INFO* info) override;
    HRESULT JoinFilterGraph(IFilterGraph* graph, const WCHAR* name) override;
    HRESULT QueryVendorInfo(WCHAR**) override { return E_NOTIMPL; }

    HRESULT Register() override;
    HRESULT Unregister() override;

protected:
    HRESULT NonDelegatingQueryInterface(const GUID& wanted, void** object) override;

private:
    // Calls the function for each connected pin, even after a failure. Returns the first failure.
    template <class CALL>
    HRESULT ForConnectedPins(CALL call);

    CCritSec& lock_;
    const GUID classId_;
    std::atomic<FILTER_STATE> state_ = State_Stopped;
    ComPtr<IReferenceClock> clock_;
    IFilterGraph* graph_ = nullptr; // without a reference, because the graph has one to the filter
    std::u16string name_;
};
