/*
 * Checks which characters AbbreviateText leaves out to reach a given length, and that measuring
 * with another font has no lasting effect on a surface. The expected sizes are compared with other
 * measurements rather than fixed numbers, so they hold for any default font.
 */
#include "graphics/TextMeasure.h"

#include "graphics/SharedFont.h"
#include "tests/graphics/TestBitmap.h"

#include <gtest/gtest.h>

namespace Ardel::Graphics {
namespace {

TEST(TextMeasure, AbbreviationsLeaveOutTheLeastImportantLetters) {
    // The length is the largest number of characters, not bytes: two umlauts may stay at a length
    // of 2. Texts that are short enough are returned unchanged.
    const struct {
        const char* text;
        int length;
        const char* shorter;
    } cases[] = {
        {"Low Cut Freq", 13, "Low Cut Freq"},
        {"Low Cut Freq", 12, "Low Cut Freq"},
        {"Low Cut Freq", 11, "LowCut Freq"},
        {"Low Cut Freq", 10, "LowCutFreq"},
        {"Low Frequency", 12, "LowFrequency"},
        {"Low Frequency", 11, "LwFrequency"},
        {"Low Frequency", 10, "LwFrequenc"},
        {"Low Frequency", 9, "LwFrequnc"},
        {"Low Frequency", 8, "LwFreqnc"},
        {"Setttings", 5, "Stngs"},
        {"Out. (dB)", 6, "Ot(dB)"},
        {"Gain", 2, "Gn"},
        {"Bass", 2, "Bs"}, // first the a is left out, then the second s
        {"Dry", 1, "D"},
        {"Left", 2, "Lt"}, // the last letter is kept longer than those in the middle
        {"ABC123", 4, "ABC1"},
        {"ABC", 0, ""},
        {"\u00C4\u00D6\u00DC", 2, "\u00C4\u00D6"},
        {"H\u00F6he", 3, "H\u00F6h"},
    };
    for (const auto& [text, length, shorter] : cases)
        EXPECT_STREQ(AbbreviateText(text, length, true).GetString(), shorter) << text << " " << length;
    // With false, the dots are kept and the small letter goes first.
    EXPECT_STREQ(AbbreviateText("a.b.C", 4, false).GetString(), "a..C");
}

TEST(TextMeasure, UsesTheGivenFontForOneMeasurementOnly) {
    CTestBitmap target(4, 4);
    CSharedFont large(GetDefaultFont());
    large.SetHeight(-40);
    const Core::C2DSize before = target.surface->MeasureText("Text");
    const Core::C2DSize size = MeasureTextWithFont("Text", &large, target.surface.get());
    EXPECT_GT(size.height, 2 * before.height);
    // Measuring must put the surface's own font back, or later texts would be measured with the
    // large one.
    EXPECT_EQ(target.surface->MeasureText("Text"), before);
    EXPECT_EQ(MeasureTextWithFont("Text", &large, nullptr), size);

    const CTextFormat block{CTextFormat::WordBreak};
    // The line has room for one word, so the second moves to a new line and the height doubles.
    const int width = MeasureTextWithFont("Text", &large, nullptr).width;
    EXPECT_EQ(MeasureFormattedTextWithFont("Text Text", block, width, &large, nullptr),
              (Core::C2DSize{width, 2 * size.height}));
}

} // namespace
} // namespace Ardel::Graphics
