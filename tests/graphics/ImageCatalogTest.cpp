/*
 * Checks the catalog that holds numbered images and the two drawers that show one of them, whole
 * or as a frame of a film strip. Images go into the catalog first, then the drawer is fitted to
 * them, and an index or frame chooses what is drawn. Results are read back from small test
 * bitmaps, and a listener counts the redraw requests. Much of the attention goes to the edges:
 * absent elements, odd strip lengths, clips and images of different sizes.
 */
#include "graphics/ImageCatalog.h"

#include "graphics/MultiFilmStripDrawer.h"
#include "graphics/MultiImageDrawer.h"
#include "graphics/Region.h"
#include "tests/graphics/TestBitmap.h"
#include "tests/graphics/TestImages.h"

#include <gtest/gtest.h>

#include <cmath>

namespace Ardel::Graphics {
namespace {

constexpr uint32_t Red = 0xFFFF0000, White = 0xFFFFFFFF;

std::unique_ptr<ISharedImage> MakePlain(int width, int height, uint32_t color = Red) {
    return MakeImage(width, Pixels(static_cast<size_t>(width * height), color));
}

TEST(ImageCatalog, MissingImagesAreHarmless) {
    CImageCatalog catalog(2);
    // The image is a temporary that dies with this statement, so the catalog must keep its own
    // share to draw it later.
    catalog.SetNormalImage(0, *MakePlain(2, 1), nullptr);
    catalog.SetNormalImage(2, *MakePlain(2, 1), nullptr);
    catalog.SetAlphaImage(-1, *MakePlain(2, 1), nullptr, 255);
    CTestBitmap target(2, 1);
    // Index 1 is within the count but has no image, while the others are out of range. Both cases
    // must behave alike.
    for (const int index : {-1, 1, 2, INT32_MAX, INT32_MIN}) {
        catalog.DrawElement(index, *target.surface, {});
        EXPECT_FALSE(catalog.HitTestElement(index, {0, 0}));
        EXPECT_TRUE(catalog.IsElementTransparent(index));
        EXPECT_EQ(catalog.GetElementSize(index), Core::C2DSize{});
        EXPECT_FALSE(catalog.AreElementsSameImage(index, 0));
        // Even the same index twice is no match if there is no image.
        EXPECT_FALSE(catalog.AreElementsSameImage(index, index));
    }
    EXPECT_EQ(target.GetPicture(), Picture{".."});
    EXPECT_FALSE(catalog.IsElementTransparent(0));

    // Element 0 must survive both shrinking and growing. Drawn at x = 1, its second pixel falls
    // outside the target.
    catalog.SetCount(1);
    catalog.SetCount(3);
    catalog.DrawElement(0, *target.surface, {1, 0});
    EXPECT_EQ(target.GetPicture(), Picture{".#"});
}

TEST(ImageCatalog, IsHitInsideTheImageOrWhereItsMaskIsLight) {
    CImageCatalog catalog(2);
    catalog.SetNormalImage(0, *MakePlain(3, 2), nullptr);
    EXPECT_TRUE(catalog.HitTestElement(0, {2, 1}));
    // The last argument is the image's position, so the tested point is {12 - 10, 1}, the same as
    // above.
    EXPECT_TRUE(catalog.HitTestElement(0, {12, 1}, 0.2f, {10, 0}));
    for (const Core::C2DPoint outside : {Core::C2DPoint{3, 1}, {2, 2}, {-1, 0}, {0, -1}})
        EXPECT_FALSE(catalog.HitTestElement(0, outside));

    CDIBBitmap mask({2, 1}, 32);
    const auto pixels = mask.CreatePixelAccess();
    // The limit lies at a fifth of full brightness: 51 / 255 is 0.2 and is hit, while 50 / 255 is
    // just below.
    pixels->SetPixel({0, 0}, {50, 50, 50});
    pixels->SetPixel({1, 0}, {51, 51, 51});
    catalog.SetAlphaImage(1, *MakePlain(3, 2), &mask, 255);
    EXPECT_FALSE(catalog.HitTestElement(1, {0, 0}));
    EXPECT_TRUE(catalog.HitTestElement(1, {1, 0}));
    // This point lies inside the image but beyond the narrower mask, so it isn't hit.
    EXPECT_FALSE(catalog.HitTestElement(1, {2, 0}));
}

TEST(ImageCatalog, FadesFromOneElementToTheNext) {
    CImageCatalog catalog(3);
    for (int i = 0; i < 3; i++)
        catalog.SetNormalImage(i, *MakePlain(1, 1, i == 1 ? White : Red), nullptr);
    const auto blend = [&](float position) {
        CTestBitmap target(1, 1);
        catalog.DrawElementBlend(position, *target.surface, {});
        return target.At(0, 0);
    };
    EXPECT_EQ(blend(1), White);
    EXPECT_EQ(blend(2), Red);
    const uint32_t mixed = blend(1.25f); // draws white with an alpha of 191, and then red with 64
    // White leaves 191 in each channel, and red then keeps 191 / 255 of that, about 143. The red
    // channel gains 64 and ends near 207.
    EXPECT_NEAR(mixed & 0xFF, 191 * 191 / 255, 1);
    EXPECT_NEAR(mixed >> 16 & 0xFF, 191 * 191 / 255 + 64, 1);
    // The target must stay untouched. Neither 1e30 nor NAN can be converted to an int without
    // undefined behaviour, so the position has to be tested before it becomes an index.
    for (const float outside : {-0.5f, 3.0f, 1e30f, NAN})
        EXPECT_EQ(blend(outside), 0);
}

TEST(MultiImageDrawer, ShowsTheChosenImage) {
    CMultiImageDrawer drawer;
    drawer.GetCatalog().SetCount(2);
    drawer.GetCatalog().SetNormalImage(0, *MakePlain(1, 3), nullptr);
    drawer.GetCatalog().SetNormalImage(1, *MakePlain(3, 1), nullptr);
    // Width and height are the largest of all images, each taken separately: 1 by 3 and 3 by 1
    // give 3 by 3.
    drawer.FitToImages();
    EXPECT_EQ(drawer.GetSize(), (Core::C2DSize{3, 3}));
    CCounter redraws;
    drawer.GetRedrawEvent().AddListener(&redraws);
    // Index 0 is already shown, so there is nothing to redraw.
    drawer.SetImageIndex(0);
    EXPECT_EQ(redraws.count, 0);
    drawer.SetImageIndex(1);
    EXPECT_EQ(redraws.count, 1);

    CTestBitmap target(3, 3);
    const CSimple2DRegion clip({1, 0, 5, 5});
    drawer.Draw(*target.surface, &clip);
    EXPECT_EQ(target.GetPicture(), (Picture{".##", "...", "..."}));
    EXPECT_TRUE(drawer.HitTest({2, 0}));
    EXPECT_FALSE(drawer.HitTest({0, 1}));
    EXPECT_TRUE(drawer.IsTransparent()) << "the picture doesn't cover the whole height";
}

// Creates a film strip in which the colour of each pixel is the pixel's index.
std::unique_ptr<ISharedImage> MakeStrip(int width, int height) {
    Pixels pixels;
    for (int i = 0; i < width * height; i++)
        pixels.push_back(0xFF000000 | static_cast<uint32_t>(i));
    return MakeImage(width, pixels);
}

TEST(MultiFilmStripDrawer, ShowsOneFrame) {
    for (const bool vertical : {true, false}) {
        CMultiFilmStripDrawer drawer;
        drawer.SetVertical(vertical);
        drawer.SetFrameCount(4);
        drawer.GetCatalog().SetCount(1);
        // Four frames in 101 pixels are 25 long each, and the last pixel is left over. Frame 3
        // therefore starts at 3 * 25 = 75.
        drawer.GetCatalog().SetNormalImage(0, vertical ? *MakeStrip(1, 101) : *MakeStrip(101, 1), nullptr);
        drawer.FitToFrames();
        EXPECT_EQ(drawer.GetSize(), (vertical ? Core::C2DSize{1, 25} : Core::C2DSize{25, 1}));
        drawer.SetFrame(3);
        CTestBitmap target(2, 2);
        drawer.Draw(*target.surface, nullptr);
        EXPECT_EQ(target.At(0, 0), 0xFF000000 | 75);
        EXPECT_TRUE(drawer.HitTest({0, 0}));

        const CSimple2DRegion clip(vertical ? Core::C2DRectangle{0, 1, 1, 1}
                                            : Core::C2DRectangle{1, 0, 1, 1});
        // Frame 1 starts at 25, but the clip admits only its second pixel, 26. The first one still
        // shows 75 from the previous drawing.
        drawer.SetFrame(1);
        drawer.Draw(*target.surface, &clip);
        EXPECT_EQ(target.At(0, 0), 0xFF000000 | 75);
        EXPECT_EQ(target.At(!vertical, vertical), 0xFF000000 | 26);
    }
}

TEST(MultiFilmStripDrawer, ShowsNothingOfTheNextFrame) {
    CMultiFilmStripDrawer drawer;
    drawer.SetFrameCount(2);
    drawer.GetCatalog().SetCount(2);
    drawer.GetCatalog().SetNormalImage(0, *MakeStrip(1, 2), nullptr);
    drawer.GetCatalog().SetNormalImage(1, *MakeStrip(1, 4), nullptr); // its frames are twice as high
    drawer.FitToFrames();
    CTestBitmap target(1, 2);
    const uint32_t before = target.At(0, 1);
    // The drawer is 2 high to suit the second strip, but a frame of the first strip is only 1
    // high. The row below must not show pixel 1 of the strip, so it stays as it was.
    drawer.Draw(*target.surface, nullptr);
    EXPECT_EQ(target.At(0, 0), 0xFF000000);
    EXPECT_EQ(target.At(0, 1), before);
    EXPECT_TRUE(drawer.IsTransparent());
    drawer.SetImageIndex(1);
    EXPECT_FALSE(drawer.IsTransparent());
}

TEST(MultiFilmStripDrawer, RedrawsOnlyIfThePictureChanges) {
    CMultiFilmStripDrawer drawer;
    drawer.GetCatalog().SetCount(3);
    const auto strip = MakeStrip(1, 2);
    drawer.GetCatalog().SetNormalImage(0, *strip, nullptr);
    drawer.GetCatalog().SetNormalImage(1, *strip, nullptr);
    drawer.GetCatalog().SetNormalImage(2, *MakeStrip(1, 2), nullptr);
    CCounter redraws;
    drawer.GetRedrawEvent().AddListener(&redraws);
    drawer.SetFrame(0);
    // Elements 0 and 1 share one strip, so the index changes without a redraw. Element 2 has equal
    // pixels but is a separate image, which does cause one.
    drawer.SetImageIndex(1);
    EXPECT_EQ(redraws.count, 0);
    EXPECT_EQ(drawer.GetImageIndex(), 1);
    drawer.SetImageIndex(2);
    drawer.SetFrame(1);
    EXPECT_EQ(redraws.count, 2);
}

} // namespace
} // namespace Ardel::Graphics
