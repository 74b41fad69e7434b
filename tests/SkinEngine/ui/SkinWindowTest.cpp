#include "tests/SkinEngine/ui/SkinStage.h"

#include "foundation/serialization/MemDataObject.h"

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

TEST_F(SkinWindowTest, ObjectsMayBeDeclaredAfterTheirWidgets) {
    EXPECT_TRUE(Open("<BOX param_id=\"p\"/><MODEL><PARAM id=\"q\"/></MODEL><PARAM id=\"p\"/>")) << report;
}

TEST_F(SkinWindowTest, TellsEveryMistakeAtOnce) {
    EXPECT_FALSE(Open("<TABLE_ROW/><MENU_ITEM/><POPUP_MENU><POPUP_MENU/></POPUP_MENU>"));
    for (const char* const mistake :
         {"Cannot TABLE_ROW element outside a TABLE element.",
          "Cannot instantiate a menu item outside of a menu",
          "Cannot instantiate a popup menu within another"})
        EXPECT_NE(report.find(mistake), std::string::npos) << mistake << " in " << report;
    EXPECT_FALSE(skin.IsLoaded());
    EXPECT_TRUE(Open("")) << report; // nothing is left of it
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

TEST_F(SkinCollectionTest, StandInTheOrderOfTheFile) {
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

} // namespace

} // namespace Ardel::AppEngine
