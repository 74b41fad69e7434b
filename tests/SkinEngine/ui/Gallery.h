// Nearly every visible element of the skin language, for tests that compare pictures.
#pragma once

#include "tests/SkinEngine/ui/SkinStage.h"

#include <functional>
#include <initializer_list>

namespace Ardel::AppEngine {

// One element in pieces, so that a test can write it with further attributes or look it up by its
// name.
struct CGalleryElement {
    std::string name;
    std::string attributes; // without those that all elements have
    // The default lets entries of the table leave out the content.
    std::string content = "";

    // Nothing is escaped, so the attributes and the content must already be valid XML. An
    // attribute in moreAttributes must not be among the element's own, as XML forbids the same
    // attribute twice.
    std::string Write(const std::string& moreAttributes = "") const {
        return "<" + name + " " + attributes + " " + moreAttributes + ">" + content + "</" + name + ">";
    }
    bool Has(const std::string& attribute) const {
        // The space in front makes only whole names match: "id" is not found in param_id="third".
        // The added space at the start lets the first attribute match as well.
        return (" " + attributes).find(" " + attribute + "=") != std::string::npos;
    }
    // Takes the text between the first two quotation marks, so the id must come first. For
    // id="row", start is 4 and the closing mark is at 7, which gives the 3 characters of row.
    std::string GetId() const { // the first attribute
        const size_t start = attributes.find('"') + 1;
        return attributes.substr(start, attributes.find('"', start) - start);
    }
};

// The elements use the pictures and objects of the class Gallery. Each element has its own id.
inline const CGalleryElement GalleryElements[] = {
    {"ROW", R"(id="row")", R"(<BOX color="#FF0000"/><BOX color="#0000FF"/>)"},
    {"COLUMN", R"(id="column")", R"(<BOX color="#FF0000"/><BOX color="#0000FF"/>)"},
    {"LAYER_STACK", R"(id="stack")", R"(<BOX color="#FF0000" width="20"/><BOX color="#0000FF"/>)"},
    {"CELL", R"(id="cell")", R"(<BOX color="#FF0000"/><BOX color="#0000FF"/>)"},
    {"TABLE", R"(id="table")",
     R"(<TABLE_ROW><BOX color="#FF0000"/><BOX color="#0000FF"/></TABLE_ROW><TABLE_ROW><BOX/></TABLE_ROW>)"},
    {"TEXT", R"(id="text" value="Text")"},
    {"TEXT_FIELD", R"(id="field" string_id="words")"},
    {"TEXT_EDIT_BOX", R"(id="text_box" string_id="words" width="40")"},
    {"IMAGE", R"(id="image" image="strip.png")"},
    {"IMAGE_GROUP_BOX", R"(id="frame" image="frame.png" width="30" height="20")"},
    {"PARAM_TEXT", R"(id="param_text" param_id="third")"},
    {"PARAM_TEXT_CONTROL", R"(id="text_control" param_id="third")"},
    {"PARAM_TEXT_EDIT_BOX", R"(id="param_box" param_id="third" width="40")"},
    {"IMAGE_PARAM_KNOB", R"(id="knob" param_id="third" image="strip.png" images_count="4")"},
    {"IMAGE_PARAM_SLIDER", R"(id="slider" param_id="third" image="track.png" thumb_image="thumb.png")"},
    {"IMAGE_PARAM_METER", R"(id="meter" param_id="third" image="strip.png" images_count="4")"},
    {"IMAGE_PARAM_LINEAR_METER", R"(id="bar" param_id="third" image="track.png")"},
    {"IMAGE_PARAM_BUTTON", R"(id="button" param_id="third" image="strip.png" images_count="4")"},
    {"IMAGE_PARAM_TOGGLE_SWITCH", R"(id="switch" param_id="third" image="thumb.png")"},
    {"IMAGE_PARAM_MENU_BUTTON", R"(id="menu_button" param_id="third" image="thumb.png")"},
    {"IMAGE_ACTION_BUTTON", R"(id="action_button" action="go" image="thumb.png")"},
    {"XYZ_IMAGE_PARAM_JOYSTICK",
     R"(id="joystick" x_param_id="third" y_param_id="third" z_param_id="third" thumb_image="thumb.png"
        width="30" height="30")"},
    {"XY_ZOOM_SELECT_PAD", R"(id="zoom_pad" x_param_id="third" y_param_id="third" width="20" height="20")"},
    {"CURVE_GRAPH", R"(id="graph" curve_id="curve" width="40" height="30")"},
    {"GRID", R"(id="grid" x_param_info_id="third.info" y_param_info_id="third.info" x_positions_count="4"
        y_positions_count="3" width="40" height="30")"},
    {"CURVE_GRID",
     R"(id="curve_grid" curve_id="curve" x_positions_count="3" y_positions_count="4" width="40" height="30")"},
    {"RULER", R"(id="ruler" param_info_id="third.info" positions_count="4" width="60")"},
    {"CURVE_XSCALE", R"(id="x_scale" curve_id="curve" x_positions_count="3" width="60" height="20")"},
    {"CURVE_YSCALE", R"(id="y_scale" curve_id="curve" y_positions_count="3" width="30" height="60")"},
    {"XY_CURVES_GRAPH", R"(id="xy_graph" x_curve_id="curve" y_curve_id="curve" width="40" height="30")"},
    {"SURFACE_COLORMAP_2DPLOT", R"(id="map" surface_id="surface" width="40" height="30")"},
    {"COLOR_SCALE", R"(id="colors" param_info_id="third.info" width="40" height="10")"},
};

// googletest makes a new Gallery for each test, so the pictures are written again before a test
// opens its first skin.
class Gallery : public SkinStage {
protected:
    Gallery() {
        // 20 x 80 pixels in all, four images of 20 x 20 for the elements with images_count="4".
        WritePicture("strip.png", 20, 20, {0xFF0000, 0x00FF00, 0x0000FF, 0xFFFF00});
        WritePicture("thumb.png", 10, 10, {0xFF00FF});
        WritePicture("track.png", 14, 30, {0x008080, 0x808000});
        // The elements name only track.png. Sliders and linear meters take the part up to their
        // value from the picture with _selected in its name.
        WritePicture("track_selected.png", 14, 30, {0x800080, 0x000080});
        // Each piece of the frame gets its own shade, so swapped pieces would show. The shades go
        // from 0x4F4A45 to 0xC79A6D, and no colour channel overflows into the next.
        uint32_t color = 0x404040;
        for (const char* const piece : {"top_left", "top", "top_right", "left", "center", "right",
                                        "bottom_left", "bottom", "bottom_right"})
            WritePicture("frame_" + std::string(piece) + ".png", 4, 4, {color += 0x0F0A05});
    }

    // The picture contains a part for each colour, one below the other. `height` is the height of a part.
    void WritePicture(const std::string& name, int width, int height,
                      std::initializer_list<uint32_t> colors) {
        platform::headless::Picture picture{width, height * static_cast<int>(colors.size()), {}};
        // The colours are given without alpha; the mask makes the pixels opaque.
        for (const uint32_t color : colors)
            picture.pixels.insert(picture.pixels.end(), static_cast<size_t>(width) * height,
                                  color | 0xFF000000);
        // ASSERT_TRUE returns from the function, so it needs one that returns void, and it ends
        // only this function, not the test.
        ASSERT_TRUE(SavePng(picture, folder.At(name)));
    }

    // Opens a new skin of 400 x 300 pixels with the shared objects in front of the content. The
    // alignment to the top left keeps the content at fixed pixels, on which tests that sample or
    // click at coordinates depend. Whatever is reported while the skin opens makes the test fail.
    platform::headless::Picture Show(const std::string& content, const std::string& attributes = "") {
        // The inner parentheses make a std::string first, since two character arrays can't be
        // added.
        EXPECT_TRUE(Open(Objects + (R"(<CELL h_align="left">)" + content) + "</CELL>",
                         R"(width="400" height="300" background_color="#FFFFFF" internal_v_align="top" )" +
                             attributes))
            << report;
        EXPECT_EQ(report, "");
        return TakePicture();
    }
    // `writeMore` returns more attributes for an element.
    static std::string WriteAll(const std::function<std::string(const CGalleryElement&)>& writeMore = {}) {
        // As wide as the skin of Show, so the elements wrap into rows that fit its width.
        std::string all = R"(<ROW reflow="true" width="400" spacing="5" v_margin="5">)";
        // An empty std::function would throw when called, so it is tested first.
        for (const CGalleryElement& element : GalleryElements)
            all += element.Write(writeMore ? writeMore(element) : "");
        return all + "</ROW>";
    }
    platform::headless::Picture
    ShowAll(const std::function<std::string(const CGalleryElement&)>& writeMore = {},
            const std::string& moreContent = "") {
        // The further content comes after the row of elements, in the same cell.
        return Show(WriteAll(writeMore) + moreContent);
    }
    platform::headless::Picture TakePicture() {
        platform::headless::MoveMouse(1000, 700); // away from the skin, so that no widget is highlighted
        // Handles what is still pending, so the picture contains changes that the test has just
        // made, such as a new value of a parameter.
        platform::headless::RunUntilIdle();
        return platform::headless::Screenshot(skin.GetHandle());
    }

    // The value 1 of 0 to 3 selects the second of four images and puts sliders at a third of their
    // way. The curve and the surface reach exactly their maximum at the end of their ranges: 2*2
    // is 4, and 1+1*1 is 2.
    static constexpr char Objects[] = R"(<PARAM id="third" max="3" default="1" unit="ms"/>
        <STRING id="words" default="Words"/><ACTION id="go" type="OpenUrl"/>
        <FORMULA_CURVE id="curve" formula="x*x" x_max="2" y_max="4"/>
        <FORMULA_SURFACE id="surface" formula="x+y*y" x_max="1" y_max="1" z_max="2"/>)";
};

} // namespace Ardel::AppEngine
