/*
 * Checks who owns a bitmap's GDI handle and where its pixels are stored. Ownership is watched from
 * outside, through share counts and by asking GDI for the size of a raw handle once its owners
 * have gone. Pixels are written by one route and read by another, such as pixel access, the raw
 * bits or a device context, so the routes must agree on position and colour.
 */
#include "graphics/Bitmap.h"

#include "graphics/DrawSurface.h"
#include "graphics/Offscreen.h"
#include "platform/drawing/Gdi.h"
#include "tests/graphics/TestBitmap.h"

#include <gtest/gtest.h>

namespace Ardel::Graphics {
namespace {

using Core::C2DSize;

TEST(Bitmap, IsDeletedWithItsLastOwner) {
    auto first = std::make_unique<CSharedBitmap>(CreateDIB({3, 2}, 32));
    const HBITMAP handle = first->GetHandle();
    auto second = first->Clone();
    auto image = first->CreateImage();
    EXPECT_EQ(second->GetShareCount(), 3);
    EXPECT_EQ(image->GetShareCount(), 3);
    first.reset();
    second.reset();
    EXPECT_EQ(image->GetShareCount(), 1);
    EXPECT_EQ(image->GetSize(), (C2DSize{3, 2}));
    image.reset();
    // The raw handle is not an owner, so GDI no longer knows it after the last owner has gone, and
    // the size comes back as the default.
    EXPECT_EQ(GetBitmapSize(handle), C2DSize());
}

TEST(Bitmap, KeepsItsDepthWhileItIsEmpty) {
    // A width of 0 is enough to leave the bitmap without a handle. The depth must survive, because
    // Resize is given only a size.
    CDIBBitmap bitmap({0, 10}, 32);
    EXPECT_EQ(bitmap.GetHandle(), nullptr);
    EXPECT_EQ(bitmap.GetSize(), C2DSize());
    EXPECT_EQ(bitmap.GetBitsPerPixel(), 32);
    EXPECT_EQ(bitmap.CreatePixelAccess(), nullptr);
    EXPECT_EQ(bitmap.CreateDrawSurface(nullptr), nullptr);

    bitmap.Resize({2, 2});
    static_cast<uint32_t*>(bitmap.GetBits())[0] = 5;
    bitmap.Resize({2, 2});
    EXPECT_EQ(static_cast<uint32_t*>(bitmap.GetBits())[0], 5u);
    bitmap.Resize({0, 2});
    EXPECT_EQ(bitmap.GetHandle(), nullptr);
}

TEST(Bitmap, ReadsAndWritesPixelsOfEveryDepth) {
    // With 16 bits, 255 and 7 lose their low three bits and become 248 and 0. With 8 bits, red
    // comes back as a grey.
    const struct {
        int bits;
        CColor written, read;
    } cases[]{
        {32, {10, 20, 30}, {10, 20, 30}},      {24, {10, 20, 30}, {10, 20, 30}},
        {16, {255, 128, 7}, {248, 128, 0}},    {8, {255, 0, 0}, {63, 63, 63}},
        {1, {255, 255, 255}, {255, 255, 255}},
    };
    for (const auto& [bits, written, read] : cases) {
        SCOPED_TRACE(bits);
        CDIBBitmap bitmap({3, 2}, bits);
        const auto access = bitmap.CreatePixelAccess();
        access->SetPixel({2, 0}, written);
        EXPECT_EQ(access->GetPixel({2, 0}), read);
        EXPECT_EQ(access->GetPixel({1, 0}), CColor());
        EXPECT_EQ(access->GetPixel({2, 1}), CColor());
        // The platform's drawing functions find the pixel at the same position.
        const auto surface = bitmap.CreateDrawSurface(nullptr);
        EXPECT_NE(GetPixel(surface->GetHDC(), 2, 0), 0u);
        if (bits == 32) {
            // Rows are stored from the bottom up, so the top row is the second one in memory: x =
            // 2 is at 1 * 3 + 2 = 5.
            EXPECT_EQ(static_cast<uint32_t*>(bitmap.GetBits())[5], 0xFF0A141Eu);
        }
    }
}

TEST(Bitmap, ClearsAllButTheSmallestDepths) {
    for (const int bits : {8, 16, 24, 32}) {
        CDIBBitmap bitmap({3, 2}, bits);
        bitmap.CreatePixelAccess()->SetPixel({1, 1}, {255, 255, 255});
        bitmap.Clear();
        EXPECT_EQ(bitmap.CreatePixelAccess()->GetPixel({1, 1}), CColor()) << bits;
    }
}

TEST(Offscreen, ShowsWhatWasDrawn) {
    CDDBOffscreen offscreen({4, 3}, nullptr);
    const auto surface = offscreen.CreateDrawSurface(nullptr);
    EXPECT_EQ(surface->GetBitmap(), nullptr);
    surface->SetFillColor({255, 0, 0});
    surface->FillRectangle({1, 1, 2, 1});

    CTestBitmap target(6, 4);
    // The offscreen covers columns 1 to 4 and rows 0 to 2. Dots mark opaque black, so the red
    // pixels and the untouched border both appear as #.
    target.surface->DrawOffscreen(offscreen, {1, 0});
    EXPECT_EQ(target.At(2, 1), 0xFFFF0000u);
    EXPECT_EQ(target.GetPicture(0xFF000000), (Picture{"#....#", "#.##.#", "#....#", "######"}));

    offscreen.Resize({0, 3}, *target.surface);
    EXPECT_EQ(offscreen.CreateDrawSurface(nullptr), nullptr);
}

TEST(Offscreen, DetachedBitmapOutlivesIt) {
    HBITMAP bitmap;
    {
        CDDBOffscreen offscreen({4, 3}, nullptr);
        // Detach passes the handle to the caller, who must delete it.
        bitmap = offscreen.Detach();
    }
    EXPECT_EQ(GetBitmapSize(bitmap), (C2DSize{4, 3}));
    DeleteObject(bitmap);
}

} // namespace
} // namespace Ardel::Graphics
