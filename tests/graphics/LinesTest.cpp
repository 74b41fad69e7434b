// Tests lines and points, both on bitmaps whose pixels are written directly and on windows.
#include "graphics/Offscreen.h"
#include "graphics/Pen.h"
#include "platform/drawing/Gdi.h"
#include "tests/graphics/TestBitmap.h"

#include <gtest/gtest.h>

#include <limits>

namespace Ardel::Graphics {
namespace {

using Core::C2DRectangle;

constexpr CColor White{255, 255, 255}, Red{255, 0, 0};

// Returns the red component of all pixels, row by row.
std::vector<std::vector<int>> GetRedLevels(IDrawSurface& surface, int width, int height) {
    // GetPixel uses the logical coordinates of the context, so callers must undo a shifted origin
    // before they compare. A COLORREF keeps red in its lowest byte. Outside the clip, GetPixel
    // returns CLR_INVALID, which reads as 255 here.
    std::vector<std::vector<int>> rows;
    for (int y = 0; y < height; y++) {
        rows.emplace_back();
        for (int x = 0; x < width; x++)
            rows.back().push_back(static_cast<int>(GetPixel(surface.GetHDC(), x, y) & 0xFF));
    }
    return rows;
}

TEST(Lines, OnBitmapsIncludeTheirEndAndOnWindowsDoNot) {
    const COffscreen buffer(CreateDIB({5, 1}, 32)); // what buffered widgets draw on
    const auto bufferSurface = buffer.CreateDrawSurface(nullptr);
    bufferSurface->SetColor(Red);
    bufferSurface->DrawLine({0, 0}, {3, 0});
    EXPECT_EQ(GetRedLevels(*bufferSurface, 5, 1), (std::vector<std::vector<int>>{{255, 255, 255, 255, 0}}));

    CTestBitmap bitmap(5, 5);
    bitmap.surface->SetColor(Red);
    bitmap.surface->SetLineStyle(1);
    bitmap.surface->DrawLine({0, 0}, {3, 0});
    // This line runs backwards. It passes x = 3 at y = 3.33 and x = 2 at y = 2.67, and both are
    // rounded to row 3.
    bitmap.surface->DrawLine({4, 4}, {1, 2});
    EXPECT_EQ(bitmap.GetPicture(), (Picture{"####.", ".....", ".#...", "..##.", "....#"}));
    // The alpha must be set too. GDI's own line functions would leave it at 0.
    EXPECT_EQ(bitmap.At(0, 0), 0xFFFF0000u);

    // Drawing on this offscreen follows the rules for windows: the line to x = 3 stops at x = 2,
    // as with GDI's LineTo. A single point is still painted.
    const CDDBOffscreen offscreen({5, 2}, nullptr);
    const auto surface = offscreen.CreateDrawSurface(nullptr);
    surface->SetColor(Red);
    surface->DrawLine({0, 0}, {3, 0});
    surface->DrawPoint({4, 1});
    EXPECT_EQ(GetRedLevels(*surface, 5, 2),
              (std::vector<std::vector<int>>{{255, 255, 255, 0, 0}, {0, 0, 0, 0, 255}}));
}

TEST(Lines, LookTheSameOnBitmapsAndWindows) {
    constexpr C2DFloatPoint smooth[]{{1.5f, 2}, {8, 5.25f}, {3, 9}, {0, 3.5f}};
    constexpr Core::C2DPoint corners[]{{2, 2}, {7, 7}, {2, 7}, {2, 2}}; // closed, since windows omit the end
    const std::pair<const char*, std::function<void(IDrawSurface&)>> shapes[] = {
        {"smooth polyline", [&](IDrawSurface& surface) { surface.DrawSmoothPolyline(smooth, 4); }},
        {"smooth points", [&](IDrawSurface& surface) { surface.DrawSmoothPoints(smooth, 4); }},
        {"polyline", [&](IDrawSurface& surface) { surface.DrawPolyline(corners, 4); }},
        {"points", [&](IDrawSurface& surface) { surface.DrawPoints(corners, 4); }},
        {"rectangle", [&](IDrawSurface& surface) { surface.DrawRectangle(C2DRectangle(1, 1, 6, 5)); }},
    };
    for (const auto& [name, draw] : shapes) {
        CTestBitmap bitmap(12, 12);
        const CDDBOffscreen offscreen({12, 12}, nullptr);
        // Each shape gets a new bitmap and a new offscreen, because getLook leaves its clip in
        // place and its drawing on the surface.
        const auto window = offscreen.CreateDrawSurface(nullptr);
        // clang before version 16 can't capture structured bindings directly
        const auto getLook = [&draw = draw](IDrawSurface& surface) {
            const auto before = GetRedLevels(surface, 12, 12);
            surface.SetColor(Red);
            // The clip is relative to the moved origin, so it covers columns 1 to 8 and rows 2 to
            // 9 of the surface. The corner (7, 7) lands on (8, 9), the last pixel inside, while
            // the smooth shapes reach beyond the clip.
            surface.OffsetOrigin({1, 2});
            surface.IntersectClip({0, 0, 8, 8});
            draw(surface);
            // Moves the origin back so that the pixels are read from the same places as before the
            // drawing.
            surface.OffsetOrigin({-1, -2});
            const auto look = GetRedLevels(surface, 12, 12);
            EXPECT_NE(look, before);
            return look;
        };
        EXPECT_EQ(getLook(*bitmap.surface), getLook(*window)) << name;
    }
}

TEST(Lines, FollowOriginAndClip) {
    CTestBitmap bitmap(8, 6);
    bitmap.surface->SetColor(White);
    bitmap.surface->OffsetOrigin({2, 1});
    // With the origin at (2, 1), this leaves columns 2 to 4 and rows 1 to 3 of the bitmap.
    bitmap.surface->IntersectClip({0, 0, 3, 3});
    // Both ends lie outside the clip, yet the visible part must stay on the diagonal. Of the two
    // points below, (2, 0) lands on column 4, inside the clip, and (3, 0) on column 5, outside it.
    bitmap.surface->DrawLine({-5, -5}, {9, 9});
    bitmap.surface->DrawPoint({2, 0});
    bitmap.surface->DrawPoint({3, 0});
    EXPECT_EQ(bitmap.GetPicture(),
              (Picture{"........", "..#.#...", "...#....", "....#...", "........", "........"}));
}

TEST(Lines, SmoothLinesShareTheirColourBetweenNeighbours) {
    CTestBitmap bitmap(12, 7);
    const CDDBOffscreen offscreen({12, 7}, nullptr);
    const auto window = offscreen.CreateDrawSurface(nullptr);
    for (IDrawSurface* surface : {bitmap.surface.get(), window.get()}) {
        surface->SetColor(Red);
        // Whole coordinates are the centres of pixels, so this line stays within row 3. The next
        // one lies halfway between rows 5 and 6, and runs from right to left to show that the
        // direction does not matter.
        surface->DrawSmoothLine({0.2f, 3.0f}, {9.7f, 3.0f});
        surface->DrawSmoothLine({9.7f, 5.5f}, {0.2f, 5.5f});
        const auto rows = GetRedLevels(*surface, 12, 7);
        EXPECT_EQ(rows[3][5], 255);
        EXPECT_EQ(rows[5][5], 127); // the two rows share the colour
        EXPECT_EQ(rows[6][5], 126);
        EXPECT_EQ(rows[3][0], 75); // the line covers 0.3 of its first pixel
        EXPECT_EQ(rows[3][11] + rows[2][5] + rows[4][5], 0);
    }
    // On the bitmap, the alpha grows with the colour: half coverage gives an alpha of 0x80 and a
    // red of 0x7F, multiplied by that alpha.
    EXPECT_EQ(bitmap.At(5, 5), 0x807F0000u);
}

TEST(Lines, SmoothPointsAreOffsetRightAndDown) {
    CTestBitmap bitmap(12, 12);
    bitmap.surface->SetColor(White);
    bitmap.surface->DrawSmoothPoint({5.0f, 7.0f});
    EXPECT_EQ(bitmap.At(6, 8), 0xFFFEFEFEu);
    // Clearing the pixels that were already checked lets the comparison with an empty picture
    // prove that no others were painted.
    bitmap.At(6, 8) = 0;
    EXPECT_EQ(bitmap.GetPicture(), Picture(12, std::string(12, '.')));

    // The third point would belong to column 12, which does not exist. It must vanish rather than
    // spill into the next row in memory. The last one lies left of the bitmap, but its offset
    // brings it to (0, 6).
    const C2DFloatPoint points[]{{2.5f, 2.5f}, {10.5f, 10.5f}, {11.0f, 5.0f}, {-1.0f, 5.0f}};
    bitmap.surface->DrawSmoothPoints(points, 4);
    for (const auto& [x, y] : {std::pair{2, 2}, {3, 2}, {2, 3}, {3, 3}, {10, 10}, {11, 10}, {11, 11}}) {
        // Points halfway between pixels give a quarter to each of four neighbours: 255 / 4 =
        // 63.75, cut to 63.
        EXPECT_EQ(bitmap.At(x, y) >> 24, 63u);
        bitmap.At(x, y) = 0;
    }
    EXPECT_EQ(bitmap.At(0, 6) >> 24, 255u);
    bitmap.At(0, 6) = bitmap.At(10, 11) = 0;
    EXPECT_EQ(bitmap.GetPicture(), Picture(12, std::string(12, '.')));

    // The fraction is the share of the left or upper pixel, and the rest goes to the right or
    // lower one. Column 3 gets 0.75 and row 3 gets 0.875, so pixel (3, 3) has 0.75 * 0.875 * 255 =
    // 167.
    bitmap.surface->DrawSmoothPoint({2.25f, 2.125f}); // each pixel gets a different share of the colour
    EXPECT_EQ(bitmap.At(2, 2) >> 24, 7u);
    EXPECT_EQ(bitmap.At(3, 2) >> 24, 23u);
    EXPECT_EQ(bitmap.At(2, 3) >> 24, 55u);
    EXPECT_EQ(bitmap.At(3, 3) >> 24, 167u);
}

// Repaints two separate areas at the same time. The pixels between them must not change.
TEST(Lines, LookTheSameAfterAPartialRepaint) {
    constexpr int side = 40;
    CTestBitmap once(side, side), twice(side, side);
    const auto draw = [](IDrawSurface& surface) {
        // Starting with a fresh background matters for the second pass. Without it, the smooth
        // lines would blend with their own earlier copies and come out stronger.
        surface.SetFillColor(White);
        surface.FillRectangle({0, 0, side, side});
        surface.SetColor(Red);
        surface.DrawLine({0, side}, {side, 0});
        surface.SetColor({});
        surface.DrawSmoothLine({1, 2}, {38, 35});
        surface.DrawSmoothLine({0, 20.5f}, {side, 20.5f});
        for (float x = 0.5f; x < side; x++)
            surface.DrawSmoothPoint({x, 5.5f});
    };
    draw(*once.surface);
    draw(*twice.surface);
    const HRGN places = CreateRectRgn(3, 2, 13, 12), other = CreateRectRgn(24, 15, 35, 33);
    CombineRgn(places, places, other, RGN_OR);
    // The context keeps a copy of the region, so both handles can be deleted while the clip stays
    // in use.
    ExtSelectClipRgn(twice.surface->GetHDC(), places, RGN_AND);
    // Lines are now cut at the borders of two rectangles. Their slope and smoothing must still
    // follow from the whole line, or the repainted parts would not join the old ones.
    draw(*twice.surface);
    for (const HRGN region : {places, other})
        DeleteObject(region);
    // The lowest byte is blue, which is 255 in the white background and 0 in the red line.
    // Blending may differ by one through rounding.
    for (int y = 0; y < side; y++)
        for (int x = 0; x < side; x++)
            EXPECT_NEAR(once.At(x, y) & 0xFF, twice.At(x, y) & 0xFF, 1) << x << " " << y;
}

TEST(Lines, BlendInEveryDepth) {
    const struct {
        int bits;
        CColor expected;
    } cases[]{{24, {127, 0, 0}}, {16, {15 << 3, 0, 0}}, {8, {31, 31, 31}}};
    // The line lies between rows 3 and 4, so each gets half of the red, 127. With 16 bits per
    // pixel, red keeps five bits: 127 >> 3 = 15, which is read back as 15 << 3 = 120.
    for (const auto& [bits, expected] : cases) {
        CDIBBitmap bitmap({8, 8}, bits);
        const auto surface = bitmap.CreateDrawSurface(nullptr);
        surface->SetColor(Red);
        surface->DrawSmoothLine({1, 3.5f}, {6, 3.5f});
        EXPECT_EQ(bitmap.CreatePixelAccess()->GetPixel({3, 3}), expected) << bits;
    }
}

TEST(Lines, SurviveInfiniteAndInvalidCoordinates) {
    constexpr float nan = std::numeric_limits<float>::quiet_NaN(),
                    most = std::numeric_limits<float>::infinity();
    // Besides invalid and infinite values, these include numbers that no int can hold, such as
    // 3e9, and some just outside or between pixels. The loops below try them in every combination
    // as both ends of a line.
    const float places[]{nan, most, -most, 1e30f, -1e30f, 3e9f, -0.6f, 3.7f, 7.5f};
    CTestBitmap bitmap(10, 10);
    const CDDBOffscreen offscreen({10, 10}, nullptr);
    const auto window = offscreen.CreateDrawSurface(nullptr);
    for (IDrawSurface* surface : {bitmap.surface.get(), window.get()}) {
        surface->SetColor(Red);
        surface->IntersectClip({2, 2, 6, 6});
        for (const float x0 : places)
            for (const float y0 : places)
                for (const float x1 : places)
                    for (const float y1 : places) {
                        surface->DrawSmoothLine({x0, y0}, {x1, y1});
                        surface->DrawSmoothPoint({x0, y1});
                    }
        // The distance between -far and far is twice the largest int, so it overflows unless it is
        // calculated in a wider type.
        constexpr int far = std::numeric_limits<int>::max();
        surface->DrawLine({-far, -far}, {far, far});
        surface->DrawLine({far, 4}, {-far, 5});
    }
    // The clip covers columns and rows 2 to 7, so the two outermost rows and columns on each side
    // must be untouched.
    for (int i = 0; i < 10; i++)
        for (const int border : {0, 1, 8, 9})
            EXPECT_EQ(bitmap.At(i, border) | bitmap.At(border, i), 0u);
    // An intersection with an empty rectangle leaves no place to paint, even for lines that cross
    // the whole bitmap.
    bitmap.surface->IntersectClip({0, 0, 0, 0});
    bitmap.surface->DrawSmoothLine({0, 0}, {9, 9});
    bitmap.surface->DrawLine({0, 0}, {9, 9});
    EXPECT_EQ(bitmap.At(0, 0), 0u);
}

TEST(Lines, EndsJustOutsideTheBitmapLeaveNoSpecks) {
    CTestBitmap bitmap(12, 6);
    bitmap.surface->SetColor(White);
    bitmap.surface->DrawSmoothLine({4, 3.75f}, {7.75f, 0}); // its end is rounded to (8, -0.25)
    // 0.75 * 0.25 * 255 = 47.8, which is cut to 47.
    EXPECT_EQ(bitmap.At(8, 0) >> 24, 47u); // covered by 3/4 of the height and 1/4 of the width
    EXPECT_EQ(bitmap.At(8, 1), 0u);
}

TEST(Pen, IsRestoredWithTheSavedState) {
    const CDDBOffscreen offscreen({4, 4}, nullptr);
    const auto window = offscreen.CreateDrawSurface(nullptr);
    CTestBitmap bitmap(4, 4);
    for (IDrawSurface* surface : {window.get(), bitmap.surface.get()}) {
        // Red and blue are each saved before the next colour is set, so the two calls of
        // RestoreState go from white to blue and then back to red.
        surface->SetColor(Red);
        surface->SaveState();
        surface->SetColor({0, 0, 255});
        surface->SaveState();
        surface->SetColor(White);
        surface->SetLineStyle(2);
        surface->RestoreState();
        surface->RestoreState();
        surface->SetLineStyle(0); // the restored pen already has this style, and must stay red
        surface->DrawPoint({1, 1});
        EXPECT_EQ(GetPixel(surface->GetHDC(), 1, 1), Red.GetColorRef());
        // This must really change the pen. A surface that still took the blue of the dropped state
        // for its current colour would skip the call and go on painting red.
        surface->SetColor({0, 0, 255});
        surface->DrawPoint({1, 1});
        EXPECT_EQ(GetPixel(surface->GetHDC(), 1, 1), RGB(0, 0, 255));
        surface->RestoreState(); // has no effect: there is no saved state left
        surface->DrawPoint({2, 2});
        EXPECT_EQ(GetPixel(surface->GetHDC(), 2, 2), RGB(0, 0, 255));
    }
}

TEST(Pen, RestoresTheContextsOwnPen) {
    const HDC dc = CreateCompatibleDC(nullptr);
    const HGDIOBJ found = GetCurrentObject(dc, OBJ_PEN);
    // The second round shows that the context is still usable after the first surface has been
    // destroyed.
    for (int i = 0; i < 2; i++) {
        CDrawSurface surface(dc);
        surface.SetColor(Red);
        EXPECT_NE(GetCurrentObject(dc, OBJ_PEN), found);
        // Detaching must select the original pen again, because a pen should not be deleted while
        // a context uses it. From here on, the test owns the context again and deletes it at the
        // end.
        EXPECT_EQ(surface.DetachDC(), dc);
        EXPECT_EQ(GetCurrentObject(dc, OBJ_PEN), found);
    }
    DeleteDC(dc);
}

} // namespace
} // namespace Ardel::Graphics
