#include "pluginhost/vst/HostParams.h"

#include "tests/guests/Guest.h"

#include <gtest/gtest.h>

namespace Ardel::Audio::VSTHost {

namespace {

// What the host callback was told, and its answer to the parameter.
std::vector<int32_t> told;
CVSTHostParamsAdapter* host = nullptr;

VstIntPtr Callback(AEffect*, int32_t opcode, int32_t index, VstIntPtr, void*, float) {
    told.push_back(opcode);
    if (opcode == audioMasterAutomate) host->At(index).OnAutomated();
    if (opcode == audioMasterBeginEdit) host->At(index).OnBeginEdit();
    if (opcode == audioMasterEndEdit) host->At(index).OnEndEdit();
    return 0;
}

class HostParams : public testing::Test {
protected:
    HostParams() {
        host = &params;
        told.clear();
    }

    CGuest guest;
    CVSTHostParamsAdapter params{guest.effect, Callback};
};

} // namespace

TEST_F(HostParams, WritesOnlyWhatIsNew) {
    ASSERT_EQ(params.GetCount(), 3);
    auto& gain = params.Get(0);
    EXPECT_STREQ(gain.GetInfo().GetName(), "Gain");
    EXPECT_STREQ(gain.GetInfo().GetUnit(), "%");
    int changes = 0;
    Core::CFunctionCommand count([&changes] { ++changes; });
    gain.GetValueChangedEvent().AddListener(count);
    gain.SetValue(0.1); // which no float equals
    EXPECT_EQ(guest.parameterWrites + changes, 0);
    gain.SetValue(0.7);
    gain.SetValue(0.7);
    EXPECT_EQ(changes, 1);
    EXPECT_FLOAT_EQ(static_cast<float>(gain.GetValue()), 0.7F);
}

TEST_F(HostParams, TellsOfGesturesOnce) {
    auto& tone = params.Get(1);
    tone.EndCapture();
    tone.BeginCapture();
    tone.BeginCapture();
    EXPECT_TRUE(tone.IsCaptured());
    tone.EndCapture();
    tone.EndCapture();
    EXPECT_FALSE(tone.IsCaptured());
    EXPECT_EQ(told, (std::vector<int32_t>{audioMasterBeginEdit, audioMasterEndEdit}));
}

TEST_F(HostParams, AreFormattedByThePlugin) {
    const auto& text = params.Get(0).GetInfo().GetValueToText();
    EXPECT_STREQ(text.ValueToText(0.1).GetString(), "10");
    EXPECT_EQ(guest.parameterWrites, 0) << "it has the value";
    EXPECT_STREQ(text.ValueToText(0.75).GetString(), "75");
    EXPECT_FLOAT_EQ(guest.params[0], 0.1F);
    double value = 7;
    EXPECT_FALSE(text.TextToValue("loud", value));
    EXPECT_TRUE(text.TextToValue("0.5", value));
    EXPECT_EQ(value, 0.5);
}

// As after another patch was loaded. The guest throws when it is asked beyond what it has.
TEST_F(HostParams, StandStillWhileThePluginHasFewer) {
    auto& width = params.Get(2);
    const auto& text = width.GetInfo().GetValueToText();
    guest.effect.numParams = 2;
    guest.params.resize(2);
    width.SetValue(1);
    EXPECT_EQ(width.GetValue(), 0);
    EXPECT_STREQ(text.ValueToText(0.5).GetString(), "0.5");
    EXPECT_STREQ(text.Clone()->ValueToText(0.5).GetString(), "0.5");
    guest.effect.numParams = 3;
    guest.params.push_back(0.25F);
    EXPECT_EQ(width.GetValue(), 0.25);
}

TEST(HostParamsLife, FormattersMayOutliveThePlugin) {
    std::unique_ptr<DataModel::Objects::IParamValueToText> text;
    {
        CGuest guest;
        const CVSTHostParamsAdapter params(guest.effect, nullptr);
        text = params.Get(0).GetInfo().GetValueToText().Clone();
    }
    EXPECT_STREQ(text->ValueToText(0.5).GetString(), "0.5");
}

} // namespace Ardel::Audio::VSTHost
