// The window classes of this module. Their names begin with the module's handle, since two
// plug-ins in one process each need their own.
#pragma once

#include "foundation/core/Lock.h"
#include "platform/window/Window.h"

#include <map>
#include <string>

namespace Ardel::GUI {

// The program or a library, and the file that it came from.
class CModulePath {
public:
    explicit CModulePath(const void* address = nullptr); // anything in the module; null: in this one
    explicit CModulePath(HINSTANCE module);              // null: the program

    HINSTANCE GetModuleHandle() const { return module_; }
    const char* GetPath() const { return path_.c_str(); } // "" for an address outside every module
    const char* GetFileName() const { return GetPath() + (path_.rfind('/') + 1); }

private:
    HINSTANCE module_;
    std::string path_;
};

HINSTANCE GetThisModule();
std::string GetWindowClassName(const char* text);
// Whether this thread has made windows of the module: only there it may be in their messages.
bool IsWindowThread();

class CWin32WindowClassManager {
public:
    static CWin32WindowClassManager& GetInstance();

    // False when there is a class of that name; that one serves then.
    bool Register(const WNDCLASSA& windowClass);
    void Unregister(const char* name);

private:
    CWin32WindowClassManager() = default;
    CWin32WindowClassManager(const CWin32WindowClassManager&) = delete;
    ~CWin32WindowClassManager();

    System::CCriticalSection lock_;
    std::map<std::string, HINSTANCE, std::less<>> classes_;
};

} // namespace Ardel::GUI
