// Plays sound through the built plug-ins.
#include "host/MfxContext.h"
#include "tests/host/BuiltPlugin.h"

#include <cmath>
#include <future>

using namespace Host;
using namespace std::chrono_literals;

namespace {

// The effect's own linear gain at 0 dB.
constexpr double unityGain = 1.0000227689743042;

// Connects a new effect between a source and a sink and leaves the player paused, so a test calls
// Run before it expects sound. Wet starts at 0, so the dry sound is heard alone unless a test
// raises it. The player is declared last and therefore destroyed first, while the effect it uses
// still exists.
struct Playing {
    explicit Playing(const BuiltPlugin& plugin, SinkSetup sink = {},
                     SampleFormat format = SampleFormat::Float32)
        : effect(plugin.library->CreateEffect(plugin.classId)), automation(effect.Get()),
          player({.types = {MakeType(format, 2)}, .bufferBytes = 1 << 17, .bufferCount = 2}, effect.Get(),
                 std::move(sink)) {
        automation.params->SetParam(BuiltPlugin::Wet, 0);
        EXPECT_EQ(player.Connect(), S_OK);
        EXPECT_EQ(player.Pause(), S_OK);
    }
    void Push(const std::vector<float>& samples) {
        // The span views the caller's samples as bytes without copying them, four bytes for each
        // float. The vector has to live until Push returns, which also holds for a temporary
        // argument.
        const std::span<const BYTE> data(reinterpret_cast<const BYTE*>(samples.data()), samples.size() * 4);
        EXPECT_EQ(player.GetSource().Push({.data = data}), S_OK);
    }
    // The sink keeps collecting, so this returns the sound since the beginning and not just the
    // latest buffer. Tests that need the newest part take back() or start from an earlier size.
    // The bytes are read as floats, so it suits a sink with Float32 input.
    std::vector<float> GetOutput() {
        const auto data = player.GetSink().GetData();
        std::vector<float> samples(data.size() / 4);
        std::memcpy(samples.data(), data.data(), data.size());
        return samples;
    }

    const ComPtr<IBaseFilter> effect;
    AutomationClient automation;
    Player player;
};

} // namespace

TEST(PluginPlaying, PassesTheDrySoundInTheHostsBuffers) {
    const BuiltPlugin plugin;
    Playing playing(plugin);
    playing.player.Run();
    playing.Push(std::vector<float>(1024, 0.5f));
    for (const float sample : playing.GetOutput())
        ASSERT_NEAR(sample, 0.5 * unityGain, 1e-6);
    // The sink received the same memory that the source had filled, so the effect worked in place
    // instead of copying into a buffer of its own.
    EXPECT_EQ(playing.player.GetSink().GetReceived()[0].sampleAddress,
              playing.player.GetSource().GetLastSample());
}

TEST(PluginPlaying, FollowsAutomation) {
    const BuiltPlugin plugin;
    Playing playing(plugin);
    playing.player.Run();
    // Times count in units of 100 ns, so the ramp lasts 0.1 s, or 4800 frames at 48 kHz. The 19200
    // samples below are 9600 stereo frames: the first half follows the ramp, the second half stays
    // at its end value.
    playing.automation.AddSegment(BuiltPlugin::Dry, MP_CURVE_LINEAR, 0, 1000000, 0, 1);
    playing.Push(std::vector<float>(19200, 0.5f));
    const auto output = playing.GetOutput();
    for (size_t frame = 0; frame < 9600; ++frame)
        ASSERT_NEAR(output[2 * frame], 0.5 * unityGain * std::min(frame / 4800.0, 1.0), 1e-4) << frame;

    // A pause returns to the beginning of the song, so the next buffer gets the same ramp again.
    playing.player.Pause();
    playing.player.Run();
    playing.Push(std::vector<float>(960, 0.5f));
    // The 960 samples are 480 frames, a tenth of the ramp. The last frame is number 479, which
    // gives 0.5 * 479 / 4800, or about 0.05. Without the return to the beginning, the level would
    // be about 0.5.
    EXPECT_NEAR(playing.GetOutput().back(), 0.05, 1e-3);
}

TEST(PluginPlaying, IsBypassedByAutomationValuesFromOneHalfUpwards) {
    const BuiltPlugin plugin;
    Playing playing(plugin);
    playing.automation.params->SetParam(BuiltPlugin::Dry, 0);
    playing.player.Run();
    playing.Push(std::vector<float>(1024)); // until the dry level has faded to 0
    // The values lie on both sides of the threshold, and the final 0.4 checks that the effect also
    // comes back from a bypass.
    for (const float control : {0.0f, 0.49f, 0.5f, 1.0f, 0.4f}) {
        playing.automation.params->SetParam(BuiltPlugin::Bypass, control);
        playing.Push(std::vector<float>(1024, 0.5f));
        // With a dry and wet level of 0, the effect itself is silent, so sound can come from the
        // bypass alone. It must be exactly 0.5, because the effect's own gain would turn it into
        // about 0.50001. Checking the last sample leaves the buffer's 512 frames for the change to
        // take effect.
        EXPECT_EQ(playing.GetOutput().back(), control < 0.5f ? 0 : 0.5f) << control;
        // The state contains the switch position and not the value that was set: 0.49 is saved as
        // 0 and 0.5 as 1.
        const std::string stored = control < 0.5f ? "p0=\"0\"" : "p0=\"1\"";
        EXPECT_NE(plugin.Save(*playing.effect).find(stored), std::string::npos) << control;
    }
}

// During silence or a bypass, the effect's oscillator is inaudible. But it must keep moving at the right
// speed, because its position can be heard afterwards.
TEST(PluginPlaying, SoundsTheSameAfterSilenceOrBypassInBuffersOfAnySize) {
    const BuiltPlugin plugin;
    // One second at 48 kHz, as long as the rate's ramp below. Both buffer sizes divide it evenly,
    // into 500 buffers of 96 frames or 50 of 960, so the audible part begins at the same frame in
    // both runs.
    constexpr size_t restFrames = 48000;
    for (const bool bypassed : {false, true}) {
        const auto play = [&](size_t frames) {
            Playing playing(plugin);
            playing.automation.params->SetParam(BuiltPlugin::Wet, 1);
            playing.player.Run();
            // The rate changes during the whole rest. An oscillator that moved on by one rate per
            // buffer would end at different positions for small and large buffers.
            playing.automation.AddSegment(BuiltPlugin::Rate, MP_CURVE_LINEAR, 0, 10000000, 0, 0.7f);
            playing.automation.params->SetParam(BuiltPlugin::Bypass, bypassed);
            for (size_t at = 0; at < restFrames; at += frames)
                playing.Push(std::vector<float>(2 * frames, bypassed ? 0.25f : 0.0f));
            playing.automation.params->SetParam(BuiltPlugin::Bypass, 0);
            std::vector<float> sound(2 * 9600);
            for (size_t i = 0; i < sound.size(); ++i)
                sound[i] = std::sin(static_cast<float>(i / 2) / 50);
            playing.Push(sound);
            const auto output = playing.GetOutput();
            // Compares the part after the rest, which has the same length and the same input for
            // both buffer sizes.
            return std::vector<float>(output.end() - static_cast<ptrdiff_t>(sound.size()), output.end());
        };
        const auto small = play(96), large = play(960);
        for (size_t i = 0; i < small.size(); ++i)
            ASSERT_NEAR(small[i], large[i], 1e-3) << i << (bypassed ? " after a bypass" : "");
    }
}

// Buffers are split wherever an automation curve begins or ends. Other parameters must still change smoothly.
TEST(PluginPlaying, AutomationOfOneParameterDoesNotAffectAnother) {
    const BuiltPlugin plugin;
    const auto play = [&](bool automated) {
        Playing playing(plugin);
        playing.player.Run();
        // Fifty flat segments of 10 ms, or 480 frames, cover 0.5 s. The 40 buffers of 512 frames
        // last about 0.43 s, so segment borders fall inside buffers throughout the run. Wet is 0,
        // so the delay itself cannot be heard and a difference must come from the splitting.
        for (REFERENCE_TIME time = 0; automated && time < 5000000; time += 100000)
            playing.automation.AddSegment(BuiltPlugin::Delay, MP_CURVE_LINEAR, time, time + 100000, 0.5f,
                                          0.5f);
        for (int i = 0; i < 40; ++i) {
            // The level changes with each buffer, from 0 up to 6/7 and back to 0, so a smooth
            // change is under way when a segment border splits a buffer.
            playing.automation.params->SetParam(BuiltPlugin::Dry, static_cast<float>(i % 7) / 7);
            playing.Push(std::vector<float>(1024, 0.5f));
        }
        return playing.GetOutput();
    };
    const auto without = play(false), with = play(true);
    // Stops here if the lengths differ, because the loop below uses the same index for both
    // outputs.
    ASSERT_EQ(without.size(), with.size());
    for (size_t i = 0; i < without.size(); ++i)
        ASSERT_NEAR(without[i], with[i], 1e-5) << i / 2;
}

TEST(PluginPlaying, KeepsItsEchoDuringAPauseButNotDuringAFlush) {
    const BuiltPlugin plugin;
    for (const bool flush : {false, true}) {
        Playing playing(plugin);
        playing.automation.params->SetParam(BuiltPlugin::Wet, 1);
        playing.player.Run();
        playing.Push(std::vector<float>(4096, 0.5f));
        playing.player.Pause();
        if (flush) {
            EXPECT_EQ(playing.player.GetSource().GetOutput().DeliverBeginFlush(), S_OK);
            playing.Push(std::vector<float>(512, 0.5f)); // like a buffer that was sent before the flush
            EXPECT_EQ(playing.player.GetSource().GetOutput().DeliverEndFlush(), S_OK);
        }
        playing.player.Run();
        // Measured after the restart, so that sound from before the pause or from the flush is
        // left out of the check below.
        const size_t before = playing.GetOutput().size();
        playing.Push(std::vector<float>(4096));
        const auto output = playing.GetOutput();
        ASSERT_EQ(output.size(), before + 4096);
        // The new input is silent, so a sample other than 0 can only be the echo of the earlier
        // sound. It has to be there after a mere pause and gone after the flush.
        EXPECT_EQ(std::all_of(output.begin() + static_cast<ptrdiff_t>(before), output.end(),
                              [](float sample) { return sample == 0; }),
                  flush);
    }
}

// A click or a restart of the effect's oscillator would be heard at each of these calls.
TEST(PluginPlaying, SoundsTheSameWhateverTheHostAsksInBetween) {
    const BuiltPlugin plugin;
    using Calls = std::function<void(Playing&)>;
    const auto play = [&](const Calls& calls) {
        Playing playing(plugin);
        playing.automation.params->SetParam(BuiltPlugin::Wet, 1);
        playing.player.Run();
        for (int buffer = 0; buffer < 8; ++buffer) {
            std::vector<float> sound(2 * 1000);
            // The phase continues across the buffers: frame 0 of buffer 1 gets sin(1000 / 50),
            // right after sin(999 / 50). So the input itself has no click at the places where the
            // host's calls happen.
            for (size_t i = 0; i < sound.size(); ++i)
                sound[i] = std::sin(static_cast<float>(i / 2 + 1000 * buffer) / 50);
            playing.Push(sound);
            calls(playing);
        }
        return playing.GetOutput();
    };
    const auto expected = play([](Playing&) {});
    const std::pair<const char*, Calls> cases[] = {
        {"begins a segment", [](auto& p) { p.player.GetSource().GetOutput().DeliverNewSegment(0, 1000, 1); }},
        {"saves", [&](auto& p) { plugin.Save(*p.effect); }},
        {"loads the same state", [&](auto& p) { plugin.Load(*p.effect, plugin.Save(*p.effect)); }},
        {"writes the same values",
         [](auto& p) {
             // Writes back what the host reads, which may be a rounded value. Even this must not
             // change the output.
             for (DWORD i = 0; i < p.automation.GetCount(); ++i)
                 p.automation.params->SetParam(i, *p.automation.Get(i));
         }},
        {"creates another effect", [&](auto&) { plugin.library->CreateEffect(plugin.classId); }},
        {"connects its MIDI ports",
         [](auto& p) {
             // This runs after each of the eight buffers, so the ports are connected again and
             // again without a Disconnect in between.
             const auto synth = ComPtr<IMfxSoftSynth>::From(p.effect.Get());
             synth->Connect(MakeComponent<MfxContext>(MfxSetup{}).Get());
         }},
    };
    // Compares without a tolerance. This works because each run starts with a new effect and gets
    // the same input, so a single differing sample reveals the call's influence.
    for (const auto& [what, calls] : cases)
        EXPECT_EQ(play(calls), expected) << "the host " << what;
}

TEST(PluginPlaying, ConvertsBetweenItsPins) {
    const BuiltPlugin plugin;
    Playing playing(plugin, {.types = {MakeType(SampleFormat::Float32, 2)}}, SampleFormat::Pcm16);
    // The source delivers 16-bit samples and the sink takes floats, so here the effect cannot pass
    // the host's buffer on as it is.
    playing.player.Run();
    // Fills a whole buffer. As floats, the same frames need twice as much space.
    const std::vector<int16_t> samples(1 << 16, 16384);
    const std::span<const BYTE> data(reinterpret_cast<const BYTE*>(samples.data()), samples.size() * 2);
    EXPECT_EQ(playing.player.GetSource().Push({.data = data}), S_OK);
    EXPECT_EQ(playing.player.GetSink().GetReceived().size(), 1u);
    const auto output = playing.GetOutput();
    ASSERT_EQ(output.size(), samples.size());
    for (const float sample : output)
        ASSERT_NEAR(sample, 0.5, 1e-3);
}

TEST(PluginPlaying, EndsTheStreamImmediatelyIfTheInputIsNotConnected) {
    const BuiltPlugin plugin;
    for (const SampleFormat format : {SampleFormat::Float32, SampleFormat::Pcm16}) {
        Playing playing(plugin, {}, format);
        // In DirectShow, pins can be disconnected only while their filter is stopped, and
        // Disconnect affects just the pin it is called on. So the player stops first, and then
        // both ends of the connection are released.
        playing.player.Stop();
        ComPtr<IPin> input;
        ASSERT_EQ(playing.effect->FindPin(u"Input", input.Out()), S_OK);
        ASSERT_EQ(input->Disconnect(), S_OK);
        playing.player.GetSource().GetOutput().Disconnect();
        EXPECT_EQ(playing.player.Run(), S_OK);
        EXPECT_GE(playing.player.GetSink().GetEndsOfStream(), 1);
        // Passes without data as well. If something was delivered, it has to be silence and not
        // the leftover contents of a buffer.
        for (const BYTE byte : playing.player.GetSink().GetData())
            ASSERT_EQ(byte, 0);
        EXPECT_EQ(playing.player.Stop(), S_OK);
    }
}

TEST(PluginPlaying, RefusesDifferentSampleRatesForInputAndOutput) {
    const BuiltPlugin plugin;
    // The formats differ in nothing but the rate. The effect converts between sample types, but it
    // must refuse this connection because it does not resample.
    Player player({.types = {MakeType(SampleFormat::Float32, 2, 44100)}}, plugin.effect.Get(),
                  {.types = {MakeType(SampleFormat::Float32, 2, 48000)}});
    EXPECT_TRUE(FAILED(player.Connect()));
}

TEST(PluginPlayingThreads, FlushesAndStopsWhileTheSinkWaits) {
    const BuiltPlugin plugin;
    // Playing leaves the player paused, so the sink holds back the first buffer and the streaming
    // thread waits inside Push.
    Playing playing(plugin, {.blockWhilePaused = true});
    const std::vector<BYTE> data(4096);
    const auto push = [&](SourceFilter& source) { return source.Push({.data = data}); };
    for (const bool flush : {true, false}) {
        // The thread delivers one buffer and then ends with S_FALSE. Its function refers to this
        // local variable, so the thread has to be finished before the next round begins.
        int left = 1;
        playing.player.Start([&](SourceFilter& source) { return left-- > 0 ? push(source) : S_FALSE; });
        std::this_thread::sleep_for(30ms);
        if (flush) {
            // The beginning of the flush has to release the waiting sink, or the thread could not
            // end. Finish comes before the end of the flush, so the released buffer is still
            // discarded.
            EXPECT_EQ(playing.player.GetSource().GetOutput().DeliverBeginFlush(), S_OK);
            playing.player.Finish();
            EXPECT_EQ(playing.player.GetSource().GetOutput().DeliverEndFlush(), S_OK);
        } else {
            EXPECT_EQ(playing.player.Stop(), S_OK);
        }
    }
    // Neither the flushed nor the stopped buffer may count as received.
    EXPECT_TRUE(playing.player.GetSink().GetReceived().empty());
}

// For example, the user pauses the song and saves it.
TEST(PluginPlayingThreads, SavesAndLoadsWhileAPausedSinkBlocksTheStream) {
    // With Float32 the effect passes the host's buffer on, with Pcm16 it has to convert. Neither
    // way may hold a lock that the calls below need while the sink blocks.
    for (const SampleFormat output : {SampleFormat::Float32, SampleFormat::Pcm16}) {
        const BuiltPlugin plugin;
        Playing playing(plugin, {.types = {MakeType(output, 2)}, .blockWhilePaused = true});
        const std::vector<BYTE> data(4096);
        playing.player.Run();
        playing.player.Start([&](SourceFilter& source) { return source.Push({.data = data}); });
        EXPECT_TRUE(playing.player.GetSink().WaitForBuffers(3, 5s));

        // Runs on a thread of its own, so that a deadlock shows up as an expired wait below. Run
        // then lets the sink continue, which gives even a blocked call the chance to finish before
        // served.wait().
        auto served = std::async(std::launch::async, [&] {
            // The player pauses the sink first, which then blocks the next buffer.
            EXPECT_EQ(playing.player.Pause(), S_OK);
            std::this_thread::sleep_for(30ms);
            EXPECT_EQ(plugin.Load(*playing.effect, plugin.Save(*playing.effect)), S_OK);
            const auto context = MakeComponent<MfxContext>(MfxSetup{});
            EXPECT_EQ(ComPtr<IMfxSoftSynth>::From(playing.effect.Get())->Connect(context.Get()), S_OK);
            EXPECT_EQ(ComPtr<IMfxSoftSynth>::From(playing.effect.Get())->Disconnect(), S_OK);
        });
        EXPECT_EQ(served.wait_for(5s), std::future_status::ready);
        const size_t before = playing.player.GetSink().GetReceived().size();
        EXPECT_EQ(playing.player.Run(), S_OK);
        // Three more buffers than during the pause show that the stream really goes on.
        EXPECT_TRUE(playing.player.GetSink().WaitForBuffers(before + 3, 5s));
        served.wait();
        EXPECT_EQ(playing.player.Stop(), S_OK);
    }
}

namespace {

// Simulates a slow disk: each call waits until more sound has been played.
class SlowStream final : public CUnknown, public IStream {
public:
    // Keeps a reference to the sink, so the player has to outlive the stream.
    SlowStream(SinkFilter& sink, std::string bytes)
        : CUnknown(nullptr), sink_(sink), bytes_(std::move(bytes)) {}
    DECLARE_IUNKNOWN
    HRESULT Read(void* data, ULONG size, ULONG* read) override {
        return Wait(), bytes_.Read(data, size, read);
    }
    HRESULT Write(const void* data, ULONG size, ULONG* written) override {
        return Wait(), bytes_.Write(data, size, written);
    }
    bool HasSoundGoneOn() const { return hasGoneOn_; }

private:
    // Counts from the buffers received so far, so each call needs three new ones within 5 s. If
    // the effect held a lock that its streaming thread needs while it reads or writes, none would
    // arrive. One failed wait keeps the result false for good.
    void Wait() { hasGoneOn_ &= sink_.WaitForBuffers(sink_.GetReceived().size() + 3, 5s); }
    SinkFilter& sink_;
    MemoryStream bytes_;
    bool hasGoneOn_ = true;
};

} // namespace

TEST(PluginPlayingThreads, KeepsPlayingWhileASlowDiskDelaysItsState) {
    const BuiltPlugin plugin;
    Playing playing(plugin);
    const std::vector<BYTE> data(4096);
    playing.player.Run();
    playing.player.Start([&](SourceFilter& source) {
        std::this_thread::sleep_for(1ms);
        return source.Push({.data = data});
    });
    const auto state = ComPtr<IPersistStream>::From(playing.effect.Get());
    // The state is saved in the ordinary way first. The slow waits therefore apply to the Load and
    // Save below, which use the stream directly.
    const auto stream = MakeComponent<SlowStream>(playing.player.GetSink(), plugin.Save(*playing.effect));
    EXPECT_EQ(state->Load(stream.Get()), S_OK);
    EXPECT_EQ(state->Save(stream.Get(), TRUE), S_OK);
    EXPECT_TRUE(stream->HasSoundGoneOn());
    EXPECT_EQ(playing.player.Stop(), S_OK);
}

// Both plug-ins play at the same time, while the host automates, loads, flushes, stops and restarts them.
TEST(PluginPlayingThreads, ProducesValidSoundWhateverTheHostDoes) {
    // Returns nothing, as ASSERT requires. A failed ASSERT leaves just this function, so the other
    // thread is still joined at the end.
    const auto play = [](const BuiltPlugin& plugin, int channels) {
        AutomationClient automation(plugin.effect.Get());
        // The streaming thread changes the counters and reads the flag while this thread runs,
        // hence the atomics. They are declared before the player, so they still exist while it is
        // being destroyed.
        std::atomic<long> samples = 0;
        std::atomic<int> badSamples = 0;
        std::atomic<bool> stop = false;
        Player player({.types = {MakeType(SampleFormat::Float32, channels)}}, plugin.effect.Get(),
                      {.onData = [&](std::span<const BYTE> data) {
                          for (size_t i = 0; i + 4 <= data.size(); i += 4) {
                              float sample;
                              std::memcpy(&sample, data.data() + i, 4);
                              // Written as a negation so that NaN counts as bad too: every
                              // comparison with NaN is false.
                              if (!(std::fabs(sample) < 100)) ++badSamples;
                          }
                          samples += static_cast<long>(data.size() / 4);
                      }});
        ASSERT_EQ(player.Connect(), S_OK);
        ASSERT_EQ(player.Run(), S_OK);
        std::vector<float> sound(1000);
        for (size_t i = 0; i < sound.size(); ++i)
            sound[i] = std::sin(static_cast<float>(i) / 10);
        const auto start = [&] {
            player.Start([&](SourceFilter& source) {
                if (stop) return S_FALSE;
                source.Push({.data = {reinterpret_cast<const BYTE*>(sound.data()), sound.size() * 4}});
                return S_OK; // even if a flush or a stop has made Push fail
            });
        };
        start();
        // The duration can be set for longer runs. Text that is not a number gives 0, so the loop
        // would not run at all.
        const char* const seconds = std::getenv("STRESS_SECONDS");
        const auto end =
            std::chrono::steady_clock::now() + std::chrono::seconds(seconds ? std::atoi(seconds) : 2);
        const std::string state = plugin.Save(*plugin.effect);
        for (unsigned i = 0; std::chrono::steady_clock::now() < end; ++i) {
            // The 9 rows and 101 values have no common factor, so after 909 rounds each row has
            // received each value from 0 to 1.
            const DWORD row = i % 9;
            const float value = static_cast<float>(i % 101) / 100;
            automation.params->SetParam(row, value);
            // A segment lasts 50 ms, but the next one for the same row begins 0.9 ms later, so
            // many overlap.
            automation.AddSegment(row, MP_CURVE_SQUARE, i * 1000, i * 1000 + 500000, value, 1 - value);
            if (i % 50 == 0) automation.params->FlushEnvelope(DWORD_ALLPARAMS, 0, i * 1000);
            if (i % 20 == 0) {
                EXPECT_EQ(plugin.Load(*plugin.effect, state), S_OK);
            }
            if (i % 30 == 0) {
                player.GetSource().GetOutput().DeliverBeginFlush();
                player.GetSource().GetOutput().DeliverEndFlush();
            }
            if (i % 500 == 499) {
                // The order matters: the flag ends the function that feeds the source, and it must
                // be cleared before start, or the new thread would return S_FALSE immediately.
                stop = true;
                player.Stop();
                stop = false;
                player.Run();
                start();
            }
        }
        // The thread still reads the sound vector, which is declared after the player and so
        // destroyed before it. It therefore has to be stopped here.
        stop = true;
        player.Stop();
        EXPECT_EQ(badSamples, 0);
        // Guards against passing without sound: 20000 samples are 20 buffers of 1000.
        EXPECT_GT(samples, 20000);
    };
    const BuiltPlugin stereo, mono(CHORUSMONO_FILE);
    std::thread other([&] { play(mono, 1); });
    play(stereo, 2);
    other.join();
}
