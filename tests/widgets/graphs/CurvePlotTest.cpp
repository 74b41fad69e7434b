/*
 * Checks the geometry that is computed from curves: lines, bars, hit tests and plots of one curve
 * against another. Points hold a place along the axis and a level, and the plot area turns them
 * into pixels, with the axis running down if it is vertical. A rate sets the number of samples per
 * pixel unless the axis has a positions count of its own. Undefined values split a line into runs.
 */
#include "widgets/graphs/CurvePlot.h"

#include "datamodel/CaptureCurve.h"
#include "math/formula/Formula.h"

#include <gtest/gtest.h>

namespace Ardel::DataModel::GUIWidgets {
namespace {

using Core::C2DPoint;
using Objects::CParamInfo;

// A curve whose axes range from 0 to 1.
struct CPlotted {
    explicit CPlotted(const char* formula, double yDefault = 0) {
        curve.SetValue(*Math::CreateFunctionFromFormula(formula, "x"));
        curve.GetInfo().SetXParamInfo(CParamInfo(Objects::ParamContinuous, 0, 1, 0, "", "", ""));
        curve.GetInfo().SetYParamInfo(CParamInfo(Objects::ParamContinuous, 0, 1, yDefault, "", "", ""));
    }
    // The viewer is built from the curve, so the curve must be declared first.
    Objects::CCaptureCurve curve;
    Controls::CCurveViewer viewer{curve};
};

TEST(CurvePlot, LineHasOneSamplePerPixel) {
    CPlotted plotted("x");
    for (const bool vertical : {false, true}) {
        const CPlotArea area{{101, 101}, vertical};
        const CPlotRuns runs = GetCurveLine(plotted.viewer, area, 1);
        ASSERT_EQ(runs.size(), 1);
        ASSERT_EQ(runs[0].size(), 101);
        for (int i = 0; i <= 100; ++i)
            EXPECT_EQ(area.GetPixel(runs[0][i]), (vertical ? C2DPoint{i, i} : C2DPoint{i, 100 - i}));
    }
}

TEST(CurvePlot, LineReachesTheLastPixel) {
    CPlotted plotted("x");
    const CPlotArea area{{100, 50}};
    const auto places = [&](float rate) {
        const CPlotRuns runs = GetCurveLine(plotted.viewer, area, rate);
        std::vector<int> xs;
        for (const CPlotPoint& point : runs.empty() ? std::vector<CPlotPoint>() : runs[0])
            xs.push_back(area.GetPixel(point).x);
        return xs;
    };
    // Samples are 1/0.3 = 3.33 pixels apart. Number 29 is at 96.7, drawn at 97; number 30 would be
    // at 100 and is moved back to the last pixel, 99.
    const std::vector<int> sparse = places(0.3f);
    ASSERT_EQ(sparse.size(), 31);
    EXPECT_EQ(sparse[1], 3);
    EXPECT_EQ(sparse[29], 97);
    EXPECT_EQ(sparse[30], 99);
    EXPECT_TRUE(places(0).empty());
    EXPECT_EQ(places(1e30f).size(), 1600);
    plotted.viewer.GetXConfig().SetPositionsCount(4);
    // Four positions give four samples even at rate 0.
    EXPECT_EQ(places(0), (std::vector<int>{0, 33, 66, 99}));
    plotted.viewer.GetXConfig().SetPositionsCount(INT32_MAX);
    EXPECT_EQ(places(1).size(), 1600);
    plotted.viewer.GetXConfig().SetPositionsCount(1);
    EXPECT_TRUE(places(1).empty());
}

TEST(CurvePlot, BarsGrowFromTheDefaultValue) {
    CPlotted plotted("x", 0.5);
    const CPlotArea area{{101, 101}};
    const std::vector<CPlotBar> bars = GetCurveBars(plotted.viewer, area, 1, false);
    ASSERT_EQ(bars.size(), 100) << "no bar in the middle, where the curve has its default value";
    // The default 0.5 is row 50, where each bar starts. Rows count from the top, so the value at
    // column x is in row 100 - x.
    for (const CPlotBar& bar : bars) {
        const C2DPoint to = area.GetPixel(bar.to);
        EXPECT_EQ(area.GetPixel(bar.from), (C2DPoint{to.x, 50}));
        EXPECT_EQ(to.y, 100 - to.x);
    }
    EXPECT_TRUE(GetCurveBars(CPlotted("0.5", 0.5).viewer, area, 1, true).empty());
}

TEST(CurvePlot, HandlesUndefinedAndInfiniteValues) {
    const CPlotArea area{{101, 101}};
    EXPECT_TRUE(GetCurveLine(CPlotted("0/0").viewer, area, 1).empty());
    EXPECT_TRUE(GetCurveBars(CPlotted("0/0").viewer, area, 1, true).empty());
    // This curve has a gap in the middle, and falls to minus infinity on both sides of it.
    const CPlotRuns runs = GetCurveLine(CPlotted("log(abs(x - 0.5) - 0.1)").viewer, area, 1);
    ASSERT_EQ(runs.size(), 2);
    EXPECT_LE(runs[0].back().along, 40);
    EXPECT_GE(runs[1].front().along, 60);
    // Infinite or huge values, such as 1/x at 0, don't interrupt the line, but their levels are
    // limited to a million either way.
    for (const char* formula : {"1/x", "0-1/x", "exp(700*x)"}) {
        const CPlotRuns steep = GetCurveLine(CPlotted(formula).viewer, area, 1);
        ASSERT_EQ(steep.size(), 1);
        for (const CPlotPoint& point : steep[0])
            EXPECT_LE(std::abs(point.level), 1e6);
    }
}

TEST(CurvePlot, FindsTheCurveUnderThePointer) {
    CPlotted plotted("x", 0.5);
    const CPlotArea area{{101, 101}};
    const auto hits = [&](bool bars, int x) {
        std::vector<int> rows;
        for (int y = 0; y <= 100; ++y)
            if (IsOnCurve(plotted.viewer, area, bars, {x, y})) rows.push_back(y);
        return std::pair{rows.front(), rows.back()};
    };
    EXPECT_EQ(hits(false, 30), (std::pair{68, 71}));
    EXPECT_EQ(hits(true, 30), (std::pair{50, 70}));
    EXPECT_EQ(hits(true, 80), (std::pair{20, 50 - 1}));
    // With a vertical axis, x = 0.3 is in row 30, 30 pixels from the left; with a horizontal one,
    // this column has the curve in row 70.
    EXPECT_TRUE(IsOnCurve(plotted.viewer, {{101, 101}, true}, false, {30, 30}));
}

TEST(CurvePlot, PlotsOneCurveAgainstAnother) {
    CPlotted x("x*x");
    CPlotted y("1-x");
    const CPlotArea area{{101, 51}};
    const CPlotRuns runs = GetXYLine(x.viewer, y.viewer, area.size, 3);
    ASSERT_EQ(runs.size(), 1);
    ASSERT_EQ(runs[0].size(), 3);
    // Both curves get the same input: in its middle, 0.25 and 0.5 give column 25 and row 25. One
    // sample can't make a line.
    EXPECT_EQ(area.GetPixel(runs[0][0]), (C2DPoint{0, 0}));
    EXPECT_EQ(area.GetPixel(runs[0][1]), (C2DPoint{25, 25}));
    EXPECT_EQ(area.GetPixel(runs[0][2]), (C2DPoint{100, 50}));
    EXPECT_TRUE(GetXYLine(x.viewer, y.viewer, area.size, 1).empty());
}

} // namespace
} // namespace Ardel::DataModel::GUIWidgets
