/*
 * Checks that a meter shows the frame of its parameter's value, switches to the other strip when
 * it's disabled, and doesn't react to the pointer. Each enabled frame has its own number as its
 * blue value, so the pixel is the frame's number.
 */
#include "widgets/ImageParamMeter.h"

#include "tests/datamodel/links/TestParam.h"
#include "tests/widgets/Pictures.h"
#include "tests/widgets/SkinWindow.h"

namespace Ardel::DataModel::GUIWidgets {
namespace {

using ImageParamMeter = SkinWindow;

TEST_F(ImageParamMeter, ShowsThePositionAndWhetherItIsEnabled) {
    Objects::CTestParam param(0.5);
    CGUIImageParamMeter meter(param);
    CGUIImageParamMeterGraphics& strip = *meter.GetGraphics();
    strip.SetImagesCount(10);
    std::vector<Graphics::CColor> frames;
    for (uint8_t i = 0; i < 10; ++i)
        frames.push_back({0, 0, i});
    strip.GetCatalog().SetNormalImage(InactiveWidget::kEnabled, *Graphics::MakeBands({8, 8}, frames),
                                      nullptr);
    strip.GetCatalog().SetNormalImage(InactiveWidget::kDisabled, *Graphics::MakePicture({8, 80}, {99, 0, 0}),
                                      nullptr);
    strip.FitToFrames();
    Show(meter);
    Move(4, 4);
    // Ten frames make nine steps: 0.5 * 9 = 4.5, which becomes frame 5.
    EXPECT_EQ(PixelAt(4, 4), 5u);
    EXPECT_FALSE(meter.IsMouseInside());
    param.SetValue(1);
    EXPECT_EQ(PixelAt(4, 4), 9u);
    meter.SetEnabled(false);
    // The disabled strip has one color in each frame, 99 or 0x63 in red.
    EXPECT_EQ(PixelAt(4, 4), 0x630000u);
    meter.SetEnabled(true);
    param.SetValue(0);
    EXPECT_EQ(PixelAt(4, 4), 0u);
}

} // namespace
} // namespace Ardel::DataModel::GUIWidgets
