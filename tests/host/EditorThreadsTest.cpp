// The host creates and releases effects and pages on other threads, while the user works with the editor.
#include "tests/host/EditorStage.h"

#include <atomic>

using namespace Host;

using EditorThreads = EditorStage;

TEST_F(EditorThreads, CreatesAndDestroysEffectsWhileAnEditorIsInUse) {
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
                QueueClick(cell, cell == Knob ? -10 : 0);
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

TEST_F(EditorThreads, ReleasesTheEffectOnAnotherThreadWhileAMenuIsOpen) {
    for (const Cell menu : {Menu, Presets}) {
        Open();
        QueueClick(menu);
        std::thread host;
        platform::headless::Then([&] {
            editor.reset();
            host = std::thread([this] { plugin->effect = {}; });
            std::this_thread::sleep_for(std::chrono::milliseconds(100)); // keeps the menu open meanwhile
        });
        Settle();
        host.join();
        EXPECT_TRUE(plugin->library->CanUnload());
        plugin.reset();
    }
}

// Needs a separate process: a page that is released on another thread can't destroy its hidden window.
TEST_F(EditorThreads, ReleasesThePageOnAnotherThreadBeforeItsFrameIsDestroyed) {
    const auto run = [this] {
        Load();
        const HWND frame = CreateFrame();
        const RECT place = {0, 0, SkinSize.cx, SkinSize.cy};
        auto page = CreatePage();
        page->Activate(frame, &place, FALSE);
        Settle();
        std::atomic<bool> isGone = false;
        std::thread host([&] {
            page = {}; // waits until the window's thread has closed the editor
            isGone = true;
        });
        const bool hasEnded = Becomes([&] { return isGone.load(); });
        host.join();
        Settle(); // the page's timer window still exists in the frame, and gets timer messages
        DestroyWindow(frame);
        plugin->effect = {};
        std::exit(hasEnded && plugin->library->CanUnload() ? 0 : 1);
    };
    EXPECT_EXIT(run(), testing::ExitedWithCode(0), "");
}
