#include "datamodel/MTProxy.h"
#include "datamodel/links/CaptureParamLink.h"
#include "tests/SkinEngine/model/ModelFixture.h"

#include <limits>

namespace Ardel::AppEngine {
namespace {

using namespace DataModel;
using namespace DataModel::Objects;

TEST(SkinModelExposure, KnowsWhichPartsOfAnObjectASkinUses) {
    CSkinModelExposure names;
    EXPECT_EQ(names.GetParamUsage("gain"), 0);
    for (const char* const name : {"gain", "gain.max", "spectrum.y_info", "voices[*].*"})
        names.AddUsedName(name);
    EXPECT_EQ(names.GetParamUsage("gain"), UseObject | UseMax);
    EXPECT_EQ(names.GetParamUsage("Gain"), 0);
    EXPECT_EQ(names.GetCurveUsage("spectrum"), UseInfo);
    EXPECT_EQ(names.GetParamUsage("voices[12].gain"), UseAll);
    EXPECT_EQ(names.GetSurfaceUsage("voices[0].s"), UseObject | UseInfo);
    EXPECT_EQ(names.GetStringUsage("voices"), 0);
}

class SkinModel : public ModelFixture {
protected:
    SkinModel() {
        param.GetInfo().CopyFrom(CParamInfo(ParamContinuous, 0, 10, 3, "Gain", "dB", ""));
        param.SetValue(4);
    }
    CCaptureParam param; // destroyed before the model, so tests that add it must clear the model
    int changes = 0;
    Core::CFunctionCommand count{[this] { ++changes; }};
};

TEST_F(SkinModel, AddsOnlyThePartsOfAnObjectThatAreUsed) {
    EXPECT_TRUE(model.AddParam("a", &param, UseObject | UseMin, false));
    EXPECT_TRUE(model.AddParam("b", &param, 0, false));
    EXPECT_TRUE(Exists("a") && Exists("a.min"));
    EXPECT_FALSE(Exists("a.info") || Exists("a.max") || Exists("b"));
    EXPECT_FALSE(model.AddParam("a", &param, UseAll, false));
    EXPECT_FALSE(Exists("a.max"));
    model.Clear();
}

TEST_F(SkinModel, LimitsOfAParameterAreParameters) {
    model.AddParam("own", &param, UseAll, false);
    model.AddParam("shown", static_cast<IConstCaptureParam*>(&param), UseAll, false);
    EXPECT_EQ(Value("own.default"), 3);
    EXPECT_EQ(Value("shown.max"), 10);
    EXPECT_STREQ(Get<IConstCaptureParam>("shown.max").GetInfo().GetName(), "Gain Max");
    EXPECT_EQ(Get<IConstCaptureParam>("shown.max").GetInfo().GetMin(), 10);
    EXPECT_EQ(Get<IConstCaptureParam>("own.max").GetInfo().GetMax(), std::numeric_limits<double>::max());
    EXPECT_FALSE(model.GetObjects().Find<ICaptureParam>("shown"));
    EXPECT_FALSE(model.GetObjects().Find<ICaptureParam>("shown.max"));

    Get<IConstCaptureParam>("shown.max").GetValueChangedEvent().AddListener(count);
    Set("own.max", 2);
    EXPECT_EQ(param.GetInfo().GetMax(), 2);
    EXPECT_EQ(param.GetValue(), 2);
    EXPECT_EQ(Value("shown.max"), 2);
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(Get<IConstParamInfo>("own.info").GetMax(), 2);
    model.Clear();
}

// "a.min" and the other limits listen to the parameter's description, so they must be deleted before it.
TEST_F(SkinModel, DeletesTheNewestObjectsFirst) {
    auto* const owned = new CCaptureParam;
    EXPECT_TRUE(model.AddParam("a", owned, UseAll, true));
    EXPECT_FALSE(model.AddParam("a", new CCaptureParam, UseAll, true)); // its memory must not leak
    model.Clear();
    EXPECT_FALSE(Exists("a"));
}

TEST_F(SkinModel, ReportsChangesOfPersistentObjects) {
    model.AddParam("a", &param, UseObject, false);
    CCaptureParam other;
    other.GetInfo().SetMax(1);
    model.AddParam("b", &other, UseObject, false);
    int flagged = 0;
    Core::CFunctionCommand countFlagged([&] { ++flagged; });
    model.GetStateChangedEvent().AddListener(count);
    model.GetFlaggedChangeEvent().AddListener(countFlagged);
    EXPECT_TRUE(model.MakePersistent("a", true));
    EXPECT_TRUE(model.MakePersistent("b", false));
    EXPECT_FALSE(model.MakePersistent("a", true));
    EXPECT_FALSE(model.MakePersistent("nope", true));
    param.SetValue(1);
    other.SetValue(1);
    EXPECT_EQ(changes, 2);
    EXPECT_EQ(flagged, 1);

    EXPECT_TRUE(model.ExposeObject("a"));
    EXPECT_FALSE(model.ExposeObject("a"));
    model.RemoveObject("a");
    param.SetValue(2);
    EXPECT_EQ(changes, 2);
    EXPECT_FALSE(Exists("a") || model.GetPersistentObjects().FindObject("a") ||
                 model.GetExposedObjects().FindObject("a"));
    model.Clear();
}

TEST_F(SkinModel, LinksArePausedWhileTheModelIsDisabled) {
    CCaptureParam target;
    target.GetInfo().SetMax(10);
    auto* const link = new CCaptureParamLink;
    model.AddLink({link}, true);
    link->SetEnabled(true);
    link->SetSource(&param);
    link->SetDestination(&target);
    EXPECT_EQ(target.GetValue(), 0);
    model.GetEnableChangedEvent().AddListener(count);
    model.SetEnabled(true);
    model.SetEnabled(true);
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(target.GetValue(), 4);
    model.SetEnabled(false);
    param.SetValue(5);
    EXPECT_EQ(target.GetValue(), 4);
    model.SetEnabled(true);
    EXPECT_EQ(target.GetValue(), 5);
    model.Clear();
}

TEST_F(SkinModel, PlaceholdersDescribeWhatIsMissing) {
    EXPECT_EQ(model.GetNotFoundParam().GetInfo().GetMax(), 0);
    EXPECT_STREQ(model.GetNotFoundParam().GetInfo().GetDescription(), "Parameter not found");
    EXPECT_STREQ(model.GetNotFoundParam().GetInfo().GetUnit(), "?");
    EXPECT_STREQ(model.GetNotFoundSurface().GetInfo().GetZParamInfo().GetName(), "?");
    EXPECT_STREQ(model.GetNotFoundString().GetValue(), "?");
    EXPECT_STREQ(model.GetNotFoundAction().GetInfo().GetDescription(), "Action not found");
}

} // namespace
} // namespace Ardel::AppEngine
