#pragma once

#include "dxwrapper/HostTime.h"
#include "dxwrapper/MediaParams.h"
#include "gui/ModalCall.h"

#include <array>
#include <cstddef>
#include <memory_resource>
#include <optional>
#include <variant>

namespace Ardel::Audio::DX {

// Surrounds each call that reports an edit to the host. Before such a call returns, the host may close our
// windows and release the object that made the call. On the UI thread, the guard therefore keeps this object
// alive until no modal call and no call to the host is in progress.
class CHostCallGuard {
public:
    // `object` may already have been destroyed: `references` is checked first.
    CHostCallGuard(CUnknown* object, std::shared_ptr<CReferences> references);
    explicit CHostCallGuard(CUnknown& object) : CHostCallGuard(&object, object.GetReferences()) {}
    CHostCallGuard(const CHostCallGuard&) = delete;
    CHostCallGuard& operator=(const CHostCallGuard&) = delete;
    ~CHostCallGuard();

private:
    std::optional<GUI::COutsideCall> call_; // empty on threads without windows
    CUnknown* object_ = nullptr;            // not null: the guard has added a reference
    std::shared_ptr<CReferences> references_;
};

// Reports an edit of one parameter, so that the host can record it as automation.
struct CParamCall {
    ComPtr<CMediaParams> params;
    CMediaParams::EEdit edit;
    DWORD row;
    MP_DATA value;
    void Send() { params->CallHost(edit, &row, 1, &value); }
};

// Send also converts the event's position to ticks, because the conversion calls the host, too.
struct CControllerCall {
    ComPtr<IMfxInputCallback> host;
    ComPtr<IMfxInputPort> port;
    CHostTime time;
    int64_t position; // in the song, in samples
    MfxEvent event;
    void Send() {
        event.ticks = time.SamplesToTicks(position);
        host->OnEvent(port.Get(), &event);
    }
};

// Stores this thread's calls to the host, and makes them when the queue is destroyed. If queues are nested,
// even those of several plug-in instances in one stream, the outermost one stores all calls.
//
// This avoids deadlocks: the host takes its own locks when it is called, and may hold the same locks when it
// calls us. So we must not call the host while holding a lock. Code that takes a lock while parameters may
// change must create a queue first, so that it is destroyed after unlocking.
//
// Other threads may hold locks while they wait for the models' thread (see Plugin::IsModelsThread). So the
// models' thread must not call the host, either: another thread makes its calls.
class CHostCallQueue {
public:
    CHostCallQueue();
    ~CHostCallQueue();
    CHostCallQueue(const CHostCallQueue&) = delete;
    CHostCallQueue& operator=(const CHostCallQueue&) = delete;

    static bool MustDefer(); // whether this thread must not call the host now
    template <class Call>
    static void Send(Call call) {
        if (MustDefer())
            Defer(std::move(call));
        else
            call.Send();
    }

private:
    using CCall = std::variant<CParamCall, CControllerCall>;
    static constexpr size_t UsualCalls = 24; // up to this number, the queue allocates no memory

    static bool AreChangesOfOneParam(const CCall& a, const CCall& b);
    static void Defer(CCall call);
    static void SendOrPost(CCall call);

    alignas(std::max_align_t) std::array<std::byte, UsualCalls * sizeof(CCall)> buffer_;
    std::pmr::monotonic_buffer_resource memory_{buffer_.data(), buffer_.size()};
    std::pmr::vector<CCall> calls_{&memory_};
};

} // namespace Ardel::Audio::DX
