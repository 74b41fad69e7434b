/*
 * Checks the mapping between parameter values and positions on a control's axis. On the way to a
 * position, a value is scaled to the range, then reversed, rounded to the allowed positions and at
 * last zoomed; on the way back, the steps run in the opposite order. The config keeps using the
 * description it was given, so later changes of the range count until another description is set.
 * Setters notify only if something changes.
 */
#include "widgets/controls/ParamViewerConfig.h"

#include "tests/datamodel/EventLog.h"

#include <gtest/gtest.h>

#include <cmath>

namespace Ardel::DataModel::Controls {
namespace {

using namespace Objects;

CParamInfo MakeInfo(int type, double min, double max) { return {type, min, max, min, "", "", ""}; }

TEST(ParamViewerConfig, MapsValuesAndPositions) {
    struct CCase {
        const char* name;
        int type;
        double min, max;
        std::function<void(CParamViewerConfig&)> setUp;
        double value, position; // a value and its position, which isn't clamped
        double from, to;        // a position and its value
    };
    const auto nothing = [](CParamViewerConfig&) {};
    // Steps: -1 in a range from -4 to 4 is 3 of 8 steps, and 0.3 is 2.4 steps, rounded to 2, which
    // gives -2. Reversed: rounding 0.5 first would give 1 and then 0, so the expected 1 shows that
    // the reversal comes first. Middle: zoom 2 and offset 0.5 show the range from 0.25 to 0.75.
    // Rounded before zoomed: 0.3 goes to 0.25, the second of 5 positions, and the zoom doubles it
    // to 0.5.
    const CCase cases[] = {
        {"plain", ParamContinuous, 10, 20, nothing, 12.5, 0.25, 1.5, 25},
        {"exp2", ParamContinuous, 0, 10, [](auto& c) { c.SetResponseCurve(CurveExp2); }, 0.904988, 0.5, 0.5,
         0.904988},
        {"two states", ParamBoolean, 0, 1, nothing, 1, 1, 0.49, 0},
        {"0.5 is rounded up", ParamBoolean2, 0, 1, nothing, 0, 0, 0.5, 1},
        {"steps", ParamInteger, -4, 4, nothing, -1, 3 / 8., 0.3, -2},
        {"fewer than steps", ParamInteger, 0, 4, [](auto& c) { c.SetPositionsCount(3); }, 1, 0.5, 0.7, 2},
        {"one position", ParamContinuous, 2, 3, [](auto& c) { c.SetPositionsCount(0); }, 2.7, 0, 0.9, 2},
        {"log", ParamContinuous, 20, 20000, [](auto& c) { c.SetLogScale(true); }, 200, 1 / 3., 2 / 3., 2000},
        {"log of a negative range", ParamContinuous, -100, -1, [](auto& c) { c.SetLogScale(true); }, -10, 0.5,
         0.5, -10},
        {"reversed before it is rounded", ParamContinuous, 0, 1,
         [](auto& c) { c.SetReverse(true), c.SetPositionsCount(2); }, 0.5, 1, 0.5, 0},
        {"parameter's curve off, empty range", ParamContinuous, 5, 5,
         [](auto& c) { c.SetUseParameterCurve(false); }, 7, 0, 0.7, 5},
        {"zoomed to the middle", ParamContinuous, 0, 1, [](auto& c) { c.SetZoom(2), c.SetOffset(0.5); }, 0.25,
         0, 1, 0.75},
        {"rounded before it is zoomed", ParamContinuous, 0, 1,
         [](auto& c) { c.SetPositionsCount(5), c.SetZoom(2); }, 0.3, 0.5, 0.3, 0.25},
    };
    for (const CCase& test : cases) {
        SCOPED_TRACE(test.name);
        const CParamInfo info = MakeInfo(test.type, test.min, test.max);
        CParamViewerConfig config(info);
        test.setUp(config);
        EXPECT_NEAR(config.ValueToPosition(test.value, false), test.position, 1e-6);
        EXPECT_NEAR(config.PositionToValue(test.from), test.to, 1e-6);
    }
}

TEST(ParamViewerConfig, LogScaleHasOnlyOnePositionIfTheRangeIncludesZero) {
    // Zero has no logarithm, so with such a range the tested values land on 0 and a position gives
    // the minimum.
    for (const auto& [min, max] : {std::pair{0., 10.}, {-5., 10.}, {-5., 0.}}) {
        const CParamInfo info = MakeInfo(ParamContinuous, min, max);
        CParamViewerConfig config(info);
        config.SetLogScale(true);
        for (const double x : {min, 0., max})
            EXPECT_EQ(config.ValueToPosition(x, false), 0);
        EXPECT_EQ(config.PositionToValue(0.7), min);
    }
    // A curve may have values that have no position on a logarithmic axis.
    const CParamInfo info = MakeInfo(ParamContinuous, 1, 10);
    CParamViewerConfig config(info);
    config.SetLogScale(true);
    config.SetPositionsCount(64);
    for (const double x : {0., -1., std::nan("")})
        EXPECT_EQ(config.ValueToPosition(x, true), 0);
}

TEST(ParamViewerConfig, PositionsCountFollowsTheStepsOfTheParameter) {
    const CParamInfo continuous = MakeInfo(ParamContinuous, 0, 1);
    CParamInfo info = MakeInfo(ParamInteger, 0, 4);
    CParamViewerConfig config(info);
    EXPECT_EQ(config.GetPositionsCount(), 5);
    // The smaller of the requested count and the number of values is used. The 9 is remembered: it
    // has no effect with 5 or 3 values, but returns once there are 20.
    config.SetPositionsCount(9);
    EXPECT_EQ(config.GetPositionsCount(), 5);
    info.SetMax(2);
    EXPECT_EQ(config.GetPositionsCount(), 3);
    info.SetMax(19);
    EXPECT_EQ(config.GetPositionsCount(), 9);
    config.SetPositionsCount(2);
    info.SetMax(9);
    EXPECT_EQ(config.GetPositionsCount(), 2);
    config.ResetPositionsCount();
    EXPECT_EQ(config.GetPositionsCount(), 10);
    info.SetMax(11);
    EXPECT_EQ(config.GetPositionsCount(), 12);

    config.SetPositionsCount(10);
    config.SetParamInfo(continuous);
    // This would limit the count to 2 if the old description were still in use.
    info.SetMax(1);
    EXPECT_EQ(config.GetPositionsCount(), 10) << "the previous description is no longer used";
    config.ResetPositionsCount();
    EXPECT_EQ(config.GetPositionsCount(), -1);
}

TEST(ParamViewerConfig, PositionsBecomeFinerWithTheZoom) {
    struct CCase {
        double zoom;
        int base, max;
        int zoomed;
    };
    const CParamInfo info = MakeInfo(ParamContinuous, 0, 1);
    // The 10 steps are multiplied by the largest power of the base within the zoom, but by no more
    // than the maximum, where -1 means no limit. Zoom 5 with base 2 gives 4, so 41 positions, or 3
    // and 31 with the limit. Base 1 takes the whole part, so 2.7 gives 2. A huge factor ends at
    // the largest int.
    for (const CCase& test : {CCase{5, 2, -1, 41},
                              {5, 2, 3, 31},
                              {2.7, 1, -1, 21},
                              {1000, 10, -1, 10001},
                              {1.9, 2, -1, 11},
                              {1e300, 1, -1, INT32_MAX}}) {
        CParamViewerConfig config(info);
        config.SetPositionsCount(11);
        config.SetZoom(test.zoom);
        EXPECT_EQ(config.GetZoomedPositionsCount(), 11);
        config.EnablePositionsZoom(true);
        config.SetPositionsZoomBaseFactor(test.base);
        config.SetMaxPositionsZoom(test.max);
        EXPECT_EQ(config.GetZoomedPositionsCount(), test.zoomed) << test.zoom;
        if (test.zoom == 5 && test.max == -1) {
            // 40 steps divided by zoom 5 leave 8 in view, which have 9 positions.
            EXPECT_EQ(config.GetVisiblePositionsCount(), 9);
        }
    }
}

TEST(ParamViewerConfig, NotifiesOnlyOfRealChanges) {
    const CParamInfo info = MakeInfo(ParamContinuous, 0, 1);
    const CParamInfo other = MakeInfo(ParamContinuous, 0, 2);
    CEventLog log;
    CParamViewerConfig config(info);
    log.Listen(config.GetMappingChangedEvent(), 'm');
    log.Listen(config.GetZoomChangedEvent(), 'z');
    log.Listen(config.GetOffsetChangedEvent(), 'o');
    log.Listen(config.GetReverseChangedEvent(), 'r');
    log.Listen(config.GetParamInfoChangedEvent(), 'i');
    for (int i = 0; i < 2; ++i) {
        config.SetZoom(2);
        config.SetOffset(0.5);
        config.SetReverse(true);
        config.SetPositionsCount(3);
    }
    // The second round sets the same values and adds nothing. Zoom, offset and reverse send their
    // own event before the mapping event, and the positions count has only the latter.
    EXPECT_EQ(log.Take(), "zmomrmm");
    config.SetZoom(INFINITY);
    config.SetOffset(NAN);
    EXPECT_EQ(log.Take(), "");
    config.SetZoom(0.5);
    EXPECT_EQ(config.GetZoom(), 1);
    log.Take();
    config.SetParamInfo(other);
    EXPECT_EQ(log.Take(), "mi");
}

} // namespace
} // namespace Ardel::DataModel::Controls
