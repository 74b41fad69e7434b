/*
 * Answers the requests that a plug-in makes to its host through a single C function. The request
 * carries only an AEffect pointer, so a map protected by a mutex leads from it to the adapter,
 * whose processor, parameters or editor then does the work. An effect must be added before its
 * requests can reach an adapter; until then, and after its removal, it gets fixed answers. The
 * identifier for shell libraries takes another path: it is kept for each thread and needs no
 * adapter.
 */
#include "foundation/core/Text.h"
#include "pluginhost/vst/AdoptedEffects.h"
#include "pluginhost/vst/PluginAdapter.h"

#include <algorithm>
#include <cstring>
#include <mutex>
#include <unordered_map>

namespace Ardel::Audio::VSTHost {

namespace {

// Locked only while `adopted` is accessed, never while a plug-in's code runs.
std::mutex adoptedLock;
std::unordered_map<const AEffect*, CVSTPluginAdapter*> adopted;

thread_local int32_t currentShellId = 0;

// The effect is only compared by address and never dereferenced, so a null or unknown pointer
// simply gives null. The lock ends on return and protects just the map, so the adapter must
// outlive the caller's use of it.
CVSTPluginAdapter* FindAdapter(const AEffect* effect) {
    const std::lock_guard hold(adoptedLock);
    const auto found = adopted.find(effect);
    return found == adopted.end() ? nullptr : found->second;
}

// The index comes from the plug-in, so it is checked here. Null makes the callers ignore the
// request.
CVSTHostParamAdapter* FindParam(CVSTPluginAdapter* adapter, int32_t index) {
    if (!adapter) return nullptr;
    CVSTHostParamsAdapter& params = adapter->GetProcessor().GetParams();
    return index >= 0 && index < params.GetCount() ? &params.At(index) : nullptr;
}

// Writes at most 63 characters and the terminating zero, so the target needs room for 64 bytes.
void CopyName(const char* name, void* target) {
    constexpr size_t longest = 63;
    if (!target) return;
    const size_t length = std::min(std::strlen(name), longest);
    std::memcpy(target, name, length);
    static_cast<char*>(target)[length] = 0;
}

bool CanDo(CVSTPluginAdapter* adapter, const char* what) {
    if (!what) return false;
    // A plug-in that asks for "sizeWindow" reports its editor's size itself.
    if (Core::AreStringsEqual(what, "sizeWindow")) {
        if (adapter && adapter->GetEditor()) adapter->GetEditor()->SetResizesItself();
        return true;
    }
    static constexpr const char* abilities[] = {"sendVstEvents", "sendVstMidiEvent", "shellCategory",
                                                "sendVstTimeInfo"};
    return std::any_of(std::begin(abilities), std::end(abilities),
                       [what](const char* ability) { return Core::AreStringsEqual(what, ability); });
}

} // namespace

void AdoptedEffects::Add(AEffect& effect, CVSTPluginAdapter& adapter) {
    const std::lock_guard hold(adoptedLock);
    // Replaces an entry that is still registered for the same address.
    adopted[&effect] = &adapter;
}

void AdoptedEffects::Remove(AEffect& effect) {
    const std::lock_guard hold(adoptedLock);
    adopted.erase(&effect);
}

// Scopes can be nested if they end in reverse order: with 5 and then 7 inside it, the identifier
// goes from 0 to 5, 7, 5 and back to 0.
CScopedShellId::CScopedShellId(int32_t id) : previous_(std::exchange(currentShellId, id)) {}
CScopedShellId::~CScopedShellId() { currentShellId = previous_; }

// A plug-in may call this from its entry point, before it has been added, so every case must cope
// with a null adapter.
VstIntPtr HostCallback(AEffect* effect, int32_t opcode, int32_t index, VstIntPtr value, void* pointer,
                       float) {
    constexpr int32_t interfaceVersion = 2400, hostVersion = 1000;
    constexpr int32_t unknownSampleRate = 44100, unknownBlockSize = 512;
    CVSTPluginAdapter* const adapter = FindAdapter(effect);
    switch (opcode) {
    case audioMasterAutomate:
        if (auto* const param = FindParam(adapter, index)) param->OnAutomated();
        return 0;
    case audioMasterBeginEdit:
        if (auto* const param = FindParam(adapter, index)) param->OnBeginEdit();
        return 0;
    case audioMasterEndEdit:
        if (auto* const param = FindParam(adapter, index)) param->OnEndEdit();
        return 0;
    case audioMasterVersion:
        return interfaceVersion;
    case audioMasterCurrentId:
        return currentShellId;
    case audioMasterGetTime:
        // The structure belongs to the processor, and the plug-in reads it after this call has
        // returned.
        return adapter ? reinterpret_cast<VstIntPtr>(adapter->GetProcessor().RequestTimeInfo()) : 0;
    case audioMasterSizeWindow: // index contains the width, and value the height
        if (adapter && adapter->GetEditor())
            adapter->GetEditor()->OnResized(index, static_cast<int32_t>(value));
        return 1;                  // the host supports this
    case audioMasterGetSampleRate: // rounded to float, like the rate that the plug-in gets from Initialize
        return adapter ? Core::ToInt32(static_cast<float>(adapter->GetProcessor().GetSampleRate()))
                       : unknownSampleRate;
    case audioMasterGetBlockSize:
        // An adapter without a known block size answers 1024, the processor's default, not 512.
        return adapter ? adapter->GetProcessor().GetBlockSize() : unknownBlockSize;
    case audioMasterGetVendorString:
        CopyName("Quillon Audio", pointer);
        return 0;
    case audioMasterGetProductString:
        CopyName("Quillon's VST Host", pointer);
        return 0;
    case audioMasterGetVendorVersion:
        return hostVersion;
    case audioMasterCanDo:
        return CanDo(adapter, static_cast<const char*>(pointer));
    case audioMasterGetLanguage:
        return kVstLangEnglish;
    default:
        return 0;
    }
}

} // namespace Ardel::Audio::VSTHost
