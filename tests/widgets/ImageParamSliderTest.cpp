/*
 * Presses and drags a slider and checks where its thumb goes and which value results. The images
 * and margins given to Build() fix the slider's size and the usable track, which converts pixels
 * to a position. The control then turns the position into a value between 0 and 10, through a
 * response curve in the first test. A press beside the thumb jumps there, while a press on it
 * keeps the distance.
 */
#include "widgets/ImageParamSlider.h"

#include "tests/datamodel/EventLog.h"
#include "tests/datamodel/links/TestParam.h"
#include "tests/widgets/Pictures.h"
#include "tests/widgets/SkinWindow.h"

namespace Ardel::DataModel::GUIWidgets {
namespace {

using Core::C2DSize;
using Objects::CTestParam;

class ImageParamSlider : public SkinWindow {
protected:
    void Build(bool horizontal, const C2DSize& track, const C2DSize& thumb, int marginBefore,
               int marginAfter) {
        CGUISkinParamLinearMeterGraphics& graphics = *slider.GetGraphics();
        slider.SetHorizontal(horizontal);
        graphics.GetTrack().SetMarginBefore(marginBefore);
        graphics.GetTrack().SetMarginAfter(marginAfter);
        for (int state = 0; state < 4; ++state) {
            graphics.GetTrack().GetBackgroundImages().SetNormalImage(
                state, *Graphics::MakePicture(track, {1, 1, 1}), nullptr);
            graphics.GetTrack().GetFilledImages().SetNormalImage(
                state, *Graphics::MakePicture(track, {2, 2, 2}), nullptr);
            graphics.GetThumbImages().SetNormalImage(state, *Graphics::MakePicture(thumb, {3, 3, 3}),
                                                     nullptr);
        }
        graphics.FitToImages();
        Show(slider);
    }

    CTestParam param{0, 0, 10};
    CEventLog log{param};
    CSkinLinearParamSlider slider{param};
};

TEST_F(ImageParamSlider, JumpsToThePointerAndFollowsIt) {
    slider.GetControl().SetResponseCurve(Objects::CurveExp2);
    Build(true, {200, 20}, {11, 30}, 10, 10);
    EXPECT_EQ(slider.GetSize(), (C2DSize{200, 30}));
    Press(100, 15);
    // The usable track is 200 - 10 - 10 = 180 pixels, so 100 is at (100 - 10) / 180 = 0.5. Because
    // of the curve, the value isn't half of 10.
    EXPECT_NEAR(param.GetValue(), 0.904988, 1e-6);
    EXPECT_EQ(slider.GetControl().GetPosition(), 0.5);
    Move(145, 15);
    EXPECT_NEAR(slider.GetControl().GetPosition(), 0.75, 1e-12);
    Release();
    EXPECT_EQ(log.Take(), "(vv)");

    // If the thumb is pressed, the slider doesn't jump: the thumb keeps its distance from the pointer.
    Press(143, 15);
    EXPECT_EQ(log.Take(), "(");
    // The thumb covers 140 to 150, so 143 is on it. 18 of 180 pixels add 0.1 to 0.75.
    Move(143 + 18, 15);
    EXPECT_NEAR(slider.GetControl().GetPosition(), 0.85, 1e-12);
    Release();
    PressKey(VK_MENU);
    log.Take();
    Click(20, 15);
    ReleaseKey(VK_MENU);
    EXPECT_EQ(log.Take(), "(v)") << "the reset is the only change";
    EXPECT_EQ(param.GetValue(), 0);

    // The slider may move during the drag, for example because a text next to it becomes wider.
    Core::CFunctionCommand moveSlider([&] { slider.SetPosition({50, 10}); });
    param.GetValueChangedEvent().AddListener(moveSlider);
    Press(100, 15);
    // The jump has moved the slider 30 pixels to the right, and positions count from the slider;
    // the pointer itself moves by 18, which is 0.1.
    Move(100 - 30 + 18, 15);
    EXPECT_NEAR(slider.GetControl().GetPosition(), 0.6, 1e-12);
    Release();
    // The command is local, but the parameter lives on with the fixture.
    param.GetValueChangedEvent().RemoveListener(&moveSlider);
}

TEST_F(ImageParamSlider, DragRangeFollowsTheTrack) {
    Build(false, {20, 100}, {9, 9}, 4, 2);
    // The first 2 is the part of the thumb above the track, half of it (4) less the margin of 2;
    // the second is the margin itself.
    Press(10, 2 + 2); // where the usable track begins
    EXPECT_EQ(param.GetValue(), 10);
    Release();
    slider.SetPixelRange(10);
    Press(10, 4);
    Move(10, 9);
    EXPECT_NEAR(param.GetValue(), 5, 1e-9);
    Release();

    param.SetValue(0);
    // Resizing also replaces the range of 10 pixels: half the new track now gives half the value.
    slider.SetSize({20, 202}); // the thumb may extend 2 pixels beyond the top of the track
    const int travel = slider.GetGraphics()->GetTrack().GetUsableLength();
    EXPECT_EQ(travel, 200 - 4 - 2);
    const int thumb = slider.GetGraphics()->GetThumbPosition().y + 4;
    Press(10, thumb);
    Move(10, thumb - travel / 2);
    EXPECT_NEAR(param.GetValue(), 5, 1e-9);
    Release();
    log.Take();
    PressKey(VK_UP);
    ReleaseKey(VK_UP);
    // A key step is one pixel of travel, here 10 / 194.
    EXPECT_NEAR(param.GetValue(), 5 + 10.0 / travel, 1e-9);
    EXPECT_EQ(log.Take(), "(v)");

    slider.SetSize({20, 5});
    Click(18, 3); // outside the thumb
    EXPECT_EQ(param.GetValue(), 0) << "no track is left";
    Press(18, 3);
    Move(18, 30);
    EXPECT_EQ(param.GetValue(), 0);
    Release();
}

} // namespace
} // namespace Ardel::DataModel::GUIWidgets
