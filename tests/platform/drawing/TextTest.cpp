/*
 * Tests how text is measured, laid out and drawn, and how fonts are chosen, added and removed.
 * Most tests select a font into the fixture's canvas, draw or measure, and compare pictures,
 * bounding boxes or sizes with each other rather than with stored images, so they depend little on
 * the exact shapes of glyphs. An opaque red background makes the whole cell of a text visible
 * where its box matters. Fonts made inside a test are mostly deselected before they are deleted,
 * by selecting the fixture's own font again. Tests of private fonts write a renamed copy of an
 * installed font to a temporary folder, and are skipped if that font is missing.
 */
#include "tests/platform/drawing/Canvas.h"

#include "platform/drawing/WindowSurface.h"
#include "tests/TestFolder.h"

#include <algorithm>
#include <cstring>
#include <gtest/gtest.h>
#include <list>

extern "C" size_t __sanitizer_get_current_allocated_bytes(); // g++ has no header for this function

namespace {

// A positive height is that of the whole line, a negative one the size of the font itself. Angles
// are in tenths of a degree. The default quality has no smoothing, so glyph pixels have the plain
// text colour. The face name must fit into the 32 characters of lfFaceName, including its final
// zero, and the caller has to delete the font.
HFONT MakeFont(int height, const char* face = "DejaVu Sans", int angle = 0,
               BYTE quality = NONANTIALIASED_QUALITY) {
    LOGFONTA font{};
    font.lfHeight = height;
    font.lfWeight = FW_NORMAL;
    font.lfEscapement = font.lfOrientation = angle;
    font.lfQuality = quality;
    std::strcpy(font.lfFaceName, face);
    return CreateFontIndirectA(&font);
}

// Measures with the font that is selected in the DC at the moment, so select it first.
SIZE Measure(HDC dc, const char* text) {
    SIZE size{};
    GetTextExtentPoint32A(dc, text, static_cast<int>(std::strlen(text)), &size);
    return size;
}

// Returns the smallest rectangle that contains all pixels that are not black.
RECT Drawn(const Canvas& canvas) {
    // The box starts inside out, so the first pixel found sets all four sides. Right and bottom
    // are exclusive. On a black canvas the box stays as it is here, with 0 at the right, which
    // BreaksIntoLines relies on for an empty text.
    RECT box{canvas.width, canvas.height, 0, 0};
    const Picture picture = canvas.GetPicture();
    for (int y = 0; y < canvas.height; y++)
        for (int x = 0; x < canvas.width; x++)
            if (picture[static_cast<size_t>(y)][static_cast<size_t>(x)] != '.')
                box = {std::min(box.left, x), std::min(box.top, y), std::max(box.right, x + 1),
                       std::max(box.bottom, y + 1)};
    return box;
}

// Returns the file of DejaVu Sans Mono with another font name, "Qxjavu Sans Mono", which no installed font
// has. Returns an empty string if the original isn't installed.
std::string ReadPrivateFont() {
    std::ifstream original("/usr/share/fonts/truetype/dejavu/DejaVuSansMono.ttf", std::ios::binary);
    std::string bytes(std::istreambuf_iterator<char>(original), {});
    // The names must have the same length, because a font file refers to its tables by their
    // offsets and these would no longer fit if bytes moved.
    const auto rename = [&bytes](const std::string& from, const std::string& to) {
        for (size_t at = 0; (at = bytes.find(from, at)) != std::string::npos; at += to.size())
            bytes.replace(at, from.size(), to);
    };
    rename("DejaVu", "Qxjavu");
    // Names are also stored as UTF-16 with the high byte first. The explicit length of 12 is
    // needed because the strings contain zeros and would otherwise end at once.
    rename(std::string("\0D\0e\0j\0a\0V\0u", 12), std::string("\0Q\0x\0j\0a\0v\0u", 12));
    return bytes;
}

// Gives each test a canvas with a 14 pixel font, white text and a transparent background. The font
// is declared before the canvas, so it is created first and deleted only after the canvas is gone.
class DrawnText : public testing::Test {
protected:
    DrawnText() : canvas(120, 80) {
        IgnoreFontSettings();
        SelectObject(canvas.dc, font);
        SetTextColor(canvas.dc, white);
        SetBkMode(canvas.dc, TRANSPARENT);
    }
    Picture DrawWithFace(const char* face, const char* text) {
        const Owned made(MakeFont(14, face));
        SelectObject(canvas.dc, made);
        canvas.Clear(0);
        TextOutA(canvas.dc, 5, 5, text, static_cast<int>(std::strlen(text)));
        // The fixture's font goes back in before the end of the method deletes the temporary one.
        // Callers can rely on it being selected afterwards.
        SelectObject(canvas.dc, font);
        return canvas.GetPicture();
    }

    const Owned<HFONT> font{MakeFont(14)};
    Canvas canvas;
};

} // namespace

TEST_F(DrawnText, DrawsItsGlyphsInTheCell) {
    Canvas small(9, 14);
    SelectObject(small.dc, font);
    SetBkMode(small.dc, TRANSPARENT);
    SetTextColor(small.dc, white);
    TextOutA(small.dc, 0, 0, "E", 1);
    // The canvas is exactly one line high: two empty rows, nine for the capital and three for
    // descenders make 14.
    EXPECT_EQ(small.GetPicture(), (Picture{".........", ".........", ".WWWWWW..", ".W.......", ".W.......",
                                           ".W.......", ".WWWWWW..", ".W.......", ".W.......", ".W.......",
                                           ".WWWWWW..", ".........", ".........", "........."}));
}

TEST_F(DrawnText, StaysInsideItsLine) {
    for (const BYTE quality : {NONANTIALIASED_QUALITY, ANTIALIASED_QUALITY, CLEARTYPE_QUALITY}) {
        for (int size = 8; size <= 24; size++) {
            const Owned made(MakeFont(-size, "DejaVu Sans", 0, quality));
            SelectObject(canvas.dc, made);
            canvas.Clear(0);
            // Accents above and below capitals and the descenders of small letters reach furthest
            // out of a line.
            const std::string text = "ÖÅŞ_gj";
            constexpr int top = 20;
            TextOutA(canvas.dc, 5, top, text.c_str(), static_cast<int>(text.size()));
            const int bottom = top + static_cast<int>(Measure(canvas.dc, text.c_str()).cy);
            uint32_t brightest = 0;
            // Rows inside the line are skipped, so just the space above and below it is examined.
            for (int y = 0; y < canvas.height; y++)
                for (int x = 0; x < canvas.width && (y < top || y >= bottom); x++)
                    brightest = std::max(brightest, canvas.At(x, y) & 0xFF);
            EXPECT_LE(brightest, 255u / 4) << "only a faint edge may be outside the line at size " << size;
            SelectObject(canvas.dc, font);
        }
    }
}

TEST_F(DrawnText, IsAsWideAsItsPartsTogether) {
    const SIZE a = Measure(canvas.dc, "Chorus"), b = Measure(canvas.dc, " depth"),
               both = Measure(canvas.dc, "Chorus depth");
    // This holds because each glyph's width is a whole number of pixels in this quality, so no
    // rounding depends on where a text is split.
    EXPECT_EQ(a.cx + b.cx, both.cx);
    EXPECT_EQ(both.cy, 14);
    EXPECT_EQ(Measure(canvas.dc, "").cx, 0);
    EXPECT_EQ(Measure(canvas.dc, "").cy, 0);
    // These two bytes are "ü" in UTF-8. Read as two characters, they would be wider than one "u".
    EXPECT_EQ(Measure(canvas.dc, "\xC3\xBC").cx, Measure(canvas.dc, "u").cx);
    EXPECT_EQ(Measure(canvas.dc, "\xFC").cx,
              Measure(canvas.dc, "\xC3\xBC").cx); // bytes that aren't valid UTF-8 are read as Latin-1
    // A sequence that breaks off in the middle must still give some width.
    EXPECT_GT(Measure(canvas.dc, "\xF0\x9F\xC3").cx, 0);
    // At 90 degrees the size is still given along the text: cx is its length and cy the line
    // height, not the box on the screen.
    const Owned turned(MakeFont(14, "DejaVu Sans", 900));
    SelectObject(canvas.dc, turned);
    EXPECT_NEAR(Measure(canvas.dc, "Chorus").cx, a.cx, 3); // rotated glyphs aren't fitted to whole pixels
    EXPECT_EQ(Measure(canvas.dc, "Chorus").cy, 14);
}

// With ClearType, glyphs can begin between two pixels. So their widths needn't be rounded.
TEST_F(DrawnText, IsAsWideAsDesignedWithClearType) {
    const Owned fine(MakeFont(14, "DejaVu Sans", 0, CLEARTYPE_QUALITY));
    SelectObject(canvas.dc, fine);
    const int one = Measure(canvas.dc, "i").cx, twenty = Measure(canvas.dc, "iiiiiiiiiiiiiiiiiiii").cx;
    // The width of the whole text is rounded up once, not per letter. If an "i" took 3.3 pixels,
    // one would measure 4 and twenty 66, which lies between 20 * 3 and 20 * 4.
    EXPECT_LT(twenty, 20 * one);
    EXPECT_GT(twenty, 20 * (one - 1));
    SetBkMode(canvas.dc, TRANSPARENT);
    canvas.Clear(0);
    TextOutA(canvas.dc, 10, 10, "iiiiiiiiiiiiiiiiiiii", 20);
    const RECT box = Drawn(canvas);
    EXPECT_GE(box.left, 10);
    EXPECT_LE(box.right, 10 + twenty);
    EXPECT_GT(box.right, 10 + twenty - one);
    // Digits share one width, so numbers of the same form stay equally wide when their digits
    // change.
    for (const char* const number : {"0.00", "1.11", "7.47"})
        EXPECT_EQ(Measure(canvas.dc, number).cx, Measure(canvas.dc, "8.88").cx) << number;
}

TEST_F(DrawnText, ClearsTheAlphaOfEveryPixelItTouches) {
    // The canvas starts opaque, so a zero alpha marks the pixels that text has written. Shapes do
    // the opposite and leave their pixels opaque.
    canvas.Clear(0xFF000000);
    const Owned smooth(MakeFont(14, "DejaVu Sans", 0, ANTIALIASED_QUALITY));
    SelectObject(canvas.dc, smooth);
    TextOutA(canvas.dc, 10, 10, "Wave", 4);
    int touched = 0, partly = 0;
    for (int y = 0; y < 80; y++)
        for (int x = 0; x < 120; x++) {
            const uint32_t pixel = canvas.At(x, y);
            touched += pixel >> 24 == 0;
            // Counts pixels that were changed but aren't fully white, which are the smoothed
            // edges. Without them, the test would not show that blended pixels lose their alpha
            // too.
            partly += pixel != 0xFF000000 && (pixel & 0xFF) < 0xFF;
            // Black pixels must keep their alpha, and coloured ones must have lost it.
            EXPECT_EQ(pixel >> 24 == 0, (pixel & 0xFFFFFF) != 0);
        }
    EXPECT_GT(touched, 40);
    EXPECT_GT(partly, 10);

    SetBkMode(canvas.dc, OPAQUE);
    SetBkColor(canvas.dc, red);
    canvas.Clear(0xFF000000);
    // Spaces have no glyph pixels, so everything that appears is the background, which must fill
    // the measured box exactly.
    TextOutA(canvas.dc, 10, 10, "  ", 2);
    const SIZE size = Measure(canvas.dc, "  ");
    const RECT box = Drawn(canvas);
    EXPECT_EQ(box.left, 10);
    EXPECT_EQ(box.top, 10);
    EXPECT_EQ(box.right, 10 + size.cx);
    EXPECT_EQ(box.bottom, 10 + size.cy);
    EXPECT_EQ(canvas.At(10, 10), 0x00FF0000u);
}

TEST_F(DrawnText, RotatesAroundItsTopLeftCorner) {
    SetBkMode(canvas.dc, OPAQUE);
    SetBkColor(canvas.dc, red);
    const struct {
        int angle;
        // Turning is anticlockwise. At 900 the text runs upwards from (60, 40): its line height
        // extends to the right, from 60 to 74, and its width upwards, from 40 to 40 - width. In
        // units, that is {0, -1, 1, 0}.
        RECT cell; // the rectangle that the text covers, in units of its own width and height
    } cases[]{{0, {0, 0, 1, 1}}, {900, {0, -1, 1, 0}}, {1800, {-1, -1, 0, 0}}, {2700, {-1, 0, 0, 1}}};
    for (const auto& c : cases) {
        canvas.Clear(0);
        const Owned turned(MakeFont(14, "DejaVu Sans", c.angle));
        SelectObject(canvas.dc, turned);
        const int width = Measure(canvas.dc, "Turn").cx;
        // True for 900 and 2700, where width and line height change places on the screen.
        const bool upright = c.angle % 1800 != 0;
        const int dx = upright ? 14 : width, dy = upright ? width : 14;
        TextOutA(canvas.dc, 60, 40, "Turn", 4);
        const RECT box = Drawn(canvas);
        EXPECT_EQ(box.left, 60 + c.cell.left * dx) << c.angle;
        EXPECT_EQ(box.top, 40 + c.cell.top * dy) << c.angle;
        EXPECT_EQ(box.right, 60 + c.cell.right * dx) << c.angle;
        EXPECT_EQ(box.bottom, 40 + c.cell.bottom * dy) << c.angle;
        SelectObject(canvas.dc, font);
    }
}

TEST_F(DrawnText, IsAlignedAndClippedInARectangle) {
    SetBkMode(canvas.dc, OPAQUE);
    SetBkColor(canvas.dc, red);
    const int width = Measure(canvas.dc, "abc").cx;
    const struct {
        UINT format;
        // Where the text's top left corner is expected. The area is 91 by 41 pixels, so the
        // vertical centre is 10 + 20 - 7 = 23, and the bottom line starts at 51 - 14 = 37.
        int x, y;
    } cases[]{
        {DT_SINGLELINE, 10, 10},
        {DT_SINGLELINE | DT_CENTER | DT_VCENTER, (10 + 101 - width) / 2, 10 + 41 / 2 - 7},
        {DT_SINGLELINE | DT_RIGHT | DT_BOTTOM, 101 - width, 51 - 14},
        {DT_CENTER | DT_VCENTER, (10 + 101 - width) / 2, 10}, // several lines start at the top
    };
    for (const auto& c : cases) {
        canvas.Clear(0);
        RECT area{10, 10, 101, 51};
        DrawTextA(canvas.dc, "abc", -1, &area, c.format);
        const RECT box = Drawn(canvas);
        EXPECT_EQ(box.left, c.x) << c.format;
        EXPECT_EQ(box.top, c.y) << c.format;
        EXPECT_EQ(box.right, c.x + width) << c.format;
    }
    // Centred text must not move when only a part of it is repainted. Here, its middle is left of that part.
    for (const int room : {100, 101}) {
        // One of the two rooms leaves an odd rest beside the text. There, rounding down and
        // rounding towards zero differ once the moved origin makes positions negative, and the
        // text would jump by a pixel.
        const int end = (room - width) / 2 + width;
        canvas.Clear(0);
        OffsetViewportOrgEx(canvas.dc, -60, 0, nullptr);
        RECT area{0, 0, room, 41};
        DrawTextA(canvas.dc, "abc", -1, &area, DT_SINGLELINE | DT_CENTER);
        // The offset is relative, so the opposite one restores the origin for the next round.
        OffsetViewportOrgEx(canvas.dc, 60, 0, nullptr);
        EXPECT_EQ(Drawn(canvas).right, end - 60) << room;
    }

    canvas.Clear(0);
    // The text is larger than this area in both directions, so the box that appears is the clip
    // itself. With the origin moved by 5, columns 50 to 60 become 55 to 65.
    RECT narrow{50, 20, 60, 25};
    OffsetViewportOrgEx(canvas.dc, 5, 0, nullptr);
    DrawTextA(canvas.dc, "wide text", -1, &narrow, DT_SINGLELINE | DT_CENTER);
    const RECT box = Drawn(canvas);
    EXPECT_EQ(box.left, 55);
    EXPECT_EQ(box.right, 65);
    EXPECT_EQ(box.top, 20);
    EXPECT_EQ(box.bottom, 25);
}

TEST_F(DrawnText, BreaksIntoLines) {
    // Expected widths are measured with the font in use, so the table doesn't depend on the exact
    // widths of its glyphs.
    const auto width = [this](const char* text) { return Measure(canvas.dc, text).cx; };
    const struct {
        const char* text;
        int mostWidth;
        UINT format;
        // The widest line and the number of lines. In the second case one pixel is missing, so
        // "two" moves down and the space before it no longer counts. DT_EDITCONTROL also splits
        // words, into "one", "verylong" and "word" for example, but puts at least one character on
        // a line, even in a room of one pixel.
        int width, lines;
    } cases[]{
        {"one two", 500, DT_WORDBREAK, width("one two"), 1},
        {"one two", width("one two") - 1, DT_WORDBREAK, width("one"), 2},
        {"one two three", width("one two"), DT_WORDBREAK, width("one two"), 2},
        {"one verylongword", 5, DT_WORDBREAK, width("verylongword"), 2}, // words aren't split
        {"one verylongword", width("verylong"), DT_WORDBREAK | DT_EDITCONTROL, width("verylong"), 3},
        {"e\u0301e\u0301", width("e"), DT_WORDBREAK | DT_EDITCONTROL, width("e"), 2}, // with separate accents
        {"WW", 1, DT_WORDBREAK | DT_EDITCONTROL, width("W"), 2},
        {"one\r\ntwo\n\nfour", 500, 0, width("four"), 4},
        {"one\ntwo", 5, DT_SINGLELINE, width("onetwo"), 1},
        {"one two", 5, 0, width("one two"), 1},
        {"&File && more", 500, 0, width("File & more"), 1},
        {"&File", 500, DT_NOPREFIX, width("&File"), 1},
        {"", 500, DT_SINGLELINE, 0, 1},
    };
    SetBkMode(canvas.dc, OPAQUE);
    SetBkColor(canvas.dc, red);
    for (const auto& c : cases) {
        // The area has no height at first; DT_CALCRECT sets its right and bottom, and the drawing
        // below then uses the measured area.
        RECT area{3, 4, 3 + c.mostWidth, 4};
        EXPECT_EQ(DrawTextA(canvas.dc, c.text, -1, &area, c.format | DT_CALCRECT), 14 * c.lines) << c.text;
        EXPECT_EQ(area.right, 3 + c.width) << c.text;
        EXPECT_EQ(area.bottom, 4 + 14 * c.lines) << c.text;
        canvas.Clear(0);
        EXPECT_EQ(DrawTextA(canvas.dc, c.text, -1, &area, c.format), 14 * c.lines) << c.text;
        // An empty text leaves the canvas black, for which Drawn returns 0 at the right.
        EXPECT_EQ(Drawn(canvas).right, c.width ? area.right : 0) << c.text << " is as wide as measured";
    }
    // The text after each tab starts at the same position in all lines.
    RECT all{0, 0, 500, 500};
    canvas.Clear(0);
    DrawTextA(canvas.dc, "a\tb\tc\nab\tb\tc", -1, &all, DT_EXPANDTABS);
    const Picture picture = canvas.GetPicture();
    // The background isn't painted in the space of a tab, so the next red pixel after the "a" is
    // where "b" begins. If the space were red, the search would stop at once and the check below
    // would fail.
    const size_t firstTab = picture[0].find('R', static_cast<size_t>(width("a")) + 1);
    EXPECT_GT(firstTab, static_cast<size_t>(3 * width("a")));
    // Row 14 is the first row of the second line.
    EXPECT_EQ(picture[14].find('R', static_cast<size_t>(width("ab")) + 1), firstTab);
    // Tab stops are evenly spaced, so "c" begins at twice the first one.
    EXPECT_EQ(Drawn(canvas).right, 2 * static_cast<int>(firstTab) + width("c"));
    // Measuring draws nothing, so the canvas still shows the two lines from before, which end at
    // the same place.
    DrawTextA(canvas.dc, "a\tb\tc", -1, &all, DT_EXPANDTABS | DT_CALCRECT);
    EXPECT_EQ(all.right, Drawn(canvas).right);
}

TEST_F(DrawnText, UnderlinesThePrefixedCharacter) {
    Canvas plain(60, 14), marked(60, 14);
    for (Canvas* each : {&plain, &marked}) {
        SelectObject(each->dc, font);
        SetTextColor(each->dc, white);
        SetBkMode(each->dc, TRANSPARENT);
        RECT area{0, 0, 60, 14};
        // The "&" itself must take no room, or the letters after it would shift and more than one
        // row would differ.
        DrawTextA(each->dc, each == &plain ? "Menu" : "M&enu", -1, &area, DT_SINGLELINE);
    }
    const Picture without = plain.GetPicture(), with = marked.GetPicture();
    const size_t from = static_cast<size_t>(Measure(plain.dc, "M").cx);
    const size_t length = static_cast<size_t>(Measure(plain.dc, "e").cx);
    int changedRows = 0;
    for (size_t y = 0; y < 14; y++) {
        if (with[y] == without[y]) continue;
        changedRows++;
        std::string expected = without[y];
        // The line runs over the full width of the "e", including the space around its shape.
        expected.replace(from, length, length, 'W');
        EXPECT_EQ(with[y], expected);
    }
    EXPECT_EQ(changedRows, 1);
}

TEST_F(DrawnText, ChoosesFontsByDescription) {
    const auto width = [this](const LOGFONTA& about) {
        const Owned made(CreateFontIndirectA(&about));
        SelectObject(canvas.dc, made);
        const SIZE size = Measure(canvas.dc, "Width of a text");
        SelectObject(canvas.dc, font);
        return size;
    };
    LOGFONTA about{};
    std::strcpy(about.lfFaceName, "No such face anywhere");
    about.lfHeight = 20;
    // A face that doesn't exist is replaced, but the requested height still holds.
    const SIZE usual = width(about);
    EXPECT_EQ(usual.cy, 20);
    EXPECT_GT(usual.cx, 0);
    about.lfHeight = -20; // the font's size instead of the line height, so the text is larger
    EXPECT_GT(width(about).cy, 20);
    about.lfHeight = 20;
    about.lfWeight = FW_BOLD;
    EXPECT_GT(width(about).cx, usual.cx);
    about.lfWeight = 0;
    // A width given in the description stretches the glyphs sideways and leaves the line height
    // alone.
    about.lfWidth = 40;
    EXPECT_GT(width(about).cx, 2 * usual.cx);
    EXPECT_EQ(width(about).cy, 20);
}

// Font sizes are limited, and the glyph cache is emptied when it takes too much memory.
TEST_F(DrawnText, LooksTheSameAfterManySizes) {
    const auto look = [this](int height) {
        const Owned sized(MakeFont(height, "DejaVu Sans", 0, ANTIALIASED_QUALITY));
        SelectObject(canvas.dc, sized);
        canvas.Clear(0);
        // Starting above and to the left of the canvas brings the middle of huge glyphs into view,
        // rather than their empty margins.
        TextOutA(canvas.dc, -height / 4, -height / 4, "Wg", 2);
        SelectObject(canvas.dc, font);
        return canvas.GetPicture();
    };
    const Picture small = look(30), large = look(1000);
    EXPECT_NE(small, large);
    // The fonts stay alive together, so their glyphs pile up. A list creates its elements in place
    // and doesn't move them later.
    std::list<Owned<HFONT>> kept;
    // These 120 sizes include 1000, so the large picture is compared after its own size has been
    // through the cache again.
    for (int height = 900; height < 1020; height++) {
        kept.emplace_back(MakeFont(height, "DejaVu Sans", 0, ANTIALIASED_QUALITY));
        SelectObject(canvas.dc, kept.back());
        TextOutA(canvas.dc, 0, 0, "Wg", 2);
    }
    // If the glyphs were dropped in between, they have to be rendered again with the same pixels.
    EXPECT_EQ(look(30), small);
    EXPECT_EQ(look(1000), large);

    const Owned huge(MakeFont(3000)), more(MakeFont(4000));
    SelectObject(canvas.dc, huge);
    const SIZE size = Measure(canvas.dc, "Wg");
    SelectObject(canvas.dc, more);
    // Both heights are cut to the same limit of 1024, so the widths agree as well.
    EXPECT_EQ(Measure(canvas.dc, "Wg").cx, size.cx);
    EXPECT_EQ(size.cy, 1024);
    SelectObject(canvas.dc, font);
}

TEST_F(DrawnText, TakesMissingCharactersFromAnotherFont) {
    if (!std::filesystem::exists("/usr/share/fonts/truetype/dejavu/DejaVuSansMono.ttf"))
        GTEST_SKIP() << "needs the DejaVu fonts";
    const Owned fixed(MakeFont(14, "DejaVu Sans Mono"));
    const char* omega = "ѡ"; // only the proportional font has it
    const int wide = Measure(canvas.dc, omega).cx;
    SelectObject(canvas.dc, fixed);
    // In the fixed font, "w" is as wide as the other characters. If the borrowed glyph happened to
    // have that width too, the next check would prove nothing.
    EXPECT_NE(wide, Measure(canvas.dc, "w").cx);
    EXPECT_EQ(wide, Measure(canvas.dc, omega).cx);
    SelectObject(canvas.dc, font);
}

TEST_F(DrawnText, FindsPrivateFontsUntilTheyAreRemoved) {
    const std::string bytes = ReadPrivateFont();
    if (bytes.empty()) GTEST_SKIP() << "needs the DejaVu fonts";
    const CTestFolder folder;
    const std::string path = folder.Write("private font", bytes);

    // Tells whether the private font is in use: in it, "iii" is as wide as "WWW", while the
    // proportional font that replaces an unknown face gives different widths.
    const auto isFixed = [this] {
        const Owned made(MakeFont(14, "Qxjavu Sans Mono"));
        SelectObject(canvas.dc, made);
        const bool same = Measure(canvas.dc, "iii").cx == Measure(canvas.dc, "WWW").cx;
        SelectObject(canvas.dc, font);
        return same;
    };
    // The file has neither a bold nor an italic face. Both are derived from the regular one.
    const auto look = [](LONG weight, BYTE italic) {
        LOGFONTA about{};
        about.lfHeight = 14;
        about.lfWeight = weight;
        about.lfItalic = italic;
        std::strcpy(about.lfFaceName, "Qxjavu Sans Mono");
        const Owned made(CreateFontIndirectA(&about));
        // Declared after the font, so the page and its DC go first and the font needn't be
        // deselected.
        Canvas page(120, 80);
        SelectObject(page.dc, made);
        SetTextColor(page.dc, white);
        SetBkMode(page.dc, TRANSPARENT);
        TextOutA(page.dc, 5, 5, "Hill", 4);
        return page.GetPicture();
    };
    EXPECT_FALSE(isFixed());
    EXPECT_EQ(AddFontResourceExA(path.c_str(), FR_PRIVATE, nullptr), 1);
    EXPECT_TRUE(isFixed());
    EXPECT_NE(look(FW_BOLD, 0), look(FW_NORMAL, 0));
    EXPECT_NE(look(FW_NORMAL, 1), look(FW_NORMAL, 0));
    EXPECT_NE(look(FW_BOLD, 1), look(FW_BOLD, 0));
    EXPECT_TRUE(RemoveFontResourceExA(path.c_str(), FR_PRIVATE, nullptr));
    // The font was added once, so a second removal has nothing left to remove.
    EXPECT_FALSE(RemoveFontResourceExA(path.c_str(), FR_PRIVATE, nullptr));
    EXPECT_FALSE(isFixed());
    // A file that isn't a font, and below one that doesn't exist, both count as no fonts added.
    folder.Write("private font", "no font");
    EXPECT_EQ(AddFontResourceExA(path.c_str(), FR_PRIVATE, nullptr), 0);
    std::filesystem::remove(path);
    EXPECT_EQ(AddFontResourceExA(path.c_str(), FR_PRIVATE, nullptr), 0);
}

TEST_F(DrawnText, KeepsAPrivateFontWhoseFileIsOverwritten) {
    const std::string bytes = ReadPrivateFont();
    if (bytes.empty()) GTEST_SKIP() << "needs the DejaVu fonts";
    const CTestFolder folder;
    const std::string path = folder.Write("private font", bytes);
    EXPECT_EQ(AddFontResourceExA(path.c_str(), FR_PRIVATE, nullptr), 1);
    const Owned made(MakeFont(14, "Qxjavu Sans Mono"));
    SelectObject(canvas.dc, made);
    const LONG width = Measure(canvas.dc, "i").cx;
    // From here on the file is useless, so a glyph needed for the first time has to come from data
    // that is already loaded.
    folder.Write("private font", "no font");
    // The replacement for an unknown face is proportional, so an equal width of "W" and "i" shows
    // that the private font is still in use.
    EXPECT_EQ(Measure(canvas.dc, "W").cx, width) << "a letter that has not been used before";
    SelectObject(canvas.dc, font);
    EXPECT_TRUE(RemoveFontResourceExA(path.c_str(), FR_PRIVATE, nullptr));
}

TEST_F(DrawnText, FreesAPrivateFontThatIsNoLongerUsed) {
    const std::string bytes = ReadPrivateFont();
    if (bytes.empty()) GTEST_SKIP() << "needs the DejaVu fonts";
    const CTestFolder folder;
    const std::string path = folder.Write("private font", bytes);
    EXPECT_EQ(AddFontResourceExA(path.c_str(), FR_PRIVATE, nullptr), 1);
    // A plain handle, because the test has to choose the moment of deletion itself.
    const HFONT lastUser = MakeFont(14, "Qxjavu Sans Mono");
    SelectObject(canvas.dc, lastUser);
    // Measuring makes sure that the font has really been loaded, so there is memory to free.
    Measure(canvas.dc, "i");
    EXPECT_TRUE(RemoveFontResourceExA(path.c_str(), FR_PRIVATE, nullptr));
    DrawWithFace("DejaVu Sans", "i"); // the cache of typefaces is only cleared when the next font is used
    // Taken after DrawWithFace has selected the fixture's font, which leaves the handle as the
    // last user. The deletion below must release at least as many bytes as the file has; adding
    // the size on the left avoids an unsigned difference that could wrap around.
    const size_t before = __sanitizer_get_current_allocated_bytes();
    DeleteObject(lastUser);
    EXPECT_LE(__sanitizer_get_current_allocated_bytes() + bytes.size(), before);
}

// Symbol fonts assign their glyphs to the codes from 0xF020 on, instead of the usual ones from 0x20 on. In
// this one, each letter has the glyph of the next letter.
TEST_F(DrawnText, SupportsSymbolFonts) {
    std::string bytes = ReadPrivateFont();
    if (bytes.empty()) GTEST_SKIP() << "needs the DejaVu fonts";
    // Goes through uint8_t because char may be signed, and bytes from 0x80 on would then spoil the
    // combined number.
    const auto read = [&bytes](size_t at) { return static_cast<uint8_t>(bytes[at]); };
    const size_t entry = bytes.find("cmap");
    // In the font's directory, the table's name is followed by a checksum and, from byte 8 on, its
    // offset with the high byte first. The top byte is skipped, so this holds for offsets below 16
    // MB.
    const size_t map = static_cast<size_t>(read(entry + 9) << 16 | read(entry + 10) << 8 | read(entry + 11));
    // A glyph is its code plus this difference, modulo 65536. For "A", 0xF041 is 61505 and toNext
    // is 37 - 61505 = -61468, which gives 37, the glyph of "B".
    constexpr int glyphOfA = 36, first = 0xF020, last = 0xF07D, toNext = glyphOfA + 1 - (0xF000 + 'A');
    size_t at = map;
    // A table with a single map for symbols, which has two ranges of codes. The words include the ends of the
    // ranges, their starts, and the differences between codes and glyphs.
    for (const int word :
         {0, 1, 3, 0, 0, 12, 4, 32, 0, 4, 4, 1, 0, last, 0xFFFF, 0, first, 0xFFFF, toNext, 1, 0, 0}) {
        // The new table is written over the start of the old one, high byte first, so nothing else
        // in the file moves. Casting keeps the low 16 bits, which turns the negative difference
        // into 0x0FE4 and still adds up correctly modulo 65536.
        bytes[at++] = static_cast<char>(word >> 8);
        bytes[at++] = static_cast<char>(word);
    }
    const CTestFolder folder;
    const std::string path = folder.Write("symbols", bytes);
    EXPECT_EQ(AddFontResourceExA(path.c_str(), FR_PRIVATE, nullptr), 1);
    // The text uses ordinary codes, so "G" also has to be looked up as 0xF047. Each letter then
    // appears as its successor: G, a, i, n as H, b, j, o.
    EXPECT_EQ(DrawWithFace("Qxjavu Sans Mono", "Gain"), DrawWithFace("DejaVu Sans Mono", "Hbjo"));
    EXPECT_TRUE(RemoveFontResourceExA(path.c_str(), FR_PRIVATE, nullptr));
}

TEST_F(DrawnText, ReplacesBitmapFonts) {
    const CTestFolder folder;
    const std::string path = folder.Write("spots.bdf", R"(STARTFONT 2.1
FONT -Test-Qxspots-Medium-R-Normal--8-80-75-75-C-80-ISO10646-1
SIZE 8 75 75
FONTBOUNDINGBOX 8 8 0 0
STARTPROPERTIES 4
FAMILY_NAME "Qxspots"
CHARSET_REGISTRY "ISO10646"
CHARSET_ENCODING "1"
FONT_ASCENT 8
ENDPROPERTIES
CHARS 1
STARTCHAR A
ENCODING 65
SWIDTH 1000 0
DWIDTH 8 0
BBX 8 1 0 0
BITMAP
FF
ENDCHAR
ENDFONT
)");
    // A bitmap font is accepted and counted, yet not used for drawing. Its "A" would be a single
    // bar of eight pixels, so the comparison below would notice it.
    EXPECT_EQ(AddFontResourceExA(path.c_str(), FR_PRIVATE, nullptr), 1);
    EXPECT_EQ(DrawWithFace("Qxspots", "A"), DrawWithFace("DejaVu Sans", "A"));
    EXPECT_TRUE(RemoveFontResourceExA(path.c_str(), FR_PRIVATE, nullptr));
}
