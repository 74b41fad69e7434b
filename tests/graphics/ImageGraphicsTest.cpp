/*
 * Draws CImageGraphics onto in-memory bitmaps and checks which pixels change when its picture is
 * tiled, stretched or shown once at the top left. MakeImage turns a list of pixels into the
 * picture, and CTestBitmap gives the result back as single pixels or as rows of dots and hashes.
 * Hit tests, transparency and redraw events are checked along the way.
 */
#include "graphics/ImageGraphics.h"

#include "graphics/Region.h"
#include "tests/graphics/TestBitmap.h"
#include "tests/graphics/TestImages.h"

#include <gtest/gtest.h>

namespace Ardel::Graphics {
namespace {

TEST(ImageGraphics, TilesItsPictureFromTheTopLeftCorner) {
    Pixels pixels;
    // Six different colours make a tile of 3 by 2 pixels, so a shift by even one pixel shows up.
    for (uint32_t i = 1; i <= 6; i++)
        pixels.push_back(0xFF000000 | i);
    CImageGraphics graphics;
    graphics.SetNormalImage(*MakeImage(3, pixels), nullptr);
    graphics.SetDrawMode(CImageGraphics::DrawTiled);
    graphics.SetSize({8, 5});
    // Pixel (4, 3), for example, must have the colour pixels[3 % 2 * 3 + 4 % 3] = pixels[4].
    // Pixels outside the painted area must still be 0.
    const auto expect = [&](CTestBitmap& target, const Core::C2DRectangle& painted) {
        for (int y = 0; y < 5; y++)
            for (int x = 0; x < 8; x++)
                EXPECT_EQ(target.At(x, y),
                          painted.Contains({x, y}) ? pixels[static_cast<size_t>(y % 2 * 3 + x % 3)] : 0)
                    << x << " " << y;
    };
    CTestBitmap whole(8, 5), part(8, 5);
    graphics.Draw(*whole.surface, nullptr);
    expect(whole, {0, 0, 8, 5});
    // This corner lies inside a tile. Tiles that started at the clip instead of at the graphics'
    // own corner would put pixels[0] here, not pixels[4].
    const Core::C2DRectangle area(Core::C2DPoint{4, 1}, Core::C2DPoint{6, 3});
    const CSimple2DRegion clip(area);
    graphics.Draw(*part.surface, &clip);
    expect(part, area);
    EXPECT_TRUE(graphics.HitTest({7, 4}));
}

TEST(ImageGraphics, StretchesItsPictureToItsSize) {
    CImageGraphics graphics;
    graphics.SetSize({4, 2});
    graphics.SetDrawMode(CImageGraphics::DrawStretched);
    CTestBitmap target(4, 2, 0xFF0000FF);
    graphics.Draw(*target.surface, nullptr); // draws nothing: there is no picture yet
    EXPECT_EQ(target.At(0, 0), 0xFF0000FF);

    graphics.SetNormalImage(*MakeImage(1, {0xFFFF0000}), nullptr);
    const CSimple2DRegion clip({1, 0, 2, 2});
    graphics.Draw(*target.surface, &clip);
    EXPECT_EQ(target.GetPicture(0xFF0000FF), (Picture{".##.", ".##."}));
    EXPECT_EQ(target.At(1, 1), 0xFFFF0000);

    // After both the picture and the size have changed, the new picture is stretched to the new size.
    graphics.SetAlphaImage(*MakeImage(1, {0x80008000}), nullptr, 255);
    // Column 0 is still blue from the start, because the clip kept the red picture out of it.
    // Blending the half-transparent green over it leaves 0xFF - 0x80 = 0x7F of the blue.
    graphics.SetSize({1, 2});
    graphics.Draw(*target.surface, nullptr);
    EXPECT_EQ(target.GetPicture(0xFF0000FF), (Picture{"###.", "###."}));
    EXPECT_NEAR(target.At(0, 0) >> 8 & 0xFF, 0x80, 1);
    EXPECT_NEAR(target.At(0, 0) & 0xFF, 0x7F, 1);
    EXPECT_TRUE(graphics.HitTest({0, 0}));
}

TEST(ImageGraphics, ShowsItsPictureOnceAndReportsChanges) {
    CImageGraphics graphics;
    CCounter redraws;
    graphics.GetRedrawEvent().AddListener(&redraws);
    EXPECT_TRUE(graphics.IsTransparent());
    graphics.SetNormalImage(*MakeImage(2, {0xFF111111, 0xFF111111}), nullptr);
    EXPECT_EQ(redraws.count, 1);
    graphics.SetDrawMode(CImageGraphics::DrawPlain);
    EXPECT_EQ(redraws.count, 1);
    graphics.FitToImage();
    EXPECT_FALSE(graphics.IsTransparent());
    EXPECT_EQ(graphics.GetSize(), (Core::C2DSize{2, 1}));

    // The picture now covers just 2 x 1 pixels of a larger area, so the rest lets the background
    // through and takes no hits.
    graphics.SetSize({4, 4});
    CTestBitmap target(4, 2);
    graphics.Draw(*target.surface, nullptr);
    EXPECT_EQ(target.GetPicture(), (Picture{"##..", "...."}));
    EXPECT_FALSE(graphics.HitTest({2, 0}));
    EXPECT_TRUE(graphics.IsTransparent()) << "beside the picture";
    redraws.count = 0;
    graphics.SetAlphaImage(*MakeImage(1, {0x80008000}), nullptr, 255);
    EXPECT_EQ(redraws.count, 1);
}

} // namespace
} // namespace Ardel::Graphics
