/*
 * Converts bytes in named encodings to UTF-8, and checks alternative names, invalid input and long
 * texts.
 */
#include "platform/Encoding.h"

#include <gtest/gtest.h>

TEST(Encoding, IsFoundByItsCommonNames) {
    // Byte 0x80 tells windows-1252, where it is the euro sign, from ISO 8859-1. In sjis, the
    // backslash and the tilde must stay ASCII.
    constexpr const char* cases[][3] = {
        {"windows-1252", "\x80", "€"}, {"x-cp1252", "\x80", "€"},
        {"iso-latin-1", "\xE9", "é"},  {"X-Latin1", "\x80", "€"},
        {"x-iso-8859-1", "\xE9", "é"}, {"latin-2", "\xD8", "Ř"},
        {"sjis", "C:\\~", "C:\\~"},    {"ks_c_5601-1987", "\x81\x41", "갂"},
    };
    for (const auto& [encoding, bytes, text] : cases)
        EXPECT_EQ(ConvertToUtf8(bytes, encoding), text) << encoding;
    EXPECT_EQ(ConvertToUtf8("a", "unknown"), std::nullopt);
}

TEST(Encoding, ConvertsEveryCharacter) {
    EXPECT_EQ(ConvertToUtf8("", "KOI8-R"), "");
    EXPECT_EQ(ConvertToUtf8("\xE0", "windows-1255"), "א") << "an accent could follow";
    // 0xFF is invalid, 0x89 0xB9 is one character, and the last 0x89 lacks its second byte.
    EXPECT_EQ(ConvertToUtf8("\xFF\x89\xB9\x89", "Shift_JIS"), "\uFFFD音\uFFFD");
    std::string expected;
    // Each input byte becomes two bytes, so the result is longer than the input.
    for (int i = 0; i < 5000; ++i)
        expected += "Г";
    EXPECT_EQ(ConvertToUtf8(std::string(5000, '\xC3'), "windows-1251"), expected);
}
