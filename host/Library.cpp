#include "host/Library.h"

#include "platform/Shell.h"
#include "platform/Text.h"
#include "platform/com/CreateInstance.h"
#include "platform/com/Registry.h"

#include <dlfcn.h>
#include <filesystem>

namespace fs = std::filesystem;

namespace Host {

namespace {

bool ParseGuid(const std::string& text, GUID& guid) {
    constexpr int partsCount = 11;
    constexpr int textLength = 38; // with the braces
    unsigned parts[partsCount];
    int end = 0;
    const int readCount = std::sscanf(text.c_str(), "{%8x-%4x-%4x-%2x%2x-%2x%2x%2x%2x%2x%2x}%n", &parts[0],
                                      &parts[1], &parts[2], &parts[3], &parts[4], &parts[5], &parts[6],
                                      &parts[7], &parts[8], &parts[9], &parts[10], &end);
    if (readCount != partsCount || end != textLength) return false;
    guid = {parts[0], static_cast<uint16_t>(parts[1]), static_cast<uint16_t>(parts[2]), {}};
    for (int i = 0; i < 8; ++i)
        guid.Data4[i] = static_cast<uint8_t>(parts[3 + i]);
    return true;
}

} // namespace

template <class FUNCTION>
bool Library::FindFunction(const char* name, FUNCTION& function) {
    function = reinterpret_cast<FUNCTION>(dlsym(module_, name));
    return function != nullptr;
}

std::unique_ptr<Library> Library::Load(const std::string& path, std::string& error) {
    std::error_code ignored;
    // Made absolute, because dlopen searches the system's folders for a name without a slash.
    void* module = dlopen(fs::absolute(path, ignored).c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!module) {
        const char* reason = dlerror();
        error = reason ? reason : path + ": cannot be loaded";
        return nullptr;
    }
    std::unique_ptr<Library> library(new Library(module));
    if (!library->FindFunction("DllGetClassObject", library->getClassObject_) ||
        !library->FindFunction("DllCanUnloadNow", library->canUnload_) ||
        !library->FindFunction("DllRegisterServer", library->register_) ||
        !library->FindFunction("DllUnregisterServer", library->unregister_)) {
        error = path + ": not a plug-in";
        return nullptr;
    }
    library->path_ = GetModuleFileName(reinterpret_cast<const void*>(library->getClassObject_));
    return library;
}

Library::~Library() {
    CoFreeUnusedLibraries(); // CoCreateInstance may have loaded the library a second time
    dlclose(module_);
}

std::vector<GUID> Library::FindEffects() const {
    std::vector<GUID> effects;
    HKEY plugins;
    if (RegOpenKeyEx(HKEY_CLASSES_ROOT, "DXPlugins", &plugins) != ERROR_SUCCESS) return effects;
    std::string guid;
    for (DWORD i = 0; RegEnumKeyEx(plugins, i, guid) == ERROR_SUCCESS; ++i) {
        HKEY server;
        if (RegOpenKeyEx(HKEY_CLASSES_ROOT, "CLSID\\" + guid + "\\InprocServer32", &server) != ERROR_SUCCESS)
            continue;
        std::string path;
        RegQueryValueEx(server, "", path); // the library that contains the class
        RegCloseKey(server);
        GUID classId;
        const bool isOwnClass = path.c_str() == path_; // c_str() drops a zero that the value may end with
        if (isOwnClass && ParseGuid(guid, classId)) effects.push_back(classId);
    }
    RegCloseKey(plugins);
    return effects;
}

HRESULT Library::Create(const GUID& classId, const GUID& wanted, void** object) const {
    ComPtr<IClassFactory> factory;
    const HRESULT result = getClassObject_(classId, IClassFactory::iid, factory.OutVoid());
    return SUCCEEDED(result) ? factory->CreateInstance(nullptr, wanted, object) : result;
}

ComPtr<IBaseFilter> Library::CreateEffect(const GUID& classId) const {
    ComPtr<IBaseFilter> effect;
    Create(classId, IBaseFilter::iid, effect.OutVoid());
    return effect;
}

} // namespace Host
