/*
 * Tests the adapter that presents a plug-in's parameters to the host. A guest stands in for the
 * plug-in and counts writes, while Callback records the notifications that the adapter sends. The
 * tests check that repeated values and gestures are filtered, that texts come from the plug-in,
 * and that parameters and formatters can still be used when the plug-in has lost the parameter or
 * is gone.
 */
#include "pluginhost/vst/HostParams.h"

#include "tests/guests/Guest.h"

#include <gtest/gtest.h>

namespace Ardel::Audio::VSTHost {

namespace {

// Records what the plug-in's host is notified of. Like the real one, Callback also notifies the parameter.
std::vector<int32_t> receivedOpcodes;
// Callback is a plain function without a context, so the fixture passes it the current adapter
// through this pointer.
CVSTHostParamsAdapter* host = nullptr;

VstIntPtr Callback(AEffect*, int32_t opcode, int32_t index, VstIntPtr, void*, float) {
    receivedOpcodes.push_back(opcode);
    if (opcode == audioMasterAutomate) host->At(index).OnAutomated();
    if (opcode == audioMasterBeginEdit) host->At(index).OnBeginEdit();
    if (opcode == audioMasterEndEdit) host->At(index).OnEndEdit();
    return 0;
}

class HostParams : public testing::Test {
protected:
    // The list of opcodes is shared by the tests of the program, so each test starts by clearing
    // it. The members are already constructed when the address is taken.
    HostParams() {
        host = &params;
        receivedOpcodes.clear();
    }

    // Must be declared before the adapter, which uses its effect and is destroyed first.
    CGuest guest;
    CVSTHostParamsAdapter params{guest.effect, Callback};
};

} // namespace

TEST_F(HostParams, WritesOnlyNewValues) {
    ASSERT_EQ(params.GetCount(), 3);
    auto& gain = params.Get(0);
    EXPECT_STREQ(gain.GetInfo().GetName(), "Gain");
    EXPECT_STREQ(gain.GetInfo().GetUnit(), "%");
    int changes = 0;
    Core::CFunctionCommand count([&changes] { ++changes; });
    gain.GetValueChangedEvent().AddListener(count);
    gain.SetValue(0.1); // the plug-in's value, although that is a float and therefore not exactly 0.1
    // Neither count can be negative, so a sum of 0 means no write and no event.
    EXPECT_EQ(guest.parameterWrites + changes, 0);
    gain.SetValue(0.7);
    // The second call repeats the value, so only the first one raises the event.
    gain.SetValue(0.7);
    EXPECT_EQ(changes, 1);
    EXPECT_FLOAT_EQ(static_cast<float>(gain.GetValue()), 0.7F);
}

TEST_F(HostParams, ReportsEachGestureOnce) {
    auto& tone = params.Get(1);
    // An end without a beginning is ignored, as are the second beginning and the second end. One
    // pair of notifications remains.
    tone.EndCapture();
    tone.BeginCapture();
    tone.BeginCapture();
    EXPECT_TRUE(tone.IsCaptured());
    tone.EndCapture();
    tone.EndCapture();
    EXPECT_FALSE(tone.IsCaptured());
    EXPECT_EQ(receivedOpcodes, (std::vector<int32_t>{audioMasterBeginEdit, audioMasterEndEdit}));
}

TEST_F(HostParams, AreFormattedByThePlugin) {
    const auto& text = params.Get(0).GetInfo().GetValueToText();
    EXPECT_STREQ(text.ValueToText(0.1).GetString(), "10");
    EXPECT_EQ(guest.parameterWrites, 0) << "the plug-in already has this value";
    // The plug-in can format only its current value, so it gets 0.75 for a moment and then 0.1
    // again, as the next line checks.
    EXPECT_STREQ(text.ValueToText(0.75).GetString(), "75");
    EXPECT_FLOAT_EQ(guest.params[0], 0.1F);
    double value = 7;
    EXPECT_FALSE(text.TextToValue("loud", value));
    EXPECT_TRUE(text.TextToValue("0.5", value));
    EXPECT_EQ(value, 0.5);
}

// A plug-in may have fewer parameters after it has loaded another preset. The guest throws if the host uses
// one that no longer exists.
TEST_F(HostParams, AreNotUsedWhileThePluginHasFewer) {
    auto& width = params.Get(2);
    const auto& text = width.GetInfo().GetValueToText();
    guest.effect.numParams = 2;
    // The guest's own values shrink together with the reported count, so that an access to
    // parameter 2 is noticed.
    guest.params.resize(2);
    width.SetValue(1);
    EXPECT_EQ(width.GetValue(), 0);
    // Without the parameter, the number itself is the text. The clone must make the same check.
    EXPECT_STREQ(text.ValueToText(0.5).GetString(), "0.5");
    EXPECT_STREQ(text.Clone()->ValueToText(0.5).GetString(), "0.5");
    guest.effect.numParams = 3;
    guest.params.push_back(0.25F);
    // The value is read from the plug-in again; the 1 that was set in between has not been kept.
    EXPECT_EQ(width.GetValue(), 0.25);
}

TEST(HostParamsLife, FormattersMayOutliveThePlugin) {
    std::unique_ptr<DataModel::Objects::IParamValueToText> text;
    {
        CGuest guest;
        const CVSTHostParamsAdapter params(guest.effect, nullptr);
        // The clone leaves the block in which both the guest and the adapter are destroyed. It
        // must notice this and format the number itself.
        text = params.Get(0).GetInfo().GetValueToText().Clone();
    }
    EXPECT_STREQ(text->ValueToText(0.5).GetString(), "0.5");
}

} // namespace Ardel::Audio::VSTHost
