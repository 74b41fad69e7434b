/*
 * Tests texts that show a string or a parameter and can be edited in place. A click opens a box in
 * a top-level window of its own; Enter applies the typed text and Escape drops it. Parameter texts
 * can be dragged as well, so the distance between press and release decides between a drag and the
 * box. The later tests compare the screen position of the box with that of the text, and check
 * that quick repeated clicks leave the whole text ready to be replaced.
 */
#include "widgets/TextWidgets.h"

#include "datamodel/CaptureString.h"
#include "platform/window/System.h"
#include "tests/datamodel/EventLog.h"
#include "tests/datamodel/links/TestParam.h"
#include "tests/widgets/SkinWindow.h"
#include "widgets/ParamTextControl.h"

namespace Ardel::DataModel::GUIWidgets {
namespace {

class TextWidgets : public SkinWindow {};

TEST_F(TextWidgets, AdaptTheirSizeToTheText) {
    // The value is 1 in a range from 0 to 100000, so the text can grow from a few characters to
    // many.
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
    // The width is proportional to the number of letters, so it contains no fixed padding.
    EXPECT_EQ(viewer.GetSize().width, 4 * oneLetter);
}

TEST_F(TextWidgets, StringCanBeTypedAfterAClick) {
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
    // The default value is set by the press already, before the button is released.
    EXPECT_STREQ(string.GetValue(), "none");
    Release(platform::headless::Button::Right);
    EXPECT_EQ(log.Take(), "(v)");

    viewer.SetEditOnClick(false);
    Click(5, 5);
    // Without editing on a click, a single click begins no edit, but a double click still does.
    EXPECT_EQ(log.Take(), "");
    DoubleClick(5, 5);
    EXPECT_EQ(log.Take(), "(");
}

TEST_F(TextWidgets, ParameterTextCanBeDraggedLikeAKnob) {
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
    // 60 pixels upwards out of a drag range of 120.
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
    // A new colour for the current state takes effect at once, without another mouse event.
    EXPECT_EQ(text.GetGraphics()->GetTextColor(), (Graphics::CColor{4, 5, 6}));
}

TEST_F(TextWidgets, ParameterTextIsDraggedOnlyIfThePointerMovesFarEnough) {
    Objects::CTestParam param{0.5};
    CGUIParamTextControl text(param, true);
    text.SetDragRange(100);
    Show(text);
    // The box has its own top-level window, so while it is open the focus belongs to a window
    // other than window_.
    const auto isEditorOpen = [&] {
        return GUI::Win32Window::GetTopLevelHandle(GetFocus()) != window_.GetHandle();
    };
    // Four pixels up, four down, and four both sideways and up: all still count as a click.
    for (const Core::C2DPoint drift : {Core::C2DPoint{5, 1}, {5, 9}, {9, 1}}) {
        Press(5, 5);
        Move(drift.x, drift.y);
        Release();
        EXPECT_EQ(param.GetValue(), 0.5);
        EXPECT_TRUE(isEditorOpen()) << drift.x << ", " << drift.y;
        // Closes the box, so that the next press reaches the text again.
        PressKey(VK_ESCAPE);
    }

    Press(5, 5);
    Move(5, 0);
    // The fifth pixel starts the drag, and the distance counts from the press, not from where the
    // drag began: 5 / 100 is added. Going back to 2 pixels then gives 0.52, although that is less
    // than a drag needs to start.
    EXPECT_DOUBLE_EQ(param.GetValue(), 0.55);
    Move(5, 3);
    EXPECT_DOUBLE_EQ(param.GetValue(), 0.52) << "near the starting point, the drag continues";
    Release();
    EXPECT_FALSE(isEditorOpen());
}

// The box for typing is smaller than some widgets and larger than others.
TEST_F(TextWidgets, BoxForTypingCoversTheTextWhereverItIs) {
    using namespace Core::Align;
    Objects::CTestParam param{0.5};
    Objects::CCaptureString string("text");
    CGUIParamTextControl value(param, true);
    CGUIStringEditableViewer text(string, true);
    // Finds the edges of the visible text in a picture, then clicks the widget and checks that the
    // box encloses them. The lambda must return void, as ASSERT_NE leaves it with a plain return.
    const auto check = [&](auto& widget, const Core::C2DSize& size, const Graphics::CTextFormat& format) {
        widget.GetGraphics()->SetTextFormat(format);
        widget.GetGraphics()->SetAutoSize(false);
        widget.GetGraphics()->SetTextColor({255, 255, 255});
        widget.SetSize(size);
        Show(widget, {100, 50});
        // Must come before the click, since the text is measured as it looks without the box.
        const platform::headless::Picture picture = TakePicture();
        int left = size.width, right = 0, top = size.height, bottom = 0; // the edges of the text
        for (int y = 0; y < size.height; ++y)
            for (int x = 0; x < size.width; ++x)
                if (picture.At(x, y) != BackgroundPixel) {
                    left = std::min(left, x);
                    right = std::max(right, x);
                    top = std::min(top, y);
                    bottom = std::max(bottom, y);
                }
        Click(size.width / 2, size.height / 2);
        const HWND box = GUI::Win32Window::GetTopLevelHandle(GetFocus());
        ASSERT_NE(box, window_.GetHandle());
        RECT place{};
        GetWindowRect(box, &place);
        const Core::C2DPoint corner = widget.GetScreenPosition();
        EXPECT_LE(place.left, corner.x + left);
        // The right and bottom edges of a RECT lie just outside of it, whereas right and bottom
        // here are the last text pixels. Hence GT here and LE for the other two edges.
        EXPECT_GT(place.right, corner.x + right);
        EXPECT_LE(place.top, corner.y + top);
        EXPECT_GT(place.bottom, corner.y + bottom);
        PressKey(VK_ESCAPE);
        // The same widget is shown again with the next size or alignment, and the other one takes
        // its place in between.
        background_.RemoveChild(&widget);
    };
    for (const Core::C2DSize size : {Core::C2DSize{300, 100}, {40, 14}})
        for (const EHAlign horizontal : {HLeft, HCenter, HRight})
            for (const EVAlign vertical : {VTop, VCenter, VBottom}) {
                SCOPED_TRACE(testing::Message() << size.width << " pixels wide, alignment " << horizontal
                                                << " and " << vertical);
                check(value, size, {.vertical = vertical, .horizontal = horizontal});
                check(text, size, {.flags = 0, .vertical = vertical, .horizontal = horizontal});
            }
}

TEST_F(TextWidgets, BoxForATextIsAsWideAsTheWidget) {
    Objects::CCaptureString string("text");
    CGUIStringEditableViewer text(string, true);
    text.GetGraphics()->SetAutoSize(false);
    Show(text);
    // Clicks the text, and returns the place of the box relative to the text.
    const auto open = [&](int width, int clickX) {
        text.SetSize({width, 20});
        Click(clickX, 5);
        RECT box{};
        GetWindowRect(GUI::Win32Window::GetTopLevelHandle(GetFocus()), &box);
        PressKey(VK_ESCAPE);
        const int left = text.GetScreenPosition().x;
        // Both edges are relative to the left edge of the text, so a negative number means that
        // the box begins to the left of it.
        return std::pair(box.left - left, box.right - left);
    };
    EXPECT_EQ(open(300, 5), std::pair(0, 300));
    // The box is 75 pixels wide here, 40 more than the text, and extends 20 pixels beyond each
    // side.
    EXPECT_EQ(open(35, 5), std::pair(-20, 55)) << "a narrow box could not be read, and the text is centred";

    constexpr int hidden = 100; // the width of the part that is outside the screen
    const int screenWidth = GetSystemMetrics(SM_CXSCREEN);
    // Puts the left edge of the text at -100. The click has to be at 200, because 5 would be off
    // the screen, and the box begins where the screen does.
    window_.Move({-text.GetScreenPosition().x - hidden, 0});
    EXPECT_EQ(open(300, 200), std::pair(hidden, 300));
    // The text goes from -100 to screenWidth - 200, so only its first 200 pixels are visible and
    // the box ends there.
    window_.Move({screenWidth - 200 + hidden, 0});
    EXPECT_EQ(open(300, 5), std::pair(0, 200));
}

// A skin may make a text wider while it has the focus, which the box takes away.
TEST_F(TextWidgets, BoxForTypingCoversATextThatBecomesNarrower) {
    Objects::CTestParam param{0.5};
    CGUIParamTextControl text(param, true);
    text.GetGraphics()->SetAutoSize(false);
    struct CSkin {
        CGUIParamTextControl& text;
        // The click gives the text the focus and widens it to 300. When the box takes the focus,
        // the width returns to 95.
        void Resize() { text.SetSize({text.HasFocus() ? 300 : 95, 20}); }
    } skin{text};
    Core::TCommand<CSkin> resize(&skin, &CSkin::Resize);
    text.GetFocusChangeEvent().AddListener(resize);
    skin.Resize();
    Show(text);
    Click(5, 5);
    RECT box{};
    GetWindowRect(GUI::Win32Window::GetTopLevelHandle(GetFocus()), &box);
    // A box of 75 pixels centred in 95 begins at (95 - 75) / 2 = 10. Centred in the earlier 300 it
    // would begin at about 112.
    EXPECT_EQ(box.left - text.GetScreenPosition().x, 10);
}

// Impatient users click more often than necessary. What they type next must still replace the whole text.
TEST_F(TextWidgets, TypingReplacesTheTextAfterAnyNumberOfClicks) {
    Objects::CTestParam param{0.5};
    Objects::CCaptureString string("old text");
    CGUIParamTextControl value(param, true);
    CGUIStringEditableViewer text(string, true);
    value.GetGraphics()->SetAutoSize(false, true);
    text.GetGraphics()->SetAutoSize(false, true);
    // The list needs an explicit type, since the addresses of two different classes don't deduce
    // to a common one.
    for (GUI::ILightWidget* const widget : std::initializer_list<GUI::ILightWidget*>{&value, &text}) {
        widget->SetSize({200, 20});
        Show(*widget);
        for (const int x : {5, 60, 150}) // the edit box covers only a part of the widget
            for (const int clicks : {1, 2, 3, 4}) {
                SCOPED_TRACE(testing::Message() << clicks << " clicks at " << x);
                param.SetValue(0.5);
                string.SetValue("old text");
                // Separates this series from the previous one, whose last click would otherwise
                // count as part of it. Within a series the clicks are only 200 apart.
                platform::headless::AdvanceClock(2000);
                for (int i = 0; i < clicks; ++i) {
                    Move(x, 5);
                    platform::headless::PressButton();
                    platform::headless::RunUntilIdle();
                    Move(x + 1, 6); // the mouse moves slightly during the click
                    Release();
                    platform::headless::AdvanceClock(200);
                }
                // Moving by one pixel must not become a drag that changes the value.
                EXPECT_EQ(param.GetValue(), 0.5);
                Type("0.25\r");
                if (widget == &value)
                    EXPECT_EQ(param.GetValue(), 0.25);
                else
                    EXPECT_STREQ(string.GetValue(), "0.25");
            }
    }

    param.SetValue(0.5);
    Show(value, {20, 100});
    Click(5, 5);
    platform::headless::AdvanceClock(2000);
    Click(5, 5); // deselects the text and moves the caret to its beginning
    Type("1\r");
    EXPECT_EQ(param.GetValue(), 1) << "the text is 10.50, which is above the maximum";
}

} // namespace
} // namespace Ardel::DataModel::GUIWidgets
