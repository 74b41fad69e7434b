// A pin is one end of a connection between two filters. It belongs to its filter and exists as long as that:
// AddRef and Release change the filter's reference count.
#pragma once

#include "platform/com/ComPtr.h"
#include "platform/streaming/BaseObject.h"
#include "platform/streaming/Filters.h"

class CBaseFilter;

class CBasePin : public IPin {
public:
    // The name, which must outlive the pin, is also its identifier.
    CBasePin(CBaseFilter& filter, CCritSec& lock, const WCHAR* name, PIN_DIRECTION direction);
    virtual ~CBasePin() = default;
    CBasePin(const CBasePin&) = delete;
    CBasePin& operator=(const CBasePin&) = delete;

    const WCHAR* GetName() const { return name_; }
    bool IsConnected() const { return static_cast<bool>(connected_); }
    IPin* GetConnected() const { return connected_.Get(); }
    const CMediaType& GetConnectionType() const { return type_; }

    // Returns S_OK to accept the type. All other results reject it, even other success codes.
    virtual HRESULT CheckMediaType(const CMediaType& type) = 0;
    // Returns one of the pin's types. The preferred one is at position 0, and VFW_S_NO_MORE_ITEMS is returned
    // after the last one.
    virtual HRESULT GetMediaType(int position, CMediaType& type);
    virtual HRESULT SetMediaType(const CMediaType& type);
    virtual HRESULT CheckConnect(IPin* peer);
    virtual HRESULT CompleteConnect(IPin* peer);
    virtual void BreakConnect() {}

    // Called on connected pins: Active before the filter leaves the stopped state, and Inactive when it
    // stops.
    virtual HRESULT Active() { return S_OK; }
    virtual HRESULT Inactive() { return S_OK; }

    HRESULT QueryInterface(const GUID& wanted, void** object) override;
    ULONG AddRef() override;
    ULONG Release() override;

    HRESULT Connect(IPin* receiver, const AM_MEDIA_TYPE* type) override;
    HRESULT ReceiveConnection(IPin* connector, const AM_MEDIA_TYPE* type) override;
    HRESULT Disconnect() override;
    HRESULT ConnectedTo(IPin** pin) override;
    HRESULT ConnectionMediaType(AM_MEDIA_TYPE* type) override;
    HRESULT QueryPinInfo(PIN_INFO* info) override;
    HRESULT QueryDirection(PIN_DIRECTION* direction) override;
    HRESULT QueryId(WCHAR** id) override;
    HRESULT QueryAccept(const AM_MEDIA_TYPE* type) override;
    HRESULT EnumMediaTypes(IEnumMediaTypes** types) override;
    HRESULT QueryInternalConnections(IPin**, ULONG*) override { return E_NOTIMPL; }
    HRESULT EndOfStream() override { return S_OK; }
    HRESULT NewSegment(REFERENCE_TIME, REFERENCE_TIME, double) override { return S_OK; }

protected:
    bool IsStopped() const;
    CCritSec& GetLock() const { return lock_; }

private:
    HRESULT CheckCanConnect() const;
    HRESULT AttemptConnection(IPin* receiver, const CMediaType& type);
    HRESULT ConnectWithTypesOf(IPin* receiver, IPin* source, const CMediaType& wanted);
    HRESULT BeginConnection(IPin* peer, const CMediaType& type);
    HRESULT CancelConnection(HRESULT failure); // returns `failure`

    CBaseFilter& filter_;
    CCritSec& lock_;
    const WCHAR* name_;
    const PIN_DIRECTION direction_;
    ComPtr<IPin> connected_;
    CMediaType type_;
};
