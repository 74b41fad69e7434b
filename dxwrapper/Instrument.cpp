#include "dxwrapper/Instrument.h"

#include "platform/com/TaskMemory.h"

#include <algorithm>
#include <new>

namespace Ardel::Audio::DX {

namespace {

constexpr LONG MaxBank = 16383;
constexpr LONG MaxPatch = 127;

// -1 means any bank or any patch.
bool IsValidBank(LONG bank) { return bank >= -1 && bank <= MaxBank; }
bool IsValidPatch(LONG bank, LONG patch) { return IsValidBank(bank) && patch >= -1 && patch <= MaxPatch; }

struct CListContent {
    const char* titleSuffix;
    LONG entryCount;
    CStringMap::CNames names;
};

} // namespace

HRESULT CInstrument::NonDelegatingQueryInterface(const GUID& wanted, void** object) {
    if (wanted == IMfxInstrument::iid) return GetInterface<IMfxInstrument>(this, object);
    return CUnknown::NonDelegatingQueryInterface(wanted, object);
}

HRESULT CInstrument::GetName(char* text, LONG size) {
    if (!text || size < static_cast<LONG>(name_.size()) + 1) return E_POINTER;
    std::copy_n(name_.c_str(), name_.size() + 1, text);
    return S_OK;
}

HRESULT CInstrument::GetBanks(LONG** banks, LONG* count) {
    if (!banks || !count) return E_POINTER;
    *banks = static_cast<LONG*>(CoTaskMemAlloc(sizeof(LONG)));
    if (!*banks) return E_OUTOFMEMORY;
    **banks = 0;
    *count = 1;
    return S_OK;
}

HRESULT CInstrument::IsDrumPatch(LONG bank, LONG patch) {
    return IsValidPatch(bank, patch) ? S_FALSE : E_INVALIDARG;
}

HRESULT CInstrument::IsPatchAvailable(LONG bank, LONG patch) {
    return IsValidPatch(bank, patch) ? S_OK : E_INVALIDARG;
}

HRESULT CInstrument::GetPatchNames(LONG bank, IMfxNameList** names) {
    return IsValidBank(bank) ? GetNames(PatchNames, bank, names) : E_INVALIDARG;
}

HRESULT CInstrument::GetNoteNames(LONG bank, LONG patch, IMfxNameList** names) {
    if (!IsValidBank(bank)) return E_INVALIDARG;
    const LONG bankAndPatch = bank * 0x10000 | (patch & 0xFFFF); // each patch has a list of its own
    const HRESULT result = GetNames(NoteNames, bankAndPatch, names);
    return result == S_OK ? S_FALSE : result; // S_FALSE: the list contains no names
}

HRESULT CInstrument::GetControllerNames(IMfxNameList** names) { return GetNames(ControllerNames, 0, names); }
HRESULT CInstrument::GetRPNNames(IMfxNameList** names) { return GetNames(RPNNames, 0, names); }
HRESULT CInstrument::GetNRPNNames(IMfxNameList** names) { return GetNames(NRPNNames, 0, names); }

// `key` distinguishes lists of the same kind, for example the patches of different banks.
HRESULT CInstrument::GetNames(EList kind, LONG key, IMfxNameList** names) {
    if (!names) return E_POINTER;
    *names = nullptr;
    try {
        static const CListContent contents[] = {
            // In the order of EList: the end of the title, the number of entries, and the known names.
            // RPN and NRPN 16383 aren't counted: this number selects no parameter.
            {" Patches", 128, {{0, "Sine"}, {1, "Square"}, {2, "Saw-Tooth"}}},
            {" Notes", 128, {}},
            {" Controllers", 128, {{7, "Volume"}, {10, "Pan"}}},
            {" RPNs", 16383, {}},
            {" NRPNs", 16383, {}},
        };
        const std::lock_guard hold(lock_);
        ComPtr<CStringMap>& list = lists_[{kind, key}];
        if (!list) {
            const CListContent& content = contents[kind];
            list = MakeComponent<CStringMap>(name_ + content.titleSuffix, content.entryCount, content.names);
        }
        *names = ComPtr<IMfxNameList>(list.Get()).Detach();
        return S_OK;
    } catch (const std::bad_alloc&) {
        return E_OUTOFMEMORY;
    }
}

} // namespace Ardel::Audio::DX
