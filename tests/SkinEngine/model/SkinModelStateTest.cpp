/*
 * Tests which values a model stores and what a restore does to links, items of collections,
 * animators and damaged input. A typical test loads a model, changes values, takes the state as
 * XML text from Save, disturbs the model or the text, calls Restore and compares the values or a
 * second Save. Values that don't fit yet, because an item is missing or a range is too small, are
 * kept until links have made room for them; model.SetEnabled(false) holds the links back to show
 * this stage. Where Restore returns false here, the persistent values have their defaults.
 */
#include "SkinEngine/model/SkinModelState.h"
#include "foundation/serialization/MemDataObject.h"
#include "tests/SkinEngine/model/ModelFixture.h"

namespace Ardel::AppEngine {
namespace {

using namespace DataModel;

class SkinModelState : public ModelFixture {
protected:
    // Only the first occurrence is replaced. Without a match the test fails, since the text would
    // come back unaltered and the check after it would prove nothing.
    static std::string Replace(std::string text, const std::string& old, const std::string& replacement) {
        const size_t at = text.find(old);
        EXPECT_NE(at, std::string::npos) << old << " in " << text;
        return at == std::string::npos ? text : text.replace(at, old.size(), replacement);
    }
    // Older files list the persistent parameters in `param_ids`.
    static constexpr char Content[] = R"(
        <PARAM id="b" max="10" default="3"/> <PERSISTENT_PARAMS param_ids="b"/>
        <PARAM id="a" max="10" default="2.5" persistent="true"/>
        <PARAM id="c" max="10" default="1"/>
        <STRING id="s" default="hi" persistent="true"/>)";
};

TEST_F(SkinModelState, ContainsThePersistentValuesSortedByName) {
    ASSERT_TRUE(Load(Content)) << Complaints();
    Serialization::CMemDataObject stream;
    ASSERT_TRUE(model.SerializeTo(stream));
    struct CReader : Serialization::IDeSerialize {
        bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override {
            int32_t number = 0;
            reader.ReadInt("version", number);
            EXPECT_EQ(number, 3);
            return state.DeSerializeFrom(reader);
        }
        CSkinModel::CState state;
    } reader;
    ASSERT_TRUE(stream.ReadObject("state", reader));
    // `b` comes first in the content but second here. `c` isn't persistent, which leaves two. The
    // sizes are asserted because the lines below index the vectors.
    const auto& params = reader.state.params.items;
    ASSERT_EQ(params.size(), 2u);
    EXPECT_STREQ(params[0].name.GetString(), "a");
    EXPECT_EQ(params[0].value, 2.5);
    EXPECT_STREQ(params[1].name.GetString(), "b");
    ASSERT_EQ(reader.state.strings.items.size(), 1u);
    EXPECT_STREQ(reader.state.strings.items[0].value.GetString(), "hi");

    const std::string xml = Save();
    for (const char* const key :
         {"pCount=\"2\"", "cCount=\"0\"", "sCount=\"1\"", "<collectionCounts", "<properties", "<surfaces"})
        EXPECT_NE(xml.find(key), std::string::npos) << key << " in " << xml;
}

TEST_F(SkinModelState, MissingValuesGetTheirDefaults) {
    ASSERT_TRUE(Load(Content)) << Complaints();
    Set("a", 4);
    Set("c", 7);
    Get<ICaptureString>("s").SetValue("there");
    const std::string saved = Save();
    Set("a", 5);
    Set("b", 6);
    // pCount is the number of parameters. The second entry, that of b, is ignored.
    EXPECT_TRUE(Restore(Replace(saved, "pCount=\"2\"", "pCount=\"1\"")));
    EXPECT_EQ(Value("a"), 4);
    EXPECT_EQ(Value("b"), 3);
    EXPECT_EQ(Value("c"), 7); // not persistent
    EXPECT_EQ(Text("s"), "there");
    EXPECT_TRUE(model.IsEnabled());

    // Without any state the call reports failure but still resets the persistent values, here `a`
    // from 4 to 2.5.
    EXPECT_FALSE(Restore("<Model/>"));
    EXPECT_EQ(Value("a"), 2.5);
    EXPECT_EQ(Text("s"), "hi");

    Set("a", 4);
    // A count far beyond the number of entries is refused altogether. Not even the first entry,
    // a=4, is used.
    EXPECT_FALSE(Restore(Replace(saved, "pCount=\"2\"", "pCount=\"2000000000\"")));
    EXPECT_EQ(Value("a"), 2.5);
    // A negative count passes as an empty list, so the call succeeds and the stored a=4 is
    // ignored.
    EXPECT_TRUE(Restore(Replace(saved, "pCount=\"2\"", "pCount=\"-1\"")));
    EXPECT_EQ(Value("a"), 2.5);
}

TEST_F(SkinModelState, SettingsOfObjectsKeepTheirValuesFromTheFileIfTheStateLacksThem) {
    ASSERT_TRUE(Load(R"(
        <PARAM id="scene" type="enumeration" enum_values="Verse;Chorus"/>
        <CURVE_FROM_PARAM_OVER_TIME id="history" param_id="scene" refresh_time_ms="80"/>
        <PERSISTENT_OBJECTS object_ids="scene.enum_values;history.refresh_time_ms"/>)"))
        << Complaints();
    // Both listed objects are settings without a `default` attribute. The value from their element
    // takes its place, so a state that lacks them must neither empty the names nor change the 80.
    EXPECT_FALSE(Restore("<Model/>"));
    EXPECT_EQ(Text("scene.enum_values"), "Verse;Chorus");
    EXPECT_EQ(Value("history.refresh_time_ms"), 80);
}

TEST_F(SkinModelState, LinksRunAfterValuesAreRestored) {
    ASSERT_TRUE(Load(R"(
        <PARAM id="a" max="10" default="2" persistent="true"/> <PARAM id="b" max="10" default="3" persistent="true"/>
        <PARAM id="ab" max="100" persistent="true"/>
        <FORMULA_PARAM id="f" formula="a*b"/> <PARAM_LINK from="f" to="ab"/>)"))
        << Complaints();
    const std::string saved = Save();
    EXPECT_EQ(Value("ab"), 6);
    // The altered state contradicts itself: a=5, but still ab=6. As the link runs when all values
    // are in, its 5*3 = 15 replaces the stored 6.
    EXPECT_TRUE(Restore(Replace(saved, "name=\"a\" value=\"2\"", "name=\"a\" value=\"5\"")));
    EXPECT_EQ(Value("ab"), 15);
}

// With mode="diff", a change of the volume changes the level of each track by the same amount. Restoring the
// volume must not do that.
TEST_F(SkinModelState, LinksOfItemsDoNotChangeRestoredValues) {
    constexpr char Tracks[] = R"(
        <PARAM id="volume" max="10" persistent="true"/> <COLLECTION id="track" count="2" persistent="true">
            <PARAM id="$item_id$.level" max="100" default="5" persistent="true"/>
            <PARAM_LINK from="volume" to="$item_id$.level" mode="diff"/></COLLECTION>)";
    ASSERT_TRUE(Load(Tracks)) << Complaints();
    const std::string before = Save();
    // The links add 3 to both levels, 5+3 = 8. Then track[1] gets 20, which no longer follows from
    // the volume.
    Set("volume", 3);
    Set("track[1].level", 20);
    const std::string saved = Save();
    // The volume falls from 3 to 0. If the links passed that on to the restored levels, 5 would
    // become 2.
    EXPECT_TRUE(Restore(before));
    EXPECT_EQ(Save(), before);
    model.Clear();
    ASSERT_TRUE(Load(Tracks)) << Complaints();
    EXPECT_TRUE(Restore(saved));
    EXPECT_EQ(Value("track[0].level"), 8);
    EXPECT_EQ(Value("track[1].level"), 20);
    EXPECT_EQ(Save(), saved);
}

// The links of all items, also in nested collections, pass on values that aren't stored, such as `sound`. But
// they must not overwrite values that the user has changed, such as `label`.
TEST_F(SkinModelState, LinksOfItemsRunAfterValuesAreRestored) {
    constexpr char Voices[] = R"(
        <PARAM id="sound" max="9" default="5"/> <PARAM id="volume" max="9" default="4" persistent="true"/>
        <COLLECTION id="v" count="1"><COLLECTION id="$item_id$.part" item_name="part" count="1">
            <STRING id="$part$.name" persistent="true"/> <STRING id="$part$.label" persistent="true"/>
            <STRING_LINK from="$part$.name" to="$part$.label" trigger_condition="modify"/></COLLECTION>
            <PARAM id="$item_id$.level" max="9" persistent="true"/>
            <PARAM_LINK from="volume" to="$item_id$.level"/></COLLECTION>
        <FOREACH id="f" collection_id="v"><PARAM id="$item_id$.copy" max="9" persistent="true"/>
            <PARAM_LINK from="sound" to="$item_id$.copy"/></FOREACH>)";
    ASSERT_TRUE(Load(Voices)) << Complaints();
    Get<ICaptureString>("v[0].part[0].name").SetValue("High voice");
    EXPECT_EQ(Text("v[0].part[0].label"), "High voice");
    // Label and level now differ from what their links would set, which is "High voice" and the
    // volume's 4. A link that overwrote them after the restore would show up at once.
    Get<ICaptureString>("v[0].part[0].label").SetValue("Top");
    Set("v[0].level", 7);
    const std::string saved = Save();
    const auto expectStoredValues = [&] {
        EXPECT_EQ(Text("v[0].part[0].label"), "Top");
        EXPECT_EQ(Value("v[0].level"), 7);
    };
    Get<ICaptureString>("v[0].part[0].name").SetValue("Bass");
    EXPECT_TRUE(Restore(saved));
    expectStoredValues();
    EXPECT_EQ(Save(), saved);

    model.Clear();
    ASSERT_TRUE(Load(Voices)) << Complaints();
    model.SetEnabled(false);
    Set("sound", 3);
    EXPECT_TRUE(Restore(saved));
    EXPECT_EQ(Value("f[0].copy"), 5);
    // Now the waiting links run. `sound` isn't part of the state, so its 3 replaces the stored 5
    // of `copy`, but label and level stay as restored.
    model.SetEnabled(true);
    expectStoredValues();
    EXPECT_EQ(Value("f[0].copy"), 3);

    EXPECT_FALSE(Restore("<Model/>"));
    EXPECT_EQ(Value("v[0].level"), 4) << "the default of the volume";
}

// `n` is the number of voices. Its link removes voices that exist when the state is restored or the file is
// loaded. Their own links must not run before that. `stored` follows a voice that stays, unless the state has
// a value for it.
TEST_F(SkinModelState, LinksOfItemsThatAreAboutToBeRemovedSetNothing) {
    constexpr char Voices[] = R"(
        <PARAM id="plain" max="9" default="1"/> <PARAM id="stored" max="9" default="1" persistent="true"/>
        <STRING id="text" default="mine" persistent="true"/>
        <COLLECTION id="v" count="1"><PARAM id="$item_id$.level" max="9" default="7" persistent="true"/>
            <STRING id="$item_id$.name" default="High voice"/> <STRING_LINK from="$item_id$.name" to="text"/>
            <PARAM_LINK from="$item_id$.level" to="plain"/> <PARAM_LINK from="$item_id$.level" to="stored"/>
        </COLLECTION>
        <PARAM id="n" max="3" persistent="true"/> <PARAM_LINK from="n" to="v.count"/>)";
    ASSERT_TRUE(Load(Voices)) << Complaints();
    const auto expectNoVoice = [&](double plain) {
        EXPECT_EQ(Value("v.count"), 0);
        EXPECT_EQ(Value("plain"), plain);
        EXPECT_EQ(Value("stored"), 1);
        EXPECT_EQ(Text("text"), "mine");
    };
    // The text creates one voice, and the link from `n` takes it away during loading. Had the
    // voice's links run before, `plain` and `stored` would be 7 and `text` "High voice".
    expectNoVoice(1);
    const std::string withoutVoices = Save();
    for (const std::string& state : {withoutVoices, std::string("<Model/>")}) {
        Set("n", 1);
        EXPECT_EQ(Value("stored"), 7);
        EXPECT_EQ(Text("text"), "High voice");
        // `plain` isn't stored, so a restore leaves it alone. The 2 would turn into 7 if the link
        // of the vanishing voice ran once more.
        Set("plain", 2);
        Restore(state);
        expectNoVoice(2);
    }

    Set("n", 1);
    Set("v[0].level", 5);
    Set("stored", 3);
    const std::string withVoice = Save();
    Restore(withoutVoices);
    // The first time, the voice has to be created by the link from `n`; the second time it exists
    // already. In both cases `stored` must stay 3 and not follow the level of 5 or its default 7.
    EXPECT_TRUE(Restore(withVoice));
    EXPECT_EQ(Save(), withVoice);
    EXPECT_TRUE(Restore(withVoice));
    EXPECT_EQ(Save(), withVoice);

    model.Clear();
    ASSERT_TRUE(
        Load(Replace(Voices, "<PARAM id=\"n\" max=\"3\"", "<PARAM id=\"n\" max=\"3\" default=\"1\"")));
    EXPECT_EQ(Value("stored"), 7) << "the default of the voice";
    // With n=1 by default the voice stays. As the state has no value for `stored`, the voice's
    // link may set it to 7 instead of the default 1.
    EXPECT_FALSE(Restore("<Model/>"));
    EXPECT_EQ(Value("stored"), 7) << "the voice stays";
}

// The only link to a count belongs to an item that the restored state doesn't contain.
TEST_F(SkinModelState, KeepsValuesWhenTheLastLinkToACountIsRemoved) {
    ASSERT_TRUE(Load(R"(<PARAM id="total" max="99" persistent="true"/>
        <COLLECTION id="voices" count="1"><PARAM id="$item_id$.level" max="99" default="70" persistent="true"/>
            <PARAM_LINK from="$item_id$.level" to="total"/></COLLECTION>
        <PARAM id="size" max="3" default="1"/> <COLLECTION id="notes"/>
        <COLLECTION id="groups" count="1" persistent="true"><PARAM_LINK from="size" to="notes.count"/></COLLECTION>)"))
        << Complaints();
    Set("groups.count", 0);
    // The link from voices[0].level would set `total` to 70 if a restore ran it again, so the 33
    // tells both cases apart.
    Set("total", 33);
    const std::string saved = Save();
    // With 1, a group and its link to notes.count exist when the restore begins, and both go
    // because the state has groups.count=0. With 0, there is no group to remove.
    for (const int groups : {0, 1}) {
        Set("groups.count", groups);
        EXPECT_TRUE(Restore(saved));
        EXPECT_EQ(Value("total"), 33);
    }
}

// The link to `page.max` must not run, although the elements are in the wrong order.
TEST_F(SkinModelState, LinksThatAreSwitchedOffSetNothing) {
    constexpr char Pages[] = R"(
        <PARAM id="pages" max="9" default="7"/> <PARAM id="page" max="3"/>
        <PARAM_LINK id="adjust" from="pages" to="page.max"/>
        <PARAM id="auto" type="boolean" persistent="true"/> <PARAM_LINK from="auto" to="adjust.enabled"/>)";
    ASSERT_TRUE(Load(Pages)) << Complaints();
    // `auto` is 0 and switches `adjust` off, although that link comes last in the text. If
    // `adjust` had run before, the range would already be 7.
    EXPECT_EQ(Value("page.max"), 3);
    Set("auto", 1);
    EXPECT_EQ(Value("page.max"), 7);
}

// The stored value of `page` may be larger than `page.max`, because a link raises `page.max` only later.
// Restoring `page` must not change `sound`, although the user's changes of `page` do.
TEST_F(SkinModelState, RestoresValuesThatAreValidOnlyAfterLinksHaveRun) {
    constexpr char Pages[] = R"(
        <PARAM id="sound" max="99" default="5"/> <PARAM_LINK from="page" to="sound" mode="diff"/>
        <PARAM id="pages" max="9" default="7"/>
        <PARAM id="page" max="3" persistent="true"/> <PARAM_LINK from="pages" to="page.max"/>
        <PARAM id="line" max="1" persistent="true"/> <PARAM_LINK from="page" to="line.max"/>)";
    ASSERT_TRUE(Load(Pages)) << Complaints();
    Set("page", 7);
    Set("line", 6);
    const std::string saved = Save();
    const auto reload = [&] {
        model.Clear();
        EXPECT_TRUE(Load(Pages)) << Complaints();
        model.SetEnabled(false);
        // The links have already run while loading. The small ranges are put back by hand, so the
        // stored 7 and 6 don't fit when they arrive.
        Set("page.max", 3);
        Set("line.max", 1);
        EXPECT_TRUE(Restore(saved));
    };
    reload();
    // `page` shows the stored 7 cut to 3, but Save must write the 7.
    EXPECT_EQ(Value("page"), 3);
    EXPECT_EQ(Save(), saved) << "before the links have run";
    // Step by step, page.max becomes 7, `page` gets its 7, line.max follows and `line` gets its 6.
    // `sound` remains 5; passing on the restored change would have added to it.
    model.SetEnabled(true);
    EXPECT_EQ(Save(), saved);
    EXPECT_EQ(Value("sound"), 5);

    reload();
    // This change discards the waiting 7. `line` still waits for its 6, but its link sets line.max
    // to 2, so it ends at 2.
    Set("page", 2);
    model.SetEnabled(true);
    EXPECT_EQ(Value("page"), 2) << "it was set after the state was restored";
    EXPECT_EQ(Value("line"), 2);
}

// A link or the state itself may widen a range after defaults have been restored.
TEST_F(SkinModelState, RestoresDefaultsThatAreValidOnlyInTheNewRange) {
    std::string content = R"(<PARAM id="width" max="100" default="50" persistent="true"/>
        <PARAM id="spread" max="100" default="30" persistent="true"/><PARAM_LINK from="width" to="spread.max"/>)";
    const std::string lines[] = {"a", "b", "c", "d", "e", "f"}; // restored in an unspecified order
    for (const std::string& line : lines)
        content += "<PARAM id='" + line + "' max='9' default='7' persistent='true'/>" +
                   "<PERSISTENT_OBJECTS object_ids='" + line + ".max'/>";
    ASSERT_TRUE(Load(content)) << Complaints();
    Set("width", 10);
    EXPECT_EQ(Value("spread"), 10);
    for (const std::string& line : lines)
        Set((line + ".max").c_str(), 2);
    // If `spread` were restored for good before `width`, its 30 would be cut to 10 again.
    // Likewise, each 7 would be cut to 2 if it came before its max. With six pairs, a wrong order
    // is likely to show.
    EXPECT_FALSE(Restore("<Model/>"));
    EXPECT_EQ(Value("spread"), 30);
    for (const std::string& line : lines)
        EXPECT_EQ(Value(line.c_str()), 7) << line;
}

TEST_F(SkinModelState, RestoresValuesOfItemsThatLinksCreateLater) {
    constexpr char Voices[] = R"(
        <PARAM id="n" max="3" persistent="true"/> <PARAM_LINK from="n" to="v.count"/>
        <COLLECTION id="v"><PARAM id="$item_id$.gain" max="9" default="1" persistent="true"/>
            <STRING id="$item_id$.name" persistent="true"/><CURVE id="$item_id$.shape" persistent="true"/>
            <COLLECTION id="$item_id$.sub" item_name="sub" persistent="true">
                <PARAM id="$sub$.x" max="9" persistent="true"/></COLLECTION></COLLECTION>)";
    ASSERT_TRUE(Load(Voices)) << Complaints();
    Set("n", 2);
    Set("v[1].gain", 7);
    Get<ICaptureString>("v[1].name").SetValue("low");
    Get<ICollection>("v[1].sub").SetCount(2);
    Set("v[1].sub[1].x", 5);
    const std::string saved = Save();
    model.Clear();
    ASSERT_TRUE(Load(Voices)) << Complaints();
    // Without its links the model leaves v.count at 0, because `v` itself isn't persistent. All
    // values of its items have to wait.
    model.SetEnabled(false);
    EXPECT_TRUE(Restore(saved));
    EXPECT_FALSE(Exists("v[1].gain"));
    EXPECT_EQ(Save(), saved) << "before the links have run";
    // The link from `n` creates two voices. v[1] takes its values and its sub count of 2, and only
    // then can v[1].sub[1] exist and take x=5.
    model.SetEnabled(true);
    EXPECT_EQ(Save(), saved);
    Set("n", 1);
    Set("n", 2);
    EXPECT_EQ(Value("v[1].gain"), 1) << "a stored value is used only once";
}

// The number of voices and the range of their level change gradually. No stored value may be lost meanwhile.
TEST_F(SkinModelState, RestoresValuesThatAreValidOnlyAfterAMovement) {
    constexpr char Voices[] = R"(
        <PARAM id="n" max="3" persistent="true"/> <PARAM id="number" max="3"/> <PARAM id="range" max="99"/>
        <COLLECTION id="v"><PARAM id="$item_id$.level" max="9" default="1" persistent="true"/>
            <PARAM_LINK from="range" to="$item_id$.level.max"/></COLLECTION>)";
    constexpr const char* Movements[] = {
        R"(<PARAM_ANIMATED_LINK from="n" to="v.count" duration_ms="20"/>
            <PARAM_LINK from="n" to="range" formula="40*x"/>)",
        R"(<PARAM_ANIMATED_LINK from="number" to="v.count" duration_ms="20"/>
            <PARAM_ANIMATED_LINK from="n" to="number" duration_ms="20"/>
            <PARAM_LINK from="number" to="range" formula="40*x"/>)",
        R"(<PARAM_ANIMATOR id="slow" param_id="number" duration_ms="20"/><PARAM_LINK from="n" to="slow"/>
            <FORMULA_PARAM id="f" formula="number"/><PARAM_LINK from="f" to="v.count"/>
            <PARAM_LINK from="f" to="range" formula="40*x"/>)"};
    for (const char* const movement : Movements) {
        SCOPED_TRACE(movement);
        model.Clear();
        ASSERT_TRUE(Load(std::string(Voices) + movement)) << Complaints();
        const std::string empty = Save();
        const auto endMovements = [this] {
            for (int i = 0; i < 3; ++i) // one movement may begin when another one ends
                timer.TickAfter(30);
        };
        Set("n", 2);
        endMovements();
        // The range is 40*2 = 80 at the end, so 70 fits. Where the range moves too, it passes 40
        // halfway, which would cut the 70.
        Set("v[1].level", 70);
        const std::string saved = Save();
        EXPECT_TRUE(Restore(empty));
        endMovements();
        EXPECT_FALSE(Exists("v[0].level"));
        EXPECT_TRUE(Restore(saved));
        // No time passes after Restore. The items and their range must have reached their end
        // values at once.
        EXPECT_EQ(Value("v[1].level"), 70);
        EXPECT_EQ(Save(), saved);
    }
}

// The value of `a` is stored, so its animator must not move it. That of `b` is stored only by its animator.
TEST_F(SkinModelState, AnimatorsKeepRestoredValues) {
    ASSERT_TRUE(Load(R"(
        <PARAM id="a" max="9" default="2" persistent="true"/> <PARAM id="b" max="9" default="2"/>
        <PARAM id="limit" max="9" default="5" persistent="true"/> <PARAM_LINK from="limit" to="a.max"/>
        <PARAM_ANIMATOR id="move_a" param_id="a" duration_ms="20" persistent="true"/>
        <PARAM_ANIMATOR id="move_b" param_id="b" duration_ms="20" persistent="true"/>)"))
        << Complaints();
    const auto expectValues = [this](double a, double b) {
        timer.TickAfter(30);
        EXPECT_EQ(Value("a"), a);
        EXPECT_EQ(Value("b"), b);
    };
    Set("limit", 9);
    Set("move_a", 8);
    Set("move_b", 8);
    expectValues(8, 8);
    const std::string saved = Save();
    EXPECT_FALSE(Restore("<Model/>"));
    expectValues(2, 2);
    EXPECT_TRUE(Restore(saved));
    expectValues(8, 8);
    // Now `a` is stored as 6 while move_a still aims at 8. The stored value of `a` wins, whereas
    // `b`, which has none, goes to the 8 of its animator.
    EXPECT_TRUE(Restore(Replace(saved, "name=\"a\" value=\"8\"", "name=\"a\" value=\"6\"")));
    expectValues(6, 8);

    CSkinModel::CState state;
    model.SaveState(state);
    // Only the target of move_a changes; `a` itself is 6 in this state. The incremental restore
    // lets the animator run to 4, where the full one above kept 6.
    for (auto& item : state.params.items)
        if (item.name == "move_a") item.value = 4;
    constexpr bool isIncremental = true; // like that of Undo, which needs the movement
    model.RestoreState(state, isIncremental);
    expectValues(4, 8);
}

TEST_F(SkinModelState, RestoresCurvesByTheirClass) {
    ASSERT_TRUE(Load(R"(<CURVE id="c" y_max="1" y_default="0.5" persistent="true"/>
                        <PARAM id="a" max="9" default="1" persistent="true"/>)"))
        << Complaints();
    Set("a", 8);
    const std::string saved = Save();
    constexpr char Content[] = "Y29udGVudHs3MkUyRTQ3NS01MjQ4LTQxY2ItQkJFMi05RTFGMUU0QkFGMzB9";
    for (const char* const part :
         {"isNull=\"0\"", "type=\"{72E2E475-5248-41cb-BBE2-9E1F1E4BAF30}\"", Content})
        EXPECT_NE(saved.find(part), std::string::npos) << part << " in " << saved;
    const auto valueOf = [&] { return Get<ICaptureCurve>("c").GetValue().Evaluate(7); };
    EXPECT_EQ(valueOf(), 0.5);

    // The curve takes its value from this entry: it changes to 0.25 although the text in Content
    // stays the same.
    const std::string moved = Replace(saved, "value=\"0.5\"", "value=\"0.25\"");
    EXPECT_TRUE(Restore(moved));
    EXPECT_EQ(valueOf(), 0.25);
    EXPECT_TRUE(Restore(Replace(Replace(saved, Content, "content"), "value=\"0.5\"", "value=\"0.75\"")));
    EXPECT_EQ(valueOf(), 0.75);
    EXPECT_EQ(Value("a"), 8);
    // An unknown class makes the whole restore fail: the curve goes back to its default 0.5 and
    // `a` from 8 to 1, though its own entry is intact.
    EXPECT_FALSE(Restore(Replace(moved, "type=\"{72E2E475", "type=\"{00000000")));
    EXPECT_EQ(valueOf(), 0.5);
    EXPECT_EQ(Value("a"), 1);
}

TEST_F(SkinModelState, RestoresItemsBeforeTheirValues) {
    ASSERT_TRUE(Load(R"(
        <COLLECTION id="v" count="1" max_count="5" persistent="true">
            <PARAM id="$item_id$.gain" max="10" default="1" persistent="true"/>
            <COLLECTION id="$item_id$.sub" item_name="sub" persistent="true">
                <PARAM id="$sub$.x" max="10" persistent="true"/>
            </COLLECTION>
        </COLLECTION>)"))
        << Complaints();
    auto& voices = Get<ICollection>("v");
    voices.SetCount(3);
    Get<ICollection>("v[2].sub").SetCount(2);
    Set("v[2].gain", 7);
    Set("v[2].sub[1].x", 5);
    const std::string saved = Save();
    // This removes all voices, so the restore has to go from the outside in: v.count=3, then the
    // count 2 of v[2].sub, then the values of gain and x.
    voices.SetCount(0);
    EXPECT_FALSE(Exists("v[2].gain"));
    EXPECT_TRUE(Restore(saved));
    EXPECT_EQ(Value("v[2].gain"), 7);
    EXPECT_EQ(Value("v[2].sub[1].x"), 5);
    EXPECT_EQ(Value("v[0].gain"), 1);

    // The host stores the state, which may be damaged when it is restored.
    EXPECT_TRUE(
        Restore(Replace(saved, "name=\"v.count\" value=\"3\"", "name=\"v.count\" value=\"2000000000\"")));
    EXPECT_EQ(voices.GetCount(), 5);
    EXPECT_TRUE(Restore(Replace(saved, "name=\"v[2].sub.count\" value=\"2\"",
                                "name=\"v[2].sub.count\" value=\"2000000000\"")));
    // `sub` has no max_count, so the general limit for stored counts applies.
    EXPECT_EQ(Get<ICollection>("v[2].sub").GetCount(), CStoredCountLimit::DefaultMax);
    // The renamed entry gives `v` the counts 3 and 2. The test only asks that the restore
    // succeeds, not which count wins.
    EXPECT_TRUE(
        Restore(Replace(saved, "name=\"v[2].sub.count\"", "name=\"v.count\""))); // two different counts of v
}

// Each inner collection alone stays below its limit, but in a damaged song, all together could fill the
// memory.
TEST_F(SkinModelState, LimitsTheTotalOfAllItems) {
    // The long text makes each item as expensive as thousands of elements.
    ASSERT_TRUE(Load(R"(<VARIABLE id="long" value="ha"/>
        <REPEAT count="19"><VARIABLE id="long" value="$long$$long$" override="true"/></REPEAT>
        <COLLECTION id="v" count="8" persistent="true">
            <COLLECTION id="$item_id$.sub" persistent="true">
                <REPEAT count="20"><UNDEFINE a="$long$"/></REPEAT>
            </COLLECTION>
        </COLLECTION>)"))
        << Complaints();
    // Nineteen doublings turn "ha" into 2*2^19 = 1,048,576 characters, and an inner item repeats
    // them 20 times, so it costs about 21 million.
    std::string state = Save();
    // All eight inner collections ask for 20 items, 160 in total. The quotes are part of the
    // search text, so only a whole count of 0 is replaced.
    for (int i = 0; i < 8; ++i) {
        const std::string count = "name=\"v[" + std::to_string(i) + "].sub.count\" value=\"";
        state = Replace(state, count + "0\"", count + "20\"");
    }
    EXPECT_TRUE(Restore(state));
    EXPECT_EQ(Get<ICollection>("v[3].sub").GetCount(), 20) << "large songs must remain complete";
    // By the last voice the total is used up. Its items are left out, yet the restore succeeds.
    EXPECT_EQ(Get<ICollection>("v[7].sub").GetCount(), 0);
}

TEST_F(SkinModelState, StoresListedObjectsOfItemsThatWereRecreated) {
    ASSERT_TRUE(Load(R"(<PERSISTENT_OBJECTS object_ids="v;v[1].gain;v[1].shape"/>
        <COLLECTION id="v" count="2"><PARAM id="$item_id$.gain" max="10" default="1"/>
            <PROPERTY id="$item_id$.shape"/></COLLECTION>)"))
        << Complaints();
    int changes = 0;
    Core::CFunctionCommand listener([&] { ++changes; });
    model.GetFlaggedChangeEvent().AddListener(listener);
    auto& voices = Get<ICollection>("v");
    voices.SetCount(1);
    voices.SetCount(2);
    // The counts above may have raised the event too, so counting starts anew. Exactly 1 is
    // expected: 0 would mean that the recreated item is no longer watched, 2 that it is watched
    // twice.
    changes = 0;
    Set("v[1].gain", 7);
    EXPECT_EQ(changes, 1);
    const std::string saved = Save();
    EXPECT_NE(saved.find("v[1].shape"), std::string::npos) << saved;
    // `v` is listed as well, so its stored count of 2 brings back v[1] before the gain of 7 is
    // set.
    voices.SetCount(0);
    EXPECT_TRUE(Restore(saved));
    EXPECT_EQ(Value("v[1].gain"), 7);
}

} // namespace
} // namespace Ardel::AppEngine
