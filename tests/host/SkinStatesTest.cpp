// What comes back is as it was: with an editor that is opened again, with a song, and with Undo and Redo.
#include "tests/host/EditorStage.h"

#include <sstream>

using namespace Host;
namespace headless = platform::headless;

namespace {

struct SSkin {
    const char* what;
    std::string content;  // STORED is a parameter that songs keep, PUSH turns one by a step
    std::string clicks;   // on the first widget, "0", and those to the right of it
    float automated = -1; // what the host sets the delay to afterwards
    bool isOfSong = false;
};

// The second parameter gets twice the range.
const std::string Wider =
    R"(<STORED id="wide" max="1"/><PUSH param_id="wide"/><STORED id="p"/><PUSH param_id="p"/>
    <PARAM_LINK from="wide" to="p.max" formula="10 + 10 * x"/>)";

// The range of the item's first value follows one of the skin, and the sound its second.
const std::string PositionsInItems =
    R"(<STORED id="b" max="4"/><PUSH param_id="b"/><PARAM_LINK from="c[0].w" to="dsp.input4"/>
    <COLLECTION id="c" count="1" persistent="true"><STORED id="$item_id$.v" max="4" default="1"/>
    <PARAM id="$item_id$.w" max="20"/><PARAM_LINK from="b" to="$item_id$.v.max" formula="4 + x"/>)";

const SSkin Skins[] = {
    {"no links", R"(<STORED id="p"/><PUSH param_id="p"/><PARAM_TEXT param_id="p"/>)", "0"},
    {"a link to the sound", R"(<STORED id="p"/><PUSH param_id="p"/><PARAM_LINK from="p" to="dsp.input4"/>)",
     "00"},
    {"and in a skin of the song's own",
     R"(<STORED id="p"/><PUSH param_id="p"/><PARAM_LINK from="p" to="dsp.input4"/>)", "00", -1, true},
    {"items that move the sound",
     R"(<COLLECTION id="c" count="2" persistent="true">
        <STORED id="$item_id$.v"/><PUSH param_id="$item_id$.v"/>
        <PARAM_LINK from="$item_id$.v" to="dsp.input6" mode="diff"/></COLLECTION>)",
     "01"},
    {"and both ways",
     R"(<COLLECTION id="c" count="2" persistent="true">
        <STORED id="$item_id$.v"/><PUSH param_id="$item_id$.v"/>
        <PARAM_CONNECTION id1="$item_id$.v" id2="dsp.input6" mode="diff"/></COLLECTION>)",
     "01"},
    {"items that set the sound",
     R"(<COLLECTION id="c" count="1" persistent="true"><STORED id="$item_id$.v"/><PUSH param_id="$item_id$.v"/>
        <PARAM_LINK from="$item_id$.v" to="dsp.input4"/></COLLECTION>)",
     "00"},
    {"items that follow the sound, of which the host has made another one",
     R"(<STORED id="n" max="1"/><PUSH param_id="n"/><PARAM_LINK from="n" to="c.count"/><COLLECTION id="c">
        <STORED id="$item_id$.v" type="continuous" max="50"/><PARAM_TEXT param_id="$item_id$.v"/>
        <PARAM_CONNECTION id1="dsp.input4" id2="$item_id$.v"/></COLLECTION>)",
     "0", 0.25f},
    {"items that set the sound when they change",
     R"(<COLLECTION id="c" count="2" persistent="true">
        <STORED id="$item_id$.v"/><PUSH param_id="$item_id$.v"/>
        <PARAM_LINK from="$item_id$.v" to="dsp.input4" trigger_condition="modify"/></COLLECTION>)",
     "01", 0.25f},
    {"items that a link counts",
     R"(<STORED id="n" max="1"/><PUSH param_id="n"/><PARAM_LINK from="n" to="c.count"/>
        <COLLECTION id="c"><STORED id="$item_id$.v"/><PUSH param_id="$item_id$.v"/>
        <PARAM_TEXT param_id="$item_id$.v"/></COLLECTION>)",
     "01"},
    {"their texts and curves",
     R"(<STORED id="n" max="1"/><PUSH param_id="n"/><PARAM_LINK from="n" to="c.count"/>
        <PARAM id="p" type="integer" max="4"/><PUSH param_id="p"/><FORMULA_CURVE id="line" formula="p * x"/>
        <COLLECTION id="c"><STRING id="$item_id$.text" persistent="true"/><TEXT string_id="$item_id$.text"/>
        <PARAM_TO_STRING_LINK from="p" to="$item_id$.text" trigger_condition="modify"/>
        <CURVE id="$item_id$.curve" persistent="true"/>
        <CURVE_LINK from="line" to="$item_id$.curve" trigger_condition="modify"/></COLLECTION>)",
     "01"},
    {"their own items",
     R"(<STORED id="n" max="1"/><PUSH param_id="n"/><PARAM_LINK from="n" to="c.count"/>
        <COLLECTION id="c"><PUSH param_id="$item_id$.d.count"/>
        <COLLECTION id="$item_id$.d" max_count="3" persistent="true"><STORED id="$item_id$.v"/>
        <PUSH param_id="$item_id$.v"/><PARAM_TEXT param_id="$item_id$.v"/></COLLECTION></COLLECTION>)",
     "012"},
    {"a connection above the link that makes room for its value",
     R"(<PARAM id="room" max="9" default="9"/><STORED id="p" type="continuous" max="3"/>
        <PARAM_CONNECTION id1="dsp.input4" id2="p"/><PARAM_LINK from="room" to="p.max"/>)",
     "", 0.25f},
    {"a link that follows changes above the one that makes them",
     R"(<STORED id="knob"/><PUSH param_id="knob"/><PARAM id="mid" max="9"/>
        <PARAM_LINK from="mid" to="dsp.input4" mode="diff"/><PARAM_LINK from="knob" to="mid"/>)",
     "00"},
    {"and one that would follow the end of the skin, though not its beginning",
     R"(<STORED id="p"/><PUSH param_id="p"/><PARAM_LINK from="alive" to="dsp.input4" mode="diff"/>)", "0"},
    {"a value that a link makes room for",
     R"(<PARAM id="pages" max="9" default="9"/><STORED id="page" max="1"/><PUSH param_id="page"/>
        <PARAM_LINK from="pages" to="page.max"/><PARAM_LINK from="page" to="dsp.input4"/>)",
     "00"},
    {"and one whose room comes by way of a connection",
     R"(<PARAM id="pages" max="9" default="9"/><PARAM id="last" max="9" default="1"/>
        <STORED id="page" max="1"/><PUSH param_id="page"/><PARAM_TEXT param_id="page"/>
        <PARAM_LINK from="last" to="page.max"/><PARAM_CONNECTION id1="pages" id2="last"/>)",
     "00"},
    {"a value that fits, though its room comes late",
     R"(<PARAM id="pages" max="9" default="9"/><PARAM id="last" max="9"/><STORED id="page"/>
        <PUSH param_id="page"/><PARAM_LINK from="page" to="dsp.input4"/>
        <PARAM_LINK from="last" to="page.max"/><PARAM_LINK from="pages" to="last"/>)",
     "00"},
    {"and by way of a formula",
     R"(<PARAM id="pages" max="9" default="9"/><PARAM id="last" max="9"/><STORED id="page"/>
        <PUSH param_id="page"/><PARAM_LINK from="page" to="dsp.input4"/>
        <FORMULA_PARAM id="room" formula="last"/><PARAM_LINK from="room" to="page.max"/>
        <PARAM_LINK from="pages" to="last"/>)",
     "00"},
    {"a link of positions whose source gets another range",
     Wider + R"(<PARAM_LINK from="p" to="dsp.input4" normalized="true"/>)", "110"},
    {"and a link of several", Wider + R"(<PARAM_MULTI_LINK from="p" to="dsp.input4" normalized="true"/>)",
     "110"},
    {"and a connection", R"(<PARAM_CONNECTION id1="p" id2="dsp.input4" normalized="true"/>)" + Wider, "110"},
    {"links of positions in items",
     PositionsInItems + R"(<PARAM_LINK from="$item_id$.v" to="$item_id$.w" normalized="true"/></COLLECTION>)",
     "0"},
    {"and links of several",
     PositionsInItems +
         R"(<PARAM_MULTI_LINK from="$item_id$.v" to="$item_id$.w" normalized="true"/></COLLECTION>)",
     "0"},
    {"and connections",
     PositionsInItems +
         R"(<PARAM_CONNECTION id1="$item_id$.v" id2="$item_id$.w" normalized="true"/></COLLECTION>)",
     "0"},
    {"an item's value that has gone on from the position that leads it",
     R"(<STORED id="n"/><PUSH param_id="n"/><STORED id="a" default="5"/>
        <PARAM_LINK from="n" to="a.max" formula="10 + x"/><COLLECTION id="c" count="1" persistent="true">
        <STORED id="$item_id$.w"/><PUSH param_id="$item_id$.w"/>
        <PARAM_LINK from="a" to="$item_id$.w" normalized="true"/></COLLECTION>)",
     "01"},
};

class SkinStates : public EditorStage {
protected:
    static constexpr Cell First = Next; // of the content; Undo and Redo have their places before it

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
    void CreateEffect() {
        editor.reset();
        host.reset();
        plugin->effect = plugin->library->CreateEffect(plugin->classId);
        host.emplace(plugin->effect.Get());
    }
    void Begin(const SSkin& skin) {
        WriteSkinOf(skin.isOfSong ? "" : skin.content, "default.xml");
        WriteSkinOf(skin.content, "song.xml");
        CreateEffect();
        if (skin.isOfSong) {
            const std::string file = "useDefault=\"0\" skinFile=\"Skins\\song.xml\"";
            EXPECT_EQ(LoadChanged(Save(), "useDefault=\"1\"", file), S_OK);
        }
        Open();
        for (const char place : skin.clicks) {
            const std::string before = SaveGUI();
            Click(static_cast<Cell>(First + place - '0'));
            EXPECT_NE(SaveGUI(), before);
        }
        if (skin.automated >= 0) host->params->SetParam(BuiltPlugin::Delay, skin.automated);
        Settle();
    }
    void LoadSong(const std::string& song) {
        host->TakeEdits();
        EXPECT_EQ(plugin->Load(*plugin->effect, song), S_OK);
        EXPECT_EQ(host->TakeEdits().size(), 3 * host->GetCount()) << "each value is told once";
        EXPECT_EQ(Save(), song);
        Settle();
    }

    struct SState {
        std::vector<double> sound;
        std::string saved;
        headless::Picture picture;
    };
    SState GetState() const {
        headless::MoveMouse(1000, 700); // nothing is lit by the mouse
        headless::RunUntilIdle();
        SState state{{}, Save(), Look()};
        for (int i = 0; i < GetConnections().inputParams->GetCount(); ++i)
            state.sound.push_back(GetInput(i));
        return state;
    }
    std::string TakeHeard() {
        constexpr const char* kinds[] = {"begin ", "set ", "end "};
        std::ostringstream heard;
        for (const ParamEdit& edit : host->TakeEdits())
            heard << kinds[edit.kind] << edit.index << " to " << edit.value << "; ";
        return heard.str();
    }

    std::optional<AutomationClient> host;
};

} // namespace

TEST_F(SkinStates, ComeBackAsTheyWere) {
    Load();
    const auto changeAndUndo = [this](auto&) {
        for (const Cell cell : {First, Undo, Redo, Undo})
            Click(cell);
        host->TakeEdits();
    };
    const std::pair<const char*, std::function<void(const std::string&)>> ways[] = {
        {"opened again", [this](auto&) { editor.reset(), Open(); }},
        {"loaded", [this](auto& song) { LoadSong(song); }},
        {"loaded while it is closed", [this](auto& song) { editor.reset(), LoadSong(song), Open(); }},
        {"loaded into another effect", [this](auto& song) { CreateEffect(), LoadSong(song), Open(); }},
        {"loaded into another editor", [this](auto& song) { CreateEffect(), Open(), LoadSong(song); }},
        {"changed and undone", changeAndUndo},
    };
    for (const SSkin& skin : Skins)
        for (const auto& [way, comeBack] : ways) {
            SCOPED_TRACE(skin.what);
            SCOPED_TRACE(way);
            Begin(skin);
            const SState before = GetState();
            TakeHeard();
            comeBack(before.saved);
            const SState after = GetState();
            EXPECT_EQ(TakeHeard(), "");
            EXPECT_EQ(after.sound, before.sound);
            EXPECT_EQ(after.saved, before.saved);
            EXPECT_TRUE(after.picture.pixels == before.picture.pixels);
        }
}
