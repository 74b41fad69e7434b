/*
 * Checks which pixels lines, outlines, fills and single pixels change, by drawing on small
 * canvases and comparing them as text or as raw memory. The main test runs a table of drawings
 * twice, once plainly and once with a moved origin and a clip region with a hole. The others cover
 * brushes, dash patterns, alpha and the storage of pixels at different colour depths.
 */
#include "tests/platform/drawing/Canvas.h"

#include <functional>
#include <gtest/gtest.h>

namespace {

void SelectPen(HDC dc, COLORREF color, UINT style = PS_SOLID) {
    const LOGPEN about{style, {1, 1}, color};
    const HPEN pen = CreatePenIndirect(&about);
    SelectObject(dc, pen);
    // The tests draw with the pen after its handle has been deleted, so they rely on the DC
    // keeping a selected pen alive.
    DeleteObject(pen);
}

void Line(HDC dc, POINT from, POINT to) {
    MoveToEx(dc, from.x, from.y, nullptr);
    LineTo(dc, to.x, to.y);
}

} // namespace

TEST(Shapes, DrawExactlyTheExpectedPixels) {
    const struct {
        const char* name;
        std::function<void(HDC)> draw;
        Picture expected;
    } cases[]{
        {"fill",
         [](HDC dc) {
             Paint(dc, {1, 0, 3, 2}, red);
         },
         {".RR...", ".RR...", "......", "......"}},
        {"empty fill",
         [](HDC dc) {
             // Left equals right, so nothing is filled, although the rectangle is eight rows high.
             Paint(dc, {3, 1, 3, 9}, red);
         },
         {"......", "......", "......", "......"}},
        {"no end pixel",
         [](HDC dc) {
             Line(dc, {0, 0}, {3, 0});
         },
         {"RRR...", "......", "......", "......"}},
        {"backwards",
         [](HDC dc) {
             Line(dc, {3, 1}, {0, 1});
         },
         {"......", ".RRR..", "......", "......"}},
        {"one point",
         [](HDC dc) {
             Line(dc, {2, 2}, {2, 3});
         },
         {"......", "......", "..R...", "......"}},
        {"nothing",
         [](HDC dc) {
             Line(dc, {2, 2}, {2, 2});
         },
         {"......", "......", "......", "......"}},
        {"slanted",
         [](HDC dc) {
             // One pixel per column, with the row rounded: 0, 0.4, 0.8, 1.2 and 1.6 give rows 0,
             // 0, 1, 1 and 2. Column 5 is the end and stays empty.
             Line(dc, {0, 0}, {5, 2});
         },
         {"RR....", "..RR..", "....R.", "......"}},
        {"steep",
         [](HDC dc) {
             // Steep lines take one pixel per row instead. Going up from row 3, the columns 4,
             // 3.67 and 3.33 round to 4, 4 and 3.
             Line(dc, {4, 3}, {3, 0});
         },
         {"......", "...R..", "....R.", "....R."}},
        {"cut at the edges",
         [](HDC dc) {
             Line(dc, {-100000, -100000}, {100000, 100000});
         },
         {"R.....", ".R....", "..R...", "...R.."}},
        {"polyline",
         [](HDC dc) {
             // The corner (4, 0) is drawn as the start of the second segment; only the last point,
             // (4, 3), is left out.
             const POINT points[]{{0, 0}, {4, 0}, {4, 3}};
             Polyline(dc, points, 3);
         },
         {"RRRRR.", "....R.", "....R.", "......"}},
        {"outline", [](HDC dc) { Rectangle(dc, 1, 0, 5, 4); }, {".RRRR.", ".R..R.", ".R..R.", ".RRRR."}},
        {"flat outline", [](HDC dc) { Rectangle(dc, 1, 2, 5, 2); }, {"......", "......", ".RRRR.", "......"}},
        {"thin outline", [](HDC dc) { Rectangle(dc, 1, 0, 2, 3); }, {".R....", ".R....", ".R....", "......"}},
    };
    for (const auto& c : cases) {
        Canvas canvas(6, 4);
        SelectPen(canvas.dc, red);
        // Without this brush, Rectangle would also fill its inside.
        SelectObject(canvas.dc, GetStockObject(NULL_BRUSH));
        c.draw(canvas.dc);
        EXPECT_EQ(canvas.GetPicture(), c.expected) << c.name;

        // Draws the same with the origin moved by one pixel, and with one pixel excluded by the clip region.
        Canvas moved(7, 5);
        SelectPen(moved.dc, red);
        SelectObject(moved.dc, GetStockObject(NULL_BRUSH));
        OffsetViewportOrgEx(moved.dc, 1, 1, nullptr);
        // Clip regions are in device pixels and don't move with the origin. The gap at (3, 2) is
        // therefore the drawing's own pixel (2, 1).
        const Owned clip(CreateRectRgn(1, 1, 7, 5)), gap(CreateRectRgn(3, 2, 4, 3));
        CombineRgn(clip, clip, gap, RGN_DIFF);
        SelectClipRgn(moved.dc, clip);
        c.draw(moved.dc);
        SelectClipRgn(moved.dc, nullptr);
        Picture expected{"......."};
        for (const std::string& row : c.expected)
            expected.push_back("." + row);
        // For "fill", the row ".RR..." first becomes "..RR..." and then loses the pixel in the
        // gap: "..R....".
        expected[2][3] = '.';
        EXPECT_EQ(moved.GetPicture(), expected) << c.name;
    }
}

TEST(Shapes, FillTheInsideOfARectangleWithTheBrush) {
    Canvas canvas(4, 3);
    SelectPen(canvas.dc, red);
    const Owned brush(CreateSolidBrush(green));
    SelectObject(canvas.dc, brush);
    Rectangle(canvas.dc, 0, 0, 4, 3);
    EXPECT_EQ(canvas.GetPicture(), (Picture{"RRRR", "RGGR", "RRRR"}));
}

TEST(Shapes, DashTheirLinesAroundCorners) {
    Canvas canvas(8, 5);
    SelectPen(canvas.dc, red, PS_DOT);
    SetBkMode(canvas.dc, TRANSPARENT);
    const POINT points[]{{0, 0}, {7, 0}, {7, 4}};
    Polyline(canvas.dc, points, 3);
    // A dot is three pixels on and three off, counted on through the corner: pixels 6 and 7 end
    // the top row, pixel 8 is the one below the corner, and 9 and 10 fall into the next gap.
    EXPECT_EQ(canvas.GetPicture(), (Picture{"RRR...RR", ".......R", "........", "........", "........"}));
    SetBkMode(canvas.dc, OPAQUE);
    SetBkColor(canvas.dc, green);
    // A new line starts the pattern anew, from its right end here, and in opaque mode the gaps get
    // the background colour.
    Line(canvas.dc, {7, 2}, {0, 2});
    EXPECT_EQ(canvas.GetPicture()[2], ".RGGGRRR");
}

TEST(Shapes, LeaveOpaquePixelsIn32Bits) {
    Canvas canvas(4, 1);
    SelectPen(canvas.dc, red);
    Line(canvas.dc, {0, 0}, {1, 0});
    SetPixel(canvas.dc, 1, 0, RGB(10, 20, 30));
    Paint(canvas.dc, {2, 0, 3, 1}, blue);
    EXPECT_EQ(canvas.At(0, 0), 0xFFFF0000);
    EXPECT_EQ(canvas.At(1, 0), 0xFF0A141E);
    EXPECT_EQ(canvas.At(2, 0), 0xFF0000FF);
    EXPECT_EQ(canvas.At(3, 0), 0u);
}

TEST(Shapes, SetPixelsOfEveryDepth) {
    const struct {
        int bits;
        COLORREF set, got;
        std::vector<BYTE> row; // the bytes of three pixels, of which only the middle one has been set
    } cases[]{
        {1, white, white, {0x40, 0, 0, 0}},
        {4, RGB(18, 18, 18), RGB(17, 17, 17), {0x01, 0, 0, 0}},
        {8, RGB(255, 0, 0), RGB(63, 63, 63), {0, 63, 0, 0}},
        {16, RGB(255, 128, 7), RGB(255, 132, 0), {0, 0, 0x00, 0x7E, 0, 0, 0, 0}},
        {24, RGB(1, 2, 3), RGB(1, 2, 3), {0, 0, 0, 3, 2, 1, 0, 0, 0, 0, 0, 0}},
    };
    for (const auto& c : cases) {
        Canvas canvas(3, 2, c.bits);
        SetPixel(canvas.dc, 1, 1, c.set);
        // Colours come back as stored. With 16 bits, 255, 128 and 7 shrink to the five-bit values
        // 31, 16 and 0, which make 0x7E00, low byte first; 16 is then widened to 16 * 8 + 16 / 4 =
        // 132. Rows are padded to a multiple of four bytes, so three pixels of 24 bits take 12
        // bytes.
        EXPECT_EQ(GetPixel(canvas.dc, 1, 1), c.got) << c.bits;
        const BYTE* bytes = static_cast<const BYTE*>(canvas.memory); // the lower row comes first
        EXPECT_EQ(std::vector<BYTE>(bytes, bytes + c.row.size()), c.row) << c.bits;
        EXPECT_EQ(GetPixel(canvas.dc, 3, 0), CLR_INVALID);
    }
}
