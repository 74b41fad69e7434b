// Tests text on bitmaps with an alpha channel. It must look the same as text on a window.
#include "graphics/Offscreen.h"
#include "platform/drawing/Gdi.h"
#include "tests/graphics/TestBitmap.h"

#include <gtest/gtest.h>

namespace Ardel::Graphics {
namespace {

using Core::C2DRectangle;
using Core::C2DSize;

constexpr CColor White{255, 255, 255}, Red{255, 0, 0};

class CTurnedFont {
public:
    explicit CTurnedFont(int degrees) {
        LOGFONTA about{};
        about.lfHeight = -20;
        about.lfEscapement = about.lfOrientation = 10 * degrees;
        std::strcpy(about.lfFaceName, "sans-serif");
        font_ = CreateFontIndirectA(&about);
    }
    CTurnedFont(const CTurnedFont&) = delete;
    ~CTurnedFont() { DeleteObject(font_); }
    void SelectInto(IDrawSurface& surface) const { SelectObject(surface.GetHDC(), font_); }

private:
    HFONT font_;
};

int CountPixels(CTestBitmap& bitmap, uint32_t background, const C2DRectangle& area) {
    int count = 0;
    for (int y = area.y; y < area.y + area.height; y++)
        for (int x = area.x; x < area.x + area.width; x++)
            count += bitmap.At(x, y) != background;
    return count;
}

TEST(AlphaText, LooksTheSameInATranslucentBitmapAndOnAWindow) {
    const C2DSize size{60, 30};
    for (const uint8_t grey :
         {0, 128}) { // the background; on a black page, translucent white looks grey, too
        const uint32_t rgb = grey * 0x010101u, translucent = uint32_t{grey} << 24 | rgb;
        const CDDBOffscreen offscreen(size, nullptr);
        const auto window = offscreen.CreateDrawSurface(nullptr);
        window->SetFillColor({grey, grey, grey});
        window->FillRectangle({{}, size});
        CTestBitmap opaque(size.width, size.height, 0xFF000000 | rgb),
            buffer(size.width, size.height, translucent), page(size.width, size.height, 0xFF000000);
        for (IDrawSurface* surface : {window.get(), opaque.surface.get(), buffer.surface.get()}) {
            surface->SetTransparentBackground(true);
            surface->SetColor({255, 128, 0});
            surface->OffsetOrigin({3, 2});
            surface->DrawText("Wave", {4, 5});
        }
        page.surface->DrawBitmapBlended(buffer.bitmap, {0, 0}, {0, 0}, size, 255);
        int inked = 0;
        for (int y = 0; y < size.height; y++) {
            for (int x = 0; x < size.width; x++) {
                const COLORREF color = GetPixel(window->GetHDC(), x - 3, y - 2);
                const uint32_t expected =
                    0xFF000000 | (color & 0xFF) << 16 | (color & 0xFF00) | (color >> 16 & 0xFF);
                ASSERT_EQ(opaque.At(x, y), expected) << x << ", " << y;
                ASSERT_EQ(page.At(x, y), expected) << x << ", " << y;
                ASSERT_GE(buffer.At(x, y) >> 24, color & 0xFF);
                inked += color != rgb;
            }
        }
        EXPECT_GT(inked, 50);
        EXPECT_EQ(CountPixels(buffer, translucent, {0, 0, 6, 30}), 0);
    }
}

TEST(AlphaText, HasTheFillColourBehindItUnlessTransparent) {
    for (const uint32_t below : {0xFFFFFFFFu, 0x00000000u}) {
        CTestBitmap bitmap(60, 30, below);
        bitmap.surface->SetFillColor(Red);
        bitmap.surface->DrawText("Wave", {5, 5});
        EXPECT_EQ(bitmap.At(5, 5), 0xFFFF0000u);
        EXPECT_EQ(bitmap.At(4, 5), below);
    }
}

TEST(AlphaText, StaysInsideClipAndBitmap) {
    for (const uint32_t below : {0xFF0000FFu, 0x00000000u}) {
        CTestBitmap bitmap(30, 20, below);
        bitmap.surface->SetColor(White);
        bitmap.surface->DrawText("Wave", {40, 0});
        bitmap.surface->SaveState();
        const HRGN clip = CreateRectRgn(8, 0, 12, 20), right = CreateRectRgn(20, 0, 24, 20);
        CombineRgn(clip, clip, right, RGN_OR);
        SelectClipRgn(bitmap.surface->GetHDC(), clip);
        DeleteObject(clip);
        DeleteObject(right);
        bitmap.surface->DrawTextInRectangle("WWWWWWWWWW", {-5, 2, 100, 15},
                                            {CTextFormat::SingleLine, Core::Align::VTop, Core::Align::HLeft});
        bitmap.surface->RestoreState();
        EXPECT_GT(CountPixels(bitmap, below, {8, 0, 4, 20}), 0);
        EXPECT_GT(CountPixels(bitmap, below, {20, 0, 4, 20}), 0);
        EXPECT_EQ(CountPixels(bitmap, below, {0, 0, 8, 20}) + CountPixels(bitmap, below, {12, 0, 8, 20}) +
                      CountPixels(bitmap, below, {24, 0, 6, 20}),
                  0);
    }
}

TEST(AlphaText, FitsItsMeasuredSizeAtEveryAngle) {
    const CTurnedFont upright(0);
    CTestBitmap measure(1, 1);
    upright.SelectInto(*measure.surface);
    const C2DSize level = measure.surface->MeasureText("Hamburg");
    for (const int angle : {30, 90, 120, 150, 180, 200, 270, 300}) {
        SCOPED_TRACE(angle);
        const CTurnedFont font(angle);
        CTestBitmap bitmap(150, 150), same(150, 150);
        for (CTestBitmap* each : {&bitmap, &same}) {
            font.SelectInto(*each->surface);
            each->surface->SetTransparentBackground(true);
            each->surface->SetColor(White);
        }
        const C2DSize size = bitmap.surface->MeasureText("Hamburg");
        if (angle == 90) {
            EXPECT_EQ(size, (C2DSize{level.height, level.width}));
        }
        bitmap.surface->DrawTextInRectangle("Hamburg", {{20, 20}, size}, {});
        const int inside = CountPixels(bitmap, 0, {{20, 20}, size});
        EXPECT_GT(inside, 200);
        EXPECT_EQ(CountPixels(bitmap, 0, {0, 0, 150, 150}), inside);

        // In a larger rectangle, the text covers the same number of pixels: it was complete before.
        same.surface->DrawTextInRectangle("Hamburg", {20, 20, 130, 130}, {});
        EXPECT_EQ(CountPixels(same, 0, {0, 0, 150, 150}), inside);
    }
}

TEST(AlphaText, MeasuresLines) {
    CTestBitmap bitmap(1, 1);
    IDrawSurface& surface = *bitmap.surface;
    EXPECT_EQ(surface.MeasureText(nullptr), C2DSize());
    EXPECT_EQ(surface.MeasureText(""), C2DSize());
    const C2DSize line = surface.MeasureText("one two");
    CTextFormat format;
    EXPECT_EQ(surface.MeasureFormattedText("one two", format, 5), line);
    format.flags = CTextFormat::WordBreak;
    EXPECT_EQ(surface.MeasureFormattedText("one two", format, line.width - 1).height, 2 * line.height);
    EXPECT_EQ(surface.MeasureFormattedText(nullptr, format, 50), C2DSize());
}

TEST(AlphaText, DrawsAmpersandsAsTheyAre) {
    CTestBitmap free(60, 20), placed(60, 20);
    for (CTestBitmap* each : {&free, &placed}) {
        each->surface->SetTransparentBackground(true);
        each->surface->SetColor(White);
    }
    free.surface->DrawText("R&B", {0, 0});
    placed.surface->DrawTextInRectangle("R&B", {0, 0, 60, 20},
                                        {CTextFormat::SingleLine, Core::Align::VTop, Core::Align::HLeft});
    EXPECT_EQ(placed.GetPicture(), free.GetPicture());
}

} // namespace
} // namespace Ardel::Graphics
