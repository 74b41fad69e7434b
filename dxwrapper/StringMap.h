#pragma once

#include "platform/streaming/BaseObject.h"
#include "platform/streaming/Mfx.h"

#include <map>
#include <string>

namespace Ardel::Audio::DX {

// A list of names for the host's menus. Names may be empty. The list never changes, so it needs no lock.
class CStringMap final : public CUnknown, public IMfxNameList2 {
public:
    using CNames = std::map<LONG, std::string>;

    CStringMap(std::string title, LONG entryCount, CNames names)
        : CUnknown(nullptr), title_(std::move(title)), entryCount_(entryCount), names_(std::move(names)) {}
    DECLARE_IUNKNOWN

    HRESULT GetTitle(char* text, LONG size) override;
    HRESULT GetCount(LONG* count) override;
    HRESULT GetName(LONG index, char* text, LONG size) override;
    HRESULT GetNameCount(LONG* count) override;
    HRESULT Reserved7(void*) override { return E_FAIL; }
    HRESULT Reserved8(void*, void*, void*, void*) override { return E_FAIL; }
    HRESULT FindName(LONG key, char* text, LONG size) override;

protected:
    HRESULT NonDelegatingQueryInterface(const GUID& wanted, void** object) override;

private:
    const std::string title_;
    const LONG entryCount_;
    const CNames names_;
};

} // namespace Ardel::Audio::DX
