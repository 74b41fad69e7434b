#include "tests/SkinEngine/ui/SkinStage.h"

namespace Ardel::AppEngine {

namespace {

using GraphElementsTest = SkinStage;
using Elements3DTest = SkinStage;

const std::string model = R"(
    <PARAM id="p" max="1"/>
    <FORMULA_CURVE id="c" formula="x" x_max="1" y_max="1"/>
    <FORMULA_SURFACE id="s" formula="x*y" x_max="1" y_max="1" z_max="1"/>)";

TEST_F(GraphElementsTest, ShowTheObjectsThatTheyReferTo) {
    EXPECT_TRUE(Open(model + R"(<COLUMN>
        <RULER param_info_id="p.info" positions_count="2"/>
        <GRID y_param_info_id="p.info" width="20" height="10"/>
        <XY_CURVES_GRAPH x_curve_id="c" y_curve_id="c" width="20" height="10"/>
        <CURVE_GRID curve_id="c" width="20" height="10"/>
        <CURVE_XSCALE curve_id="c" width="20" height="10"/>
        <CURVE_YSCALE curve_id="c" width="20" height="10"/>
        <SURFACE_COLORMAP_2DPLOT surface_id="s" width="20" height="10"/>
        <CURVE_OVER_TIME_COLOR_MAP curve_id="c" width="20" height="10"/></COLUMN>)"))
        << report;
    EXPECT_EQ(report, "");

    ASSERT_TRUE(Open(model + R"(<COLUMN>
        <COLOR_SCALE param_info_id="p.info" positions_count="2" low_color="#FF0000" high_color="#0000FF"
            width="100" height="10"/>
        <CURVE_GRAPH curve_id="c" anti_alias="false" text_color="#00FF00" width="100" height="40"/></COLUMN>)",
                     R"(width="100" height="50" background_color="#FFFFFF")"))
        << report;
    EXPECT_EQ(GetRow(5), "rb");
    EXPECT_EQ(GetRow(30), "wgw");

    EXPECT_FALSE(Open("<CURVE_GRAPH/>")) << "the curve is missing";
    ASSERT_TRUE(Open("<GRID/>"));
    EXPECT_NE(report.find("GRID, not connected to any parameter information (x or y)"), std::string::npos)
        << report;
}

// Only objects that a skin uses are created. Here, it uses a single part of each, for example for a ruler.
TEST_F(GraphElementsTest, CanUseTheDescriptionOfAnyObject) {
    const std::vector<std::string> param{"info", "default", "min", "max"}, curve{"x_info", "y_info"},
        surface{"x_info", "y_info", "z_info"};
    std::string content = model;
    int count = 0;
    for (const auto& [element, parts] :
         {std::pair("PARAM", param), std::pair("FORMULA_PARAM formula=\"1\"", param),
          std::pair("CURVE", curve), std::pair("PARAM_ANIMATOR param_id=\"p\"", param),
          std::pair("FORMULA_CURVE formula=\"x\"", curve),
          std::pair("CURVE_VALUE_PARAM curve_id=\"c\" x_param_id=\"p\"", param),
          std::pair("CURVE_FROM_PARAM_OVER_TIME param_id=\"p\"", curve),
          std::pair("FORMULA_SURFACE formula=\"x\"", surface),
          std::pair("SURFACE_FROM_CURVE_OVER_TIME curve_id=\"c\"", surface)})
        for (const std::string& part : parts) {
            const std::string id = "object" + std::to_string(count++);
            content += "<" + std::string(element) + " id=\"" + id + "\"/><BOX param_id=\"" + id + "." + part +
                       "\"/>";
        }
    EXPECT_TRUE(Open(content)) << report;
}

TEST_F(GraphElementsTest, ProvideTheirPropertiesAsParameters) {
    std::string users;
    for (const char* const name : {"g.x_extra_pixels", "g.anti_alias", "g.x_zoom", "xy.x_curve.orientation",
                                   "xy.positions_count", "xy.graph_style", "t.paused", "t.y_extra_pixels"})
        users += std::string("<BOX param_id=\"") + name + "\"/>";
    ASSERT_TRUE(Open(model + users + R"(
        <CURVE_GRAPH id="g" curve_id="c" x_zoom="3" width="50" height="10"/>
        <XY_CURVES_GRAPH id="xy" x_curve_id="c" y_curve_id="c" orientation="vertical"/>
        <CURVE_OVER_TIME_COLOR_MAP id="t" curve_id="c" paused="true" y_zoom="1" z_zoom="2"
            width="10" height="20"/>)"))
        << report;
    const auto read = [this](const char* id) {
        auto* const param = skin.GetSkinModel().GetObjects().GetObject<DataModel::IConstCaptureParam>(id);
        return param ? param->GetValue() : -1;
    };
    EXPECT_EQ(read("g.x_extra_pixels"), 100);
    GetParam("g.x_zoom").SetValue(2);
    EXPECT_EQ(read("g.x_extra_pixels"), 50);
    EXPECT_EQ(read("g.anti_alias"), 1);
    EXPECT_EQ(read("xy.x_curve.orientation"), 1);
    EXPECT_EQ(read("xy.positions_count"), 1024);
    GetParam("xy.graph_style").SetValue(1);
    EXPECT_EQ(read("xy.graph_style"), 1);
    EXPECT_EQ(read("t.paused"), 1);
    EXPECT_EQ(read("t.y_extra_pixels"), 20);
}

// Each band is a curve, `sum` adds them, and `shown` limits the sum. All of them depend on `range`, so a
// single click changes every curve.
TEST_F(GraphElementsTest, AnEqualizerWith31BandsIsCorrectAfterEachChange) {
    constexpr int bands = 31;
    std::string sum;
    for (int i = 0; i < bands; ++i)
        sum += "+band" + std::to_string(i) + "(x)";
    const std::string axes = "x_max='1' y_min='-18' y_max='18' formula='";
    ASSERT_TRUE(
        Open("<PARAM id='wide' type='boolean'/><PARAM id='q' min='1' max='9' default='4'/>"
             "<FORMULA_PARAM id='range' formula='6+12*wide'/><REPEAT count='31'>"
             "<PARAM id='gain$index$' min='-1' max='1' default='0.5'/>"
             "<VARIABLE id='f' value='exp(6.9*(x-$index$/30))' override='true'/>"
             "<VARIABLE id='a' value='exp(0.0576*range*gain$index$)' override='true'/>"
             "<FORMULA_CURVE id='band$index$' " +
             axes +
             "4.343*log(((1-$f$^2)^2+($f$*$a$/q)^2)/((1-$f$^2)^2+($f$/$a$/q)^2))'/></REPEAT>"
             "<FORMULA_CURVE id='sum' " +
             axes + "0" + sum + "'/><FORMULA_CURVE id='shown' " + axes +
             "max(-18,min(18,sum(x)))'/><COLUMN><CURVE_GRAPH curve_id='shown' width='100' height='40'/>"
             "<INVISIBLE_PARAM_BUTTON param_id='wide' width='100' height='10'/></COLUMN>"))
        << report;
    EXPECT_EQ(report, "");
    const auto read = [this](const std::string& id) { return GetParam(id.c_str()).GetValue(); };
    const auto expectCorrectCurve = [&] {
        auto* const shown =
            skin.GetSkinModel().GetObjects().GetObject<DataModel::IConstCaptureCurve>("shown");
        ASSERT_NE(shown, nullptr);
        for (const double x : {0.0, 0.45, 1.0}) {
            double expected = 0;
            for (int i = 0; i < bands; ++i) {
                const double f = std::exp(6.9 * (x - i / 30.0));
                const double a =
                    std::exp(0.0576 * (read("wide") ? 18 : 6) * read("gain" + std::to_string(i)));
                const double rest = std::pow(1 - f * f, 2), q = read("q");
                expected +=
                    4.343 * std::log((rest + std::pow(f * a / q, 2)) / (rest + std::pow(f / a / q, 2)));
            }
            EXPECT_NEAR(shown->GetValue().Evaluate(x), std::clamp(expected, -18.0, 18.0), 1e-9) << x;
        }
    };
    expectCorrectCurve();
    for (const bool wide : {true, false}) {
        platform::headless::MoveMouse(50, 45);
        platform::headless::PressButton();
        platform::headless::ReleaseButton();
        platform::headless::AdvanceClock(2000); // so that the next click isn't part of a double-click
        platform::headless::RunUntilIdle();
        EXPECT_EQ(read("wide"), wide);
        expectCorrectCurve();
    }
    for (const char* const id : {"q", "gain0", "gain30"}) {
        GetParam(id).SetValue(1);
        expectCorrectCurve();
    }
}

TEST_F(Elements3DTest, RememberTheViewpoint) {
    const std::string content = R"(
        <VIEW_3D id="v" persistent_viewpoint="true" transform.rx="90" width="100" height="50"/>)";
    ASSERT_TRUE(Open(content)) << report;
    EXPECT_NEAR(GetParam("v.transform.rx").GetValue(), 90, 1e-4);
    EXPECT_EQ(GetParam("v.transform.tz").GetValue(), -2);
    GetParam("v.transform.tz").SetValue(-5);
    ASSERT_TRUE(Open(content)) << report;
    EXPECT_EQ(GetParam("v.transform.tz").GetValue(), -5);

    // While the user drags the view, the skin reports a gesture.
    platform::headless::MoveMouse(50, 25);
    platform::headless::PressButton();
    platform::headless::RunUntilIdle();
    EXPECT_TRUE(skin.GetSkinUI()->IsCaptured());
    platform::headless::ReleaseButton();
    platform::headless::RunUntilIdle();
    EXPECT_FALSE(skin.GetSkinUI()->IsCaptured());
}

// The renderer is known only when the view's window exists, long after the text was connected to its name.
TEST_F(Elements3DTest, ShowTheNameOfTheirRenderer) {
    ASSERT_TRUE(Open(R"(<COLUMN><VIEW_3D id="v" width="100" height="20"/>
        <TEXT string_id="v.renderer" text_color="#FF0000"/></COLUMN>)"))
        << report;
    const auto picture = platform::headless::Screenshot(skin.GetHandle());
    int written = 0;
    for (int y = 20; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x)
            written += (picture.At(x, y) & 0xFF0000) != 0;
    EXPECT_GT(written, 0);
}

TEST_F(Elements3DTest, AreDrawnTogetherInTheirView) {
    EXPECT_FALSE(Open(model + R"(<COLOR_SURFACE_3D surface_id="s"/><VIEW_3D><VIEW_3D/></VIEW_3D>)"));
    EXPECT_NE(report.find("Cannot create 3D Object outside of a 3D Viewer"), std::string::npos) << report;
    EXPECT_NE(report.find("Cannot instantiate a 3D viewer within another"), std::string::npos) << report;

    const std::string grid = R"(<GRID_3D opacity="0" x_param_info_id="p.info" y_param_info_id="p.info"
                                    z_param_info_id="p.info">)";
    ASSERT_TRUE(Open(model + R"(
        <BOX param_id="o.visible" width="0" height="0"/><BOX param_id="a.count" width="0" height="0"/>
        <VIEW_3D width="100" height="50">)" +
                     grid + R"(
            <COLOR_SURFACE_3D id="o" surface_id="s" low_color="#FF0000" high_color="#FF0000"
                x_position="-0.5" y_position="-0.5"/></GRID_3D>
            <COLLECTION id="a" count="2">)" +
                     grid + R"(
                <XY_CURVES_3D x_curve_id="c" y_curve_id="c" opacity="0"/></GRID_3D></COLLECTION>
        </VIEW_3D>)"))
        << report;
    const auto getMiddle = [this] {
        platform::headless::RunUntilIdle();
        return platform::headless::Screenshot(skin.GetHandle()).At(50, 25) & 0xFFFFFF;
    };
    EXPECT_EQ(getMiddle(), 0xFF0000u);
    // Removing items of the collection must not affect the surface "o", which isn't part of it.
    GetParam("a.count").SetValue(1);
    EXPECT_EQ(getMiddle(), 0xFF0000u);
    GetParam("a.count").SetValue(0);
    EXPECT_EQ(getMiddle(), 0xFF0000u);
    GetParam("o.visible").SetValue(0);
    EXPECT_EQ(getMiddle(), 0u);
}

} // namespace

} // namespace Ardel::AppEngine
