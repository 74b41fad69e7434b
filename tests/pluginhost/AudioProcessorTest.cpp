/*
 * Runs the host's audio processor with a guest that doubles its input, and compares the samples
 * that come out. CPlayer turns vectors of samples into streams, passes them to Process together
 * with queued MIDI events, and returns the outputs. The guest records its blocks, events and
 * calls, which shows how the processor divided the work. The tests cover block sizes, channel
 * counts, interleaved buffers, bypass with latency, event times and time information.
 */
#include "pluginhost/vst/AudioProcessor.h"

#include "plugin/MIDIEvent.h"
#include "tests/guests/Guest.h"

#include <gtest/gtest.h>
#include <numeric>

namespace Ardel::Audio::VSTHost {

namespace {

using Samples = std::vector<float>;

class CPlayer {
public:
    // The guest must outlive the player, because the processor works on its effect. A maximum
    // block size of 0 means that no size was announced.
    CPlayer(CGuest& guest, int32_t maxBlockSize = 0) : processor(guest.effect, nullptr) {
        processor.Initialize(48000, {maxBlockSize, 2, 2});
    }

    // The outputs are filled with -99 first, so that a test notices samples that were not written.
    std::vector<Samples> Play(std::vector<Samples> inputs, size_t outputsCount, int32_t frames) {
        std::vector<Samples> outputs(outputsCount, Samples(static_cast<size_t>(frames), -99));
        // The streams point into the vectors, which therefore must not be resized until Process
        // returns. The inputs are a copy of the caller's, so processing in place can't change the
        // test's data.
        auto in = Wrap(inputs), out = Wrap(outputs);
        const DSP::CAudioStreams inStreams(static_cast<int32_t>(in.size()), in.data());
        DSP::CAudioStreams outStreams(static_cast<int32_t>(out.size()), out.data());
        processor.Process({.inputs = &inStreams,
                           .outputs = &outStreams,
                           .framesCount = frames,
                           .midiEvents = midi.GetCount() ? &midi : nullptr});
        // Without events the processor gets a null pointer instead of an empty collection.
        return outputs;
    }

    CVSTAudioProcessor processor;
    CoreUtilities::TDynamicCollection<MIDI::CMIDIEvent, MIDI::IConstMIDIEvent,
                                      Containers::IConstVector<MIDI::IConstMIDIEvent>>
        midi;

private:
    static std::vector<DSP::CAudioStream> Wrap(std::vector<Samples>& channels) {
        std::vector<DSP::CAudioStream> streams;
        for (Samples& channel : channels)
            streams.emplace_back(channel.data(), 0, static_cast<int32_t>(channel.size()), 1);
        return streams;
    }
};

} // namespace

TEST(HostedAudioProcessor, SplitsBlocksThatAreLargerThanAnnounced) {
    // The samples count from 1 to 3000, so a part that is lost, repeated or put in the wrong place
    // gives wrong values.
    Samples ramp(3000);
    std::iota(ramp.begin(), ramp.end(), 1.0F);
    struct {
        int32_t maxBlockSize;
        std::vector<int32_t> blocks;
    } const cases[] = {{0, {1024, 1024, 952}}, {2000, {2000, 1000}}, {4096, {3000}}};
    for (const auto& c : cases) {
        CGuest guest;
        CPlayer player(guest, c.maxBlockSize);
        const auto outputs = player.Play({ramp, ramp}, 2, 3000);
        EXPECT_EQ(guest.blocks, c.blocks);
        for (const Samples& output : outputs)
            for (size_t i = 0; i < output.size(); ++i)
                ASSERT_EQ(output[i], 2 * ramp[i]) << i;
    }
}

TEST(HostedAudioProcessor, AdaptsDifferentNumbersOfChannels) {
    struct {
        int32_t guestInputs, guestOutputs;
        std::vector<Samples> inputs;
        std::vector<Samples> outputs;
    } const cases[] = {
        {2, 2, {{1, 2}}, {{2, 4}, {2, 4}}},                         // the only input feeds both channels
        {1, 1, {{1, 2}, {3, 4}}, {{2, 4}, {2, 4}}},                 // the only output is copied to both
        {2, 2, {{1, 2}, {3, 4}, {5, 6}}, {{2, 4}, {6, 8}, {5, 6}}}, // the third channel bypasses the plug-in
        {0, 2, {}, {{0, 0}, {0, 0}, {0, 0}}},
    };
    for (const auto& c : cases) {
        CGuest guest(c.guestInputs, c.guestOutputs);
        // The number of expected channels is also the number of outputs. In the last case the
        // guest has two outputs, so the third must be filled with silence by the processor, or -99
        // would remain.
        EXPECT_EQ(CPlayer(guest).Play(c.inputs, c.outputs.size(), 2), c.outputs);
    }
}

TEST(HostedAudioProcessor, ProcessesInterleavedBuffers) {
    struct {
        int32_t guestChannels;
        Samples result;
    } const cases[] = {
        {2, {2, 20, 4, 40, 6, 60}}, {1, {2, 2, 4, 4, 6, 6}}, // the only output is copied to both
    };
    for (const auto& c : cases) {
        CGuest guest(c.guestChannels, c.guestChannels);
        CPlayer player(guest);
        float buffer[] = {1, 10, 2, 20, 3, 30};
        // Both streams use the same six floats with a step of 2, the first from index 0 and the
        // second from index 1. This gives the channels 1, 2, 3 and 10, 20, 30.
        DSP::CAudioStream streams[] = {{buffer, 0, 6, 2}, {buffer, 1, 6, 2}};
        // The same streams serve as input and output. With one guest channel, the second input is
        // dropped and overwritten by 2, 4, 6.
        DSP::CAudioStreams both(2, streams);
        player.processor.Process({.inputs = &both, .outputs = &both, .framesCount = 3});
        EXPECT_EQ(Samples(std::begin(buffer), std::end(buffer)), c.result);
    }
}

TEST(HostedAudioProcessor, BypassKeepsTheLatency) {
    CGuest guest(1, 1);
    guest.effect.initialDelay = 3;
    CPlayer player(guest);
    // Bypass is still off, but the delay must already collect input here: 2, 3 and 4 come out at
    // the start of the next block.
    player.Play({{1, 2, 3, 4}, {10, 20, 30, 40}}, 2, 4);
    EXPECT_FALSE(player.processor.SetBypass(true));
    // The plug-in has only one channel, but the second one must be delayed by the same time.
    EXPECT_EQ(player.Play({{5, 6, 7, 8}, {50, 60, 70, 80}}, 2, 4),
              (std::vector<Samples>{{2, 3, 4, 5}, {20, 30, 40, 50}}));
    EXPECT_EQ(player.Play({}, 2, 4), (std::vector<Samples>{{6, 7, 8, 0}, {60, 70, 80, 0}}))
        << "the rest of the delayed input";

    guest.effect.initialDelay = 2000000000;
    // Ten seconds at 48000 samples per second are 480000 samples, however large the delay that the
    // plug-in reports.
    EXPECT_EQ(player.processor.GetLatency(), 480000) << "the latency is limited to ten seconds";
}

TEST(HostedAudioProcessor, LeavesBypassToPluginsThatSupportIt) {
    CGuest guest;
    guest.abilities = {"bypass"};
    CPlayer player(guest);
    player.processor.SetBypass(true);
    EXPECT_EQ(guest.calls[effSetBypass], 1);
    // The output is doubled, so the processor still calls the plug-in and leaves the bypassing to
    // it. This guest goes on doubling.
    EXPECT_EQ(player.Play({{1}, {2}}, 2, 1), (std::vector<Samples>{{2}, {4}}));
}

TEST(HostedAudioProcessor, SendsNotesWithTheRightPartOfTheBlock) {
    CGuest guest(0, 2);
    CPlayer player(guest, 100);
    player.midi.store.SetCount(3, true);
    // With at most 100 frames per block, 250 frames become 100, 100 and 50. Time 5.9 is cut to
    // frame 5 of the first block, and 100 is frame 0 of the second. 260 is limited to frame 249,
    // which is 49 in the third block.
    const double times[] = {5.9, 100, 260};
    for (int i = 0; i < 3; ++i) {
        player.midi.At(i).SetTime(times[i]);
        // The second byte numbers the events, so that they can be recognized in the guest.
        player.midi.At(i).GetData()[1] = static_cast<uint8_t>(60 + i);
    }
    player.Play({}, 2, 250);
    ASSERT_EQ(guest.events.size(), 3U);
    // Each of the three blocks has one event, and each gets its own call.
    EXPECT_EQ(guest.calls[effProcessEvents], 3);
    const int32_t expected[] = {5, 0, 49}; // a time beyond the block means its last frame
    for (size_t i = 0; i < 3; ++i) {
        EXPECT_EQ(guest.events[i].deltaFrames, expected[i]);
        EXPECT_EQ(guest.events[i].midiData[1], static_cast<char>(60 + i));
    }
}

TEST(HostedAudioProcessor, ProvidesTheTimeAfterARequest) {
    CGuest guest;
    CPlayer player(guest);
    // The reference is taken before the block is played: Process fills the same structure that the
    // request returned.
    const VstTimeInfo& info = *player.processor.RequestTimeInfo();
    player.Play({{1}}, 1, 1);
    EXPECT_EQ(info.sampleRate, 48000);
    // Play supplies no tempo or time signature, so these are the values used without a song. The
    // flags are compared as a whole, so neither may be marked as valid.
    EXPECT_EQ(info.tempo, 100);
    EXPECT_EQ(info.timeSigNumerator, 4);
    EXPECT_EQ(info.timeSigDenominator, 4);
    EXPECT_EQ(info.flags, kVstNanosValid | kVstPpqPosValid | kVstBarsValid);
}

} // namespace Ardel::Audio::VSTHost
