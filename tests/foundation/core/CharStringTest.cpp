#include "foundation/core/CharString.h"

#include "tests/foundation/PrintText.h"

#include <gtest/gtest.h>

#include <string>

using Ardel::Core::CCharString;

namespace {

template <class F>
std::string Changed(const char* text, F change) {
    CCharString string(text);
    change(string);
    EXPECT_EQ(std::strlen(string.GetString()), static_cast<size_t>(string.GetLength())) << text;
    return string.GetString();
}

} // namespace

TEST(CharString, IsNeverNull) {
    const CCharString none;
    EXPECT_STREQ(none.GetString(), "");
    EXPECT_EQ(none.GetLength(), 0);
    EXPECT_EQ(none.GetCapacity(), 0);
    EXPECT_EQ(none, CCharString(""));
    EXPECT_TRUE(CCharString(static_cast<const char*>(nullptr)).IsEmpty());
    EXPECT_STREQ(CCharString(none).GetString(), "");
}

TEST(CharString, SubStringsIncludeTheirLastCharacter) {
    struct {
        int first, last;
        const char* part;
    } const cases[] = {{1, 3, "bcd"}, {4, 99, "ef"}, {6, 7, ""}, {3, 2, ""}, {0, -1, ""}, {0, 0, "a"}};
    const CCharString text("abcdef");
    for (const auto& c : cases) {
        CCharString part("old");
        text.GetSubString(c.first, c.last, part);
        EXPECT_STREQ(part.GetString(), c.part) << c.first << " to " << c.last;
    }
}

TEST(CharString, TruncatingKeepsWholeCharacters) {
    const CCharString text("a\u00B5\u65E5\U0001F3B5z"); // characters of 1, 2, 3, 4 and 1 bytes
    const int whole[] = {0, 1, 1, 3, 3, 3, 6, 6, 6, 6, 10, 11, 11};
    for (int n = 0; n < 13; ++n) {
        CCharString left, truncated(text), formatted;
        left.AssignLeft(text, n);
        EXPECT_EQ(left.GetLength(), whole[n]) << n;
        truncated.Truncate(n);
        EXPECT_EQ(truncated, left) << n;
    }
    CCharString formatted;
    formatted.Reserve(7); // eight bytes, including the terminating zero
    formatted.Format("%s", text.GetString());
    EXPECT_STREQ(formatted.GetString(), "a\u00B5\u65E5");

    CCharString invalid("\x80\x80\x80\x80\x80\x80");
    invalid.Truncate(5);
    EXPECT_EQ(invalid.GetLength(), 5);
}

TEST(CharString, Searches) {
    const CCharString text("a.b.c");
    EXPECT_EQ(text.FindChar('.', 2), 3);
    EXPECT_EQ(text.FindChar('\0'), 5);
    EXPECT_EQ(text.FindChar('.', 6), -1);
    EXPECT_EQ(text.ReverseFindChar('.'), 3);
    EXPECT_EQ(text.ReverseFindChar('.', 2), 1);
    EXPECT_EQ(text.ReverseFindChar('.', 0), -1);
    EXPECT_EQ(text.Find("b.c"), 2);
    EXPECT_EQ(text.Find("b", 3), -1);
    EXPECT_EQ(text.Find("", 5), -1);
    EXPECT_EQ(text.SpanExcluding("cb"), 2);
    EXPECT_EQ(text.SpanExcluding("x", 5), 0);
    EXPECT_EQ(text.SpanExcluding("x", 6), -1);
    EXPECT_EQ(CCharString("aaaa").CountOccurrences("aa"), 2);
    EXPECT_EQ(text.CountOccurrences(""), 0);
    EXPECT_EQ(text.GetPointerAt(5), text.GetString() + 5);
    EXPECT_EQ(text.GetPointerAt(6), nullptr);
    EXPECT_EQ(text.GetPointerAt(-1), nullptr);
    // Bytes above 0x7F come after all others.
    EXPECT_LT(CCharString("z"), CCharString("\u00E4"));
}

TEST(CharString, Replaces) {
    struct {
        const char *text, *old, *replacement;
        int count;
        const char* result;
    } const cases[] = {
        {"abab", "ab", "", 2, ""},      {"xaby", "ab", "", 1, "xy"},    {"a,b,,", ",", ", ", 3, "a, b, , "},
        {"aaa", "aa", "b", 1, "ba"},    {"abc", "x", "y", 0, "abc"},    {"abc", "", "y", 0, "abc"},
        {"abc", "b", nullptr, 1, "ac"}, {"aXa", "a", "aa", 2, "aaXaa"},
    };
    for (const auto& c : cases) {
        CCharString text(c.text);
        EXPECT_EQ(text.Replace(c.old, c.replacement), c.count) << c.text;
        EXPECT_STREQ(text.GetString(), c.result);
    }
}

TEST(CharString, AcceptsPartsOfItselfAsArguments) {
    CCharString text("abcd");
    std::string expected = "abcd";
    for (int i = 0; i < 3; ++i) {
        text.Append(text);
        expected += std::string(expected);
        EXPECT_EQ(text, expected.c_str());
        text.Insert(text.GetString() + 2, 1);
        expected.insert(1, expected.substr(2));
        EXPECT_EQ(text, expected.c_str());
    }
    text = text.GetString() + text.GetLength() - 3;
    EXPECT_EQ(text, "bcd");
    text.AssignSubString(text, 1, 2);
    EXPECT_EQ(text, "cd");
}

TEST(CharString, InsertsWithinTheTextOnly) {
    CCharString text("bc");
    text.Insert("X", 3);
    text.Insert("X", -1);
    text.Insert(nullptr, 0);
    text.Insert("a", 0);
    text.Insert("d", 3);
    EXPECT_EQ(text, "abcd");
}

TEST(CharString, ReservingKeepsTheText) {
    CCharString text("some text");
    text.Reserve(2, true);
    EXPECT_STREQ(text.GetString(), "some text");
    text.Reserve(100);
    EXPECT_STREQ(text.GetString(), "some text");
    const char* const place = text.GetString();
    text.Format("%s%d", "dsp.input", 12);
    EXPECT_STREQ(text.GetString(), "dsp.input12");
    EXPECT_EQ(text.GetString(), place);
    text.Format("%0100d", 7);
    EXPECT_EQ(text.GetLength(), 100);

    CCharString none;
    none.Format("%d", 1);
    EXPECT_TRUE(none.IsEmpty());
}

TEST(CharString, ChangesTheCaseOfLatinLettersOnly) {
    EXPECT_EQ(Changed("AZ\u00C4\u0141[9", [](auto& s) { s.MakeLower(); }), "az\u00C4\u0141[9");
    EXPECT_EQ(Changed("az\u00E4\u0142{9", [](auto& s) { s.MakeUpper(); }), "AZ\u00E4\u0142{9");
}

TEST(CharStringPath, RecognisesAbsolutePaths) {
    for (const char* path : {"/x", "\\\\x", "C:\\a", "c:/a", "/"})
        EXPECT_TRUE(CCharString(path).IsAbsolutePath()) << path;
    for (const char* path : {"", "x", "dir\\a", "./a", "C:\\", "C:a/b"})
        EXPECT_FALSE(CCharString(path).IsAbsolutePath()) << path;
}

TEST(CharStringPath, Normalizes) {
    const char* const cases[][2] = {
        {"C:/dir//file", "C:/dir/file"},
        {"\\\\\\server\\share", "//server/share"},
        {"\\dir\\\\\\file\\", "/dir/file/"},
        {"file.txt", "file.txt"},
        {"a//b", "a/b"},
        {"", ""},
    };
    for (const auto& [path, normal] : cases)
        EXPECT_EQ(Changed(path, [](auto& s) { s.NormalizePath(); }), normal);
}

TEST(CharStringPath, SplitsIntoFolderNameAndExtension) {
    struct {
        const char *path, *folder, *name, *title, *extension;
    } const cases[] = {
        {"/home/me/My.Sound.preset", "/home/me/", "My.Sound.preset", "My.Sound", ".preset"},
        {"C:\\dir\\file.xml", "C:\\dir\\", "file.xml", "file", ".xml"},
        {"/home/me/.config/sound", "/home/me/.config/", "sound", "sound", ""},
        {"file.txt", "", "file.txt", "file", ".txt"},
        {"C:\\dir\\", "C:\\dir\\", "dir", "dir", ""},
        {"dir/", "dir/", "", "", ""},
        {"a/b//", "a/b//", "b/", "b/", ""},
        {"/", "/", "", "", ""},
        {"", "", "", "", ""},
    };
    for (const auto& c : cases) {
        const CCharString path(c.path);
        EXPECT_EQ(path.DuplicateFolder(), c.folder) << c.path;
        EXPECT_EQ(path.DuplicateFileName(), c.name) << c.path;
        EXPECT_EQ(path.DuplicateFileTitle(), c.title) << c.path;
        EXPECT_EQ(path.DuplicateExtension(), c.extension) << c.path;
    }
    EXPECT_EQ(Changed("a.b/c.xml", [](auto& s) { s.InsertBeforeExtension(" 2"); }), "a.b/c 2.xml");
    EXPECT_EQ(Changed("a.b/c", [](auto& s) { s.InsertBeforeExtension(" 2"); }), "a.b/c");
}

TEST(CharStringPath, RemovesAndAppendsComponents) {
    const char* const up[][2] = {
        {"C:\\dir\\file", "C:/dir"}, {"C:/dir/file/", "C:/dir/"}, {"file", ""}, {"dir/", ""}, {"", ""}};
    for (const auto& [path, parent] : up)
        EXPECT_EQ(Changed(path, [](auto& s) { s.RemoveLastPathComponent(); }), parent) << path;
    CCharString unset;
    unset.RemoveLastPathComponent();
    EXPECT_STREQ(unset.GetString(), "");
    EXPECT_EQ(Changed("dir", [](auto& s) { s.AppendPath("Skins\\a.xml"); }), "dir/Skins/a.xml");
    EXPECT_EQ(Changed("dir\\", [](auto& s) { s.AppendPath("a"); }), "dir\\a");
    EXPECT_EQ(Changed("", [](auto& s) { s.AppendPath("a"); }), "a");
}

TEST(CharStringPath, ConvertsBetweenAbsoluteAndRelativePaths) {
    struct {
        const char *path, *base;
        bool changed;
        const char* relative;
    } const cases[] = {
        {"c:/dir/Sub/f.txt", "C:\\Dir", true, "Sub/f.txt"},
        {"/home/me/data/Skins/A.xml", "/home/me/data/", true, "Skins/A.xml"},
        {"/home/me/database/A.xml", "/home/me/data", false, "/home/me/database/A.xml"},
        {"/x/home/me/a", "/home/me", false, "/x/home/me/a"},
        {"/a", "", false, "/a"},
        {"/a", nullptr, false, "/a"},
    };
    for (const auto& c : cases) {
        CCharString path(c.path);
        EXPECT_EQ(path.MakeRelativePath(c.base), c.changed) << c.path;
        EXPECT_EQ(path, c.relative);
    }
    CCharString stored("Skins\\A.xml");
    EXPECT_TRUE(stored.MakeAbsolutePath("/home/me//data"));
    EXPECT_EQ(stored, "/home/me/data/Skins/A.xml");
    EXPECT_FALSE(stored.MakeAbsolutePath("/other"));
    EXPECT_EQ(stored, "/home/me/data/Skins/A.xml");
}
