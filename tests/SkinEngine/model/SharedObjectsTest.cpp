/*
 * Tests how a second model, `user`, works with the objects that the fixture's `model` exposes
 * under the prefix of its id. ImportExposedObjects shares the objects themselves, while
 * CreateMTProxies adds proxies, which see a change of the model only after userInvoker has run its
 * posted calls. The loops over `onOwnThread` take the same steps with both functions, so links
 * must behave alike in either case. They end with user.Clear(), as the next round adds the same
 * names again.
 */
#include "SkinEngine/model/SharedObjects.h"

#include "SkinEngine/model/ModelFile.h"
#include "tests/SkinEngine/model/ModelFixture.h"
#include "tests/SkinEngine/parser/Diary.h"

namespace Ardel::AppEngine {

using namespace DataModel;

// ModelFixture::model exposes objects, and the model `user` uses them.
class SharedObjects : public ModelFixture {
protected:
    // The id 'shared' in the last argument becomes the prefix in `user`. `own` is the one object
    // here that isn't exposed. Tests that need other objects clear the model and load it again
    // under the id 'song'.
    void SetUp() override {
        ASSERT_TRUE(Load(R"(<PARAM id="gain" max="9" default="2" exposed="true"/>
            <STRING id="name" default="hi" exposed="true"/> <CURVE id="shape" exposed="true"/>
            <FORMULA_PARAM id="twice" formula="gain*2" exposed="true"/> <PARAM id="own"/>)",
                         false, "id='shared'"))
            << Complaints();
    }
    bool Has(const char* id) { return user.GetObjects().FindObject(id) != nullptr; }

    // `user` gets pointers to the invoker and the log. Members are destroyed in reverse order, so
    // it must stay below both.
    System::CManualInvoker userInvoker;
    CoreUtilities::CMemMessageLog userLog;
    CSkinModel user{&timer, &userInvoker, &userLog};
    // With this filter, only exposed objects whose names were added are taken over. A null pointer
    // in its place means that there is no filter.
    CSkinModelExposure used;
};

TEST_F(SharedObjects, HaveTheIdOfTheirModelAsPrefix) {
    used.AddUsedName("shared.gain");
    EXPECT_TRUE(ImportExposedObjects(user, model, &used));
    EXPECT_EQ(user.GetObjects().FindObject("shared.gain"), model.GetObjects().FindObject("gain"));
    EXPECT_FALSE(Has("shared.name") || Has("shared.own"));
    // One name that is already taken makes the result false, but the import goes on with the
    // others: `name` is there afterwards.
    EXPECT_FALSE(ImportExposedObjects(user, model, nullptr)) << "shared.gain has already been imported";
    EXPECT_TRUE(Has("shared.name"));

    Objects::CCaptureParam own;
    user.AddParam("own", &own, UseObject, false);
    // Only what came from `model` goes. The parameter that `user` added itself stays, and the
    // model keeps its own objects.
    RemoveModelObjects(user, model);
    EXPECT_FALSE(Has("shared.gain") || Has("shared.name"));
    EXPECT_TRUE(Has("own"));
    EXPECT_TRUE(Exists("gain"));
}

TEST_F(SharedObjects, AreUsedThroughProxiesOnOtherThreads) {
    for (const char* name : {"shared.gain", "shared.gain.info", "shared.name", "shared.twice"})
        used.AddUsedName(name);
    EXPECT_TRUE(CreateMTProxies(user, model, &used));
    EXPECT_FALSE(Has("shared.shape"));
    EXPECT_TRUE(Has("shared.gain.info"));
    EXPECT_STREQ(user.GetObjects().GetObject<ICaptureString>("shared.name")->GetValue(), "hi");
    EXPECT_EQ(user.GetObjects().GetObject<ICaptureParam>("shared.twice"), nullptr)
        << "the result of a formula is read-only";
    auto& gain = *user.GetObjects().GetObject<ICaptureParam>("shared.gain");
    // Writing through the proxy reaches the model without a run of userInvoker. The other way, the
    // proxy keeps its 3 until the posted change has run, and `twice` then shows 4*2 = 8.
    gain.SetValue(3);
    EXPECT_EQ(Value("gain"), 3);
    Set("gain", 4);
    EXPECT_EQ(gain.GetValue(), 3);
    userInvoker.RunPosted();
    EXPECT_EQ(gain.GetValue(), 4);
    EXPECT_EQ(user.GetObjects().GetObject<IConstCaptureParam>("shared.twice")->GetValue(), 8);
    user.Clear();
}

// A removed item is deleted when its thread is idle (RunPosted). The link in `user` must be disconnected
// first.
TEST_F(SharedObjects, CanBeRemovedAndAddedAgainWhileALinkUsesThem) {
    model.Clear();
    ASSERT_TRUE(
        Load(R"(<COLLECTION id="k" count="1"><PARAM id="$item_id$.p" max="9" default="1"/></COLLECTION>
                        <EXPOSED_OBJECTS object_ids="k.count;k[1].p"/>)",
             false, "id='song'"))
        << Complaints();
    // The invoker of the model runs first, so that whatever it posts to the other thread is still
    // handled in the same step.
    const auto setCount = [this](double count) {
        Set("k.count", count);
        invoker.RunPosted();
        userInvoker.RunPosted();
    };
    const auto parse = [this](const char* text) {
        CSkinParser parser(userLog);
        return CSkinModelFactory(userLog, parser, user).ParseString(text, false);
    };
    const char* const text = "<MODEL><PARAM id='n' max='9'/><PARAM_LINK from='n' to='song.k[1].p'/></MODEL>";
    const auto set = [this](double value) {
        user.GetObjects().GetObject<ICaptureParam>("n")->SetValue(value);
    };

    for (const bool onOwnThread : {false, true}) {
        // With a count of 1 there is only k[0], so the link is parsed while its target k[1].p
        // doesn't exist yet.
        setCount(1);
        ASSERT_TRUE((onOwnThread ? CreateMTProxies : ImportExposedObjects)(user, model, nullptr));
        EXPECT_TRUE(parse(text)) << "the item k[1] may be created later";
        EXPECT_FALSE(parse("<MODEL><PARAM_LINK from='n' to='song.k[2].p'/></MODEL>")) << "it isn't exposed";
        setCount(2);
        for (const double value : {2, 3}) {
            set(value);
            EXPECT_EQ(Value("k[1].p"), value);
            // The target disappears while `n` goes to 4. When the item is created again, the link
            // must pass on that 4 in place of the default 1. The second value shows that the link
            // survives such a cycle.
            setCount(1);
            set(4);
            setCount(2);
            EXPECT_EQ(Value("k[1].p"), 4);
        }
        user.Clear();
    }
}

// The second item is removed and created again. Meanwhile, the link must not use its last value.
TEST_F(SharedObjects, LinksLeaveOutRemovedItems) {
    model.Clear();
    ASSERT_TRUE(
        Load(R"(<COLLECTION id="k" count="2"><PARAM id="$item_id$.p" max="9" default="1"/></COLLECTION>
                        <EXPOSED_OBJECTS object_ids="k.count;k[0].p;k[1].p"/>)",
             false, "id='song'"))
        << Complaints();
    for (const bool onOwnThread : {false, true}) {
        ASSERT_TRUE((onOwnThread ? CreateMTProxies : ImportExposedObjects)(user, model, nullptr));
        CSkinParser parser(userLog);
        ASSERT_TRUE(CSkinModelFactory(userLog, parser, user)
                        .ParseString(R"(<MODEL><PARAM id="loudest" max="9"/> <PARAM_MULTI_LINK
                            from="song.k[0].p;song.k[1].p" to="loudest" mux_function="max"/></MODEL>)",
                                     false));
        auto& result = *user.GetObjects().GetObject<ICaptureParam>("loudest");
        const auto expectLoudest = [&](const char* changed, double value, double loudest) {
            Set(changed, value);
            invoker.RunPosted();
            userInvoker.RunPosted();
            EXPECT_EQ(result.GetValue(), loudest);
        };
        // k[0].p stays at 1. The maximum is 5 while k[1].p has 5, drops to 1 when that item goes,
        // and remains 1 when it returns with its default. The second round needs a link that was
        // connected to the new item.
        for (int round = 0; round < 2; ++round) {
            expectLoudest("k[1].p", 5, 5);
            expectLoudest("k.count", 1, 1);
            expectLoudest("k.count", 2, 1);
        }
        expectLoudest("k[0].p", 5, 5);
        expectLoudest("k.count", 0, 5); // not 1, the level of the other item, which is removed as well
        expectLoudest("k.count", 2, 1);

        // If the user holds the removed item, the change that this causes belongs to the gesture.
        double valueAtEnd = 0;
        Core::CFunctionCommand gestureEnded([&] { valueAtEnd = result.GetValue(); });
        result.GetEndCaptureEvent().AddListener(gestureEnded);
        user.GetObjects().GetObject<ICaptureParam>("song.k[1].p")->BeginCapture();
        expectLoudest("k[1].p", 5, 5);
        expectLoudest("k.count", 1, 1);
        // The end of the gesture must come after the change. If it came first, the listener would
        // have recorded 5.
        EXPECT_EQ(valueAtEnd, 1);
        result.GetEndCaptureEvent().RemoveListener(&gestureEnded);
        expectLoudest("k.count", 2, 1);
        user.Clear();
    }
}

// The model removes an item, sets "base" to 8 and creates an item with the value 7. The last value must win.
TEST_F(SharedObjects, ChangesArriveInTheirOrder) {
    model.Clear();
    ASSERT_TRUE(Load(R"(<PARAM id="scene" max="1"/> <PARAM id="base" max="9"/>
        <COLLECTION id="old"><PARAM id="$item_id$.p" max="9"/></COLLECTION>
        <COLLECTION id="new"><PARAM id="$item_id$.p" max="9" default="7"/></COLLECTION>
        <PARAM_LINK from="scene" to="old.count" formula="1-x"/>
        <PARAM_LINK from="scene" to="base" formula="8*x"/>
        <PARAM_LINK from="scene" to="new.count"/>
        <EXPOSED_OBJECTS object_ids="base;old[0].p;new[0].p"/>)",
                     false, "id='song'"))
        << Complaints();
    const char* const text = R"(<MODEL><PARAM id="last" max="9"/>
        <PARAM_LINK from="song.base" to="last"/> <PARAM_LINK from="song.new[0].p" to="last"/></MODEL>)";
    for (const bool onOwnThread : {false, true}) {
        // Scene 0 gives old.count = 1-0 = 1 and new.count = 0. Scene 1 turns them into 0 and 1 and
        // sets `base` to 8*1 = 8.
        Set("scene", 0);
        ASSERT_TRUE((onOwnThread ? CreateMTProxies : ImportExposedObjects)(user, model, nullptr));
        CSkinParser parser(userLog);
        ASSERT_TRUE(CSkinModelFactory(userLog, parser, user).ParseString(text, false));
        Set("scene", 1);
        userInvoker.RunPosted();
        // If the change of `base` came after the new item, `last` would end at 8.
        EXPECT_EQ(user.GetObjects().GetObject<ICaptureParam>("last")->GetValue(), 7);
        user.Clear();
    }
}

TEST_F(SharedObjects, ProxyFactoryProvidesStringsOnly) {
    CAppNamedObjectsMTProxyFactory factory(model, nullptr);
    const auto name = factory.Create<ICaptureString>("name");
    ASSERT_TRUE(name);
    name->SetValue("there");
    EXPECT_EQ(Text("name"), "there");
    EXPECT_STREQ(factory.Create<IConstCaptureString>("name")->GetValue(), "there");
    // The result is null for a parameter, even if a string is asked for, and for an unknown name.
    EXPECT_FALSE(factory.Create<ICaptureParam>("gain"));
    EXPECT_FALSE(factory.Create<ICaptureString>("gain"));
    EXPECT_FALSE(factory.Create<ICaptureString>("none"));
}

TEST_F(SharedObjects, LoadsModelsFromFiles) {
    const CTestFolder folder;
    const std::string file = folder.Write(
        "own.model", "<MODEL id='m'><PARAM id='a' max='9' persistent='true'/><PARAM id='b'/></MODEL>");
    EXPECT_TRUE(LoadModelFile(file.c_str(), user, userLog));
    EXPECT_TRUE(Has("a"));
    EXPECT_FALSE(LoadModelFile((file + "x").c_str(), user, userLog));
}

} // namespace Ardel::AppEngine
