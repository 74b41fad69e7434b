// A skin must look the same however its author writes it.
#include "tests/SkinEngine/ui/Gallery.h"

#include <algorithm>
#include <map>

namespace Ardel::AppEngine {

// Draws the gallery plainly once, then in each of the other ways, and expects the same pixels.
// This works because the wrappers add no size or position of their own; one that did would move
// the elements and fail the test.
TEST_F(Gallery, LooksTheSameHoweverItIsWritten) {
    const std::string all = WriteAll();
    // Needed by the first way, which includes this file, so it must be written before the loop.
    folder.Write("all.xml", all);
    // The content replaces the plain gallery, and the attributes go to the skin itself. The text
    // in what is printed when a comparison fails. shownBy stays null for the ways that show the
    // elements at once.
    const struct {
        const char* what;
        std::string content;
        std::string attributes = "";
        const char* shownBy = nullptr; // shows the elements when it becomes 1
    } ways[] = {
        {"included from another file", R"(<INCLUDE file="all.xml"/>)"},
        {"in a template", R"(<TEMPLATE id="ALL">)" + all + "</TEMPLATE><ALL/>"},
        {"repeated once", R"(<REPEAT count="1">)" + all + "</REPEAT>"},
        {"in a collection", R"(<COLLECTION id="c" count="1">)" + all + "</COLLECTION>"},
        {"in an item that is added later", R"(<COLLECTION id="c">)" + all + "</COLLECTION>", "", "c.count"},
        {"on a page that is displayed later", R"(<CELL id="page" display="false">)" + all + "</CELL>", "",
         "page.display"},
        {"on a page that becomes visible later",
         R"(<IMAGE_GROUP_BOX id="page" visible="false">)" + all + "</IMAGE_GROUP_BOX>", "", "page.visible"},
        {"in memory first", all, R"(buffered="true")"},
        {"in a window of its own", R"(<IMAGE_GROUP_BOX system_widget="true">)" + all + "</IMAGE_GROUP_BOX>"},
        {"in separate windows", all, R"(light_mode="false")"},
        {"with a high priority", all, R"(refresh_priority="high")"},
    };
    // The reference is drawn by the same Show as the others, so only the way of writing can make a
    // difference.
    const auto expected = Show(all);
    for (const auto& way : ways) {
        // Names the parameter in the skin that the test later fetches with GetParam. It is added
        // only when there is one to change.
        const std::string used =
            way.shownBy ? std::string("<EXPOSED_OBJECTS object_ids=\"") + way.shownBy + "\"/>" : "";
        auto picture = Show(way.content + used, way.attributes);
        if (way.shownBy) {
            // The elements must be hidden at first. Without this check, a way that shows them from
            // the start would pass without testing the later change.
            EXPECT_FALSE(picture.pixels == expected.pixels) << way.what;
            // Takes the place of a user or script that shows the page or adds the item. The skin
            // stays open, so this tests the update of an existing skin and not a new layout from
            // the start.
            GetParam(way.shownBy).SetValue(1);
            // Show has taken its picture before the change, so a second one is needed.
            picture = TakePicture();
        }
        EXPECT_TRUE(picture.pixels == expected.pixels) << way.what;
    }
}

// In the expected pictures, each letter is the colour of 10 x 10 pixels, and "|" begins a new line. A dot is
// white. White areas at the end of a line and at the bottom are left out.
TEST_F(Gallery, ElementsLookAsTheirAttributesSay) {
    // Turns the top left 80 x 40 pixels of a picture into letters, so that a case can state its
    // result as a short string and a failure prints something readable.
    const auto read = [](const platform::headless::Picture& picture) {
        const std::map<uint32_t, char> letters = {{0xFFFFFF, '.'}, {0, 'k'},        {0xFF0000, 'r'},
                                                  {0x00FF00, 'g'}, {0x0000FF, 'b'}, {0xFFFF00, 'y'},
                                                  {0xFF00FF, 'm'}, {0x00FFFF, 'c'}};
        std::string text;
        // Samples the middle of each square, at 5, 15, 25 and so on, so an edge that is a few
        // pixels off doesn't change the letter. This gives four lines of eight letters.
        for (int y = 5; y < 40; y += 10, text += '|')
            for (int x = 5; x < 80; x += 10) {
                // The table has no alpha, so it is masked out before the search.
                const auto letter = letters.find(picture.At(x, y) & 0xFFFFFF);
                // Colours outside the table, such as the grey pieces of the frame, become question
                // marks.
                text += letter == letters.end() ? '?' : letter->second;
            }
        // Removes one dot before a line end at a time until no line ends in a dot. Two boxes side
        // by side give rb and six dots, then three lines of dots, which shrink to rb||||.
        for (size_t end; (end = text.find(".|")) != text.npos;)
            text.erase(end, 1);
        // Cuts off the line ends after the last letter, so rb|||| becomes rb. For a white picture
        // nothing is found, and npos + 1 is 0, which leaves an empty string.
        return text.erase(text.find_last_not_of('|') + 1);
    };
    // R, G and B are boxes of 10 x 10 pixels, unless they have other sizes.
    const std::string definitions = R"(<DEFINE>
        <R base_type="BOX" color="#FF0000"/><G base_type="BOX" color="#00FF00"/><B base_type="BOX" color="#0000FF"/>
        <KNOB base_type="IMAGE_PARAM_KNOB" param_id="third" image="strip.png" images_count="4"/>
        <METER base_type="IMAGE_PARAM_METER" param_id="third" image="strip.png" images_count="4"/>
        <BUTTON base_type="IMAGE_PARAM_BUTTON" param_id="third" image="strip.png" images_count="4"/>
        <PUSH base_type="INVISIBLE_PARAM_BUTTON" param_id="third"/>
        <SLIDER base_type="IMAGE_PARAM_SLIDER" param_id="third" image="rail.png" thumb_image="thumb.png"/>
        <SCALE base_type="COLOR_SCALE" param_info_id="third.info" positions_count="2" low_color="#FF0000"
            high_color="#0000FF" width="40" height="40"/>
        <MAP base_type="SURFACE_COLORMAP_2DPLOT" surface_id="step" low_color="#FF0000" high_color="#0000FF"
            width="40" height="40"/>
        <BARS base_type="CURVE_GRAPH" curve_id="stairs" graph_style="bargraph" color="#0000FF" anti_alias="false"
            width="80" height="40"/></DEFINE>
        <FORMULA_SURFACE id="step" formula="x>0.5" x_max="1" y_max="1" z_max="1"/>
        <FORMULA_CURVE id="stairs" formula="0.25+(x>0.5)/2" x_max="1" y_max="1"/>)";
    // Each case opens its own skin. The parameter third has the value 1 of 0 to 3, so a knob shows
    // the second image, green, and with reverse="true" the third, blue. In a row of 80 pixels, two
    // boxes leave 60, so by default they are centred after three dots.
    const struct {
        // Comes after the definitions, so it can use their short names and set further attributes
        // or replace those given there.
        const char* content;
        // A third of the 80 pixels of wide.png is 26.7, so the linear meter is blue at the samples
        // 5, 15 and 25 and red from 35 on. The curve is 0.25 in its left half and 0.75 in its
        // right, so at a height of 40 the bars are 10 and 30 pixels high: one line of letters and
        // three.
        const char* expected;
    } cases[] = {
        {R"(<ROW><R/><B/></ROW>)", "rb"},
        {R"(<ROW spacing="10"><R/><B/></ROW>)", "r.b"},
        {R"(<ROW h_margin="20" v_margin="10"><R/><B/></ROW>)", "|..rb"},
        {R"(<ROW margin="10"><R/><B/></ROW>)", "|.rb"},
        {R"(<ROW width="80"><R/><B/></ROW>)", "...rb"},
        {R"(<ROW width="80" internal_h_align="left"><R/><B/></ROW>)", "rb"},
        {R"(<ROW width="80" internal_h_align="right"><R/><B/></ROW>)", "......rb"},
        {R"(<ROW><G height="30"/><R v_align="top"/><R/><R v_align="bottom"/></ROW>)", "gr|g.r|g..r"},
        {R"(<ROW width="80"><R/><B flex="1"/><R/></ROW>)", "rbbbbbbr"},
        {R"(<ROW width="70"><R/><B flex="1"/><G flex="2"/></ROW>)", "rbbgggg"},
        {R"(<ROW width="80" internal_h_align="left"><R width="50%"/><B/></ROW>)", "rrrrb"},
        {R"(<ROW width="30" reflow="true" v_margin="10"><R/><B/><R/><B/></ROW>)", "|rbr||.b"},
        {R"(<ROW><R display="false"/><B/></ROW>)", "b"},
        {R"(<ROW><R visible="false"/><B/></ROW>)", ".b"},
        {R"(<ROW><R h_offset="20" v_offset="10"/><B/></ROW>)", ".b|..r"},
        {R"(<COLUMN><R/><B/></COLUMN>)", "r|b"},
        {R"(<COLUMN spacing="10"><R/><B/></COLUMN>)", "r||b"},
        {R"(<COLUMN height="30" internal_v_align="bottom"><R/></COLUMN>)", "||r"},
        {R"(<COLUMN><G width="30"/><R h_align="left"/><R/><R h_align="right"/></COLUMN>)", "ggg|r|.r|..r"},
        {R"(<COLUMN height="40"><R height="50%"/><B/></COLUMN>)", "r|r|b"},
        {R"(<LAYER_STACK><G width="30"/><B/></LAYER_STACK>)", "gbg"},
        {R"(<CELL><R/><B/></CELL>)", "r|b"},
        {R"(<CELL><PUSH width="30"><R/></PUSH><B/></CELL>)", ".r|.b"},
        {R"(<ROW><PUSH height="30"><R/></PUSH><B/></ROW>)", "|rb"},
        {R"(<CELL layout_type="row"><R/><B/></CELL>)", "rb"},
        {R"(<TABLE h_spacing="10"><TABLE_ROW><R/><B/></TABLE_ROW><TABLE_ROW><G width="30"/><B/></TABLE_ROW></TABLE>)",
         ".r..b|ggg.b"},
        {R"(<TABLE v_spacing="10"><TABLE_ROW height="20"><R/></TABLE_ROW><TABLE_ROW><B/></TABLE_ROW></TABLE>)",
         "r|||b"},
        {R"(<TABLE height="40"><TABLE_ROW flex="1"><R/></TABLE_ROW><TABLE_ROW><B/></TABLE_ROW></TABLE>)",
         "|r||b"},
        {R"(<TABLE height="40"><TABLE_ROW height="25%"><R/></TABLE_ROW><TABLE_ROW><B/></TABLE_ROW></TABLE>)",
         "|r|b"},
        {R"(<IMAGE image="thumb.png" width="30" height="20" repeat="true"/>)", "mmm|mmm"},
        {R"(<IMAGE image="strip.png" width="20" height="40" stretch="true"/>)", "rr|gg|bb|yy"},
        {R"(<IMAGE_GROUP_BOX image="frame.png" width="40" height="30"><R/><B/></IMAGE_GROUP_BOX>)",
         "?r??|?b??|????"},
        {R"(<ROW><KNOB/><R/></ROW>)", "ggr|gg"},
        {R"(<ROW><METER/><R/></ROW>)", "ggr|gg"},
        {R"(<ROW><BUTTON/><R/></ROW>)", "ggr|gg"},
        {R"(<KNOB reverse="true"/>)", "bb|bb"},
        {R"(<ROW><KNOB image="wide.png" images_count="2" image_orientation="horizontal"/><B/></ROW>)",
         "rrrrb"},
        {R"(<ROW><IMAGE_PARAM_TOGGLE_SWITCH param_id="third" image="thumb.png"/><R/></ROW>)", "mr"},
        {R"(<ROW><IMAGE_ACTION_BUTTON action="go" image="thumb.png"/><R/></ROW>)", "mr"},
        {R"(<SLIDER/>)", "r|r|r|m"},
        {R"(<SLIDER orientation="horizontal" image="wide.png"/>)", "bbbmrrrr"},
        {R"(<SLIDER orientation="horizontal" image="wide.png" thumb_image="long.png" margin_after="20"/>)",
         "..mmmmrr"},
        {R"(<SLIDER orientation="horizontal" image="wide.png" margin_before="5" margin_after="5"/>)",
         "bbmrrrrr"},
        {R"(<SLIDER orientation="horizontal" image="wide.png" reverse="true"/>)", "rrrrrmbb"},
        {R"(<IMAGE_PARAM_LINEAR_METER param_id="third" image="rail.png"/>)", "r|r|r|b"},
        {R"(<IMAGE_PARAM_LINEAR_METER param_id="third" image="wide.png" orientation="horizontal"/>)",
         "bbbrrrrr"},
        {R"(<ROW><SLIDER height="20"/><SLIDER width="20"/><R/></ROW>)", ".r|.r|mr.r|.m"},
        {R"(<ROW><IMAGE_PARAM_LINEAR_METER param_id="third" image="rail.png" width="20" height="30"/><R/></ROW>)",
         "r|r.r|b"},
        {R"(<SLIDER orientation="horizontal" image="wide.png" thumb_image="long.png" thumb_h_center="35"/>)",
         "...mmmmr"},
        {R"(<SLIDER orientation="horizontal" image="wide.png" thumb_image="rail.png" thumb_v_center="35"/>)",
         "...r|...r|...r|bbbrrrrr"},
        {R"(<SLIDER orientation="horizontal" image="wide.png" thumb_image="rail.png" v_center="0"/>)",
         "...r|...r|bbbrrrrr|...r"},
        {R"(<XYZ_IMAGE_PARAM_JOYSTICK x_param_id="third" thumb_image="thumb.png" width="40" height="40"/>)",
         "|||.m"},
        {R"(<SCALE/>)", "rrbb|rrbb|rrbb|rrbb"},
        {R"(<SCALE orientation="vertical"/>)", "bbbb|bbbb|rrrr|rrrr"},
        {R"(<MAP/>)", "rrbb|rrbb|rrbb|rrbb"},
        {R"(<MAP sample_rate="0.5"/>)", "rrbb|rrbb|rrbb|rrbb"},
        {R"(<MAP orientation="vertical"/>)", "bbbb|bbbb|rrrr|rrrr"},
        {R"(<MAP x_reverse="true"/>)", "bbrr|bbrr|bbrr|bbrr"},
        {R"(<MAP x_zoom="2"/>)", "rrrr|rrrr|rrrr|rrrr"},
        {R"(<MAP x_zoom="2" x_offset="1"/>)", "bbbb|bbbb|bbbb|bbbb"},
        {R"(<BARS/>)", "|....bbbb|....bbbb|bbbbbbbb"},
        {R"(<BARS x_reverse="true"/>)", "|bbbb|bbbb|bbbbbbbb"},
        {R"(<BARS y_reverse="true"/>)", "bbbbbbbb|....bbbb|....bbbb"},
        {R"(<BARS orientation="vertical"/>)", "bb|bb|bbbbbb|bbbbbb"},
    };
    // The sizes are multiples of 10, so the pictures fill whole letters. The normal tracks are red
    // and the selected ones blue, which makes the value visible as the place where the colour
    // changes. They must be written before the first case is shown.
    WritePicture("long.png", 40, 10, {0xFF00FF});
    WritePicture("wide.png", 80, 10, {0xFF0000});
    WritePicture("wide_selected.png", 80, 10, {0x0000FF});
    WritePicture("rail.png", 10, 40, {0xFF0000});
    WritePicture("rail_selected.png", 10, 40, {0x0000FF});
    for (const auto& each : cases)
        EXPECT_EQ(read(Show(definitions + each.content)), each.expected) << each.content;
}

// For example, an author may put a grid on top of an XY pad.
TEST_F(Gallery, ElementsThatShowSomethingLetClicksThrough) {
    // Eight cells of 50 pixels fill the row's width of 400 exactly, so the ninth wraps to the
    // second line. The positions of the clicks below depend on this.
    constexpr int side = 50, columns = 8;
    std::string buttons = R"(<ROW reflow="true" width="400">)";
    std::vector<std::string> names;
    // Elements that only display something. Those that react to the mouse themselves, such as
    // knobs and buttons, would rightly keep the click.
    for (const char* const name :
         {"TEXT", "IMAGE", "IMAGE_GROUP_BOX", "PARAM_TEXT", "IMAGE_PARAM_METER", "IMAGE_PARAM_LINEAR_METER",
          "CURVE_GRAPH", "GRID", "CURVE_GRID", "RULER", "CURVE_XSCALE", "CURVE_YSCALE", "XY_CURVES_GRAPH",
          "SURFACE_COLORMAP_2DPLOT", "COLOR_SCALE"}) {
        // The projection compares the names as strings, not as pointers.
        const auto* const element = std::ranges::find(GalleryElements, name, &CGalleryElement::name);
        // Ends the test when a name is not in the table, since element is dereferenced below.
        ASSERT_NE(element, std::end(GalleryElements)) << name;
        const std::string id = "behind_" + std::string(name);
        // The button fills the cell and comes first in the stack, so the element lies on top of
        // it. Each button has a parameter of its own, so a click that is swallowed or lands
        // elsewhere is traced to one element.
        buttons += "<PARAM id=\"" + id + "\" type=\"boolean\"/><LAYER_STACK width=\"50\" height=\"50\">" +
                   "<INVISIBLE_PARAM_BUTTON width=\"50\" height=\"50\" param_id=\"" + id + "\"/>" +
                   element->Write() + "</LAYER_STACK>";
        // Kept in the order of the cells, so that the index of a name gives its position.
        names.push_back(id);
    }
    // Opens the skin for the clicks; the picture is not needed.
    Show(buttons + "</ROW>");
    for (int i = 0; i < static_cast<int>(names.size()); ++i) {
        platform::headless::AdvanceClock(2000); // no double-click
        // Clicks the middle of the cell. For i = 9 that is column 1 of row 1, so the point is 75,
        // 75.
        platform::headless::Click(i % columns * side + side / 2, i / columns * side + side / 2);
        platform::headless::RunUntilIdle();
        // The button sets its parameter to 1 only if the click got through the element in front of
        // it.
        EXPECT_EQ(GetParam(names[i].c_str()).GetValue(), 1) << names[i];
    }
}

} // namespace Ardel::AppEngine
