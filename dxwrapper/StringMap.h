#pragma once

#include "platform/streaming/BaseObject.h"
#include "platform/streaming/Mfx.h"

#include <map>
#include <string>

namespace Ardel::Audio::DX {

// A list of names for the host's menus. It announces more entries than it has names for. It is
// complete when it is handed out, hence it needs no lock.
class CStringMap final : public CUnknown, public IMfxNameList2 {
public:
    using CNames = std::map<LONG, std::string>;

    CStringMap(std::string title, LONG limit, CNames names)
        : CUnknown(nullptr), title_(std::move(title)), limit_(limit), names_(std::move(names)) {}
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
    const LONG limit_;
    const CNames names_;
};

} // namespace Ardel::Audio::DX
