/*
 * Checks the text helpers: searching, parsing and writing numbers, hashing, wildcards, parameter
 * values and base64. Most tests run a table of cases and print the input when one fails. Parsing
 * functions report success through their result and write the value to an output argument, so the
 * tests fill that argument with a marker beforehand to see that a refused text leaves it alone.
 */
#include "foundation/core/Text.h"

#include "tests/TestFolder.h"
#include "tests/foundation/PrintText.h"

#include <gtest/gtest.h>

#include <cfloat>
#include <clocale>
#include <cmath>
#include <cstdlib>
#include <random>

using namespace Ardel::Core;

TEST(Text, NullIsAllowedEverywhere) {
    int32_t i = 7;
    double d = 7;
    EXPECT_EQ(StringLength(nullptr), 0);
    EXPECT_TRUE(AreStringsEqual(nullptr, nullptr));
    // Null and the empty text are different here, although their hashes below are equal.
    EXPECT_FALSE(AreStringsEqual(nullptr, ""));
    EXPECT_EQ(FindCharFrom(nullptr, 'a', 0), -1);
    EXPECT_EQ(ReverseFindCharFrom(nullptr, 'a', 0), -1);
    EXPECT_EQ(FindStringFrom(nullptr, "a", 0), -1);
    EXPECT_EQ(FindStringFrom("a", nullptr, 0), -1);
    EXPECT_EQ(SpanExcludingFrom(nullptr, "a", 0), -1);
    EXPECT_EQ(ParseInt(nullptr, i), 0);
    EXPECT_EQ(ParseDouble(nullptr, d), 0);
    EXPECT_FALSE(TextToNumber(nullptr, d));
    EXPECT_FALSE(HasWildcard(nullptr));
    EXPECT_TRUE(MatchWildcard(nullptr, nullptr, true));
    EXPECT_FALSE(ParseParamValue(nullptr, d, 0));
    EXPECT_EQ(HashCString(nullptr), HashCString(""));
    // None of the parsing calls above may have written to its output.
    EXPECT_EQ(i, 7);
    EXPECT_EQ(d, 7);
}

// CCharString has similar functions, but with other results at the limits, for example if `from` is 0.
TEST(Text, SearchesPlainTexts) {
    // A start of 0 means the whole text is searched from its end. With a start of 2, the dot at 3
    // is out of reach and the one at 1 is found.
    EXPECT_EQ(ReverseFindCharFrom("a.b.c", '.', 0), 3);
    EXPECT_EQ(ReverseFindCharFrom("a.b.c", '.', 2), 1);
    // The result is the index of the first character that is in the set. Starting at the end of
    // the text gives -1.
    EXPECT_EQ(SpanExcludingFrom("abc", "c", 0), 2);
    EXPECT_EQ(SpanExcludingFrom("abc", "c", 3), -1);
    EXPECT_EQ(FindStringFrom("abab", "ab", 1), 2);
    EXPECT_EQ(FindCharFrom("abc", 'a', 1), -1);
}

TEST(Text, ParsesIntegers) {
    // Shows whether the output was written: a text without digits must consume 0 characters and
    // leave this value in place.
    constexpr int32_t untouched = 12345;
    struct {
        const char* text;
        int base, consumed;
        int32_t value;
    } const cases[] = {
        {"12abc", 10, 2, 12},
        {" \t-7 ", 10, 4, -7},
        {"\r\n  8\r\n", 10, 5, 8},
        {"+5", 10, 2, 5},
        {"-", 10, 0, untouched},
        {"abc", 10, 0, untouched},
        {"", 10, 0, untouched},
        {"0x1f", 10, 1, 0},
        {"0x1f", 16, 4, 31},
        {"1F", 16, 2, 31},
        {"0xg", 16, 1, 0},
        {"0x1f", 0, 4, 31},
        {"017", 0, 3, 15},
        {"2147483648", 10, 10, INT32_MAX},
        {"-2147483648", 10, 11, INT32_MIN},
        {"-99999999999999999999999999", 10, 27, INT32_MIN},
        {"99999999999999999999999999", 10, 26, INT32_MAX},
    };
    // Leading white space and the sign count as consumed, trailing white space doesn't: "\r\n
    // 8\r\n" gives 5. Base 0 goes by the prefix, so "017" is octal 15. In "0xg" no hexadecimal
    // digit follows, so just the 0 is read. Numbers out of range are clamped, but all of their
    // digits are consumed.
    for (const auto& c : cases) {
        int32_t value = untouched;
        EXPECT_EQ(ParseInt(c.text, value, c.base), c.consumed) << c.text << " base " << c.base;
        EXPECT_EQ(value, c.value) << c.text << " base " << c.base;
    }
}

TEST(Text, ParsesDecimalNumbersOnly) {
    constexpr double untouched = 12345;
    struct {
        const char* text;
        int consumed;
        double value;
    } const cases[] = {
        {"2.5", 3, 2.5},
        {" +.5x", 4, 0.5},
        {"\r\n  2.5\r\n", 7, 2.5},
        {"-5.", 3, -5},
        {"12,5", 2, 12},
        {"1e3", 3, 1000},
        {"1e", 1, 1},
        {"1e+", 1, 1},
        {"1E-2", 4, 0.01},
        {"0.40000000596046447754", 22, 0.40000000596046447754},
        {"0x1p3", 1, 0},
        {"nan", 0, untouched},
        {"-inf", 0, untouched},
        {"infinity", 0, untouched},
        {".", 0, untouched},
        {"-", 0, untouched},
        {"e5", 0, untouched},
        {"", 0, untouched},
        {"1e999", 5, DBL_MAX},
        {"-1e999999999999999999999", 24, -DBL_MAX},
        {"1e-999", 6, 0},
        {"0e999", 5, 0},
        {"0.001e311", 9, 1e308},
        {"0.001e312", 9, DBL_MAX},
        {"1000e-330", 9, 0},
    };
    // An exponent without digits is left unread, so "1e+" consumes 1 character. Too large a number
    // becomes DBL_MAX with its sign, not infinity, and too small a number becomes 0. The range
    // applies to the whole number, not to the exponent alone: "0.001e311" is 1e308 and fits,
    // "0.001e312" doesn't.
    for (const auto& c : cases) {
        double value = untouched;
        EXPECT_EQ(ParseDouble(c.text, value), c.consumed) << c.text;
        EXPECT_EQ(value, c.value) << c.text;
    }
    double value = 1;
    // Unlike ParseDouble, this needs the whole text to be a number, apart from white space around
    // it. After the refusals below, value is still 2.5.
    EXPECT_TRUE(TextToNumber(" 2.5 ", value));
    EXPECT_EQ(value, 2.5);
    EXPECT_FALSE(TextToNumber("3 ms", value));
    EXPECT_FALSE(TextToNumber(" ", value));
    EXPECT_EQ(value, 2.5);
}

TEST(Text, WritesIntegers) {
    CCharString text("Item");
    // INT32_MIN is the edge case, since its absolute value doesn't fit in an int32_t. With true
    // the digits are appended, and without it the text is replaced.
    IntToText(INT32_MIN, text, true, 50);
    EXPECT_EQ(text, "Item-2147483648");
    EXPECT_GE(text.GetCapacity(), 51);
    IntToText(0, text);
    EXPECT_EQ(text, "0");
}

TEST(Text, WritesNumbers) {
    EXPECT_EQ(FormatDouble("%.2f", 12.345), "12.35");
    // The float nearest to 0.4 is a little larger, which shows once it is widened to double and
    // written with 20 digits.
    EXPECT_EQ(FormatDouble("%.20g", 0.4f), "0.40000000596046447754");
    // The full result would have 301 digits, a point and 300 decimals, 602 characters in all. It
    // is cut off at 511.
    EXPECT_EQ(FormatDouble("%.300f", 1e300).GetLength(), 511);
}

// A host may have set any locale for the process.
TEST(Text, IsIndependentOfTheLocale) {
    const CTestFolder folder;
    // Describes a locale whose decimal point is a comma, so the test doesn't depend on which
    // locales are installed.
    folder.Write("source",
                 "LC_NUMERIC\ndecimal_point \",\"\nthousands_sep \".\"\ngrouping 3\nEND LC_NUMERIC\n");
    // With -c, localedef writes its output even if it has warnings about the incomplete source.
    const std::string make = "cd '" + folder.path.string() +
                             "' && localedef -c -i source -f ANSI_X3.4-1968 ./comma >/dev/null 2>&1";
    // The exit status may report mere warnings, so it is ignored. Whether setlocale succeeds
    // decides if the test can run.
    [[maybe_unused]] const int warnings = std::system(make.c_str());
    // Makes the C library look for compiled locales in the test folder.
    setenv("LOCPATH", folder.path.c_str(), 1);
    const bool set = std::setlocale(LC_NUMERIC, "comma");
    double value = 0;
    ParseDouble("2.5", value);
    const CCharString text = FormatDouble("%.1f", 2.5);
    char after[8];
    // Uses the process's locale directly, which shows that the comma was in force and that
    // FormatDouble didn't switch it off for good.
    std::snprintf(after, sizeof after, "%.1f", 2.5);
    // Locale and environment are restored before any check or skip, since those can leave the test
    // early and other tests share the process.
    std::setlocale(LC_NUMERIC, "C");
    unsetenv("LOCPATH");
    if (!set) GTEST_SKIP() << "localedef cannot make a locale here";
    EXPECT_EQ(value, 2.5);
    EXPECT_EQ(text, "2.5");
    EXPECT_STREQ(after, "2,5"); // the host's locale is unchanged
}

TEST(Text, Hashes) {
    // This is 32-bit FNV-1, which multiplies by the prime first and then applies XOR with the
    // character. An empty text leaves the start value.
    EXPECT_EQ(HashCString(""), 2166136261u);
    EXPECT_EQ(HashCString("a"), 0x050c5d7eu);
    EXPECT_EQ(HashCString("foobar"), 0x31f0b262u);
    // Bytes from 0x80 are treated as negative numbers.
    EXPECT_EQ(HashCString("\x80"), (2166136261u * 16777619u) ^ 0xFFFFFF80u);
}

TEST(Text, MatchesWildcards) {
    struct {
        const char *text, *pattern;
        bool caseSensitive;
        char terminator;
        bool matches;
    } const cases[] = {
        {"Knob1", "knob*", false, 0, true},
        {"Knob1", "knob*", true, 0, false},
        {"abc", "a*c*", true, 0, true},
        {"abc;def", "abc", true, ';', true},
        {"abc", "abc;def", true, ';', true},
        {"abc;def", "abc", true, 0, false},
        {"abacabad", "*abad", true, 0, true},
        {"aaab", "*aab", true, 0, true},
        {"mississippi", "m*iss*ip*i", true, 0, true},
        {"mississippi", "m*iss*ix*", true, 0, false},
        {"a*bc", "a*c", true, 0, true},
        {"", "*", true, 0, true},
        {"", "", true, 0, true},
        {"", "a", true, 0, false},
        {"a", "", true, 0, false},
        {"a", "a**", true, 0, true},
        {"a", "?", true, 0, false},
        {"\u00C4", "\u00E4", false, 0, false},
    };
    // The star is the one wildcard, and "?" stands for itself. After a failed attempt the star
    // must try again further on: "*aab" fails at the start of "aaab" and matches from index 1. The
    // terminator ends the text or the pattern early. Ignoring case doesn't extend to letters
    // outside ASCII.
    for (const auto& c : cases)
        EXPECT_EQ(MatchWildcard(c.text, c.pattern, c.caseSensitive, c.terminator), c.matches)
            << c.text << " / " << c.pattern;
    EXPECT_TRUE(HasWildcard("a*"));
    EXPECT_FALSE(HasWildcard("a?"));
}

TEST(Text, ParsesParameterValues) {
    // Doubles as the marker for an untouched output, so no case may expect -99 as a real value.
    constexpr double refused = -99;
    struct {
        const char* text;
        int type;
        double value;
    } const cases[] = {
        {"yes", 0, 1},   {"no", 3, 0},     {"true", 3, 1},      {"false", 0, 0},     {"Yes", 0, refused},
        {"2", 0, 2},     {"", 0, refused}, {"12abc", 1, 12},    {"no", 1, refused},  {"2.5", 1, 2},
        {"2.5", 2, 2.5}, {"2.5", 7, 2.5},  {"nan", 2, refused}, {"yes", 2, refused},
    };
    // Types 0 and 3 also accept the words yes, no, true and false, in lower case as "Yes" shows.
    // Type 1 reads an integer and ignores what follows, so "12abc" gives 12 and "2.5" gives 2.
    // Types 2 and 7 read decimal numbers.
    for (const auto& c : cases) {
        double value = refused;
        EXPECT_EQ(ParseParamValue(c.text, value, c.type), c.value != refused)
            << c.text << ", type " << c.type;
        EXPECT_EQ(value, c.value) << c.text << ", type " << c.type;
    }
}

TEST(Text, SnapsParameterValues) {
    struct {
        double value, min, max;
        int type;
        double snapped;
    } const cases[] = {
        {0.5, 0, 1, 0, 0},  {0.51, 0, 1, 3, 1},  {7, 4, 8, 0, 8},      {-2.5, -9, 9, 1, -3},
        {2.5, -9, 9, 1, 3}, {-0.4, -9, 9, 1, 0}, {2.4, -9, 9, 2, 2.4},
    };
    // Types 0 and 3 choose between min and max: the middle itself goes to min, as 0.5 does, while
    // 7 lies above the middle of 4 and 8 and becomes 8. Type 1 rounds halves away from zero, and
    // type 2 keeps the value.
    for (const auto& c : cases)
        EXPECT_EQ(QuantizeParamValue(c.value, c.min, c.max, c.type), c.snapped)
            << c.value << ", type " << c.type;
}

// A plain cast of a double outside the range of int32_t is undefined in C++, so such values are
// clamped, and NaN becomes 0.
TEST(Text, ConvertsAnyDoubleToAnInteger) {
    EXPECT_EQ(ToInt32(-2.9), -2);
    EXPECT_EQ(ToInt32(1e300), INT32_MAX);
    EXPECT_EQ(ToInt32(-INFINITY), INT32_MIN);
    EXPECT_EQ(ToInt32(NAN), 0);
}

TEST(Base64, MatchesThePublishedExamples) {
    const char* const cases[][2] = {{"", ""},
                                    {"f", "Zg=="},
                                    {"fo", "Zm8="},
                                    {"foo", "Zm9v"},
                                    {"foob", "Zm9vYg=="},
                                    {"fooba", "Zm9vYmE="},
                                    {"foobar", "Zm9vYmFy"}};
    for (const auto& [plain, encoded] : cases) {
        EXPECT_EQ(Base64Encode(plain, StringLength(plain)), encoded);
        // Starts with old contents so that the empty case shows that decoding replaces the vector
        // instead of appending to it.
        std::vector<uint8_t> data{1, 2, 3};
        EXPECT_TRUE(Base64Decode(encoded, data));
        EXPECT_EQ(std::string(data.begin(), data.end()), plain);
        EXPECT_EQ(Base64DecodedSize(encoded, StringLength(encoded)), StringLength(plain));
    }
}

TEST(Base64, DecodesWhatItHasEncoded) {
    // A fixed seed gives the same bytes in each run. The sizes cover each remainder of a division
    // by 3, and so each length of padding.
    std::minstd_rand random(1);
    for (size_t size = 0; size < 100; ++size) {
        std::vector<uint8_t> data(size), decoded;
        for (auto& byte : data)
            byte = static_cast<uint8_t>(random() >> 8);
        ASSERT_TRUE(Base64Decode(Base64Encode(data.data(), static_cast<int>(size)).GetString(), decoded));
        ASSERT_EQ(decoded, data);
    }
}

TEST(Base64, RejectsIncompleteTexts) {
    std::vector<uint8_t> data{1, 2, 3};
    // Five characters are not a multiple of four. The refusal leaves the three old bytes in place.
    EXPECT_FALSE(Base64Decode("Zm9vY", data));
    EXPECT_FALSE(Base64Decode(nullptr, data));
    EXPECT_EQ(data.size(), 3u);
    EXPECT_EQ(Base64DecodedSize("Zm9vY", 5), 0);
    EXPECT_EQ(Base64DecodedSize(nullptr, 4), 0);
    // Any group of four characters may end with padding. Characters that base64 doesn't use are read as 'A'.
    EXPECT_EQ(Base64DecodedSize("Zg==Zm8=", 8), 3);
    EXPECT_TRUE(Base64Decode("Zg==Zm8=\xC3\x84**", data));
    // The groups give 1, 2 and 3 bytes, the last one from four characters that are all read as
    // 'A'.
    EXPECT_EQ(data.size(), 6u);
}
