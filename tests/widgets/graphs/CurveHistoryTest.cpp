/*
 * Checks a history of a curve whose lines are painted in a ring as time passes. The fixture has
 * 200 lines for 5000 ms, so a line is due every 25 ms. Advance takes the curve's present values
 * from the viewer, and the lines since the previous call are interpolated towards them.
 */
#include "widgets/graphs/CurveHistory.h"

#include "datamodel/CaptureCurve.h"
#include "foundation/functions/ConstantFunction.h"

#include <gtest/gtest.h>

#include <map>

namespace Ardel::DataModel::GUIWidgets {
namespace {

struct CurveHistory : testing::Test {
    CurveHistory() {
        curve.GetInfo().GetXParamInfo().SetMax(1);
        curve.GetInfo().GetYParamInfo().SetMax(1);
        curve.SetValue(Math::CConstantFunction(1));
        history.Reset(200, 100);
    }
    void Advance(double timeMs) {
        history.Advance(timeMs, 5000, viewer, [this](int line, const std::vector<double>& samples) {
            EXPECT_EQ(samples.size(), 100);
            // The curves are constant, so one sample stands for the whole line.
            painted[line] = samples[50];
        });
    }
    Objects::CCaptureCurve curve;
    Controls::CCurveViewer viewer{curve};
    CCurveHistory history;
    std::map<int, double> painted;
};

TEST_F(CurveHistory, PaintsTheLinesThatAreDue) {
    EXPECT_EQ(history.GetNewestLine(), -1);
    for (int tick = 1; tick <= 20; ++tick)
        Advance(tick * 50);
    EXPECT_EQ(painted.size(), 40);
    EXPECT_EQ(history.GetNewestLine(), 40);
    EXPECT_EQ(painted[1], 0.5) << "interpolated between 0 and the first sample";
    EXPECT_EQ(painted[2], 1);

    // Fractions of a line add up.
    for (int tick = 1; tick <= 100; ++tick)
        Advance(1000 + tick * 7);
    // 700 ms more are 28 lines, though a single tick of 7 ms isn't enough for one.
    EXPECT_EQ(history.GetNewestLine(), 68);
}

TEST_F(CurveHistory, InterpolatesTheLinesBetweenSamples) {
    Advance(100);
    curve.SetValue(Math::CConstantFunction(0));
    painted.clear();
    Advance(200);
    EXPECT_EQ(painted, (std::map<int, double>{{5, 0.75}, {6, 0.5}, {7, 0.25}, {8, 0}}));
}

TEST_F(CurveHistory, PaintsEachLineOnceAfterALongPause) {
    Advance(1e9 + 250); // a multiple of the whole picture's duration, and ten lines more
    EXPECT_EQ(painted.size(), 200);
    EXPECT_EQ(history.GetNewestLine(), 10);
    EXPECT_EQ(painted[10], 1);
    EXPECT_GT(painted[11], 0.99);
    painted.clear();
    Advance(1e9 + 5250);
    EXPECT_TRUE(painted.empty()) << "the newest line has the same index as before";
    Advance(1e9 + 5275);
    EXPECT_EQ(painted.size(), 1);
    history.Reset(1, 100);
    Advance(99999);
    EXPECT_EQ(history.GetNewestLine(), -1);
}

} // namespace
} // namespace Ardel::DataModel::GUIWidgets
