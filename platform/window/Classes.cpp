#include "platform/window/Desk.h"

#include <algorithm>
#include <cctype>
#include <cstring>

using namespace platform;

namespace platform {
namespace {

LRESULT SystemClassProcedure(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    const WindowRef window = KeepAlive(handle); // OnMessage may destroy the window
    if (!window || !window->object) return DefWindowProcA(handle, message, wParam, lParam);
    return window->object->OnMessage(message, wParam, lParam);
}

} // namespace

std::string ClassKey(const char* name) {
    std::string key = name ? name : "";
    std::transform(key.begin(), key.end(), key.begin(), [](unsigned char c) { return std::tolower(c); });
    return key;
}

SystemClassRegistration::SystemClassRegistration(const SystemClass& systemClass) {
    const Locked locked;
    auto newClass = std::make_shared<WindowClass>();
    newClass->style = systemClass.style;
    newClass->procedure = SystemClassProcedure;
    newClass->system = systemClass;
    if (systemClass.background >= 0) // stored in the same way as WNDCLASSA::hbrBackground
        newClass->background = reinterpret_cast<HBRUSH>(LONG_PTR{systemClass.background} + 1);
    TheDesk().classes[ClassKey(systemClass.name)] = std::move(newClass);
}

LRESULT WindowObject::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    return DefWindowProcA(window_, message, wParam, lParam);
}

bool WindowObject::PreprocessKey(HWND, int) { return false; }

WindowObject* GetWindowObject(HWND handle) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    return window ? window->object.get() : nullptr;
}

void SetWindowObject(HWND handle, std::unique_ptr<WindowObject> object) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (!window) return;
    object->window_ = handle;
    window->object = std::move(object);
}

} // namespace platform

ATOM RegisterClassA(const WNDCLASSA* windowClass) {
    if (!windowClass || !windowClass->lpszClassName || !*windowClass->lpszClassName ||
        !windowClass->lpfnWndProc)
        return 0;
    const Locked locked;
    auto& classes = TheDesk().classes;
    const std::string key = ClassKey(windowClass->lpszClassName);
    if (classes.contains(key)) return 0;
    auto newClass = std::make_shared<WindowClass>();
    newClass->style = windowClass->style;
    newClass->procedure = windowClass->lpfnWndProc;
    newClass->extraBytes = static_cast<size_t>(std::max(0, windowClass->cbWndExtra));
    newClass->background = windowClass->hbrBackground;
    newClass->cursor = windowClass->hCursor;
    classes[key] = std::move(newClass);
    // An ATOM has 16 bits, so the numbers start again after the largest one.
    constexpr ATOM smallestAtom = 0xC000, largestAtom = 0xFFFF;
    static ATOM lastAtom = smallestAtom;
    lastAtom = lastAtom == largestAtom ? smallestAtom : static_cast<ATOM>(lastAtom + 1);
    return lastAtom;
}

BOOL UnregisterClassA(const char* name, HINSTANCE) {
    const Locked locked;
    auto& classes = TheDesk().classes;
    const auto found = classes.find(ClassKey(name));
    if (found == classes.end() || found->second->system || found->second->windowCount > 0) return FALSE;
    classes.erase(found);
    return TRUE;
}
