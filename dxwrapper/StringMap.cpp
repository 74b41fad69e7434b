#include "dxwrapper/StringMap.h"

#include <algorithm>

namespace Ardel::Audio::DX {

namespace {

void CopyText(const std::string& source, char* text, LONG size) {
    if (!text || size <= 0) return;
    const size_t length = std::min(source.size(), static_cast<size_t>(size) - 1);
    std::copy_n(source.data(), length, text);
    text[length] = 0;
    text[size - 1] = 0; // hosts get a buffer that ends with a zero, even if the text is shorter
}

} // namespace

HRESULT CStringMap::NonDelegatingQueryInterface(const GUID& wanted, void** object) {
    if (wanted == IMfxNameList::iid || wanted == IMfxNameList2::iid)
        return GetInterface<IMfxNameList2>(this, object);
    return CUnknown::NonDelegatingQueryInterface(wanted, object);
}

HRESULT CStringMap::GetTitle(char* text, LONG size) {
    if (!text) return E_POINTER;
    CopyText(title_, text, size);
    return S_OK;
}

HRESULT CStringMap::GetCount(LONG* count) {
    if (!count) return E_POINTER;
    *count = entryCount_;
    return S_OK;
}

HRESULT CStringMap::GetName(LONG index, char* text, LONG size) {
    if (!text && size > 0) return E_POINTER;
    if (index < 0 || index >= entryCount_) return E_INVALIDARG;
    const auto name = names_.find(index);
    CopyText(name == names_.end() ? "" : name->second, text, size);
    return S_OK;
}

HRESULT CStringMap::GetNameCount(LONG* count) {
    if (!count) return E_POINTER;
    *count = static_cast<LONG>(names_.size());
    return S_OK;
}

HRESULT CStringMap::FindName(LONG key, char* text, LONG size) {
    if (!text && size > 0) return E_POINTER;
    const auto name = names_.find(key);
    if (name == names_.end()) return S_FALSE;
    CopyText(name->second, text, size);
    return S_OK;
}

} // namespace Ardel::Audio::DX
