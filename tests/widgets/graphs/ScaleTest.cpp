/*
 * Checks how an axis turns its range, zoom, offset and position count into grid lines and label
 * places, without drawing anything. The tests set up an axis, ask GetGridLines or
 * GetLabelPositions for a length in pixels and compare the result with places worked out by hand.
 * The line at the default value is returned as the origin, apart from the other lines. Those need
 * not be in order, so Select sorts them before they are compared.
 */
#include "widgets/graphs/Scale.h"

#include <gtest/gtest.h>

#include <cmath>

namespace Ardel::DataModel::GUIWidgets {
namespace {

using Controls::CParamViewerConfig;
using Objects::CParamInfo;
using Places = std::vector<int>;

CParamInfo MakeInfo(double min, double max, double value) {
    return {Objects::ParamContinuous, min, max, value, "", "", ""};
}

Places Select(const CGridLines& grid, bool subdivisions) {
    Places places;
    for (const CGridLine& line : grid.lines)
        if (line.isSubdivision == subdivisions) places.push_back(line.pixel);
    std::sort(places.begin(), places.end());
    return places;
}

TEST(Scale, GridStartsAtTheDefaultValue) {
    const CParamInfo info = MakeInfo(0, 1, 0.5);
    CParamViewerConfig axis(info);
    axis.SetPositionsCount(21);
    axis.SetZoom(2);
    axis.SetOffset(0.98);
    const CGridLines grid = GetGridLines(axis, 501, 4);
    EXPECT_EQ(grid.origin, 10);
    EXPECT_EQ(Select(grid, false), (Places{60, 110, 160, 210, 260, 310, 360, 410, 460}));
    Places subdivisions{1};
    for (int pixel = 20; pixel <= 500; pixel += 10)
        if (pixel % 50 != 10) subdivisions.push_back(pixel);
    EXPECT_EQ(Select(grid, true), subdivisions);
}

TEST(Scale, GridReachesBothEdgesFromAnyOrigin) {
    for (const double value : {0., 0.5, 1.}) {
        const CParamInfo info = MakeInfo(0, 1, value);
        CParamViewerConfig axis(info);
        axis.SetPositionsCount(5);
        Places all = Select(GetGridLines(axis, 101, 0), false);
        // The origin is not among the lines, so it is added before the comparison.
        all.push_back(static_cast<int>(value * 100));
        std::sort(all.begin(), all.end());
        EXPECT_EQ(all, (Places{0, 25, 50, 75, 100}));

        // Now the default value is far outside the visible part.
        axis.SetPositionsCount(1000001);
        axis.SetZoom(250000);
        axis.SetOffset(0.3);
        // A million steps at zoom 250000 leave 4 steps in view, 25 pixels each, so 4 lines are
        // expected wherever the default value is.
        const CGridLines zoomed = GetGridLines(axis, 101, 0);
        EXPECT_EQ(zoomed.origin, std::nullopt);
        EXPECT_EQ(Select(zoomed, false).size(), 4) << value;
    }
}

TEST(Scale, HasNoMoreLinesThanPixels) {
    const CParamInfo info = MakeInfo(0, 1, 0);
    CParamViewerConfig axis(info);
    Places every(100);
    for (int i = 0; i < 100; ++i)
        every[i] = i;
    EXPECT_EQ(Select(GetGridLines(axis, 100, 0), false), every);
    axis.SetPositionsCount(INT32_MAX);
    EXPECT_EQ(Select(GetGridLines(axis, 100, 0), false), every);

    axis.SetPositionsCount(2);
    Places dense = Select(GetGridLines(axis, 100, INT32_MAX), true);
    EXPECT_LT(dense.size(), 200);
    // One step has far more subdivisions than pixels. A pixel may be listed twice, but the list
    // stays short and at least 99 of the 100 pixels have a line.
    dense.erase(std::unique(dense.begin(), dense.end()), dense.end());
    EXPECT_GE(dense.size(), 99);

    axis.SetZoom(1e12); // one step is much longer than the visible part
    EXPECT_LT(GetGridLines(axis, 100, INT32_MAX).lines.size(), 400);
}

TEST(Scale, StartsAtTheNearestValueIfTheDefaultValueHasNoPosition) {
    struct {
        CParamInfo info;
        int origin;
        Places others;
    } cases[] = {{MakeInfo(20, 20000, 0), 0, {50, 100, 150}},
                 {MakeInfo(20, 20000, -1), 0, {50, 100, 150}},
                 {MakeInfo(-1000, -1, 0), 150, {0, 50, 100}}};
    // 0 and -1 have no place on a logarithmic scale from 20 to 20000, so the grid starts at 20,
    // which is pixel 0. On the scale from -1000 to -1 the value nearest to 0 is -1, at pixel 150.
    for (const auto& [info, origin, others] : cases) {
        CParamViewerConfig axis(info);
        axis.SetLogScale(true);
        axis.SetPositionsCount(4);
        const CGridLines grid = GetGridLines(axis, 151, 0);
        EXPECT_EQ(grid.origin, origin);
        EXPECT_EQ(Select(grid, false), others);
        const std::vector<double> labels = GetLabelPositions(axis, 151);
        ASSERT_EQ(labels.size(), 4);
        EXPECT_EQ(labels[0], origin / 150);
    }
}

TEST(Scale, HasNoLinesNextToTheOnlyPosition) {
    const CParamInfo info = MakeInfo(0, 1, 1);
    CParamViewerConfig axis(info);
    axis.SetPositionsCount(1);
    const CGridLines grid = GetGridLines(axis, 100, 3);
    EXPECT_TRUE(grid.lines.empty());
    // The single position is at pixel 0, although the default value is the maximum.
    EXPECT_EQ(grid.origin, 0);
    EXPECT_TRUE(GetGridLines(axis, 0, 3).lines.empty());
}

TEST(Scale, LabelsAreAtTheGridLines) {
    const CParamInfo info = MakeInfo(0, 10, 4);
    CParamViewerConfig axis(info);
    axis.SetPositionsCount(6);
    const std::vector<double> positions = GetLabelPositions(axis, 200);
    // The step is 2, or 0.2 of the length. Labels run from the default value 4 up to 10, then from
    // it down to 0.
    const double expected[] = {0.4, 0.6, 0.8, 1, 0.2, 0};
    ASSERT_EQ(positions.size(), 6);
    for (int i = 0; i < 6; ++i)
        EXPECT_NEAR(positions[i], expected[i], 1e-9);
    axis.SetPositionsCount(INT32_MAX);
    EXPECT_LE(GetLabelPositions(axis, 200).size(), 202);
}

} // namespace
} // namespace Ardel::DataModel::GUIWidgets
