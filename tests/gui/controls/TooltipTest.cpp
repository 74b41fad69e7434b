/*
 * Moves a simulated mouse over a red tool and checks when its tooltip appears, where it lies and
 * what it looks like. ShowsAt is the common step: it moves the pointer, advances the clock and
 * reports whether the tooltip is visible. The pointer, the buttons and the clock keep their state
 * between calls, so the order of the steps matters within a test. The last tests attach the
 * tooltip to a light widget and destroy tool and tooltip in both orders.
 */
#include "gui/controls/Tooltip.h"

#include "gui/light/BasicLightWidgets.h"
#include "gui/light/LightWidgetAdapter.h"
#include "platform/window/System.h"
#include "tests/gui/widget/Stage.h"

namespace Ardel::GUI::Widgets {
namespace {

using namespace platform::headless;

class Tooltip : public Stage {
protected:
    static constexpr Graphics::CColor Red{255, 0, 0}, Green{0, 255, 0};

    Tooltip() {
        tip->SetText("Tip");
        tip->SetBackgroundColor(Green);
    }
    bool IsShown() { return IsWindowVisible(tip->GetHandle()); }
    // Moves the mouse pointer, waits, and returns whether the tooltip is then visible.
    bool ShowsAt(int x, int y, int milliseconds = 600) {
        // The first Run delivers the movement, so that the waiting time starts. The second handles
        // the timers that became due when the clock advanced.
        MoveMouse(x, y);
        Run();
        AdvanceClock(milliseconds);
        Run();
        return IsShown();
    }

    std::unique_ptr<CBoxWidget> tool =
        std::make_unique<CBoxWidget>(stage_, Core::C2DRectangle(0, 0, 100, 100), Red);
    // Declared after the tool, so the tooltip is destroyed first unless a test resets them itself.
    std::unique_ptr<CTooltip> tip = std::make_unique<CTooltip>(false);
};

TEST_F(Tooltip, AppearsWhereThePointerRests) {
    tip->SetTextColor(Red);
    ASSERT_TRUE(tip->Create(tool.get()));
    EXPECT_EQ(tip->GetToolWidget(), tool.get());
    EXPECT_FALSE(ShowsAt(50, 50, 300));
    EXPECT_TRUE(ShowsAt(50, 50));
    const Picture look = Screenshot(tip->GetHandle());
    EXPECT_EQ(look.At(2, 2), 0x00FF00u) << "the colour was set before the window";
    // The shift leaves the red part, which is 0 in the green background. A limit below 0xFF also
    // accepts smoothed edges.
    EXPECT_TRUE(std::ranges::any_of(look.pixels, [](uint32_t pixel) { return pixel >> 16 > 0xC0; }))
        << "red text";
    const int width = tip->GetSize().width;
    tip->SetText("A longer tip");
    EXPECT_GT(tip->GetSize().width, width);
    tip->SetText("RB");
    const int withoutSign = tip->GetSize().width;
    // If & marked a shortcut, it would be hidden and "R&B" would be as wide as "RB".
    tip->SetText("R&B");
    EXPECT_GT(tip->GetSize().width, withoutSign) << "the & is visible";
    EXPECT_FALSE(ShowsAt(150, 50)) << "outside the tool";
}

TEST_F(Tooltip, DisappearsAfterTheChosenTime) {
    tip->SetAutoPopDelay(20000);
    ASSERT_TRUE(tip->Create(tool.get()));
    EXPECT_TRUE(ShowsAt(50, 50));
    // The tooltip appears during the first 600 ms. At 19600 ms it has been visible for less than
    // 20000 ms, and at 21600 ms for at least 21000.
    EXPECT_TRUE(ShowsAt(50, 50, 19000));
    EXPECT_FALSE(ShowsAt(50, 50, 2000));
}

TEST_F(Tooltip, StaysInsideTheScreen) {
    Graphics::CSharedFont font;
    font.SetHeight(3000);
    for (const bool balloon : {false, true}) {
        EXPECT_FALSE(ShowsAt(150, 50));
        tip = std::make_unique<CTooltip>(balloon);
        tip->SetText("Tip");
        tip->SetFont(font);
        ASSERT_TRUE(tip->Create(tool.get()));
        ASSERT_TRUE(ShowsAt(50, 50));
        const std::string lines(200, '\n');
        // The first text is too wide for the screen and the second has 201 lines, so the tooltip
        // has to limit its size in both directions.
        for (const std::string& text : {std::string(50, 'W'), "a" + lines + "b"}) {
            tip->SetText(text.c_str());
            Run();
            RECT place{};
            GetWindowRect(tip->GetHandle(), &place);
            EXPECT_GE(place.left, 0);
            EXPECT_GE(place.top, 0);
            EXPECT_LE(place.right, GetSystemMetrics(SM_CXSCREEN));
            EXPECT_LE(place.bottom, GetSystemMetrics(SM_CYSCREEN));
            EXPECT_GT(place.bottom - place.top, 100) << "it uses the available space";
            // A RECT excludes its bottom row, hence > there. The tooltip must lie wholly above or
            // below the pointer's row.
            EXPECT_FALSE(place.top <= Top + 50 && place.bottom > Top + 50) << "it doesn't cover the pointer";
        }
    }
}

TEST_F(Tooltip, BalloonPointsAtThePointer) {
    tip = std::make_unique<CTooltip>(true);
    tip->SetText("A balloon");
    tip->SetBackgroundColor(Green);
    ASSERT_TRUE(tip->Create(tool.get()));
    ASSERT_TRUE(ShowsAt(50, 40));
    const auto expectTail = [&](bool isBelow) {
        Run();
        RECT place{};
        GetWindowRect(tip->GetHandle(), &place);
        const Picture screen = Screenshot();
        // Six rows in from the end of the tail. The bottom is exclusive, so the last row is bottom
        // - 1 and the wanted one is bottom - 7.
        const int x = Left + 50, y = isBelow ? place.top + 6 : place.bottom - 7;
        EXPECT_EQ(place.top > Top + 40, isBelow);
        EXPECT_EQ(screen.At(x, y), 0x00FF00u);
        EXPECT_EQ(screen.At(x + 12, y), 0xFF0000u) << "the tool is visible next to the balloon's tail";
        constexpr int tailHeight = 10;
        // The balloon's body without the tail. For a window from 100 to 150, it covers rows 110 to
        // 149 below the pointer and 100 to 139 above it.
        const int top = place.top + (isBelow ? tailHeight : 0);
        const int bottom = place.bottom - 1 - (isBelow ? 0 : tailHeight);
        for (const auto& [edge, inside] : {std::pair(top, top + 3), {bottom, bottom - 3}}) {
            EXPECT_NE(screen.At(x + 12, edge), 0x00FF00u) << "the balloon has an outline";
            EXPECT_EQ(screen.At(x + 12, inside), 0x00FF00u);
        }
        EXPECT_EQ(screen.At(place.right - 1, isBelow ? place.bottom - 1 : place.top),
                  isBelow ? 0xFFFFFFu : 0x3A6EA5u)
            << "a round corner";
    };
    expectTail(false);
    tip->SetText("A balloon\nthat has\nno room\nabove the\npointer");
    expectTail(true);
    EXPECT_FALSE(ShowsAt(150, 40));
    EXPECT_TRUE(ShowsAt(50, 40));
    expectTail(true);
    tip->SetText("A balloon");
    expectTail(false);
}

TEST_F(Tooltip, HidesOrAppearsWhenAButtonIsPressed) {
    tip->SetInitialDelay(100);
    ASSERT_TRUE(tip->Create(tool.get()));
    ASSERT_TRUE(ShowsAt(50, 50, 150));
    PressButton();
    // The button is still down, so even a movement doesn't bring the tooltip back.
    EXPECT_FALSE(ShowsAt(51, 50));
    ReleaseButton();
    EXPECT_TRUE(ShowsAt(50, 50));
    EXPECT_FALSE(ShowsAt(150, 50));

    tip->SetShowOnClick(true);
    MoveMouse(50, 50);
    PressButton();
    EXPECT_TRUE(ShowsAt(50, 50, 150));
    for (int i = 0; i < 2; ++i) { // further clicks don't hide the tooltip
        ReleaseButton();
        Run();
        EXPECT_TRUE(IsShown());
        PressButton();
        Run();
        EXPECT_TRUE(IsShown());
    }
    AdvanceClock(60000);
    Run();
    ASSERT_FALSE(IsShown());
    ReleaseButton();
    PressButton();
    EXPECT_TRUE(ShowsAt(50, 50, 150));
    ReleaseButton();
    EXPECT_FALSE(ShowsAt(150, 50, 0));
}

TEST_F(Tooltip, AppearsOnlyWhileTheProgramHasTheKeyboard) {
    ASSERT_TRUE(tip->Create(tool.get()));
    ASSERT_TRUE(ShowsAt(50, 50));
    LeaveProgram();
    EXPECT_FALSE(ShowsAt(50, 50));
    EXPECT_FALSE(ShowsAt(51, 50));
    // The first call returns false, so || runs the second as well: the pointer leaves the tool and
    // enters it again.
    EXPECT_FALSE(ShowsAt(150, 50) || ShowsAt(50, 50));
    const HWND other =
        CreateWindowExA(0, "Stage", "", WS_VISIBLE, 500, 400, 100, 100, nullptr, nullptr, nullptr, nullptr);
    ReturnTo(other);
    EXPECT_TRUE(ShowsAt(51, 50)) << "the window that has the keyboard may be the host's";
    DestroyWindow(other);
}

TEST_F(Tooltip, DisappearsWithItsLightWidget) {
    struct CNarrowBox : CBox {
        using CBox::CBox;
        bool HitTest(const Core::C2DPoint& point) override { return point.x < 40; }
    };
    LightWidgets::CGraphicsLightWidget root(new CBox(Red), true), left(new CNarrowBox(Red), true),
        right(new CBox(Red), true);
    for (auto* const widget : {&root, &left, &right})
        widget->SetSize({40, 40});
    root.SetSize({100, 100});
    right.SetPosition({50, 0});
    root.AddChild(&left, false);
    root.AddChild(&right, false);
    EXPECT_FALSE(tip->CreateAt(left)) << "the light widget isn't in any window yet";
    CLightWidgetAdapter host(&root, false);
    host.Create(tool.get());
    ASSERT_TRUE(tip->CreateAt(left));
    EXPECT_TRUE(ShowsAt(20, 20));
    EXPECT_FALSE(ShowsAt(70, 20));
    PressButton();
    ReleaseButton();
    EXPECT_TRUE(ShowsAt(20, 20));
    PressButton();
    EXPECT_FALSE(ShowsAt(70, 20) || ShowsAt(72, 20)) << "hidden by the press, and for the rest of the drag";
    ReleaseButton();
    EXPECT_TRUE(ShowsAt(20, 20));
    tip->SetShowOnClick(true);
    PressButton();
    // A tooltip shown by a press stays while the pointer is dragged off the widget, and the
    // release hides it.
    EXPECT_TRUE(ShowsAt(70, 20, 0));
    ReleaseButton();
    EXPECT_FALSE(ShowsAt(70, 20, 0));
    tip->SetShowOnClick(false);
    EXPECT_TRUE(ShowsAt(20, 20));
    root.RemoveChild(&left);
    EXPECT_FALSE(IsShown());
}

TEST_F(Tooltip, MayBeDestroyedBeforeOrAfterItsTool) {
    ASSERT_TRUE(tip->Create(tool.get()));
    tip.reset();
    MoveMouse(50, 50);
    Run();

    tip = std::make_unique<CTooltip>(true);
    tip->SetText("Balloon");
    ASSERT_TRUE(tip->Create(tool.get()));
    ASSERT_TRUE(ShowsAt(60, 50));
    tool.reset();
    EXPECT_EQ(tip->GetToolWidget(), nullptr);
    tip->SetText("Alone");

    auto light = std::make_unique<LightWidgets::CGraphicsLightWidget>(new CBox(Red), true);
    CLightWidgetAdapter host(light.get(), false);
    CIsolationWidget around;
    around.CreateUnder(stage_);
    host.Create(&around);
    auto child = std::make_unique<LightWidgets::CGraphicsLightWidget>(new CBox(Red), true);
    light->AddChild(child.get(), false);
    ASSERT_TRUE(tip->CreateAt(*child));
    // The parent doesn't own the child, so the child can be deleted here. The tooltip loses its
    // light widget first and is destroyed after it.
    child.reset();
    tip.reset();
}

} // namespace
} // namespace Ardel::GUI::Widgets
