/*
 * Checks that PNG and BMP files are turned into images with premultiplied pixels, the top row
 * first, and that damaged files yield no image. Contents are built in memory, written to a folder
 * and loaded through the public functions, so the choice of format by file name is tested as well.
 * The last test draws loaded pixels onto a background to show that premultiplied values and
 * blending fit together.
 */
#include "graphics/ImageFile.h"

#include "tests/TestFolder.h"
#include "tests/graphics/PngFile.h"
#include "tests/graphics/TestBitmap.h"
#include "tests/graphics/TestImages.h"

#include <gtest/gtest.h>
#include <zlib.h>

namespace Ardel::Graphics {
namespace {

using namespace std::string_literals;

// Writes the lowest byte first, so Little(54, 4) is 0x36 and three zeros. More than four bytes are
// padded with zeros, which MakeBmp uses to fill the rest of its header.
std::string Little(uint32_t value, int bytes) {
    std::string text;
    for (; bytes > 0; --bytes, value >>= 8)
        text += static_cast<char>(value);
    return text;
}

// The pixels start at 54, after a file header of 14 bytes and an info header of 40. The file size
// field stays 0. The caller supplies the rows from the bottom up, each padded to a multiple of 4
// bytes.
std::string MakeBmp(int32_t width, int32_t height, int bits, const std::string& rows) {
    return "BM"s + Little(0, 8) + Little(54, 4) + Little(40, 4) + Little(width, 4) + Little(height, 4) +
           Little(1, 2) + Little(bits, 2) + Little(0, 24) + rows;
}

TEST(ImageFile, ReadsEveryKindOfPng) {
    constexpr uint32_t red = 0xFFFF0000, blue = 0xFF0000FF, half = 0x80808080;
    const std::string pixel = "\x12\x34\x56\xFF";
    // The s suffix keeps zero bytes that would otherwise end a literal early. Of 16 bits only the
    // high byte counts, so 0x1299 becomes 0x12. In the row 0xA0 the leading bits 1, 0, 1 are
    // white, black and white, and in the 4 bit palette row 0x10 holds the indexes 1 and 0.
    const struct {
        const char* name;
        CPngFile file;
        Pixels pixels;
        bool hasAlpha;
    } cases[] = {
        {"colours with alpha, the first row on top",
         {2, 8, PNG_COLOR_TYPE_RGBA, {"\xFF\0\0\xFF\0\0\xFF\xFF"s, "\xFF\xFF\xFF\x80\x09\x09\x09\0"s}},
         {red, blue, half, 0},
         true},
        {"alpha without effect", {1, 8, PNG_COLOR_TYPE_RGBA, {"\xFF\0\0\xFF"s}}, {red}, false},
        {"colours", {2, 8, PNG_COLOR_TYPE_RGB, {"\xFF\0\0\0\0\xFF"s}}, {red, blue}, false},
        {"colours of 16 bits",
         {1, 16, PNG_COLOR_TYPE_RGB, {"\x12\x99\x34\x01\x56\xFF"s}},
         {0xFF123456},
         false},
        {"black and white",
         {3, 1, PNG_COLOR_TYPE_GRAY, {"\xA0"s}},
         {0xFFFFFFFF, 0xFF000000, 0xFFFFFFFF},
         false},
        {"greys with alpha", {1, 8, PNG_COLOR_TYPE_GA, {"\xFF\x80"s}}, {half}, true},
        {"palette",
         {2, 8, PNG_COLOR_TYPE_PALETTE, {"\1\0"s}, 0, {{255, 0, 0}, {0, 0, 255}}},
         {blue, red},
         false},
        {"palette with alpha",
         {2, 4, PNG_COLOR_TYPE_PALETTE, {"\x10"s}, 0, {{255, 255, 255}, {0, 0, 255}}, "\x80"},
         {blue, half},
         true},
        {"interlaced",
         {3,
          8,
          PNG_COLOR_TYPE_RGBA,
          {pixel + pixel + "\0\0\0\0"s, pixel + pixel + pixel},
          PNG_INTERLACE_ADAM7},
         {0xFF123456, 0xFF123456, 0, 0xFF123456, 0xFF123456, 0xFF123456},
         true},
    };
    const CTestFolder folder;
    for (const auto& [name, file, pixels, hasAlpha] : cases) {
        // Each case overwrites the same file, so the loader must not return an earlier result. The
        // extension is in capitals to show that its case doesn't matter.
        const CLoadedImage loaded = LoadImageFile(folder.Write("Picture.PNG", file.GetBytes()).c_str());
        ASSERT_TRUE(loaded.image) << name;
        EXPECT_EQ(GetPixels(*loaded.image), pixels) << name;
        EXPECT_EQ(loaded.hasAlpha, hasAlpha) << name;
    }
}

TEST(ImageFile, ReadsBitmapFiles) {
    const CTestFolder folder;
    // A name without an extension is read as a bitmap file. The fourth byte of each row is
    // padding, and the first stored row is the bottom one, so it comes last in the result.
    CLoadedImage loaded = LoadImageFile(folder.Write("a", MakeBmp(1, 2, 24, "\1\2\3\0\4\5\6\0"s)).c_str());
    ASSERT_TRUE(loaded.image);
    EXPECT_EQ(GetPixels(*loaded.image), (Pixels{0xFF060504, 0xFF030201}));
    EXPECT_FALSE(loaded.hasAlpha);

    loaded = LoadImageFile(folder.Write("b.bmp", MakeBmp(2, 1, 32, "\xFF\xFF\xFF\x80\1\2\3\0"s)).c_str());
    ASSERT_TRUE(loaded.image);
    EXPECT_EQ(GetPixels(*loaded.image), (Pixels{0x80808080, 0}));
    EXPECT_TRUE(loaded.hasAlpha);
}

TEST(ImageFile, LoadPNGFileIgnoresTheExtension) {
    const CTestFolder folder;
    const std::string path =
        folder.Write("a.dat", CPngFile{1, 8, PNG_COLOR_TYPE_GA, {"\xFF\x80"}}.GetBytes());
    // The extension decides the format here, so a PNG under another name fails, while LoadPNGFile
    // doesn't look at it.
    EXPECT_FALSE(LoadImageFile(path.c_str()).image);
    const CLoadedImage loaded = LoadPNGFile(folder.At("A.DAT").c_str());
    ASSERT_TRUE(loaded.image);
    EXPECT_EQ(GetPixels(*loaded.image), Pixels{0x80808080});
    EXPECT_FALSE(LoadPNGFile(nullptr).image);
    EXPECT_FALSE(LoadBitmapFile(nullptr).image);
}

TEST(ImageFile, FindsFilesRegardlessOfCase) {
    const CTestFolder folder;
    folder.Write("Knob.bmp", MakeBmp(1, 1, 24, "\1\2\3\0"s));
    EXPECT_TRUE(LoadImageFile(folder.At("knob.BMP").c_str()).image);
}

TEST(ImageFile, RejectsDamagedFiles) {
    // Varied bytes hardly compress, so half of the file really lacks part of the picture.
    std::string noise;
    for (int i = 0; i < 40 * 40 * 3; i++)
        noise += static_cast<char>(i * i >> 3);
    CPngFile picture{40, 8, PNG_COLOR_TYPE_RGB, {}};
    for (size_t y = 0; y < 40; y++)
        picture.rows.push_back(noise.substr(y * 120, 120));
    const std::string whole = picture.GetBytes();
    // Sets the width and height to a million pixels, and corrects the checksum, which libpng tests first.
    std::string huge = CPngFile{1, 8, PNG_COLOR_TYPE_RGBA, {"abcd"}}.GetBytes();
    // Width and height follow the 8 byte signature, the chunk's length and its type, at 16 and 20.
    // 0x000F4240 is one million.
    huge.replace(16, 8, "\0\x0F\x42\x40\0\x0F\x42\x40"s);
    // The checksum covers the chunk's type and its 13 bytes of data, 17 bytes from position 12,
    // and is stored at 29 with the highest byte first.
    const uLong sum = crc32(0, reinterpret_cast<const Bytef*>(huge.data()) + 12, 17);
    for (size_t i = 0; i < 4; i++)
        huge[29 + i] = static_cast<char>(sum >> (24 - 8 * i));
    // 8200 pixels of one bit fill 1025 bytes. Loaded with 4 bytes per pixel, the picture would
    // take 8200 * 8200 * 4, about 269 million bytes.
    const CPngFile vast{8200, 1, PNG_COLOR_TYPE_GRAY, std::vector(8200, std::string(1025, '\0'))};

    // The bitmap sizes aim at integer overflow: a row of 0x40000001 pixels takes 0x100000004
    // bytes, which is just 4 if cut to 32 bits, and INT32_MIN has no positive counterpart as an
    // int32_t.
    const struct {
        const char* name;
        std::string content;
    } cases[] = {
        {"empty.png", ""},
        {"header.png", whole.substr(0, 30)},
        {"half.png", whole.substr(0, whole.size() / 2)},
        {"huge.png", huge},
        {"vast.png", vast.GetBytes()}, // a small file with a huge picture
        {"other.png", MakeBmp(1, 1, 24, "\1\2\3\0"s)},
        {"empty.bmp", ""},
        {"half.bmp", MakeBmp(100, 100, 24, "\1\2\3\0"s)},
        {"huge.bmp", MakeBmp(0x40000001, 4, 32, "\1\2\3\0"s)},
        {"high.bmp", MakeBmp(1, INT32_MIN, 32, "\1\2\3\0"s)},
        {"png.bmp", whole},
    };
    const CTestFolder folder;
    for (const auto& [name, content] : cases)
        EXPECT_FALSE(LoadImageFile(folder.Write(name, content).c_str()).image) << name;
    EXPECT_FALSE(LoadImageFile(folder.At("missing.png").c_str()).image);
    EXPECT_FALSE(LoadImageFile("").image);
    EXPECT_FALSE(LoadImageFile(nullptr).image);
}

TEST(ImageFile, HalfTransparentPixelsAreMixedWithTheBackground) {
    const CTestFolder folder;
    const CPngFile file{1, 8, PNG_COLOR_TYPE_RGBA, {"\xFF\xFF\xFF\x80"}};
    const CLoadedImage loaded = LoadImageFile(folder.Write("a.png", file.GetBytes()).c_str());
    ASSERT_TRUE(loaded.image);
    CTestBitmap target(2, 1, 0xFF0000FF);
    // The red channel becomes 128 + 0, and the blue one 128 + 255 * 127 / 255 = 255. Had the
    // colour not been premultiplied, red would reach 255 as well.
    DrawImageBlendedAt(*loaded.image, *target.surface, {}, 255);
    const uint32_t pixel = target.At(0, 0);
    EXPECT_EQ(pixel >> 24, 0xFF);
    EXPECT_NEAR(pixel >> 16 & 0xFF, 128, 1);
    EXPECT_NEAR(pixel >> 8 & 0xFF, 128, 1);
    EXPECT_NEAR(pixel & 0xFF, 255, 1);

    CTestBitmap black(1, 1, 0xFF000000);
    // An opaque pixel drawn with a constant alpha of 128 must give the same half mixture as alpha
    // stored in the pixel.
    DrawImageBlendedAt(*MakeImage(1, {0xFFFFFFFF}), *black.surface, {}, 128);
    EXPECT_NEAR(black.At(0, 0) & 0xFF, 128, 1);
}

} // namespace
} // namespace Ardel::Graphics
