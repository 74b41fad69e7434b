/*
 * Checks region arithmetic, the clip region of a device context, and contexts that draw into a
 * window's part of a shared pixel buffer. Boxes are compared as vectors of left, top, right and
 * bottom. The clip test moves the viewport origin, because clip regions are stored in device
 * pixels while clip boxes and drawing use logical coordinates. The window tests paint through a
 * context and then read the buffer directly, which shows where the window's pixels ended up.
 */
#include "tests/platform/drawing/Canvas.h"

#include "platform/drawing/WindowSurface.h"

#include <gtest/gtest.h>

namespace {

std::vector<int> Numbers(const RECT& box) { return {box.left, box.top, box.right, box.bottom}; }

std::vector<int> Box(HRGN region) {
    // The nines show up in a failure if the call leaves the box untouched, which zeros would hide.
    RECT box{9, 9, 9, 9};
    GetRgnBox(region, &box);
    return Numbers(box);
}

std::vector<int> ClipBox(HDC dc) {
    RECT box{9, 9, 9, 9};
    GetClipBox(dc, &box);
    return Numbers(box);
}

} // namespace

TEST(Region, CombinesAndMoves) {
    const Owned a(CreateRectRgn(0, 0, 10, 10)), b(CreateRectRgn(5, 5, 20, 20)),
        result(CreateRectRgn(0, 0, 0, 0));
    EXPECT_EQ(GetRgnBox(result, nullptr), RGN_ERROR);
    EXPECT_EQ(Box(result), (std::vector{0, 0, 0, 0}));
    const struct {
        int mode, kind;
        std::vector<int> box;
    } cases[]{
        {RGN_AND, SIMPLEREGION, {5, 5, 10, 10}},
        {RGN_OR, COMPLEXREGION, {0, 0, 20, 20}},
        {RGN_DIFF, COMPLEXREGION, {0, 0, 10, 10}},
        {RGN_COPY, SIMPLEREGION, {0, 0, 10, 10}},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(CombineRgn(result, a, b, c.mode), c.kind) << c.mode;
        EXPECT_EQ(Box(result), c.box) << c.mode;
    }
    // The last case was RGN_COPY, so the result still equals a, and (0, 0, 10, 10) moves to (-3,
    // 4, 7, 14).
    EXPECT_EQ(OffsetRgn(result, -3, 4), SIMPLEREGION);
    EXPECT_EQ(Box(result), (std::vector{-3, 4, 7, 14}));
    // A region without width is empty, so its box is all zeros and not (4, 4, 4, 9).
    const Owned thin(CreateRectRgn(4, 4, 4, 9));
    EXPECT_EQ(CombineRgn(result, thin, nullptr, RGN_COPY), NULLREGION);
    EXPECT_EQ(Box(result), (std::vector{0, 0, 0, 0}));
}

TEST(Region, ListsItsRectangles) {
    const Owned region(CreateRectRgn(0, 0, 4, 4)), corner(CreateRectRgn(2, 2, 4, 4));
    CombineRgn(region, region, corner, RGN_DIFF);
    const DWORD size = GetRegionData(region, 0, nullptr);
    ASSERT_EQ(size, sizeof(RGNDATAHEADER) + 2 * sizeof(RECT));
    // RECT elements give the buffer a suitable alignment. The 64 bytes need four of them, and the
    // fifth would cover a size that isn't a multiple of 16.
    std::vector<RECT> memory(size / sizeof(RECT) + 1);
    auto* data = reinterpret_cast<RGNDATA*>(memory.data());
    EXPECT_EQ(GetRegionData(region, size - 1, data), 0u);
    EXPECT_EQ(GetRegionData(region, size, data), size);
    EXPECT_EQ(data->rdh.nCount, 2u);
    const RECT* boxes = reinterpret_cast<const RECT*>(data->Buffer);
    EXPECT_EQ(Numbers(boxes[0]), (std::vector{0, 0, 4, 2}));
    EXPECT_EQ(Numbers(boxes[1]), (std::vector{0, 2, 2, 4}));
}

TEST(Clip, LimitsDrawingAndIsStoredInDevicePixels) {
    Canvas canvas(6, 4);
    const HDC dc = canvas.dc;
    EXPECT_EQ(ClipBox(dc), (std::vector{0, 0, 6, 4}));
    OffsetViewportOrgEx(dc, 1, 1, nullptr);
    EXPECT_EQ(ClipBox(dc), (std::vector{-1, -1, 5, 3}));
    // The bottom of the clip box is 3 because the bitmap ends there, but the stored region isn't
    // cut: its bottom is 9 + 1 = 10.
    EXPECT_EQ(IntersectClipRect(dc, 0, 0, 3, 9), SIMPLEREGION);
    EXPECT_EQ(ClipBox(dc), (std::vector{0, 0, 3, 3}));
    const Owned region(CreateRectRgn(0, 0, 0, 0));
    EXPECT_EQ(GetClipRgn(dc, region), 1);
    EXPECT_EQ(Box(region), (std::vector{1, 1, 4, 10}));

    const Owned hole(CreateRectRgn(2, 2, 3, 3));
    EXPECT_EQ(ExtSelectClipRgn(dc, hole, RGN_DIFF), COMPLEXREGION);
    Paint(dc, {-9, -9, 99, 99}, red);
    EXPECT_EQ(GetPixel(dc, 1, 1), CLR_INVALID);
    EXPECT_EQ(SetPixel(dc, 1, 1, green), CLR_INVALID);
    // The clip must go before the picture is read: GetPixel fails outside it, and GetPicture would
    // return '?' there.
    SelectClipRgn(dc, nullptr);
    EXPECT_EQ(GetClipRgn(dc, region), 0);
    EXPECT_EQ(canvas.GetPicture(), (Picture{"......", ".RRR..", ".R.R..", ".RRR.."}));

    const Owned outside(CreateRectRgn(50, 50, 60, 60));
    SelectClipRgn(dc, outside);
    EXPECT_EQ(ClipBox(dc), (std::vector{0, 0, 0, 0}));
    SelectClipRgn(dc, nullptr);
    EXPECT_EQ(IntersectClipRect(dc, 0, 0, 0, 3), NULLREGION);
    EXPECT_EQ(IntersectClipRect(dc, 0, 0, 3, 3), NULLREGION) << "an empty clip stays empty";
}

TEST(WindowSurface, DrawsOnlyTheVisiblePartOfTheWindow) {
    const auto buffer = std::make_shared<PixelBuffer>(PixelBuffer{std::vector<uint32_t>(8 * 5), 8, 5});
    const HWND window = reinterpret_cast<HWND>(0x77);
    Region visible(RECT{0, 0, 9, 9});
    visible -= Region(RECT{1, 1, 2, 2}); // covered by a child
    // The visible region is in window coordinates. With the window at (2, 1), its hole at (1, 1)
    // is the buffer's pixel (3, 2).
    const HDC dc = CreateWindowDC(window, {buffer, {2, 1}, {4, 3}, visible});
    EXPECT_EQ(WindowFromDC(dc), window);
    EXPECT_EQ(ClipBox(dc), (std::vector{0, 0, 4, 3}));
    EXPECT_EQ(Numbers(TakeChangedArea(dc)), (std::vector{0, 0, 0, 0}));
    Paint(dc, {0, 0, 3, 99}, white);
    // The changed area is in buffer coordinates, and taking it resets it.
    EXPECT_EQ(Numbers(TakeChangedArea(dc)), (std::vector{2, 1, 5, 4}));
    EXPECT_EQ(Numbers(TakeChangedArea(dc)), (std::vector{0, 0, 0, 0}));
    Picture picture;
    for (size_t y = 0; y < 5; y++) {
        picture.emplace_back();
        for (size_t x = 0; x < 8; x++)
            picture.back() += buffer->pixels[y * 8 + x] == 0xFFFFFFFF ? 'W' : '.';
    }
    EXPECT_EQ(picture, (Picture{"........", "..WWW...", "..W.W...", "..WWW...", "........"}));

    const Owned region(CreateRectRgn(0, 0, 0, 0));
    EXPECT_EQ(GetClipRgn(dc, region), 0);
    EXPECT_FALSE(DeleteDC(dc));
    EXPECT_TRUE(DestroyWindowDC(dc));
    EXPECT_EQ(WindowFromDC(dc), nullptr);
}

TEST(WindowSurface, SurvivesABufferSmallerThanItsWindow) {
    const auto buffer = std::make_shared<PixelBuffer>(PixelBuffer{std::vector<uint32_t>(16), 4, 4});
    // Window column 2 is buffer column 0, and window row 0 is the last buffer row, so only pixels
    // 12 to 15 can be drawn.
    const HDC dc = CreateWindowDC(nullptr, {buffer, {-2, 3}, {100, 100}, Region(RECT{0, 0, 100, 100})});
    EXPECT_EQ(ClipBox(dc), (std::vector{2, 0, 6, 1}));
    Paint(dc, {0, 0, 100, 100}, white);
    EXPECT_EQ(buffer->pixels[11], 0u);
    EXPECT_EQ(buffer->pixels[12], 0xFFFFFFFF);
    *buffer = {}; // the window has been shrunk to nothing
    Paint(dc, {0, 0, 100, 100}, white);
    EXPECT_EQ(GetPixel(dc, 3, 0), CLR_INVALID);
    DestroyWindowDC(dc);
}
