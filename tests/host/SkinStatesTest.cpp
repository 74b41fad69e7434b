// A skin must look and sound exactly as before when its editor is reopened, when its song is loaded again,
// and after Undo and Redo.
#include "tests/host/EditorStage.h"

#include <sstream>

using namespace Host;
namespace headless = platform::headless;

namespace {

// One row of the table: a skin and what is done to it before its state is recorded. The value for
// "not automated" is -1 because 0 is a delay that a host may set.
struct SSkin {
    const char* what;
    std::string content;  // XML: STORED is a parameter saved in songs, PUSH a button that changes a parameter
    std::string clicks;   // each digit is a click on a widget: "0" on the first one, "1" on the second
    float automated = -1; // the delay that the host sets after the clicks, from 0 to 1; or -1
    bool isOfSong = false; // whether the song selects this skin; otherwise, it is the global one
};

// The button for "wide" doubles the range of "p".
const std::string Wider =
    R"(<STORED id="wide" max="1"/><PUSH param_id="wide"/><STORED id="p"/><PUSH param_id="p"/>
    <PARAM_LINK from="wide" to="p.max" formula="10 + 10 * x"/>)";

// The skin's value "b" sets the range of the item's value "v", and the item's value "w" sets the delay. The
// skins below add different links from "v" to "w".
const std::string PositionsInItems =
    R"(<STORED id="b" max="4"/><PUSH param_id="b"/><PARAM_LINK from="c[0].w" to="dsp.input4"/>
    <COLLECTION id="c" count="1" persistent="true"><STORED id="$item_id$.v" max="4" default="1"/>
    <PARAM id="$item_id$.w" max="20"/><PARAM_LINK from="b" to="$item_id$.v.max" formula="4 + x"/>)";

// Two values in different units follow each other. A link that skins add depends on one of them.
const std::string BackAndForth =
    R"(<STORED id="p"/><PUSH param_id="p"/><PARAM id="half" max="9"/><PARAM_TEXT id="text" param_id="p"/>
    <PARAM_LINK from="p" to="half" formula="x / 2"/><PARAM_LINK from="half" to="p" formula="x * 2"/>
    <PARAM_LINK id="sound" from="p" to="dsp.input4"/><PARAM_LINK from="half" to=)";

// The digits count the buttons that exist at the moment of the click. With "012", the first click
// sets n to 1 and creates an item in c, the second raises that item's d.count to 1, and the third
// presses the button of the new inner item. With "110" and Wider, p is clicked twice and then
// wide, so p.max goes from 10 to 20. A p of 2 thereby moves from 0.2 to 0.1 of its range, which
// matters to normalized links.
const SSkin Skins[] = {
    {"no links", R"(<STORED id="p"/><PUSH param_id="p"/><PARAM_TEXT param_id="p"/>)", "0"},
    {"a link to the sound", R"(<STORED id="p"/><PUSH param_id="p"/><PARAM_LINK from="p" to="dsp.input4"/>)",
     "00"},
    {"the same in a skin that the song selects",
     R"(<STORED id="p"/><PUSH param_id="p"/><PARAM_LINK from="p" to="dsp.input4"/>)", "00", -1, true},
    {"items that move the sound",
     R"(<COLLECTION id="c" count="2" persistent="true">
        <STORED id="$item_id$.v"/><PUSH param_id="$item_id$.v"/>
        <PARAM_LINK from="$item_id$.v" to="dsp.input6" mode="diff"/></COLLECTION>)",
     "01"},
    {"items that move the sound and follow it",
     R"(<COLLECTION id="c" count="2" persistent="true">
        <STORED id="$item_id$.v"/><PUSH param_id="$item_id$.v"/>
        <PARAM_CONNECTION id1="$item_id$.v" id2="dsp.input6" mode="diff"/></COLLECTION>)",
     "01"},
    {"items that set the sound",
     R"(<COLLECTION id="c" count="1" persistent="true"><STORED id="$item_id$.v"/><PUSH param_id="$item_id$.v"/>
        <PARAM_LINK from="$item_id$.v" to="dsp.input4"/></COLLECTION>)",
     "00"},
    {"items that follow the sound, which the host has changed",
     R"(<STORED id="n" max="1"/><PUSH param_id="n"/><PARAM_LINK from="n" to="c.count"/><COLLECTION id="c">
        <STORED id="$item_id$.v" type="continuous" max="50"/><PARAM_TEXT param_id="$item_id$.v"/>
        <PARAM_CONNECTION id1="dsp.input4" id2="$item_id$.v"/></COLLECTION>)",
     "0", 0.25f},
    {"items that set the sound when they change",
     R"(<COLLECTION id="c" count="2" persistent="true">
        <STORED id="$item_id$.v"/><PUSH param_id="$item_id$.v"/>
        <PARAM_LINK from="$item_id$.v" to="dsp.input4" trigger_condition="modify"/></COLLECTION>)",
     "01", 0.25f},
    {"items whose number is set by a link",
     R"(<STORED id="n" max="1"/><PUSH param_id="n"/><PARAM_LINK from="n" to="c.count"/>
        <COLLECTION id="c"><STORED id="$item_id$.v"/><PUSH param_id="$item_id$.v"/>
        <PARAM_TEXT param_id="$item_id$.v"/></COLLECTION>)",
     "01"},
    {"texts and curves in such items",
     R"(<STORED id="n" max="1"/><PUSH param_id="n"/><PARAM_LINK from="n" to="c.count"/>
        <PARAM id="p" type="integer" max="4"/><PUSH param_id="p"/><FORMULA_CURVE id="line" formula="p * x"/>
        <COLLECTION id="c"><STRING id="$item_id$.text" persistent="true"/><TEXT string_id="$item_id$.text"/>
        <PARAM_TO_STRING_LINK from="p" to="$item_id$.text" trigger_condition="modify"/>
        <CURVE id="$item_id$.curve" persistent="true"/>
        <CURVE_LINK from="line" to="$item_id$.curve" trigger_condition="modify"/></COLLECTION>)",
     "01"},
    {"items within such items",
     R"(<STORED id="n" max="1"/><PUSH param_id="n"/><PARAM_LINK from="n" to="c.count"/>
        <COLLECTION id="c"><PUSH param_id="$item_id$.d.count"/>
        <COLLECTION id="$item_id$.d" max_count="3" persistent="true"><STORED id="$item_id$.v"/>
        <PUSH param_id="$item_id$.v"/><PARAM_TEXT param_id="$item_id$.v"/></COLLECTION></COLLECTION>)",
     "012"},
    {"a connection before the link that extends the range for its value",
     R"(<PARAM id="room" max="9" default="9"/><STORED id="p" type="continuous" max="3"/>
        <PARAM_CONNECTION id1="dsp.input4" id2="p"/><PARAM_LINK from="room" to="p.max"/>)",
     "", 0.25f},
    {"a link of differences before the link that causes them",
     R"(<STORED id="knob"/><PUSH param_id="knob"/><PARAM id="mid" max="9"/>
        <PARAM_LINK from="mid" to="dsp.input4" mode="diff"/><PARAM_LINK from="knob" to="mid"/>)",
     "00"},
    {"a link of differences that must not react when the skin is closed",
     R"(<STORED id="p"/><PUSH param_id="p"/><PARAM_LINK from="alive" to="dsp.input4" mode="diff"/>)", "0"},
    {"a value whose range a link extends",
     R"(<PARAM id="pages" max="9" default="9"/><STORED id="page" max="1"/><PUSH param_id="page"/>
        <PARAM_LINK from="pages" to="page.max"/><PARAM_LINK from="page" to="dsp.input4"/>)",
     "00"},
    {"a value whose range is extended through a connection",
     R"(<PARAM id="pages" max="9" default="9"/><PARAM id="last" max="9" default="1"/>
        <STORED id="page" max="1"/><PUSH param_id="page"/><PARAM_TEXT param_id="page"/>
        <PARAM_LINK from="last" to="page.max"/><PARAM_CONNECTION id1="pages" id2="last"/>)",
     "00"},
    {"a value that always fits its range, which is changed late",
     R"(<PARAM id="pages" max="9" default="9"/><PARAM id="last" max="9"/><STORED id="page"/>
        <PUSH param_id="page"/><PARAM_LINK from="page" to="dsp.input4"/>
        <PARAM_LINK from="last" to="page.max"/><PARAM_LINK from="pages" to="last"/>)",
     "00"},
    {"the same, but the range is changed through a formula",
     R"(<PARAM id="pages" max="9" default="9"/><PARAM id="last" max="9"/><STORED id="page"/>
        <PUSH param_id="page"/><PARAM_LINK from="page" to="dsp.input4"/>
        <FORMULA_PARAM id="room" formula="last"/><PARAM_LINK from="room" to="page.max"/>
        <PARAM_LINK from="pages" to="last"/>)",
     "00"},
    {"links back and forth, with a control that is enabled by one of the values",
     BackAndForth + R"("text.enabled"/>)", "00"},
    {"links back and forth, with a link that is enabled by one of the values",
     BackAndForth + R"("sound.enabled"/>)", "00"},
    {"links in a circle, with a link that is enabled by one of the values",
     R"(<PARAM id="a" max="9"/><STORED id="b"/><PUSH param_id="b"/><PARAM id="c" max="9"/>
        <PARAM_LINK from="b" to="c"/><PARAM_LINK from="c" to="a"/><PARAM_LINK from="a" to="b"/>
        <PARAM_LINK id="sound" from="b" to="dsp.input4"/><PARAM_LINK from="a" to="sound.enabled"/>)",
     "00"},
    {"links back and forth, which also lead to a range",
     R"(<PARAM id="a" max="9"/><STORED id="b"/><PUSH param_id="b"/><PARAM id="c" max="9"/>
        <PARAM_LINK from="a" to="b"/><PARAM_LINK from="b" to="a"/><PARAM_LINK from="b" to="c.max"/>
        <PARAM_LINK from="b" to="dsp.input4"/><PARAM_TEXT param_id="c"/>)",
     "00"},
    {"a normalized link whose source gets another range",
     Wider + R"(<PARAM_LINK from="p" to="dsp.input4" normalized="true"/>)", "110"},
    {"a normalized multi-link whose source gets another range",
     Wider + R"(<PARAM_MULTI_LINK from="p" to="dsp.input4" normalized="true"/>)", "110"},
    {"a normalized connection whose source gets another range",
     R"(<PARAM_CONNECTION id1="p" id2="dsp.input4" normalized="true"/>)" + Wider, "110"},
    {"normalized links in items",
     PositionsInItems + R"(<PARAM_LINK from="$item_id$.v" to="$item_id$.w" normalized="true"/></COLLECTION>)",
     "0"},
    {"normalized multi-links in items",
     PositionsInItems +
         R"(<PARAM_MULTI_LINK from="$item_id$.v" to="$item_id$.w" normalized="true"/></COLLECTION>)",
     "0"},
    {"normalized connections in items",
     PositionsInItems +
         R"(<PARAM_CONNECTION id1="$item_id$.v" id2="$item_id$.w" normalized="true"/></COLLECTION>)",
     "0"},
    {"an item's value that was changed after a normalized link had set it",
     R"(<STORED id="n"/><PUSH param_id="n"/><STORED id="a" default="5"/>
        <PARAM_LINK from="n" to="a.max" formula="10 + x"/><COLLECTION id="c" count="1" persistent="true">
        <STORED id="$item_id$.w"/><PUSH param_id="$item_id$.w"/>
        <PARAM_LINK from="a" to="$item_id$.w" normalized="true"/></COLLECTION>)",
     "01"},
};

// Fixture that brings a skin into a known state with Begin and records it with GetState.
// Meanwhile, an AutomationClient collects the edits that reach the host.
class SkinStates : public EditorStage {
protected:
    static constexpr Cell First = Next; // where the content begins, to the right of Undo and Redo

    // The DEFINE gives the tags STORED and PUSH their defaults, which a skin may override, as
    // max="1" does. The empty cell of 40 pixels stands in the place of the menu and presets
    // buttons, so Undo starts at 40, Redo at 60 and the content at 80, where the cells Undo, Redo
    // and First expect them.
    void WriteSkinOf(const std::string& content, const std::string& name) const {
        folder.Write("ChorusStereo data/Skins/" + name, R"(<SKIN width="300" height="40"
            internal_v_align="top" background_color="#FFFFFF">
            <DEFINE><STORED base_type="PARAM" type="integer" max="9" persistent="true"/>
            <PUSH base_type="INVISIBLE_PARAM_BUTTON" width="20" height="20"/></DEFINE>
            <ROW h_align="left"><CELL width="40"/>
            <INVISIBLE_ACTION_BUTTON width="20" height="20" action_id="Undo"/>
            <INVISIBLE_ACTION_BUTTON width="20" height="20" action_id="Redo"/>)" +
                                                            content + "</ROW></SKIN>");
    }
    // The editor and the host belong to the old effect, so they go before it is replaced. The
    // plug-in must already be loaded. The editor stays closed, and callers choose whether to open
    // it before or after they load a song.
    void CreateEffect() {
        editor.reset();
        host.reset();
        plugin->effect = plugin->library->CreateEffect(plugin->classId);
        host.emplace(plugin->effect.Get());
    }
    void Begin(const SSkin& skin) {
        // Both files are written for every skin. If the song selects its skin, the global one has
        // no content, so an editor that wrongly fell back to it would look different.
        WriteSkinOf(skin.isOfSong ? "" : skin.content, "default.xml");
        WriteSkinOf(skin.content, "song.xml");
        CreateEffect();
        if (skin.isOfSong) {
            // The saved song refers to the global skin. This replaces that attribute and names
            // song.xml, which has to happen before Open so that the editor starts with the right
            // skin.
            const std::string file = "useDefault=\"0\" skinFile=\"Skins\\song.xml\"";
            EXPECT_EQ(LoadChanged(Save(), "useDefault=\"1\"", file), S_OK);
        }
        Open();
        // Each digit becomes an offset from First: '1' - '0' = 1 is the cell after it. Every click
        // has to change the saved state, or a skin with a misplaced button would be tested without
        // its change.
        for (const char place : skin.clicks) {
            const std::string before = SaveGUI();
            Click(static_cast<Cell>(First + place - '0'));
            EXPECT_NE(SaveGUI(), before);
        }
        // The host comes last, so its value replaces what the clicks have sent to the delay.
        // Settle then lets the skin react before the state is recorded.
        if (skin.automated >= 0) host->params->SetParam(BuiltPlugin::Delay, skin.automated);
        Settle();
    }
    void LoadSong(const std::string& song) {
        // Drops earlier edits, so that the count below covers this load alone.
        host->TakeEdits();
        EXPECT_EQ(plugin->Load(*plugin->effect, song), S_OK);
        // Begin, set and end make three edits for each parameter, so ten parameters would give 30.
        EXPECT_EQ(host->TakeEdits().size(), 3 * host->GetCount()) << "each value must be reported once";
        // This comes before Settle and so shows what the load itself has kept. Edits that the
        // editor makes during Settle stay in the host's list, where the test looks for them
        // afterwards.
        EXPECT_EQ(Save(), song);
        Settle();
    }

    struct SState {
        std::vector<double> sound;
        std::string saved;
        headless::Picture picture;
    };
    // Needs an open editor for the picture. Two calls without a change in between must give equal
    // results, hence the fixed place of the mouse.
    SState GetState() const {
        headless::MoveMouse(1000, 700); // away from the skin, so that no widget is highlighted
        headless::RunUntilIdle();
        SState state{{}, Save(), TakePicture()};
        for (int i = 0; i < GetConnections().inputParams->GetCount(); ++i)
            state.sound.push_back(GetInput(i));
        return state;
    }
    // Empties the host's list and returns it as text, so that a failed comparison names the edits,
    // as in "set 4 to 0.5; ". The words must be in the order of the kinds in ParamEdit, which
    // serve as the index.
    std::string TakeEditsAsText() {
        constexpr const char* kinds[] = {"begin ", "set ", "end "};
        std::ostringstream text;
        for (const ParamEdit& edit : host->TakeEdits())
            text << kinds[edit.kind] << edit.index << " to " << edit.value << "; ";
        return text.str();
    }

    // Empty until the first CreateEffect, which replaces it together with the effect.
    std::optional<AutomationClient> host;
};

} // namespace

TEST_F(SkinStates, AreRestoredExactly) {
    // CreateEffect takes the library and the class from the plug-in, so it must be loaded first.
    Load();
    // The last click is Undo, so the four clicks together must change nothing. Their edits are
    // dropped because, unlike a mere restoring, real changes have to reach the host.
    const auto changeAndUndo = [this](auto&) {
        for (const Cell cell : {First, Undo, Redo, Undo})
            Click(cell);
        host->TakeEdits();
    };
    // The ways differ in the order of their calls: a song may arrive while the editor is open,
    // before it opens, or in an editor that has started with a new effect's default state. The
    // commas run the calls from left to right. CreateEffect closes the editor itself.
    const std::pair<const char*, std::function<void(const std::string&)>> ways[] = {
        {"opened again", [this](auto&) { editor.reset(), Open(); }},
        {"loaded", [this](auto& song) { LoadSong(song); }},
        {"loaded while it is closed", [this](auto& song) { editor.reset(), LoadSong(song), Open(); }},
        {"loaded into another effect", [this](auto& song) { CreateEffect(), LoadSong(song), Open(); }},
        {"loaded into another editor", [this](auto& song) { CreateEffect(), Open(), LoadSong(song); }},
        {"changed and undone", changeAndUndo},
    };
    for (const SSkin& skin : Skins)
        for (const auto& [way, restore] : ways) {
            SCOPED_TRACE(skin.what);
            SCOPED_TRACE(way);
            Begin(skin);
            const SState before = GetState();
            // Discards the edits from Begin, so that the check below sees only those of the
            // restoring.
            TakeEditsAsText();
            restore(before.saved);
            const SState after = GetState();
            // Comes after GetState, so edits that the editor makes late are caught too. LoadSong
            // has already taken the expected ones, and a host could record what is left as
            // automation.
            EXPECT_EQ(TakeEditsAsText(), "");
            EXPECT_EQ(after.sound, before.sound);
            EXPECT_EQ(after.saved, before.saved);
            EXPECT_TRUE(after.picture.pixels == before.picture.pixels);
        }
}
