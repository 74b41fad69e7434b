/*
 * Builds raw window messages by hand, with no window behind them, and checks what the mouse, wheel
 * and key events read from their parameters.
 */
#include "gui/Win32Event.h"

#include "platform/display/Headless.h"
#include "platform/window/Input.h"

#include <gtest/gtest.h>

namespace Ardel::GUI {
namespace {

TEST(Win32Event, ReadsTheMouse) {
    // The y coordinate is stored as 16 bits and must be read with its sign, or -1 would become
    // 65535.
    CWin32NativeEvent native(nullptr, WM_MOUSEMOVE, MK_XBUTTON2 | MK_SHIFT, MAKELPARAM(5, -1));
    const CWin32MouseEvent event(native);
    EXPECT_EQ(event.GetPosition(), (Core::C2DPoint{5, -1}));
    EXPECT_TRUE(event.IsButtonDown(ExtraButton));
    EXPECT_FALSE(event.IsButtonDown(LeftButton));
    EXPECT_FALSE(event.IsButtonDown(static_cast<EMouseButton>(7)));
    EXPECT_TRUE(event.IsAnyButtonDown());
    CWin32NativeEvent onlyShift(nullptr, WM_MOUSEMOVE, MK_SHIFT, 0);
    EXPECT_FALSE(CWin32MouseEvent(onlyShift).IsAnyButtonDown());

    // A notch is 120 units, so -240 gives -2. Half a notch is dropped in both directions: -60
    // gives 0, not -1.
    for (const auto& [turn, notches] : {std::pair{60, 0}, {-60, 0}, {-240, -2}, {360, 3}}) {
        CWin32NativeEvent wheel(nullptr, WM_MOUSEWHEEL, MAKEWPARAM(0, turn), 0);
        EXPECT_EQ(CWin32MouseWheelEvent(wheel).GetWheelDelta(), notches) << turn;
    }
}

TEST(Win32Event, ReadsKeys) {
    CWin32NativeEvent control(nullptr, WM_KEYDOWN, VK_CONTROL, 3);
    EXPECT_EQ(CWin32KeyEvent(control).GetKey(), OtherKey);
    EXPECT_EQ(CWin32KeyEvent(control).GetCharacter(), '\xFF');
    EXPECT_EQ(CWin32KeyEvent(control).GetRepeatCount(), 3);
    // For WM_CHAR the parameter is a character, here 13, and not a key code.
    CWin32NativeEvent character(nullptr, WM_CHAR, VK_RETURN, 1);
    EXPECT_EQ(CWin32KeyEvent(character).GetKey(), NoKey);
    EXPECT_EQ(CWin32KeyEvent(character).GetCharacter(), '\r');
    // Both conversions must agree for each key in this range.
    for (int key = ReturnKey; key < OtherKey; ++key)
        EXPECT_EQ(KeyFromVirtualKey(GetVirtualKey(static_cast<EKey>(key))), key);
    EXPECT_EQ(GetVirtualKey(DeleteKey), VK_DELETE);
    EXPECT_EQ(GetVirtualKey(OtherKey), 0);
}

TEST(Win32Event, CopyDoesNotIncludeTheResult) {
    CWin32NativeEvent native(nullptr, WM_SIZE, 1, 2);
    native.SetResult(7);
    const CWin32NativeEvent copy(native);
    EXPECT_EQ(copy.GetResult(), 0);
    EXPECT_EQ(copy.GetLParam(), 2);
}

} // namespace
} // namespace Ardel::GUI
