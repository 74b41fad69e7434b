#include "gui/Win32Event.h"

#include "platform/window/Input.h"
#include "platform/window/Window.h"

#include <iterator>

namespace Ardel::GUI {
namespace {

constexpr int VirtualKeys[] = {0,       VK_RETURN, VK_SPACE, VK_TAB,   VK_ESCAPE, VK_SHIFT,  VK_MENU, VK_UP,
                               VK_DOWN, VK_LEFT,   VK_RIGHT, VK_PRIOR, VK_NEXT,   VK_DELETE, VK_BACK};

WPARAM GetButtonFlags(EMouseButton button) {
    switch (button) {
    case LeftButton:
        return MK_LBUTTON;
    case RightButton:
        return MK_RBUTTON;
    case MiddleButton:
        return MK_MBUTTON;
    case ExtraButton:
        return MK_XBUTTON1 | MK_XBUTTON2;
    }
    return 0;
}

} // namespace

int GetVirtualKey(EKey key) { return key > NoKey && key < OtherKey ? VirtualKeys[key] : 0; }

EKey KeyFromVirtualKey(int virtualKey) {
    for (int key = ReturnKey; key < OtherKey; ++key)
        if (VirtualKeys[key] == virtualKey) return static_cast<EKey>(key);
    return OtherKey;
}

bool IsModifierDown(EModifierKey key) {
    const int virtualKey = key == AltModifier     ? VK_MENU
                           : key == ShiftModifier ? VK_SHIFT
                           : key == CtrlModifier  ? VK_CONTROL
                                                  : 0;
    return (GetKeyState(virtualKey) & 0xFF80) != 0;
}

bool CWin32MouseEvent::IsButtonDown(EMouseButton button) const {
    return (GetNativeEvent().GetWParam() & GetButtonFlags(button)) != 0;
}

bool CWin32MouseEvent::IsAnyButtonDown() const {
    return IsButtonDown(LeftButton) || IsButtonDown(RightButton) || IsButtonDown(MiddleButton) ||
           IsButtonDown(ExtraButton);
}

int CWin32MouseWheelEvent::GetWheelDelta() const {
    return static_cast<int16_t>(HIWORD(GetNativeEvent().GetWParam())) / WHEEL_DELTA;
}

EKey CWin32KeyEvent::GetKey() const {
    const INativeEvent& native = GetNativeEvent();
    return native.GetMessage() == WM_CHAR ? NoKey : KeyFromVirtualKey(static_cast<int>(native.GetWParam()));
}

char CWin32KeyEvent::GetCharacter() const {
    const INativeEvent& native = GetNativeEvent();
    return native.GetMessage() == WM_CHAR ? static_cast<char>(native.GetWParam()) : '\xFF';
}

int CWin32KeyEvent::GetRepeatCount() const {
    return LOWORD(static_cast<DWORD_PTR>(GetNativeEvent().GetLParam()));
}

int CWin32HotKeyEvent::GetVirtualKey() const {
    return HIWORD(static_cast<DWORD_PTR>(GetNativeEvent().GetLParam()));
}

int CWin32HotKeyEvent::GetModifiers() const {
    return LOWORD(static_cast<DWORD_PTR>(GetNativeEvent().GetLParam()));
}

Core::C2DRectangle CWin32OpenEvent::GetRectangle() const {
    const auto& creation = *reinterpret_cast<const CREATESTRUCTA*>(GetNativeEvent().GetLParam());
    return {creation.x, creation.y, creation.cx, creation.cy};
}

} // namespace Ardel::GUI
