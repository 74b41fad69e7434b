// Hosts load and bounce on threads of their own, while somebody works with an editor.
#include "tests/host/EditorStage.h"

#include <atomic>

using namespace Host;

using EditorThreads = EditorStage;

TEST_F(EditorThreads, EffectsComeAndGoBesideAUsedEditor) {
    Load();
    std::atomic<bool> stop = false;
    std::atomic<int> effects = 0;
    const auto bounce = [&] {
        for (; !stop; ++effects)
            ASSERT_TRUE(plugin->library->CreateEffect(plugin->classId));
    };
    std::thread threads[] = {std::thread(bounce), std::thread(bounce)};
    for (int i = 0; i < 20; ++i) {
        Open();
        for (const Cell cell : {Menu, Knob, Next, Presets, Undo}) {
            Touch(cell);
            platform::headless::Then([] { std::this_thread::sleep_for(std::chrono::milliseconds(10)); });
            platform::headless::TypeKey(VK_ESCAPE);
            Settle();
        }
        editor.reset();
        Settle();
    }
    stop = true;
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_GT(effects, 0);
}

TEST_F(EditorThreads, TheLastReferenceGoesUnderAnOpenMenu) {
    for (const Cell menu : {Menu, Presets}) {
        Open();
        Touch(menu);
        std::thread host;
        platform::headless::Then([&] {
            editor.reset();
            host = std::thread([this] { plugin->effect = {}; });
            std::this_thread::sleep_for(std::chrono::milliseconds(100)); // it waits for the menu's end
        });
        Settle();
        host.join();
        EXPECT_TRUE(plugin->library->CanUnload());
        plugin.reset();
    }
}
