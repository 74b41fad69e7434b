/*
 * Checks the typed values behind the in-memory streams, and that whole states survive the way
 * through an XML document. The buffer tests feed hand-written type and value attributes through
 * ReadBuffer, to reach contents that the setters would not produce. The later tests write an
 * object to a document, read it into another one and compare the two. The last ones do the same
 * with CKeptState, which takes in values without being told their names and must give them back,
 * also after an incremental stream has changed some of them.
 */
#include "foundation/serialization/IncrementalMemDataObject.h"
#include "foundation/serialization/KeptState.h"
#include "foundation/serialization/XmlDataObject.h"
#include "tests/foundation/serialization/Streams.h"

#include <gtest/gtest.h>

#include <cstring>

using namespace Ardel;
using namespace Ardel::Serialization;

namespace {

// Wraps the attributes in an element b, reads it as a buffer and checks that reading succeeds or
// fails as expected. The buffer is returned in both cases, so that a caller can go on with what a
// failed read left behind.
std::unique_ptr<CDataBuffer> ReadBuffer(const char* attributes, bool expected = true) {
    const std::string text = std::string("<R><b ") + attributes + " /></R>";
    CXmlDataObject document("R");
    EXPECT_TRUE(document.ReadFromString(text.c_str(), static_cast<int>(text.size())));
    auto buffer = std::make_unique<CDataBuffer>();
    EXPECT_EQ(document.ReadObject("b", *buffer), expected);
    return buffer;
}

} // namespace

TEST(DataBuffer, DoesNotConvertBetweenTypes) {
    CDataBuffer buffer;
    buffer.ChangeToPlainValue().SetInt(3);
    int32_t i = 0;
    // The variables start with values other than 3, and the joined conditions require that both
    // conversions are refused.
    float f = 1;
    double d = 1;
    EXPECT_TRUE(buffer.GetBlock().GetInt(i));
    EXPECT_FALSE(buffer.GetBlock().GetFloat(f) || buffer.GetBlock().GetDouble(d));
    EXPECT_TRUE(buffer.GetBlock().EqualsInt(3));
    EXPECT_FALSE(buffer.GetBlock().EqualsFloat(3) || buffer.GetBlock().EqualsInt(4));
    // A null string and an empty string are different values, and neither equals the other.
    buffer.ChangeToPlainValue().SetString(nullptr);
    EXPECT_TRUE(buffer.GetBlock().EqualsString(nullptr));
    EXPECT_FALSE(buffer.GetBlock().EqualsString(""));
    buffer.ChangeToPlainValue().SetString("");
    EXPECT_TRUE(buffer.GetBlock().EqualsString(""));
    EXPECT_FALSE(buffer.GetBlock().EqualsString(nullptr));
    buffer.ChangeToPlainValue().SetData("abc", 3);
    // Length and content both count: "ab" is a prefix, "abcd" is longer, and "abd" has the right
    // length but another last byte.
    for (const std::string data : {"abc", "ab", "abcd", "abd"})
        EXPECT_EQ(buffer.GetBlock().EqualsData(data.data(), static_cast<int>(data.size())), data == "abc");
}

TEST(DataBuffer, ReadsStoredBlocks) {
    Core::CCharString text;
    EXPECT_TRUE(ReadBuffer(R"(type="5" value="YWJj")")->GetBlock().GetString(text)); // no terminating zero
    EXPECT_STREQ(text.GetString(), "abc");
    int32_t number = 0;
    EXPECT_TRUE(ReadBuffer(R"(type="2" value="AwAAAA==")")->GetBlock().GetInt(number));
    EXPECT_EQ(number, 3);
    EXPECT_FALSE(ReadBuffer(R"(type="2" value="AwAA")")->GetBlock().GetInt(number)); // 3 of 4 bytes
    bool flag = false;
    EXPECT_TRUE(ReadBuffer(R"(type="1" value="Bw==")")->GetBlock().GetBool(flag)); // the byte 7
    EXPECT_TRUE(flag);
    // Type and value are both required here: reading fails if either attribute is missing.
    ReadBuffer(R"(type="0")", false);
    ReadBuffer(R"(value="AwAAAA==")", false);
}

// Apart from the entry without a value, these records are read successfully, although their types
// or values are odd. Storing must work for all of them, including the buffer whose reading failed,
// since a document has to remain writable after it was opened.
TEST(DataBuffer, CanBeStoredAgainWhateverWasRead) {
    for (const char* attributes : {R"(type="6" value="YWJjZ")", R"(type="0")", R"(type="-1" value="")",
                                   R"(type="77" value="YWJj")", R"(type="5" value="")"}) {
        const auto buffer = ReadBuffer(attributes, strcmp(attributes, R"(type="0")") != 0);
        CXmlDataObject document("R");
        EXPECT_TRUE(document.WriteObject("b", *buffer)) << attributes;
    }
}

// The second write replaces the first, so the document lists a single item. Reading the key as
// another type fails and leaves the caller's variable at 7.
TEST(MemDataObject, HasOneTypedValuePerKey) {
    CMemDataObject object;
    object.WriteInt("a", 1);
    object.WriteInt("a", 2);
    double d = 7;
    EXPECT_FALSE(object.ReadDouble("a", d));
    EXPECT_EQ(d, 7);
    CXmlDataObject document("R");
    EXPECT_TRUE(object.SerializeTo(document));
    Core::CCharString text;
    document.WriteToString(text);
    // Names and values are stored apart: attribute ItemName0 of the parent holds the key, and the
    // child Item0 its type and value.
    EXPECT_STREQ(text.GetString(),
                 R"(<?xml version="1.0" encoding="utf-8" ?>)"
                 R"(<R ItemsCount="1" ItemName0="a"><Item0 type="2" value="AgAAAA==" /></R>)");
    object.RemoveKey("a");
    EXPECT_FALSE(object.HasKey("a"));
}

TEST(MemDataObject, CanBeStoredInADocument) {
    CMemDataObject object;
    object.WriteString("s", "text");
    object.WriteFloat("f", 0.1f);
    object.WriteData("d", "abc", 3);
    // Empty data still counts as a stored value: reading it succeeds below and empties the target,
    // which starts with one byte to make that visible.
    object.WriteData("none", nullptr, 0);
    object.WriteObject("o", CNumbers({{"n", 5}}));
    CXmlDataObject document("R");
    ASSERT_TRUE(document.WriteObject("state", object));
    CMemDataObject copy;
    // Reading replaces the whole content, so this key must be gone afterwards.
    copy.WriteInt("old", 1);
    ASSERT_TRUE(document.ReadObject("state", copy));
    EXPECT_FALSE(copy.HasKey("old"));
    Core::CCharString s;
    float f = 0;
    CNumbers o({{"n", 0}});
    EXPECT_TRUE(copy.ReadString("s", s) && copy.ReadFloat("f", f) && copy.ReadObject("o", o));
    EXPECT_STREQ(s.GetString(), "text");
    EXPECT_EQ(f, 0.1f);
    EXPECT_EQ(o.values["n"], 5);
    CByteBlock data, none = {1};
    EXPECT_TRUE(copy.ReadData("d", data) && copy.ReadData("none", none));
    EXPECT_EQ(data, CByteBlock({'a', 'b', 'c'}));
    EXPECT_TRUE(none.empty());
}

// Only one item exists, whatever the count says. With 2147483647 it must still be read, without a
// loop or an allocation of that size getting in the way; with -1 nothing is read. The result of
// DeSerializeFrom is left open, only the presence of the key is checked.
TEST(MemDataObject, DoesNotTrustTheStoredCount) {
    for (const char* count : {"2147483647", "-1"}) {
        const std::string text = std::string("<R ItemsCount=\"") + count +
                                 R"(" ItemName0="a"><Item0 type="2" value="AgAAAA==" /></R>)";
        CXmlDataObject document("R");
        ASSERT_TRUE(document.ReadFromString(text.c_str(), static_cast<int>(text.size())));
        CMemDataObject object;
        object.DeSerializeFrom(document);
        EXPECT_EQ(object.HasKey("a"), count[0] != '-');
    }
}

// Otherwise, a song would change each time it is opened and saved.
TEST(KeptState, IsSavedInTheSameOrderEachTime) {
    const auto openAndSave = [](const std::string& text) {
        CXmlDataObject document("R"), written("R");
        EXPECT_TRUE(document.ReadFromString(text));
        CKeptState state;
        EXPECT_TRUE(state.DeSerializeFrom(document) && state.SerializeTo(written));
        std::string saved;
        EXPECT_TRUE(written.WriteToString(saved));
        return saved;
    };
    // The first save may order the attributes differently from the input, so it is the second save
    // that is compared with the first. The search for the value rules out that both are equal
    // merely because they are empty.
    const std::string saved = openAndSave(R"(<R name="x" value="1" more="2"><o b="1" a="2"/></R>)");
    EXPECT_NE(saved.find("value=\"1\""), saved.npos);
    EXPECT_EQ(openAndSave(saved), saved);
}

// Reads a document, copies it through another type of stream, changes a value with an incremental stream, and
// writes the result to a document.
TEST(KeptState, KeepsAllValuesExceptChangedOnes) {
    const std::string text = R"(<R a="x &amp; y"><core n="1" m="2"><inner/></core></R>)";
    CXmlDataObject document("R"), written("R");
    ASSERT_TRUE(document.ReadFromString(text.c_str(), static_cast<int>(text.size())));
    // Created without arguments, this is a complete stream, unlike the incremental one used for
    // the change below.
    CIncrementalMemDataObject snapshot;
    CKeptState first, state;
    EXPECT_TRUE(first.DeSerializeFrom(document));
    EXPECT_TRUE(first.SerializeTo(snapshot));
    EXPECT_TRUE(state.DeSerializeFrom(snapshot));

    CIncrementalMemDataObject change(nullptr, true);
    // Only m is written, so n and the nested element inside the same object must survive the
    // merge.
    change.WriteObject("core", CWrites([](auto& writer) { return writer.WriteString("m", "3"); }));
    EXPECT_TRUE(state.DeSerializeFrom(change));
    EXPECT_TRUE(state.SerializeTo(written));
    // The change stored m as the string "3", but the document holds text, so it can be read as a
    // number like n.
    CNumbers core({{"n", 0}, {"m", 0}});
    Core::CCharString a;
    EXPECT_TRUE(written.ReadString("a", a) && written.ReadObject("core", core));
    EXPECT_STREQ(a.GetString(), "x & y");
    EXPECT_EQ(core.values, (std::map<std::string, int32_t>{{"n", 1}, {"m", 3}}));
    // The nested element has no values of its own that could be compared. It is therefore looked
    // up by name from within core.
    CReads inner([](const IReadDataStream& level) {
        CNumbers nothing({{"n", 0}});
        return level.ReadObject("inner", nothing);
    });
    EXPECT_TRUE(written.ReadObject("core", inner));
}
