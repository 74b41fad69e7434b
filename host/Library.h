// A built plug-in: its library, its entry in the registry, and its objects.
#pragma once

#include "platform/com/ComPtr.h"
#include "platform/streaming/Filters.h"

#include <memory>
#include <string>
#include <vector>

namespace Host {

class Library {
public:
    // Null, with the reason as one line of text, for a file that is no plug-in.
    static std::unique_ptr<Library> Load(const std::string& path, std::string& error);
    // Unloads the library: none of its objects may be left.
    ~Library();
    Library(const Library&) = delete;
    Library& operator=(const Library&) = delete;

    HRESULT Register() const { return register_(); }
    HRESULT Unregister() const { return unregister_(); }
    bool CanUnload() const { return canUnload_() == S_OK; }

    // The effects that the library has registered.
    std::vector<GUID> FindEffects() const;
    // Asks the library itself; the registry is not needed.
    HRESULT Create(const GUID& classId, const GUID& wanted, void** object) const;
    ComPtr<IBaseFilter> CreateEffect(const GUID& classId) const;

private:
    explicit Library(void* module) : module_(module) {}
    template <class FUNCTION>
    bool Find(const char* name, FUNCTION& function);

    void* const module_;
    std::string path_;
    HRESULT (*register_)() = nullptr;
    HRESULT (*unregister_)() = nullptr;
    HRESULT (*canUnload_)() = nullptr;
    HRESULT (*getClassObject_)(const GUID&, const GUID&, void**) = nullptr;
};

} // namespace Host
