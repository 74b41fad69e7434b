// A filter graph connects filters: each output pin sends its data to the input pin of the next filter.
#pragma once

#include "platform/com/Persist.h"
#include "platform/streaming/Samples.h"

// Forward declarations are enough because PIN_INFO and IFilterGraph only use pointers to these
// types before IBaseFilter is defined.
struct IBaseFilter;
struct IEnumFilters;

enum PIN_DIRECTION { PINDIR_INPUT, PINDIR_OUTPUT };
enum FILTER_STATE { State_Stopped, State_Paused, State_Running };

// Callers reach the functions of an interface through their position in the virtual table. Here
// and in the interfaces below, adding, removing or reordering functions therefore breaks hosts
// that were built separately.
struct IReferenceClock : IUnknown {
    static constexpr GUID iid = ToGuid("56A86897-0AD4-11CE-B03A-0020AF0BA770");
    virtual HRESULT GetTime(REFERENCE_TIME* time) = 0;
    // A single notification, due at base + offset. The cookie identifies the request for Unadvise.
    virtual HRESULT AdviseTime(REFERENCE_TIME base, REFERENCE_TIME offset, uintptr_t event,
                               uintptr_t* cookie) = 0;
    virtual HRESULT AdvisePeriodic(REFERENCE_TIME start, REFERENCE_TIME period, uintptr_t semaphore,
                                   uintptr_t* cookie) = 0;
    virtual HRESULT Unadvise(uintptr_t cookie) = 0;
};

struct IEnumMediaTypes : IUnknown {
    static constexpr GUID iid = ToGuid("89C31040-846B-11CE-97D3-00AA0055595A");
    // TEnumerator returns S_FALSE if fewer items are left than requested: with 2 left and a count
    // of 3, it stores 2 and sets `fetched` to 2. `fetched` may be null only if the count is at
    // most 1.
    virtual HRESULT Next(ULONG count, AM_MEDIA_TYPE** types, ULONG* fetched) = 0;
    virtual HRESULT Skip(ULONG count) = 0;
    virtual HRESULT Reset() = 0;
    // In TEnumerator, the copy continues from the current position, not from the start.
    virtual HRESULT Clone(IEnumMediaTypes** copy) = 0;
};

// The receiver must release pFilter.
struct PIN_INFO {
    IBaseFilter* pFilter;
    PIN_DIRECTION dir;
    WCHAR achName[128];
};

struct IPin : IUnknown {
    static constexpr GUID iid = ToGuid("56A86891-0AD4-11CE-B03A-0020AF0BA770");
    // Called on one pin, which then calls ReceiveConnection on the other. A null type leaves the
    // choice to the pins.
    virtual HRESULT Connect(IPin* receiver, const AM_MEDIA_TYPE* type) = 0;
    virtual HRESULT ReceiveConnection(IPin* connector, const AM_MEDIA_TYPE* type) = 0;
    // Ends only this pin's side of the connection, so it must be called on both pins.
    virtual HRESULT Disconnect() = 0;
    virtual HRESULT ConnectedTo(IPin** pin) = 0;
    virtual HRESULT ConnectionMediaType(AM_MEDIA_TYPE* type) = 0;
    virtual HRESULT QueryPinInfo(PIN_INFO* info) = 0;
    virtual HRESULT QueryDirection(PIN_DIRECTION* direction) = 0;
    // The caller frees the text with CoTaskMemFree. IBaseFilter::FindPin finds the pin by the same
    // text.
    virtual HRESULT QueryId(WCHAR** id) = 0;
    // S_FALSE means that the type is rejected, so a check with SUCCEEDED isn't enough.
    virtual HRESULT QueryAccept(const AM_MEDIA_TYPE* type) = 0;
    virtual HRESULT EnumMediaTypes(IEnumMediaTypes** types) = 0;
    virtual HRESULT QueryInternalConnections(IPin** pins, ULONG* count) = 0;
    virtual HRESULT EndOfStream() = 0;
    // CBasePin implements neither BeginFlush nor EndFlush, so classes derived from it must do so
    // before they can be instantiated.
    virtual HRESULT BeginFlush() = 0;
    virtual HRESULT EndFlush() = 0;
    virtual HRESULT NewSegment(REFERENCE_TIME start, REFERENCE_TIME stop, double rate) = 0;
};

struct IEnumPins : IUnknown {
    static constexpr GUID iid = ToGuid("56A86892-0AD4-11CE-B03A-0020AF0BA770");
    virtual HRESULT Next(ULONG count, IPin** pins, ULONG* fetched) = 0;
    virtual HRESULT Skip(ULONG count) = 0;
    virtual HRESULT Reset() = 0;
    virtual HRESULT Clone(IEnumPins** copy) = 0;
};

struct IFilterGraph : IUnknown {
    static constexpr GUID iid = ToGuid("56A8689F-0AD4-11CE-B03A-0020AF0BA770");
    virtual HRESULT AddFilter(IBaseFilter* filter, const WCHAR* name) = 0;
    virtual HRESULT RemoveFilter(IBaseFilter* filter) = 0;
    virtual HRESULT EnumFilters(IEnumFilters** filters) = 0;
    virtual HRESULT FindFilterByName(const WCHAR* name, IBaseFilter** filter) = 0;
    virtual HRESULT ConnectDirect(IPin* output, IPin* input, const AM_MEDIA_TYPE* type) = 0;
    virtual HRESULT Reconnect(IPin* pin) = 0;
    virtual HRESULT Disconnect(IPin* pin) = 0;
    virtual HRESULT SetDefaultSyncSource() = 0;
};

struct IMediaFilter : IPersist {
    static constexpr GUID iid = ToGuid("56A86899-0AD4-11CE-B03A-0020AF0BA770");
    virtual HRESULT Stop() = 0;
    virtual HRESULT Pause() = 0;
    // `start` is the clock time that belongs to stream time 0. With a start of 5000, a sample
    // stamped 200 is due at 5200.
    virtual HRESULT Run(REFERENCE_TIME start) = 0;
    virtual HRESULT GetState(DWORD timeoutMs, FILTER_STATE* state) = 0;
    virtual HRESULT SetSyncSource(IReferenceClock* clock) = 0;
    virtual HRESULT GetSyncSource(IReferenceClock** clock) = 0;
};

// The receiver must release pGraph, unless it is null.
struct FILTER_INFO {
    WCHAR achName[128];
    IFilterGraph* pGraph;
};

struct IBaseFilter : IMediaFilter {
    static constexpr GUID iid = ToGuid("56A86895-0AD4-11CE-B03A-0020AF0BA770");
    virtual HRESULT EnumPins(IEnumPins** pins) = 0;
    virtual HRESULT FindPin(const WCHAR* id, IPin** pin) = 0;
    virtual HRESULT QueryFilterInfo(FILTER_INFO* info) = 0;
    // A null graph means that the filter leaves its graph. The filter must not keep a counted
    // reference to the graph, because the graph holds references to its filters and neither would
    // ever be deleted.
    virtual HRESULT JoinFilterGraph(IFilterGraph* graph, const WCHAR* name) = 0;
    virtual HRESULT QueryVendorInfo(WCHAR** info) = 0;
};

struct IAMovieSetup : IUnknown {
    static constexpr GUID iid = ToGuid("A3D8CEC0-7E5A-11CF-BBC5-00805F6CEF60");
    virtual HRESULT Register() = 0;
    virtual HRESULT Unregister() = 0;
};
