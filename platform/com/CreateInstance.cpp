#include "platform/com/CreateInstance.h"

#include "platform/com/ComPtr.h"
#include "platform/com/Registry.h"

#include <dlfcn.h>
#include <map>
#include <mutex>
#include <string>

namespace {

using GetClassObject = HRESULT (*)(const GUID&, const GUID&, void**);
using CanUnloadNow = HRESULT (*)();

std::mutex librariesLock;

std::map<std::string, void*>& GetLoadedLibraries() {
    static std::map<std::string, void*> libraries;
    return libraries;
}

std::string FindServer(const GUID& classId) {
    HKEY key;
    std::string path;
    if (RegOpenKeyEx(HKEY_CLASSES_ROOT, "CLSID\\" + ToText(classId) + "\\InprocServer32", &key) ==
        ERROR_SUCCESS) {
        RegQueryValueEx(key, "", path);
        RegCloseKey(key);
    }
    return path.c_str(); // drops the final zero that the stored value may contain
}

} // namespace

HRESULT CoCreateInstance(const GUID& classId, IUnknown* outer, const GUID& wanted, void** object) {
    if (!object) return E_POINTER;
    *object = nullptr;
    const std::string path = FindServer(classId);
    if (path.empty()) return REGDB_E_CLASSNOTREG;
    ComPtr<IClassFactory> factory;
    {
        // CoFreeUnusedLibraries needs this lock, too, so it can't unload the library before a factory exists.
        std::lock_guard guard(librariesLock);
        void*& library = GetLoadedLibraries()[path];
        if (!library) library = dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL);
        const auto getClassObject =
            library ? reinterpret_cast<GetClassObject>(dlsym(library, "DllGetClassObject")) : nullptr;
        if (!getClassObject) return REGDB_E_CLASSNOTREG;
        const HRESULT result = getClassObject(classId, IClassFactory::iid, factory.OutVoid());
        if (FAILED(result)) return result;
    }
    return factory->CreateInstance(outer, wanted, object);
}

void CoFreeUnusedLibraries() {
    std::lock_guard guard(librariesLock);
    std::erase_if(GetLoadedLibraries(), [](auto& entry) {
        if (!entry.second) return true;
        const auto canUnload = reinterpret_cast<CanUnloadNow>(dlsym(entry.second, "DllCanUnloadNow"));
        return canUnload && canUnload() == S_OK && dlclose(entry.second) == 0;
    });
}
