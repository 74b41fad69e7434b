/*
 * Checks the helpers that read and write the parts of short MIDI messages, and then the way
 * controllers and parameters drive each other. Incoming events pass through ApplyMIDIEvent, which
 * sets the assigned inputs and remembers the controller message. In the other direction,
 * MakeOutputMIDIEvent turns a changed output of the effect into a controller event. The fixture
 * assigns controller 7 on channel 5 to Level, with a range from 0 to 10. Channels in the settings
 * count from 1, while those in the bytes count from 0.
 */
#include <gtest/gtest.h>

#include "plugin/ShortMIDIMessage.h"
#include "tests/plugin/TestInstance.h"

namespace Ardel::Audio::Plugin {
namespace {

using namespace MIDI;

CMIDIEvent MakeEvent(std::initializer_list<int> bytes) {
    CMIDIEvent event;
    event.SetSize(static_cast<int>(bytes.size()));
    int i = 0;
    for (const int byte : bytes)
        event.GetData()[i++] = static_cast<uint8_t>(byte);
    return event;
}

// The high half of the first byte is the type and the low half the channel: 0x8F is NoteOff on
// channel 15. Data bytes keep seven bits, so 0x85 reads as 5. Parts that a message doesn't have
// read as -1.
TEST(ShortMIDIMessage, ReadsAndWritesItsParts) {
    struct {
        std::initializer_list<int> bytes;
        int type, channel, data1, data2;
    } const cases[] = {{{0x8F, 1, 2}, NoteOff, 15, 1, 2},
                       {{0x90, 0x85, 0xFF}, NoteOn, 0, 5, 127},
                       {{0xB3, 7, 64}, ControlChange, 3, 7, 64},
                       {{0xC1, 9}, ProgramChange, 1, 9, -1},
                       {{0xA0, 1, 2}, OtherEvent, 0, 1, 2},
                       {{0xE0, 1, 2}, OtherEvent, 0, 1, 2},
                       {{}, OtherEvent, -1, -1, -1}};
    for (const auto& test : cases) {
        CMIDIEvent event = MakeEvent(test.bytes);
        EXPECT_EQ(GetMIDIEventType(event), test.type);
        EXPECT_EQ(GetMIDIChannel(event), test.channel);
        EXPECT_EQ(GetMIDIData1(event), test.data1);
        EXPECT_EQ(GetMIDIData2(event), test.data2);
    }
    // Values out of range are cut to their bits: channel -1 becomes 15, which gives 0xCF, and 300
    // becomes 44. The event has two bytes, so writing a second data value has no effect.
    CMIDIEvent event = MakeEvent({0x93, 1});
    SetMIDIEventType(event, ProgramChange);
    SetMIDIChannel(event, -1);
    SetMIDIData1(event, 300);
    SetMIDIData2(event, 5);
    EXPECT_EQ(event.GetData()[0], 0xCF);
    EXPECT_EQ(event.GetData()[1], 300 & 0x7F);
    EXPECT_EQ(GetMIDIData2(event), -1);
}

struct AudioPluginMIDI : testing::Test {
    AudioPluginMIDI() {
        level.SetMIDIEnabled(true);
        level.SetNumber(7);
        level.SetChannel(5);
        level.SetMin(0);
        level.SetMax(10);
    }
    bool Apply(std::initializer_list<int> bytes) {
        return plugin.internals.ApplyMIDIEvent(MakeEvent(bytes), message);
    }

    // Must stay the first member, because level and param refer to objects inside it.
    CTestInstance plugin;
    IMIDICCSetting& level = plugin.internals.GetMIDIController().inputs.At(CTestInstance::Level);
    DataModel::ICaptureParam& param = plugin.inputs.At(CTestInstance::Level);
    CMIDICCMessage message;
};

TEST_F(AudioPluginMIDI, ControllersSetTheInputsAssignedToThem) {
    // 0xB4 is a controller message on channel 4 counted from 0, which is channel 5 in the
    // settings. The full value 127 maps to the maximum 10.
    EXPECT_TRUE(Apply({0xB4, 7, 127}));
    EXPECT_EQ(param.GetValue(), 10);
    // The result tells whether the event was a complete controller message, not whether an input
    // was set. Such messages are also remembered, which the checks of message show.
    EXPECT_TRUE(Apply({0xB3, 7, 0})); // another channel
    EXPECT_TRUE(Apply({0xB4, 8, 0})); // another controller
    EXPECT_EQ(param.GetValue(), 10);
    EXPECT_EQ(message.GetChannel(), 5);
    EXPECT_EQ(message.GetNumber(), 8);
    EXPECT_FALSE(Apply({0x94, 7, 0}));
    EXPECT_FALSE(Apply({0xB4, 7})); // an incomplete message
    EXPECT_EQ(param.GetValue(), 10);
    EXPECT_EQ(message.GetNumber(), 8);

    // One controller can set several inputs.
    IMIDICCSetting& bypass = plugin.internals.GetMIDIController().inputs.At(CTestInstance::Bypass);
    bypass.SetMIDIEnabled(true);
    bypass.SetNumber(7);
    // With 0 the input reacts here to a message on channel 5, so it isn't bound to one channel.
    bypass.SetChannel(0);
    bypass.SetMin(0);
    bypass.SetMax(1);
    // Stands for a user who is holding the control while the controller moves it.
    param.BeginCapture();
    EXPECT_TRUE(Apply({0xB4, 7, 127}));
    EXPECT_EQ(plugin.inputs.At(CTestInstance::Bypass).GetValue(), 1);
    EXPECT_FALSE(plugin.inputs.At(CTestInstance::Bypass).IsCaptured());
    EXPECT_TRUE(param.IsCaptured()); // the controller doesn't end the user's gesture
    // With this type the value 0 leaves Level at 10, where the type used before would set it to 0.
    level.SetType(1);
    EXPECT_TRUE(Apply({0xB4, 7, 0}));
    EXPECT_EQ(param.GetValue(), 10);
}

TEST_F(AudioPluginMIDI, OutputsAreSentWhenTheyChange) {
    plugin.Prepare();
    IMIDICCSetting& meter = plugin.internals.GetMIDIController().outputs.At(0);
    meter.SetNumber(20);
    meter.SetChannel(0);
    meter.SetMin(0);
    meter.SetMax(10);
    plugin.GetEffect().params.SetValue(0, 5);
    CMIDIEvent event;
    // The refused call must not use up the change, since the same value is sent as soon as MIDI is
    // enabled.
    meter.SetMIDIEnabled(false);
    EXPECT_FALSE(plugin.internals.MakeOutputMIDIEvent(0, event));
    meter.SetMIDIEnabled(true);
    ASSERT_TRUE(plugin.internals.MakeOutputMIDIEvent(0, event));
    EXPECT_EQ(event.GetData()[0], 0xBF);
    EXPECT_EQ(event.GetData()[1], 20);
    // 5 is the middle of 0 to 10, and 127 * 0.5 = 63.5 is rounded up to 64.
    EXPECT_EQ(event.GetData()[2], 64);
    EXPECT_FALSE(plugin.internals.MakeOutputMIDIEvent(0, event));
    // Prepare and loading a state both make the output be sent again, although its value is still
    // 5.
    plugin.Prepare();
    EXPECT_TRUE(plugin.internals.MakeOutputMIDIEvent(0, event));
    plugin.Load(plugin.Save());
    meter.SetMIDIEnabled(true);
    EXPECT_TRUE(plugin.internals.MakeOutputMIDIEvent(0, event));
}

} // namespace
} // namespace Ardel::Audio::Plugin
