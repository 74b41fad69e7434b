/*
 * Checks the state that a device context carries: its defaults, the stack of saved states, and how
 * long selected objects live. Objects are followed through GetObjectA, which returns 0 once a
 * handle is dead. A deleted pen lives on while the context or one of its saved states still holds
 * it, and goes with the last of them. The last test lets eight threads draw at the same time, each
 * on its own canvases.
 */
#include "tests/platform/drawing/Canvas.h"

#include "platform/drawing/Icons.h"

#include <gtest/gtest.h>
#include <thread>

namespace {

HPEN MakePen(COLORREF color, UINT style = PS_SOLID) {
    const LOGPEN pen{style, {1, 1}, color};
    return CreatePenIndirect(&pen);
}

// Returns CLR_INVALID for a handle without a pen, which also tells whether a pen still exists.
COLORREF PenColor(HGDIOBJ pen) {
    LOGPEN about{};
    return GetObjectA(pen, sizeof about, &about) ? about.lopnColor : CLR_INVALID;
}

} // namespace

TEST(DeviceContext, StartsWithTheDefaultState) {
    const HDC dc = CreateCompatibleDC(nullptr);
    EXPECT_EQ(GetTextColor(dc), black);
    EXPECT_EQ(GetBkColor(dc), white);
    EXPECT_EQ(GetBkMode(dc), OPAQUE);
    EXPECT_EQ(PenColor(GetCurrentObject(dc, OBJ_PEN)), black);
    EXPECT_EQ(WindowFromDC(dc), nullptr);
    BITMAP bitmap{};
    const HGDIOBJ ownBitmap = GetCurrentObject(dc, OBJ_BITMAP);
    ASSERT_EQ(GetObjectA(ownBitmap, sizeof bitmap, &bitmap), int(sizeof bitmap));
    EXPECT_EQ(bitmap.bmWidth, 1);
    EXPECT_EQ(bitmap.bmBits, nullptr);
    const Owned region(CreateRectRgn(1, 2, 3, 4));
    EXPECT_EQ(GetClipRgn(dc, region), 0);
    EXPECT_TRUE(DeleteDC(dc));
    EXPECT_FALSE(DeleteDC(dc));
    EXPECT_EQ(GetObjectA(ownBitmap, sizeof bitmap, &bitmap), 0) << "deleted with its context";
    EXPECT_EQ(SetTextColor(dc, red), CLR_INVALID);
}

TEST(DeviceContext, SavesAndRestoresByLevel) {
    Canvas canvas(10, 10);
    const HDC dc = canvas.dc;
    const Owned redPen(MakePen(red)), greenPen(MakePen(green));
    SelectObject(dc, redPen);
    EXPECT_EQ(SaveDC(dc), 1);
    SelectObject(dc, greenPen);
    SetTextColor(dc, green);
    OffsetViewportOrgEx(dc, 3, 4, nullptr);
    IntersectClipRect(dc, 0, 0, 2, 2);
    EXPECT_EQ(SaveDC(dc), 2);
    SetTextColor(dc, blue);
    EXPECT_EQ(SaveDC(dc), 3);

    // Three states are saved, so levels 0 and 4 don't exist, and a failed call leaves the current
    // state alone.
    EXPECT_FALSE(RestoreDC(dc, 0));
    EXPECT_FALSE(RestoreDC(dc, 4));
    EXPECT_EQ(GetTextColor(dc), blue);
    EXPECT_TRUE(RestoreDC(dc, 2));
    EXPECT_EQ(GetTextColor(dc), green);
    EXPECT_FALSE(RestoreDC(dc, 3)); // restoring level 2 has discarded level 3
    EXPECT_TRUE(RestoreDC(dc, 1));
    EXPECT_EQ(GetCurrentObject(dc, OBJ_PEN), HGDIOBJ(redPen));
    EXPECT_EQ(GetTextColor(dc), black);
    // Level 1 was saved before the origin and the clip changed, so the box is the whole bitmap
    // again.
    RECT box;
    GetClipBox(dc, &box);
    EXPECT_EQ(box.right, 10);
    EXPECT_EQ(box.left, 0);
}

TEST(DeviceContext, KeepsDeletedObjectsWhileTheyAreSelected) {
    Canvas canvas(4, 1);
    const HPEN pen = MakePen(red);
    const HGDIOBJ before = SelectObject(canvas.dc, pen);
    SaveDC(canvas.dc);
    EXPECT_TRUE(DeleteObject(pen));
    EXPECT_FALSE(DeleteObject(pen));
    const Owned other(MakePen(green));
    // Once the green pen is selected, only the saved state still holds the red one.
    SelectObject(canvas.dc, other);
    RestoreDC(canvas.dc, 1);
    EXPECT_EQ(PenColor(GetCurrentObject(canvas.dc, OBJ_PEN)), red);
    MoveToEx(canvas.dc, 0, 0, nullptr);
    // LineTo leaves out the end point, so three pixels are drawn.
    LineTo(canvas.dc, 3, 0);
    EXPECT_EQ(canvas.GetPicture(), (Picture{"RRR."}));

    // This takes the pen out of its last place, so it's gone at once and can't be selected again.
    EXPECT_EQ(SelectObject(canvas.dc, before), HGDIOBJ(pen));
    EXPECT_EQ(PenColor(pen), CLR_INVALID);
    EXPECT_EQ(SelectObject(canvas.dc, pen), nullptr);
    EXPECT_EQ(GetCurrentObject(canvas.dc, OBJ_PEN), before);
}

TEST(DeviceContext, NeverDeletesStockObjects) {
    const HGDIOBJ brush = GetStockObject(NULL_BRUSH), font = GetStockObject(DEFAULT_GUI_FONT);
    EXPECT_FALSE(DeleteObject(brush));
    EXPECT_EQ(GetStockObject(NULL_BRUSH), brush);
    LOGFONTA about{};
    EXPECT_EQ(GetObjectA(font, sizeof about, &about), int(sizeof about));
    EXPECT_NE(about.lfHeight, 0);
    // The call fails if the buffer is even one byte too small.
    EXPECT_EQ(GetObjectA(font, sizeof about - 1, &about), 0);
    EXPECT_EQ(GetObjectA(nullptr, sizeof about, &about), 0);
    EXPECT_EQ(GetStockObject(99), nullptr);
}

TEST(DeviceContextThreads, DrawIntoTheirOwnBitmaps) {
    std::vector<std::thread> threads;
    // Threads write to their own elements without a lock. That needs int, as the elements of
    // std::vector<bool> can share bytes.
    std::vector<int> good(8);
    for (size_t i = 0; i < good.size(); i++)
        threads.emplace_back([&good, i] {
            for (int round = 0; round < 20; round++) {
                Canvas canvas(40, 20);
                Paint(canvas.dc, {0, 0, 40, 20}, red);
                SetTextColor(canvas.dc, blue);
                SetBkMode(canvas.dc, TRANSPARENT);
                TextOutA(canvas.dc, 1, 1, "Text", 4);
                good[i] += canvas.At(39, 19) == 0xFFFF0000;
            }
        });
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(good, std::vector<int>(8, 20));
}
