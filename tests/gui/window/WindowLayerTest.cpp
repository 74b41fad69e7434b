#include "gui/window/WindowLayer.h"

#include "gui/widget/CustomWidget.h"
#include "gui/window/Window.h"
#include "gui/window/WindowClassManager.h"
#include "platform/display/Headless.h"

#include <gtest/gtest.h>

using namespace Ardel;
using namespace Ardel::GUI;

namespace {

class WindowLayer : public testing::Test {
protected:
    WindowLayer() { platform::headless::Start(); }
};

TEST_F(WindowLayer, KeepsHalfOfARectangleOnTheScreen) {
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

TEST_F(WindowLayer, CutsOpacityToWholeSteps) {
    CFrameWindow window;
    window.Create(nullptr);
    SetWindowOpacity(window.GetHandle(), 0.999F);
    EXPECT_FALSE(IsWindowOpaque(window.GetHandle()));
    EXPECT_EQ(window.GetOpacity(), 0.999F);
    SetWindowOpacity(window.GetHandle(), 1);
    EXPECT_TRUE(IsWindowOpaque(window.GetHandle()));
}

// The point counts from the widget's corner, wherever that is on the screen.
TEST_F(WindowLayer, HitsAWidgetWhereItIs) {
    CFrameWindow window;
    window.SetPosition({300, 200});
    window.Create(nullptr);
    CCustomWidget child(false);
    child.SetPosition({50, 60});
    child.SetSize({20, 10});
    child.Create(window.GetContent());
    EXPECT_EQ(Win32Widget::GetPositionInParent(child.GetHandle()), (Core::C2DPoint{50, 60}));
    EXPECT_EQ(Win32Window::GetScreenPosition(child.GetHandle()), (Core::C2DPoint{350, 260}));
    EXPECT_TRUE(child.HitTest({19, 9}));
    EXPECT_FALSE(child.HitTest({20, 9}));
    EXPECT_FALSE(child.HitTest({-1, 0}));
    child.SetMouseEnabled(false);
    EXPECT_FALSE(child.HitTest({5, 5}));
}

TEST_F(WindowLayer, RegistersAClassOnce) {
    const std::string name = GetWindowClassName("::Once");
    WNDCLASSA windowClass{};
    windowClass.lpszClassName = name.c_str();
    windowClass.lpfnWndProc = DefWindowProcA;
    auto& manager = CWin32WindowClassManager::GetInstance();
    EXPECT_TRUE(manager.Register(windowClass));
    EXPECT_FALSE(manager.Register(windowClass));
    manager.Unregister(name.c_str());
    EXPECT_TRUE(manager.Register(windowClass));
    manager.Unregister(name.c_str());
}

} // namespace
