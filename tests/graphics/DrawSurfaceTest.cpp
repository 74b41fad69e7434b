/*
 * Draws onto small bitmaps in memory and compares the resulting pixels, either by value or as a
 * text picture in which a dot marks the background colour. Colours with alpha are premultiplied,
 * so 0x80808080 is white at half opacity. Further tests cover the surface's origin, clip and saved
 * state, its link to the bitmap selected into a device context, and the arithmetic of rectangular
 * regions.
 */
#include "graphics/DrawSurface.h"

#include "graphics/Region.h"
#include "platform/drawing/Gdi.h"
#include "tests/graphics/TestBitmap.h"

#include <gtest/gtest.h>

namespace Ardel::Graphics {
namespace {

using Core::C2DRectangle;
using Core::C2DSize;

constexpr CColor Black, Red{255, 0, 0};

// Allows each colour channel to be off by one, since blending may round either way, but requires
// full opacity.
void ExpectNear(uint32_t pixel, int red, int green, int blue) {
    EXPECT_NEAR(static_cast<int>(pixel >> 16 & 0xFF), red, 1);
    EXPECT_NEAR(static_cast<int>(pixel >> 8 & 0xFF), green, 1);
    EXPECT_NEAR(static_cast<int>(pixel & 0xFF), blue, 1);
    EXPECT_EQ(pixel >> 24, 255u);
}

TEST(DrawSurface, BlendsWithPixelAndConstantAlpha) {
    CTestBitmap half(2, 2, 0x80808080), whole(2, 2, 0xFFFFFFFF);
    CTestBitmap blue(4, 2, 0xFF0000FF), black(4, 2, 0xFF000000);
    // The second point is the position in the target, so columns 1 and 2 change. Over blue, the
    // blue channel is 128 + 255 * 127 / 255 = 255, while red and green rise from 0 to 128.
    blue.surface->DrawBitmapBlended(half.bitmap, {0, 0}, {1, 0}, {2, 2}, 255);
    ExpectNear(blue.At(1, 1), 128, 128, 255);
    EXPECT_EQ(blue.GetPicture(0xFF0000FF), (Picture{".##.", ".##."}));
    black.surface->DrawImageBlended(*whole.bitmap.CreateImage(), {0, 0}, {0, 0}, {2, 2}, 128);
    ExpectNear(black.At(0, 0), 128, 128, 128);

    // A bitmap without alpha counts as opaque, so only the constant alpha applies: its black
    // pixels reduce 128 to 128 * 127 / 255, or about 64.
    CDIBBitmap withoutAlpha({2, 2}, 24);
    black.surface->DrawBitmapBlended(withoutAlpha, {0, 0}, {0, 0}, {2, 2}, 128);
    ExpectNear(black.At(0, 0), 64, 64, 64);
}

TEST(DrawSurface, StretchesOnlyInsideTheClip) {
    CTestBitmap source(2, 2, 0x80402010), target(8, 6);
    source.At(0, 0) = 0xFFFFFFFF;
    target.surface->OffsetOrigin({1, 1});
    // The clip is relative to the moved origin, so it covers columns 1 to 4 and rows 1 to 3 of the
    // bitmap.
    target.surface->IntersectClip({0, 0, 4, 3});
    // The target rectangle is as large as the whole bitmap, but only the part inside the clip may be drawn.
    target.surface->DrawBitmapStretched(source.bitmap, {0, 0, 2, 2}, {0, 0, 8, 6});
    EXPECT_EQ(target.GetPicture(),
              (Picture{"........", ".####...", ".####...", ".####...", "........", "........"}));
    EXPECT_EQ(target.At(1, 1), 0xFFFFFFFFu);

    CDIBBitmap withoutAlpha({1, 1}, 24);
    target.surface->DrawBitmapStretched(withoutAlpha, {0, 0, 1, 1}, {0, 0, 2, 2});
    EXPECT_EQ(target.At(1, 1), 0xFF000000u);
}

TEST(DrawSurface, DrawsOpaqueRectanglesIntoTranslucentBitmaps) {
    CTestBitmap buffer(6, 5), page(6, 5, 0xFFFFFFFF);
    buffer.surface->FillRectangle({0, 0, 6, 5}); // draws nothing, because there is no fill colour yet
    EXPECT_EQ(buffer.At(0, 0), 0u);
    buffer.surface->SetColor(Black);
    buffer.surface->DrawRectangle({0, 0, 6, 5});
    buffer.surface->SetFillColor(Red);
    buffer.surface->FillRectangle({2, 2, 2, 1});
    // The buffer starts out fully transparent. Its black outline and red bar can cover the white
    // page only if drawing them also set their alpha to 255.
    page.surface->DrawBitmapBlended(buffer.bitmap, {0, 0}, {0, 0}, {6, 5}, 255);
    EXPECT_EQ(page.GetPicture(0xFF000000), (Picture{"......", ".####.", ".####.", ".####.", "......"}));
    EXPECT_EQ(page.At(2, 2), 0xFFFF0000u);
    EXPECT_EQ(page.At(1, 1), 0xFFFFFFFFu);
}

TEST(DrawSurface, RestoresOriginClipAndColours) {
    CTestBitmap bitmap(10, 10);
    IDrawSurface& surface = *bitmap.surface;
    surface.SetFillColor(Red);
    surface.SaveState();
    surface.OffsetOrigin({3, 2});
    // In bitmap coordinates this starts at (2, 2), and its height of 20 is cut to the 8 rows left
    // below. The clip box is reported relative to the moved origin, hence -1 and 0.
    surface.IntersectClip({-1, 0, 5, 20});
    EXPECT_EQ(surface.GetOrigin(), (Core::C2DPoint{3, 2}));
    EXPECT_EQ(surface.GetClipBox(), C2DRectangle(-1, 0, 5, 8));
    surface.RestoreState();
    EXPECT_EQ(surface.GetOrigin(), Core::C2DPoint());
    EXPECT_EQ(surface.GetClipBox(), C2DRectangle(0, 0, 10, 10));
}

TEST(DrawSurface, WritesDirectlyToTheContextsBitmapIfPossible) {
    EXPECT_EQ(CreateDrawSurface(nullptr), nullptr);
    // A new memory context holds only GDI's 1 by 1 monochrome default bitmap, so the surface has
    // no bitmap to offer until another one is selected.
    const HDC dc = CreateCompatibleDC(nullptr);
    const auto plain = CreateDrawSurface(dc);
    EXPECT_EQ(plain->GetBitmap(), nullptr);
    CTestBitmap bitmap(3, 3);
    SelectObject(dc, bitmap.bitmap.GetHandle());
    const auto direct = CreateDrawSurface(dc);
    ASSERT_NE(direct->GetBitmap(), nullptr);
    EXPECT_EQ(direct->GetBitmap()->GetHandle(), bitmap.bitmap.GetHandle());
    direct->DetachDC();
    direct->DrawPoint({1, 1}); // draws nothing: the surface has lost its bitmap
    EXPECT_EQ(bitmap.At(1, 1), 0u);
}

TEST(Region, IntersectsAndMoves) {
    CSimple2DRegion region(C2DRectangle(1, 2, 5, 4));
    const auto copy = region.Clone();
    // Columns 3 to 5 and rows 2 to 3 are left, which is {3, 2, 3, 2}. The offset then moves this
    // to {4, 3, 3, 2}, and the clone must not follow.
    region.Intersect({3, 0, 10, 4});
    region.Offset({1, 1});
    EXPECT_EQ(region.GetBoundingBox(), C2DRectangle(4, 3, 3, 2));
    EXPECT_EQ(copy->GetBoundingBox(), C2DRectangle(1, 2, 5, 4));
    EXPECT_EQ(region.GetIntersectionBox({0, 0, 2, 2}), C2DRectangle());
    EXPECT_FALSE(region.IsEmpty());
    EXPECT_TRUE(CSimple2DRegion(C2DRectangle(1, 2, 0, 4)).IsEmpty());
}

} // namespace
} // namespace Ardel::Graphics
