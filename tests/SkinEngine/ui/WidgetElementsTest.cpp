// Tests the elements for widgets that the user operates, and for texts and pictures.
#include "tests/SkinEngine/ui/SkinStage.h"

#include "tests/datamodel/EventLog.h"
#include "tests/graphics/PngFile.h"

namespace Ardel::AppEngine {

namespace {

using namespace platform::headless;

// The tests draw small pictures in flat colours, build a skin from them with Show, act on it with
// the mouse and the keys, and then read back parameters with Value or colours with GetRow. The
// expected strings have one letter for each run of equal colour in a pixel row, from left to
// right, so neighbours that look the same merge into one letter.
class WidgetElements : public SkinStage {
protected:
    // `width` and `height` are the size of one frame. The picture contains the frames one below the other.
    void WritePicture(const char* name, int width, int height, std::initializer_list<uint32_t> frames) {
        // The height is that of the whole stack: three frames of 20 x 20 give a picture of 20 x
        // 60.
        Picture picture{width, height * static_cast<int>(frames.size()), {}};
        for (const uint32_t color : frames)
            picture.pixels.insert(picture.pixels.end(), static_cast<size_t>(width) * height, color);
        // A failed ASSERT returns from this helper alone. The test is marked as failed but goes on
        // after the call.
        ASSERT_TRUE(SavePng(picture, folder.At(name)));
    }
    // Places the widgets in a row that starts at the upper left corner, on a white background.
    bool Show(const std::string& content) {
        // As the row starts at the upper left corner and has no margins of its own here, the x
        // position of a widget is the sum of the widths before it. The tests derive their mouse
        // coordinates from this, so inserting a widget shifts the targets behind it.
        return Open("<ROW h_align=\"left\">" + content + "</ROW>",
                    "width=\"200\" height=\"100\" background_color=\"#FFFFFF\" internal_v_align=\"top\"");
    }
    // The button stays down on return, so that a test can look at the pushed state. A Release must
    // follow before the next Press.
    static void Press(int x, int y) {
        AdvanceClock(2000); // so that two presses don't count as a double-click
        MoveMouse(x, y);
        PressButton();
        RunUntilIdle();
    }
    static void Release() {
        ReleaseButton();
        RunUntilIdle();
    }
    // With equal start and end points, this is a plain click. Many tests use it that way, because
    // Press also advances the clock.
    static void Drag(int x, int y, int toX, int toY) {
        Press(x, y);
        MoveMouse(toX, toY);
        Release();
    }
    // A complete gesture is logged as "()". The events belong to the UI of the current skin, so
    // this must be called after Show.
    void ListenTo(CEventLog& edits) {
        edits.Listen(skin.GetSkinUI()->GetBeginCaptureEvent(), '(');
        edits.Listen(skin.GetSkinUI()->GetEndCaptureEvent(), ')');
    }
    // The id may also name a property of a widget, such as "b.loop". Switches and booleans are
    // read as 0 or 1.
    double Value(const char* id) { return GetParam(id).GetValue(); }
};

// The three frames stand for the values 0, 0.5 and 1, so red, green and blue tell which value a
// knob or meter shows.
TEST_F(WidgetElements, KnobsFollowEachOtherAndTheMouse) {
    WritePicture("knob.png", 20, 20, {0xFF0000, 0x00FF00, 0x0000FF});
    WritePicture("knob_pushed.png", 20, 20, {0, 0, 0});
    const std::string knob = "<IMAGE_PARAM_KNOB param_id=\"p\" image=\"knob.png\" images_count=\"3\"/>";
    ASSERT_TRUE(Show(knob + knob +
                     "<IMAGE_PARAM_METER param_id=\"p\" image=\"knob.png\" "
                     "images_count=\"3\"/><PARAM id=\"p\" min=\"0\" max=\"1\"/>"))
        << report;
    // The log is created after the skin is open, because ListenTo needs the skin's UI.
    CEventLog edits;
    ListenTo(edits);
    // Both knobs and the meter show the first frame, so their 60 red pixels form a single run.
    EXPECT_EQ(GetRow(10), "rw");
    GetParam("p").BeginCapture(); // like the host's automation
    GetParam("p").SetValue(0.5);
    GetParam("p").EndCapture();
    RunUntilIdle();
    EXPECT_EQ(GetRow(10), "gw");
    EXPECT_EQ(edits.Take(), "") << "only gestures of the user are reported";
    // The button is kept down while the pointer moves up by 60 pixels, which takes the parameter
    // to its maximum. Meanwhile the first knob shows its black pushed picture, and the second knob
    // and the meter show the blue frame: "kbw".
    Press(10, 10);
    MoveMouse(10, -50);
    RunUntilIdle();
    EXPECT_EQ(GetRow(10), "kbw");
    Release();
    EXPECT_EQ(GetRow(10), "bw");
    EXPECT_EQ(edits.Take(), "()");
}

TEST_F(WidgetElements, SliderAndLinearMeterLookTheSame) {
    WritePicture("track.png", 100, 10, {0xFF0000});
    WritePicture("track_selected.png", 100, 10, {0x00FF00});
    WritePicture("thumb.png", 10, 10, {0x0000FF});
    // The string also closes the element, so the slider and the meter get exactly the same
    // attributes and must draw the same row.
    const std::string attributes =
        " orientation=\"horizontal\" image=\"track.png\" thumb_image=\"thumb.png\" "
        "margin_before=\"10\" margin_after=\"10\" param_id=\"p\"/>";
    ASSERT_TRUE(Show("<COLUMN><IMAGE_PARAM_SLIDER" + attributes + "<IMAGE_PARAM_LINEAR_METER" + attributes +
                     "</COLUMN><PARAM id=\"p\" min=\"0\" max=\"1\"/>"))
        << report;
    // The margins are equal on both sides, so the middle of the track is the middle of the range:
    // (50 - 10) / (100 - 10 - 10) = 0.5.
    Drag(50, 5, 50, 5);
    EXPECT_NEAR(Value("p"), 0.5, 0.01);
    // The selected track is green up to the blue thumb, and the rest of the track is red. Each
    // track is 10 pixels high, so row 5 crosses the slider and row 15 the meter below it.
    EXPECT_EQ(GetRow(5), "gbrw");
    EXPECT_EQ(GetRow(15), "gbrw");
}

TEST_F(WidgetElements, ButtonsOfEveryKindReactToClicks) {
    const auto button = [](const char* element, const char* more) {
        return std::string("<INVISIBLE_") + element + " width=\"20\" height=\"20\" " + more + "/>";
    };
    // The four buttons are 20 pixels wide each, so their centres are at x = 10, 30, 50 and 70. The
    // first two share the parameter p.
    ASSERT_TRUE(Show(
        "" + button("PARAM_BUTTON", "id=\"b\" param_id=\"p\"") +
        button("PARAM_TOGGLE_SWITCH", "id=\"t\" param_id=\"p\"") +
        button("PARAM_MENU_BUTTON", "param_id=\"n\"") +
        button("ACTION_BUTTON", "action=\"m.Popup\" action_id=\"nothing\"") +
        "<PARAM_TEXT param_id=\"b.loop\"/><PARAM_TEXT param_id=\"t.pushed\"/>"
        "<PARAM id=\"p\" type=\"integer\" min=\"0\" max=\"2\"/><PARAM id=\"n\" type=\"integer\" min=\"0\" "
        "max=\"3\"/>"
        "<POPUP_MENU id=\"m\"><MENU_ITEM name=\"x\"/></POPUP_MENU>"))
        << report;
    CEventLog edits;
    ListenTo(edits);
    // Without looping, four clicks take p from 0 to 1, to 2, and then leave it there. With looping
    // they would end at 1, so the expected 2 shows that the property has an effect. The clicks
    // that change nothing are still reported as gestures.
    GetParam("b.loop").SetValue(0);
    for (int click = 0; click < 4; ++click)
        Drag(10, 10, 10, 10);
    EXPECT_EQ(Value("p"), 2);
    EXPECT_EQ(edits.Take(), "()()()()");
    // The switch sets the maximum while it is held and the minimum when it is released. As p is
    // already 2, the change is seen on release.
    Press(30, 10);
    EXPECT_EQ(Value("p"), 2);
    Release();
    EXPECT_EQ(Value("p"), 0);
    // Take also empties the log. Without this call, the gesture of the switch would be counted
    // with that of the menu button below.
    edits.Take();

    // The keys that operate and close the menu are sent before RunUntilIdle is called.
    const auto clickAndType = [](int x, std::initializer_list<int> keys) {
        AdvanceClock(2000);
        Click(x, 10);
        for (const int key : keys)
            TypeKey(key);
        RunUntilIdle();
    };
    // Up goes to the last entry of the menu, which is 3 for the range 0 to 3, and Return chooses
    // it.
    clickAndType(50, {VK_UP, VK_RETURN});
    EXPECT_EQ(Value("n"), 3);
    EXPECT_EQ(edits.Take(), "()");
    clickAndType(70, {VK_ESCAPE});
    EXPECT_EQ(edits.Take(), "()") << "running the action is reported as a gesture";
}

// Each button has the value of the other one as its parameter, so a change of one comes back to it
// through the other. Such a circle must be cut off and reported instead of running forever.
TEST_F(WidgetElements, ButtonsMayControlEachOther) {
    ASSERT_TRUE(Show(R"(<PARAM id="p"  max="1"/> <PARAM_LINK from="p" to="a.value"/>
        <INVISIBLE_PARAM_BUTTON id="a" param_id="b.value" width="20" height="20"/>
        <INVISIBLE_PARAM_BUTTON id="b" param_id="a.value" width="20" height="20"/>)"))
        << report;
    ReadItemReport();
    EXPECT_NE(report.find("too many changes"), std::string::npos) << report;
    // No expectation follows. The point is that a change from outside and a click both return
    // although the circle is still there.
    GetParam("p").SetValue(1);
    Drag(10, 10, 10, 10);
}

// Two widgets may both have the id "k", unless their skin uses a property such as k.value. The first skin
// uses k.value, but this must not matter for the second skin.
TEST_F(WidgetElements, UsedPropertiesAreForgottenWithTheirSkin) {
    const std::string k = "<INVISIBLE_PARAM_BUTTON id=\"k\" param_id=\"p\"/>";
    ASSERT_TRUE(Show("<PARAM id=\"p\"/>" + k + "<PARAM_TEXT param_id=\"k.value\"/>")) << report;
    // The same id occurs twice now, which is allowed because this skin doesn't mention k.value. A
    // use remembered from the first skin would make this fail or leave a message in the report.
    ASSERT_TRUE(Show("<PARAM id=\"p\"/>" + k + k)) << report;
    EXPECT_EQ(report, "");
    // With two widgets called k, it is not clear which one k.value means, so the skin must be
    // rejected.
    EXPECT_FALSE(Open("<PARAM id=\"p\"/>" + k + k + "<PARAM_TEXT param_id=\"k.value\"/>"));
}

TEST_F(WidgetElements, FindsPicturesOfOtherStatesByTheirFileNames) {
    WritePicture("button.png", 20, 20, {0xFF0000});
    WritePicture("button_hover.png", 20, 20, {0x00FF00});
    // The skin names just button.png. The hover picture is found by the suffix that is put before
    // the extension.
    ASSERT_TRUE(Show("<IMAGE_PARAM_TOGGLE_SWITCH param_id=\"p\" image=\"button.png\"/>"
                     "<PARAM id=\"p\" min=\"0\" max=\"1\"/>"))
        << report;
    // The pointer is moved off the button first, so that the normal state is seen before the hover
    // state.
    MoveMouse(100, 50);
    RunUntilIdle();
    EXPECT_EQ(GetRow(10), "rw");
    MoveMouse(10, 10);
    RunUntilIdle();
    EXPECT_EQ(GetRow(10), "gw");
    // The pointer is still over the button, but the pushed state falls back to the normal red
    // picture and not to the green hover picture.
    Press(10, 10);
    EXPECT_EQ(Value("p"), 1);
    EXPECT_EQ(GetRow(10), "rw") << "the pushed state has no picture";
    Release();
    EXPECT_EQ(Value("p"), 0);

    MoveMouse(100, 50);
    // This file is written after the first skin was opened, so the skins opened in the loop below
    // are the ones that can find it.
    WritePicture("button_disabled.png", 20, 20, {0x0000FF});
    // The second pass gives the button a window of its own, which must not change how the disabled
    // state is drawn.
    for (const std::string window : {"", "system_widget=\"true\""}) {
        ASSERT_TRUE(Show("<IMAGE_PARAM_TOGGLE_SWITCH id=\"b\" param_id=\"p\" image=\"button.png\" "
                         "enabled=\"false\" " +
                         window +
                         "/><PARAM id=\"p\"/><PARAM_LINK from=\"q\" to=\"b.enabled\"/>"
                         "<PARAM id=\"q\"/>"))
            << report;
        EXPECT_EQ(GetRow(10), "bw") << window;
        // Enabling the button must redraw it. The pointer is elsewhere, so the normal picture is
        // expected and not the hover picture.
        GetParam("b.enabled").SetValue(1);
        RunUntilIdle();
        EXPECT_EQ(GetRow(10), "rw") << window;
    }
}

TEST_F(WidgetElements, LayoutAdaptsToTheWidthOfTexts) {
    // The texts are white on white, so the red box behind them is the one thing that can be seen,
    // and its position tells how wide the texts are.
    ASSERT_TRUE(Show("<PARAM_TEXT param_id=\"p\" text_color=\"#FFFFFF\"/><TEXT string_id=\"s\" "
                     "text_color=\"#FFFFFF\"/><BOX color=\"#FF0000\"/>"
                     "<PARAM id=\"p\" min=\"0\" max=\"100000\"/><STRING id=\"s\"/>"))
        << report;
    // Returns the left edge of the box, or the width of the picture if there is no red pixel in
    // the row.
    const auto boxAt = [this] {
        const Picture picture = Screenshot(skin.GetHandle());
        int x = 0;
        while (x < picture.width && picture.At(x, 5) != 0xFF0000)
            ++x;
        return x;
    };
    // The position is compared with later ones and not with a fixed number, because text widths
    // depend on the font. Going back to the first texts must give exactly the first position
    // again, so the layout has to shrink as well as grow.
    const int before = boxAt();
    GetParam("p").SetValue(100000);
    RunUntilIdle();
    const int later = boxAt();
    EXPECT_GT(later, before);
    auto* const string = skin.GetSkinModel().GetObjects().GetObject<DataModel::ICaptureString>("s");
    string->SetValue("long");
    RunUntilIdle();
    EXPECT_GT(boxAt(), later);
    string->SetValue("");
    GetParam("p").SetValue(0);
    RunUntilIdle();
    EXPECT_EQ(boxAt(), before);
}

TEST_F(WidgetElements, FontSizesCanBeRelative) {
    // The sizes are in ascending order, and the loop below compares each with the one before it.
    // The order depends on the default font: half the height is less than the height minus 4 only
    // if the height is more than 8.
    const std::vector<std::string> sizes{"font_height=\"-50%\"", "font_height=\"-4\"", "font_size=\"-2\"",
                                         "font_size=\"+0\"",     "font_height=\"+4\"", "font_size=\"150%\"",
                                         "font_height=\"+100%\""};
    for (const std::string element :
         {"TEXT value=\"x\"", "PARAM_TEXT param_id=\"p\"", "PARAM_TEXT_CONTROL param_id=\"p\"",
          "RULER param_info_id=\"p.info\""}) {
        std::string content = "<PARAM id=\"p\" max=\"1\"/>";
        // The elements are called t0 to t6, and a box next to each one refers to its height
        // property, which the test reads afterwards.
        for (size_t i = 0; i < sizes.size(); ++i) {
            const std::string id = "t" + std::to_string(i);
            content +=
                "<" + element + " id=\"" + id + "\" " + sizes[i] + "/><BOX param_id=\"" + id + ".height\"/>";
        }
        ASSERT_TRUE(Open(content)) << report;
        for (size_t i = 1; i < sizes.size(); ++i)
            EXPECT_GT(Value(("t" + std::to_string(i) + ".height").c_str()),
                      Value(("t" + std::to_string(i - 1) + ".height").c_str()))
                << element << sizes[i];
    }
}

TEST_F(WidgetElements, TextsCanBeEditedInPlace) {
    ASSERT_TRUE(Show("<COLUMN><TEXT_EDIT_BOX string_id=\"s\"><TOOLTIP text=\"tip\"/></TEXT_EDIT_BOX>"
                     "<PARAM_TEXT_EDIT_BOX param_id=\"p\" show_edges=\"false\"/>"
                     "<PARAM_TEXT_CONTROL param_id=\"p\" width=\"50\" height=\"20\">"
                     "<PARAM_TOOLTIP param_id=\"p\" tip_style=\"balloon\"/></PARAM_TEXT_CONTROL></COLUMN>"
                     "<STRING id=\"s\"/><PARAM id=\"p\" min=\"0\" max=\"1\"/>"))
        << report;
    // The three widgets lie one below the other, so y = 10, 30 and 50 hit the string box, the
    // parameter box and the text control.
    Drag(20, 10, 20, 10);
    TypeText("ab\r");
    RunUntilIdle();
    EXPECT_STREQ(skin.GetSkinModel().GetObjects().GetObject<DataModel::IConstCaptureString>("s")->GetValue(),
                 "ab");
    Drag(50, 30, 50, 30);
    // Home puts the caret before the old text. The space after 0.5 separates it from the old
    // digits, so that the number read from the start of the text is 0.5.
    TypeKey(VK_HOME);
    TypeText("0.5 \r");
    RunUntilIdle();
    EXPECT_EQ(Value("p"), 0.5);
    GetParam("p").SetValue(0);
    // The text control also works like a slider without a picture: moving up by 30 pixels raises
    // the value from 0 to half the range.
    Drag(50, 50, 50, 20);
    EXPECT_NEAR(Value("p"), 0.5, 1e-6);
}

// A text box writes its text to the parameter when a click elsewhere takes the focus from it. The value that
// the click itself sets must be written after that.
TEST_F(WidgetElements, AClickOverridesTheTextThatWasTypedBefore) {
    WritePicture("track.png", 60, 20, {0xFF0000});
    WritePicture("thumb.png", 10, 20, {0x0000FF});
    WritePicture("knob.png", 20, 20, {0xFF0000});
    // The pad is 21 pixels wide, so its offsets run from 0 to 20 and offset 10 is exactly the
    // middle, which gives 5 for a maximum of 10.
    ASSERT_TRUE(
        Show(R"(<PARAM_TEXT_EDIT_BOX param_id="p" width="40"/> <TEXT_EDIT_BOX string_id="s" width="40"/>
        <IMAGE_PARAM_SLIDER param_id="p" orientation="horizontal" image="track.png" thumb_image="thumb.png"/>
        <IMAGE_PARAM_KNOB param_id="p" image="knob.png"/>
        <XY_PARAM_PAD x_param_id="p" width="21" height="20"/>
        <PARAM id="p" max="10" default="2"/> <STRING id="s"/> <PARAM_TO_STRING_LINK from="p" to="s"/>)"))
        << report;
    // The clicks hit the slider, the knob and the pad in this order. The slider and the pad are
    // hit in the middle, and Alt with a click resets the knob to the default of 2.
    const struct {
        int x;
        bool alt;
        double value;
    } clicks[] = {{114, false, 5}, {159, true, 2}, {179, false, 5}};
    // The box at x = 10 edits p itself. The one at x = 50 edits the string s, which a link fills
    // from p.
    for (const int box : {10, 50})
        for (const auto& click : clicks) {
            GetParam("p").SetValue(1);
            MoveMouse(click.x, 10); // the pad changes p even if no button is pressed
            Drag(box, 10, box, 10);
            // Return is not typed, so the 7 is still waiting in the box when the click takes the
            // focus away.
            TypeText("7");
            RunUntilIdle();
            if (click.alt) PressKey(VK_MENU);
            Press(click.x, 10);
            EXPECT_NEAR(Value("p"), click.value, 0.1) << box << ", " << click.x;
            Release();
            if (click.alt) ReleaseKey(VK_MENU);
            // The value is checked again after the release, because a late write of the typed text
            // would replace it only then.
            EXPECT_NEAR(Value("p"), click.value, 0.1) << box << ", " << click.x;
            const auto* const text =
                skin.GetSkinModel().GetObjects().GetObject<DataModel::IConstCaptureString>("s");
            // The string must show the value set by the click. A remaining 7 would mean that the
            // text was written last.
            EXPECT_STRNE(text->GetValue(), "7") << box << ", " << click.x;
        }
}

TEST_F(WidgetElements, AClickDoesNotHitAWidgetThatHasJustMovedThere) {
    ASSERT_TRUE(Show(R"(<PARAM_TEXT_EDIT_BOX param_id="v.count" width="40"/>
        <COLLECTION id="v" count="3"><PARAM id="$item_id$.on" type="boolean"/>
            <INVISIBLE_PARAM_BUTTON param_id="$item_id$.on" width="20" height="20"/></COLLECTION>
        <INVISIBLE_PARAM_BUTTON param_id="after" width="20" height="20"/>
        <PARAM id="after" type="boolean"/> <PARAM_TEXT param_id="v[0].on" width="0"/>)"))
        << report;
    Drag(3, 10, 3, 10); // puts the caret before the 3
    // The 3 is replaced by a 1 without Return, so the count is still 3 until the next click takes
    // the focus.
    TypeKey(VK_DELETE);
    TypeText("1");
    // This click aims at the second button of the collection. Taking the focus sets the count to
    // 1, two buttons vanish, and the last button moves by 40 pixels to the place under the
    // pointer. It must not take the click that caused the move.
    Drag(70, 10, 70, 10);
    EXPECT_EQ(Value("v.count"), 1);
    EXPECT_EQ(Value("after"), 0);
    Drag(70, 10, 70, 10);
    EXPECT_EQ(Value("after"), 1) << "the button had moved there before this click";
}

// A native widget has its own window, which covers everything that the skin's window draws. It must be hidden
// together with the page that contains it.
TEST_F(WidgetElements, HidingAPageHidesItsNativeWidgets) {
    const std::string page = R"(<COLUMN><IMAGE_GROUP_BOX id="inner"><TEXT_EDIT_BOX id="box" string_id="s"
        width="100" height="20" show_edges="false" background_color="#FF0000"/></IMAGE_GROUP_BOX></COLUMN>)";
    // The texts have no width, so they refer to the properties that the test changes without
    // moving anything in the row.
    const std::string model = R"(<STRING id="s"/> <PARAM_TEXT param_id="page.visible" width="0"/>
        <PARAM_TEXT param_id="page.opacity" width="0"/> <PARAM_TEXT param_id="box.visible" width="0"/>
        <PARAM_TEXT param_id="inner.visible" width="0"/>)";
    // The box has a red background and starts at the left edge, so "rw" means that it is visible.
    // If it is hidden, the row has no red.
    const auto isShown = [this] {
        RunUntilIdle();
        return GetRow(10) == "rw";
    };
    for (const std::string window : {"", " system_widget=\"true\""}) {
        for (const std::string hidden : {"visible", "opacity"}) {
            // The page is created hidden, through either its visibility or an opacity of 0,
            // because a native widget must also stay hidden when it has never been shown.
            const auto show = [&](const char* value) {
                return Show("<IMAGE_GROUP_BOX id=\"page\" " + hidden + "=\"" + value + "\"" + window + ">" +
                            page + "</IMAGE_GROUP_BOX>" + model);
            };
            const std::string id = "page." + hidden;
            ASSERT_TRUE(show(hidden == "visible" ? "false" : "0")) << report;
            EXPECT_FALSE(isShown()) << hidden << window;
            GetParam(id.c_str()).SetValue(1);
            EXPECT_TRUE(isShown()) << hidden << window;
            GetParam("inner.visible").SetValue(0);
            EXPECT_FALSE(isShown()) << hidden << window;
            // One hidden container is enough. The inner box is made visible again, but the page
            // around it is hidden, so the text box must not come back.
            GetParam(id.c_str()).SetValue(0);
            GetParam("inner.visible").SetValue(1);
            EXPECT_FALSE(isShown()) << hidden << window;
            EXPECT_EQ(Value("box.visible"), 1) << "the page doesn't change the property";
            // Now the page is shown while the box itself is hidden. Showing a page must not
            // override the widget's own property.
            GetParam("box.visible").SetValue(0);
            GetParam(id.c_str()).SetValue(1);
            EXPECT_FALSE(isShown()) << hidden << window;
            GetParam("box.visible").SetValue(1);
            EXPECT_TRUE(isShown()) << hidden << window;
        }
    }
}

TEST_F(WidgetElements, ATextBoxFadesWithItsPageAndShowsWhatIsTyped) {
    for (const char* const window : {"", " system_widget=\"true\""}) {
        SCOPED_TRACE(window);
        ASSERT_TRUE(Show("<IMAGE_GROUP_BOX id=\"page\"" + std::string(window) +
                         R"(><TEXT_EDIT_BOX id="box" string_id="s" width="100" height="20" show_edges="false"
            background_color="#FF0000"/></IMAGE_GROUP_BOX>
            <STRING id="s"/> <PARAM_TEXT param_id="page.opacity" width="0"/>
            <PARAM_TEXT param_id="box.opacity" width="0"/>)"))
            << report;
        // The pixel is near the right end of the box, where the typed letters don't reach, so it
        // shows the plain background.
        const auto getRed = [this] {
            RunUntilIdle();
            return Screenshot(skin.GetHandle()).At(90, 10);
        };
        EXPECT_EQ(getRed(), 0xFF0000u);
        GetParam("page.opacity").SetValue(0.6);
        // Over white, 40% of the white remains in green and blue: 0.4 * 255 = 102, which is 0x66.
        EXPECT_EQ(getRed(), 0xFF6666u);
        EXPECT_EQ(Value("box.opacity"), 1) << "the page doesn't change the property";
        Drag(50, 10, 50, 10);
        // Compares 80 pixels of row 10 with the pixel at x = 90. A fixed red would not do, because
        // the page is translucent at this point.
        const auto isEmpty = [this] {
            const Picture picture = Screenshot(skin.GetHandle());
            const auto* const line = &picture.pixels[static_cast<size_t>(picture.width) * 10];
            return std::all_of(line + 10, line + 90, [&](uint32_t pixel) { return pixel == line[90]; });
        };
        EXPECT_TRUE(isEmpty());
        TypeText("MMMM");
        RunUntilIdle();
        EXPECT_FALSE(isEmpty()) << "the text is visible before Return is pressed";
        GetParam("box.opacity").SetValue(0.5);
        // The opacities are multiplied: 0.6 * 0.5 = 0.3. Of the white, 0.7 * 255 = 178.5 remains,
        // which is cut to 178 or 0xB2.
        EXPECT_EQ(getRed(), 0xFFB2B2u);
        GetParam("box.opacity").SetValue(1);
        GetParam("page.opacity").SetValue(1);
        EXPECT_EQ(getRed(), 0xFF0000u);
    }
}

TEST_F(WidgetElements, TextThatIsTypedBelowATranslucentPanelIsVisible) {
    ASSERT_TRUE(Show(R"(<STRING id="s"/><LAYER_STACK width="100" height="20">
        <TEXT_EDIT_BOX string_id="s" width="100" height="20"/>
        <BOX h_position="0" color="#FF0000" width="80" height="20" opacity="0.5" system_widget="true"/></LAYER_STACK>)"))
        << report;
    // The panel covers the first 80 pixels, so the click at x = 90 reaches the text box beside it.
    Drag(90, 10, 90, 10);
    const Picture before = Screenshot(skin.GetHandle());
    TypeText("MMMM");
    RunUntilIdle();
    const Picture after = Screenshot(skin.GetHandle());
    EXPECT_TRUE(before.pixels != after.pixels);
    // This place is under the panel but to the right of the letters. Half red over white leaves
    // 127, or 0x7F, in green and blue.
    EXPECT_EQ(after.At(75, 10), 0xFF7F7Fu) << "the panel is still above the text box";
    // Home changes nothing but the position of the caret, so a difference between the pictures
    // must come from the caret.
    TypeKey(VK_HOME);
    RunUntilIdle();
    EXPECT_TRUE(after.pixels != Screenshot(skin.GetHandle()).pixels) << "the caret is visible, too";
}

TEST_F(WidgetElements, IncludeTheirLeftAndTopEdges) {
    ASSERT_TRUE(Show(R"(<INVISIBLE_PARAM_BUTTON param_id="a" width="20" height="20"/>
        <INVISIBLE_PARAM_BUTTON param_id="b" width="20" height="20"/> <PARAM id="a" type="boolean"/> <PARAM id="b" type="boolean"/>)"))
        << report;
    Drag(0, 0, 0, 0);
    EXPECT_EQ(Value("a"), 1);
    // The point is in the first column and the last row of the second button. The first button
    // ends at x = 19, so its value must not change.
    Drag(20, 19, 20, 19);
    EXPECT_EQ(Value("a"), 1);
    EXPECT_EQ(Value("b"), 1);
    // Row 20 is just below the buttons. If it still belonged to the second one, this click would
    // switch it back to 0.
    Drag(20, 20, 20, 20);
    EXPECT_EQ(Value("b"), 1);
}

TEST_F(WidgetElements, TellLinksWhereThePointerAndTheFocusAre) {
    for (const std::string window : {"", " system_widget=\"true\""}) {
        ASSERT_TRUE(Show("<INVISIBLE_PARAM_BUTTON id=\"a\" param_id=\"p\" width=\"20\" height=\"20\"" +
                         window +
                         R"(/><INVISIBLE_PARAM_BUTTON param_id="p" width="20" height="20"/><PARAM id="p"/>
            <PARAM id="over" max="1"/><PARAM id="focus" max="1"/>
            <PARAM_LINK from="a.mouse_over" to="over"/><PARAM_LINK from="a.focus" to="focus"/>)"))
            << report;
        // The pointer enters the first button, leaves it for the second one and comes back. No
        // button is pressed, so the focus is expected to follow the pointer.
        for (const int x : {10, 30, 10}) {
            MoveMouse(x, 10);
            RunUntilIdle();
            EXPECT_EQ(Value("over"), x < 20) << x << window;
            EXPECT_EQ(Value("focus"), x < 20) << x << window;
        }
    }
}

TEST_F(WidgetElements, ReportMissingAttributes) {
    for (const auto& [element, attribute] :
         {std::pair("IMAGE_PARAM_KNOB", "param_id"), std::pair("INVISIBLE_ACTION_BUTTON", "action"),
          std::pair("XY_CURVES_GRAPH", "x_curve_id"), std::pair("RULER", "param_info_id"),
          std::pair("PARAM_TEXT param_id=''", "param_id"), std::pair("TOOLTIP string_id=''", "string_id")}) {
        // The text may contain an attribute after the element, but the message has just the name,
        // so the part from the first space on is cut off. An empty attribute must be reported like
        // a missing one.
        const std::string text = element, name = text.substr(0, text.find(' '));
        EXPECT_FALSE(Show("<" + text + "/>"));
        EXPECT_NE(report.find("error: " + name + ": missing " + attribute + " attribute."), std::string::npos)
            << report;
    }
}

TEST_F(WidgetElements, PadsWorkWithOnlySomeOfTheirAxes) {
    ASSERT_TRUE(Show("<XYZ_PARAM_SCRATCH_PAD id=\"s\" x_param_id=\"p\" x_pixel_range=\"20\" width=\"50\" "
                     "height=\"50\"/><XY_PARAM_PAD y_param_id=\"q\" width=\"51\" height=\"51\"/>"
                     "<XY_ZOOM_SELECT_PAD x_zoom_param_id=\"z\" width=\"50\" height=\"50\"/>"
                     "<PARAM id=\"p\" min=\"0\" max=\"1\"/><PARAM id=\"q\" min=\"0\" max=\"1\"/>"
                     "<PARAM id=\"z\" min=\"1\" max=\"10\"/><PARAM_TEXT param_id=\"s.x_pixel_range\"/>"))
        << report;
    EXPECT_EQ(Value("s.x_pixel_range"), 20);
    // Ten of 20 pixels to the right give 0.5. The vertical part of the movement has no parameter
    // and must do no harm.
    Drag(10, 20, 20, 10);
    EXPECT_EQ(Value("p"), 0.5);
    MoveMouse(60, 10);
    // The second pad reacts to movement without a button. It is 51 pixels high, so y = 25 is the
    // middle of the offsets 0 to 50.
    MoveMouse(61, 25);
    RunUntilIdle();
    EXPECT_EQ(Value("q"), 0.5);
    // The drag selects 10 of the 50 pixels. To fill the pad with them, the zoom must be 50 / 10 =
    // 5.
    Drag(110, 10, 120, 20);
    EXPECT_EQ(Value("z"), 5);

    // A joystick without parameters is useless but not an error: the skin opens, and the report
    // mentions it.
    ASSERT_TRUE(Show("<XYZ_IMAGE_PARAM_JOYSTICK width=\"50\" height=\"50\"/>")) << report;
    EXPECT_NE(report.find("XYZ_IMAGE_PARAM_JOYSTICK, not connected to any parameter (x, y or z)"),
              std::string::npos)
        << report;
}

TEST_F(WidgetElements, ReactAsTheirAttributesSay) {
    WritePicture("knob.png", 20, 20, {0xFF0000, 0x00FF00});
    // Returns a new action that holds the key down around the given one, so that table entries can
    // be combined from simple parts.
    const auto with = [](const int key, const std::function<void()>& act) {
        return [key, act] {
            PressKey(key);
            act();
            ReleaseKey(key);
        };
    };
    // The knob's pixel range is 20 and the parameter goes to 10, so 4 pixels change the value by
    // 2, from 5 to 7. With a fine ratio or a zoom of 2, it is 1.
    const auto up = [] { Drag(10, 10, 10, 6); };
    const auto right = [] { Drag(10, 10, 14, 10); };
    const auto click = [] { Drag(10, 10, 10, 10); };
    const auto clickTwice = [click] { click(), click(); };
    // The old text is "5", so the box contains "7 5" and is read as 7. Return is not pressed, so
    // the parameter changes only if the box writes while typing.
    const auto type = [click] {
        click();
        TypeKey(VK_HOME);
        TypeText("7 ");
        RunUntilIdle();
    };
    const std::string knob = R"(IMAGE_PARAM_KNOB image="knob.png" positions_count="11" pixel_range="20")";
    // Three positions on a range of 10 are 0, 5 and 10. From 5, one click gives 10 and a second
    // one 0, or again 10 without looping.
    const std::string button = R"(INVISIBLE_PARAM_BUTTON width="20" height="20" positions_count="3")";
    // For the square curve, 5 is at position sqrt(0.5) = 0.707. Moving up adds 0.2, and 0.907 is
    // rounded to 0.9, one of the 11 positions. Its square is 0.81, so the value is 8.1.
    const struct {
        std::string element;
        std::function<void()> act;
        double value; // before, it is 5
    } cases[] = {
        {knob, up, 7},
        {knob, right, 5},
        {knob + R"( orientation="horizontal")", up, 5},
        {knob + R"( orientation="horizontal")", right, 7},
        {knob + R"( reverse="true")", up, 3},
        {knob + R"( fine_ratio="2")", with(VK_SHIFT, up), 6},
        {knob + R"( mouse_sensitive="false")", up, 5},
        {knob + R"( enabled="false")", up, 5},
        {knob, with(VK_MENU, click), 1},
        {knob, with(VK_CONTROL, click), 5},
        {knob + R"( reset_modifier_key="ctrl")", with(VK_CONTROL, click), 1},
        {knob, [] { Click(10, 10, Button::Right); }, 1},
        {knob + R"( response_curve="square")", up, 8.1},
        {knob + R"( zoom="2" offset="1")", up, 6},
        {button, click, 10},
        {button, clickTwice, 0},
        {button + R"( loop="false")", clickTwice, 10},
        {"PARAM_TEXT_EDIT_BOX", type, 5},
        {R"(PARAM_TEXT_EDIT_BOX change_on_type="true")", type, 7},
    };
    for (const auto& each : cases) {
        ASSERT_TRUE(Show("<" + each.element + R"( param_id="p"/><PARAM id="p" max="10" default="1"/>)"))
            << report;
        // The default is 1, so a reset to the default can be told from a value that didn't change.
        GetParam("p").SetValue(5);
        each.act();
        RunUntilIdle();
        // The index is printed as well, because several cases have the same element and differ
        // only in the action.
        EXPECT_NEAR(Value("p"), each.value, 1e-6) << each.element << " " << &each - cases;
    }
}

TEST_F(WidgetElements, PadsConnectEachAxisToItsOwnParameter) {
    const struct {
        const char* element;
        std::vector<std::string> axes;
    } pads[] = {{"XY_PARAM_PAD", {"x", "y"}},
                {"XYZ_PARAM_SCRATCH_PAD", {"x", "y", "z"}},
                {"XYZ_IMAGE_PARAM_JOYSTICK", {"x", "y", "z"}},
                {"XY_ZOOM_SELECT_PAD", {"x", "y", "x_zoom", "y_zoom", "x_offset", "y_offset"}}};
    for (const auto& [element, axes] : pads) {
        std::string params, attributes, ids;
        for (size_t i = 0; i < axes.size(); ++i) {
            // The defaults are 1, 2, 3 and so on, so two axes that are mixed up give wrong values.
            params += "<PARAM id=\"" + axes[i] + "\" max=\"10\" default=\"" + std::to_string(i + 1) + "\"/>";
            attributes += axes[i] + "_param_id=\"" + axes[i] + "\" ";
            ids += "pad." + axes[i] + "_value;";
        }
        // Removes the semicolon after the last id.
        ids.pop_back();
        ASSERT_TRUE(Show(params + "<" + element + " id=\"pad\" " + attributes +
                         "/><EXPOSED_OBJECTS object_ids=\"" + ids + "\"/>"))
            << report;
        // The values of a pad run from 0 to 1, so a default of 3 on a range of 10 must appear as
        // 0.3.
        for (size_t i = 0; i < axes.size(); ++i)
            EXPECT_NEAR(Value(("pad." + axes[i] + "_value").c_str()), 0.1 * static_cast<double>(i + 1), 1e-9)
                << element << " " << axes[i];
    }
}

TEST_F(WidgetElements, ClicksPassThroughTheTransparentPartsOfPictures) {
    // Two bytes for each of the 20 pixels make 40 bytes in a row. The upper ten rows become white
    // and opaque, the others stay fully transparent.
    std::vector<std::string> rows(20, std::string(40, '\0')); // a grey level and an opacity for each pixel
    std::fill_n(rows.begin(), 10, std::string(40, '\xFF'));
    folder.Write("half.png", CPngFile{20, 8, PNG_COLOR_TYPE_GRAY_ALPHA, rows}.GetBytes());
    ASSERT_TRUE(Show(R"(<PARAM id="below" type="boolean"/><PARAM id="above" type="boolean"/><LAYER_STACK>
        <INVISIBLE_PARAM_TOGGLE_SWITCH param_id="below" width="20" height="20"/>
        <IMAGE_PARAM_TOGGLE_SWITCH param_id="above" image="half.png"/></LAYER_STACK>)"))
        << report;
    for (const int y : {5, 15}) {
        // The switches are on only while they are held, so the values are checked before the
        // release.
        Press(10, y);
        EXPECT_EQ(Value("above"), y < 10);
        EXPECT_EQ(Value("below"), y >= 10);
        Release();
    }
}

TEST_F(WidgetElements, OtherWidgetsCanUseTheWidgetsOfACollection) {
    WritePicture("knob.png", 20, 20, {0xFF0000, 0x00FF00});
    const char* const item = "$item_id$";
    ASSERT_TRUE(Show(std::string("<COLLECTION id=\"v\" count=\"3\"><PARAM id=\"") + item +
                     ".gain\" min=\"0\" max=\"1\"/><IMAGE_PARAM_KNOB id=\"" + item + "\" param_id=\"" + item +
                     ".gain\" image=\"knob.png\"/><PARAM_TEXT param_id=\"" + item +
                     ".gain\" width=\"0\"/></COLLECTION><IMAGE_PARAM_METER param_id=\"v[2].value\" "
                     "image=\"knob.png\"/><PARAM_TEXT param_id=\"v.count\" width=\"0\"/><PARAM_TEXT "
                     "param_id=\"p\" width=\"0\"/>"
                     "<PARAM id=\"p\" min=\"0\" max=\"1\"/><PARAM_LINK from=\"v[2].gain\" to=\"p\"/>"))
        << report;
    const auto setCount = [this](int count) {
        GetParam("v.count").SetValue(count);
        RunUntilIdle();
    };
    // The third knob is at x = 40 to 60, and the meter follows it. Its gain goes to 1, and the
    // link passes this on to p.
    Drag(50, 10, 50, -50);
    EXPECT_EQ(Value("p"), 1);
    EXPECT_EQ(GetRow(10), "rgw") << "the third knob and the meter next to it are green";
    setCount(5);
    // The two new knobs start at 0 and push the meter to the right: two red knobs, the green one,
    // two red knobs and the green meter.
    EXPECT_EQ(GetRow(10), "rgrgw");
    setCount(1);
    EXPECT_EQ(GetRow(10), "rw") << "the meter's knob no longer exists";
    // The third item is created again with its initial value. The meter and the link named it in
    // the skin, so they must connect to the new item, which the drag below checks.
    setCount(3);
    EXPECT_EQ(Value("p"), 0) << "the value of the new item";
    Drag(50, 10, 50, -50);
    EXPECT_EQ(Value("p"), 1);
    EXPECT_EQ(GetRow(10), "rgw");
}

TEST_F(WidgetElements, DrawsPicturesAndReportsMissingFiles) {
    WritePicture("red.png", 10, 10, {0xFF0000});
    WritePicture("frame.png", 5, 5, {0x0000FF});
    ASSERT_TRUE(Show("<COLUMN><IMAGE h_align=\"left\" image=\"red.png\"/><IMAGE h_align=\"left\" "
                     "image=\"red.png\" stretch=\"true\" "
                     "width=\"30\"/><IMAGE_GROUP_BOX image=\"frame.png\" width=\"40\" height=\"20\">"
                     "<IMAGE image=\"red.png\"/></IMAGE_GROUP_BOX></COLUMN>"))
        << report;
    // The column places the pictures at y = 0, 10 and 20. The first must keep its width of 10, the
    // second must reach x = 29, and the frame must fill its box of 40 x 20 up to the last pixel at
    // (39, 39).
    const Picture picture = Screenshot(skin.GetHandle());
    EXPECT_EQ(picture.At(9, 5), 0xFF0000u);
    EXPECT_EQ(picture.At(10, 5), 0xFFFFFFu);
    EXPECT_EQ(picture.At(29, 15), 0xFF0000u);
    EXPECT_EQ(picture.At(39, 39), 0x0000FFu);
    EXPECT_EQ(report, "");
    Open("<IMAGE_GROUP_BOX/><IMAGE_GROUP_BOX image=\"none.png\"/>");
    EXPECT_NE(report.find("'none.png': no pictures found"), std::string::npos) << report;
    // A group box without a picture is allowed, so there must be no message about a file with an
    // empty name.
    EXPECT_EQ(report.find("'': "), std::string::npos) << report;
    EXPECT_FALSE(Open("<LOAD_FONT/>"));
    EXPECT_NE(report.find("Cannot load font. \"file\" attribute missing."), std::string::npos) << report;
}

} // namespace

} // namespace Ardel::AppEngine
