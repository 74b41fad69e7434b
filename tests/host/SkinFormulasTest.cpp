// Tests which values the links of a skin write from its formulas to the plug-in's parameters.
#include "tests/host/EditorStage.h"

using namespace Host;

namespace {

class SkinFormulas : public EditorStage {
protected:
    // Opens a skin with this model and a button, and clicks on the button, which changes "tap" from 0 to 1.
    void OpenAndTap(const std::string& model) {
        folder.Write("ChorusStereo data/Skins/default.xml",
                     R"(<SKIN width="20" height="20"><PARAM id="tap" type="boolean"/>
            <INVISIBLE_PARAM_BUTTON param_id="tap" width="20" height="20"/>)" +
                         model + "</SKIN>");
        Open();
        Click(Menu);
    }
};

} // namespace

TEST_F(SkinFormulas, ALinkWritesTheFinalValueOfAFormulaThatChangesTwice) {
    OpenAndTap(
        R"x(<FORMULA_PARAM id="share" formula="tap / 2"/> <FORMULA_PARAM id="rest" formula="1 - share"/>
        <FORMULA_PARAM id="wet" formula="50 * tap * (1 + rest)"/>
        <PARAM_LINK from="wet" to="dsp.input3" trigger_condition="modify"/>)x");
    EXPECT_EQ(GetInput(BuiltPlugin::Wet), 75);
}

TEST_F(SkinFormulas, TheFirstValueInANewItemDoesNotCountAsAChange) {
    OpenAndTap(R"(<PARAM_LINK from="tap" to="rows.count"/> <PARAM_LINK from="rows.count" to="dsp.input4"/>
        <COLLECTION id="rows"><PARAM id="$item_id$.level" default="0.1"/>
        <FORMULA_PARAM id="$item_id$.percent" formula="$item_id$.level * 100"/>
        <PARAM_MULTI_LINK from="$item_id$.percent" to="dsp.input3" trigger_condition="modify"/></COLLECTION>)");
    EXPECT_EQ(GetInput(BuiltPlugin::Delay), 1) << "the click must create an item";
    EXPECT_EQ(GetInput(BuiltPlugin::Wet), 50);
}

TEST_F(SkinFormulas, ALinkBackToTheFormulasInputRunsOnce) {
    OpenAndTap(R"(<FORMULA_PARAM id="next" formula="dsp.input4 + tap"/>
        <PARAM_LINK from="next" to="dsp.input4" trigger_condition="modify"/>)");
    EXPECT_EQ(GetInput(BuiltPlugin::Delay), 21);
}
