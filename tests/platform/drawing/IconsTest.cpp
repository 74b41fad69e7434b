/*
 * Checks loading of bitmaps and cursors from files, and the system's cursors and icons. The files
 * are built byte by byte: Number writes the fields, the header functions and Bmp or Cursor join
 * them, and the result goes to a test folder, since the loaders take paths. Loaded bitmaps are
 * copied to a canvas and compared as letters, whatever their depth. Cursors are looked up with
 * FindIcon, whose pixels run from the top row down and are premultiplied by alpha.
 */
#include "tests/platform/drawing/Canvas.h"

#include "platform/drawing/Icons.h"
#include "platform/drawing/WindowSurface.h"
#include "tests/TestFolder.h"

#include <gtest/gtest.h>

namespace {

using Bytes = std::string;

// Writes the lowest byte first, as these files need it: Number(0xFF0000, 3) is 00 00 FF, so blue,
// green, red. Sizes above 4 add zero bytes, so Number(0, 12) can fill several unused fields at
// once.
Bytes Number(uint32_t value, int size) {
    Bytes bytes;
    for (; size > 0; size--, value >>= 8)
        bytes += static_cast<char>(value);
    return bytes;
}

// The 40-byte header. A negative height, which marks rows stored from the top down, keeps its bits
// in the cast. The twelve zeros are the image size and the resolution.
Bytes Header(int width, int height, int bits, int compression = 0, int colors = 0) {
    return Number(40, 4) + Number(static_cast<uint32_t>(width), 4) +
           Number(static_cast<uint32_t>(height), 4) + Number(1, 2) + Number(static_cast<uint32_t>(bits), 2) +
           Number(static_cast<uint32_t>(compression), 4) + Number(0, 12) +
           Number(static_cast<uint32_t>(colors), 4) + Number(0, 4);
}

// The old 12-byte header has 16-bit sizes and no fields for compression or the number of colours.
// Its palette entries have three bytes instead of four.
Bytes ShortHeader(int width, int height, int bits) {
    return Number(12, 4) + Number(static_cast<uint32_t>(width), 2) +
           Number(static_cast<uint32_t>(height), 2) + Number(1, 2) + Number(static_cast<uint32_t>(bits), 2);
}

Bytes Bmp(const Bytes& header, const Bytes& colors, const Bytes& rows) {
    // The pixels follow the 14 bytes of the file header, the info header and the palette: 14 + 40
    // + 8 = 62 for two colours.
    const size_t offset = 14 + header.size() + colors.size();
    return "BM" + Number(0, 8) + Number(static_cast<uint32_t>(offset), 4) + header + colors + rows;
}

const Bytes redGreen = Number(0xFF0000, 4) + Number(0x00FF00, 4);
const Bytes shortRedGreen = Number(0xFF0000, 3) + Number(0x00FF00, 3);

HBITMAP Load(const Bytes& bytes) {
    const CTestFolder folder;
    return static_cast<HBITMAP>(LoadImageA(nullptr, folder.Write("picture", bytes).c_str(), IMAGE_BITMAP, 0,
                                           0, LR_LOADFROMFILE | LR_CREATEDIBSECTION | LR_DEFAULTSIZE));
}

Picture GetPicture(HBITMAP bitmap) {
    BITMAP about{};
    GetObjectA(bitmap, sizeof about, &about);
    Canvas canvas(about.bmWidth, about.bmHeight);
    const HDC dc = CreateCompatibleDC(nullptr);
    SelectObject(dc, bitmap);
    BitBlt(canvas.dc, 0, 0, canvas.width, canvas.height, dc, 0, 0, SRCCOPY);
    DeleteDC(dc);
    return canvas.GetPicture();
}

// A cursor file with one picture of 8 x 2 pixels, and the hot spot at (3, 1).
Bytes Cursor(const Bytes& picture) {
    // The picture starts at 22, after 6 bytes of file header and 16 for the entry. Its own header
    // gives a height of 4 instead of 2, because the mask's rows follow the colour rows.
    return Number(0, 2) + Number(2, 2) + Number(1, 2) + Number(8 | 2 << 8, 4) + Number(3, 2) + Number(1, 2) +
           Number(static_cast<uint32_t>(picture.size()), 4) + Number(22, 4) + picture;
}

} // namespace

TEST(LoadImage, FailsWithoutARegularFile) {
    const CTestFolder folder;
    // /dev/zero can be opened but has no end, so a loader that reads up to the end would never
    // return.
    for (const std::string& path :
         {std::string(), folder.At(""), folder.At("missing"), std::string("/dev/zero")}) {
        EXPECT_EQ(LoadImageA(nullptr, path.c_str(), IMAGE_BITMAP, 0, 0, LR_LOADFROMFILE), nullptr) << path;
        EXPECT_EQ(LoadCursorFromFileA(path.c_str()), nullptr) << path;
    }
}

TEST(LoadImage, ReadsBitmapsOfEveryDepth) {
    // Apart from the top-down case, the bottom row comes first, so the data starts with green,
    // red. Rows are padded to four bytes. In the 1-bit file, 0x80 gives the colours 1, 0, and 0x40
    // gives 0, 1 for the top row.
    const struct {
        const char* name;
        Bytes file;
        int bits;
    } cases[]{
        {"1 bit", Bmp(Header(2, 2, 1), redGreen, Bytes("\x80\0\0\0\x40\0\0\0", 8)), 1},
        {"4 bits", Bmp(Header(2, 2, 4, 0, 2), redGreen, Bytes("\x10\0\0\0\x01\0\0\0", 8)), 4},
        {"8 bits", Bmp(Header(2, 2, 8, 0, 2), redGreen, Bytes("\1\0\0\0\0\1\0\0", 8)), 8},
        {"16 bits", Bmp(Header(2, 2, 16), "", Bytes("\xE0\x03\0\x7C\0\x7C\xE0\x03", 8)), 16},
        {"565",
         Bmp(Header(2, 2, 16, 3), Number(0xF800, 4) + Number(0x7E0, 4) + Number(0x1F, 4),
             Bytes("\xE0\x07\0\xF8\0\xF8\xE0\x07", 8)),
         16},
        {"24 bits", Bmp(Header(2, 2, 24), "", Bytes("\0\xFF\0\0\0\xFF\0\0\0\0\xFF\0\xFF\0\0\0", 16)), 24},
        {"32 bits",
         Bmp(Header(2, 2, 32), "",
             Number(0xFF00, 4) + Number(0xFF0000, 4) + Number(0x12FF0000, 4) + Number(0xFF00, 4)),
         32},
        {"top down",
         Bmp(Header(2, -2, 32), "",
             Number(0x12FF0000, 4) + Number(0xFF00, 4) + Number(0xFF00, 4) + Number(0xFF0000, 4)),
         32},
        {"short header, 1 bit", Bmp(ShortHeader(2, 2, 1), shortRedGreen, Bytes("\x80\0\0\0\x40\0\0\0", 8)),
         1},
        {"short header, 4 bits, few colours",
         Bmp(ShortHeader(2, 2, 4), shortRedGreen, Bytes("\x10\0\0\0\x01\0\0\0", 8)), 4},
        {"short header, 8 bits",
         Bmp(ShortHeader(2, 2, 8), shortRedGreen + Bytes(254 * 3, '\0'), Bytes("\1\0\0\0\0\1\0\0", 8)), 8},
        {"short header, 24 bits",
         Bmp(ShortHeader(2, 2, 24), "", Bytes("\0\xFF\0\0\0\xFF\0\0\0\0\xFF\0\xFF\0\0\0", 16)), 24},
    };
    for (const auto& c : cases) {
        const Owned bitmap(Load(c.file));
        BITMAP about{};
        ASSERT_NE(GetObjectA(bitmap, sizeof about, &about), 0) << c.name;
        EXPECT_EQ(about.bmBitsPixel, c.bits) << c.name;
        // Pixel 2 in memory is the top left one, as the rows in memory run from the bottom up. The
        // top-down file must give the same, and the unused alpha byte is kept.
        if (c.bits == 32) {
            EXPECT_EQ(static_cast<uint32_t*>(about.bmBits)[2], 0x12FF0000u) << c.name;
        }
        EXPECT_EQ(GetPicture(bitmap), (Picture{"RG", "GR"})) << c.name;
    }
}

TEST(LoadImage, DecodesRunLengths) {
    // A pair is a count and a colour. After a 0 comes 0 for the end of the row, 1 for the end of
    // the picture, 2 for a jump right and up, or a count of at least 3 single pixels, padded to
    // two bytes. In the 8-bit case, the top row is one green pixel, a jump by 2 and two blue
    // pixels; the skipped ones have colour 0, red. With 4 bits, two colours alternate: 5 and 0x12
    // give GBGBG.
    const struct {
        const char* name;
        int bits;
        Bytes runs; // the bottom row comes first
        Picture picture;
    } cases[]{
        {"8 bits",
         8,
         Bytes("\5\1\0\0"
               "\0\3\0\1\2\0\2\3\0\0"
               "\1\1\0\2\2\0\2\2\0\1",
               24),
         {"GRRBB", "RGBWW", "GGGGG"}},
        {"4 bits",
         4,
         Bytes("\5\x12\0\0"
               "\0\5\x01\x23\x10\0\0\0"
               "\1\x30\0\4\x12\x03\0\1",
               20),
         {"WGBRW", "RGBWG", "GBGBG"}},
        {"no end mark", 8, Bytes("\5\1\0\0\5\2\0\0\5\3", 10), {"WWWWW", "BBBBB", "GGGGG"}},
        {"an early end", 8, Bytes("\2\1\0\1\5\3", 6), {"RRRRR", "RRRRR", "GGRRR"}},
        {"past the right edge",
         4,
         Bytes("\xFF\x11\0\0"
               "\0\7\x22\x22\x22\x22\0\0"
               "\0\2\xFF\0\2\x33\0\1",
               20),
         {"RRRRR", "BBBBB", "GGGGG"}},
        {"past the top", 8, Bytes("\5\1\0\2\0\xFF\5\2\0\1", 10), {"RRRRR", "RRRRR", "GGGGG"}},
    };
    const Bytes colors = redGreen + Number(0x0000FF, 4) + Number(0xFFFFFF, 4);
    for (const auto& c : cases) {
        const Owned bitmap(Load(Bmp(Header(5, 3, c.bits, c.bits == 8 ? 1 : 2, 4), colors, c.runs)));
        EXPECT_EQ(GetPicture(bitmap), c.picture) << c.name;
    }
}

TEST(LoadImage, RejectsDamagedFiles) {
    const Bytes good = Bmp(Header(2, 2, 24), "", Bytes(16, '\0'));
    const struct {
        const char* name;
        Bytes file;
    } cases[]{
        {"empty", ""},
        {"text", "BM is how this text starts, and it goes on for more than a header's length."},
        {"cut rows", good.substr(0, good.size() - 1)},
        {"cut header", good.substr(0, 30)},
        {"cut palette", Bmp(Header(1, 1, 8), "", "").substr(0, 60)},
        {"huge", Bmp(Header(0x7FFFFFFF, 0x7FFFFFFF, 32), "", Bytes(16, '\0'))},
        {"lowest height", Bmp(Header(1, INT32_MIN, 32), "", Bytes(16, '\0'))},
        {"no width", Bmp(Header(0, 2, 24), "", Bytes(16, '\0'))},
        {"colours without end", Bmp(Header(2, 2, 24, 0, -1), "", Bytes(16, '\0'))},
        {"unknown packing", Bmp(Header(2, 2, 24, 4), "", Bytes(16, '\0'))},
        {"cut short header", Bmp(ShortHeader(2, 2, 24), "", "").substr(0, 25)},
        {"cut runs", Bmp(Header(2, 2, 8, 1, 2), redGreen, Bytes("\2\1\0\0\1\1", 6))},
        {"a cut run", Bmp(Header(2, 2, 8, 1, 2), redGreen, Bytes("\2\1\0\0\0\3\1\1", 8))},
        {"a cut jump", Bmp(Header(2, 2, 8, 1, 2), redGreen, Bytes("\2\1\0\2\1", 5))},
        {"runs from the top", Bmp(Header(2, -2, 8, 1, 2), redGreen, Bytes("\0\1", 2))},
        {"runs of another depth", Bmp(Header(2, 2, 8, 2, 2), redGreen, Bytes("\0\1", 2))},
        {"vast, yet small as a file", Bmp(Header(8192, 8193, 8, 1, 2), redGreen, Bytes("\0\1", 2))},
    };
    // The undamaged file must load, or the failures below would prove nothing.
    EXPECT_TRUE(DeleteObject(Load(good)));
    // Some sizes test the arithmetic: INT32_MIN has no positive counterpart in 32 bits, and 8192 x
    // 8193 pixels would need more than 67 million bytes for a file of 64.
    for (const auto& c : cases)
        EXPECT_EQ(Load(c.file), nullptr) << c.name;
    EXPECT_EQ(LoadImageA(nullptr, "/no/such/file.bmp", IMAGE_BITMAP, 0, 0, LR_LOADFROMFILE), nullptr);
    EXPECT_EQ(LoadImageA(nullptr, nullptr, IMAGE_BITMAP, 0, 0, LR_LOADFROMFILE), nullptr);
}

TEST(Cursors, UseTheirMaskForTransparency) {
    const Bytes colors = Number(0, 4) + Number(0xFFFFFF, 4);
    // The bottom row comes first, and is transparent. The top row has two white and two black pixels.
    const Bytes file =
        Cursor(Header(8, 4, 1) + colors + Bytes("\0\0\0\0\xC0\0\0\0", 8) + Bytes("\xFF\0\0\0\x0F\0\0\0", 8));
    const CTestFolder folder;
    const HCURSOR cursor = LoadCursorFromFileA(folder.Write("cursor", file).c_str());
    const auto image = FindIcon(cursor);
    ASSERT_TRUE(image);
    EXPECT_EQ(image->size.cx, 8);
    EXPECT_EQ(image->size.cy, 2);
    EXPECT_EQ(image->hotSpot.x, 3);
    EXPECT_EQ(image->hotSpot.y, 1);
    const uint32_t w = 0xFFFFFFFF, b = 0xFF000000;
    // In the mask, 1 is transparent: 0xC0 makes the first two pixels white, and 0x0F hides the
    // last four.
    EXPECT_EQ(image->pixels, (std::vector<uint32_t>{w, w, b, b, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}));
    EXPECT_TRUE(DestroyCursor(cursor));
    EXPECT_FALSE(DestroyCursor(cursor));
    EXPECT_FALSE(FindIcon(cursor));
    // Each shorter beginning of the file must be refused, even if only the last padding byte is
    // missing.
    for (size_t length = 0; length < file.size(); length++)
        EXPECT_EQ(LoadCursorFromFileA(folder.Write("cut", file.substr(0, length)).c_str()), nullptr)
            << length;
}

TEST(Cursors, UseTheAlphaChannelOf32BitImages) {
    Bytes rows;
    // Pixel 8 is the first of the second stored row, so it's the top left one. Its red is
    // multiplied by its alpha: 255 * 0x80 / 255 = 0x80. The mask is all zeros, which alone would
    // make the other pixels opaque.
    for (int i = 0; i < 16; i++)
        rows += Number(i == 8 ? 0x80FF0000 : 0, 4);
    const CTestFolder folder;
    const std::string path = folder.Write("cursor", Cursor(Header(8, 4, 32) + rows + Bytes(8, '\0')));
    const auto cursor = static_cast<HCURSOR>(
        LoadImageA(nullptr, path.c_str(), IMAGE_CURSOR, 0, 0, LR_LOADFROMFILE | LR_DEFAULTSIZE));
    const auto image = FindIcon(cursor);
    ASSERT_TRUE(image);
    EXPECT_EQ(image->pixels[0], 0x80800000u);
    EXPECT_EQ(image->pixels[1], 0u);
    DestroyCursor(cursor);
}

TEST(Cursors, AreSharedIfTheyBelongToTheSystem) {
    const HCURSOR arrow = LoadCursorA(nullptr, IDC_ARROW);
    ASSERT_NE(arrow, nullptr);
    EXPECT_EQ(FindIcon(arrow)->standard, 32512);
    // System cursors are shared: loading one again returns the same handle, and destroying it
    // fails.
    EXPECT_FALSE(DestroyCursor(arrow));
    EXPECT_EQ(LoadCursorA(nullptr, IDC_ARROW), arrow);
    EXPECT_NE(LoadCursorA(nullptr, IDC_IBEAM), LoadIconA(nullptr, IDI_HAND)); // they have the same number
    EXPECT_EQ(LoadCursorA(nullptr, MAKEINTRESOURCEA(1)), nullptr);
    EXPECT_EQ(LoadCursorA(nullptr, "MYCURSOR"), nullptr);
}

TEST(Icons, DrawWithSoftEdges) {
    Canvas canvas(34, 34);
    canvas.Clear(0xFFFFFFFF);
    for (const char* name : {IDI_HAND, IDI_QUESTION, IDI_EXCLAMATION, IDI_ASTERISK}) {
        const HICON icon = LoadIconA(nullptr, name);
        EXPECT_TRUE(DrawIcon(canvas.dc, 1, 1, icon));
        EXPECT_EQ(canvas.At(0, 0), 0xFFFFFFFF);
        EXPECT_EQ(canvas.At(1, 1), 0xFFFFFFFF); // the icon's corners are transparent
        EXPECT_EQ(LoadIconA(nullptr, name), icon);
    }
    DrawIcon(canvas.dc, 1, 1, LoadIconA(nullptr, IDI_HAND));
    EXPECT_EQ(canvas.At(17, 17), 0xFFFFFFFF); // the white cross in the middle of the icon
    EXPECT_EQ(GetPixel(canvas.dc, 17, 6), RGB(0xC9, 0x34, 0x34));
    EXPECT_FALSE(DrawIcon(canvas.dc, 0, 0, nullptr));

    canvas.Clear(0xFFFFFFFF);
    DrawIcon(canvas.dc, 1, 1, LoadIconA(nullptr, IDI_EXCLAMATION)); // a triangle with one corner at the top
    // Both points are 5 pixels from the left edge of the icon: near the top that is outside the
    // triangle, near the bottom inside.
    EXPECT_EQ(canvas.At(6, 6), 0xFFFFFFFF);
    EXPECT_EQ(canvas.At(6, 28), 0xFFF2B92B);
}
