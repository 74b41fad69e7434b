// The X server ends while the host is playing and showing the editor.
#include "host/EditorWindow.h"
#include "tests/host/BuiltPlugin.h"
#include "tests/platform/XServer.h"

using namespace Host;

namespace {

void LoseScreenWhilePlaying() {
    auto server = std::make_unique<XServer>();
    const BuiltPlugin plugin;
    // The playing thread counts while this one reads, so both variables shared between them are
    // atomic.
    std::atomic<int> played = 0;
    std::atomic<bool> ends = false;
    const CMediaType type = MakeType(SampleFormat::Float32, 2);
    Player player({.types = {type}}, plugin.effect.Get(),
                  {.types = {type}, .onData = [&](std::span<const BYTE>) { ++played; }});
    ASSERT_EQ(player.Connect(), S_OK);
    player.Pause();
    player.Run();
    player.Start([&](SourceFilter& source) {
        usleep(1000);
        const std::vector<float> samples(512, 0.5F);
        const std::span<const BYTE> data(reinterpret_cast<const BYTE*>(samples.data()), samples.size() * 4);
        // S_FALSE ends the loop that Start runs, so Finish can return once `ends` is set.
        return ends ? S_FALSE : source.Push({.data = data});
    });
    const auto goesOn = [&] {
        // `before` is read anew at each call, so more than 20 further buffers must arrive, not
        // just 20 since the start.
        return RunUntil([&, before = played.load()] { return played > before + 20; });
    };

    std::string error;
    const auto open = [&] { return EditorWindow::Open(*plugin.library, *plugin.effect, "Test", error); };
    const auto editor = open();
    ASSERT_TRUE(editor) << error;
    EXPECT_TRUE(goesOn());
    // This ends the server under the open window. The editor must then count as closed, while
    // sound and state go on working.
    server = nullptr;
    EXPECT_TRUE(RunUntil([&] { return !editor->IsOpen(); }));
    EXPECT_TRUE(goesOn());
    EXPECT_EQ(plugin.Load(*plugin.effect, plugin.Save(*plugin.effect)), S_OK);
    // Without a screen, opening may fail at once or give a window that closes soon. Both are fine
    // if the sound continues.
    const auto late = open();
    EXPECT_TRUE(RunUntil([&] { return !late || !late->IsOpen(); }));
    EXPECT_TRUE(goesOn());
    ends = true;
    player.Finish();
    player.Stop();
}

} // namespace

TEST(LostScreen, DoesNotInterruptTheSoundOrLoseTheState) { RunOnXServer(LoseScreenWhilePlaying); }
