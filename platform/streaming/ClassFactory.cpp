#include "platform/streaming/ClassFactory.h"

#include <new>

__attribute__((weak)) std::span<const CFactoryTemplate> GetFactoryTemplates() { return {}; }

namespace {

std::atomic<int> serverLocks = 0;

class CClassFactory final : public CUnknown, public IClassFactory {
public:
    explicit CClassFactory(const CFactoryTemplate& entry) : CUnknown(nullptr), template_(entry) {}
    DECLARE_IUNKNOWN

    HRESULT CreateInstance(IUnknown* outer, const GUID& wanted, void** object) override {
        if (!object) return E_POINTER;
        *object = nullptr;
        // If the new object becomes a part of `outer`, all its interfaces except IUnknown forward AddRef and
        // Release to `outer`. So `outer` must ask for IUnknown, which counts the references to the part.
        if (outer && wanted != IUnknown::iid) return E_NOINTERFACE;
        HRESULT result = S_OK;
        CUnknown* created = nullptr;
        try {
            created = template_.create(outer, &result);
        } catch (const std::bad_alloc&) {
            return E_OUTOFMEMORY;
        }
        if (!created) return FAILED(result) ? result : E_OUTOFMEMORY;
        // If `create` has returned an object but set `result` to a failure, the object is only released.
        IUnknown* identity = created->GetNonDelegatingUnknown();
        if (SUCCEEDED(result)) result = identity->QueryInterface(wanted, object);
        identity->Release(); // deletes the object, unless QueryInterface has added a reference
        return result;
    }

    HRESULT LockServer(BOOL lock) override {
        serverLocks += lock ? 1 : -1;
        return S_OK;
    }

protected:
    HRESULT NonDelegatingQueryInterface(const GUID& wanted, void** object) override {
        if (wanted == IClassFactory::iid) return GetInterface<IClassFactory>(this, object);
        return CUnknown::NonDelegatingQueryInterface(wanted, object);
    }

private:
    const CFactoryTemplate& template_;
};

} // namespace

HRESULT DllGetClassObject(const GUID& classId, const GUID& wanted, void** object) {
    if (!object) return E_POINTER;
    *object = nullptr;
    if (wanted != IUnknown::iid && wanted != IClassFactory::iid) return E_NOINTERFACE;
    for (const CFactoryTemplate& entry : GetFactoryTemplates()) {
        if (*entry.classId != classId) continue;
        auto* factory = new (std::nothrow) CClassFactory(entry);
        if (!factory) return E_OUTOFMEMORY;
        const HRESULT result = factory->QueryInterface(wanted, object);
        factory->Release(); // QueryInterface has added a reference for the caller
        return result;
    }
    return CLASS_E_CLASSNOTAVAILABLE;
}

HRESULT DllCanUnloadNow() { return serverLocks == 0 && CBaseObject::GetObjectCount() == 0 ? S_OK : S_FALSE; }
