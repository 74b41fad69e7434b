/*
 * Edits, describes and plays the parameters of a stereo chorus, and compares what the two sides
 * see. The host's side goes through COM interfaces and the automation client, with control values
 * in single precision. The plug-in's side goes through the delay's adapter, with values in the
 * parameter's own unit. The delay starts at 20 in a range from 0 to 30, from which many of the
 * expected numbers follow. Tests that push sound must call Start first.
 */
#include "dxwrapper/MediaParams.h"

#include "platform/com/TaskMemory.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "tests/dxwrapper/PlayedChorus.h"

namespace Ardel::Audio::DX {
namespace {

using Chorus = CPlayedChorus;
using Host::ParamEdit;

// NaN compares false with each number, so a check such as "below 0 or above 1" would let it pass.
constexpr MP_DATA NotANumber = std::numeric_limits<MP_DATA>::quiet_NaN();

// The references lead into `chorus`, which must stay the first member, because members are
// initialised in the order of their declaration.
struct MediaParams : testing::Test {
    Chorus chorus{48000};
    CTestFilter& filter = *chorus.filter;
    IMediaParams& params = *chorus.automation.params;
    IMediaParamInfo& info = *chorus.automation.info;
    CDXParamAdapter& delay = filter.GetInputParams().At(Chorus::Delay);
    double notifications = 0;
    // Counts nothing until a test adds it to the listeners of an event.
    Core::CFunctionCommand count{[this] { ++notifications; }};
};

TEST_F(MediaParams, DescribeEveryParameter) {
    const char16_t* const labels[] = {u"Bypass", u"Gain", u"Dry",    u"Wet",  u"Delay",
                                      u"Depth",  u"Rate", u"Spread", u"Shape"};
    // The delay's 0.6666667 is 20 / 30, its initial value within its range.
    const float neutral[] = {0, 0.5f, 1, 0.5f, 0.6666667f, 0.5f, 0.23804629f, 1, 0};
    DWORD count = 0;
    ASSERT_EQ(info.GetParamCount(&count), S_OK);
    ASSERT_EQ(count, std::size(labels));
    for (DWORD i = 0; i < count; ++i) {
        MP_PARAMINFO row;
        ASSERT_EQ(info.GetParamInfo(i, &row), S_OK);
        EXPECT_EQ(std::u16string(row.szLabel), labels[i]);
        EXPECT_EQ(row.mpType, i == 0 ? MPT_BOOL : MPT_FLOAT);
        // The value is a set of bits: the switch has just the lowest one, the others have the four
        // lowest (1 + 2 + 4 + 8 = 15).
        EXPECT_EQ(row.mopCaps, i == 0 ? 1u : 15u);
        EXPECT_FLOAT_EQ(row.mpdNeutralValue, neutral[i]);
        EXPECT_FLOAT_EQ(*chorus.automation.Get(i), neutral[i]);
    }
    WCHAR* text = nullptr;
    ASSERT_EQ(info.GetParamText(0, &text), S_OK);
    // A string made from the pointer alone would end at the first null, so the length is given:
    // six letters and three nulls.
    EXPECT_EQ(std::u16string(text, 9), std::u16string(u"Bypass\0\0\0", 9));
    CoTaskMemFree(text);
}

TEST_F(MediaParams, RejectInvalidArguments) {
    MP_DATA value = 0;
    MP_PARAMINFO row;
    GUID format;
    MP_ENVELOPE_SEGMENT segment = {0, 10, 0, 1, MP_CURVE_LINEAR, 0};
    // There are nine parameters, so 9 is the first index out of range.
    EXPECT_EQ(params.GetParam(9, &value), E_INVALIDARG);
    EXPECT_EQ(params.GetParam(0, nullptr), E_POINTER);
    EXPECT_EQ(info.GetParamInfo(9, &row), E_INVALIDARG);
    EXPECT_EQ(info.GetSupportedFormat(1, &format), E_INVALIDARG);
    EXPECT_EQ(params.SetTimeFormat(GUID{}, 0), E_INVALIDARG);
    EXPECT_EQ(params.SetParam(9, 0), E_INVALIDARG);
    EXPECT_EQ(params.SetParam(4, NotANumber), E_INVALIDARG);
    EXPECT_EQ(params.AddEnvelope(DWORD_ALLPARAMS, 1, &segment), S_OK);
    EXPECT_EQ(params.AddEnvelope(9, 1, &segment), E_INVALIDARG);
    EXPECT_EQ(params.AddEnvelope(4, 1, nullptr), E_POINTER);
    // With a count of 0 there is nothing to read, so a null pointer is accepted.
    EXPECT_EQ(params.AddEnvelope(4, 0, nullptr), S_OK);
    // The start value is still valid here: one bad end is enough to reject the segment.
    segment.valEnd = NotANumber;
    EXPECT_EQ(params.AddEnvelope(4, 1, &segment), E_INVALIDARG);
    // An empty range is accepted, but a reversed one, as from 6 to 5 below, is not.
    EXPECT_EQ(params.FlushEnvelope(DWORD_ALLPARAMS, 5, 5), S_OK);
    EXPECT_EQ(params.FlushEnvelope(9, 5, 6), E_INVALIDARG);
    EXPECT_EQ(params.FlushEnvelope(4, 6, 5), E_INVALIDARG);
    // One bad row fails the whole call: row 1 exists, but no gesture begins for it either.
    DWORD rows[] = {1, 99};
    EXPECT_EQ(chorus.automation.editor->ParamsBeginCapture(rows, 2), E_FAIL);
    EXPECT_TRUE(chorus.automation.TakeEdits().empty());
    EXPECT_EQ(chorus.automation.editor->ParamsBeginCapture(nullptr, 1), E_POINTER);
}

TEST_F(MediaParams, HostAndPlugInAreNotifiedOfEachOthersEdits) {
    delay.GetValueChangedEvent().AddListener(count);
    // The host's 1.5 is limited to 1, which is 30 in the delay's range. Writing 1 again changes
    // nothing, so the listener isn't called a second time.
    EXPECT_EQ(params.SetParam(Chorus::Delay, 1.5), S_OK);
    EXPECT_EQ(chorus.automation.Get(Chorus::Delay), 1);
    EXPECT_EQ(delay.GetValue(), 30);
    EXPECT_EQ(notifications, 1);
    params.SetParam(Chorus::Delay, 1);
    EXPECT_EQ(notifications, 1);
    // The host doesn't get its own edits back.
    EXPECT_TRUE(chorus.automation.TakeEdits().empty());

    // The parameter keeps its exact value, although the host gets and returns it in single precision.
    delay.BeginCapture();
    // Gestures aren't counted: this second call sends nothing, and the single EndCapture below
    // ends the gesture.
    delay.BeginCapture();
    delay.SetValue(12.5);
    delay.EndCapture();
    EXPECT_EQ(delay.GetValue(), 12.5);
    EXPECT_EQ(notifications, 2);
    // 12.5 / 30 has no exact binary form, so a value read back from the host's number could differ
    // slightly from 12.5.
    const auto control = static_cast<MP_DATA>(12.5 / 30);
    EXPECT_EQ(chorus.automation.Get(Chorus::Delay), control);
    // After the beginning, the host first gets the value of that moment, 30 / 30 = 1, and then the
    // new one.
    EXPECT_EQ(chorus.automation.TakeEdits(),
              (std::vector<ParamEdit>{{ParamEdit::Begin, Chorus::Delay, 0},
                                      {ParamEdit::Change, Chorus::Delay, 1},
                                      {ParamEdit::Change, Chorus::Delay, control},
                                      {ParamEdit::End, Chorus::Delay, 0}}));
    delay.SetValue(1e9);
    EXPECT_EQ(delay.GetValue(), 30);
}

// The host sees a control value from 0 to 1. A new range changes it, but not the parameter's own value.
TEST_F(MediaParams, ChangeTheirControlValuesWithTheirRange) {
    auto& setting = filter.GetInternals().GetMIDIController().inputs.At(Chorus::Delay);
    delay.GetValueChangedEvent().AddListener(count);
    // The delay stays at 20, so its control value becomes (20 - 10) / (30 - 10) = 0.5, and with a
    // maximum of 20 it becomes 1.
    setting.SetMin(10);
    EXPECT_EQ(chorus.automation.Get(Chorus::Delay), 0.5f);
    setting.SetMax(20);
    EXPECT_EQ(chorus.automation.Get(Chorus::Delay), 1);
    setting.SetMax(30);
    // This curve squares the control value, so the way back takes the root of (20 - 10) / (30 -
    // 10).
    setting.SetCurve(DataModel::Objects::CurveSquare);
    EXPECT_FLOAT_EQ(*chorus.automation.Get(Chorus::Delay), std::sqrt(0.5f));
    EXPECT_EQ(delay.GetValue(), 20);
    EXPECT_EQ(notifications, 0);
    EXPECT_TRUE(chorus.automation.TakeEdits().empty());

    chorus.automation.AddSegment(Chorus::Delay, MP_CURVE_JUMP, 0, 100000000, 1, 1);
    setting.SetMin(0);
    EXPECT_FLOAT_EQ(*chorus.automation.Get(Chorus::Delay), std::sqrt(2 / 3.0f))
        << "the segment has no effect until it is played";
}

TEST_F(MediaParams, KeepTheirValueUntilTheAutomationBeginsEvenIfTheirRangeChanges) {
    constexpr REFERENCE_TIME second = 10'000'000;
    auto& setting = filter.GetInternals().GetMIDIController().inputs.At(Chorus::Delay);
    const std::vector<float> sound(200, 0.5f);
    chorus.automation.AddSegment(Chorus::Delay, MP_CURVE_JUMP, 10 * second, 20 * second, 0.5f, 0.5f);
    // The delay's 20 is now above its maximum, but it may not move before the segment begins at 10
    // seconds.
    setting.SetMax(15);
    chorus.Start();
    chorus.Push(sound, 0);
    EXPECT_EQ(delay.GetValue(), 20);
    setting.SetMax(25);
    chorus.Push(sound);
    EXPECT_EQ(delay.GetValue(), 20);
    // The segment's control value of 0.5 now applies: 0.5 * 25 = 12.5, and after the next change
    // of the range 0.5 * 15 = 7.5.
    chorus.Push(sound, 10 * second);
    EXPECT_EQ(delay.GetValue(), 12.5);
    setting.SetMax(15);
    chorus.Push(sound);
    EXPECT_EQ(delay.GetValue(), 7.5);
}

// The effect gets the curve's value, so the parameter must have it, too.
TEST_F(MediaParams, FollowTheAutomationIntoTheirRange) {
    constexpr REFERENCE_TIME second = 10'000'000;
    auto& setting = filter.GetInternals().GetMIDIController().inputs.At(Chorus::Delay);
    const std::vector<float> sound(200, 0.5f);
    setting.SetMin(5);
    setting.SetMax(15);
    chorus.automation.AddSegment(Chorus::Delay, MP_CURVE_JUMP, 10 * second, 20 * second, 1, 1);
    chorus.automation.AddSegment(Chorus::Delay, MP_CURVE_JUMP, 20 * second, 30 * second, 0, 0);
    chorus.Start();
    chorus.Push(sound, 0);
    EXPECT_EQ(delay.GetValue(), 20);
    chorus.Push(sound, 10 * second);
    EXPECT_EQ(delay.GetValue(), 15);
    setting.SetMax(10);
    chorus.Push(sound);
    EXPECT_EQ(delay.GetValue(), 10);
    // This is below the minimum of 5. The second segment's control value of 0 must bring the delay
    // back to 5.
    delay.SetValue(3);
    chorus.Push(sound, 20 * second);
    EXPECT_EQ(delay.GetValue(), 5);
}

TEST_F(MediaParams, AGestureOverridesTheAutomation) {
    chorus.Start();
    chorus.automation.AddSegment(Chorus::Delay, MP_CURVE_JUMP, 0, 100000000, 0.25f, 0.25f);
    const auto play = [this] { chorus.Push(std::vector<float>(200, 0.5f)); };
    play();
    EXPECT_EQ(delay.GetValue(), 7.5);
    delay.BeginCapture();
    EXPECT_EQ(delay.GetValue(), 7.5);
    delay.SetValue(15);
    play();
    EXPECT_EQ(delay.GetValue(), 15);
    // The curve's 0.25 * 30 = 7.5 returns at once, without waiting for more sound.
    delay.EndCapture();
    EXPECT_EQ(delay.GetValue(), 7.5);
}

TEST_F(MediaParams, GesturesEndWhenPlaybackStops) {
    chorus.Start();
    delay.BeginCapture();
    // Empties the list, so that what is found below was sent by Stop.
    chorus.automation.TakeEdits();
    chorus.player->Stop();
    EXPECT_FALSE(delay.IsCaptured());
    EXPECT_EQ(chorus.automation.TakeEdits(), (std::vector<ParamEdit>{{ParamEdit::End, Chorus::Delay, 0}}));
}

TEST_F(MediaParams, OutliveTheFilter) {
    // Includes the objects of the fixture, which exist all the time.
    const int objects = CBaseObject::GetObjectCount();
    ComPtr<IMediaParams> kept;
    {
        const auto other = MakeComponent<CTestFilter>(std::make_unique<PluginsFilters::CStereoChorus>());
        kept = ComPtr<IMediaParams>::From(static_cast<IBaseFilter*>(other.Get()));
        EXPECT_TRUE(ComPtr<IBaseFilter>::From(kept.Get()));
    }
    MP_DATA value = 0;
    EXPECT_EQ(kept->SetParam(4, 0.25), S_OK);
    EXPECT_EQ(kept->GetParam(4, &value), S_OK);
    EXPECT_EQ(value, 0.25);
    void* object = nullptr;
    EXPECT_EQ(kept->QueryInterface(IBaseFilter::iid, &object), E_NOINTERFACE);
    // The parameters alone remain, as one object that no longer leads to the filter.
    EXPECT_EQ(CBaseObject::GetObjectCount(), objects + 1);
    kept = {};
    EXPECT_EQ(CBaseObject::GetObjectCount(), objects);
}

} // namespace
} // namespace Ardel::Audio::DX
