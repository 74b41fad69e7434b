/*
 * Converts between UTF-8 and UTF-16 in both directions. Invalid input is replaced by U+FFFD
 * instead of failing, and a limited buffer is never filled with half a character.
 */
#include "platform/Text.h"

#include <gtest/gtest.h>

TEST(TextConversion, RoundTrips) {
    const std::string text = "a Ü µ 日本 \U0001F3B8";
    EXPECT_EQ(MultiByteToWideChar(text), u"a Ü µ 日本 \U0001F3B8");
    EXPECT_EQ(WideCharToMultiByte(MultiByteToWideChar(text)), text);
    // U+10FFFF, the highest character, needs the last surrogate pair.
    const char16_t last[] = {0xDBFF, 0xDFFF, 0};
    EXPECT_EQ(MultiByteToWideChar("\xF4\x8F\xBF\xBF"), last);
}

TEST(TextConversion, ReplacesInvalidCharacters) {
    // A sequence that is merely cut short gives one replacement, as E6 97 before the z. Bytes that
    // can't begin or continue a valid sequence are replaced one by one.
    const std::pair<const char*, std::u16string> cases[] = {
        {"a\xFFz", u"a\uFFFDz"},
        {"\xC3", u"\uFFFD"},                               // truncated
        {"\xC0\x80", u"\uFFFD\uFFFD"},                     // encoded with more bytes than necessary
        {"\xED\xA0\x80", u"\uFFFD\uFFFD\uFFFD"},           // half of a surrogate pair
        {"\xF4\x90\x80\x80", u"\uFFFD\uFFFD\uFFFD\uFFFD"}, // above U+10FFFF
        {"\xE6\x97z", u"\uFFFD\uFFFDz"},
    };
    for (auto& [text, wide] : cases)
        EXPECT_EQ(MultiByteToWideChar(text), wide) << text;
    // The two halves are in the wrong order, so they don't form a pair and are replaced
    // separately.
    const char16_t halves[] = {u'a', 0xDC00, 0xD800, u'z', 0};
    EXPECT_EQ(WideCharToMultiByte(halves), "a\uFFFD\uFFFDz");
}

TEST(TextConversion, TruncatesBetweenCharacters) {
    WCHAR out[5] = {9, 9, 9, 9, 9};
    // The text needs 2 + 2 units and a zero. With 4, the pair would not fit before the zero, so
    // the result ends after "ab".
    EXPECT_EQ(MultiByteToWideChar("ab\U0001F3B8", out, 4), 2);
    EXPECT_EQ(std::u16string(out), u"ab");
    EXPECT_EQ(MultiByteToWideChar("ab\U0001F3B8", out, 5), 4);
    EXPECT_EQ(std::u16string(out), u"ab\U0001F3B8");
    // Without any room, not even the final zero is written.
    EXPECT_EQ(MultiByteToWideChar("ab", out, 0), 0);
    EXPECT_EQ(out[0], u'a');
}
