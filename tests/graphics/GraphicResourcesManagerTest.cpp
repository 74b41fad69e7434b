/*
 * Checks when the manager reads image files again and when it hands out what it already has. The
 * tests write small PNG files into a folder, request images, change the files and call Purge,
 * which is the step that notices changes, forgets failures and trims unused images. Equal handles
 * show that a cached image was returned, while pixels or widths show which version of a file was
 * read. Masked images and hit test masks are covered as well, with their fallbacks for absent
 * files.
 */
#include "graphics/GraphicResourcesManager.h"

#include "tests/TestFolder.h"
#include "tests/graphics/PngFile.h"
#include "tests/graphics/TestImages.h"

#include <gtest/gtest.h>

namespace Ardel::Graphics {
namespace {

using namespace std::string_literals;

// Gives each test a folder and a manager of its own, so nothing cached by one test can reach
// another.
class GraphicResourcesManager : public testing::Test {
protected:
    // Writes a PNG file with a single row of pixels, each of which has a grey byte and an alpha byte.
    std::string Write(const char* name, const std::string& row) const {
        const CPngFile file{static_cast<png_uint_32>(row.size() / 2), 8, PNG_COLOR_TYPE_GA, {row}};
        return folder.Write(name, file.GetBytes());
    }

    CTestFolder folder;
    CGraphicResourcesManager manager;
};

TEST_F(GraphicResourcesManager, ReadsAFileAgainOnlyAfterItHasChanged) {
    const std::string path = Write("a.png", "\xFF\x80"), mask = Write("mask.png", "\xFF\xFF");
    // Collects the handles of all three kinds of result made from a.png. The images themselves are
    // released at once, so the handles stay equal only if the manager keeps its own share.
    const auto all = [&] {
        return std::vector{manager.GetImage(path.c_str()).image->GetHandle(),
                           manager.GetMaskedImage(path.c_str(), mask.c_str()).image->GetHandle(),
                           manager.GetAlphaMaskBitmap(path.c_str())->GetHandle()};
    };
    const CLoadedImage used = manager.GetImage(path.c_str());
    EXPECT_TRUE(used.hasAlpha);
    const auto first = all();
    EXPECT_EQ(first[0], used.image->GetHandle());
    manager.Purge(false);
    EXPECT_EQ(all(), first) << "kept for the next skin";

    // The grey value is premultiplied on loading: 0x10 * 0x80 / 0xFF gives 0x08.
    Write("a.png", "\x10\x80\x10\x80"); // also changes the file's size
    EXPECT_EQ(all(), first) << "only Purge looks for changed files";
    manager.Purge(false);
    EXPECT_EQ(GetPixels(*manager.GetImage(path.c_str()).image), (Pixels{0x80080808, 0x80080808}));
    const auto second = all();
    for (size_t i = 0; i < first.size(); ++i)
        EXPECT_NE(second[i], first[i]) << i;
    EXPECT_EQ(GetPixels(*used.image), Pixels{0x80808080}) << "images in use stay as they are";

    Write("a.png", "\x20\x80\x20\x80"); // a picture of the same size
    // The size gives no hint this time, and a quick rewrite could leave the same time stamp, so
    // the time is moved forward by an hour to make the change visible.
    std::filesystem::last_write_time(path,
                                     std::filesystem::file_time_type::clock::now() + std::chrono::hours(1));
    manager.Purge(false);
    EXPECT_EQ(GetPixels(*manager.GetImage(path.c_str()).image), (Pixels{0x80101010, 0x80101010}));

    std::filesystem::remove(path);
    manager.Purge(false);
    EXPECT_FALSE(manager.GetImage(path.c_str()).image);
}

TEST_F(GraphicResourcesManager, KeepsUnusedImagesUpToALimit) {
    // A pixel takes 4 bytes, and 4 * 2^18 is 2^20.
    constexpr int width = 1 << 18; // a row of this width takes 1 MB
    constexpr int room = CGraphicResourcesManager::MaxUnusedBytes >> 20;
    const auto get = [&](int i) { return manager.GetImage(folder.At(std::to_string(i) + ".png").c_str()); };
    const auto write = [&](int i, int pixels) {
        Write((std::to_string(i) + ".png").c_str(), std::string(2 * pixels, '\xFF'));
    };
    for (int i = 0; i < room + 2; ++i) {
        write(i, width);
        get(i);
    }
    // Holding image 0 keeps it in use, so it doesn't count towards the limit. The unused images 1
    // to room + 1 are one too many, and image 1, requested longest ago, is dropped.
    const CLoadedImage used = get(0);
    manager.Purge(false);
    for (int i = 0; i < room + 2; ++i) {
        write(i, 1); // only an image that is read again gets this new width
        EXPECT_EQ(get(i).image->GetSize().width, i == 1 ? 1 : width) << i;
    }
}

TEST_F(GraphicResourcesManager, RemembersFailuresUntilItIsPurged) {
    EXPECT_FALSE(manager.GetImage(folder.At("a.png").c_str()).image);
    // The file exists now, but the failed attempt is still remembered until Purge is called.
    const std::string path = Write("a.png", "\xFF\xFF");
    EXPECT_FALSE(manager.GetImage(path.c_str()).image);
    manager.Purge(false);
    EXPECT_TRUE(manager.GetImage(path.c_str()).image);
    EXPECT_FALSE(manager.GetImage("").image);
    EXPECT_FALSE(manager.GetImage(nullptr).image);
}

TEST_F(GraphicResourcesManager, CombinesPictureAndMask) {
    const std::string picture = Write("a.png", "\xFF\xFF"), mask = folder.At("mask.png");
    const auto get = [&] { return manager.GetMaskedImage(picture.c_str(), mask.c_str()); };
    EXPECT_FALSE(get().hasAlpha); // the mask's file doesn't exist yet
    // Without a usable mask the result is the plain picture, with the very handle that GetImage
    // returns. Without the picture there is no result at all.
    EXPECT_EQ(get().image->GetHandle(), manager.GetImage(picture.c_str()).image->GetHandle());
    EXPECT_EQ(manager.GetMaskedImage(picture.c_str(), "").image->GetHandle(), get().image->GetHandle());
    EXPECT_FALSE(manager.GetMaskedImage(mask.c_str(), picture.c_str()).image);

    // Without this the manager would still remember that the mask's file was missing.
    manager.Purge(true);
    Write("mask.png", "\x80\xFF");
    const CLoadedImage joined = get();
    EXPECT_TRUE(joined.hasAlpha);
    // The mask's grey value becomes the alpha, and the white picture is premultiplied with it.
    EXPECT_EQ(GetPixels(*joined.image), Pixels{0x80808080});
    EXPECT_EQ(get().image->GetHandle(), joined.image->GetHandle());

    Write("mask.png", "\x40\xFF");
    // Reads the new mask although this manager has not been purged.
    EXPECT_EQ(GetPixels(*LoadSharedMaskedImage(picture.c_str(), mask.c_str()).image), Pixels{0x40404040});
    std::filesystem::last_write_time(mask,
                                     std::filesystem::file_time_type::clock::now() + std::chrono::hours(1));
    manager.Purge(false);
    // The picture's file is unchanged, so a joined image must be checked against both of its
    // files.
    EXPECT_EQ(GetPixels(*get().image), Pixels{0x40404040}) << "the mask has changed";
    EXPECT_FALSE(LoadSharedMaskedImage(picture.c_str(), "").hasAlpha);
    EXPECT_FALSE(LoadSharedMaskedImage("", mask.c_str()).image);
}

TEST_F(GraphicResourcesManager, CreatesMasksForHitTests) {
    const std::string picture = Write("a.png", "\xFF\xFF\x10\xFF\xFF\x80");
    const auto white = manager.GetMaskBitmap(picture.c_str()),
               opaque = manager.GetAlphaMaskBitmap(picture.c_str());
    ASSERT_TRUE(white && opaque);
    // Only opaque white sets a bit here: the second pixel is too dark, and the third is white but
    // half transparent. The alpha mask ignores the colour, so the dark opaque pixel counts there.
    EXPECT_EQ(GetBits(*white), (std::vector{1, 0, 0}));
    EXPECT_EQ(GetBits(*opaque), (std::vector{1, 1, 0}));
    EXPECT_EQ(manager.GetMaskBitmap(picture.c_str())->GetHandle(), white->GetHandle());

    const std::string plain = Write("b.png", "\x10\xFF");
    // A picture that is opaque throughout has no alpha mask.
    EXPECT_FALSE(manager.GetAlphaMaskBitmap(plain.c_str()));
    EXPECT_FALSE(manager.GetMaskBitmap(folder.At("c.png").c_str()));
    EXPECT_FALSE(manager.GetMaskBitmap(nullptr));
    EXPECT_FALSE(manager.GetAlphaMaskBitmap(nullptr));
}

} // namespace
} // namespace Ardel::Graphics
