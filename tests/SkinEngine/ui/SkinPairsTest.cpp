// Compares pairs of skins that must look the same. The first skin of a pair gets there by links, formulas and
// clicks, for example, while the second one simply declares the result.
#include "tests/SkinEngine/ui/SkinStage.h"

namespace Ardel::AppEngine {

namespace {

using namespace platform::headless;

// At the left of each skin is an invisible button that switches p between 0 and 1.
const std::string Switch = R"(<PARAM id="p" type="integer" max="1"/>
    <INVISIBLE_PARAM_BUTTON param_id="p" width="20" height="20"/>)";
const POINT OnSwitch{10, 10};

class SkinPairs : public SkinStage {
protected:
    Picture Show(const std::string& content, const std::vector<POINT>& clicks,
                 const std::string& attributes) {
        EXPECT_TRUE(Open("<ROW h_align=\"left\">" + Switch + content + "</ROW>",
                         "width=\"200\" height=\"100\" internal_v_align=\"top\" " + attributes))
            << report;
        EXPECT_EQ(report, "");
        for (const POINT& place : clicks) {
            AdvanceClock(2000); // so that two clicks don't count as a double-click
            Click(place.x, place.y);
            RunUntilIdle();
        }
        MoveMouse(1000, 700); // away from the skin, so that no widget is highlighted
        RunUntilIdle();
        return Screenshot(skin.GetHandle());
    }
};

struct SPair {
    const char* what;
    std::string changed;
    std::vector<POINT> clicks;
    std::string written;
    std::string attributes = "background_color=\"#FFFFFF\"";
};

// The items of `a` refer to an item of `b`. When the skin is opened again, it restores both counts.
const std::string StoredItems = R"(<PARAM_LINK from="p" to="b.count" trigger_condition="modify"/>
    <PARAM_LINK from="p" to="a.count" trigger_condition="modify"/>
    <COLLECTION id="a" persistent="true"><PARAM_TEXT param_id="b[0].n"/></COLLECTION>
    <COLLECTION id="b" persistent="true"><PARAM id="$item_id$.n" max="9" default="5"/></COLLECTION>)";
// When p becomes 1, the last page is shown. Only the first link makes that page valid, by setting `page.max`.
const std::string Pages =
    R"(<PARAM id="pages" max="2" default="2"/><PARAM id="page" type="integer" max="1" persistent="true"/>
       <PARAM_LINK from="pages" to="page.max"/>
       <PARAM_LINK from="p" to="page" formula="2*x" trigger_condition="modify"/>
       <PARAM_LINK from="page" to="boxes.count"/><COLLECTION id="boxes"><BOX color="#FF0000"/></COLLECTION>)";

TEST_F(SkinPairs, LookTheSame) {
    const SPair pairs[] = {
        {"a collection that gets an item",
         R"(<PARAM_LINK from="p" to="c.count"/><COLLECTION id="c"><BOX color="#FF0000"/></COLLECTION>)",
         {OnSwitch},
         R"(<BOX color="#FF0000"/>)"},
        {"a small number in a formula",
         R"(<VARIABLE id="a" formula="-1/50000"/><VARIABLE id="b" formula="$a$*10^6"/><TEXT value="$a$ $b$"/>)",
         {},
         R"(<TEXT value="-0.00002 -20"/>)"},
        {"a large number in a formula",
         R"(<VARIABLE id="a" formula="10^20"/><VARIABLE id="b" formula="$a$/10^19"/><TEXT value="$a$ $b$"/>)",
         {},
         R"(<TEXT value="100000000000000000000 10"/>)"},
        {"items that refer to each other",
         R"(<COLLECTION id="a" count="1"><PARAM id="$item_id$.n" max="9"/><PARAM_TEXT param_id="b[0].n"/>
                <PARAM_LINK from="b[0].n" to="$item_id$.n"/></COLLECTION>
            <COLLECTION id="b" count="1"><PARAM id="$item_id$.n" max="9" default="5"/>
                <PARAM_TEXT param_id="a[0].n"/></COLLECTION>)",
         {},
         R"(<PARAM id="n" max="9" default="5"/><PARAM_TEXT param_id="n"/><PARAM_TEXT param_id="n"/>)"},
        {"items that are created by a stored count", StoredItems, {OnSwitch}, StoredItems},
        {"only the names of an enumeration",
         R"(<PARAM id="e" type="enumeration" enum_values="A;B"/><TEXT string_id="e.enum_values"/>)",
         {},
         R"(<TEXT value="A;B"/>)"},
        {"one digit of a small number",
         R"(<PARAM id="n" max="1" default="0.04" significant_digits="1" value_format=".3"/>
            <PARAM_TEXT param_id="n" content="{text_value}"/>)",
         {},
         R"(<TEXT value="0.040"/>)"},
        {"values in the formats that a skin can choose",
         R"(<PARAM id="n" name="Rate" min="1" max="9999" default="2.5" unit="Hz"/>
            <PARAM id="large" max="9999" default="4700"/><COLUMN>
            <PARAM_TEXT param_id="n"/><PARAM_TEXT param_id="n" content="{name}: {value} {{{min} to {max}}"/>
            <PARAM_TEXT param_id="n" content="{value}" value_format=".3"/>
            <PARAM_TEXT param_id="n" content="{value}" value_format="+.3" drop_trailing_zeros="true"/>
            <PARAM_TEXT param_id="large" content="{value}" value_suffix="true"/>
            <PARAM_TEXT param_id="large" content="{value}" value_suffix="true" add_space_after_value="true"/></COLUMN>)",
         {},
         R"(<COLUMN><TEXT value="2.5 Hz"/><TEXT value="Rate: 2.5 {1.0 to 9999.0}"/><TEXT value="2.500"/>
            <TEXT value="+2.5"/><TEXT value="4.7k"/><TEXT value="4.7 k"/></COLUMN>)"},
        {"texts at the left and right of their elements",
         R"(<COLUMN><TEXT value="A" width="90" text_h_align="left"/><TEXT value="A" width="90" text_h_align="right"/>
            </COLUMN>)",
         {},
         R"(<COLUMN width="90"><TEXT value="A" h_align="left"/><TEXT value="A" h_align="right"/></COLUMN>)"},
        {"texts at the top and bottom of their elements",
         R"(<TEXT value="A" height="90" text_v_align="top"/><TEXT value="A" height="90" text_v_align="bottom"/>)",
         {},
         R"(<ROW height="90"><TEXT value="A" v_align="top"/><TEXT value="A" v_align="bottom"/></ROW>)"},
        {"a ruler whose values begin at their positions",
         R"(<RULER param_info_id="p.info" positions_count="2" width="91" h_margin="20"/>)",
         {},
         R"(<LAYER_STACK width="91"><TEXT value="0.0" h_align="left" h_offset="20"/>
            <TEXT value="1.0" h_align="left" h_offset="70"/></LAYER_STACK>)"},
        {"a disabled value with a colour of its own",
         R"(<PARAM_TEXT_CONTROL param_id="p" enabled="false" text_color_disabled="#FF0000"/>)",
         {},
         R"(<PARAM_TEXT param_id="p" text_color="#FF0000"/>)"},
        {"a straight line with half as many points",
         R"(<FORMULA_CURVE id="c" formula="0.5" x_max="1" y_max="1"/>
            <CURVE_GRAPH curve_id="c" width="40" height="30" anti_alias="false" sample_rate="0.5"/>)",
         {},
         R"(<FORMULA_CURVE id="c" formula="0.5" x_max="1" y_max="1"/>
            <CURVE_GRAPH curve_id="c" width="40" height="30" anti_alias="false"/>)"},
        {"a stored value that is valid only after links have set its range", Pages, {OnSwitch}, Pages},
        {"a button whose parameter gets its range later",
         R"(<PARAM id="band" type="integer" max="0"/><PARAM_LINK from="p" to="band.max" formula="2*x"/>
            <INVISIBLE_PARAM_BUTTON param_id="band" width="20" height="20"/>
            <PARAM_LINK from="band" to="c.count"/><COLLECTION id="c"><BOX color="#FF0000"/></COLLECTION>)",
         {OnSwitch, {30, 10}},
         R"(<INVISIBLE_PARAM_BUTTON param_id="p" width="20" height="20"/><BOX color="#FF0000"/>)"},
        {"a persistent size that was never set",
         R"(<PERSISTENT_OBJECTS object_ids="bar.width;bar.height"/>
            <ROW id="bar"><BOX color="#FF0000"/></ROW>)",
         {},
         R"(<ROW><BOX color="#FF0000"/></ROW>)"},
        {"a layer with its own window covers the layers before it",
         R"(<LAYER_STACK><BOX color="#FF0000" system_widget="true"/>
            <ROW><BOX color="#00FF00" system_widget="true"/></ROW>
            <BOX color="#0000FF" system_widget="true"/></LAYER_STACK>)",
         {},
         R"(<BOX color="#0000FF"/>)"},
        {"a collection in a row of a table, without items",
         R"(<TABLE spacing="20"><TABLE_ROW><BOX color="#FF0000"/><COLLECTION id="c"><BOX/></COLLECTION></TABLE_ROW>
            </TABLE><BOX color="#0000FF"/>)",
         {},
         R"(<BOX color="#FF0000"/><BOX color="#0000FF"/>)"},
        {"a row with a height and a collection without items",
         R"(<TABLE margin="5"><TABLE_ROW height="40"><COLLECTION id="c"><BOX/></COLLECTION></TABLE_ROW>
            </TABLE><BOX color="#0000FF"/>)",
         {},
         R"(<TABLE margin="5"><TABLE_ROW height="40"><CELL/></TABLE_ROW></TABLE><BOX color="#0000FF"/>)"},
        {"a table that loses all rows",
         R"(<PARAM_LINK from="p" to="c.count" formula="1 - x"/>
            <TABLE><COLLECTION id="c"><TABLE_ROW><BOX/></TABLE_ROW></COLLECTION></TABLE><BOX color="#0000FF"/>)",
         {OnSwitch},
         R"(<BOX color="#0000FF"/>)"},
        {"a text as wide as its column",
         R"(<COLUMN width="40"><TEXT width="100%" multiline="true" word_break="true" value="one two three"/>
            <BOX/></COLUMN>)",
         {},
         R"(<COLUMN width="40"><TEXT width="40" multiline="true" word_break="true" value="one two three"/>
            <BOX/></COLUMN>)"},
        {"a text that becomes narrower",
         R"(<PARAM_LINK from="p" to="t.width" formula="150 - 110 * x"/>
            <COLUMN><TEXT id="t" width="150" multiline="true" word_break="true" value="one two three"/>
            <BOX/></COLUMN>)",
         {OnSwitch},
         R"(<COLUMN><TEXT width="40" multiline="true" word_break="true" value="one two three"/><BOX/></COLUMN>)"},
        {"a table that is too full, next to a text as wide as its column",
         R"(<TABLE width="60"><TABLE_ROW><BOX color="#FF0000" flex="1"/><BOX color="#00FF00" width="60"/>
            <BOX color="#0000FF" width="40" flex="0.5"/></TABLE_ROW></TABLE>
            <COLUMN width="40"><TEXT width="100%" multiline="true" word_break="true" value="one two three"/></COLUMN>)",
         {},
         R"(<TABLE width="60"><TABLE_ROW><BOX color="#FF0000" flex="1"/><BOX color="#00FF00" width="60"/>
            <BOX color="#0000FF" width="40" flex="0.5"/></TABLE_ROW></TABLE>
            <COLUMN width="40"><TEXT width="40" multiline="true" word_break="true" value="one two three"/></COLUMN>)"},
        {"a translucent skin that is drawn several times",
         R"(<PARAM_TEXT param_id="p"/>)",
         {OnSwitch, OnSwitch},
         R"(<PARAM_TEXT param_id="p"/>)",
         R"(background_color="#FFFFFF" opacity="0.5")"},
        {"a text box below a panel, with another text",
         R"(<LAYER_STACK><PARAM_TEXT_EDIT_BOX param_id="p" width="60"/>
            <BOX color="#FF0000" width="60" height="20" system_widget="true"/></LAYER_STACK>)",
         {OnSwitch},
         R"(<BOX color="#FF0000" width="60" height="20"/>)"},
        {"a text box that moves away from below a panel",
         R"(<PARAM id="q"/><PARAM_LINK from="p" to="b.h_offset" formula="70 * x"/>
            <LAYER_STACK><PARAM_TEXT_EDIT_BOX id="b" param_id="q" width="60"/>
            <BOX color="#FF0000" width="60" height="20" opacity="0.5" system_widget="true"/></LAYER_STACK>)",
         {OnSwitch},
         R"(<PARAM id="q"/><LAYER_STACK><PARAM_TEXT_EDIT_BOX h_offset="70" param_id="q" width="60"/>
            <BOX color="#FF0000" width="60" height="20" opacity="0.5" system_widget="true"/></LAYER_STACK>)"},
    };
    for (const SPair& pair : pairs) {
        SCOPED_TRACE(pair.what);
        const Picture changed = Show(pair.changed, pair.clicks, pair.attributes);
        const Picture written = Show(pair.written, {}, pair.attributes);
        EXPECT_TRUE(changed.width == written.width && changed.height == written.height &&
                    changed.pixels == written.pixels);
    }
}

TEST_F(SkinPairs, TextStylesAreVisibleAndInherited) {
    const std::string text = R"(value="Many words" width="100" height="50")";
    const std::string white = R"(background_color="#FFFFFF")";
    const Picture plain = Show("<TEXT " + text + "/>", {}, white);
    for (const std::string style :
         {R"(font_face="DejaVu Sans Mono")", R"(font_size="20")", R"(font_height="20")", R"(font_width="12")",
          R"(font_weight="bold")", R"(font_style="italic")", R"(text_decoration="underline")",
          R"(font_quality="no_anti_alias")", R"(font_escapement="20")", R"(text_color="#FF0000")"}) {
        const Picture styled = Show("<TEXT " + text + " " + style + "/>", {}, white);
        EXPECT_FALSE(styled.pixels == plain.pixels) << style;
        const Picture inherited = Show("<CELL " + style + "><TEXT " + text + "/></CELL>", {}, white);
        EXPECT_TRUE(inherited.pixels == styled.pixels) << style;
    }
    const std::string box = R"(<STRING id="s" default="Words"/><TEXT_EDIT_BOX string_id="s" )";
    const Picture plainBox = Show(box + "/>", {}, white);
    for (const std::string style :
         {R"(font_weight="bold")", R"(text_color="#FF0000")", R"(background_color="#FFFF00")"})
        EXPECT_FALSE(Show(box + style + "/>", {}, white).pixels == plainBox.pixels) << style;
}

} // namespace

} // namespace Ardel::AppEngine
