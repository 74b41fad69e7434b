/*
 * Checks how CTextDrawer shortens, measures and paints a text that it reads from a value object.
 * Most expected pictures come from the drawer itself: a text shortened beforehand is drawn with
 * plain clipping in a box of the same width, and the drawer must produce the same picture from the
 * full text. This keeps the tests independent of the installed font. Size and redraw events are
 * counted with CCounter while the value changes.
 */
#include "graphics/TextDrawer.h"

#include "graphics/SharedFont.h"
#include "graphics/TextMeasure.h"
#include "tests/graphics/TestBitmap.h"
#include "tests/graphics/TestImages.h"

#include <gtest/gtest.h>

namespace Ardel::Graphics {
namespace {

constexpr int Width = 120, Height = 20;

int MeasureWidth(const char* text) { return MeasureTextWithFont(text, &GetDefaultFont(), nullptr).width; }

// Draws white text on a transparent background, in a box with the given width.
Picture Draw(const char* text, int width, CTextDrawer::EFit fit) {
    Core::TValue<const char*> value(text);
    CTextDrawer drawer(value);
    // Must be off, or the box would take its size from the text instead of the given width.
    drawer.SetAutoSize(false);
    drawer.SetSize({width, Height});
    drawer.SetTransparent(true);
    drawer.SetTextColor({255, 255, 255});
    drawer.SetTruncation(fit);
    // The bitmap has the same size for every box, so pictures from boxes of different widths can
    // be compared.
    CTestBitmap target(Width, Height);
    drawer.Draw(*target.surface, nullptr);
    return target.GetPicture();
}

TEST(TextDrawer, ShortensTextsThatDoNotFit) {
    const struct {
        CTextDrawer::EFit fit;
        const char* text;
        const char* fitting;
    } cases[] = {
        {CTextDrawer::FitByAbbreviation, "Low Frequency", "LwFreqnc"},
        {CTextDrawer::FitByAbbreviation, "Low", "Low"},
        {CTextDrawer::FitByTruncation, "Low Frequency", "Low Fre"},
        {CTextDrawer::FitByTruncation, "\u00D6\u00D6\u00D6", "\u00D6\u00D6"},
    };
    const Picture nothing = Draw("", Width, CTextDrawer::FitByClipping);
    for (const auto& [fit, text, fitting] : cases) {
        // The box is exactly as wide as the expected text, so that text is not clipped, and one
        // more letter would not fit.
        const int width = MeasureWidth(fitting);
        const Picture expected = Draw(fitting, width, CTextDrawer::FitByClipping);
        EXPECT_NE(expected, nothing);
        EXPECT_EQ(Draw(text, width, fit), expected) << text;
        EXPECT_EQ(Draw(text, 1, fit), nothing) << text;
    }
    // Clipping keeps the letters and cuts them off at the edge, so it must not look like an
    // abbreviation.
    EXPECT_NE(Draw("Low Frequency", MeasureWidth("LwFreqnc"), CTextDrawer::FitByClipping),
              Draw("LwFreqnc", MeasureWidth("LwFreqnc"), CTextDrawer::FitByClipping));
}

// At every width, the drawer must show the longest shortened text that fits.
TEST(TextDrawer, ShortensNoMoreThanNecessary) {
    const std::string text = "Low Frequency, setttings (dB) \u00D6 & more";
    for (int width = 0; width < MeasureWidth(text.c_str()) + 2; width += 3) {
        Core::CCharString shorter = text.c_str(), abbreviated = shorter;
        // Both loops take the simplest way, one step at a time, to find the longest text that
        // fits. They end at the latest when nothing is left.
        while (MeasureWidth(shorter.GetString()) > width)
            shorter.Truncate(shorter.GetLength() - 1);
        while (MeasureWidth(abbreviated.GetString()) > width)
            abbreviated = AbbreviateText(text.c_str(), CountCharacters(abbreviated.GetString()) - 1, true);
        for (const auto& [fit, expected] : {std::pair(CTextDrawer::FitByTruncation, shorter),
                                            std::pair(CTextDrawer::FitByAbbreviation, abbreviated)})
            EXPECT_EQ(Draw(text.c_str(), width, fit),
                      Draw(expected.GetString(), width, CTextDrawer::FitByClipping))
                << expected.GetString();
    }
}

TEST(TextDrawer, FollowsItsText) {
    Core::TValue<const char*> text("Mix");
    CTextDrawer drawer(text);
    EXPECT_EQ(drawer.GetSize(), MeasureTextWithFont("Mix", &GetDefaultFont(), nullptr));
    CCounter sizes, redraws;
    // CCounter is a listener with and without an argument. The cast picks the one without.
    drawer.GetSizeChangedEvent().AddListener(static_cast<Core::ICommand&>(sizes));
    drawer.GetRedrawEvent().AddListener(&redraws);

    text.SetValue("Feedback");
    EXPECT_EQ(drawer.GetSize().width, MeasureWidth("Feedback"));
    EXPECT_EQ(sizes.count, 1);
    EXPECT_EQ(redraws.count, 1);
    drawer.SetTextColor({0, 0, 0});
    EXPECT_EQ(redraws.count, 1);
    // Setting a format asks for a redraw even if it is the same as before.
    drawer.SetTextFormat(drawer.GetTextFormat());
    EXPECT_EQ(redraws.count, 2);

    // If only the height adapts to the text, a long text is broken into lines.
    drawer.SetAutoSize(false, true);
    // Taken while the text is a single word, so this is the height of one line. The width also
    // stays that of "Feedback", which leaves room for one word per line.
    const int line = drawer.GetSize().height;
    drawer.SetTextFormat({CTextFormat::WordBreak});
    text.SetValue("Feedback Feedback Feedback");
    EXPECT_EQ(drawer.GetSize(), (Core::C2DSize{MeasureWidth("Feedback"), 3 * line}));
    text.SetValue("Mix");
    EXPECT_EQ(drawer.GetSize(), (Core::C2DSize{MeasureWidth("Feedback"), line}));
}

TEST(TextDrawer, PaintsItsBackgroundUnlessTransparent) {
    // A space leaves no visible marks, so just the background can change pixels.
    Core::TValue<const char*> text(" ");
    CTextDrawer drawer(text);
    drawer.SetAutoSize(false);
    drawer.SetSize({2, 1});
    drawer.SetBackgroundColor({1, 2, 3});
    CTestBitmap target(3, 1);
    drawer.SetTransparent(true);
    drawer.Draw(*target.surface, nullptr);
    EXPECT_EQ(target.GetPicture(), Picture{"..."});
    drawer.SetTransparent(false);
    drawer.Draw(*target.surface, nullptr);
    // Dots are pixels with the background colour here. The third pixel lies outside the drawer and
    // is still 0.
    EXPECT_EQ(target.GetPicture(0xFF010203), Picture{"..#"});
}

} // namespace
} // namespace Ardel::Graphics
