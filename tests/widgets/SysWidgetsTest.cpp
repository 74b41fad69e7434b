/*
 * Checks widgets based on system controls against a parameter that starts at 0.5: a check box,
 * text boxes, a drop-down list and tooltips. Each widget is created inside host_, or at
 * background_ for a tooltip, instead of going through Show. The tests change the parameter and
 * look at the widget, then operate the widget and look at the parameter and its edit events.
 */
#include "datamodel/CaptureString.h"
#include "tests/datamodel/EventLog.h"
#include "tests/datamodel/links/TestParam.h"
#include "tests/widgets/SkinWindow.h"
#include "widgets/SysParamTextEditBox.h"
#include "widgets/SysParamWidgets.h"
#include "widgets/SysTooltips.h"

namespace Ardel::DataModel::GUIWidgets {
namespace {

class SysWidgets : public SkinWindow {
protected:
    Objects::CTestParam param{0.5};
    CEventLog log{param};
};

TEST_F(SysWidgets, CheckBoxIsCheckedInTheUpperHalfOfTheRange) {
    CGUISysParamCheckBox box(param);
    box.Create(&host_);
    EXPECT_FALSE(box.IsChecked());
    param.SetValue(0.51);
    EXPECT_TRUE(box.IsChecked());
    // Drops the event of SetValue, so that the next Take shows only what the click did.
    log.Take();
    box.Click();
    EXPECT_EQ(param.GetValue(), 0);
    EXPECT_EQ(log.Take(), "(v)");
    box.GetControl().SetReverse(true);
    // The parameter is still 0, which a reversed control treats as the upper end.
    EXPECT_TRUE(box.IsChecked());
}

TEST_F(SysWidgets, EscapeDiscardsTheTypedValue) {
    CGUISysParamTextEditBox box(param), other(param);
    box.Create(&host_);
    other.Create(&host_);
    box.SetFocus(true);
    Type("0.25");
    PressKey(VK_ESCAPE);
    EXPECT_EQ(box.GetText(), "0.50 ");
    other.SetFocus(true);
    platform::headless::RunUntilIdle();
    EXPECT_EQ(param.GetValue(), 0.5);
    // The first edit ends without a "v", and the focus alone begins an edit in the other box.
    EXPECT_EQ(log.Take(), "()(");
}

TEST_F(SysWidgets, ListHasAnItemForEachPosition) {
    CGUISysParamDropDownList list(param);
    list.SetSize({80, 100});
    list.Create(&host_);
    param.SetValue(0); // the list is still empty
    for (const char* item : {"a", "b", "c", "d", "e"})
        list.AddItem(item);
    param.SetValue(0.12);
    EXPECT_EQ(list.GetSelection(), 0);
    // Five items are 0.25 apart and the nearest one is selected: 0.12 is closer to 0, 0.13 closer
    // to 0.25.
    param.SetValue(0.13);
    EXPECT_EQ(list.GetSelection(), 1);
    log.Take();
    list.SetFocus(true);
    PressKey(VK_DOWN);
    ReleaseKey(VK_DOWN);
    // One step down from item 1 leads to item 2 of 0 to 4, which is 2 / 4.
    EXPECT_EQ(param.GetValue(), 0.5);
    EXPECT_EQ(log.Take(), "(v)");
}

TEST_F(SysWidgets, TooltipsShowTextsAndParameters) {
    Objects::CCaptureString string("text");
    CGUISysStringTooltip tip(string, true);
    EXPECT_STREQ(tip.GetViewer().GetValue(), "text");
    EXPECT_TRUE(tip.CreateAt(background_));
    CGUISysParamTooltip paramTip(param, false);
    EXPECT_TRUE(paramTip.CreateAt(background_));
    EXPECT_STREQ(paramTip.GetViewer().GetValue(), "0.50 ");
}

} // namespace
} // namespace Ardel::DataModel::GUIWidgets
