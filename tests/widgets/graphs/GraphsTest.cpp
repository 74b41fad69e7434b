/*
 * Checks the two-dimensional graph widgets by drawing them on bitmaps and comparing pixels, or
 * whole pictures made of characters, with values worked out by hand. A drawing test builds a
 * curve, surface or parameter range, sets sizes, zooms and position counts, passes the widget to
 * Draw and looks at the bitmap. Settings stay in the widget between drawings, so the later checks
 * of a test depend on its earlier calls. CCountedSurface counts evaluations, and CTestTimers runs
 * a timer command when a test asks for it. The sample maps at the end are tested without drawing.
 */
#include "graphics/Region.h"
#include "platform/drawing/Gdi.h"
#include "tests/graphics/TestBitmap.h"
#include "tests/graphics/TestImages.h"
#include "tests/widgets/graphs/Plotted.h"
#include "widgets/graphs/ColorScale.h"
#include "widgets/graphs/CurveGraph.h"
#include "widgets/graphs/CurveOverTimeColorMap.h"
#include "widgets/graphs/Grid.h"
#include "widgets/graphs/Ruler.h"
#include "widgets/graphs/SurfaceColorMap.h"
#include "widgets/graphs/XYCurvesGraph.h"

#include <gtest/gtest.h>

#include <thread>

namespace Ardel::DataModel::GUIWidgets {
namespace {

using Graphics::CTestBitmap;
using Graphics::Picture;

constexpr uint32_t background = 0xFF102030;
constexpr uint32_t black = 0xFF000000, white = 0xFFFFFFFF;

// Draws the widget on a plain background, as in an otherwise empty window.
template <class Widget>
CTestBitmap Draw(Widget& widget) {
    const Core::C2DSize size = widget.GetSize();
    // A bitmap needs at least one pixel in each direction, so a widget of size 0 by 0 is drawn on
    // one of 1 by 1.
    CTestBitmap picture(std::max(size.width, 1), std::max(size.height, 1), background);
    widget.GetRecursiveGraphics()->Draw(*picture.surface, nullptr);
    return picture;
}

TEST(Grid, DrawsLinesAtEqualDistancesFromTheDefaultValue) {
    const Objects::CParamInfo x = GetUnitInfo(0.5), y = GetUnitInfo();
    CGUIGrid grid(x, y);
    grid.SetSize({501, 101});
    grid.GetXConfig().SetPositionsCount(21);
    grid.GetXConfig().SetZoom(2);
    // Zoom 2 stretches the 20 steps over about 1000 pixels, so one step takes 50 and the default
    // value 0.5 lies at about 500. About 500 pixels are hidden, and the offset 0.98 scrolls past
    // 490 of them, which leaves the default value in column 10.
    grid.GetXConfig().SetOffset(0.98);
    CGridGraphics& graphics = *grid.GetGraphics();
    graphics.SetShowYLines(false);
    graphics.SetXSubdivCount(4);
    graphics.SetColor({255, 0, 0});
    graphics.SetOriginColor({0, 255, 0});
    graphics.SetSubdivColor({0, 0, 255});
    CTestBitmap picture = Draw(grid);
    for (int column = 0; column < 501; ++column) {
        // The cases are tried in order: column 10 is the origin, 60 to 460 in steps of 50 are main
        // lines, and other multiples of 10 are subdivisions. The leftmost subdivision is expected
        // in column 1 and not in 0, so both need their own case.
        const uint32_t expected = column == 10                        ? 0xFF00FF00
                                  : column == 1                       ? 0xFF0000FF
                                  : column % 10 != 0 || column == 0   ? background
                                  : column % 50 == 10 && column < 500 ? 0xFFFF0000
                                                                      : 0xFF0000FF;
        for (const int row : {0, 50, 100})
            EXPECT_EQ(picture.At(column, row), expected) << column;
    }

    // Position 0 is the bottom row. The vertical line at the default value of x is drawn over all others.
    graphics.SetShowYLines(true);
    // Three positions on 101 rows are 50 pixels apart, so the lines lie in rows 100, 50 and 0.
    // Column 11 holds no vertical line and shows the horizontal ones alone.
    grid.GetYConfig().SetPositionsCount(3);
    picture = Draw(grid);
    EXPECT_EQ(picture.At(11, 100), 0xFF00FF00);
    EXPECT_EQ(picture.At(11, 50), 0xFFFF0000);
    EXPECT_EQ(picture.At(11, 0), 0xFFFF0000);
    EXPECT_EQ(picture.At(10, 50), 0xFF00FF00);
    EXPECT_EQ(picture.At(11, 49), background);

    // A single position leaves no steps, and then even the line at the default value is expected
    // to vanish.
    grid.GetYConfig().SetPositionsCount(1);
    EXPECT_EQ(Draw(grid).At(11, 100), background);
}

TEST(Grid, ReportsHowFarItCanBeScrolled) {
    const Objects::CParamInfo info = GetUnitInfo();
    CGUIGrid grid(info, info);
    Graphics::CCounter changes, redraws;
    grid.GetGraphics()->GetExtraPixelsChangedEvent().AddListener(changes);
    grid.GetGraphics()->GetRedrawEvent().AddListener(redraws);
    grid.SetSize({200, 100});
    grid.GetXConfig().SetZoom(3);
    grid.GetYConfig().SetZoom(1.5);
    // The extra pixels are the size times the zoom less one: 200 * (3 - 1) = 400 and 100 * (1.5 -
    // 1) = 50.
    EXPECT_EQ(grid.GetGraphics()->GetXExtraPixels(), 400);
    EXPECT_EQ(grid.GetGraphics()->GetYExtraPixels(), 50);
    EXPECT_EQ(changes.count, 3);
    EXPECT_GE(redraws.count, 2);
}

TEST(Ruler, PlacesItsLabelsAtTheirValues) {
    const Objects::CParamInfo info(Objects::ParamContinuous, 0, 100, 0, "", "", "");
    CGUIRuler ruler(info);
    ruler.GetViewer().SetPositionsCount(3);
    CGUIRulerGraphics& graphics = *ruler.GetGraphics();
    graphics.SetMargin(20);
    graphics.FitHeightToLabel();
    const int labelHeight = ruler.GetSize().height;
    ASSERT_GT(labelHeight, 5);
    // With a margin of 20 at both ends, 201 of the 241 pixels remain for the scale, which puts the
    // values 0, 50 and 100 at pixels 20, 120 and 220.
    ruler.SetSize({241, labelHeight});

    // Returns the first and last inked pixel of each label. Only larger gaps separate two labels.
    const auto getLabels = [](const std::vector<bool>& ink) {
        // Ink at 100 and 110 belongs to one label, ink at 100 and 113 to two. The limit leaves
        // room for the space between the digits of a number.
        std::vector<std::pair<int, int>> labels;
        for (int i = 0; i < static_cast<int>(ink.size()); ++i)
            if (!ink[static_cast<size_t>(i)])
                continue;
            else if (labels.empty() || i - labels.back().second > 12)
                labels.emplace_back(i, i);
            else
                labels.back().second = i;
        return labels;
    };
    // Projects the picture on one axis: a column or row counts as inked if at least one of its
    // pixels differs from the background.
    const auto getInk = [&ruler](bool alongColumns) {
        const Picture picture = Draw(ruler).GetPicture(background);
        std::vector<bool> ink(alongColumns ? picture[0].size() : picture.size());
        for (size_t y = 0; y < picture.size(); ++y)
            for (size_t x = 0; x < picture[y].size(); ++x)
                if (picture[y][x] == '#') ink[alongColumns ? x : y] = true;
        return ink;
    };
    const auto columns = getLabels(getInk(true));
    ASSERT_EQ(columns.size(), 3);
    for (size_t i = 0; i < 3; ++i)
        EXPECT_NEAR((columns[i].first + columns[i].second) / 2.0, 20 + 100 * static_cast<double>(i), 4);
    graphics.SetCentredLabels(false);
    EXPECT_NEAR(getLabels(getInk(true))[1].first, 120, 3);

    graphics.SetVertical(true);
    graphics.SetCentredLabels(true);
    ruler.SetSize({60, 241});
    const auto rows = getLabels(getInk(false));
    ASSERT_EQ(rows.size(), 3);
    for (size_t i = 0; i < 3; ++i)
        EXPECT_NEAR((rows[i].first + rows[i].second) / 2.0, 20 + 100 * static_cast<double>(i), 4);
    EXPECT_GT(getLabels(getInk(true)).back().second, 50)
        << "vertical rulers align their labels at the right edge";
}

TEST(CurveGraph, DrawsALineOrBars) {
    CFormulaCurve curve("x", 0.5);
    CGUICurveViewer graph(curve);
    graph.SetSize({101, 101});
    graph.GetGraphics()->SetColor({255, 255, 255});
    CTestBitmap line = Draw(graph);
    for (int x = 0; x <= 100; ++x)
        for (int y = 0; y <= 100; ++y)
            ASSERT_EQ(line.At(x, y), x + y == 100 ? white : background) << x << ", " << y;
    // The line crosses column 30 in row 70. One pixel beside it still counts as a hit, five pixels
    // do not.
    EXPECT_TRUE(graph.HitTest({30, 71}));
    EXPECT_FALSE(graph.HitTest({30, 75}));

    graph.GetGraphics()->SetBarGraph(true);
    CTestBitmap bars = Draw(graph);
    for (int x = 0; x <= 100; ++x)
        for (int y = 0; y <= 100; ++y) {
            // Bars reach from the default value 0.5, which is row 50, to the curve. Column 20 is
            // filled from row 50 to row 80, while column 50 stays empty because the curve equals
            // the default value there.
            const bool inBar = x != 50 && std::min(50, 100 - x) <= y && y <= std::max(50, 100 - x);
            ASSERT_EQ(bars.At(x, y), inBar ? white : background) << x << ", " << y;
        }

    // These formulas yield infinity, NaN and numbers too large for a double. Nothing is compared:
    // the test passes if drawing them as bars and as a smooth line returns normally.
    for (const char* formula : {"1/x", "0/0", "exp(999*x)"})
        for (const bool smooth : {false, true}) {
            curve.Set(formula);
            graph.GetGraphics()->SetAntiAlias(smooth);
            graph.GetGraphics()->SetBarGraph(!smooth);
            Draw(graph);
        }
}

// The pixels of a window can't be accessed, so the graph is drawn on a bitmap first.
TEST(CurveGraph, LooksTheSameOnSurfacesWithoutPixels) {
    CFormulaCurve curve("0.3 + x/3");
    CGUICurveViewer graph(curve);
    graph.SetSize({60, 40});
    graph.GetGraphics()->SetColor({250, 200, 100});
    for (const bool smooth : {false, true}) {
        graph.GetGraphics()->SetAntiAlias(smooth);
        CTestBitmap direct = Draw(graph);
        CTestBitmap indirect(60, 40, background);
        {
            const HDC dc = CreateCompatibleDC(nullptr);
            SelectObject(dc, indirect.bitmap.GetHandle());
            Graphics::CDrawSurface surface(dc);
            const Graphics::CSimple2DRegion part(Core::C2DRectangle(10, 0, 30, 40));
            graph.GetRecursiveGraphics()->Draw(surface, &part);
        }
        for (int x = 0; x < 60; ++x)
            for (int y = 0; y < 40; ++y) {
                const uint32_t expected = x < 10 || x >= 40 ? background : direct.At(x, y);
                // Each colour channel may differ by up to 3, which leaves room for rounding on the
                // way over the second bitmap. The alpha byte is left out, as many GDI functions do
                // not maintain it.
                for (const int shift : {0, 8, 16})
                    ASSERT_NEAR(indirect.At(x, y) >> shift & 0xFF, expected >> shift & 0xFF, 3)
                        << x << ", " << y;
            }
    }
}

TEST(XYCurvesGraph, PlotsOneCurveAgainstTheOther) {
    CFormulaCurve x("x"), y("1 - x");
    CXYCurvesViewer graph(x, y);
    graph.SetSize({5, 5});
    const auto look = [&graph] { return Draw(graph).GetPicture(background); };
    const Picture falling{"#....", ".#...", "..#..", "...#.", "....#"};
    EXPECT_EQ(look(), falling);
    CXYCurvesGraphics& graphics = *graph.GetGraphics();
    graphics.SetPositionsCount(2);
    for (const bool smooth : {true, false}) {
        graphics.SetAntiAlias(smooth);
        EXPECT_EQ(look(), (Picture{"#....", ".....", ".....", ".....", "....#"}));
    }
    // This style joins neighbouring points, so two positions are enough for the full line, but one
    // position leaves nothing to join.
    graphics.SetGraphStyle(CXYCurvesGraphics::Curve);
    EXPECT_EQ(look(), falling);
    graphics.SetPositionsCount(1);
    EXPECT_EQ(look(), Picture(5, "....."));

    // The picture can only be zoomed along the values of both curves, not along their arguments.
    graph.GetXViewer().GetYConfig().SetZoom(2);
    graph.GetYViewer().GetXConfig().SetZoom(3);
    EXPECT_EQ(graphics.GetXExtraPixels(), 5);
    EXPECT_EQ(graphics.GetYExtraPixels(), 0);
}

TEST(ColorScale, ShowsABandForEachPosition) {
    const Objects::CParamInfo info = GetUnitInfo();
    CGUIColorScaleViewer scale(info);
    scale.GetGraphics()->SetLowColor({255, 0, 0});
    scale.GetGraphics()->SetHighColor({0, 0, 255});
    scale.GetViewer().SetPositionsCount(5);
    // The hue runs from red to blue through yellow, green and cyan. Five positions give five bands
    // of 20 pixels, so pixel 45 has colour 45 / 20 = 2, which is green.
    constexpr uint32_t colors[]{0xFFFF0000, 0xFFFFFF00, 0xFF00FF00, 0xFF00FFFF, 0xFF0000FF};
    scale.SetSize({100, 10});
    CTestBitmap across = Draw(scale);
    scale.GetGraphics()->SetVertical(true);
    scale.SetSize({10, 100});
    CTestBitmap upwards = Draw(scale);
    for (int i = 0; i < 100; ++i) {
        EXPECT_EQ(across.At(i, 9), colors[i / 20]) << i;
        EXPECT_EQ(upwards.At(9, 99 - i), colors[i / 20]) << i;
    }
    scale.GetViewer().SetPositionsCount(1);
    EXPECT_EQ(Draw(scale).GetPicture(colors[0]), Picture(100, ".........."));
    scale.GetViewer().SetPositionsCount(INT32_MAX);
    // With so many positions, the lowest pixel may already have moved a little from red towards
    // yellow, so the green channel is masked out.
    EXPECT_EQ(Draw(scale).At(0, 99) & 0xFFFF00FF, colors[0]);
    scale.SetSize({0, 0});
    Draw(scale);
}

TEST(ColorScale, ColoursDependOnTheValueAndNotOnThePosition) {
    const Objects::CParamInfo info(Objects::ParamContinuous, 2, 200, 2, "", "", "");
    CGUIColorScaleViewer scale(info);
    scale.GetViewer().SetLogScale(true);
    scale.SetSize({101, 1});
    // The middle of a logarithmic scale from 2 to 200 is sqrt(2 * 200) = 20. Its colour follows
    // the value, which is 18 / 198 of the way up, so the channel is 23 and not about half of 255.
    EXPECT_EQ(Draw(scale).At(50, 0) & 0xFF, 255 * 18 / 198) << "the value 20";
}

// Counts how often it is evaluated.
struct CCountedSurface : Math::IBinaryFunction {
    explicit CCountedSurface(int& calls) : calls(calls) {}
    double Evaluate(double x, double) const override { return ++calls, x; }
    // A clone refers to the same counter, so evaluations are counted whether the original or a
    // copy is used.
    std::unique_ptr<IBinaryFunction> Clone() const override {
        return std::make_unique<CCountedSurface>(calls);
    }
    const char* GetTypeId() const override { return ""; }
    bool SerializeTo(Serialization::IWriteDataStream&) const override { return false; }
    bool DeSerializeFrom(const Serialization::IReadDataStream&) override { return false; }
    int& calls;
};

TEST(SurfaceColorMap, SwapsItsAxesIfItIsVertical) {
    CFormulaSurface surface("x");
    CGUISurfaceColorMap map(surface);
    map.SetSize({40, 20});
    CTestBitmap picture = Draw(map);
    EXPECT_EQ(picture.At(0, 0), black);
    EXPECT_EQ(picture.At(39, 0), white);
    EXPECT_EQ(picture.At(39, 19), white);
    map.GetGraphics()->SetVertical(true);
    picture = Draw(map);
    EXPECT_EQ(picture.At(39, 19), black) << "x runs upwards";
    EXPECT_EQ(picture.At(0, 0), white);
    surface.Set("5*y");
    picture = Draw(map);
    EXPECT_EQ(picture.At(0, 0), black);
    // On a vertical map y runs from left to right. In the middle column 5 * y is about 2.5, above
    // the upper limit 1, so the highest colour is used.
    EXPECT_EQ(picture.At(20, 19), white) << "beyond the range";
}

TEST(SurfaceColorMap, EvaluatesTheSurfaceOnlyWhenNecessary) {
    CFormulaSurface surface("x");
    CGUISurfaceColorMap map(surface);
    map.SetSize({40, 20});
    int calls = 0;
    surface.SetValue(CCountedSurface(calls));
    const auto draw = [&] {
        calls = 0;
        Draw(map);
        return calls;
    };
    EXPECT_EQ(draw(), 40 * 20);
    EXPECT_EQ(draw(), 0) << "unchanged, for example if only a widget above it is redrawn";
    map.GetGraphics()->SetSampleRate(0.5f);
    // The sample rate applies to both axes: 0.5 turns 40 by 20 into 20 by 10 samples. At 1e9 a
    // limit of two samples per pixel takes effect, which gives 80 by 40.
    EXPECT_EQ(draw(), 20 * 10);
    map.GetGraphics()->SetSampleRate(1e9f);
    EXPECT_EQ(draw(), 80 * 40);
    map.GetViewer().GetXConfig().SetPositionsCount(INT32_MAX);
    map.GetViewer().GetYConfig().SetPositionsCount(3);
    EXPECT_EQ(draw(), 80 * 3);
    // Setting a new surface must discard the stored samples, although this one yields the same
    // values.
    surface.SetValue(CCountedSurface(calls));
    EXPECT_EQ(draw(), 80 * 3);
}

struct CTestTimers : System::ITimerProvider {
    // Keeps just the latest command. The result is that of the second assignment, so it is true
    // unless the command is null.
    bool AddTimer(int ms, Core::ICommand* added) override { return period = ms, command = added; }
    void RemoveTimer(Core::ICommand* removed, bool) override {
        if (removed == command) command = nullptr;
    }
    // The map measures real time, so the test has to wait before it executes the command. A
    // command must be registered when this is called.
    void TickAfter(int ms) {
        std::this_thread::sleep_for(std::chrono::milliseconds(ms));
        command->Execute();
    }
    int period = 0;
    Core::ICommand* command = nullptr;
};

TEST(CurveOverTimeColorMap, ScrollsWhileItRuns) {
    CTestTimers timers;
    {
        CFormulaCurve curve("x");
        CGUICurveOverTimeColorMap map(timers, curve);
        EXPECT_EQ(timers.period, 50);
        CGUICurveOverTimeColorMapDrawer& drawer = *map.GetGraphics();
        drawer.SetLowColor({0, 0, 255});
        drawer.SetHighColor({255, 0, 0});
        drawer.SetDuration(60000); // longer than the test takes, even on a slow computer
        // 60000 ms on 6000 pixels are 10 ms per pixel, so a wait of 25 ms fills at least two.
        map.SetSize({6000, 10});
        EXPECT_TRUE(map.IsTransparent());
        EXPECT_EQ(Draw(map).GetPicture(background), Picture(10, std::string(6000, '.')));

        timers.TickAfter(25);
        timers.TickAfter(25);
        EXPECT_FALSE(map.IsTransparent());
        CTestBitmap picture = Draw(map);
        EXPECT_EQ(picture.At(5999, 0), 0xFFFF0000);
        EXPECT_EQ(picture.At(5999, 9), 0xFF0000FF);
        EXPECT_EQ(picture.At(5997, 0), 0xFFFF0000);
        EXPECT_EQ(picture.At(0, 0), 0) << "no samples are that old";

        // A tick must not change the picture while the map is paused. Resuming discards the old
        // samples, so the map is transparent again.
        drawer.SetPaused(true);
        const Picture paused = Draw(map).GetPicture(0);
        timers.TickAfter(25);
        EXPECT_EQ(Draw(map).GetPicture(0), paused);
        drawer.SetPaused(false);
        EXPECT_TRUE(map.IsTransparent());

        drawer.SetVertical(true);
        map.SetSize({10, 6000});
        timers.TickAfter(25);
        timers.TickAfter(25);
        picture = Draw(map);
        EXPECT_EQ(picture.At(9, 5999), 0xFFFF0000);
        EXPECT_EQ(picture.At(0, 5999), 0xFF0000FF);
    }
    // The map was destroyed at the end of the block and must have removed its command. The timers
    // are declared outside so that they outlive it.
    EXPECT_EQ(timers.command, nullptr);
}

TEST(SampleMap, CanBeAllocatedForWidgetsOfAnySize) {
    CSampleMap map;
    const int side = GetSampleCount(1000000, 2);
    map.Reset({side, side});
    EXPECT_EQ(map.GetSize(), (Core::C2DSize{side, side})); // not empty for lack of memory
}

TEST(SampleMap, LimitsTheTotalSizeOfAllMaps) {
    const Core::C2DSize screen{7680, 4320}, small{60, 60};
    CSampleMap second;
    {
        CSampleMap first;
        EXPECT_EQ(first.LimitSize(screen), screen);
        first.Reset(screen);
        EXPECT_EQ(first.LimitSize(screen), screen) << "its own samples don't reduce its limit";
        const Core::C2DSize rest = second.LimitSize(screen);
        // The first map holds 7680 * 4320 = 33177600 samples, so a second large one gets fewer
        // than 1048576, though neither side may shrink to almost nothing. A small one of 3600
        // samples still fits unchanged.
        EXPECT_LT(rest.width * rest.height, 1 << 20);
        EXPECT_GT(std::min(rest.width, rest.height), 10);
        EXPECT_EQ(second.LimitSize(small), small);
    }
    EXPECT_EQ(second.LimitSize(screen), screen);
}

} // namespace
} // namespace Ardel::DataModel::GUIWidgets
