/*
 * Writes and removes the registry entries by which hosts find this module's classes.
 * AMovieDllRegisterServer2 goes through the factory templates: each class gets a COM entry, and
 * those with setup data also get an entry in the list of filters. Both kinds are written through
 * KeyWriter, which remembers the first error, so the callers check only once, in Finish. Removal
 * deletes the same keys with everything below them.
 */
#include "platform/streaming/Registration.h"

#include "platform/Shell.h"
#include "platform/Text.h"
#include "platform/com/Registry.h"
#include "platform/streaming/ClassFactory.h"

#include <cstdio>
#include <string>

namespace {

std::string GetClassKey(const GUID& classId) { return "CLSID\\" + ToText(classId); }

// Returns the filter's key in the list of all filters.
std::string GetFilterKey(const GUID& classId) {
    return "CLSID\\{083863F1-70DE-11D0-BD40-00A0C911CE86}\\Instance\\" + ToText(classId);
}

// Writes keys and their values. After a failure, Open and Set do nothing, and Finish returns the error.
class KeyWriter {
public:
    // The previous key is closed first, so at most one is open. If an earlier step failed, key_
    // stays null.
    void Open(const std::string& path) {
        Close();
        if (error_ == ERROR_SUCCESS) error_ = RegCreateKeyEx(HKEY_CLASSES_ROOT, path, &key_);
    }
    void Set(const std::string& name, const std::string& text) {
        // The size includes the terminating zero: "Both" is stored as 5 bytes.
        if (error_ == ERROR_SUCCESS)
            error_ = RegSetValueEx(key_, name, text.c_str(), static_cast<DWORD>(text.size() + 1));
    }
    // There is no destructor that closes the last key, so each use must end with this call.
    HRESULT Finish() {
        Close();
        return HRESULT_FROM_WIN32(error_);
    }

private:
    void Close() {
        if (key_) RegCloseKey(key_);
        key_ = nullptr;
    }
    HKEY key_ = nullptr;
    LONG error_ = ERROR_SUCCESS;
};

// A missing key counts as success, so removal can be repeated or can follow an incomplete
// registration.
HRESULT DeleteKey(const std::string& path) {
    const LONG error = DeleteKeyRecursive(HKEY_CLASSES_ROOT, path);
    return error == ERROR_FILE_NOT_FOUND ? S_OK : HRESULT_FROM_WIN32(error);
}

HRESULT RegisterComponent(const CFactoryTemplate& entry, const std::string& module) {
    const std::string key = GetClassKey(*entry.classId);
    constexpr const char* defaultValue = ""; // its name is empty
    KeyWriter writer;
    writer.Open(key);
    writer.Set(defaultValue, WideCharToMultiByte(entry.name));
    writer.Open(key + "\\InprocServer32");
    writer.Set(defaultValue, module);
    // "Both" lets COM create the object directly in single-threaded and multithreaded apartments.
    writer.Set("ThreadingModel", "Both");
    return writer.Finish();
}

} // namespace

HRESULT RegisterFilter(const AMOVIESETUP_FILTER& setup) {
    const std::string key = GetFilterKey(*setup.clsID);
    char merit[16];
    // The text has 10 characters, for example 0x00200000 for 0x200000, and fits with its zero.
    std::snprintf(merit, sizeof merit, "0x%08X", setup.dwMerit);
    KeyWriter writer;
    writer.Open(key);
    writer.Set("FriendlyName", WideCharToMultiByte(setup.strName));
    writer.Set("CLSID", ToText(*setup.clsID));
    writer.Set("Merit", merit);
    for (UINT i = 0; i < setup.nPins; ++i) {
        const AMOVIESETUP_PIN& pin = setup.lpPin[i];
        // The name is part of the path, so pins of one filter need different names, or the later
        // one overwrites the earlier one's values.
        writer.Open(key + "\\Pins\\" + WideCharToMultiByte(pin.strName));
        writer.Set("Direction", pin.bOutput ? "output" : "input");
        std::string types;
        for (UINT t = 0; t < pin.nMediaTypes; ++t)
            types += ToText(*pin.lpMediaType[t].clsMajorType);
        writer.Set("MajorTypes", types);
    }
    return writer.Finish();
}

HRESULT UnregisterFilter(const GUID& classId) { return DeleteKey(GetFilterKey(classId)); }

HRESULT AMovieDllRegisterServer2(BOOL add) {
    // The function's own address identifies the module that contains this code, which is a DLL and
    // not the host's program.
    const std::string module = GetModuleFileName(reinterpret_cast<const void*>(&AMovieDllRegisterServer2));
    for (const CFactoryTemplate& entry : GetFactoryTemplates()) {
        HRESULT result = add ? RegisterComponent(entry, module) : DeleteKey(GetClassKey(*entry.classId));
        // Adding uses the clsID in the setup data and removing uses classId, so both must name the
        // same class. The first failure ends the loop, and entries already handled stay as they
        // are.
        if (SUCCEEDED(result) && entry.setup)
            result = add ? RegisterFilter(*entry.setup) : UnregisterFilter(*entry.classId);
        if (FAILED(result)) return result;
    }
    return S_OK;
}
