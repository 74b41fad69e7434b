#pragma once

#include "dxwrapper/StringMap.h"
#include "platform/com/ComPtr.h"

#include <mutex>

namespace Ardel::Audio::DX {

// What a host shows of the plug-in as a soft synth: the names of its patches, notes and
// controllers. Each list is made when it is first asked for and stays the same object. Hosts
// ask from their own threads while the filter streams.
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
    // The list of a kind for this key, which is that of the bank, the patch or 0.
    HRESULT GetNames(EList kind, LONG key, IMfxNameList** names);

    const std::string name_;
    std::mutex lock_;
    std::map<std::pair<EList, LONG>, ComPtr<CStringMap>> lists_;
};

} // namespace Ardel::Audio::DX
