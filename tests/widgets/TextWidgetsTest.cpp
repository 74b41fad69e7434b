#include "widgets/TextWidgets.h"

#include "datamodel/CaptureString.h"
#include "tests/datamodel/EventLog.h"
#include "tests/datamodel/links/TestParam.h"
#include "tests/widgets/SkinWindow.h"
#include "widgets/ParamTextControl.h"

namespace Ardel::DataModel::GUIWidgets {
namespace {

class TextWidgets : public SkinWindow {};

TEST_F(TextWidgets, FollowTheModelWithTheirSize) {
    Objects::CTestParam param{1, 0, 100000};
    CGUIParamTextWidget text(param);
    Show(text);
    const int width = text.GetSize().width;
    EXPECT_GT(width, 0);
    param.SetValue(100000);
    EXPECT_GT(text.GetSize().width, width);
    EXPECT_STREQ(text.GetViewer().GetValue(), "100000.00 ");
    EXPECT_FALSE(text.IsMouseEnabled());

    Objects::CCaptureString string("a");
    CGUIStringViewer viewer(string, true);
    Show(viewer, {20, 100});
    const int oneLetter = viewer.GetSize().width;
    string.SetValue("aaaa");
    EXPECT_EQ(viewer.GetSize().width, 4 * oneLetter);
}

TEST_F(TextWidgets, StringIsTypedAfterAClick) {
    Objects::CCaptureString string("old");
    string.GetInfo().SetDefaultValue("none");
    CEventLog log(string);
    CGUIStringEditableViewer viewer(string, true);
    Show(viewer);
    Click(5, 5);
    EXPECT_EQ(log.Take(), "(");
    Type("new\r");
    EXPECT_STREQ(string.GetValue(), "new");
    EXPECT_EQ(log.Take(), "v)");
    Press(5, 5, platform::headless::Button::Right);
    EXPECT_STREQ(string.GetValue(), "none");
    Release(platform::headless::Button::Right);
    EXPECT_EQ(log.Take(), "(v)");

    viewer.SetEditOnClick(false);
    Click(5, 5);
    EXPECT_EQ(log.Take(), "");
    DoubleClick(5, 5);
    EXPECT_EQ(log.Take(), "(");
}

TEST_F(TextWidgets, ParameterTextTurnsLikeAKnob) {
    Objects::CTestParam param;
    CEventLog log(param);
    CGUIParamTextControl text(param, true);
    text.SetDragRange(120);
    text.GetGraphics()->SetStateTextColor(PushableWidget::kPushed, {9, 9, 9});
    text.GetGraphics()->SetStateTextColor(PushableWidget::kHover, {1, 2, 3});
    Show(text);
    Press(5, 5);
    EXPECT_EQ(text.GetGraphics()->GetTextColor(), (Graphics::CColor{9, 9, 9}));
    Move(5, -55);
    EXPECT_EQ(param.GetValue(), 0.5);
    Release();
    EXPECT_EQ(log.Take(), "(v)");
    Click(5, 5);
    Type("0.25\r");
    EXPECT_EQ(param.GetValue(), 0.25);
    log.Take();
    Move(5, 5);
    EXPECT_EQ(text.GetGraphics()->GetTextColor(), (Graphics::CColor{1, 2, 3}));
    text.GetGraphics()->SetStateTextColor(PushableWidget::kHover, {4, 5, 6});
    EXPECT_EQ(text.GetGraphics()->GetTextColor(), (Graphics::CColor{4, 5, 6}));
}

} // namespace
} // namespace Ardel::DataModel::GUIWidgets
