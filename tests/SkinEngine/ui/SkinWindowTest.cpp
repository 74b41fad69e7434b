#include "tests/SkinEngine/ui/SkinStage.h"

#include "SkinEngine/action/CustomAction.h"
#include "SkinEngine/model/ModelReference.h"
#include "foundation/serialization/MemDataObject.h"
#include "gui/ModalCall.h"
#include "platform/window/Painting.h"

namespace Ardel::AppEngine {

namespace {

using SkinWindowTest = SkinStage;
using SkinCollectionTest = SkinStage;

TEST_F(SkinWindowTest, ShowsWhatTheFileDeclares) {
    ASSERT_TRUE(Open("<ROW><BOX color=\"#FF0000\"/><BOX color=\"#0000FF\"/></ROW>",
                     "width=\"100\" height=\"50\" background_color=\"#FFFFFF\""))
        << report;
    EXPECT_TRUE(skin.IsLoaded());
    EXPECT_EQ(skin.GetSize(), (Core::C2DSize{100, 50}));
    EXPECT_EQ(GetRow(25), "wrbw");
    EXPECT_EQ(report, "");

    Close();
    EXPECT_FALSE(skin.IsLoaded());
    ASSERT_TRUE(Open("<COLUMN><BOX color=\"#00FF00\" width=\"100\"/></COLUMN>"));
    EXPECT_EQ(GetRow(25), "g");
}

TEST_F(SkinWindowTest, ReloadsPicturesThatHaveChanged) {
    for (const char* const attributes :
         {"background_image=\"a.png\"", "background_image=\"a.png\" system_widget=\"true\"",
          "background_image=\"a.png\" repeat=\"true\" stretch=\"true\""}) {
        std::filesystem::remove(folder.At("a.png"));
        Open("", attributes);
        for (const auto& [color, letter] : {std::pair(0xFFFF0000, "r"), std::pair(0xFF0000FF, "b")}) {
            ASSERT_TRUE(
                platform::headless::SavePng({10, 10, std::vector<uint32_t>(100, color)}, folder.At("a.png")));
            ASSERT_TRUE(Open("", attributes)) << report;
            EXPECT_EQ(GetRow(5), letter) << attributes;
            EXPECT_EQ(skin.GetSize(), (Core::C2DSize{10, 10})) << attributes;
        }
    }
}

TEST_F(SkinWindowTest, TakesMissingSizesFromTheBackgroundPicture) {
    ASSERT_TRUE(
        platform::headless::SavePng({10, 20, std::vector<uint32_t>(200, 0xFFFF0000)}, folder.At("a.png")));
    for (const auto& [sides, size] : {std::pair("width=\"60\"", Core::C2DSize{60, 20}),
                                      {"", {10, 20}},
                                      {"height=\"90\"", {10, 90}},
                                      {"height=\"90\" system_widget=\"true\"", {10, 90}},
                                      {"height=\"90\" stretch=\"true\"", {10, 90}}}) {
        ASSERT_TRUE(Open("", "background_image=\"a.png\" " + std::string(sides))) << report;
        EXPECT_EQ(skin.GetSize(), size) << sides;
    }
}

TEST_F(SkinWindowTest, LimitsSizesAndOpacity) {
    EXPECT_TRUE(
        Open("<ROW spacing=\"2147483647\"><BOX width=\"99999999999\"/><BOX margin=\"-99999999999\"/></ROW>"
             "<BOX width=\"99999999999%\" flex=\"1\"/><BOX flex=\"-0.9999999\" v_position=\"2147483647\"/>"))
        << report;

    // Sizes that a skin sets later are limited, too, and its window can't be larger than the screen.
    std::string users;
    const std::vector<std::string> properties{"width",   "height",   "h_margin", "v_margin",
                                              "spacing", "h_offset", "v_offset"};
    for (const std::string& name : properties)
        users += "<BOX width=\"1\" height=\"1\" param_id=\"c." + name + "\"/>";
    ASSERT_TRUE(Open("<COLUMN id=\"c\"><BOX/><BOX/></COLUMN>" + users, "")) << report;
    for (const std::string& name : properties)
        for (const double value : {-2e9, 2e9}) {
            GetParam(("c." + name).c_str()).SetValue(value);
            EXPECT_EQ(GetParam(("c." + name).c_str()).GetValue(), std::copysign(32767, value)) << name;
        }
    EXPECT_EQ(skin.GetSize(), (Core::C2DSize{7680, 4320}));

    // Invalid opacities, such as a level in dB that a link writes, have the same effect as 0.
    ASSERT_TRUE(Open("<BOX color=\"#FF0000\" param_id=\"window.opacity\"/>")) << report;
    DataModel::ICaptureParam& opacity = GetParam("window.opacity");
    opacity.SetValue(0);
    const auto faintest = platform::headless::Screenshot().pixels;
    for (const double value : {-6.0, std::nan("")}) {
        opacity.SetValue(value);
        EXPECT_TRUE(platform::headless::Screenshot().pixels == faintest) << value;
    }
    opacity.SetValue(-6);
    EXPECT_EQ(opacity.GetValue(), -6);
    opacity.SetValue(1);
    const auto opaque = platform::headless::Screenshot().pixels;
    opacity.SetValue(1e7);
    EXPECT_TRUE(platform::headless::Screenshot().pixels == opaque);
}

// A host may show several editors in one window.
TEST_F(SkinWindowTest, MakesTheHostsWindowOpaqueAgainUnlessAnotherSkinIsTranslucent) {
    const auto isOpaque = [this] { return GUI::IsWindowOpaque(host.widget.GetTopLevelHandle()); };
    folder.Write("opaque.xml", "<SKIN width=\"9\" height=\"9\"/>");
    for (const bool isOtherTranslucent : {false, true})
        for (const bool otherClosesFirst : {false, true}) {
            ASSERT_TRUE(Open("", "window.opacity=\"0.5\"")) << report;
            CGUISkinWindow other;
            const char* const file = isOtherTranslucent ? "skin.xml" : "opaque.xml";
            ASSERT_TRUE(other.OpenSkin(&host.widget, folder.At(file).c_str(), true));
            (otherClosesFirst ? other : skin).Destroy();
            const bool isTranslucentSkinLeft = otherClosesFirst || isOtherTranslucent;
            EXPECT_EQ(isOpaque(), !isTranslucentSkinLeft) << isOtherTranslucent << otherClosesFirst;
            (otherClosesFirst ? skin : other).Destroy();
            EXPECT_TRUE(isOpaque()) << isOtherTranslucent << otherClosesFirst;
        }
}

TEST_F(SkinWindowTest, ObjectsMayBeDeclaredAfterTheirWidgets) {
    EXPECT_TRUE(Open("<BOX param_id=\"p\"/><MODEL><PARAM id=\"q\"/></MODEL><PARAM id=\"p\"/>")) << report;
}

TEST_F(SkinWindowTest, ReportsAllMistakesTogether) {
    EXPECT_FALSE(
        Open("<TABLE_ROW/><TABLE><CELL/></TABLE><MENU_ITEM/><POPUP_MENU><POPUP_MENU/></POPUP_MENU>"));
    for (const char* const mistake : {"Cannot TABLE_ROW element outside a TABLE element.",
                                      "Cannot instantiate a menu item outside of a menu",
                                      "Cannot instantiate a popup menu within another"})
        EXPECT_NE(report.find(mistake), std::string::npos) << mistake << " in " << report;
    EXPECT_FALSE(skin.IsLoaded());
    EXPECT_TRUE(Open("")) << report; // the failed load has no effect on the next one

    EXPECT_FALSE(Open("<INCLUDE file=\"skin.xml\"/>"));
    EXPECT_EQ(std::count(report.begin(), report.end(), '\n'), 5) << report;
    EXPECT_NE(report.find("file includes itself"), std::string::npos) << report;
}

// Although only the second pass over a skin creates widgets, the first one must know their elements, too: if
// it fails, here because of a missing file, it must report only NONE as unknown.
TEST_F(SkinWindowTest, ReportsOnlyUnknownTagsIfTheFirstPassFails) {
    EXPECT_FALSE(Open("<MODEL><PARAM id=\"p\"/></MODEL><ROW><IMAGE/><BOX/><NONE/></ROW><COLLECTION id=\"c\"/>"
                      "<INCLUDE file=\"none.xml\"/>",
                      "show_info=\"true\""));
    EXPECT_NE(report.find("'NONE': unknown tag"), std::string::npos) << report;
    EXPECT_EQ(report.find("unknown tag"), report.rfind("unknown tag")) << report;
}

// When the widget throws, the model may already contain its properties, which must not outlive the widget.
TEST_F(SkinWindowTest, WidgetsMayThrowWhileTheyAreCreated) {
    const std::string users = "<BOX param_id=\"b.opacity\"/><BOX param_id=\"b.focus\"/>";
    for (const char* const parent : {"ROW", "BOX", "BOX system_widget=\"true\""}) {
        const std::string name = std::string(parent).substr(0, 3);
        EXPECT_FALSE(Open(users + "<" + parent + "><BOX id=\"b\" fails=\"true\"/></" + name + ">"));
        EXPECT_NE(report, "");
        EXPECT_TRUE(Open(users + "<BOX id=\"b\"/>")) << report;
    }
}

TEST_F(SkinWindowTest, OpensWithoutPicturesThatAreMissingOrFolders) {
    for (const std::string picture : {"", ".", "/", "none.png"})
        for (const char* const element :
             {"IMAGE", "IMAGE_PARAM_KNOB", "IMAGE_PARAM_SLIDER", "IMAGE_GROUP_BOX"})
            EXPECT_TRUE(Open("<PARAM id=\"p\"/><" + std::string(element) +
                             " id=\"e\" param_id=\"p\" image=\"" + picture + "\" image_center=\"" + picture +
                             "\" cursor=\"" + picture + "\"/><BOX param_id=\"e.opacity\"/>"))
                << element << " " << picture << report;
}

TEST_F(SkinWindowTest, ShowsWarningsOnceUnlessTheyAreSwitchedOff) {
    const std::string content = "<VARIABLE id=\"v\" value=\"1\"/><VARIABLE id=\"v\" value=\"2\"/>";
    const std::string warning = "v variable already in use.";
    ASSERT_TRUE(Open(content));
    const size_t position = report.find(warning);
    ASSERT_NE(position, std::string::npos) << report;
    EXPECT_EQ(report.find(warning, position + 1), std::string::npos) << report;
    ASSERT_TRUE(Open(content, "show_warnings=\"false\""));
    EXPECT_EQ(report, "");

    // The setting also applies if the application runs the first pass separately.
    ASSERT_TRUE(Open(""));
    Close();
    folder.Write("skin.xml", "<SKIN show_warnings=\"false\">" + content + "</SKIN>");
    ReadNextMessage();
    EXPECT_NE(skin.PreParseSkin(folder.At("skin.xml").c_str()), nullptr);
    EXPECT_EQ(report, "");
}

TEST_F(SkinWindowTest, KeepsStoredValuesAcrossSkinsAndFailedLoads) {
    const char* const content = "<PARAM id=\"p\" persistent=\"true\" min=\"0\" max=\"1\"/>";
    ASSERT_TRUE(Open(content)) << report;
    GetParam("p").SetValue(0.25);
    EXPECT_FALSE(Open(std::string(content) + "<MENU_ITEM/>"));
    ASSERT_TRUE(Open(content)) << report;
    EXPECT_EQ(GetParam("p").GetValue(), 0.25);

    Serialization::CMemDataObject stored;
    skin.SerializeTo(stored);
    GetParam("p").SetValue(0.75);
    skin.DeSerializeFrom(stored);
    EXPECT_EQ(GetParam("p").GetValue(), 0.25);
}

// The cursor in warning.xml doesn't exist. A message box reports this, but the skin opens all the same.
TEST_F(SkinWindowTest, CanBeDestroyedOrReopenedWhileItsMessagesAreShown) {
    folder.Write("warning.xml", "<SKIN width=\"10\" height=\"10\"><BOX cursor=\"system::x\"/></SKIN>");
    folder.Write("broken.xml", "<SKIN>");
    folder.Write("plain.xml", "<SKIN width=\"10\" height=\"10\"><BOX color=\"#FF0000\"/></SKIN>");
    const auto readMessage = [] {
        const HWND message = GetActiveWindow();
        platform::headless::TypeKey(VK_RETURN);
        platform::headless::RunUntilIdle();
        EXPECT_FALSE(IsWindow(message));
    };
    auto window = std::make_unique<CGUISkinWindow>();
    EXPECT_EQ(window->PreParseSkin(folder.At("broken.xml").c_str()), nullptr);
    window.reset();
    readMessage();

    for (const bool deleted : {true, false}) {
        window = std::make_unique<CGUISkinWindow>();
        window->GetFactory().RegisterCustomWidgetFactory("BOX", new CBoxFactory, true);
        EXPECT_TRUE(window->OpenSkin(&host.widget, folder.At("warning.xml").c_str(), true));
        EXPECT_TRUE(window->IsLoaded()) << "while the message is still shown";
        if (deleted)
            window.reset();
        else
            window->Destroy();
        readMessage();
    }

    skin.OpenSkin(&host.widget, folder.At("warning.xml").c_str(), true);
    skin.Destroy();
    EXPECT_TRUE(skin.OpenSkin(&host.widget, folder.At("plain.xml").c_str(), true));
    readMessage();
    EXPECT_TRUE(skin.IsLoaded());
    EXPECT_EQ(GetRow(5), "r");
}

TEST_F(SkinWindowTest, MenuItemsUseTheirOwnNameIfTheActionHasNone) {
    const auto getWidth = [this](const std::string& action) {
        EXPECT_TRUE(
            Open("<ACTION id=\"a\" type=\"OpenUrl\"/><POPUP_MENU id=\"m\"><MENU_ITEM name=\"some words\"" +
                     action + "/></POPUP_MENU>",
                 "width=\"100\" height=\"50\" right_click_action=\"m.Popup\""))
            << report;
        return MeasureMenu("m.Popup").cx;
    };
    EXPECT_EQ(getWidth(" action_id=\"a\""), getWidth(""));
}

TEST_F(SkinWindowTest, AnActionMayBeUsedByTheRightClickOnly) {
    EXPECT_TRUE(Open("<ACTION id=\"a\" type=\"OpenUrl\"/>", "right_click_action=\"a\"")) << report;
}

// Increments a parameter whenever the left button is pressed or released over it, the wheel turns, or a key
// is pressed or released.
class CCounter final : public CBaseCustomWidget,
                       public ICustomWidgetMouseTarget,
                       public ICustomWidgetKeyboardTarget {
public:
    explicit CCounter(const char* param) : param_(param) {}
    bool Connect(IAppGuiConnect& connect) override { return param_.Connect(connect, log_), true; }
    void Disconnect() override { param_.Disconnect(); }
    ICustomWidgetDrawer* GetDrawer() override { return nullptr; }
    ICustomWidgetMouseTarget* GetMouseTarget() override { return this; }
    ICustomWidgetKeyboardTarget* GetKeyboardTarget() override { return this; }
    bool AcceptsKey(const GUI::IKeyEvent&) override { return true; }
    bool OnKeyDown(const GUI::IKeyEvent&) override { return Count(); }
    bool OnKeyUp(const GUI::IKeyEvent&) override { return Count(); }
    bool OnLeftButtonDown(const GUI::IMouseEvent&) override { return Count(); }
    bool OnLeftButtonUp(const GUI::IMouseEvent&) override { return Count(); }
    bool OnMouseWheel(const GUI::IMouseWheelEvent&) override { return Count(); }

private:
    bool Count() {
        if (param_) param_.Edit(param_->GetValue() + 1);
        return false;
    }

    TModelReference<DataModel::ICaptureParam> param_;
};

class CCounterFactory final : public ICustomWidgetFactory {
public:
    std::unique_ptr<ICustomWidget>
    CreateWidget(const Containers::IConstNamedAttributes& attributes) const override {
        return std::make_unique<CCounter>(attributes.GetAttribute("param_id"));
    }
};

class CEditingAction final : public CBaseCustomAction {
public:
    explicit CEditingAction(const char* param) : param_(param) {}
    bool Connect(IAppModelConnect& model) override { return param_.Connect(model, nullptr), true; }
    void Disconnect() override { param_.Disconnect(); }
    void Execute() override { param_.Edit(param_->GetValue() + 1); }

private:
    TModelReference<DataModel::ICaptureParam> param_;
};

class CEditingActionFactory final : public CBaseCustomActionFactory {
public:
    std::unique_ptr<ICustomAction>
    CreateAction(const Containers::IConstNamedAttributes& attributes) const override {
        return std::make_unique<CEditingAction>(attributes.GetAttribute("param_id"));
    }
};

TEST_F(SkinWindowTest, UndoRevertsEditsByCustomWidgetsAndActions) {
    using namespace platform::headless;
    CCounterFactory counters;
    skin.GetFactory().RegisterCustomWidgetFactory("COUNTER", &counters, false);
    skin.GetFactory().GetModelFactory().RegisterCustomActionFactory("Count", new CEditingActionFactory, true);
    Serialization::CIncrementalHistoryManager history(&skin);
    skin.SetHistoryManager(&history);
    ASSERT_TRUE(Open(R"(<PARAM id="p" max="9" persistent="true"/> <ACTION id="a" type="Count" param_id="p"/>
        <PARAM id="automated" max="9" persistent="true"/> <PARAM id="answer" max="9" default="5"/>
        <ACTION id="b" type="Count" param_id="p"/>
        <ACTION id="ask" type="DisplayMessageBox" button0="Yes" button0_action_id="a" button1="No"
            button1_action_id="b" result_param_id="answer"/>
        <ROW><COUNTER param_id="p" width="50" height="50"/>
            <INVISIBLE_ACTION_BUTTON action="a" width="20" height="50"/>
            <INVISIBLE_ACTION_BUTTON action="ask" width="20" height="50"/></ROW>)",
                     "width=\"100\" height=\"50\" right_click_action=\"a\""))
        << report;
    const struct {
        const char* what;
        std::function<void()> act;
        int steps;
    } edits[] = {{"press", [] { Click(10, 10); }, 2},
                 {"key", [] { TypeKey(VK_DELETE); }, 2},
                 {"key that is released elsewhere",
                  [] {
                      PressKey(VK_DELETE);
                      Then([] { SetFocus(nullptr); });
                      ReleaseKey(VK_DELETE);
                  },
                  1},
                 {"wheel", [] { TurnWheel(1); }, 1},
                 {"button", [] { Click(60, 10); }, 1},
                 {"answer",
                  [] {
                      Click(80, 10);
                      RunUntilIdle();
                      TypeKey(VK_RETURN);
                  },
                  1},
                 {"right click", [] { Click(98, 10, Button::Right); }, 1}};
    int value = 0;
    for (const auto& edit : edits) {
        GetParam("automated").SetValue(value + 1); // by the host: this is not an undo step
        edit.act();
        RunUntilIdle();
        EXPECT_EQ(GetParam("p").GetValue(), value + edit.steps) << edit.what;
        history.Undo();
        EXPECT_EQ(GetParam("p").GetValue(), value) << edit.what;
        history.Redo();
        value += edit.steps;
    }
    const double automated = GetParam("automated").GetValue();
    for (int steps = value; steps > 0; --steps)
        history.Undo();
    EXPECT_EQ(GetParam("p").GetValue(), 0);
    EXPECT_EQ(GetParam("automated").GetValue(), automated);
    skin.SetHistoryManager(nullptr);
    Close();
}

TEST_F(SkinWindowTest, MessageBoxesShowTheirTextsAndRunTheActionOfThePressedButton) {
    using namespace platform::headless;
    skin.GetFactory().GetModelFactory().RegisterCustomActionFactory("Count", new CEditingActionFactory, true);
    ASSERT_TRUE(Open(R"(<PARAM id="kept" max="9"/><PARAM id="deleted" max="9"/><PARAM id="answer" max="9"/>
        <ACTION id="keep" type="Count" param_id="kept"/><ACTION id="delete" type="Count" param_id="deleted"/>
        <ACTION id="ask" type="DisplayMessageBox" title="Delete" message="Are you sure?" result_param_id="answer"
            button0="Keep" button0_action_id="keep" button1="Delete" button1_action_id="delete"/>
        <INVISIBLE_ACTION_BUTTON action="ask" width="100" height="50"/>
        <EXPOSED_OBJECTS object_ids="kept;deleted;answer"/>)"))
        << report;
    Click(10, 10);
    RunUntilIdle();
    const HWND box = GetActiveWindow();
    EXPECT_EQ(GetText(box), "Delete");
    std::string texts;
    for (HWND child = GetWindow(box, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
        texts += GetText(child) + "|";
    EXPECT_NE(texts.find("Are you sure?|"), texts.npos) << texts;
    TypeKey(VK_TAB);
    TypeKey(VK_RETURN);
    RunUntilIdle();
    EXPECT_EQ(GetParam("answer").GetValue(), 1);
    EXPECT_EQ(GetParam("deleted").GetValue(), 1);
    EXPECT_EQ(GetParam("kept").GetValue(), 0);
}

TEST_F(SkinWindowTest, AnEditMayRemoveTheWidgetThatMakesIt) {
    CCounterFactory counters;
    skin.GetFactory().RegisterCustomWidgetFactory("COUNTER", &counters, false);
    ASSERT_TRUE(Open(R"(<PARAM id="p" max="9"/><PARAM_LINK from="p" to="c.count" formula="1 - x"/>
        <COLLECTION id="c"><COUNTER param_id="p" width="100" height="50"/></COLLECTION><BOX param_id="p"/>)"))
        << report;
    platform::headless::Click(10, 10);
    platform::headless::RunUntilIdle();
    EXPECT_EQ(GetParam("p").GetValue(), 1);
    EXPECT_FALSE(GetParam("p").IsCaptured());
}

// For example, the user types a value and closes the editor.
TEST_F(SkinWindowTest, ReportsChangesAgainAfterItWasClosedImmediatelyAfterAChange) {
    int changes = 0;
    Core::CFunctionCommand count([&changes] { ++changes; });
    skin.GetModelChangedEvent().AddListener(count);
    for (int round = 0; round < 2; ++round) {
        ASSERT_TRUE(Open(R"(<PARAM id="p" max="9" persistent="true"/>)")) << report;
        changes = 0;
        GetParam("p").SetValue(round + 1);
        platform::headless::RunUntilIdle();
        EXPECT_EQ(changes, 1);
        GetParam("p").SetValue(round + 5);
        skin.Destroy();
    }
}

TEST_F(SkinCollectionTest, AppearInTheOrderOfTheFile) {
    ASSERT_TRUE(Open("<ROW><COLLECTION id=\"a\" count=\"2\"><BOX color=\"#FF0000\"/></COLLECTION>"
                     "<COLLECTION id=\"b\" count=\"1\"><BOX color=\"#0000FF\"/></COLLECTION>"
                     "<BOX color=\"#00FF00\" param_id=\"a.count\"/><BOX param_id=\"b.count\"/></ROW>",
                     "width=\"100\" height=\"50\" background_color=\"#FFFFFF\""))
        << report;
    EXPECT_EQ(GetRow(25), "wrbgkw");
    GetParam("a.count").SetValue(0);
    platform::headless::RunUntilIdle();
    EXPECT_EQ(GetRow(25), "wbgkw");
    GetParam("a.count").SetValue(3);
    GetParam("b.count").SetValue(0);
    platform::headless::RunUntilIdle();
    EXPECT_EQ(GetRow(25), "wrgkw");
    GetParam("b.count").SetValue(2);
    platform::headless::RunUntilIdle();
    EXPECT_EQ(GetRow(25), "wrbgkw");
}

TEST_F(SkinCollectionTest, RowsOfATableKeepTheirOrder) {
    ASSERT_TRUE(Open("<TABLE>"
                     "<COLLECTION id=\"a\" count=\"1\"><TABLE_ROW><BOX color=\"#FF0000\" "
                     "width=\"100\"/></TABLE_ROW></COLLECTION>"
                     "<COLLECTION id=\"b\" count=\"1\"><TABLE_ROW><BOX color=\"#0000FF\" "
                     "width=\"100\"/></TABLE_ROW></COLLECTION>"
                     "</TABLE><BOX param_id=\"a.count\" height=\"0\"/>",
                     "width=\"100\" height=\"50\" internal_v_align=\"top\""))
        << report;
    EXPECT_EQ(GetRow(5), "r");
    EXPECT_EQ(GetRow(15), "b");
    GetParam("a.count").SetValue(2);
    platform::headless::RunUntilIdle();
    EXPECT_EQ(GetRow(15), "r");
    EXPECT_EQ(GetRow(25), "b");
}

TEST_F(SkinCollectionTest, RowsAppearBetweenTheOtherRowsOfTheTable) {
    const auto row = [](const char* color) {
        return "<TABLE_ROW><BOX width=\"100\" color=\"" + std::string(color) + "\"/></TABLE_ROW>";
    };
    ASSERT_TRUE(Open("<TABLE>" + row("#FFFFFF") + "<COLLECTION id=\"a\" count=\"1\">" + row("#FF0000") +
                         "</COLLECTION><COLLECTION id=\"b\" count=\"1\">" + row("#0000FF") + "</COLLECTION>" +
                         row("#FFFFFF") + "<COLLECTION id=\"c\" count=\"1\">" + row("#00FF00") +
                         "</COLLECTION></TABLE>",
                     "width=\"100\" height=\"50\" internal_v_align=\"top\""))
        << report;
    std::string colors;
    for (int y = 5; y < 50; y += 10)
        colors += GetRow(y);
    EXPECT_EQ(colors, "wrbwg");
}

// Each item of `a` has a row with a cell for each item of `c`, followed by a row for each item of `r`.
TEST_F(SkinCollectionTest, RowsOfATableStayWithTheirItem) {
    ASSERT_TRUE(Open(R"(<TABLE spacing="10"><COLLECTION id="a" count="2">
        <TABLE_ROW><COLLECTION id="$item_id$.c" count="1"><BOX color="#FF0000" width="100"/></COLLECTION></TABLE_ROW>
        <COLLECTION id="$item_id$.r" count="1"><TABLE_ROW><BOX color="#0000FF" width="100"/></TABLE_ROW></COLLECTION>
        </COLLECTION><TABLE_ROW><BOX color="#00FF00" width="100"/></TABLE_ROW></TABLE>
        <BOX param_id="a.count" height="0"/><BOX param_id="a[1].r.count" height="0"/>)",
                     "width=\"100\" height=\"160\" internal_v_align=\"top\""))
        << report;
    const auto getColors = [this] {
        platform::headless::RunUntilIdle();
        std::string colors;
        for (int y = 5; y < 160; y += 20)
            colors += GetRow(y);
        return colors;
    };
    EXPECT_EQ(getColors(), "rbrbgkkk");
    GetParam("a[1].r.count").SetValue(2);
    GetParam("a.count").SetValue(3);
    EXPECT_EQ(getColors(), "rbrbbrbg");
}

TEST_F(SkinCollectionTest, CanBeNested) {
    ASSERT_TRUE(Open("<ROW><COLLECTION id=\"a\" count=\"2\"><BOX color=\"#FF0000\"/>"
                     "<COLLECTION id=\"$item_id$.n\" count=\"1\"><BOX color=\"#0000FF\"/></COLLECTION>"
                     "</COLLECTION><BOX color=\"#00FF00\" param_id=\"a[0].n.count\"/>"
                     "<BOX height=\"0\" param_id=\"a.count\"/></ROW>",
                     "width=\"100\" height=\"50\" background_color=\"#FFFFFF\""))
        << report;
    EXPECT_EQ(GetRow(25), "wrbrbgw");
    GetParam("a[0].n.count").SetValue(0);
    GetParam("a.count").SetValue(3);
    platform::headless::RunUntilIdle();
    EXPECT_EQ(GetRow(25), "wrbrbgw"); // the first item has only its red box, which touches that of the second
    GetParam("a[0].n.count").SetValue(1);
    platform::headless::RunUntilIdle();
    EXPECT_EQ(GetRow(25), "wrbrbrbgw");
}

TEST_F(SkinCollectionTest, OtherWidgetsCanUseAnItemThatIsAddedAgain) {
    ASSERT_TRUE(Open("<COLLECTION id=\"v\" count=\"2\"><PARAM id=\"$item_id$.value\" min=\"0\" max=\"1\"/>"
                     "</COLLECTION>"
                     "<INVISIBLE_PARAM_BUTTON id=\"b\" param_id=\"v[1].value\"/><BOX "
                     "param_id=\"b.value\"/><BOX param_id=\"v[1].value\"/>"
                     "<BOX param_id=\"v.count\"/>"))
        << report;
    GetParam("v.count").SetValue(1);
    platform::headless::AdvanceClock(1000); // removed items are destroyed a little later
    platform::headless::RunUntilIdle();
    EXPECT_EQ(GetParam("b.value").GetValue(), 0);
    GetParam("v.count").SetValue(2);
    GetParam("v[1].value").SetValue(1);
    EXPECT_EQ(GetParam("b.value").GetValue(), 1);
    GetParam("v.count").SetValue(0);
    platform::headless::AdvanceClock(1000);
    platform::headless::RunUntilIdle();
    Close(); // the other widgets must not access the deleted items
}

TEST_F(SkinCollectionTest, MenuItemsAreDisabledWhileTheirActionIsMissing) {
    skin.GetFactory().GetModelFactory().RegisterCustomActionFactory("Count", new CEditingActionFactory, true);
    ASSERT_TRUE(Open(R"(<PARAM id="choices" max="9"/><BOX param_id="choices"/><BOX param_id="v.count"/>
        <COLLECTION id="v" count="1"><PARAM id="$item_id$.checked"/>
            <ACTION id="$item_id$.count" type="Count" param_id="choices"/></COLLECTION>
        <POPUP_MENU id="m"><MENU_ITEM action_id="v[0].count" checked_param_id="v[0].checked"/></POPUP_MENU>)",
                     R"(width="100" height="50" right_click_action="m.Popup")"))
        << report;
    int choices = 0;
    for (const int count : {1, 0, 1, 0}) {
        GetParam("v.count").SetValue(count);
        platform::headless::AdvanceClock(1000); // removed items are destroyed a little later
        platform::headless::RunUntilIdle();
        platform::headless::Click(90, 40, platform::headless::Button::Right);
        platform::headless::TypeKey(VK_DOWN);
        platform::headless::TypeKey(VK_RETURN);
        platform::headless::TypeKey(VK_ESCAPE); // the menu is still open if its item is disabled
        platform::headless::RunUntilIdle();
        choices += count;
        EXPECT_EQ(GetParam("choices").GetValue(), choices);
    }
}

TEST_F(SkinCollectionTest, UndoBringsBackAnItemThatItsOwnButtonHasRemoved) {
    const std::string button = R"(<INVISIBLE_PARAM_BUTTON param_id="v.count" reverse="true" width="20"
                                   height="50"/>)",
                      collection = R"(<COLLECTION id="v" count="3" max_count="3" persistent="true">)";
    for (const std::string& content :
         {collection + button + "</COLLECTION>",
          collection + "</COLLECTION><FOREACH id=\"w\" collection_id=\"v\">" + button + "</FOREACH>"}) {
        SCOPED_TRACE(content);
        Serialization::CIncrementalHistoryManager history(&skin);
        skin.SetHistoryManager(&history);
        ASSERT_TRUE(Open("<ROW h_align=\"left\">" + content + "</ROW>")) << report;
        platform::headless::Click(50, 10);
        platform::headless::RunUntilIdle();
        EXPECT_EQ(GetParam("v.count").GetValue(), 2);
        history.Undo();
        EXPECT_EQ(GetParam("v.count").GetValue(), 3);
        skin.SetHistoryManager(nullptr);
        Close();
    }
}

TEST_F(SkinCollectionTest, RemovedItemsRemoveTheirMenuItems) {
    ASSERT_TRUE(Open("<POPUP_MENU id=\"m\"><MENU_ITEM name=\"a\"/><COLLECTION id=\"v\" count=\"2\">"
                     "<MENU_ITEM name=\"b\"/></COLLECTION></POPUP_MENU><BOX param_id=\"v.count\"/>",
                     "width=\"100\" height=\"50\" right_click_action=\"m.Popup\""))
        << report;
    const int three = MeasureMenu("m.Popup").cy;
    GetParam("v.count").SetValue(0);
    const int one = MeasureMenu("m.Popup").cy;
    EXPECT_LT(one, three);
    GetParam("v.count").SetValue(2);
    EXPECT_EQ(MeasureMenu("m.Popup").cy, three);
}

TEST_F(SkinCollectionTest, MenuItemsAppearInTheOrderOfTheFile) {
    const auto open = [this](const std::string& items) {
        ASSERT_TRUE(
            Open("<PARAM id=\"on\" max=\"1\" default=\"1\"/><POPUP_MENU id=\"m\">" + items + "</POPUP_MENU>",
                 "width=\"100\" height=\"50\" right_click_action=\"m.Popup\""))
            << report;
    };
    const auto getPicture = [this] {
        platform::headless::Picture picture;
        platform::headless::Then([&picture] {
            UpdateWindow(GetCapture());
            picture = platform::headless::Screenshot(GetCapture());
        });
        MeasureMenu("m.Popup");
        return picture.pixels;
    };
    open(R"(<MENU_ITEM name="first"/>
            <COLLECTION id="a" count="1"><MENU_ITEM name="a" checked_param_id="on"/>
                <COLLECTION id="$item_id$.n" count="1"><MENU_ITEM name="n"/></COLLECTION></COLLECTION>
            <COLLECTION id="b" count="1"><MENU_ITEM name="b"/></COLLECTION>
            <MENU_ITEM name="last"/>
            <BOX param_id="a.count"/><BOX param_id="a[0].n.count"/><BOX param_id="b.count"/>)");
    GetParam("a.count").SetValue(2);
    GetParam("a[0].n.count").SetValue(2);
    GetParam("b.count").SetValue(0);
    GetParam("b.count").SetValue(1);
    platform::headless::Then([this] { GetParam("a.count").SetValue(3); }); // while the menu is open
    MeasureMenu("m.Popup");
    platform::headless::RunUntilIdle();
    const auto grown = getPicture();

    open(R"(<MENU_ITEM name="first"/>
            <MENU_ITEM name="a" checked_param_id="on"/><MENU_ITEM name="n"/><MENU_ITEM name="n"/>
            <MENU_ITEM name="a" checked_param_id="on"/><MENU_ITEM name="n"/>
            <MENU_ITEM name="a" checked_param_id="on"/><MENU_ITEM name="n"/>
            <MENU_ITEM name="b"/><MENU_ITEM name="last"/>)");
    EXPECT_EQ(grown, getPicture());
    GetParam("on").SetValue(0);
    EXPECT_FALSE(grown == getPicture()) << "without check marks";
}

TEST_F(SkinCollectionTest, ItemsReportWarningsAndErrors) {
    ASSERT_TRUE(Open("<PARAM id=\"n\" max=\"9\" default=\"1\"/><PARAM_LINK from=\"n\" to=\"v.count\"/>"
                     "<COLLECTION id=\"v\"><XY_PARAM_PAD/><BOX/>"
                     "<INVISIBLE_PARAM_BUTTON param_id=\"nobody\"/></COLLECTION>"));
    ReadItemReport();
    EXPECT_NE(report.find("error: nobody: Unknown identifier"), std::string::npos) << report;
    EXPECT_NE(report.find("warning: XY_PARAM_PAD, not connected"), std::string::npos) << report;
}

TEST_F(SkinCollectionTest, ItemsThatAreAddedLaterReportAMistakeOnlyOnce) {
    ASSERT_TRUE(Open("<COLLECTION id=\"v\"><INVISIBLE_PARAM_BUTTON param_id=\"nobody\"/></COLLECTION>"
                     "<BOX param_id=\"v.count\"/>"))
        << report;
    GetParam("v.count").SetValue(2);
    ReadItemReport();
    const char* const mistake = "nobody: Unknown identifier (object does not exist).";
    const size_t position = report.find(mistake);
    ASSERT_NE(position, std::string::npos) << report;
    EXPECT_EQ(report.find(mistake, position + 1), std::string::npos) << report;
    report.clear();
    GetParam("v.count").SetValue(3);
    ReadItemReport();
    EXPECT_EQ(report, "");
}

// An item may use an object of a plug-in's model, which another thread adds a little later.
TEST_F(SkinCollectionTest, ItemsMayUseObjectsThatAreAddedALittleLater) {
    ASSERT_TRUE(
        Open(R"(<COLLECTION id="v"><PARAM_TEXT param_id="later"/></COLLECTION><BOX param_id="v.count"/>)"))
        << report;
    GetParam("v.count").SetValue(1);
    platform::headless::AdvanceClock(300);
    platform::headless::RunUntilIdle();
    DataModel::Objects::CCaptureParam later;
    skin.GetSkinModel().AddParam("later", &later, UseObject, false);
    ReadItemReport();
    EXPECT_EQ(report, "");
    Close();
}

// When p becomes 2, two items are added, and the first one refers to an object of the second.
TEST_F(SkinCollectionTest, ItemsThatAreAddedTogetherMayReferToEachOther) {
    const std::string follow = R"(<PARAM id="p" type="integer" max="2"/><PARAM_LINK from="p" to="v.count"/>)";
    const struct {
        const char* what;
        std::string content;
    } skins[] = {
        {"parameter",
         R"(<COLLECTION id="v"><PARAM id="$item_id$.a"/><PARAM_TEXT param_id="v[1].a"/></COLLECTION>)"},
        {"action", R"(<COLLECTION id="v"><ACTION id="$item_id$.go" type="OpenUrl"/>
                          <INVISIBLE_ACTION_BUTTON action="v[1].go"/></COLLECTION>)"},
        {"parameter of an action",
         R"(<COLLECTION id="v"><PARAM id="$item_id$.a"/>
                <ACTION id="$item_id$.ask" type="DisplayMessageBox" result_param_id="v[1].a"/>
                <INVISIBLE_ACTION_BUTTON action="$item_id$.ask"/></COLLECTION>)"},
        {"item of a collection that follows later",
         R"(<PARAM_LINK from="p" to="w.count"/><COLLECTION id="v"><PARAM_TEXT param_id="w[1].a"/></COLLECTION>
            <COLLECTION id="w"><PARAM id="$item_id$.a"/></COLLECTION>)"},
    };
    // While the host is notified of the change, it may run a message loop.
    Core::CFunctionCommand host([] {
        const GUI::COutsideCall call;
        platform::headless::RunUntilIdle();
    });
    for (const auto& item : skins) {
        SCOPED_TRACE(item.what);
        ASSERT_TRUE(Open(follow + item.content + "<BOX param_id=\"p\"/>")) << report;
        GetParam("v.count").GetValueChangedEvent().AddListener(host);
        GetParam("p").SetValue(2);
        ReadItemReport();
        EXPECT_EQ(report, "");
        GetParam("p").SetValue(0);
        GetParam("p").SetValue(1);
        ReadItemReport();
        EXPECT_NE(report.find("[1]"), std::string::npos) << "without a second item, its object is missing";

        // The same while the skin is being loaded.
        ASSERT_TRUE(Open(follow + item.content +
                         R"(<PARAM id="two" max="2" default="2"/><PARAM_LINK from="two" to="p"/>)"));
        ReadItemReport();
        EXPECT_EQ(report, "");
    }
}

} // namespace

} // namespace Ardel::AppEngine
