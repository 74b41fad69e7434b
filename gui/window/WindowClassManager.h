// Registers the window classes of this module. Their names begin with the module's handle, since each plug-in
// in a process needs its own classes.
#pragma once

#include "foundation/core/Lock.h"
#include "platform/window/Window.h"

#include <map>
#include <string>

namespace Ardel::GUI {

// Finds the program or library that contains an address, and its file.
class CModulePath {
public:
    explicit CModulePath(const void* address = nullptr); // null: an address in this module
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
// Whether this thread has created windows of this module, and so may be handling one of their messages.
bool IsWindowThread();

class CWin32WindowClassManager {
public:
    static CWin32WindowClassManager& GetInstance();

    // Returns false if a class with this name exists. That class can be used.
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
