#pragma once

#include "platform/com/ComPtr.h"
#include "platform/streaming/BaseObject.h"

#include <new>

// Enumerates the pins of a filter or the media types of a pin. SOURCE must define these types and functions:
// - Interface, which the enumerator implements, and Item, which its Next function returns
// - Owner, the object that has the items. The enumerator keeps a reference to it.
// - Get(owner, position, item), which returns S_OK if there is an item at this position, and Free(item)
template <class SOURCE>
class TEnumerator final : public CUnknown, public SOURCE::Interface {
    using Owner = typename SOURCE::Owner;
    using Item = typename SOURCE::Item;

public:
    static HRESULT Create(Owner& owner, typename SOURCE::Interface** out) {
        if (!out) return E_POINTER;
        *out = new (std::nothrow) TEnumerator(owner, 0);
        return *out ? S_OK : E_OUTOFMEMORY;
    }
    DECLARE_IUNKNOWN

    HRESULT Next(ULONG count, Item* items, ULONG* fetched) override {
        if (!items) return E_POINTER;
        if (!fetched && count > 1) return E_INVALIDARG; // the caller couldn't know how many items it gets
        if (fetched) *fetched = 0;
        ULONG done = 0;
        while (done < count && SOURCE::Get(*owner_, position_, &items[done]) == S_OK) {
            ++done;
            ++position_;
        }
        if (fetched) *fetched = done;
        return done == count ? S_OK : S_FALSE;
    }
    HRESULT Skip(ULONG count) override {
        for (; count > 0; --count) {
            Item item;
            const HRESULT result = Next(1, &item, nullptr);
            if (result != S_OK) return result;
            SOURCE::Free(item);
        }
        return S_OK;
    }
    HRESULT Reset() override {
        position_ = 0;
        return S_OK;
    }
    HRESULT Clone(typename SOURCE::Interface** copy) override {
        if (!copy) return E_POINTER;
        *copy = new (std::nothrow) TEnumerator(*owner_, position_);
        return *copy ? S_OK : E_OUTOFMEMORY;
    }

protected:
    HRESULT NonDelegatingQueryInterface(const GUID& wanted, void** object) override {
        if (wanted == SOURCE::Interface::iid) return GetInterface<typename SOURCE::Interface>(this, object);
        return CUnknown::NonDelegatingQueryInterface(wanted, object);
    }

private:
    TEnumerator(Owner& owner, int position) : CUnknown(nullptr), owner_(&owner), position_(position) {}

    ComPtr<Owner> owner_;
    int position_;
};
