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

// Around each call that tells the host what the person has done. Before it returns, the host may take
// our windows away and let go of the object that calls it. On the thread of the windows someone is in
// the middle of a message then, so the object and the skin stay until that is over.
class CHostCall {
public:
    // The object may have ended before, with the last of its references.
    CHostCall(CUnknown* object, std::shared_ptr<CReferences> references);
    explicit CHostCall(CUnknown& object) : CHostCall(&object, object.GetReferences()) {}
    CHostCall(const CHostCall&) = delete;
    CHostCall& operator=(const CHostCall&) = delete;
    ~CHostCall();

private:
    std::optional<GUI::COutsideCall> call_; // elsewhere nothing is held
    CUnknown* object_ = nullptr;            // has a reference of ours
    std::shared_ptr<CReferences> references_;
};

// An edit of one parameter, for the host's automation.
struct CParamCall {
    ComPtr<CMediaParams> params;
    CMediaParams::EEdit edit;
    DWORD row;
    MP_DATA value;
    void Send() { params->TellHost(edit, &row, 1, &value); }
};

// A controller that the plug-in sends.
struct CControllerCall {
    ComPtr<IMfxInputCallback> host;
    ComPtr<IMfxInputPort> port;
    CHostTime time;
    int64_t position; // in the song
    MfxEvent event;
    void Send() {
        event.ticks = time.SamplesToTicks(position);
        host->OnEvent(port.Get(), &event);
    }
};

// Hosts take their own locks when they are called, and call us while they hold them: no lock of
// ours may be held meanwhile. Whoever takes one while parameters may change has one of these
// first. What its thread tells the host then waits until it ends, after the lock; where several
// are nested, down to other plug-ins in the stream, until the outermost does.
//
// The models' thread is as good as a lock, since others wait for it: what it tells the host is
// passed on by a thread that nobody waits for.
class CHostCalls {
public:
    CHostCalls();
    ~CHostCalls();
    CHostCalls(const CHostCalls&) = delete;
    CHostCalls& operator=(const CHostCalls&) = delete;

    static bool AreWaiting(); // those of this thread
    template <class Call>
    static void Send(Call call) {
        if (AreWaiting())
            Keep(std::move(call));
        else
            call.Send();
    }

private:
    using CCall = std::variant<CParamCall, CControllerCall>;
    static constexpr size_t UsualCalls = 24; // need no memory of their own

    static bool AreChangesOfOneParam(const CCall& a, const CCall& b);
    static void Keep(CCall call);
    static void Deliver(CCall call);

    alignas(std::max_align_t) std::array<std::byte, UsualCalls * sizeof(CCall)> buffer_;
    std::pmr::monotonic_buffer_resource memory_{buffer_.data(), buffer_.size()};
    std::pmr::vector<CCall> calls_{&memory_};
};

} // namespace Ardel::Audio::DX
