/*
 * Implements how two pins connect and disconnect. Connect chooses candidate types and passes each
 * to AttemptConnection, which prepares this pin, lets the receiver do the same in
 * ReceiveConnection, and then calls CompleteConnect. Both sides share BeginConnection and
 * CancelConnection, and derived classes take part by overriding steps such as CheckConnect,
 * CompleteConnect and BreakConnect. connected_ shows whether there is a connection; type_ is
 * reported only while it is set.
 */
#include "platform/streaming/BasePin.h"

#include "platform/com/TaskMemory.h"
#include "platform/streaming/BaseFilter.h"
#include "platform/streaming/Enumerator.h"
#include "platform/streaming/Results.h"

#include <algorithm>
#include <string_view>

namespace {

struct MediaTypesSource {
    using Interface = IEnumMediaTypes;
    using Item = AM_MEDIA_TYPE*;
    using Owner = CBasePin;
    static HRESULT Get(CBasePin& pin, int position, AM_MEDIA_TYPE** out) {
        CMediaType type;
        const HRESULT result = pin.GetMediaType(position, type);
        // Passes on VFW_S_NO_MORE_ITEMS, which ends the enumeration although it is a success code.
        if (result != S_OK) return result;
        *out = CreateMediaType(type);
        return *out ? S_OK : E_OUTOFMEMORY;
    }
    static void Free(AM_MEDIA_TYPE* type) { DeleteMediaType(type); }
};

// Where `wanted` contains GUID_NULL, any value fits.
bool Fits(const CMediaType& type, const CMediaType& wanted) {
    const auto fits = [](const GUID& id, const GUID& wantedId) {
        return wantedId == GUID_NULL || id == wantedId;
    };
    return fits(type.majortype, wanted.majortype) && fits(type.subtype, wanted.subtype) &&
           fits(type.formattype, wanted.formattype);
}

// Replaces results that give no specific reason for rejecting a type.
HRESULT ToTypeError(HRESULT result) {
    // A success code such as S_FALSE must not be returned for a rejected type, since callers would
    // take it for a connection. E_OUTOFMEMORY, for example, is kept.
    const bool isUnspecific = SUCCEEDED(result) || result == E_FAIL || result == E_INVALIDARG;
    return isUnspecific ? VFW_E_TYPE_NOT_ACCEPTED : result;
}

} // namespace

CBasePin::CBasePin(CBaseFilter& filter, CCritSec& lock, const WCHAR* name, PIN_DIRECTION direction)
    : filter_(filter), lock_(lock), name_(name), direction_(direction) {}

// Not forwarded to the filter, so a pin is an object of its own, although it shares the filter's
// reference count.
HRESULT CBasePin::QueryInterface(const GUID& wanted, void** object) {
    if (!object) return E_POINTER;
    *object = nullptr;
    if (wanted == IUnknown::iid || wanted == IPin::iid) return GetInterface<IPin>(this, object);
    return E_NOINTERFACE;
}

// A reference to a pin keeps its whole filter alive. Two connected filters therefore hold each
// other through connected_ until their pins are disconnected.
ULONG CBasePin::AddRef() { return filter_.AddRef(); }
ULONG CBasePin::Release() { return filter_.Release(); }
bool CBasePin::IsStopped() const { return filter_.IsStopped(); }

// By default, a pin offers no types, so Connect depends on those of the receiver or of the caller.
HRESULT CBasePin::GetMediaType(int, CMediaType&) { return VFW_S_NO_MORE_ITEMS; }

HRESULT CBasePin::SetMediaType(const CMediaType& type) {
    type_ = type;
    return S_OK;
}

HRESULT CBasePin::CheckConnect(IPin* peer) {
    PIN_DIRECTION direction;
    const HRESULT result = peer->QueryDirection(&direction);
    if (FAILED(result)) return result;
    // An input pin can be connected only to an output pin, so equal directions are rejected.
    return direction == direction_ ? VFW_E_INVALID_DIRECTION : S_OK;
}

HRESULT CBasePin::CompleteConnect(IPin*) { return S_OK; }

HRESULT CBasePin::CheckCanConnect() const {
    if (connected_) return VFW_E_ALREADY_CONNECTED;
    return IsStopped() ? S_OK : VFW_E_NOT_STOPPED;
}

HRESULT CBasePin::Connect(IPin* receiver, const AM_MEDIA_TYPE* type) {
    if (!receiver) return E_POINTER;
    std::lock_guard guard(lock_);
    const HRESULT check = CheckCanConnect();
    if (FAILED(check)) return check;
    // Copied, because an attempt to connect may change `*type`. An empty type accepts any type.
    const CMediaType wanted = type ? CMediaType(*type) : CMediaType();
    // A type without a subtype counts as complete.
    const bool isComplete = wanted.majortype != GUID_NULL && wanted.formattype != GUID_NULL;
    // There is no fallback to other types: if this one is rejected, Connect fails.
    if (isComplete) return AttemptConnection(receiver, wanted);
    // Otherwise, the pins offer types: first the receiver, and then this pin.
    const HRESULT result = ConnectWithTypesOf(receiver, receiver, wanted);
    // If both fail, the caller gets the failure from this pin's types.
    return SUCCEEDED(result) ? result : ConnectWithTypesOf(receiver, this, wanted);
}

// Tries the types that `source` offers, which is one of the two pins, until one of them is accepted.
HRESULT CBasePin::ConnectWithTypesOf(IPin* receiver, IPin* source, const CMediaType& wanted) {
    HRESULT failure = VFW_E_NO_ACCEPTABLE_TYPES;
    ComPtr<IEnumMediaTypes> types;
    if (FAILED(source->EnumMediaTypes(types.Out())) || !types) return failure;
    for (AM_MEDIA_TYPE* next = nullptr; types->Next(1, &next, nullptr) == S_OK;) {
        const CMediaType type(*next);
        // Freed before the attempt, so that no path through the loop can leak it; `type` is a
        // copy.
        DeleteMediaType(next);
        if (!Fits(type, wanted)) continue;
        const HRESULT result = AttemptConnection(receiver, type);
        if (SUCCEEDED(result)) return result;
        const bool hasSpecificReason = ToTypeError(result) != VFW_E_TYPE_NOT_ACCEPTED;
        // Keeps the last specific reason. If three types fail with E_FAIL, E_NOINTERFACE and
        // E_FAIL, the result is E_NOINTERFACE.
        if (hasSpecificReason) failure = result;
    }
    return failure;
}

HRESULT CBasePin::AttemptConnection(IPin* receiver, const CMediaType& type) {
    HRESULT result = BeginConnection(receiver, type);
    if (SUCCEEDED(result)) result = receiver->ReceiveConnection(this, &type);
    if (SUCCEEDED(result)) {
        result = CompleteConnect(receiver);
        // The receiver already considers itself connected, and CancelConnection resets only this
        // pin.
        if (FAILED(result)) receiver->Disconnect();
    }
    return SUCCEEDED(result) ? result : CancelConnection(result);
}

HRESULT CBasePin::ReceiveConnection(IPin* connector, const AM_MEDIA_TYPE* type) {
    if (!connector || !type) return E_POINTER;
    std::lock_guard guard(lock_);
    HRESULT result = CheckCanConnect();
    if (FAILED(result)) return result;
    result = BeginConnection(connector, CMediaType(*type));
    if (SUCCEEDED(result)) result = CompleteConnect(connector);
    // Also undoes a failed BeginConnection, which may have stored the peer or, in an output pin,
    // its IMemInputPin.
    return SUCCEEDED(result) ? result : CancelConnection(result);
}

HRESULT CBasePin::BeginConnection(IPin* peer, const CMediaType& type) {
    HRESULT result = CheckConnect(peer);
    if (FAILED(result)) return result;
    result = CheckMediaType(type);
    // S_FALSE is a rejection too, so SUCCEEDED wouldn't be enough here.
    if (result != S_OK) return ToTypeError(result);
    connected_ = ComPtr<IPin>(peer);
    return SetMediaType(type);
}

HRESULT CBasePin::CancelConnection(HRESULT failure) {
    // Overrides of BreakConnect must cope with a connection that was only partly made, for example
    // without an allocator.
    BreakConnect();
    connected_ = {};
    return failure;
}

// Ends the connection for this pin only; Disconnect must be called on the other pin as well.
HRESULT CBasePin::Disconnect() {
    // Declared before `guard`, so that the pin is released without the lock: this may delete its filter.
    ComPtr<IPin> peer;
    std::lock_guard guard(lock_);
    if (!IsStopped()) return VFW_E_NOT_STOPPED;
    if (!connected_) return S_FALSE;
    BreakConnect();
    // Moves the reference to `peer` without releasing it yet.
    peer = std::exchange(connected_, {});
    return S_OK;
}

HRESULT CBasePin::ConnectedTo(IPin** pin) {
    if (!pin) return E_POINTER;
    std::lock_guard guard(lock_);
    *pin = ComPtr<IPin>(connected_).Detach();
    return *pin ? S_OK : VFW_E_NOT_CONNECTED;
}

HRESULT CBasePin::ConnectionMediaType(AM_MEDIA_TYPE* type) {
    if (!type) return E_POINTER;
    std::lock_guard guard(lock_);
    if (connected_) return CopyMediaType(type, type_);
    *type = {};
    return VFW_E_NOT_CONNECTED;
}

HRESULT CBasePin::QueryPinInfo(PIN_INFO* info) {
    if (!info) return E_POINTER;
    *info = {};
    info->pFilter = &filter_;
    // This reference belongs to the caller, who must release it.
    info->pFilter->AddRef();
    info->dir = direction_;
    const std::u16string_view name = name_;
    // Longer names are cut off, and the last element keeps the zero from the assignment above.
    constexpr size_t maxLength = sizeof PIN_INFO::achName / sizeof(WCHAR) - 1;
    std::copy_n(name.data(), std::min(name.size(), maxLength), info->achName);
    return S_OK;
}

HRESULT CBasePin::QueryDirection(PIN_DIRECTION* direction) {
    if (!direction) return E_POINTER;
    *direction = direction_;
    return S_OK;
}

HRESULT CBasePin::QueryId(WCHAR** id) {
    if (!id) return E_POINTER;
    // The view's size excludes the terminating zero, hence the additional character: the name "In"
    // needs (2 + 1) * 2 = 6 bytes. The caller must free them with CoTaskMemFree.
    const std::u16string_view name = name_;
    *id = static_cast<WCHAR*>(CoTaskMemAlloc((name.size() + 1) * sizeof(WCHAR)));
    if (!*id) return E_OUTOFMEMORY;
    std::copy_n(name_, name.size() + 1, *id);
    return S_OK;
}

HRESULT CBasePin::QueryAccept(const AM_MEDIA_TYPE* type) {
    if (!type) return E_POINTER;
    // Failures become S_FALSE as well, so the caller gets a plain yes or no.
    return CheckMediaType(CMediaType(*type)) == S_OK ? S_OK : S_FALSE;
}

HRESULT CBasePin::EnumMediaTypes(IEnumMediaTypes** types) {
    return TEnumerator<MediaTypesSource>::Create(*this, types);
}
