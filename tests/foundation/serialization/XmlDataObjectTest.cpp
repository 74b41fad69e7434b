/*
 * Writes values into documents, prints or saves them, and loads the result into a second document
 * for comparison. Print and Load do this in memory, while the tests with XmlFile go through a
 * file. A document remembers a refused name or depth, so that WriteToString fails later, whereas a
 * refused block of data leaves the rest printable. After a failed load, a document neither reads
 * nor writes values.
 */
#include "foundation/serialization/XmlDataObject.h"

#include "foundation/serialization/XmlText.h"
#include "tests/TestFolder.h"
#include "tests/foundation/serialization/Streams.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

using namespace Ardel;
using namespace Ardel::Serialization;

namespace {

const std::string Declaration = R"(<?xml version="1.0" encoding="utf-8" ?>)";

std::string Print(const CXmlDataObject& document) {
    Core::CCharString text;
    EXPECT_TRUE(document.WriteToString(text));
    return text.GetString();
}

bool Load(CXmlDataObject& document, const std::string& text) {
    return document.ReadFromString(text.data(), static_cast<int>(text.size()));
}

std::string Repeat(const char* text, int n) {
    std::string all;
    for (int i = 0; i < n; ++i)
        all += text;
    return all;
}

class XmlFile : public testing::Test {
protected:
    std::string Content() const { return folder.Read("My.Sound.preset"); }

    // Has to be declared before path, whose initializer uses it.
    const CTestFolder folder;
    const std::string path = folder.At("My.Sound.preset");
};

} // namespace

TEST(XmlDataObject, WritesEachLayout) {
    const struct {
        EXmlLayout layout;
        const char* root;
    } cases[] = {{EXmlLayout::Attributes, R"(<R a="3" s="x" d="YWJj"><o v="0.5" b="1" /></R>)"},
                 {EXmlLayout::Elements, R"(<R><a>3</a><s>x</s><d>YWJj</d><o><v>0.5</v><b>1</b></o></R>)"},
                 {EXmlLayout::TypedElements,
                  R"(<R><INTEGER name="a">3</INTEGER><STRING name="s">x</STRING><DATA name="d">YWJj</DATA>)"
                  R"(<OBJECT name="o"><DOUBLE name="v">0.5</DOUBLE><BOOL name="b">1</BOOL></OBJECT></R>)"}};
    for (const auto& c : cases) {
        CXmlDataObject document("R", c.layout);
        document.WriteInt("a", 7); // replaced below
        document.WriteInt("a", 3);
        document.WriteString("s", "x");
        document.WriteData("d", "abc", 3);
        document.WriteObject("o", CWrites([](IWriteDataStream& writer) {
                                 return writer.WriteDouble("v", 0.5) && writer.WriteBool("b", true);
                             }));
        EXPECT_EQ(Print(document), Declaration + c.root);

        CXmlDataObject copy("", c.layout);
        ASSERT_TRUE(Load(copy, Print(document)));
        int32_t a = 0;
        double v = 0;
        CByteBlock d;
        CReads o([&v](const IReadDataStream& reader) { return reader.ReadDouble("v", v); });
        EXPECT_TRUE(copy.ReadInt("a", a) && copy.ReadData("d", d) && copy.ReadObject("o", o));
        EXPECT_EQ(a, 3);
        EXPECT_EQ(d, CByteBlock({'a', 'b', 'c'}));
        EXPECT_EQ(v, 0.5);
    }
}

TEST(XmlDataObject, WritesNumbersWithTheirFullPrecision) {
    CXmlDataObject document("R");
    // Floats get up to 11 decimals and doubles up to 20. Zeros at the end are left out, so 0.5 is
    // printed as 0.5 in the test above.
    document.WriteFloat("f", 0.1f);
    document.WriteDouble("d", 0.1);
    // 0.4f was already rounded to a float, so its error shows from the ninth decimal on.
    document.WriteDouble("rate", static_cast<double>(0.4f));
    EXPECT_EQ(Print(document), Declaration + R"(<R f="0.10000000149" d="0.10000000000000000555" )"
                                             R"(rate="0.40000000596046447754" />)");
}

TEST(XmlDataObject, TextsAreUnchangedAfterWritingAndReading) {
    // If they weren't escaped, a parser could turn line breaks and tabs in attributes into blanks,
    // and &#x41; into A.
    for (const char* text : {"a &#x41; & \"b\"", "Ü µ Ω 日本", "<'>&amp;", "two\nlines\tand  blanks ", ""}) {
        for (const EXmlLayout layout : {EXmlLayout::Attributes, EXmlLayout::Elements}) {
            CXmlDataObject document("R", layout);
            document.WriteString("s", text);
            CXmlDataObject copy("R", layout);
            ASSERT_TRUE(Load(copy, Print(document))) << text;
            Core::CCharString read = "?";
            EXPECT_TRUE(copy.ReadString("s", read));
            EXPECT_STREQ(read.GetString(), text);
        }
    }
}

TEST(XmlDataObject, ReadsLeniently) {
    CXmlDataObject document("R");
    // The root may have another name than the one given to the constructor. The value of five is
    // broken, because base64 comes in groups of four characters and this has five.
    ASSERT_TRUE(Load(document, R"(<Other n="12abc" w="abc" five="YWJjZ" b="2" nan="nan"><o /></Other>)"));
    int32_t n = 5;
    EXPECT_TRUE(document.ReadInt("n", n));
    EXPECT_EQ(n, 12);
    // The value exists, so the call succeeds, but it contains no number, so n keeps the 12 from
    // before.
    EXPECT_TRUE(document.ReadInt("w", n));
    EXPECT_EQ(n, 12);
    EXPECT_FALSE(document.ReadInt("none", n));
    float f = 2;
    EXPECT_TRUE(document.ReadFloat("nan", f));
    EXPECT_EQ(f, 2);
    bool b = true;
    EXPECT_TRUE(document.ReadBool("b", b));
    EXPECT_TRUE(b);
    CByteBlock data = {1, 2};
    EXPECT_TRUE(document.ReadData("five", data));
    // Unlike a number that can't be parsed, broken data doesn't leave the old value: the two bytes
    // are gone.
    EXPECT_TRUE(data.empty());
    Core::CCharString text = "?";
    EXPECT_TRUE(document.ReadString("o", text));
    EXPECT_STREQ(text.GetString(), "");
}

TEST(XmlDataObject, RejectsInvalidAndIncompleteDocuments) {
    // A parser that calls itself for each level could use up the stack with this.
    const std::string deep = Repeat("<a>", 1'000'000);
    const std::vector<std::string> texts = {"",
                                            "words",
                                            deep,
                                            deep + Repeat("</a>", 1'000'000),
                                            "<Preset><a></b></Preset>",
                                            "<Preset a=\"1\"><model b=\"",
                                            "<Preset a=\"1\"><model>",
                                            "<Preset",
                                            "<?xml version=\"1.0\" ",
                                            "<!-- -->",
                                            "</a><a>"};
    for (const auto& text : texts) {
        CXmlDataObject document("R");
        EXPECT_FALSE(Load(document, text)) << text.substr(0, 40);
        int32_t a = 0;
        // WriteInt is called only if ReadInt returns false, so this checks that both refuse.
        EXPECT_FALSE(document.ReadInt("a", a) || document.WriteInt("a", a));
    }
    CXmlDataObject document("R");
    // The root counts as the first level, so exactly MaxXmlDepth levels are accepted. One more is
    // refused, even by a document that was loaded successfully before.
    EXPECT_TRUE(Load(document, Repeat("<a>", MaxXmlDepth) + Repeat("</a>", MaxXmlDepth)));
    EXPECT_FALSE(Load(document, Repeat("<a>", MaxXmlDepth + 1) + Repeat("</a>", MaxXmlDepth + 1)));
}

TEST(XmlDataObject, RefusesToWriteDocumentsThatAreTooDeepToBeRead) {
    struct CNested final : public virtual ISerialize {
        explicit CNested(int depth) : depth(depth) {}
        bool SerializeTo(IWriteDataStream& writer) const override {
            if (depth > 0) writer.WriteObject("a", CNested(depth - 1));
            return true; // like objects that ignore errors and write the rest of their values
        }
        int depth;
    };
    Core::CCharString text;
    // Together with the root, CNested(depth) makes depth + 1 levels. So the first pass just
    // reaches the limit, and the second exceeds it by one.
    for (const int depth : {MaxXmlDepth - 1, MaxXmlDepth}) {
        CXmlDataObject document("R");
        CNested(depth).SerializeTo(document);
        EXPECT_EQ(document.WriteToString(text), depth < MaxXmlDepth);
    }
    CXmlDataObject copy("R");
    // The second call of WriteToString failed, but text must still hold a document that can be
    // read.
    EXPECT_TRUE(Load(copy, text.GetString()));
}

TEST(XmlDataObject, RefusesToWriteInvalidNames) {
    for (const char* const name : {"a b", "1", "", "a=\"", "x>"})
        for (const bool isObject : {false, true}) {
            CXmlDataObject document("R");
            // The result isn't checked here, because the error must also show up later, in
            // WriteToString.
            isObject ? document.WriteObject(name, CNumbers({})) : document.WriteInt(name, 1);
            std::string text;
            EXPECT_FALSE(document.WriteToString(text)) << name;
        }
}

// If two blocks of data are too large together, the first one and all other values are still written.
TEST(XmlDataObject, LeavesOutDataThatWouldMakeItTooLarge) {
    // A block of 30 MiB becomes 40 MiB in base64, so both together need 80 MiB.
    constexpr int size = 30 << 20; // a third larger in base64
    const std::string data(size, 'x');
    for (const size_t moreData : {size_t{0}, size_t{80} << 20}) {
        CXmlDataObject document("R", EXmlLayout::Attributes, moreData);
        bool isSecondWritten = false;
        const bool isAllWritten =
            document.WriteObject("o", CWrites([&](IWriteDataStream& writer) {
                                     EXPECT_TRUE(writer.WriteData("first", data.data(), size));
                                     // Returning false makes WriteObject return false too,
                                     // although the object stays in the document with its first
                                     // block.
                                     return isSecondWritten = writer.WriteData("second", data.data(), size);
                                 }));
        EXPECT_EQ(isSecondWritten, moreData > 0);
        EXPECT_EQ(isAllWritten, isSecondWritten);
        document.WriteInt("a", 1);
        std::string text;
        ASSERT_TRUE(document.WriteToString(text));
        CXmlDataObject copy("R", EXmlLayout::Attributes, moreData), usual("R");
        // The limit also applies to reading, so a document with both blocks needs a reader that
        // allows more data. This line must come before text is moved away.
        EXPECT_EQ(usual.ReadFromString(text), moreData == 0);
        ASSERT_TRUE(copy.ReadFromString(std::move(text)));
        int32_t a = 0;
        EXPECT_TRUE(copy.ReadInt("a", a));
        // In both passes the first block must be complete, and the second must be found exactly if
        // it was written.
        CReads o([&](const IReadDataStream& reader) {
            CByteBlock first, second;
            return reader.ReadData("first", first) && first.size() == data.size() &&
                   reader.ReadData("second", second) == isSecondWritten;
        });
        EXPECT_TRUE(copy.ReadObject("o", o));
    }
}

// Recorded curves may be this long. With a linear search for each value, the test would take minutes.
TEST(XmlDataObject, HandlesManyValuesQuickly) {
    constexpr int count = 200'000;
    for (const EXmlLayout layout : {EXmlLayout::Attributes, EXmlLayout::TypedElements}) {
        CXmlDataObject document("R", layout);
        for (int i = 0; i < count; ++i)
            document.WriteInt(ItemKey("value", i).GetString(), i);
        document.WriteInt("value77", -1); // replaces the value 77
        CXmlDataObject copy("R", layout);
        ASSERT_TRUE(Load(copy, Print(document)));
        int wrong = 0;
        for (int i = 0; i < count; ++i) {
            int32_t value = -2;
            wrong += !copy.ReadInt(ItemKey("value", i).GetString(), value) || value != i;
        }
        // Only value77 differs, since it was replaced by -1. Another count would mean that values
        // were lost or mixed up, or that the replacement failed.
        EXPECT_EQ(wrong, 1);

        // Old names such as value100 must not be found after this, and names that are used again
        // must get their new values: value99 is now 99 + 1 = 100.
        copy.Clear();
        for (int i = 0; i < 100; ++i)
            copy.WriteInt(ItemKey("value", i).GetString(), i + 1);
        int32_t last = 0;
        EXPECT_TRUE(copy.ReadInt("value99", last));
        EXPECT_EQ(last, 100);
        EXPECT_FALSE(copy.HasKey("value100"));
    }
}

// These texts could mislead a check that counts tags without parsing quotes, comments and invalid bytes.
TEST(XmlDataObject, RejectsDeepDocumentsDespiteConfusingTags) {
    // An end tag inside quotes, a comment or CDATA closes nothing, so the element before it stays
    // open. In valid UTF-8, the byte \xf0 begins a character of four bytes. A check that skipped
    // three more bytes after it would miss a quote or a tag here.
    const struct {
        const char* text;
        // True if the repeated elements lie side by side, so that loading must succeed.
        bool flat;
    } cases[] = {
        {"<a b=\"\xf0\"></a>\">", true}, {"\xf0<a>\xf0</a>", true},     {"<a b='</a>' />", true},
        {"<a b='>'></a>", true},         {"<a b='></a>'>", false},      {"<a b=c\"></a><a d=\">\">", false},
        {"<?xml foo=\"><a>\">", false},  {"<?x \"><a>\">", false},      {"<1 \"><a>\">", false},
        {"<a><!-- </a> -->", false},     {"<a><![CDATA[</a>]]>", false}};
    for (const auto& c : cases) {
        CXmlDataObject document("R");
        // The root r is needed because a document can't have several roots. Flat texts then have
        // two levels, far below the limit, however often they are repeated.
        EXPECT_EQ(Load(document, "<r>" + Repeat(c.text, 300'000) + "</r>"), c.flat) << c.text;
    }
}

TEST(XmlDataObject, ReadsInvalidUtf8AsLatin1) {
    CXmlDataObject document("R");
    // A byte order mark announces UTF-8, but s contains the single byte \xe9, which is é in
    // Latin-1. The é in t is valid UTF-8 with two bytes and must not be read as two Latin-1
    // characters because of it.
    ASSERT_TRUE(Load(document, "\xef\xbb\xbf<R s=\"caf\xe9\" t=\"é\" />"));
    Core::CCharString s, t;
    EXPECT_TRUE(document.ReadString("s", s) && document.ReadString("t", t));
    EXPECT_STREQ(s.GetString(), "café");
    EXPECT_STREQ(t.GetString(), "é");
}

TEST_F(XmlFile, IsWrittenWithOneElementPerLine) {
    CXmlDataObject document("Preset");
    document.WriteInt("a", 1);
    document.WriteObject("o", CWrites([](IWriteDataStream& writer) {
                             return writer.WriteObject("p", CNumbers({{"v", 2}}));
                         }));
    ASSERT_TRUE(document.SaveFile(path.c_str()));
    EXPECT_EQ(Content(),
              Declaration + "\n<Preset a=\"1\">\n    <o>\n        <p v=\"2\" />\n    </o>\n</Preset>\n");
    CXmlDataObject copy("Other");
    ASSERT_TRUE(copy.LoadFile(path.c_str()));
    EXPECT_EQ(Print(copy), Print(document));
    EXPECT_FALSE(copy.LoadFile(folder.At("none").c_str()));

    document.WriteString("long", std::string(1'000'000, 'x').c_str());
    ASSERT_TRUE(document.SaveFile(path.c_str()));
    ASSERT_TRUE(copy.LoadFile(path.c_str()));
    // EXPECT_EQ would print both texts, with a million characters each, if they differed.
    EXPECT_TRUE(Print(copy) == Print(document));
}

TEST_F(XmlFile, KeepsItsOldContentWhenTheDiskIsFull) {
    CXmlDataObject document("Preset");
    document.WriteString("progName", "old");
    ASSERT_TRUE(document.SaveFile(path.c_str()));
    const std::string old = Content();

    // This makes the file longer than the 100 bytes allowed below, so saving fails after the old
    // file was written without a limit.
    document.WriteString("progName", std::string(200, 'x').c_str());
    rlimit free;
    getrlimit(RLIMIT_FSIZE, &free);
    // Only the soft limit is lowered. An ordinary process can raise it again up to rlim_max, but
    // couldn't raise a lowered hard limit.
    const rlimit full = {100, free.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    const bool saved = document.SaveFile(path.c_str());
    // Comes before the checks, because the limit applies to the whole process, including files
    // that the test framework may write.
    setrlimit(RLIMIT_FSIZE, &free);

    EXPECT_FALSE(saved);
    EXPECT_EQ(Content(), old);
    // The one entry is the preset itself, so no temporary file is left. The iterator leaves out .
    // and .. by itself.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.path), {}), 1);
}
