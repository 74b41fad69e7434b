// Hosts load and bounce on threads of their own, while somebody works with an editor.
#include "tests/host/EditorStage.h"

#include <atomic>

using namespace Host;

using EditorThreads = EditorStage;

TEST_F(EditorThreads, EffectsComeAndGoBesideAUsedEditor) {
    for (const bool withPage : {false, true}) {
        SCOPED_TRACE(withPage ? "each has a page that is never shown" : "without pages");
        Load();
        std::atomic<bool> stop = false;
        std::atomic<int> effects = 0;
        const auto bounce = [&] {
            for (; !stop; ++effects) {
                const auto effect = plugin->library->CreateEffect(plugin->classId);
                ASSERT_TRUE(effect);
                if (withPage) CreatePage(*effect);
            }
        };
        std::thread threads[] = {std::thread(bounce), std::thread(bounce)};
        for (int i = 0; i < 20; ++i) {
            Open();
            for (const Cell cell : {Menu, Knob, Next, Presets, Undo}) {
                Touch(cell, cell == Knob ? -10 : 0);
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
        plugin->effect = {};
        EXPECT_TRUE(plugin->library->CanUnload());
        plugin.reset();
    }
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

// It leaves its hidden window behind: hence a process of its own.
TEST_F(EditorThreads, ThePageGoesBeforeItsFrame) {
    const auto run = [this] {
        Load();
        const HWND frame = CreateFrame();
        const RECT place = {0, 0, SkinSize.cx, SkinSize.cy};
        auto page = CreatePage();
        page->Activate(frame, &place, FALSE);
        Settle();
        std::atomic<bool> isGone = false;
        std::thread host([&] {
            page = {}; // the editor closes where it was opened
            isGone = true;
        });
        const bool hasEnded = Becomes([&] { return isGone.load(); });
        host.join();
        Settle(); // the frame's timers go on
        DestroyWindow(frame);
        plugin->effect = {};
        std::exit(hasEnded && plugin->library->CanUnload() ? 0 : 1);
    };
    EXPECT_EXIT(run(), testing::ExitedWithCode(0), "");
}
