/*
 * Checks how masks are derived from an image's alpha or colour, how a mask's grey levels turn into
 * alpha, and what is read for positions outside a bitmap.
 */
#include "graphics/ImageMask.h"

#include "tests/graphics/TestImages.h"

#include <gtest/gtest.h>

namespace Ardel::Graphics {
namespace {

TEST(ImageMask, MarksOpaqueOrWhitePixels) {
    // 0xFEFEFEFE just misses being opaque, and 0xFFFFFFFE is opaque but just misses being white.
    const auto image = MakeImage(3, {0xFF102030, 0xFEFEFEFE, 0, 0xFFFFFFFF, 0xFFFFFFFE, 0xFF000000});
    EXPECT_EQ(GetBits(*CreateAlphaMask(*image)), (std::vector{1, 0, 0, 1, 1, 1}));
    EXPECT_EQ(GetBits(*CreateMaskOfWhitePixels(*image)), (std::vector{0, 0, 0, 1, 0, 0}));
}

TEST(ImageMask, GreyLevelsBecomeAlpha) {
    const auto picture = MakeImage(2, {0xFFFF8000, 0xFFFFFFFF, 0xFFFFFFFF, 0xFFFFFFFF});
    const auto mask = MakeImage(2, {0xFF808080, 0xFF00FF00}); // too small: the second row becomes transparent
    // The colours are multiplied by the new alpha: with 0x80, the green 0x80 becomes 0x80 * 0x80 /
    // 0xFF = 0x40. Pure green in the mask counts as the level 0x7F.
    EXPECT_EQ(GetPixels(*CombineImageAndMask(*picture, *mask, nullptr)),
              (Pixels{0x80804000, 0x7F7F7F7F, 0, 0}));
}

TEST(ImageMask, ReadsOnlyPixelsInsideTheBitmap) {
    CDIBBitmap bitmap({2, 2}, 32);
    static_cast<uint32_t*>(bitmap.GetBits())[3] = 0x33112233; // the top right pixel
    EXPECT_EQ(GetImagePixelColor(bitmap, {1, 0}), (CColor{0x11, 0x22, 0x33}));
    // The alpha is returned as a fraction: 0x33 / 0xFF = 0.2.
    EXPECT_FLOAT_EQ(GetAlphaAt(bitmap, {1, 0}), 0.2f);
    for (const Core::C2DPoint outside : {Core::C2DPoint{-1, 0}, {2, 0}, {0, -1}, {0, 2}}) {
        EXPECT_EQ(GetImagePixelColor(bitmap, outside), CColor{});
        EXPECT_EQ(GetAlphaAt(bitmap, outside), 1);
    }
    // Without an alpha channel, a pixel counts as opaque.
    EXPECT_EQ(GetAlphaAt(CDIBBitmap({1, 1}, 24), {0, 0}), 1);
}

} // namespace
} // namespace Ardel::Graphics
