/*
 * Checks the layout of bitmaps, and copying, blending and scaling between them. Canvases are
 * filled by painting or by writing pixels directly, and the results are compared as letters or as
 * exact 0xAARRGGBB values, since letters don't show alpha. Blending takes colours as premultiplied
 * by alpha. Several calls reach beyond the source, the target or the clip on purpose. Outside the
 * source, BitBlt leaves the target alone, while StretchBlt repeats the source's edge.
 */
#include "tests/platform/drawing/Canvas.h"

#include "platform/drawing/WindowSurface.h"

#include <gtest/gtest.h>

namespace {

void Copy(Canvas& to, int x, int y, int width, int height, Canvas& from, int fromX, int fromY) {
    BitBlt(to.dc, x, y, width, height, from.dc, fromX, fromY, SRCCOPY);
}

void Blend(Canvas& to, Canvas& from, BYTE constant, BYTE format = AC_SRC_ALPHA) {
    AlphaBlend(to.dc, 0, 0, to.width, to.height, from.dc, 0, 0, to.width, to.height,
               {AC_SRC_OVER, 0, constant, format});
}

} // namespace

TEST(Bitmaps, HaveTheExpectedDepthAndRowLength) {
    // Rows are padded to multiples of four bytes: 3 pixels of 24 bits take 9 bytes and get 12, and
    // 33 pixels of 1 bit take 5 and get 8.
    const struct {
        int width, bits, stride;
    } cases[]{{3, 24, 12}, {3, 16, 8}, {5, 8, 8}, {33, 1, 8}, {9, 4, 8}, {3, 32, 12}};
    for (const auto& c : cases) {
        Canvas canvas(c.width, 2, c.bits);
        BITMAP about{};
        EXPECT_EQ(GetObjectA(canvas.bitmap, sizeof about, &about), int(sizeof about));
        EXPECT_EQ(about.bmWidthBytes, c.stride);
        EXPECT_EQ(about.bmBitsPixel, c.bits);
        EXPECT_EQ(about.bmBits, canvas.memory);
    }
    EXPECT_EQ(CreateCompatibleBitmap(nullptr, 0, 5), nullptr);
    const Owned compatible(CreateCompatibleBitmap(nullptr, 7, 5));
    BITMAP about{};
    GetObjectA(compatible, sizeof about, &about);
    EXPECT_EQ(about.bmWidth, 7);
    EXPECT_EQ(about.bmBitsPixel, 32);
    EXPECT_EQ(about.bmBits, nullptr);

    // This would need 2^62 bytes, and even one row has 2^32, which is 0 in 32-bit arithmetic.
    BITMAPINFO info{{40, 1 << 30, 1 << 30, 1, 32, BI_RGB, 0, 0, 0, 0, 0}, {}};
    EXPECT_EQ(CreateDIBSection(nullptr, &info, DIB_RGB_COLORS, nullptr, nullptr, 0), nullptr);
}

TEST(BitBlt, CopiesOnlyTheAreaInsideBothBitmaps) {
    Canvas from(3, 3), to(4, 3);
    Paint(from.dc, {0, 0, 3, 3}, red);
    from.At(1, 1) = 0x12345678; // the alpha byte is copied, too
    // Target column 0 shows source column 1, and target row 1 shows source row 0. The source ends
    // before target column 2, which therefore stays black.
    Copy(to, -1, 1, 4, 4, from, 0, 0);
    EXPECT_EQ(to.GetPicture(), (Picture{"....", "RR..", "?R.."}));
    EXPECT_EQ(to.At(0, 2), 0x12345678u);
    Copy(to, 0, 0, 9, 1, from, 2, 2);
    EXPECT_EQ(to.GetPicture()[0], "R...");
    EXPECT_FALSE(BitBlt(to.dc, 0, 0, 1, 1, nullptr, 0, 0, SRCCOPY));
}

TEST(BitBlt, CopiesOntoItself) {
    Canvas canvas(4, 2);
    Paint(canvas.dc, {0, 0, 1, 2}, red);
    Paint(canvas.dc, {1, 0, 2, 2}, green);
    Paint(canvas.dc, {2, 0, 3, 1}, blue);
    Copy(canvas, 1, 1, 3, 1, canvas, 0, 0);
    EXPECT_EQ(canvas.GetPicture(), (Picture{"RGB.", "RRGB"}));
    // Source and target overlap here. Copying pixel by pixel from the left would read what it has
    // just written and fill the top row with red.
    Copy(canvas, 1, 0, 3, 2, canvas, 0, 0);
    EXPECT_EQ(canvas.GetPicture(), (Picture{"RRGB", "RRRG"}));
}

TEST(BitBlt, ConvertsTheBackgroundColourToWhiteInAOneBitBitmap) {
    Canvas from(4, 1), mask(4, 1, 1);
    from.At(0, 0) = 0xFFFFFFFF;
    // The comparison ignores alpha, but a colour that differs by one step in one channel becomes
    // black.
    from.At(1, 0) = 0x00FFFFFF;
    from.At(2, 0) = 0xFFFEFFFF;
    Copy(mask, 0, 0, 4, 1, from, 0, 0);
    EXPECT_EQ(mask.GetPicture(), (Picture{"WW.."}));
    SetBkColor(from.dc, RGB(0xFE, 0xFF, 0xFF));
    Copy(mask, 0, 0, 4, 1, from, 0, 0);
    EXPECT_EQ(mask.GetPicture(), (Picture{"..W."}));
    SetBkColor(mask.dc, red); // has no effect if both bitmaps have one bit per pixel
    Copy(mask, 1, 0, 3, 1, mask, 0, 0);
    EXPECT_EQ(mask.GetPicture(), (Picture{"...W"}));
}

TEST(BitBlt, ConvertsBetweenDepths) {
    for (const int fromBits : {1, 4, 8, 16, 24, 32}) {
        for (const int toBits : {1, 4, 8, 16, 24, 32}) {
            Canvas from(3, 2, fromBits), to(3, 2, toBits);
            Paint(from.dc, {1, 0, 3, 1}, white);
            Copy(to, 0, 0, 3, 2, from, 0, 0);
            EXPECT_EQ(to.GetPicture(), (Picture{".WW", "..."})) << fromBits << " to " << toBits;
            // The source has no alpha to copy, so even a pixel that was never painted arrives
            // opaque.
            if (toBits == 32 && fromBits != 32) {
                EXPECT_EQ(to.At(0, 0), 0xFF000000);
            }
        }
    }
}

TEST(BitBlt, KeepsCompatibleBitmapsOpaque) {
    Canvas from(2, 1), back(2, 1);
    from.At(0, 0) = 0x00112233;
    const Owned bitmap(CreateCompatibleBitmap(nullptr, 2, 1));
    const HDC dc = CreateCompatibleDC(nullptr);
    SelectObject(dc, bitmap);
    // A new compatible bitmap reads as opaque black, and the alpha of 0 that is written next is
    // read back as 0xFF.
    BitBlt(back.dc, 0, 0, 2, 1, dc, 0, 0, SRCCOPY);
    EXPECT_EQ(back.At(0, 0), 0xFF000000);
    BitBlt(dc, 0, 0, 2, 1, from.dc, 0, 0, SRCCOPY);
    BitBlt(back.dc, 0, 0, 2, 1, dc, 0, 0, SRCCOPY);
    EXPECT_EQ(back.At(0, 0), 0xFF112233);
    DeleteDC(dc);
}

TEST(AlphaBlend, CombinesPixelAndConstantAlpha) {
    // The result is source * constant + target * (1 - source alpha * constant) in each channel.
    // For 0x80800000 over 0xFF0000FF, blue is 255 * 127 / 255 = 0x7F and alpha is 128 + 127 =
    // 0xFF. With format 0, the source counts as opaque, so its alpha of 0 has no effect.
    const struct {
        uint32_t source, target;
        BYTE constant, format;
        uint32_t expected;
    } cases[]{
        {0x80402010, 0x00000000, 255, 1, 0x80402010}, // onto transparent pixels: an exact copy
        {0x00000000, 0x12345678, 255, 1, 0x12345678}, {0xFF010203, 0x12345678, 255, 1, 0xFF010203},
        {0x80800000, 0xFF0000FF, 255, 1, 0xFF80007F}, {0xFFFFFFFF, 0xFF000000, 128, 1, 0xFF808080},
        {0x80800000, 0x00000000, 128, 1, 0x40400000}, {0xFFFFFFFF, 0xFF000000, 0, 1, 0xFF000000},
        {0x7FFF0000, 0xFFFF0000, 255, 1, 0xFFFF0000}, // the sum is limited to 255
        {0x00FF0000, 0xFF0000FF, 128, 0, 0xFF80007F}, // only the constant alpha is used
    };
    for (const auto& c : cases) {
        Canvas from(1, 1), to(1, 1);
        from.At(0, 0) = c.source;
        to.At(0, 0) = c.target;
        Blend(to, from, c.constant, c.format);
        EXPECT_EQ(to.At(0, 0), c.expected)
            << std::hex << c.source << " over " << c.target << " is " << to.At(0, 0);
    }
}

TEST(AlphaBlend, WorksInEveryDepthAndStaysInsideTheClip) {
    for (const int bits : {8, 16, 24, 32}) {
        Canvas from(3, 2, bits), to(3, 2, bits);
        Paint(from.dc, {0, 0, 3, 2}, white);
        if (bits == 32) from.At(2, 0) = 0;
        OffsetViewportOrgEx(to.dc, 1, 0, nullptr);
        IntersectClipRect(to.dc, 0, 0, 9, 1);
        // The source starts at column 1 and the target at device column 1, so the transparent
        // source pixel (2, 0) meets device column 2.
        AlphaBlend(to.dc, 0, 0, 3, 2, from.dc, 1, 0, 3, 2, {AC_SRC_OVER, 0, 255, AC_SRC_ALPHA});
        SelectClipRgn(to.dc, nullptr);
        EXPECT_EQ(to.GetPicture(), (Picture{bits == 32 ? ".W." : ".WW", "..."})) << bits;
    }
}

// Very tall bitmaps are blended in several parts, because of two limits of the pixman library.
TEST(AlphaBlend, BlendsVeryTallBitmapsCompletely) {
    constexpr int height = 40000;
    Canvas from(1, height), to(1, height);
    // Each row gets its own colour, so a part that is lost, repeated or shifted shows at its first
    // row.
    for (int y = 0; y < height; ++y)
        from.At(0, y) = 0xFF000000u + static_cast<uint32_t>(y);
    Blend(to, from, 255);
    for (int y = 0; y < height; ++y)
        ASSERT_EQ(to.At(0, y), from.At(0, y)) << y;
}

TEST(StretchBlt, EnlargesWithSharpEdgesAndShrinksToTheMean) {
    Canvas small(1, 3), tall(2, 9);
    Paint(small.dc, {0, 0, 1, 1}, red);
    Paint(small.dc, {0, 1, 1, 2}, green);
    Paint(small.dc, {0, 2, 1, 3}, blue);
    SetStretchBltMode(tall.dc, HALFTONE);
    EXPECT_TRUE(StretchBlt(tall.dc, 0, 0, 2, 9, small.dc, 0, 0, 1, 3, SRCCOPY));
    EXPECT_EQ(tall.GetPicture(), (Picture{"RR", "RR", "RR", "GG", "GG", "GG", "BB", "BB", "BB"}));

    Canvas wide(4, 2), one(2, 1);
    wide.At(0, 0) = 0xFF646464;
    wide.At(1, 1) = 0x64640000;
    wide.At(3, 1) = 0xFFFFFFFF;
    // The mode of this target isn't set, so these means come from the default mode. The left four
    // pixels have alpha (255 + 100) / 4, rounded to 89 = 0x59, red 200 / 4 = 0x32 and green 100 /
    // 4 = 0x19.
    StretchBlt(one.dc, 0, 0, 2, 1, wide.dc, 0, 0, 4, 2, SRCCOPY);
    EXPECT_EQ(one.At(0, 0), 0x59321919u);
    EXPECT_EQ(one.At(1, 0), 0x40404040u);

    // Each target pixel covers one and a half source pixels, so the middle one contributes to both.
    Canvas three(3, 1);
    three.At(0, 0) = three.At(1, 0) = 0xFF000000;
    three.At(2, 0) = 0xFF0000FF;
    StretchBlt(one.dc, 0, 0, 2, 1, three.dc, 0, 0, 3, 1, SRCCOPY);
    EXPECT_EQ(one.At(0, 0), 0xFF000000);
    // Blue is the whole last pixel plus half of the black one, divided by 1.5: 255 / 1.5 = 170 =
    // 0xAA.
    EXPECT_EQ(one.At(1, 0), 0xFF0000AA);
}

TEST(StretchBlt, IsOpaqueWhereTheSourceHasNoAlpha) {
    Canvas pixel(1, 1, 24), canvas(4, 2);
    for (const int mode : {HALFTONE, COLORONCOLOR}) {
        canvas.Clear(0x80808080);
        SetStretchBltMode(canvas.dc, mode);
        StretchBlt(canvas.dc, 1, 0, 2, 9, pixel.dc, 0, 0, 1, 1, SRCCOPY);
        EXPECT_EQ(canvas.GetPicture(), (Picture{"?..?", "?..?"}));
        EXPECT_EQ(canvas.At(1, 0), 0xFF000000);
    }
}

TEST(StretchBlt, TakesTheNearestPixelInColorOnColorMode) {
    Canvas from(3, 1), to(8, 1);
    Paint(from.dc, {0, 0, 1, 1}, red);
    Paint(from.dc, {1, 0, 2, 1}, green);
    Paint(from.dc, {2, 0, 3, 1}, blue);
    SetStretchBltMode(to.dc, COLORONCOLOR);
    StretchBlt(to.dc, 0, 0, 8, 1, from.dc, 0, 0, 3, 1, SRCCOPY);
    // The source pixel under the target pixel's centre counts: pixel 2 has 2.5 * 3 / 8 = 0.94 and
    // takes red, pixel 3 has 1.31 and takes green.
    EXPECT_EQ(to.GetPicture(), (Picture{"RRRGGBBB"}));
    StretchBlt(to.dc, 0, 0, 2, 1, from.dc, 0, 0, 3, 1, SRCCOPY);
    StretchBlt(to.dc, 3, 0, 5, 1, from.dc, -1, 0, 5, 1, SRCCOPY);
    EXPECT_EQ(to.GetPicture(), (Picture{"RBRRRGBB"}));
}

TEST(StretchBlt, ScalesOnlyThePartThatIsDrawn) {
    Canvas from(2, 1), to(6, 1);
    Paint(from.dc, {0, 0, 1, 1}, red);
    Paint(from.dc, {1, 0, 2, 1}, green);
    // Each source pixel becomes three wide. Red covers columns -2 to 0, of which only the last is
    // visible, and green covers 1 to 3.
    AlphaBlend(to.dc, -2, 0, 6, 1, from.dc, 0, 0, 2, 1, {AC_SRC_OVER, 0, 255, AC_SRC_ALPHA});
    EXPECT_EQ(to.GetPicture(), (Picture{"RGGG.."}));
    // Outside the source, the pixels at its edge are repeated.
    StretchBlt(to.dc, 0, 0, 6, 1, from.dc, -1, 0, 6, 1, SRCCOPY);
    EXPECT_EQ(to.GetPicture(), (Picture{"RRGGGG"}));
    StretchBlt(to.dc, 0, 0, 6, 1, from.dc, 50, 0, 3, 1, SRCCOPY);
    EXPECT_EQ(to.GetPicture(), (Picture{"GGGGGG"}));
    EXPECT_FALSE(StretchBlt(to.dc, 0, 0, 6, 1, from.dc, 0, 0, 0, 1, SRCCOPY));

    // A window repaints only what has changed. Here, it repaints a picture pixel by pixel.
    Canvas picture(3, 3), whole(7, 5), repainted(7, 5);
    for (int pixel = 0; pixel < 9; ++pixel)
        picture.At(pixel % 3, pixel / 3) = 0xFF000000u + static_cast<uint32_t>(pixel) * 0x1C1810;
    for (const int mode : {HALFTONE, COLORONCOLOR}) {
        const auto draw = [&](Canvas& canvas) {
            SetStretchBltMode(canvas.dc, mode);
            StretchBlt(canvas.dc, 0, 0, 7, 5, picture.dc, 0, 0, 3, 3, SRCCOPY);
        };
        draw(whole);
        for (int y = 0; y < 5; ++y)
            for (int x = 0; x < 7; ++x) {
                // A clip of one pixel must not change which source pixels are used, so the scale
                // has to come from the full rectangles and not from the clipped part.
                IntersectClipRect(repainted.dc, x, y, x + 1, y + 1);
                draw(repainted);
                // Intersecting can only shrink a clip, so without this, the next pixel's clip
                // would be empty.
                SelectClipRgn(repainted.dc, nullptr);
                EXPECT_EQ(repainted.At(x, y), whole.At(x, y)) << x << ", " << y << " in mode " << mode;
            }
    }
}
