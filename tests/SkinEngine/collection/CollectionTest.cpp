#include "tests/SkinEngine/model/ModelFixture.h"
#include "tests/SkinEngine/parser/Diary.h"

namespace Ardel::AppEngine {

namespace {

// Records calls: "(2" and ")" for the begin and end of a change of the count by 2, "+0" for the creation of
// item 0 with its parameters, "x0" for its disconnection and "-0" for its deletion.
struct CRecordingItemFactory : ISkinCollectionItemFactory {
    struct CItem : ISkinCollectionItem {
        std::string& diary;
        int index;
        CItem(std::string& diary, int index) : diary(diary), index(index) {}
        void Disconnect() override { diary += "x" + std::to_string(index) + " "; }
    };

    std::string& diary;
    std::vector<std::unique_ptr<CItem>> items;
    std::function<void()> onCreate = [] {};

    explicit CRecordingItemFactory(std::string& diary) : diary(diary) {}
    int32_t GetCount() const override { return static_cast<int32_t>(items.size()); }
    void BeginResize(int delta) override {
        diary += "(" + std::to_string(delta) + " ";
        if (delta > 0) items.resize(items.size() + delta);
    }
    void CreateItem(int index, const Containers::IConstNamedAttributes& parameters) override {
        diary += "+" + std::to_string(index) + CDiary::Print(parameters) + " ";
        items[index] = std::make_unique<CItem>(diary, index);
        onCreate();
    }
    void DeleteItem(int index) override {
        diary += "-" + std::to_string(index) + " ";
        items[index] = nullptr;
    }
    ISkinCollectionItem* GetItem(int index) override { return items[index].get(); }
    void EndResize(int delta) override {
        diary += ") ";
        if (delta < 0) items.resize(items.size() + delta);
    }
};

struct CRecordedCalls {
    std::string diary;
    std::string Take() { return std::exchange(diary, ""); }
};

} // namespace

TEST(SkinCollection, CreatesAndDeletesTheLastItems) {
    CRecordedCalls calls;
    {
        CSkinCollection knobs("knobs");
        knobs.SetCount(2);
        EXPECT_EQ(calls.Take(), "");
        knobs.SetItemFactory(std::make_unique<CRecordingItemFactory>(calls.diary));
        EXPECT_EQ(calls.Take(), "(2 +0 item_id=knobs[0] +1 item_id=knobs[1] ) ");
        knobs.SetItemName("k");
        knobs.SetCount(4);
        EXPECT_EQ(calls.Take(), "(2 +2 k=knobs[2] +3 k=knobs[3] ) ");
        knobs.SetCount(4);
        EXPECT_EQ(calls.Take(), "");
        knobs.SetCount(2);
        EXPECT_EQ(calls.Take(), "(-2 x2 x3 -2 -3 ) ");
        knobs.SetCount(-5);
        EXPECT_EQ(knobs.GetCount(), 0);
        knobs.SetCount(1);
        calls.Take();
    }
    EXPECT_EQ(calls.Take(), "(-1 x0 -0 ) ");
}

TEST(SkinCollection, AnItemMayChangeTheCountWhileItIsCreated) {
    CRecordedCalls calls;
    CSkinCollection knobs("k");
    auto factory = std::make_unique<CRecordingItemFactory>(calls.diary);
    factory->onCreate = [&] { knobs.SetCount(1); };
    knobs.SetItemFactory(std::move(factory));
    knobs.SetCount(3);
    EXPECT_EQ(knobs.GetCount(), 1);
    EXPECT_EQ(calls.Take(), "(3 +0 item_id=k[0] +1 item_id=k[1] +2 item_id=k[2] ) (-2 x1 x2 -1 -2 ) ");
}

TEST(SkinCollection, ForEachHasTheCountOfItsSmallestCollection) {
    CRecordedCalls calls;
    std::string ignored;
    CSkinCollection a("a"), b("b");
    a.SetItemFactory(std::make_unique<CRecordingItemFactory>(calls.diary));
    a.SetCount(3);
    b.SetCount(2);
    b.SetItemFactory(std::make_unique<CRecordingItemFactory>(ignored));
    CForEachSkinCollection both("");
    both.SetItemFactory(std::make_unique<CRecordingItemFactory>(calls.diary));
    calls.Take();
    both.AddCollection("b", b);
    EXPECT_EQ(calls.Take(), "(2 +0 b_item_id=b[0] item_id=[0] +1 b_item_id=b[1] item_id=[1] ) ");
    both.AddCollection("a", a);
    b.SetCount(4);
    EXPECT_EQ(calls.Take(), "(1 +2 a_item_id=a[2] b_item_id=b[2] item_id=[2] ) ");
    a.SetCount(2);
    EXPECT_EQ(calls.Take(), "x2 (-1 x2 -2 ) (-1 x2 -2 ) ") << "the item of FOREACH is disconnected first";
    both.RemoveCollection("a");
    EXPECT_EQ(both.GetCount(), 4);
    both.Disconnect();
    b.SetCount(0);
    EXPECT_EQ(both.GetCount(), 4) << "after Disconnect, the count no longer changes";
}

using ModelCollection = ModelFixture;

TEST_F(ModelCollection, RemovedItemsDeleteOnlyTheirOwnObjects) {
    EXPECT_FALSE(Load(R"(<PARAM id="v[1].a" max="9" default="1"/> <COLLECTION id="v" count="1">
        <PARAM id="$item_id$.a"/><PARAM id="same"/></COLLECTION>
        <PARAM_LINK from="v[0].a" to="missing"/>)"));
    Get<DataModel::ICollection>("v").SetCount(3);
    EXPECT_TRUE(Exists("v[2].a"));
    Get<DataModel::ICollection>("v").SetCount(1);
    EXPECT_FALSE(Exists("v[2].a"));
    EXPECT_EQ(Value("v[1].a"), 1);
    EXPECT_TRUE(Exists("same"));
}

// Links may change an object of an item. While the item doesn't exist, they must do nothing.
TEST_F(ModelCollection, ItemsThatLinksChangeMayBeRemoved) {
    constexpr const char* links[] = {R"(PARAM_LINK from="p" to)", R"(PARAM_LINK mode="diff" from="p" to)",
                                     R"(PARAM_MULTI_LINK from="p" to)",
                                     R"(PARAM_ANIMATED_LINK duration_ms="0" from="p" to)",
                                     R"(PARAM_CONNECTION id1="p" id2)"};
    for (const std::string link : links) {
        SCOPED_TRACE(link);
        ASSERT_TRUE(Load(R"(<PARAM id="p" max="9"/> <COLLECTION id="v" count="1">
            <PARAM id="$item_id$.a" max="9"/></COLLECTION> <)" +
                         link + R"(="v[0].a"/>)"))
            << Complaints();
        for (const int count : {1, 0, 1}) {
            Set("v.count", count);
            auto& param = Get<DataModel::ICaptureParam>("p");
            param.BeginCapture();
            param.SetValue(param.GetValue() + 1);
            param.EndCapture();
            timer.Tick(20);
            if (count > 0) {
                EXPECT_GT(Value("v[0].a"), 0);
            }
        }
        model.Clear();
    }
}

// The links name the items in reverse order. They keep this order when an item is created again.
TEST_F(ModelCollection, LinksThatCombineItemsLeaveOutRemovedOnes) {
    ASSERT_TRUE(Load(R"(<COLLECTION id="v" count="2"><PARAM id="$item_id$.a" max="9" default="1"/>
            <STRING id="$item_id$.name" default="$item_id$"/><CURVE id="$item_id$.c" y_max="9" y_default="2"/>
        </COLLECTION>
        <PARAM id="loudest" max="9"/> <STRING id="names"/> <CURVE id="sum" y_max="99"/>
        <PARAM_MULTI_LINK from="v[1].a;v[0].a" to="loudest" mux_function="max"/>
        <STRING_MULTI_LINK from="v[1].name;v[0].name" to="names" separator=" "/>
        <CURVE_MULTI_LINK from="v[1].c;v[0].c" to="sum" mux_function="+"/>)"))
        << Complaints();
    Set("v[1].a", 5);
    const auto check = [this](int count, double loudest, const char* names, double sum) {
        Set("v.count", count);
        EXPECT_EQ(Value("loudest"), loudest);
        EXPECT_EQ(Text("names"), names);
        EXPECT_EQ(Get<DataModel::ICaptureCurve>("sum").GetValue().Evaluate(0), sum);
    };
    check(2, 5, "v[1] v[0]", 4);
    check(1, 1, "v[0]", 2);
    check(2, 1, "v[1] v[0]", 4);
    Set("v[0].a", 5);
    check(0, 5, "", 0); // not 1, the level of v[1], which is removed as well
    check(2, 1, "v[1] v[0]", 4);
    model.DisconnectAll();
    EXPECT_EQ(Text("names"), "v[1] v[0]") << "when everything is removed, nothing changes";
}

TEST_F(ModelCollection, ALinkThatRemovesItsOwnItemStops) {
    ASSERT_TRUE(Load(R"(<PARAM id="next" max="9"/> <COLLECTION id="v" count="5">
        <PARAM id="$item_id$.a" max="9" default="5"/>
        <PARAM_MULTI_LINK from="$item_id$.a" to="v.count;next"/></COLLECTION>)"))
        << Complaints();
    Get<DataModel::ICaptureParam>("v[3].a").BeginCapture();
    EXPECT_TRUE(Get<DataModel::ICaptureParam>("next").IsCaptured());
    Set("v[3].a", 2);
    EXPECT_EQ(Value("v.count"), 2);
    EXPECT_EQ(Value("next"), 5);
    EXPECT_FALSE(Get<DataModel::ICaptureParam>("next").IsCaptured());
    Set("v[1].a", 3);
    EXPECT_EQ(Value("next"), 3) << "the links of other items still work";
}

TEST_F(ModelCollection, ALinkThatRemovesADestinationStillWritesTheOthers) {
    ASSERT_TRUE(Load(R"(<PARAM id="n" max="9" default="5"/> <PARAM id="x" max="9"/> <PARAM id="y" max="9"/>
        <COLLECTION id="v" count="5"><PARAM id="$item_id$.a" max="9"/></COLLECTION>
        <PARAM_MULTI_LINK from="n" to="v[1].a;v.count;x;y"/>)"))
        << Complaints();
    for (const int count : {5, 1, 3}) {
        Set("n", count);
        EXPECT_EQ(Value("v.count"), count);
        EXPECT_EQ(Value("x"), count);
        EXPECT_EQ(Value("y"), count);
    }
}

// Each new item reads the included file, even if the parser that has loaded main.xml no longer exists.
TEST_F(ModelCollection, ItemsIncludeFiles) {
    const CTestFolder folder;
    const std::string main =
        folder.Write("main.xml", "<MODEL><COLLECTION id='v'><VARIABLE id='i' value='$item_id$'/>"
                                 "<INCLUDE file='item.xml'/></COLLECTION></MODEL>");
    folder.Write("item.xml", "<PARAM id='$i$.a' max='1' default='0.5'/>");
    {
        CSkinParser parser(log);
        CSkinModelFactory factory(log, parser, model);
        ASSERT_TRUE(factory.ParseFile(main.c_str(), false)) << Complaints();
    }
    Get<DataModel::ICollection>("v").SetCount(2);
    EXPECT_EQ(Value("v[1].a"), 0.5);
}

// The new item o[0].c[0] contains a link that sets o.count to 0. This removes o[0], while o[0].c[0] is still
// being created. The link must be disconnected all the same, or the parameter "none" would change o.count.
TEST_F(ModelCollection, ItemsCanRemoveTheItemThatContainsThem) {
    ASSERT_TRUE(Load(R"(<PARAM id="none"/> <PARAM id="n" max="1"/> <COLLECTION id="o" item_name="i" count="1">
        <COLLECTION id="$i$.c" item_name="j"><PARAM_LINK from="none" to="o.count"/></COLLECTION>
        <PARAM_LINK from="n" to="$i$.c.count"/></COLLECTION>)"))
        << Complaints();
    Set("n", 1);
    EXPECT_EQ(Value("o.count"), 0);
    Set("none", 1);
    EXPECT_EQ(Value("o.count"), 0);
}

TEST_F(ModelCollection, StopsItemsThatIncludeThemselvesEndlessly) {
    const CTestFolder folder;
    const std::string block =
        "<COLLECTION id='v' count='2'><INCLUDE file='v.xml'/><INCLUDE file='v.xml'/></COLLECTION>";
    folder.Write("v.xml", "<ROW>" + block + "</ROW>");
    {
        CSkinParser parser(log);
        CSkinModelFactory factory(log, parser, model);
        EXPECT_FALSE(
            factory.ParseFile(folder.Write("main.xml", "<MODEL>" + block + "</MODEL>").c_str(), false));
    }
    EXPECT_NE(Complaints().find("too many elements"), std::string::npos) << Complaints();
}

} // namespace Ardel::AppEngine
