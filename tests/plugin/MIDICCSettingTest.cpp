/*
 * Checks when a MIDI controller setting reports changes, and how it is compared, copied, saved and
 * restored. The fixture connects a counter to the changed event of an input setting, so tests can
 * check the number of notifications besides the values. Records come from another setting, from
 * handwritten XML attributes or from an undo step that holds only some of the keys.
 */
#include "plugin/MIDICCSetting.h"

#include "foundation/serialization/IncrementalMemDataObject.h"
#include "foundation/serialization/XmlDataObject.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>

namespace Ardel::Audio::Plugin {
namespace {

using Serialization::CXmlDataObject;

class MIDICCSettingTest : public testing::Test {
protected:
    // The members are constructed before this body runs, so the counter and the setting already
    // exist here.
    MIDICCSettingTest() { setting.GetChangedEvent().AddListener(count); }

    // Returns what the setting says about the record. False doesn't mean that nothing was read:
    // the test of old records expects false and still finds new values.
    bool Read(const std::string& attributes) {
        CXmlDataObject record("setting");
        const std::string text = "<setting " + attributes + "/>";
        EXPECT_TRUE(record.ReadFromString(text.c_str(), static_cast<int>(text.size())));
        return setting.DeSerializeFrom(record);
    }

    int changes = 0;
    // Declared before the setting, so the setting is destroyed first and its listener is still
    // there at that time.
    Core::CFunctionCommand count{[this] { ++changes; }};
    CInputMIDICCSetting setting;
};

TEST_F(MIDICCSettingTest, SettersNotifyRealChangesOnly) {
    // None of these calls changes anything: -0.0 compares equal to 0, automation is already on in
    // an input setting, and 6 is the initial curve.
    setting.SetMin(-0.0);
    setting.SetAutomationEnabled(true);
    setting.SetCurve(6);
    EXPECT_EQ(changes, 0);
    // The first SetMin counts, its repetition doesn't, and SetNumber counts again, which makes 2.
    // The number 300 is kept as it is, although a MIDI controller number ends at 127.
    setting.SetMin(3);
    setting.SetMin(3);
    setting.SetNumber(300);
    EXPECT_EQ(changes, 2);
    EXPECT_EQ(setting.GetNumber(), 300);
}

TEST_F(MIDICCSettingTest, RestoringASettingNotifiesOnce) {
    CMIDICCSetting source;
    source.SetChannel(5);
    source.SetNumber(7);
    source.SetMIDIEnabled(true);
    source.SetCurve(11);
    source.SetMin(20);
    source.SetMax(-20.5);
    source.SetType(2);
    CXmlDataObject record("setting");
    ASSERT_TRUE(source.SerializeTo(record));
    EXPECT_TRUE(setting.DeSerializeFrom(record));
    EXPECT_TRUE(setting.IsEqual(source));
    // Several fields changed, but listeners hear of it once. Reading the same record again changes
    // nothing, so the count stays at 1.
    EXPECT_EQ(changes, 1);
    EXPECT_TRUE(setting.DeSerializeFrom(record));
    EXPECT_EQ(changes, 1);

    // Type 3 can't be stored: the result is false and the key is left out, but the maximum is
    // still written.
    source.SetType(3);
    CXmlDataObject unnamed("setting");
    EXPECT_FALSE(source.SerializeTo(unnamed));
    EXPECT_TRUE(unnamed.HasKey("max"));
    EXPECT_FALSE(unnamed.HasKey("type"));
}

// Each edit changes one field of a default setting. If comparison, assignment or storage left out
// that field, a check would fail and print the index of the edit. Enabling automation counts as an
// edit because it is off in a plain setting, unlike in an input setting.
TEST_F(MIDICCSettingTest, EachFieldIsComparedCopiedAndStored) {
    const std::function<void(CMIDICCSetting&)> edits[] = {
        [](auto& edited) { edited.SetMIDIEnabled(true); },
        [](auto& edited) { edited.SetType(1); },
        [](auto& edited) { edited.SetChannel(5); },
        [](auto& edited) { edited.SetNumber(7); },
        [](auto& edited) { edited.SetAutomationEnabled(true); },
        [](auto& edited) { edited.SetCurve(11); },
        [](auto& edited) { edited.SetMin(-2); },
        [](auto& edited) { edited.SetMax(3); },
    };
    for (const auto& edit : edits) {
        CMIDICCSetting edited, assigned, restored;
        edit(edited);
        EXPECT_FALSE(edited.IsEqual(assigned)) << &edit - edits;
        assigned = edited;
        CXmlDataObject record("setting");
        EXPECT_TRUE(edited.SerializeTo(record) && restored.DeSerializeFrom(record));
        // The braces copy both settings into a temporary list, so the copy constructor is tested
        // too.
        for (const CMIDICCSetting& copy : {assigned, restored})
            EXPECT_TRUE(copy.IsEqual(edited)) << &edit - edits;
    }
}

TEST_F(MIDICCSettingTest, OldRecordsHaveOneSwitchForMIDIAndAutomation) {
    // Both values differ from what the record could produce by accident: it has no type, so 1 must
    // remain, and its enabled switch must turn automation on again.
    setting.SetType(1);
    setting.SetAutomationEnabled(false);
    EXPECT_FALSE(Read(R"(version="1" channel="2" number="9" enabled="1" curve="exp2" min="-20" max="20")"))
        << "no curve has the name exp2, only Exp2";
    EXPECT_TRUE(setting.IsMIDIEnabled());
    EXPECT_TRUE(setting.IsAutomationEnabled());
    EXPECT_EQ(setting.GetCurve(), 6);
    EXPECT_EQ(setting.GetType(), 1);
    EXPECT_EQ(setting.GetChannel(), 2);
    EXPECT_EQ(setting.GetMin(), -20);

    // Without a version, the result is false as well, but the fields are applied, and the name
    // Exp2 gives curve 11.
    EXPECT_FALSE(Read(R"(channel="3" number="9" enabled="0" curve="Exp2" min="0" max="1")"));
    EXPECT_FALSE(setting.IsMIDIEnabled());
    EXPECT_EQ(setting.GetChannel(), 3);
    EXPECT_EQ(setting.GetCurve(), 11);
}

TEST_F(MIDICCSettingTest, UndoStepsChangeOnlyWhatTheyContain) {
    setting.SetCurve(11);
    setting.SetChannel(4);
    Serialization::CIncrementalMemDataObject step(nullptr, true);
    step.WriteInt("number", 12);
    step.WriteBool("midiEnabled", true);
    // The step has neither a curve nor a channel, so 11 and 4 must remain instead of returning to
    // defaults.
    setting.DeSerializeFrom(step);
    EXPECT_EQ(setting.GetNumber(), 12);
    EXPECT_TRUE(setting.IsMIDIEnabled());
    EXPECT_EQ(setting.GetCurve(), 11);
    EXPECT_EQ(setting.GetChannel(), 4);
}

} // namespace
} // namespace Ardel::Audio::Plugin
