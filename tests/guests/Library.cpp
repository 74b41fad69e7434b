// This file is built three times, with different definitions: as an effect with an editor, as a shell that
// contains two plug-ins, and as a shell that reports absurd numbers of plug-ins, parameters and programs.
#include "tests/guests/Guest.h"

using namespace Ardel::Audio::VSTHost;

// The definition below takes over this declaration's C linkage, so the record can be looked up in
// the library by its plain name.
extern "C" __attribute__((visibility("default"))) CGuestRecord guestRecord;
CGuestRecord guestRecord;

namespace {

// Deletes itself when the host closes it.
class CLibraryGuest : public CGuest {
public:
    // dispatch_ must copy the dispatcher installed by the base class before the body replaces it.
    // The lambda captures nothing, as it has to convert to a plain function pointer, and finds its
    // guest through the effect.
    explicit CLibraryGuest(VstDispatcher host) : CGuest(2, 2, host), dispatch_(effect.dispatcher) {
        ++guestRecord.open;
        guestRecord.last = this;
        guestRecord.guests.push_back(this);
        effect.dispatcher = [](AEffect* e, int32_t opcode, int32_t index, VstIntPtr value, void* pointer,
                               float option) {
            auto& guest = static_cast<CLibraryGuest&>(Of(e));
            if (opcode == effShellGetNextPlugin) return guest.NameNext(static_cast<char*>(pointer));
            const VstIntPtr answer = guest.dispatch_(e, opcode, index, value, pointer, option);
            if (opcode == effOpen && guestRecord.talk) guest.StartTalking();
            // Nothing may touch guest after this, so the answer was put in a local first.
            if (opcode == effClose) delete &guest;
            return answer;
        };
    }
    ~CLibraryGuest() {
        // The flag must be set before the join, or the thread would loop for ever. The thread uses
        // members of the base class, which outlive this body.
        ends_ = true;
        if (talker_.joinable()) talker_.join();
        --guestRecord.open;
        guestRecord.endedOn = std::this_thread::get_id();
        std::erase(guestRecord.guests, this);
        if (guestRecord.last == this) guestRecord.last = nullptr;
    }

private:
    void StartTalking() {
        talker_ = std::thread([this] {
            while (!ends_) {
                host(&effect, audioMasterAutomate, 1, 0, nullptr, 0);
                host(&effect, audioMasterAutomate, 99, 0, nullptr, 0);
                host(&effect, audioMasterGetTime, 0, 0, nullptr, 0);
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            }
        });
    }

    VstIntPtr NameNext(char* name) {
        if (GUEST_LIES) return std::strcpy(name, "One more"), 1;
        // Successive calls give 1001, 1002 and then 0, which ends the list; the build with
        // GUEST_LIES never ends it.
        if (named_ == 2) return 0;
        std::strcpy(name, named_ == 0 ? "Lead" : "Choir");
        return 1001 + named_++;
    }

    const VstDispatcher dispatch_;
    int named_ = 0;
    std::atomic<bool> ends_ = false;
    std::thread talker_;
};

} // namespace

extern "C" __attribute__((visibility("default"))) AEffect* VSTPluginMain(VstDispatcher host) {
    ++guestRecord.entered;
    if (host(nullptr, audioMasterVersion, 0, 0, nullptr, 0) < 2400) return nullptr;
    auto* const guest = new CLibraryGuest(host);
    guest->effect.resvd1 = 1; // a reserved field, which the host must ignore
    host(&guest->effect, audioMasterGetBlockSize, 0, 0, nullptr, 0);
    guest->effect.flags = effFlagsHasEditor;
    if (GUEST_IS_SHELL) {
        // With 1002 the guest becomes a synth with that ID; with 0 it is the shell itself.
        const auto id = static_cast<int32_t>(host(&guest->effect, audioMasterCurrentId, 0, 0, nullptr, 0));
        guest->category = id ? kPlugCategSynth : kPlugCategShell;
        guest->effect.uniqueID = id;
        // Replaces the editor flag set above.
        guest->effect.flags = effFlagsIsSynth | effFlagsProgramChunks;
        guest->effect.numInputs = 0;
        guest->name = "";
    }
    if (GUEST_LIES) guest->effect.numParams = guest->effect.numPrograms = 2000000000;
    // Runs last so that a test can override the values set above.
    if (guestRecord.prepare) guestRecord.prepare(*guest);
    return &guest->effect;
}
