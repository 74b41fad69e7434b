/*
 * Streams small buffers from a source through an optional effect into a sink and checks what
 * arrives there, with which flags and which results. A Player must be connected and then paused or
 * running before a push succeeds. The tests either push from their own thread or let Start push
 * from another one, which Finish waits for. The threaded tests also check that flushing or
 * stopping wakes a thread that waits in the sink or for a free sample.
 */
#include "host/Player.h"

#include "host/AudioFormat.h"
#include "host/Library.h"
#include "platform/streaming/Results.h"

#include <gtest/gtest.h>

using namespace Host;
using namespace std::chrono_literals;

namespace {

const CMediaType mono8 = MakeMediaType(MakeWaveFormat(SampleFormat::Pcm8, 1, 8000));
const CMediaType stereo16 = MakeMediaType(MakeWaveFormat(SampleFormat::Pcm16, 2, 44100));

// Each test gets its own library and effect. The order of the members matters: `error` must exist
// before Load writes to it, and the effect is released before the library that contains its code.
struct WithEffect : testing::Test {
    std::string error;
    std::unique_ptr<Library> library = Library::Load(TESTEFFECT_FILE, error);
    ComPtr<IBaseFilter> effect = library->CreateEffect(ToGuid("0D6D1C2B-8C2B-4B1E-9E0D-6E6F2E9D0A11"));
};
using Playing = WithEffect;
using PlayingThreads = WithEffect;

// Returns a function for Player::Start that pushes buffers of one byte: 0, 1, 2 and so on.
std::function<HRESULT(SourceFilter&)> Count(int buffers) {
    // The counter lives in the returned function, so each Count starts at 0 again. S_FALSE ends
    // the stream, and a failed Push ends it with its own error.
    return [n = 0, buffers](SourceFilter& source) mutable {
        if (n == buffers) return S_FALSE;
        const BYTE data[] = {static_cast<BYTE>(n++)};
        return source.Push({.data = data});
    };
}

} // namespace

TEST_F(Playing, DeliversDataAndFlags) {
    Player player({.types = {mono8}, .bufferBytes = 4}, nullptr, {.types = {mono8}});
    ASSERT_EQ(player.Connect(), S_OK);
    const BYTE data[] = {1, 2, 3, 4, 5};
    // Samples can be had only after Pause has committed the allocator.
    EXPECT_EQ(player.GetSource().Push({.data = data}), VFW_E_NOT_COMMITTED);
    ASSERT_EQ(player.Pause(), S_OK);
    // Five bytes don't fit into a buffer of four. Nothing is delivered, so only the next two
    // pushes reach the sink.
    EXPECT_EQ(player.GetSource().Push({.data = data}), VFW_E_BUFFER_OVERFLOW);
    EXPECT_EQ(player.GetSource().Push({.data = {data, 3}, .start = 700, .discontinuity = true}), S_OK);
    EXPECT_EQ(player.GetSource().Push({.data = {data, 4}, .syncPoint = false, .preroll = true}), S_OK);
    const auto received = player.GetSink().GetReceived();
    ASSERT_EQ(received.size(), 2u);
    EXPECT_EQ(received[0].data, (std::vector<BYTE>{1, 2, 3}));
    EXPECT_EQ(received[0].start, 700);
    EXPECT_TRUE(received[0].discontinuity && received[0].syncPoint && !received[0].preroll);
    // The second push gave no start time, and the sink must see none instead of 0 or the time
    // before.
    EXPECT_EQ(received[1].start, std::nullopt);
    EXPECT_TRUE(!received[1].discontinuity && !received[1].syncPoint && received[1].preroll);
}

TEST_F(Playing, DeliversTheSampleExtensionIfItIsEnabled) {
    for (const bool extended : {false, true}) {
        Player player({.types = {mono8}, .sampleExtension = extended}, effect.Get(), {});
        ASSERT_EQ(player.Connect(), S_OK);
        ASSERT_EQ(player.Run(), S_OK);
        const BYTE data[] = {1};
        EXPECT_EQ(player.GetSource().Push({.data = data, .extension = 7}), S_OK);
        const auto received = player.GetSink().GetReceived();
        ASSERT_EQ(received.size(), 1u);
        // Without the extension, the 7 is lost on the way and the sink reports no value.
        EXPECT_EQ(received[0].extension, extended ? std::optional<LONG>(7) : std::nullopt);
    }
}

TEST_F(Playing, RefusesTypesThatOneSideDoesNotKnow) {
    Player player({.types = {mono8}}, nullptr, {.types = {stereo16}});
    EXPECT_EQ(player.Connect(), VFW_E_NO_ACCEPTABLE_TYPES);
}

TEST_F(Playing, ReconnectsTheOutputAfterTheInput) {
    Player player({.types = {mono8, stereo16}}, effect.Get(), {});
    ASSERT_EQ(player.Connect(), S_OK);
    auto& input = player.GetSink().GetInput();
    EXPECT_TRUE(input.GetConnectionType() == mono8);
    // The pin in the middle is the effect's input, found through the source's connection.
    ComPtr<IPin> middle;
    player.GetSource().GetOutput().ConnectedTo(middle.Out());
    // Each pin keeps its own side of a connection, so both must be disconnected. The link from the
    // effect to the sink stays, still with mono8.
    player.GetSource().GetOutput().Disconnect(), middle->Disconnect();
    ASSERT_EQ(player.GetGraph().ConnectDirect(&player.GetSource().GetOutput(), middle.Get(), &stereo16),
              S_OK);
    // The effect passes on the type of its input, so the new type makes it ask the graph to
    // connect its output again, once.
    EXPECT_EQ(player.GetGraph().GetReconnections(), 1);
    EXPECT_TRUE(input.GetConnectionType() == stereo16);
}

TEST_F(PlayingThreads, StreamsToTheEnd) {
    Player player({.types = {mono8}}, effect.Get(), {});
    ASSERT_EQ(player.Connect(), S_OK);
    ASSERT_EQ(player.Pause(), S_OK);
    player.Start(Count(200));
    ASSERT_EQ(player.Run(), S_OK);
    EXPECT_TRUE(player.GetSink().WaitForEndOfStream(10s));
    // Finish returns the result that ended the loop: S_FALSE after all buffers, otherwise an
    // error.
    EXPECT_EQ(player.Finish(), S_FALSE);
    EXPECT_EQ(player.Stop(), S_OK);
    const auto data = player.GetSink().GetData();
    ASSERT_EQ(data.size(), 200u);
    // A new effect adds 1 to each byte, so 0 to 199 arrive as 1 to 200, still without overflow.
    for (int i = 0; i < 200; ++i)
        EXPECT_EQ(data[i], i + 1);
}

TEST_F(PlayingThreads, StopsAndFlushesAWaitingSink) {
    Player player({.types = {mono8}}, effect.Get(), {.blockWhilePaused = true});
    ASSERT_EQ(player.Connect(), S_OK);
    ASSERT_EQ(player.Pause(), S_OK);
    player.Start(Count(3)); // the first one waits in the sink
    std::this_thread::sleep_for(20ms);
    EXPECT_TRUE(player.GetSink().GetReceived().empty());
    // Beginning the flush must wake the sink. Finish comes before the end of the flush, because
    // otherwise the next buffer could get into the sink and wait there again.
    EXPECT_EQ(player.GetSource().GetOutput().DeliverBeginFlush(), S_OK);
    EXPECT_EQ(player.Finish(), S_FALSE);
    EXPECT_EQ(player.GetSource().GetOutput().DeliverEndFlush(), S_OK);

    player.Start(Count(3));
    std::this_thread::sleep_for(20ms);
    // Stopping must wake the waiting thread too, without a flush.
    EXPECT_EQ(player.Stop(), S_OK);
    EXPECT_TRUE(player.GetSink().GetReceived().empty());

    // After both interruptions, three complete buffers show that neither left the stream blocked.
    ASSERT_EQ(player.Pause(), S_OK);
    player.Start(Count(3));
    ASSERT_EQ(player.Run(), S_OK);
    EXPECT_TRUE(player.GetSink().WaitForBuffers(3, 10s));
}

TEST_F(PlayingThreads, WaitsForHeldSamples) {
    // The sink keeps both samples that exist, so the third Push has to wait for one.
    Player player({.types = {mono8}, .bufferCount = 2}, nullptr, {.holdSamples = true});
    ASSERT_EQ(player.Connect(), S_OK);
    ASSERT_EQ(player.Run(), S_OK);
    player.Start(Count(3));
    EXPECT_TRUE(player.GetSink().WaitForBuffers(2, 10s));
    EXPECT_EQ(player.Stop(), S_OK); // while the third Push is still waiting for a free sample
    // Stop decommits the allocator, which ends the wait in the third Push with this error.
    EXPECT_EQ(player.Finish(), VFW_E_NOT_COMMITTED);
    // The held samples stay readable after Stop. No effect is between, so the second still
    // contains 1.
    const auto held = player.GetSink().ReadHeldSamples();
    ASSERT_EQ(held.size(), 2u);
    EXPECT_EQ(held[1], std::vector<BYTE>{1});
}
