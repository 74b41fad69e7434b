/*
 * Tests links that reduce several sources to one value and write it to several destinations, for
 * parameters, strings and curves. An enabled link computes its result anew when a source or a
 * setting changes, unless it triggers on modification, is paused or a trigger range excludes the
 * value. The group tests use the same parameters on both sides, where the link must neither react
 * to its own writing nor mistake its own gestures for those of the user.
 */
#include "datamodel/links/MultipleCaptureObjectLink.h"

#include "datamodel/CaptureCurve.h"
#include "datamodel/CaptureString.h"
#include "datamodel/links/MultipleCaptureCurveLink.h"
#include "datamodel/links/MultipleCaptureParamLink.h"
#include "datamodel/links/MultipleCaptureStringLink.h"
#include "foundation/functions/ConstantFunction.h"
#include "tests/datamodel/EventLog.h"
#include "tests/datamodel/links/TestParam.h"

namespace Ardel::DataModel::Objects {
namespace {

TEST(MultipleCaptureParamLink, FindsReductionsByName) {
    // Comparisons look at neighbours and give 1 or 0. In {1, 2, 2}, "<=" holds throughout, while
    // "<" fails at the last pair. A single value has no pair that could fail, so ">" gives 1. A
    // minus sign negates the result, and names are case-sensitive: "Max" is treated like a missing
    // name.
    const std::vector<double> mixed{0.25, 0.75, 0.5}, rising{1, 2, 2}, equal{3, 3}, one{5};
    const struct {
        const char* name;
        const std::vector<double>& values;
        double expected;
    } cases[] = {
        {"max", mixed, 0.75},   {"min", mixed, 0.25},   {"mean", mixed, 0.5}, {"-max", mixed, -0.75},
        {"-min", mixed, -0.25}, {"-mean", mixed, -0.5}, {"Max", mixed, 0.5},  {nullptr, mixed, 0.5},
        {"<", mixed, 0},        {"<", rising, 0},       {"<=", rising, 1},    {">=", rising, 0},
        {"=", rising, 0},       {"=", equal, 1},        {">=", equal, 1},     {">", equal, 0},
        {">", one, 1},
    };
    for (const auto& c : cases)
        EXPECT_EQ(FindReduction(c.name)(c.values), c.expected) << (c.name ? c.name : "no name");
}

TEST(MultipleCaptureParamLink, FollowsTheSmallerOfTwo) {
    CTestParam a(0.2), b(0.7), out;
    CMultipleCaptureParamLink link;
    link.SetCombineFunction(FindReduction("min"));
    link.AddSource(&a);
    link.AddSource(&b);
    link.AddDestination(&out);
    // A disabled link doesn't write, but enabling it applies the current result at once.
    EXPECT_EQ(out.GetValue(), 0);
    link.SetEnabled(true);
    EXPECT_EQ(out.GetValue(), 0.2);
    a.SetValue(0.9);
    EXPECT_EQ(out.GetValue(), 0.7);
    link.SetReverse(true);
    // Reversing mirrors the result within the range from 0 to 1: 1 - 0.7 = 0.3.
    EXPECT_DOUBLE_EQ(out.GetValue(), 0.3);
    link.SetPaused(true);
    b.SetValue(0.1);
    EXPECT_DOUBLE_EQ(out.GetValue(), 0.3);
    link.SetPaused(false);
    // The change during the pause is caught up on: the smaller value is now 0.1, and reversed it
    // gives 0.9.
    EXPECT_DOUBLE_EQ(out.GetValue(), 0.9);
}

TEST(MultipleCaptureParamLink, WritesOnlyAfterChangesIfItTriggersOnModify) {
    CTestParam a(0.2), b(0.3), out(0.5);
    CMultipleCaptureParamLink link;
    link.SetTriggerOnModify(true);
    link.SetEnabled(true);
    // From here to the removal of b, nothing changes the value of a source, so none of these calls
    // may write to the destination.
    link.AddDestination(&out);
    link.AddSource(&a);
    link.AddSource(&b);
    link.SetReverse(true);
    link.SetReverse(false);
    link.SetPaused(true);
    link.SetPaused(false);
    a.GetInfo().SetMax(2);
    link.RemoveSource(1);
    EXPECT_EQ(out.GetValue(), 0.5);
    a.SetValue(0.1);
    // With b removed, the largest value is 0.1. It would be 0.3 if b still took part.
    EXPECT_EQ(out.GetValue(), 0.1);
}

TEST(MultipleCaptureParamLink, NormalizedValuesArePartsOfTheirRanges) {
    CTestParam a(5, 0, 10), b(0.25), out(0, 0, 100);
    CMultipleCaptureParamLink link;
    link.SetCombineFunction(FindReduction("mean"));
    link.SetNormalized(true);
    link.SetEnabled(true);
    link.AddDestination(&out);
    link.AddSource(&a);
    link.AddSource(&b);
    // The sources are at 5 / 10 = 0.5 and at 0.25 of their ranges. The mean, 0.375, becomes 37.5
    // in the range up to 100.
    EXPECT_DOUBLE_EQ(out.GetValue(), 37.5);
    // The value stays 5, but its position is now 5 / 20 = 0.25. The mean of the positions is 0.25
    // too, which gives 25 and, after the next change, 50 of 200.
    a.GetInfo().SetMax(20);
    EXPECT_DOUBLE_EQ(out.GetValue(), 25);
    out.GetInfo().SetMax(200);
    EXPECT_DOUBLE_EQ(out.GetValue(), 50);
    link.SetCombineFunction(FindReduction("-mean"));
    // The mean of -0.25 lies below the range, so the destination ends at its minimum.
    EXPECT_EQ(out.GetValue(), 0);
}

// Three parameters, each of which is both a source and a destination.
struct ParamGroup : testing::Test {
    ParamGroup() {
        for (CTestParam& param : params)
            link.AddSource(&param);
        for (CTestParam& param : params)
            link.AddDestination(&param);
    }
    std::vector<double> Values() const {
        return {params[0].GetValue(), params[1].GetValue(), params[2].GetValue()};
    }

    // Declared before the link, so the parameters still exist while it is destroyed.
    CTestParam params[3];
    CMultipleCaptureParamLink link; // writes the largest value by default
};

TEST_F(ParamGroup, KeepsAllParametersEqual) {
    link.SetEnabled(true);
    CEventLog log(params[1]);
    params[1].SetValue(0.9);
    // The changed parameter is a destination as well, but it already has the largest value. A
    // second "v" would show that the link reacts to its own writing.
    EXPECT_EQ(log.Take(), "v");
    EXPECT_EQ(Values(), std::vector({0.9, 0.9, 0.9}));
}

TEST_F(ParamGroup, IgnoresSourcesOutsideTheTriggerRangeAndDestinationsWithinIt) {
    link.SetTriggerMin(0.5);
    link.SetUseTriggerMin(true);
    link.SetTriggerOnModify(true);
    link.SetEnabled(true);
    params[0].SetValue(0.3);
    // 0.3 lies below the trigger minimum of 0.5, so it isn't passed on.
    EXPECT_EQ(Values(), std::vector({0.3, 0.0, 0.0}));
    link.SetEnabled(false);
    params[0].SetValue(0.6);
    params[1].SetValue(0.8);
    link.SetTriggerOnModify(false);
    link.SetEnabled(true);
    // The largest value, 0.8, goes to the last parameter only. The first one, 0.6, is within the
    // trigger range itself and keeps its value.
    EXPECT_EQ(Values(), std::vector({0.6, 0.8, 0.8}));
}

TEST_F(ParamGroup, ForwardsGesturesButDoesNotEndTheUsersOwn) {
    link.SetEnabled(true);
    const auto captured = [&] {
        std::string text;
        for (const CTestParam& param : params)
            text += param.IsCaptured() ? 'x' : '-';
        return text;
    };
    params[0].BeginCapture();
    EXPECT_EQ(captured(), "xxx");
    params[0].EndCapture();
    EXPECT_EQ(captured(), "---");
    params[1].BeginCapture();
    // The link ends the gestures that it began on the other two. The user's gesture on the second
    // parameter goes on.
    link.SetEnabled(false);
    EXPECT_EQ(captured(), "-x-");
    // A source is still captured, so enabling the link forwards its gesture immediately.
    link.SetEnabled(true);
    EXPECT_EQ(captured(), "xxx");
    link.Disconnect();
    EXPECT_EQ(captured(), "-x-");
}

TEST_F(ParamGroup, RemovingAParameterEndsForwardedGestures) {
    link.SetEnabled(true);
    params[0].BeginCapture();
    link.RemoveDestination(2);
    link.RemoveSource(2);
    EXPECT_FALSE(params[2].IsCaptured());
    EXPECT_TRUE(params[1].IsCaptured());
    // The user's gesture on the first parameter was the reason for the forwarded one. The second
    // parameter is a source too, but its capture came from the link and must not keep itself
    // alive.
    link.RemoveSource(0);
    EXPECT_FALSE(params[1].IsCaptured());
    EXPECT_TRUE(params[0].IsCaptured());
}

TEST(MultipleCaptureStringLink, JoinsTheTexts) {
    CCaptureString a("a"), b("b"), c("c"), out("none");
    CMultipleCaptureStringLink link;
    // The order in which the sources are added is the order of the texts in the result.
    for (CCaptureString* source : {&a, &b, &c})
        link.AddSource(source);
    link.AddDestination(&out);
    link.SetEnabled(true);
    EXPECT_STREQ(out.GetValue(), "abc");
    link.SetSeparator(", ");
    EXPECT_STREQ(out.GetValue(), "a, b, c");
    // An empty text keeps its place, so both separators remain.
    b.SetValue("");
    EXPECT_STREQ(out.GetValue(), "a, , c");
    link.Disconnect();
    a.SetValue("x");
    EXPECT_STREQ(out.GetValue(), "a, , c");
}

TEST(MultipleCaptureCurveLink, CombinesTheCurves) {
    CCaptureCurve line, level, out;
    level.SetValue(Math::CConstantFunction(2));
    CMultipleCaptureCurveLink link;
    link.SetEnabled(true);
    link.AddSource(&line);
    link.AddSource(&level);
    link.AddDestination(&out);
    // The curves are added by default: the untouched one gives 5 at 5, the constant one 2. The
    // difference then takes the sources in their order, 5 - 2 = 3, and follows the constant when
    // it becomes 1.
    EXPECT_EQ(out.GetValue().Evaluate(5), 7);
    link.SetOperation(Math::TFunctionsOperation<Math::FunctionsLibrary::Difference>());
    EXPECT_EQ(out.GetValue().Evaluate(5), 3);
    level.SetValue(Math::CConstantFunction(1));
    EXPECT_EQ(out.GetValue().Evaluate(5), 4);
}

} // namespace
} // namespace Ardel::DataModel::Objects
