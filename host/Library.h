// Loads a plug-in's library, registers its classes and creates its objects.
#pragma once

#include "platform/com/ComPtr.h"
#include "platform/streaming/Filters.h"

#include <memory>
#include <string>
#include <vector>

namespace Host {

class Library {
public:
    // If the file is not a plug-in, returns null and sets error to one line that says why.
    static std::unique_ptr<Library> Load(const std::string& path, std::string& error);
    // Unloads the library. All objects that it has created must have been released before.
    ~Library();
    Library(const Library&) = delete;
    Library& operator=(const Library&) = delete;

    HRESULT Register() const { return register_(); }
    HRESULT Unregister() const { return unregister_(); }
    bool CanUnload() const { return canUnload_() == S_OK; }

    // Returns the class identifiers of the effects that Register has entered into the registry.
    std::vector<GUID> FindEffects() const;
    // Works without Register: the library is not looked up in the registry.
    HRESULT Create(const GUID& classId, const GUID& wanted, void** object) const;
    ComPtr<IBaseFilter> CreateEffect(const GUID& classId) const;

private:
    explicit Library(void* module) : module_(module) {}
    template <class FUNCTION>
    bool FindFunction(const char* name, FUNCTION& function);

    void* const module_;
    std::string path_;
    HRESULT (*register_)() = nullptr;
    HRESULT (*unregister_)() = nullptr;
    HRESULT (*canUnload_)() = nullptr;
    HRESULT (*getClassObject_)(const GUID&, const GUID&, void**) = nullptr;
};

} // namespace Host
