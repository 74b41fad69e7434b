/*
 * Implements what filters have in common: the change between stopped, paused and running, the
 * search for pins, and the link to the graph and its clock. The pins themselves come from the
 * derived class through GetPinCount and GetPin. Connected pins are activated when the filter
 * leaves the stopped state and deactivated when it returns there. State changes hold a recursive
 * lock, so Run can call Pause while it holds the lock.
 */
#include "platform/streaming/BaseFilter.h"

#include "platform/streaming/Enumerator.h"
#include "platform/streaming/Results.h"

#include <algorithm>
#include <string_view>

namespace {

struct PinsSource {
    using Interface = IEnumPins;
    using Item = IPin*;
    using Owner = CBaseFilter;
    // The end of the list is a success code, which distinguishes it from E_FAIL for a pin that is
    // missing below the count.
    static HRESULT Get(CBaseFilter& filter, int position, IPin** pin) {
        if (position >= filter.GetPinCount()) return VFW_S_NO_MORE_ITEMS;
        *pin = filter.GetPin(position);
        if (!*pin) return E_FAIL;
        (*pin)->AddRef();
        return S_OK;
    }
    static void Free(IPin* pin) { pin->Release(); }
};

} // namespace

HRESULT CBaseFilter::NonDelegatingQueryInterface(const GUID& wanted, void** object) {
    // One pointer serves all three, because IBaseFilter derives from IMediaFilter, and that from
    // IPersist. IAMovieSetup is a separate base class and needs its own pointer.
    if (wanted == IBaseFilter::iid || wanted == IMediaFilter::iid || wanted == IPersist::iid)
        return GetInterface<IBaseFilter>(this, object);
    if (wanted == IAMovieSetup::iid) return GetInterface<IAMovieSetup>(this, object);
    return CUnknown::NonDelegatingQueryInterface(wanted, object);
}

HRESULT CBaseFilter::GetClassID(GUID* classId) {
    if (!classId) return E_POINTER;
    *classId = classId_;
    return S_OK;
}

template <class CALL>
HRESULT CBaseFilter::ForConnectedPins(CALL call) {
    HRESULT firstFailure = S_OK;
    for (int i = 0; i < GetPinCount(); ++i) {
        CBasePin* pin = GetPin(i);
        // Unconnected pins mustn't make the filter fail: an output pin without an allocator
        // returns VFW_E_NO_ALLOCATOR from Active.
        if (!pin || !pin->IsConnected()) continue;
        const HRESULT result = call(*pin);
        if (FAILED(result) && SUCCEEDED(firstFailure)) firstFailure = result;
    }
    return firstFailure;
}

HRESULT CBaseFilter::Stop() {
    std::lock_guard guard(lock_);
    HRESULT result = S_OK;
    if (state_ != State_Stopped) result = ForConnectedPins([](CBasePin& pin) { return pin.Inactive(); });
    // Set even if a pin has failed, since pins can be disconnected only while the filter is
    // stopped.
    state_ = State_Stopped;
    return result;
}

HRESULT CBaseFilter::Pause() {
    std::lock_guard guard(lock_);
    // From the running state, only state_ changes, because the pins are active already.
    if (state_ == State_Stopped) {
        const HRESULT result = ForConnectedPins([](CBasePin& pin) { return pin.Active(); });
        if (FAILED(result)) { // but some pins may already be active
            // state_ is still State_Stopped, so a later Stop wouldn't deactivate these pins. The
            // caller gets the original failure, not the result of this cleanup.
            ForConnectedPins([](CBasePin& pin) { return pin.Inactive(); });
            return result;
        }
    }
    state_ = State_Paused;
    return S_OK;
}

HRESULT CBaseFilter::Run(REFERENCE_TIME) {
    std::lock_guard guard(lock_);
    if (state_ == State_Stopped) {
        // This may call the override of a derived class, which prepares its own work.
        const HRESULT result = Pause();
        if (FAILED(result)) return result;
    }
    state_ = State_Running;
    return S_OK;
}

HRESULT CBaseFilter::GetState(DWORD, FILTER_STATE* state) {
    if (!state) return E_POINTER;
    *state = state_;
    return S_OK;
}

HRESULT CBaseFilter::SetSyncSource(IReferenceClock* clock) {
    std::lock_guard guard(lock_);
    clock_ = ComPtr<IReferenceClock>(clock);
    return S_OK;
}

// The temporary copy adds a reference, and Detach passes it to the caller. Without a clock, the
// caller gets null and S_OK.
HRESULT CBaseFilter::GetSyncSource(IReferenceClock** clock) {
    if (!clock) return E_POINTER;
    std::lock_guard guard(lock_);
    *clock = ComPtr<IReferenceClock>(clock_).Detach();
    return S_OK;
}

HRESULT CBaseFilter::EnumPins(IEnumPins** pins) { return TEnumerator<PinsSource>::Create(*this, pins); }

HRESULT CBaseFilter::FindPin(const WCHAR* id, IPin** pin) {
    if (!id || !pin) return E_POINTER;
    *pin = nullptr;
    std::lock_guard guard(lock_);
    // The id of a pin is its name, which is also what CBasePin::QueryId returns.
    for (int i = 0; i < GetPinCount() && !*pin; ++i) {
        CBasePin* candidate = GetPin(i);
        if (candidate && std::u16string_view(candidate->GetName()) == id)
            *pin = ComPtr<IPin>(candidate).Detach(); // with a reference for the caller
    }
    return *pin ? S_OK : VFW_E_NOT_FOUND;
}

HRESULT CBaseFilter::QueryFilterInfo(FILTER_INFO* info) {
    if (!info) return E_POINTER;
    std::lock_guard guard(lock_);
    *info = {};
    // One element remains for the terminating zero, which the assignment above has written: of 128
    // elements, at most 127 are filled.
    constexpr size_t maxLength = sizeof FILTER_INFO::achName / sizeof(WCHAR) - 1;
    std::copy_n(name_.data(), std::min(name_.size(), maxLength), info->achName);
    info->pGraph = ComPtr<IFilterGraph>(graph_).Detach();
    return S_OK;
}

HRESULT CBaseFilter::JoinFilterGraph(IFilterGraph* graph, const WCHAR* name) {
    std::lock_guard guard(lock_);
    graph_ = graph;
    name_ = name ? name : u"";
    return S_OK;
}

HRESULT CBaseFilter::Register() {
    const AMOVIESETUP_FILTER* setup = GetSetupData();
    return setup ? RegisterFilter(*setup) : S_FALSE;
}

HRESULT CBaseFilter::Unregister() {
    const AMOVIESETUP_FILTER* setup = GetSetupData();
    return setup ? UnregisterFilter(*setup->clsID) : S_FALSE;
}
