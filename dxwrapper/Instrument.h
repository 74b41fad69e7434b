#pragma once

#include "dxwrapper/StringMap.h"
#include "platform/com/ComPtr.h"

#include <mutex>

namespace Ardel::Audio::DX {

// The names of patches, notes and controllers, for hosts that use the plug-in as a software synthesizer. Each
// list is created at the first request, and then reused. The host may call these functions on any thread.
class CInstrument final : public CUnknown, public IMfxInstrument {
public:
    explicit CInstrument(const char* name) : CUnknown(nullptr), name_(name) {}
    DECLARE_IUNKNOWN

    HRESULT GetName(char* text, LONG size) override;
    HRESULT GetBanks(LONG** banks, LONG* count) override;
    HRESULT IsDrumPatch(LONG bank, LONG patch) override;
    HRESULT IsPatchAvailable(LONG bank, LONG patch) override;
    HRESULT GetPatchNames(LONG bank, IMfxNameList** names) override;
    HRESULT GetNoteNames(LONG bank, LONG patch, IMfxNameList** names) override;
    HRESULT GetControllerNames(IMfxNameList** names) override;
    HRESULT GetRPNNames(IMfxNameList** names) override;
    HRESULT GetNRPNNames(IMfxNameList** names) override;

protected:
    HRESULT NonDelegatingQueryInterface(const GUID& wanted, void** object) override;

private:
    enum EList { PatchNames, NoteNames, ControllerNames, RPNNames, NRPNNames };
    // `key` distinguishes the lists of one kind: it is the bank, a combination of bank and patch, or 0.
    HRESULT GetNames(EList kind, LONG key, IMfxNameList** names);

    const std::string name_;
    std::mutex lock_;
    std::map<std::pair<EList, LONG>, ComPtr<CStringMap>> lists_;
};

} // namespace Ardel::Audio::DX
