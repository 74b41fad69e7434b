/*
 * Checks the free functions that work on bare window handles: geometry, order, focus, visibility,
 * ownership, opacity and named properties, along with module paths and the registration of window
 * classes. Two tests run the same steps on a framework object's handle and on one made directly
 * with CreateWindowExA, so a function that relies on a framework object behind the handle fails in
 * the second round. The expected coordinates depend on the headless screen of 1024 by 768 pixels.
 */
#include "gui/window/WindowLayer.h"

#include "gui/widget/CustomWidget.h"
#include "gui/window/Window.h"
#include "gui/window/WindowClassManager.h"
#include "platform/display/Headless.h"
#include "platform/window/System.h"

#include <gtest/gtest.h>

using namespace Ardel;
using namespace Ardel::GUI;

namespace {

class WindowLayer : public testing::Test {
protected:
    WindowLayer() { platform::headless::Start(); }
};

TEST_F(WindowLayer, KeepsHalfOfARectangleOnTheScreen) {
    // At most half of the rectangle may lie outside. With a width of 100, x is kept between -50
    // and 1024 - 50 = 974; with a height of 50, y is kept between -25 and 768 - 25 = 743. For a
    // rectangle wider than the screen, half of the screen's width is the limit, hence -512 instead
    // of -2000.
    const struct {
        Core::C2DRectangle rectangle;
        Core::C2DPoint expected;
    } cases[] = {
        {{10, 20, 100, 50}, {10, 20}},
        {{-60, -30, 100, 50}, {-50, -25}},
        {{2000, 2000, 100, 50}, {974, 743}},
        {{-3000, 0, 4000, 50}, {-512, 0}}, // wider than the screen
    };
    for (const auto& [rectangle, expected] : cases)
        EXPECT_EQ(FitRectInVirtualScreen(rectangle), expected);
}

TEST_F(WindowLayer, RoundsOpacityDown) {
    CFrameWindow window;
    window.Create(nullptr);
    // Windows stores the opacity as a byte. 0.999 * 255 is about 254.7, and rounding to 255 would
    // make a slightly transparent window opaque. GetOpacity must still return the exact value that
    // was set, not 254 / 255.
    SetWindowOpacity(window.GetHandle(), 0.999F);
    EXPECT_FALSE(IsWindowOpaque(window.GetHandle()));
    EXPECT_EQ(window.GetOpacity(), 0.999F);
    SetWindowOpacity(window.GetHandle(), 1);
    EXPECT_TRUE(IsWindowOpaque(window.GetHandle()));
}

TEST_F(WindowLayer, HitTestUsesTheWidgetsOwnCoordinates) {
    CFrameWindow window;
    window.SetPosition({300, 200});
    window.Create(nullptr);
    CCustomWidget child(false);
    child.SetPosition({50, 60});
    child.SetSize({20, 10});
    child.Create(window.GetContent());
    EXPECT_EQ(Win32Widget::GetPositionInParent(child.GetHandle()), (Core::C2DPoint{50, 60}));
    // The window's position plus the child's: 300 + 50 and 200 + 60.
    EXPECT_EQ(Win32Window::GetScreenPosition(child.GetHandle()), (Core::C2DPoint{350, 260}));
    // The right and bottom edges don't belong to the widget: with a width of 20, x = 19 is the
    // last hit and x = 20 a miss.
    EXPECT_TRUE(child.HitTest({19, 9}));
    EXPECT_FALSE(child.HitTest({20, 9}));
    EXPECT_FALSE(child.HitTest({-1, 0}));
    // A widget that ignores the mouse is not hit even at a point inside it.
    child.SetMouseEnabled(false);
    EXPECT_FALSE(child.HitTest({5, 5}));
}

// The functions for window handles work in the same way for our widgets and for other windows.
TEST_F(WindowLayer, WidgetFunctionsWorkWithForeignHandles) {
    CFrameWindow window;
    window.SetPosition({300, 200});
    window.Create(nullptr);
    CCustomWidget widget(false), above(false);
    for (CCustomWidget* const made : {&widget, &above})
        made->Create(window.GetContent());
    // A system button without a widget object of the framework.
    const HWND foreign = CreateWindowExA(0, "Button", "", WS_CHILD | WS_VISIBLE, 0, 0, 0, 0,
                                         window.GetHandle(), nullptr, nullptr, nullptr);
    for (const HWND handle : {widget.GetHandle(), foreign}) {
        EXPECT_EQ(IsFrameworkWidget(handle), handle != foreign);
        SetWidgetSize(handle, {30, 20});
        MoveWidgetBy(handle, {40, 50});
        // Moves are relative and add up: 40 + 1 and 50 + 2.
        MoveWidgetBy(handle, {1, 2});
        EXPECT_EQ(GetWidgetPosition(handle), (Core::C2DPoint{41, 52}));
        EXPECT_EQ(GetWidgetPositionInParentWindow(handle), (Core::C2DPoint{41, 52}));
        const Core::C2DPoint onScreen = ClientToScreen(window, {41, 52});
        EXPECT_EQ(GetWidgetScreenPosition(handle), onScreen);
        // The widget's own screen position must convert back to its origin.
        EXPECT_EQ(WidgetScreenToClient(handle, onScreen), Core::C2DPoint());
        EXPECT_EQ(WidgetClientToScreen(handle, {}), onScreen);
        EXPECT_EQ(GetWidgetSize(handle), (Core::C2DSize{30, 20}));
        EXPECT_EQ(GetWidgetClientSize(handle), (Core::C2DSize{30, 20}));
        EXPECT_EQ(GetWidgetClientArea(handle), RectFromEdges(0, 0, 30, 20));
        EXPECT_EQ(GetWidgetParentHandle(handle), window.GetHandle());
        EXPECT_EQ(GetWidgetTopLevelHandle(handle), window.GetHandle());
        EXPECT_TRUE(IsWidgetOpaque(handle));

        BringWidgetToFront(handle);
        // GW_HWNDPREV returns the sibling directly above, so null means that the widget is at the
        // front.
        EXPECT_EQ(GetWindow(handle, GW_HWNDPREV), nullptr);
        // The first argument is the widget that moves; it ends up directly above the second one.
        PlaceWidgetAbove(above.GetHandle(), handle);
        EXPECT_EQ(GetWindow(handle, GW_HWNDPREV), above.GetHandle());
        EXPECT_TRUE(WidgetHitTest(handle, {5, 5}));
        FocusWidget(handle);
        EXPECT_TRUE(WidgetHasFocus(handle));
        // False comes first, so that the widget is shown and enabled again for the steps that
        // follow.
        for (const bool on : {false, true}) {
            ShowWidget(handle, on);
            EnableWidget(handle, on);
            platform::headless::RunUntilIdle();
            EXPECT_EQ(IsWidgetShown(handle), on);
            EXPECT_EQ(IsWindowEnabled(handle), on);
        }
        // The new parent is the sibling from above. It outlives this round, because only `handle`
        // is destroyed, and is needed again for the second one.
        SetParentHandle(handle, above.GetHandle());
        EXPECT_EQ(GetWidgetParentHandle(handle), above.GetHandle());
        EXPECT_EQ(IsFrameworkWidget(handle), handle != foreign) << "no widget object has been created";
        DestroyWidget(handle);
        EXPECT_FALSE(IsWindow(handle));
        // A destroyed handle gives an empty size instead of a failure.
        EXPECT_EQ(GetWidgetSize(handle), Core::C2DSize());
    }
}

TEST_F(WindowLayer, WindowFunctionsWorkWithForeignHandles) {
    CFrameWindow owner, window;
    owner.SetPosition({100, 80});
    owner.Create(nullptr);
    window.Create(nullptr);
    window.SetTitle("Title");
    const HWND foreign = CreateWindowExA(0, "Static", "Title", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 0, 0, 90, 60,
                                         nullptr, nullptr, nullptr, nullptr);
    for (const HWND handle : {window.GetHandle(), foreign}) {
        SetWindowPosition(handle, {200, 100});
        MoveWindowBy(handle, {10, 5});
        EXPECT_EQ(GetWindowPosition(handle), (Core::C2DPoint{210, 105}));
        // Without an owner, the position is the same as on the screen.
        EXPECT_EQ(Win32Window::GetPositionInOwner(handle), (Core::C2DPoint{210, 105}));
        SetWindowOwner(handle, owner.GetHandle());
        EXPECT_EQ(GetWindowOwner(handle), owner.GetHandle());
        // The owner is at (100, 80), so the unmoved window is now at 210 - 100 = 110 and 105 - 80
        // = 25.
        EXPECT_EQ(Win32Window::GetPositionInOwner(handle), (Core::C2DPoint{110, 25}));
        EXPECT_EQ(GetWindowTitle(handle), "Title");
        // The scroll bar takes space from the client area. SetWidgetSize must allow for it, since
        // for windows it sets the client size: 200 pixels remain inside and the whole window is
        // wider.
        SetStyleBits(handle, WS_VSCROLL, true);
        SetWidgetSize(handle, {200, 90});
        EXPECT_EQ(Win32Window::GetClientSize(handle), (Core::C2DSize{200, 90}));
        EXPECT_GT(GetWindowSize(handle).width, 200);
        SetWindowOpacity(handle, 0.5F);
        EXPECT_FALSE(IsWindowOpaque(handle));
        ShowWindowHandle(handle, false);
        platform::headless::RunUntilIdle();
        EXPECT_FALSE(IsWindowShown(handle));
        DestroyWindowHandle(handle);
        EXPECT_FALSE(IsWindow(handle));
    }
    // Both other windows are gone by now, so the owner is the one to become active.
    owner.SetFocus(true);
    EXPECT_TRUE(IsInActiveWindow(owner));
    EXPECT_EQ(Win32Window::GetActivePopup(), owner.GetHandle());
}

TEST_F(WindowLayer, StoresObjectsByName) {
    CFrameWindow window;
    window.Create(nullptr);
    int object = 0;
    SetObjectProperty(window.GetHandle(), "Mine", &object);
    EXPECT_EQ(GetObjectProperty(window.GetHandle(), "Mine"), &object);
    EXPECT_EQ(GetObjectProperty(window.GetHandle(), "Yours"), nullptr);
    // Storing null removes the entry, after which the name reads like one that was never set.
    SetObjectProperty(window.GetHandle(), "Mine", nullptr);
    EXPECT_EQ(GetObjectProperty(window.GetHandle(), "Mine"), nullptr);
    EXPECT_EQ(GetObjectProperty(nullptr, "Mine"), nullptr);
}

TEST_F(WindowLayer, FindsTheFileOfAModule) {
    // `here` describes the module that contains this code, while `library` is found through the
    // address of a function in another module.
    const CModulePath here, library(reinterpret_cast<const void*>(&GetSystemMetrics));
    // An address on the stack lies in no module, so the path made from it must be empty.
    const int onStack = 0;
    EXPECT_STREQ(here.GetFileName(), "test_gui");
    // A null instance stands for the running program, which is this test itself.
    EXPECT_STREQ(here.GetPath(), CModulePath(HINSTANCE()).GetPath());
    EXPECT_EQ(here.GetModuleHandle(), GetThisModule());
    EXPECT_STREQ(CModulePath(library.GetModuleHandle()).GetPath(), library.GetPath());
    EXPECT_STRNE(library.GetPath(), here.GetPath());
    EXPECT_STREQ(CModulePath(&onStack).GetFileName(), "");
}

TEST_F(WindowLayer, RegistersAClassOnce) {
    const std::string name = GetWindowClassName("::Once");
    WNDCLASSA windowClass{};
    windowClass.lpszClassName = name.c_str();
    windowClass.lpfnWndProc = DefWindowProcA;
    auto& manager = CWin32WindowClassManager::GetInstance();
    EXPECT_TRUE(manager.Register(windowClass));
    EXPECT_FALSE(manager.Register(windowClass));
    // Frees the name, so that the same class can be registered again.
    manager.Unregister(name.c_str());
    EXPECT_TRUE(manager.Register(windowClass));
    manager.Unregister(name.c_str());
}

} // namespace
