// Tests of the controls with which widgets display and edit parameters and texts.
#include "datamodel/CaptureString.h"
#include "tests/datamodel/EventLog.h"
#include "tests/datamodel/links/TestParam.h"
#include "widgets/controls/ParamTextControl.h"
#include "widgets/controls/StringControl.h"

#include <optional>

namespace Ardel::DataModel::Controls {
namespace {

using Objects::CCaptureString;
using Objects::CTestParam;

TEST(ParamTextControl, ShowsTheParametersOwnTextAndUnit) {
    CTestParam param(2.5, 0, 10);
    CEventLog log;
    CParamTextViewer viewer(param);
    log.ListenTo(viewer);
    EXPECT_STREQ(viewer.GetValue(), "2.50 ");
    param.GetInfo().SetUnit("ms");
    EXPECT_STREQ(viewer.GetValue(), "2.50 ms");
    EXPECT_EQ(log.Take(), "v");
    // 2.501 is also formatted as 2.50, and listeners are told of new texts, not of new numbers.
    param.SetValue(2.501);
    EXPECT_EQ(log.Take(), "") << "the same text";
    viewer.GetFormatter().SetTextTemplate("{value}/{max}");
    EXPECT_STREQ(viewer.GetValue(), "2.5/10.0");
    {
        CTestParam passing(1);
        passing.BeginCapture();
        log.Take();
        // The new parameter is already in a gesture, so the viewer reports a begin before the new
        // text, and an end when it leaves. It must leave before the block destroys the parameter.
        viewer.Connect(passing);
        EXPECT_TRUE(viewer.IsCaptured());
        EXPECT_EQ(log.Take(), "(v");
        viewer.Connect(param);
        EXPECT_EQ(log.Take(), ")v");
    }
    param.GetInfo().SetMax(20);
    EXPECT_STREQ(viewer.GetValue(), "2.5/20.0");
}

TEST(ParamTextControl, ConvertsTypedTextsToValues) {
    struct CCase {
        int type;
        const char* typed;
        double value;
        const char* text;
    };
    // One comma alone is a decimal separator. With a second comma or a point after it, reading
    // stops at the first comma, so 2,500.5 gives 2. Values out of range are limited, 99 to 10, and
    // the integer and boolean types cut off fractions, 2.7 to 2, instead of rounding them.
    for (const CCase& test : {CCase{Objects::ParamContinuous, "3.25 ms", 3.25, "3.25 ms"},
                              {Objects::ParamContinuous, "99", 10, "10.00 ms"},
                              {Objects::ParamContinuous, "-99", 0, "0.00 ms"},
                              {Objects::ParamContinuous, "nan", 5, "5.00 ms"},
                              {Objects::ParamContinuous, "2,5 ms", 2.5, "2.50 ms"},
                              {Objects::ParamContinuous, ",5", 0.5, "0.50 ms"},
                              {Objects::ParamContinuous, "2,500.5", 2, "2.00 ms"},
                              {Objects::ParamContinuous, "2,500,5", 2, "2.00 ms"},
                              {Objects::ParamInteger, "2.7", 2, "2.00 ms"},
                              {Objects::ParamInteger, "2,7", 2, "2.00 ms"},
                              {Objects::ParamBoolean, "0.7", 0, "0.00 ms"},
                              {Objects::ParamBoolean, "yes", 1, "1.00 ms"}}) {
        SCOPED_TRACE(test.typed);
        // Starting at 5, a rejected text such as nan can be told from one that was read as 0.
        CTestParam param(5, 0, 10);
        param.GetInfo().SetUnit("ms");
        param.GetInfo().SetType(test.type);
        CParamTextControl control(param);
        control.SetValue(test.typed);
        EXPECT_EQ(param.GetValue(), test.value);
        EXPECT_STREQ(control.GetValue(), test.text);
    }
}

TEST(ParamTextControl, AcceptsLabelsInTheFormInWhichItShowsThem) {
    CTestParam param(0, 0, 1);
    param.GetInfo().SetValueToText(new Objects::CEnumToText("Sine;Triangle", 0), true);
    CParamTextControl control(param);
    EXPECT_STREQ(control.GetValue(), "Sine ")
        << "a space separates the value from the unit, even from an empty one";
    // A user who leaves the shown form as it is also sends its trailing space, which must not
    // spoil the match with the label.
    control.SetValue("Triangle ");
    EXPECT_EQ(param.GetValue(), 1);

    param.GetInfo().SetMax(2);
    param.GetInfo().SetType(Objects::ParamInteger);
    param.GetInfo().SetUnit("bars");
    param.GetInfo().SetValueToText(new Objects::CEnumToText("2;4;8 bars", 0), true);
    // The labels stand for 0, 1 and 2. Read as a number, 4 would be limited to 2, so the result 1
    // proves that the label 4 was found despite the unit. The last label contains the unit's word
    // itself.
    control.SetValue("4 bars");
    EXPECT_EQ(param.GetValue(), 1);
    control.SetValue("8 bars");
    EXPECT_EQ(param.GetValue(), 2);
}

TEST(ParamTextControl, ReadsNumbersWithPrefixes) {
    CTestParam param(0, 0, 20000);
    param.GetInfo().SetUnit("Hz");
    CParamTextControl control(param);
    const auto expectToRead = [&](const std::string& typed, double value) {
        control.SetValue(typed.c_str());
        EXPECT_DOUBLE_EQ(param.GetValue(), value) << typed;
    };
    expectToRead("5k", 5); // no prefixes are shown
    // Prefixes can come from the parameter's own conversion or from the control's formatter; each
    // pass turns on exactly one of them.
    for (const bool isPrefixOfParameter : {true, false}) {
        param.GetInfo().SetValueToText(new Objects::CParamValueToText("%.1f", isPrefixOfParameter, "{value}"),
                                       true);
        control.GetFormatter().SetValueSuffix(!isPrefixOfParameter);
        // In 5 ms the m isn't milli, because ms isn't the unit, so only the number counts. 1T is
        // far above the range and ends at the maximum of 20000.
        for (const auto& [typed, value] : {std::pair("6.2k Hz", 6200.0),
                                           {"5k", 5000},
                                           {"6K", 6000},
                                           {"1,5 kHz", 1500},
                                           {"7000", 7000},
                                           {"50µ Hz", 5e-5},
                                           {"5 ms", 5},
                                           {"1T", 20000}})
            expectToRead(typed, value);
    }

    param.GetInfo().SetUnit(nullptr);
    // Without a unit, the text after {value} in the template takes its place, so kHz is still read
    // as a prefix and a unit.
    control.GetFormatter().SetTextTemplate("{value} Hz");
    expectToRead("6.2k Hz", 6200);
    expectToRead("5kHz", 5000);
    control.GetFormatter().SetTextTemplate("{name} 2"); // the number of a voice, not a unit
    // If the 2 were cut off like a unit, 72 would become 7.
    expectToRead("72", 72);
    expectToRead("6k 2", 6000);
}

TEST(ParamTextControl, RejectedTextIsReplacedByTheOldOne) {
    CTestParam param(5, 0, 10);
    CParamTextControl control(param);
    std::string texts;
    // The listener reads the control during each event, so it sees the rejected text first and the
    // restored one after it.
    Core::CFunctionCommand note([&] { texts += control.GetValue(), texts += '|'; });
    control.GetValueChangedEvent().AddListener(note);
    control.SetValue("loud");
    EXPECT_EQ(texts, "loud|5.00 |");
    control.SetValue(control.GetValue());
    EXPECT_EQ(param.GetValue(), 5);
}

TEST(StringControl, ForwardsTexts) {
    CCaptureString text("a");
    CCaptureString same("a");
    CCaptureString other("b");
    CStringControl control(text);
    CEventLog log(control);
    control.SetValue("a");
    control.Connect(same);
    EXPECT_EQ(log.Take(), "");
    control.Connect(other);
    EXPECT_EQ(log.Take(), "v");
    control.SetValue("c");
    EXPECT_STREQ(other.GetValue(), "c");
    EXPECT_STREQ(control.GetValue(), "c");
    text.SetValue("d");
    // The one event comes from setting c; the first object, changed to d, is no longer heard.
    EXPECT_EQ(log.Take(), "v");
}

// A control's gesture must end when the control is connected to another object or destroyed.
template <class Control, class Object>
void ExpectOneGestureEach(Object& first, Object& second) {
    CEventLog log(first);
    CEventLog secondLog(second);
    std::optional<Control> control(std::in_place, first);
    control->BeginCapture();
    control->Connect(second);
    // The gesture has ended with the reconnection, so there is nothing left to end, and the second
    // object's log must stay empty.
    control->EndCapture();
    EXPECT_EQ(log.Take(), "()");
    EXPECT_EQ(secondLog.Take(), "");
    control->BeginCapture();
    control.reset();
    EXPECT_EQ(secondLog.Take(), "()");
}

TEST(TextControls, EndTheirGestureWhenReconnectedOrDestroyed) {
    CTestParam param, otherParam;
    ExpectOneGestureEach<CParamTextControl>(param, otherParam);
    CCaptureString text, otherText;
    ExpectOneGestureEach<CStringControl>(text, otherText);
}

// For example, a dialog begins the gesture, and its edit box ends it.
TEST(ParamTextControl, EndsAGestureThatOthersHaveBegun) {
    CTestParam param;
    CParamTextControl control(param);
    param.BeginCapture();
    // The control hasn't begun this gesture, but its call still has to reach the parameter.
    control.EndCapture();
    EXPECT_FALSE(param.IsCaptured());
}

} // namespace
} // namespace Ardel::DataModel::Controls
