// Loads models, and checks the objects, links and formulas that result.
#include "SkinEngine/parser/LoadLimits.h"
#include "datamodel/TimerProxy.h"
#include "math/FunctionPart.h"
#include "tests/SkinEngine/model/ModelFixture.h"
#include "tests/datamodel/EventLog.h"

#include <chrono>
#include <ctime>
#include <sstream>
#include <thread>

namespace Ardel::AppEngine {
namespace {

using namespace DataModel;
using namespace DataModel::Objects;

class ModelFile : public ModelFixture {};

TEST_F(ModelFile, LinksMayComeBeforeTheObjectsThatTheyConnect) {
    ASSERT_TRUE(Load(R"(
        <PARAM_LINK from="a" to="c" formula="x*x" response_curve="exp"/>
        <PARAM_LINK from="a" to="d" formula="x*x" trigger_condition="modify"/>
        <PARAM_LINK from="a" to="n" normalized="true" reverse="true"/>
        <PARAM id="a" max="10" default="3"/> <PARAM id="c" max="100"/> <PARAM id="d" max="100"/>
        <PARAM id="n" max="1"/> <PARAM id="m" max="50"/>
        <PARAM_LINK from="a" to="m" normalized="true" formula="x*x"/>)"))
        << Complaints();
    EXPECT_EQ(Value("c"), 9);
    EXPECT_EQ(Value("d"), 0);
    Set("a", 2);
    EXPECT_EQ(Value("c"), 4);
    EXPECT_EQ(Value("d"), 4);
    EXPECT_NEAR(Value("n"), 0.8, 1e-12);
    EXPECT_NEAR(Value("m"), 2, 1e-12);
}

TEST_F(ModelFile, CreatesOnlyObjectsThatAreUsed) {
    const char* const content = R"(
        <PARAM id="unused"/> <PARAM id="stored" persistent="true"/> <PARAM id="shown" exposed="true"/>
        <PARAM id="listed"/> <PARAM id="from"/> <PARAM id="to"/> <PARAM id="in.formula"/>
        <PARAM id="x"/> <PARAM id="y"/>
        <FORMULA_CURVE id="f" formula="x*in.formula" exposed="true"/>
        <PERSISTENT_OBJECTS object_ids="listed"/> <PARAM_LINK from="from" to="to"/>
        <COLLECTION id="v" count="2"><PARAM id="$item_id$.g"/><PARAM id="$item_id$.h"/></COLLECTION>
        <COLLECTION id="w" item_name="w" count="1">
            <PARAM id="$w$.to" max="9"/><PARAM_LINK from="x" to="$w$.to"/></COLLECTION>
        <PARAM_MULTI_LINK from="v[1].g;y" to="to"/>)";
    ASSERT_TRUE(Load(content, true)) << Complaints();
    for (const char* const id :
         {"stored", "shown", "listed", "from", "to", "in.formula", "f", "v[1].g", "w[0].to", "x", "y"})
        EXPECT_TRUE(Exists(id)) << id;
    for (const char* const id : {"unused", "v[1].h", "stored.min", "alive"})
        EXPECT_FALSE(Exists(id)) << id;
    model.Clear();
    ASSERT_TRUE(Load(content)) << Complaints();
    for (const char* const id : {"unused", "v[0].h", "stored.min", "alive"})
        EXPECT_TRUE(Exists(id)) << id;
    EXPECT_EQ(Value("alive"), 1);
}

TEST_F(ModelFile, LinksPassOnThatTheModelIsDisabled) {
    ASSERT_TRUE(Load(R"(<PARAM id="lamp" max="1"/> <PARAM_LINK from="alive" to="lamp"/>)")) << Complaints();
    for (const bool enabled : {true, false, true}) {
        model.SetEnabled(enabled);
        EXPECT_EQ(Value("lamp"), enabled);
    }
}

// With variable="t", the name "x" in the formula means the object x.
TEST_F(ModelFile, FormulasCanRenameTheirVariables) {
    ASSERT_TRUE(Load(R"(<PARAM id="x" default="2" max="9"/> <PARAM id="y" default="3" max="9"/>
        <FORMULA_CURVE id="c" formula="t*x" variable="t" exposed="true"/>
        <FORMULA_SURFACE id="s" formula="t*u*y" x_variable="t" y_variable="u" exposed="true"/>)",
                     true))
        << Complaints();
    EXPECT_EQ(Get<IConstCaptureCurve>("c").GetValue().Evaluate(5), 10);
    EXPECT_EQ(Get<IConstCaptureSurface>("s").GetValue().Evaluate(5, 2), 30);
}

// Templates and variables that are declared in a collection are only known there. A file is read in two
// passes, and even the first one must not confuse T in `v` with T in `w`, or the two values of `n`.
TEST_F(ModelFile, ItemsDeclareTheirOwnTemplates) {
    ASSERT_TRUE(Load(R"(<VARIABLE id="n" value="outside"/>
        <COLLECTION id="v" count="1"><TEMPLATE id="T"><PARAM id="$id$.a"/></TEMPLATE><T id="$item_id$"/></COLLECTION>
        <COLLECTION id="w" count="1"><TEMPLATE id="T"><PARAM id="$id$.b" persistent="true"/></TEMPLATE>
            <VARIABLE id="n" value="inside"/><T id="$item_id$"/></COLLECTION>
        <PARAM id="$n$"/> <PARAM_LINK from="v[0].a" to="$n$"/>)",
                     true))
        << Complaints();
    EXPECT_TRUE(Exists("w[0].b"));
    EXPECT_TRUE(Exists("outside"));
}

TEST_F(ModelFile, ReportsAllMistakesTogether) {
    EXPECT_FALSE(Load(R"(
        <PARAM id="a"/> <PARAM id="a"/> <PARAM/> <FORMULA_PARAM id="f" formula="a"/>
        <FORMULA_PARAM id="g" formula="a+"/>
        <PARAM_LINK from="a" to="nope"/> <PARAM_LINK from="a" to="f"/> <PARAM_LINK from="a"/>
        <PARAM_LINK from="a" to="h" formula="x*"/>
        <PARAM_CONNECTION id2="a"/> <CURVE_VALUE_PARAM id="v" curve_id="nope"/>
        <ACTION id="x" type="Fly"/> <ACTION id="y"/> <COLLECTION/> <FOREACH/> <PARAM_ANIMATOR id="p" param_id=""/>
        <PARAM id="e" value_format="5s"/> <PARAM id="h" value_format="999999"/>
        <PERSISTENT_OBJECTS object_ids="ghost"/>)"));
    const std::string complaints = Complaints();
    for (const char* const text :
         {"'a' : this object identifier already exists, use another identifier.",
          "Cannot create parameter, id field is empty.", "Cannot create param, invalid formula.",
          "nope: Unknown identifier (object does not exist).",
          "f: Unknown parameter identifier (wrong object type).", ": invalid link, missing to attribute.",
          "Cannot create curve for link, invalid formula.", "PARAM_LINK:'x*' is an invalid formula.",
          ": invalid connection, missing id1 attribute.", "Cannot create curve, an id field is missing.",
          "Fly: unkown action type", "\n: unkown action type", "Cannot create collection, id field is empty.",
          "Cannot create \"foreach\" collection, collection_id field is empty.",
          "Cannot create parameter animator, id field is empty.",
          ", '5s' : Invalid value format. Using default.",
          ", '999999' : Invalid value format. Using default.",
          "ghost: cannot make object persistent (already persistent or unknown object).",
          "Fatal error: model parsing failed"})
        EXPECT_NE(complaints.find(text), std::string::npos) << text << "\nis not in:\n" << complaints;
}

TEST_F(ModelFile, WarnsAboutRecordersWithoutSource) {
    EXPECT_TRUE(Load("<CURVE_FROM_PARAM_OVER_TIME id='c'/> <SURFACE_FROM_CURVE_OVER_TIME id='s'/>"));
    EXPECT_EQ(Complaints(), "CURVE_FROM_PARAM_OVER_TIME: param_id attribute is missing.\n"
                            "SURFACE_FROM_CURVE_OVER_TIME: curve_id attribute is missing.\n");
}

TEST_F(ModelFile, DescribesParameters) {
    ASSERT_TRUE(Load(R"(
        <PARAM id="b" type="boolean"/>
        <PARAM id="e" type="enumeration" enum_values="Off;Slow;Fast" max="3" default="1"/>
        <PARAM id="n" min="-5" max="5" default="1.5" unit="dB" name="Gain" comment="Loud" value_format=".3"/>
        <CURVE id="c" x_type="enumeration" x_enum_values="A;B" x_min="1"/>)"))
        << Complaints();
    EXPECT_EQ(Get<IConstParamInfo>("b.info").GetMax(), 1);
    const auto& info = Get<IConstParamInfo>("e.info");
    EXPECT_EQ(info.GetMax(), 2);
    EXPECT_EQ(Complaints(),
              "the number of values in the enumeration list is different from specified min/max range\n");
    EXPECT_STREQ(info.GetValueToText().ValueToText(1).GetString(), "Slow");
    Get<ICaptureString>("e.enum_values").SetValue("Off;Medium");
    EXPECT_STREQ(info.GetValueToText().ValueToText(1).GetString(), "Medium");
    const auto& gain = Get<IConstParamInfo>("n.info");
    EXPECT_STREQ(gain.GetValueToText().ValueToText(1.5).GetString(), "1.500");
    EXPECT_STREQ(gain.GetUnit(), "dB");
    EXPECT_STREQ(gain.GetDescription(), "Loud");
    EXPECT_EQ(Value("n"), 1.5);
    EXPECT_EQ(Text("c.x_enum_values"), "A;B");
    EXPECT_STREQ(Get<IConstParamInfo>("c.x_info").GetValueToText().ValueToText(2).GetString(), "B");
}

TEST_F(ModelFile, ComputesObjectsFromOthers) {
    ASSERT_TRUE(Load(R"(
        <FORMULA_PARAM id="p" formula="a*b"/>
        <FORMULA_CURVE id="f" formula="shape(t)+gain*t" variable="t"/>
        <FORMULA_SURFACE id="s" formula="u-v*a" x_variable="u" y_variable="v"/>
        <CURVE_VALUE_PARAM id="cv" curve_id="f" x_param_id="a"/>
        <SURFACE_VALUE_PARAM id="sv" surface_id="s" x_param_id="b" y_param_id="a"/>
        <CURVE id="shape" y_max="9" y_default="4"/>
        <PARAM id="a" max="10" default="2"/> <PARAM id="b" max="10" default="3"/>
        <PARAM id="gain" max="10" default="5"/>)"))
        << Complaints();
    EXPECT_EQ(Value("p"), 6);
    EXPECT_EQ(Value("cv"), 14);
    EXPECT_EQ(Value("sv"), -1);
    Set("a", 3);
    EXPECT_EQ(Value("p"), 9);
    EXPECT_EQ(Value("cv"), 19);
    EXPECT_EQ(Value("sv"), -6);
}

TEST_F(ModelFile, MultiLinksCombineTheirSources) {
    ASSERT_TRUE(Load(R"(
        <PARAM id="a" max="9" default="1"/> <PARAM id="b" max="9" default="5"/>
        <PARAM id="mean" max="9"/> <PARAM id="rising" max="9"/>
        <PARAM id="in" max="1"/> <PARAM id="out" max="1"/>
        <PARAM_MULTI_LINK from="in" to="out" trigger_condition="modify" trigger_min="0.1" trigger_max="0.7"/>
        <PARAM_MULTI_LINK from="a;b" to="mean"/> <PARAM_MULTI_LINK from="a;b" to="rising" mux_function="&lt;"/>
        <STRING id="s" default="x"/> <STRING id="t" default="y"/> <STRING id="all"/>
        <STRING_MULTI_LINK from="s;t" to="all" separator=", "/>
        <CURVE id="c" y_max="9" y_default="2"/> <CURVE id="d" y_max="9" y_default="3"/> <CURVE id="product"/>
        <CURVE_MULTI_LINK from="c;d" to="product" mux_function="*"/>)"))
        << Complaints();
    EXPECT_EQ(Value("mean"), 3);
    EXPECT_EQ(Value("rising"), 1);
    EXPECT_EQ(Text("all"), "x, y");
    EXPECT_EQ(Get<ICaptureCurve>("product").GetValue().Evaluate(0), 6);
    for (const double value : {0.7, 0.1}) { // trigger_max and trigger_min themselves are in the range
        Set("in", value);
        EXPECT_EQ(Value("out"), value);
    }
    Set("in", 0.71);
    EXPECT_EQ(Value("out"), 0.1);
}

TEST_F(ModelFile, SettingsOfLinksCanBeUsedAsParameters) {
    ASSERT_TRUE(Load(R"(
        <PARAM id="a" max="10" default="2"/> <PARAM id="b" max="10"/> <PARAM id="c" max="10"/>
        <PARAM_LINK id="l" from="a" to="b" enabled="false"/>
        <PARAM_CONNECTION id="k" id1="a" id2="c"/>
        <CURVE_FROM_PARAM_OVER_TIME id="r" param_id="a" refresh_time_ms="40"/>)"))
        << Complaints();
    EXPECT_EQ(Value("b"), 0);
    EXPECT_EQ(Value("c"), 2);
    Set("l.enabled", 1);
    EXPECT_EQ(Value("b"), 2);
    Set("l.mode", 1);
    Set("b", 5);
    Set("a", 3);
    EXPECT_EQ(Value("b"), 6);
    EXPECT_EQ(Value("r.refresh_time_ms"), 40);
    EXPECT_EQ(Value("r.paused"), 0);
    EXPECT_STREQ(Get<IConstCaptureParam>("k.reverse").GetInfo().GetValueToText().ValueToText(1).GetString(),
                 "reverse");
}

TEST_F(ModelFile, DescribesTheSettingsOfObjects) {
    ASSERT_TRUE(Load(R"(
        <PARAM id="a" max="10"/> <CURVE_FROM_PARAM_OVER_TIME id="r" param_id="a" paused="true"/>
        <COLLECTION id="v" count="12" min_count="2" max_count="10"/>)"))
        << Complaints();
    const auto describe = [this](const char* id) {
        const auto& param = Get<IConstCaptureParam>(id);
        const auto& info = param.GetInfo();
        std::ostringstream text;
        text << info.GetName() << " " << info.GetMin() << " to " << info.GetMax() << info.GetUnit()
             << ", usually " << info.GetDefaultValue() << ", now "
             << info.GetValueToText().ValueToText(param.GetValue()).GetString();
        return text.str();
    };
    EXPECT_EQ(describe("r.paused"), "r.paused 0 to 1, usually 1, now paused");
    Set("r.paused", 0);
    EXPECT_EQ(describe("r.paused"), "r.paused 0 to 1, usually 1, now running");
    EXPECT_EQ(describe("r.refresh_time_ms"), "r.refresh_time_ms 0 to 1e+06ms, usually 50, now 50");
    EXPECT_EQ(describe("v.count"), "v.count 2 to 10, usually 10, now 10");

    EXPECT_EQ(describe("alive"), "alive 0 to 1, usually 0, now alive");
    CEventLog events;
    events.ListenTo(Get<IConstCaptureParam>("alive"));
    model.SetEnabled(false);
    EXPECT_EQ(Value("alive"), 0);
    EXPECT_EQ(events.Take(), "v");
}

TEST_F(ModelFile, TimedObjectsUseTheModelsTimer) {
    ASSERT_TRUE(Load(R"(
        <PARAM id="a" max="10" default="2"/> <PARAM id="b" max="10"/>
        <PARAM_ANIMATOR id="slow" param_id="a" duration_ms="30"/>
        <PARAM_ANIMATED_LINK from="a" to="b" duration_ms="0"/>
        <PARAM id="c" max="1000"/> <PARAM_ANIMATOR id="usual" param_id="c"/>
        <PARAM id="d" max="1000"/> <PARAM_ANIMATED_LINK from="usual" to="d"/>
        <CURVE_FROM_PARAM_OVER_TIME id="r" param_id="a" duration_ms="1000"/>
        <SURFACE_FROM_CURVE_OVER_TIME id="s" curve_id="r"/>)"))
        << Complaints();
    EXPECT_EQ(Value("slow"), 2);
    Set("slow", 8);
    EXPECT_LT(Value("a"), 8);
    Set("usual", 1000);
    std::this_thread::sleep_for(std::chrono::milliseconds(40));
    timer.Tick();
    for (const char* const id : {"c", "d"})
        EXPECT_GT(Value(id), 100) << id << " must reach its target within a quarter of a second";
    EXPECT_EQ(Value("a"), 8);
    EXPECT_EQ(Value("b"), 8);
    timer.Tick();
    EXPECT_EQ(Get<IConstCaptureCurve>("r").GetValue().Evaluate(0), 8);
    model.Clear();
    EXPECT_TRUE(timer.timers.empty());
}

TEST_F(ModelFile, OtherObjectsCanUseItemsThatAreRemovedAndAddedAgain) {
    ASSERT_TRUE(Load(R"(
        <PARAM id="sum" max="99"/> <PARAM id="copy" max="99"/> <PARAM id="gain" max="9" default="3"/>
        <FORMULA_PARAM id="f" formula="v[1].g*2"/>
        <PARAM_LINK from="v[1].g" to="copy"/> <PARAM_LINK from="gain" to="v[1].g"/>
        <PARAM_MULTI_LINK from="v[0].g;v[1].g" to="sum" mux_function="max"/>
        <CURVE_VALUE_PARAM id="cv" curve_id="v[1].c" x_param_id="v[1].g"/>
        <COLLECTION id="v" count="2" min_count="1">
            <PARAM id="$item_id$.g" max="9" default="1"/> <CURVE id="$item_id$.c"/></COLLECTION>
        <COLLECTION id="w" count="3"><PARAM id="$item_id$.g" max="9" default="2"/></COLLECTION>
        <FOREACH id="both" collection_id="v;w" item_name="i">
            <FORMULA_PARAM id="$i$.p" formula="$v_i$.g+$w_i$.g"/></FOREACH>)"))
        << Complaints();
    EXPECT_EQ(Value("copy"), 3);
    EXPECT_EQ(Value("f"), 6);
    EXPECT_EQ(Value("sum"), 3);
    EXPECT_EQ(Value("both.count"), 2);
    EXPECT_EQ(Value("both[1].p"), 5);

    Set("v.count", 1);
    EXPECT_FALSE(Exists("v[1].g"));
    EXPECT_FALSE(Exists("both[1].p"));
    Set("gain", 5);
    Set("v[0].g", 7);
    EXPECT_EQ(Value("f"), 6);
    EXPECT_EQ(Value("copy"), 3);
    EXPECT_EQ(Value("sum"), 7);
    EXPECT_EQ(Value("cv"), 0);
    Set("v.count", 4);
    EXPECT_EQ(Value("both.count"), 3);
    EXPECT_EQ(Value("both[2].p"), 3);
}

TEST_F(ModelFile, AppliesRefreshTimesToTheApplicationsObjects) {
    CCaptureParam source;
    CCaptureParamTimerProxy slow(source, timer), quick(source, timer);
    model.AddParam("slow", &slow, UseObject, false);
    model.AddParam("quick", &quick, UseObject, false);
    ASSERT_TRUE(Load("", false, R"(id="core" refresh_time_ms="200" quick_refresh_time="10")"))
        << Complaints();
    EXPECT_EQ(slow.GetRefreshTime(), 200);
    EXPECT_EQ(quick.GetRefreshTime(), 10);
    EXPECT_STREQ(model.GetId(), "core");
    model.Clear();
}

TEST_F(ModelFile, RunsScriptsWhenValuesChange) {
    struct CHost : IModelScriptHost {
        Core::ICommand* CreateCommand(const char* id, const char* script) override {
            called += std::string(id) + ":" + script;
            return &command;
        }
        void OnModelComplete() override { called += " complete"; }
        std::string called;
        int runs = 0;
        Core::CFunctionCommand command{[this] { ++runs; }};
    } host;
    CSkinParser parser(log);
    CSkinModelFactory factory(log, parser, model, nullptr, &host);
    ASSERT_TRUE(factory.ParseString(
        R"(<MODEL><PARAM id="a" max="9" on_value_changed_script="beep"/></MODEL>)", false));
    Set("a", 1);
    EXPECT_EQ(host.called, "a:beep complete");
    EXPECT_EQ(host.runs, 1);
    model.Clear();
}

TEST_F(ModelFile, ObjectsThatDependOnThemselvesDoNotUpdateForever) {
    for (const char* const content :
         {R"(<FORMULA_PARAM id="f" formula="g+a"/> <FORMULA_PARAM id="g" formula="f+1"/>
             <PARAM id="a" max="9"/>)",
          R"(<PARAM id="a" max="9"/> <FORMULA_PARAM id="f" formula="a+1"/> <PARAM_LINK from="f" to="a"/>)",
          R"(<CURVE id="c"/> <CURVE id="d"/> <CURVE_LINK from="c" to="d"/> <CURVE_LINK from="d" to="c"/>
             <PARAM id="a" max="9"/> <CURVE_VALUE_PARAM id="v" curve_id="c" x_param_id="v"/>
             <PARAM_LINK from="v" to="a"/>)",
          R"(<FORMULA_SURFACE id="s" formula="x+y"/> <PARAM id="a" max="9"/>
             <SURFACE_VALUE_PARAM id="v" surface_id="s" x_param_id="w" y_param_id="a"/>
             <SURFACE_VALUE_PARAM id="w" surface_id="s" x_param_id="v" y_param_id="a"/>
             <PARAM_LINK from="v" to="a"/>)",
          R"(<PARAM id="a" max="1" default="1"/> <PARAM_LINK id="l" from="a" to="l.reverse"/>)",
          R"(<PARAM id="a" max="1"/> <PARAM_CONNECTION id="k" id1="a" id2="k.reverse"/>)",
          R"(<PARAM id="a" max="1"/> <PARAM_MULTI_LINK id="m" from="a" to="n.reverse;m.reverse"/>
             <PARAM_MULTI_LINK id="n" from="a" to="m.reverse;n.reverse"/>)"}) {
        EXPECT_TRUE(Load(content)) << Complaints();
        Set("a", 5);
        Set("a", 1);
        model.Clear();
    }
}

// Some objects are created and connected even if their id is taken. They must be disconnected before the
// objects that they use are deleted.
TEST_F(ModelFile, ObjectsWhoseIdIsTakenAreDisconnectedInTime) {
    for (const char* const content :
         {R"(<COLLECTION id="k" count="1"/> <PARAM id="p"/>
             <COLLECTION id="k" count="1"><FORMULA_PARAM id="f" formula="p+1"/></COLLECTION>)",
          R"(<PARAM id="f" persistent="true"/> <FOREACH id="f" collection_id="k"/>
             <COLLECTION id="k" count="1"/>)",
          R"(<CURVE id="r"/> <CURVE_FROM_PARAM_OVER_TIME id="r" param_id="p"/> <PARAM id="p"/>)",
          R"(<PARAM id="l.mode"/> <PARAM id="l.reverse"/> <PARAM_LINK id="l" from="p" to="q"/>
             <PARAM id="p"/> <PARAM id="q"/>)"}) {
        EXPECT_FALSE(Load(content) && Complaints().empty());
        model.Clear();
        log.Clear();
    }
}

TEST_F(ModelFile, CountsOfCollectionsStayBetweenMinAndMax) {
    ASSERT_TRUE(Load(R"(<COLLECTION id="v" min_count="2" max_count="6"><PARAM id="$item_id$.a"/></COLLECTION>
        <PARAM id="n" max="50" default="3"/> <PARAM_LINK from="n" to="v.count"/>)"))
        << Complaints();
    EXPECT_EQ(Value("v.count"), 3);
    Set("n", 50);
    EXPECT_EQ(Value("v.count"), 6);
    Set("n", 0);
    EXPECT_EQ(Value("v.count"), 2);
}

TEST_F(ModelFile, AGraphOf64PointsMayBeSmoothedTwice) {
    std::string points, graph = "0";
    for (int i = 0; i < 64; ++i) {
        const std::string index = std::to_string(i);
        points += "<PARAM id='p" + index + "' max='1'/>";
        graph += "+p" + index + "*max(0,1-abs(64*x-" + index + "))";
    }
    const auto smooth = [](const std::string& f) {
        return "(" + f + "(x-1/64)+" + f + "(x)+" + f + "(x+1/64))/3";
    };
    ASSERT_TRUE(Load(points + "<FORMULA_CURVE id='graph' formula='" + graph +
                     "'/><FORMULA_CURVE id='a' formula='" + smooth("graph") +
                     "'/><FORMULA_CURVE id='b' formula='" + smooth("a") + "'/>"))
        << Complaints();
    Set("p32", 0.9);
    EXPECT_NEAR(Get<IConstCaptureCurve>("b").GetValue().Evaluate(0.5), 0.3, 1e-9);
}

// Each change builds a new curve out of the previous one. Without a limit, the curve would grow forever.
TEST_F(ModelFile, CurvesThatDependOnThemselvesStopGrowing) {
    for (const char* const content :
         {R"(<FORMULA_CURVE id="f" formula="c(x)*c(x)+a"/> <CURVE id="c"/> <CURVE_LINK from="f" to="c"/>
             <PARAM id="a" max="100"/>)",
          R"(<CURVE id="c"/> <CURVE id="d"/> <FORMULA_CURVE id="f" formula="a+x"/>
             <CURVE_MULTI_LINK from="c;d;f" to="c;d"/> <PARAM id="a" max="100"/>)"}) {
        ASSERT_TRUE(Load(content)) << Complaints();
        for (int i = 1; i <= 20; ++i)
            Set("a", i);
        const Math::CNesting nesting = Math::GetNesting(Get<IConstCaptureCurve>("c").GetValue());
        EXPECT_LE(nesting.depth, Serialization::MaxObjectDepth);
        EXPECT_LE(nesting.count, 3 * Math::CNesting::MaxCount);
        model.Clear();
    }
}

// In each of these models, a change triggers so many others that they would never end, or only after a very
// long time. They are stopped, and the rest of the model continues to work.
TEST_F(ModelFile, StopsChangesThatTriggerTooManyOthers) {
    const auto steps = [](const char* content) {
        return std::string("<REPEAT count='30'><VARIABLE id='j' formula='$index$+1' override='true'/>") +
               content + "</REPEAT>";
    };
    const std::string doubling = "<PARAM id='a0' max='1'/><PARAM_LINK from='n' to='a0'/>" +
                                 steps("<FORMULA_PARAM id='b$index$' formula='a$index$+1'/>"
                                       "<FORMULA_PARAM id='a$j$' formula='a$index$+b$index$'/>");
    const struct {
        std::string content;
        const char* read = "n";
    } models[] = {
        {"<REPEAT count='50'><PARAM_CONNECTION id1='n' id2='n' reverse='true'/></REPEAT>"},
        {doubling, "a30"},
        {"<CURVE id='c' x_max='1' y_max='1'/><REPEAT count='40'><CURVE_LINK from='c' to='c'/>"
         "<CURVE_MULTI_LINK from='c;c;c' to='c'/></REPEAT>"},
        {"<FORMULA_SURFACE id='s' formula='x+y'/><PARAM id='v0'/><PARAM_LINK from='n' to='v0'/>" +
             steps("<SURFACE_VALUE_PARAM id='v$j$' surface_id='s' x_param_id='v$index$' "
                   "y_param_id='v$index$'/>"),
         "v30"},
        {"<PARAM id='l0'/><PARAM_LINK from='n' to='l0'/><REPEAT count='5000'>"
         "<VARIABLE id='j' formula='$index$+1' override='true'/><PARAM id='l$j$' max='9'/>"
         "<PARAM_LINK from='l$index$' to='l$j$'/></REPEAT>"},
        {"<COLLECTION id='a' count='1'/><PARAM_LINK from='a.count' to='a.count' formula='x+1'/>", "a.count"},
        {"<COLLECTION id='a' count='1'/><COLLECTION id='b'/><PARAM_LINK from='a.count' to='b.count' "
         "formula='x+1'/><PARAM_LINK from='b.count' to='a.count' formula='x+1'/>",
         "a.count"},
        {"<STRING id='t' default='x'/><REPEAT count='20'><STRING_MULTI_LINK from='t;t' to='t'/></REPEAT>"},
        {"<SURFACE_FROM_CURVE_OVER_TIME id='s' curve_id='c' refresh_time_ms='1'/>"
         "<FORMULA_CURVE id='c' formula='s(1,1)'/><CURVE_VALUE_PARAM id='q' curve_id='c' x_param_id='n'/>",
         "q"},
    };
    for (const auto& [content, read] : models) {
        SCOPED_TRACE(content);
        Load("<PARAM id='n' max='9'/><FORMULA_PARAM id='twice' formula='n*2'/>" + content);
        for (const double value : {3, 4}) {
            Set("n", value);
            timer.Tick(20);
            Value(read);
        }
        EXPECT_EQ(Value("twice"), 2 * Value("n"));
        model.Clear();
    }
}

// f0 reaches f71 in an astronomical number of ways. A change must not be passed on along each of them.
TEST_F(ModelFile, ChainsOfFormulasAreCorrectAfterEachChange) {
    ASSERT_TRUE(Load(R"(<PARAM id="f0" default="1" max="9"/><FORMULA_PARAM id="f1" formula="f0"/>
        <REPEAT count="70" start="2"><VARIABLE id="a" formula="$index$-1" override="true"/>
            <VARIABLE id="b" formula="$index$-2" override="true"/>
            <FORMULA_PARAM id="f$index$" formula="f$a$+f$b$"/></REPEAT>)"))
        << Complaints();
    EXPECT_EQ(Complaints(), "");
    int notifications = 0;
    Core::CFunctionCommand listener([&] { ++notifications; });
    Get<IConstCaptureParam>("f71").GetValueChangedEvent().AddListener(listener);
    for (const double value : {2, 3}) {
        Set("f0", value);
        EXPECT_EQ(Value("f10"), 89 * value);
        EXPECT_EQ(Value("f71"), 498454011879264 * value);
    }
    EXPECT_EQ(notifications, 2);
}

// The formulas of the first model settle on a value, but the values of the other models would change forever.
TEST_F(ModelFile, WarnsIfValuesNeverSettle) {
    const std::string common = "<PARAM id='a' max='9'/><FORMULA_PARAM id='g' formula='f'/>";
    Load(common + "<FORMULA_PARAM id='f' formula='max(g,a)'/>");
    Set("a", 5);
    EXPECT_EQ(Value("g"), 5);
    EXPECT_EQ(Complaints(), "");
    for (const std::string endless :
         {"<FORMULA_PARAM id='f' formula='g+1+a'/>",
          "<PARAM id='f' max='9' default='1'/>"
          "<REPEAT count='40'><PARAM_CONNECTION id1='f' id2='f' reverse='true'/></REPEAT>"}) {
        model.Clear();
        log.Clear();
        Load(common + endless);
        EXPECT_EQ(Complaints(), std::string(CLoadLimits::TooManyChanges) + "\n") << endless;
    }
}

TEST_F(ModelFile, TruncatesTextsThatAreJoinedAgainAndAgain) {
    Load("<STRING id='t0' default='\xC3\xA4x'/><REPEAT count='30'><VARIABLE id='j' formula='$index$+1' "
         "override='true'/><STRING id='t$j$'/><STRING_MULTI_LINK from='t$index$;t$index$' "
         "to='t$j$'/></REPEAT>");
    const std::string last = Text("t30");
    EXPECT_GT(last.size(), 1'000'000u);
    EXPECT_LE(last.size(), size_t{CCaptureString::MaxLength});
}

TEST_F(ModelFile, CollectionsThatIncreaseTheirOwnCountStopGrowing) {
    EXPECT_FALSE(Load(R"(<COLLECTION id="v" count="1"><PARAM id="$item_id$.a"/></COLLECTION>
        <FORMULA_PARAM id="more" formula="n+1"/><PARAM id="n" max="1000000"/>
        <PARAM_LINK from="v.count" to="n"/><PARAM_LINK from="more" to="v.count"/>)"));
    EXPECT_NE(Complaints().find("too many elements"), std::string::npos) << Complaints();
}

// A new item may create thousands of others, so a change of the count has the same limits as loading a file.
TEST_F(ModelFile, CollectionsThatGrowLaterHaveTheLimitsOfALoad) {
    ASSERT_TRUE(Load(R"(<COLLECTION id="v"><COLLECTION id="$item_id$.s" count="4000"/></COLLECTION>)"))
        << Complaints();
    Set("v.count", 5);
    EXPECT_EQ(Value("v[1].s.count"), 4000);
    EXPECT_FALSE(Exists("v[4].s.count"));
}

// The counts never agree: 16 items on the left require 0 on the right, but these require 0 on the left.
TEST_F(ModelFile, ReportsCollectionsWhoseCountsContradictEachOther) {
    ASSERT_FALSE(Load(R"(<COLLECTION id="left" count="16"><PARAM id="$item_id$.a"/></COLLECTION>
        <COLLECTION id="right"><PARAM id="$item_id$.a"/></COLLECTION>
        <PARAM_LINK from="left.count" to="right.count" formula="16-x"/>
        <PARAM_LINK from="right.count" to="left.count"/>)"));
    EXPECT_NE(Complaints().find("too many elements"), std::string::npos) << Complaints();
}

TEST_F(ModelFile, ItemsMatchTheCountEvenIfALinkContradictsIt) {
    ASSERT_TRUE(Load(R"(<COLLECTION id="v"><PARAM id="$item_id$.a"/></COLLECTION>
        <PARAM_LINK from="v.count" to="v.count" formula="1-x" trigger_condition="modify"/>)"))
        << Complaints();
    Set("v.count", 1);
    EXPECT_EQ(Exists("v[0].a"), Value("v.count") == 1);
}

// The link in v[1] reduces the count, which removes v[1] while its link is still running. The item is
// therefore deleted later, by RunPosted.
TEST_F(ModelFile, ItemsCanRemoveThemselves) {
    ASSERT_TRUE(Load(R"(
        <COLLECTION id="v" count="2"><PARAM id="$item_id$.left" max="9" default="2"/>
            <PARAM_LINK from="$item_id$.left" to="v.count" trigger_condition="modify"/>
            <CURVE_FROM_PARAM_OVER_TIME id="$item_id$.r" param_id="$item_id$.left"/></COLLECTION>)"))
        << Complaints();
    Set("v[1].left", 1);
    EXPECT_EQ(Value("v.count"), 1);
    EXPECT_TRUE(Exists("v[0].left"));
    EXPECT_FALSE(Exists("v[1].left"));
    EXPECT_EQ(timer.timers.size(), 2u);
    invoker.RunPosted();
    EXPECT_EQ(timer.timers.size(), 1u);
}

TEST_F(ModelFile, CreatesActions) {
    const char* const content = R"(
        <FUNCTION_INVOKE_ACTION id="manual" function="OpenUrl" arg_url="'manual.pdf'"/>
        <FUNCTION_INVOKE_ACTION id="page" function="OpenUrl" arg_url="address"/>
        <STRING id="address"/> <EXPOSED_OBJECTS object_ids="manual;page"/>)";
    ASSERT_TRUE(Load(content, true)) << Complaints();
    EXPECT_TRUE(Get<IConstAction>("manual").IsEnabled());
    EXPECT_TRUE(Exists("address"));
    EXPECT_FALSE(Load(R"(<FUNCTION_INVOKE_ACTION id="x" function="Format" arg_url="'c'"/>)"));
    EXPECT_NE(Complaints().find("Format: unkown function"), std::string::npos);
}

TEST_F(ModelFile, LoadTimeDoesNotGrowQuadratically) {
    const auto load = [this](int count) {
        std::string content;
        for (int i = 0; i < count; ++i) {
            const std::string id = "p" + std::to_string(i);
            content += "<PARAM id=\"" + id + "\"/>";
            if (i % 2 == 1)
                content += "<PARAM_LINK from=\"p" + std::to_string(i - 1) + "\" to=\"" + id + "\"/>";
        }
        const std::clock_t start = std::clock(); // CPU time, which other processes don't affect
        EXPECT_TRUE(Load(content, true)) << Complaints();
        model.Clear();
        return static_cast<double>(std::clock() - start);
    };
    const double few = load(1000);
    EXPECT_LT(load(8000), 32 * few);
}

} // namespace
} // namespace Ardel::AppEngine
