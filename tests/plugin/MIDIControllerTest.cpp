/*
 * Checks the path from a MIDI message to a learned assignment: an event stores the bytes, a
 * controller message tells its listeners what was received and what changed, and a learner copies
 * the channel and number of a moved controller into a setting. No MIDI input is involved; the
 * tests set the messages directly. The learner is connected to the controller's last message
 * through a learn source.
 */
#include "plugin/MIDIController.h"
#include "plugin/MIDIEvent.h"
#include "plugin/MIDILearner.h"

#include <gtest/gtest.h>

namespace Ardel::Audio::Plugin {
namespace {

TEST(MIDIEventTest, StoresAShortMessage) {
    MIDI::CMIDIEvent event;
    EXPECT_EQ(event.GetSize(), 3);
    EXPECT_EQ(event.GetTime(), 0);
    event.GetData()[0] = 0xB4;
    event.SetTime(17);
    // The size is limited: 2000 becomes 4.
    event.SetSize(2000);
    EXPECT_EQ(event.GetSize(), 4);
    // Through the interface, the copy is made by the constructor for other event types, not by the
    // plain copy constructor.
    const MIDI::IConstMIDIEvent& source = event;
    const MIDI::CMIDIEvent copy(source);
    EXPECT_EQ(copy.GetData()[0], 0xB4);
    EXPECT_EQ(copy.GetTime(), 17);
}

TEST(MIDICCMessageTest, ReportsEveryMessageButOnlyNewOnesAsChanges) {
    int changed = 0;
    int received = 0;
    Core::CFunctionCommand onChanged([&] { ++changed; });
    Core::CFunctionCommand onReceived([&] { ++received; });
    CMIDICCMessage message;
    CMIDICCMessage next;
    next.SetChannel(2);
    next.SetValue(64);
    message.GetChangedEvent().AddListener(onChanged);
    message.GetReceivedEvent().AddListener(onReceived);

    message.Set(next, false);
    EXPECT_EQ(message.GetChannel(), 2);
    EXPECT_EQ(changed, 1);
    // The next two calls bring nothing new, so only the received count rises. The last call passes
    // true, which reports a change even for equal contents. In all, four messages were received
    // and two counted as changes.
    message.Set(next, false);
    message.SetValue(64);
    EXPECT_EQ(changed, 1);
    message.Set(next, true);
    EXPECT_EQ(changed, 2);
    EXPECT_EQ(received, 4);
}

TEST(MIDILearnerTest, AssignsTheMovedControllerWhileEnabled) {
    CMIDIController controller(2, 1);
    IMIDICCSetting& setting = controller.GetInputSettings().Get(1);
    EXPECT_TRUE(setting.IsAutomationEnabled());
    EXPECT_FALSE(controller.GetOutputSettings().Get(0).IsAutomationEnabled());
    // A mark that learning must not touch: only the channel and the number are assigned.
    setting.SetMax(5);
    CMIDICCMessage moved;
    moved.SetChannel(3);
    moved.SetNumber(74);
    {
        CMIDILearnSource controllers{controller.GetLastMessage()};
        CMIDILearner learner(controllers, setting, false);
        // The learner starts disabled, so this message isn't assigned. It also makes the next,
        // equal message count as no movement.
        controller.lastMessage.Set(moved, false);
        EXPECT_EQ(setting.GetNumber(), 0);
        learner.SetEnabled(true);
        controller.lastMessage.Set(moved, false);
        EXPECT_EQ(setting.GetNumber(), 0) << "the controller hasn't been moved since";
        moved.SetValue(1);
        controller.lastMessage.Set(moved, false);
        EXPECT_EQ(setting.GetNumber(), 74);
        EXPECT_EQ(setting.GetChannel(), 3);
        EXPECT_EQ(setting.GetMax(), 5);
        EXPECT_FALSE(setting.IsMIDIEnabled());
        // In the MIDI standard, 120 to 127 are channel mode messages, such as 123 for all notes
        // off. So 119 is the highest number that can be learned.
        for (const int command : {120, 123, 127}) {
            moved.SetNumber(command);
            controller.lastMessage.Set(moved, false);
            EXPECT_EQ(setting.GetNumber(), 74) << "no knob sends " << command;
        }
        moved.SetNumber(119);
        controller.lastMessage.Set(moved, false);
        EXPECT_EQ(setting.GetNumber(), 119);
    }
    // The learner was destroyed at the end of the block, so this message no longer reaches the
    // setting.
    moved.SetNumber(75);
    controller.lastMessage.Set(moved, false);
    EXPECT_EQ(setting.GetNumber(), 119);
}

} // namespace
} // namespace Ardel::Audio::Plugin
