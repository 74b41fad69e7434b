// Sends random input to the demo window. No order of clicks, keys and closed windows may crash it.
#include "platform/display/Headless.h"
#include "platform/window/Input.h"
#include "tests/demo/DemoWindow.h"

#include <gtest/gtest.h>

#include <random>

namespace Ardel::GUI::Demo {
namespace {

namespace headless = platform::headless;

class Demonstration : public testing::TestWithParam<unsigned> {};

TEST_P(Demonstration, SurvivesRandomInput) {
    headless::Start(800, 600);
    auto window = std::make_unique<CDemoWindow>();
    ASSERT_TRUE(window->Create(nullptr));
    headless::RunUntilIdle();

    std::minstd_rand random(GetParam());
    const auto below = [&](int limit) { return static_cast<int>(random() % static_cast<unsigned>(limit)); };
    const int keys[] = {VK_TAB,  VK_RETURN, VK_ESCAPE, VK_SPACE, VK_UP, VK_DOWN,
                        VK_LEFT, VK_RIGHT,  VK_F4,     VK_BACK,  VK_END};
    for (int i = 0; i < 1500; ++i) {
        const auto button = below(4) ? headless::Button::Left : headless::Button::Right;
        switch (below(9)) {
        case 0:
        case 1:
            headless::PressButton(button);
            break;
        case 2:
            headless::ReleaseButton(button);
            break;
        case 3:
            headless::TurnWheel(below(2) ? 1 : -1);
            break;
        case 4:
            headless::TypeKey(keys[below(std::size(keys))]);
            break;
        case 5:
            headless::Then([] { headless::AdvanceClock(600); });
            break;
        default:
            headless::MoveMouse(below(800), below(600));
        }
    }
    // Destroys the window while a menu or dialog may be open, or a mouse button pressed.
    headless::Then([&] { window->Destroy(); });
    for (int i = 0; i < 40; ++i)
        headless::TypeKey(VK_ESCAPE);
    headless::RunUntilIdle();
    EXPECT_FALSE(window->IsCreated());
}

INSTANTIATE_TEST_SUITE_P(Seeds, Demonstration, testing::Range(1u, 4u));

} // namespace
} // namespace Ardel::GUI::Demo
