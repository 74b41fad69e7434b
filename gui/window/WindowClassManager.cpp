#include "gui/window/WindowClassManager.h"

#include "platform/Shell.h"
#include "platform/window/System.h"

#include <cstdio>

namespace Ardel::GUI {

namespace {

thread_local bool isWindowThread = false;

} // namespace

CModulePath::CModulePath(const void* address) {
    if (!address) address = reinterpret_cast<const void*>(&GetThisModule);
    MEMORY_BASIC_INFORMATION memory{};
    VirtualQuery(address, &memory, sizeof memory);
    module_ = static_cast<HINSTANCE>(memory.AllocationBase);
    path_ = GetModuleFileName(address);
}

CModulePath::CModulePath(HINSTANCE module) : module_(module), path_(GetModuleFileName(module)) {}

HINSTANCE GetThisModule() {
    static const HINSTANCE module = CModulePath().GetModuleHandle();
    return module;
}

std::string GetWindowClassName(const char* text) {
    char module[32];
    std::snprintf(module, sizeof module, "%p", static_cast<void*>(GetThisModule()));
    return std::string(module) + text;
}

bool IsWindowThread() { return isWindowThread; }

CWin32WindowClassManager& CWin32WindowClassManager::GetInstance() {
    static CWin32WindowClassManager manager;
    return manager;
}

CWin32WindowClassManager::~CWin32WindowClassManager() {
    for (const auto& [name, instance] : classes_)
        UnregisterClassA(name.c_str(), instance);
}

bool CWin32WindowClassManager::Register(const WNDCLASSA& windowClass) {
    // The caller will now create a window of this class, whose window procedure then runs on this thread. The
    // system's own procedure doesn't count, because it isn't code of this module.
    if (windowClass.lpfnWndProc != &DefWindowProcA) isWindowThread = true;
    const Core::CAutoLock hold(lock_);
    if (!RegisterClassA(&windowClass)) return false;
    classes_[windowClass.lpszClassName] = windowClass.hInstance;
    return true;
}

void CWin32WindowClassManager::Unregister(const char* name) {
    const Core::CAutoLock hold(lock_);
    const auto found = classes_.find(name);
    if (found == classes_.end()) return;
    UnregisterClassA(name, found->second);
    classes_.erase(found);
}

} // namespace Ardel::GUI
