/*
 * Draws a linear meter from single-colour pictures and checks the pixels that reach the screen.
 * Margins, where a test needs them, are set before Build, which supplies the images, fits the
 * meter to them and shows it. The test then changes the parameter and reads the bar back through
 * Scan, whose run-length text describes a whole bar in one short string. The thumb tests also
 * compare the positions that the graphics object reports with those in the picture.
 */
#include "widgets/ImageParamLinearMeter.h"

#include "tests/datamodel/links/TestParam.h"
#include "tests/widgets/Pictures.h"
#include "tests/widgets/SkinWindow.h"

namespace Ardel::DataModel::GUIWidgets {
namespace {

using Core::C2DPoint;
using Core::C2DSize;

// These must differ from each other and from BackgroundPixel, since Scan tells the parts apart by
// colour alone.
constexpr Graphics::CColor Empty{1, 1, 1}, Filled{2, 2, 2}, Thumb{3, 3, 3}, Disabled{4, 4, 4};

class ParamLinearGraphics : public SkinWindow {
protected:
    // Image 0 is shown while the meter is disabled, image 1 while it is enabled. A thumb of zero
    // width leaves the thumb images unset.
    void Build(bool horizontal, const C2DSize& track, const C2DSize& thumb) {
        bar.SetHorizontal(horizontal);
        bar.GetBackgroundImages().SetNormalImage(0, *Graphics::MakePicture(track, Disabled), nullptr);
        bar.GetBackgroundImages().SetNormalImage(1, *Graphics::MakePicture(track, Empty), nullptr);
        bar.GetFilledImages().SetNormalImage(0, *Graphics::MakePicture(track, Disabled), nullptr);
        bar.GetFilledImages().SetNormalImage(1, *Graphics::MakePicture(track, Filled), nullptr);
        if (thumb.width)
            graphics.GetThumbImages().SetNormalImage(1, *Graphics::MakePicture(thumb, Thumb), nullptr);
        graphics.FitToImages();
        Show(meter);
    }
    // Describes the pixels along the middle of the bar: "f10e90" means 10 filled ones, then 90 empty ones.
    std::string Scan() {
        std::string runs;
        const bool horizontal = bar.IsHorizontal();
        const C2DSize size = meter.GetSize();
        const platform::headless::Picture picture = TakePicture();
        uint32_t last = 0;
        int count = 0;
        const auto flush = [&] {
            static const std::map<uint32_t, char> letters{
                {0x010101, 'e'}, {0x020202, 'f'}, {0x030303, 't'}, {0x040404, 'd'}, {BackgroundPixel, '.'}};
            if (count) runs += letters.at(last) + std::to_string(count);
        };
        for (int i = 0; i < (horizontal ? size.width : size.height); ++i) {
            const uint32_t pixel =
                horizontal ? picture.At(i, size.height / 2) : picture.At(size.width / 2, i);
            // At the first pixel count is still 0, so the flush adds no empty run. A colour that
            // is missing from the map makes at() throw.
            if (pixel != last) flush(), count = 0;
            last = pixel;
            ++count;
        }
        flush();
        return runs;
    }

    Objects::CTestParam param;
    CGUIImageParamLinearMeter meter{param};
    CGUISkinParamLinearMeterGraphics& graphics = *meter.GetGraphics();
    Graphics::CMultiBitmapLinearDrawer& bar = graphics.GetTrack();
};

TEST_F(ParamLinearGraphics, FillsEachMarginCompletelyOrNotAtAll) {
    bar.SetMarginBefore(10);
    bar.SetMarginAfter(20);
    Build(true, {100, 5}, {});
    EXPECT_EQ(meter.GetSize(), (C2DSize{100, 5}));
    EXPECT_EQ(Scan(), "e100");
    param.SetValue(0.001);
    EXPECT_EQ(Scan(), "f10e90");
    param.SetValue(0.5);
    // The margins leave 100 - 10 - 20 = 70 pixels for the value, so 0.5 fills 10 + 35. Near the
    // ends the 70 pixels round to 0 or 70, while a margin is never split.
    EXPECT_EQ(Scan(), "f45e55");
    param.SetValue(0.999);
    EXPECT_EQ(Scan(), "f80e20");
    param.SetValue(1);
    EXPECT_EQ(Scan(), "f100");

    param.SetValue(0.75);
    meter.GetViewer().SetReverse(true); // the position is 0.25 now, and the rest is filled
    // 10 + 0.25 * 70 = 27.5, rounded up to 28.
    EXPECT_EQ(Scan(), "e28f72");
    meter.SetEnabled(false);
    EXPECT_EQ(Scan(), "d100");
}

TEST_F(ParamLinearGraphics, FillsFromTheBottom) {
    bar.SetMarginBefore(4);
    bar.SetMarginAfter(6);
    Build(false, {5, 100}, {});
    param.SetValue(0.25);
    EXPECT_EQ(Scan(), "e73f27"); // 23 of 90 pixels, and the margin of 4
}

TEST_F(ParamLinearGraphics, IsTransparentOutsideItsTrack) {
    Build(true, {100, 5}, {});
    EXPECT_FALSE(graphics.IsTransparent());
    meter.SetSize({100, 20});
    EXPECT_TRUE(graphics.IsTransparent());
    EXPECT_EQ(TakePicture().At(50, 15), BackgroundPixel);
}

TEST_F(ParamLinearGraphics, ThumbMayBeLargerThanTheTrack) {
    Build(true, {100, 20}, {11, 30});
    // The track is inset by half of the thumb's width (11 / 2 = 5) and by half of the difference
    // in height ((30 - 20) / 2 = 5).
    EXPECT_EQ(graphics.GetTrackOrigin(), (C2DPoint{5, 5}));
    // The centre of the thumb travels from the first to the last pixel of the track, 99 steps, so
    // the width is 99 + 11.
    EXPECT_EQ(meter.GetSize(), (C2DSize{110, 30}));
    EXPECT_EQ(graphics.GetThumbPosition(), (C2DPoint{0, 0}));
    // The thumb covers columns 0 to 10 and the track ends at column 104, which leaves 94 track
    // pixels and 5 of background.
    EXPECT_EQ(Scan(), "t11e94.5");
    param.SetValue(1);
    EXPECT_EQ(graphics.GetThumbPosition(), (C2DPoint{99, 0}));
    EXPECT_EQ(Scan(), ".5f94t11");
    EXPECT_EQ(PixelAt(50, 2), BackgroundPixel);
    EXPECT_TRUE(graphics.IsTransparent());
    EXPECT_TRUE(graphics.HitTest({105, 1}));
    EXPECT_FALSE(graphics.HitTest({50, 1}));
}

TEST_F(ParamLinearGraphics, VerticalThumbMovesBetweenTheMargins) {
    bar.SetMarginBefore(4);
    bar.SetMarginAfter(2);
    Build(false, {9, 50}, {3, 3});
    const auto getThumbRow = [&] {
        return graphics.GetThumbPosition().y + graphics.GetThumbCenter().y - graphics.GetTrackOrigin().y;
    };
    // Counted from the top: 50 - 1 - 4 = 45 is the lowest row above the margin before, and row 2
    // is the first one below the margin after.
    EXPECT_EQ(getThumbRow(), 45);
    param.SetValue(1);
    EXPECT_EQ(getThumbRow(), 2);
    EXPECT_FALSE(graphics.IsTransparent());
}

} // namespace
} // namespace Ardel::DataModel::GUIWidgets
