/*
 * Checks how lists of named values and named attributes are written to data streams and read back.
 * The lists are filled by Make and compared through Values, which look only at the numbers. Each
 * test prepares a stream in memory, bends it where needed, and reads it into a container that
 * already has content, so that leftovers show up. The recurring contrast is between a complete
 * stream, where a missing entry is an error, and an incremental one, where it can mean that
 * nothing changed.
 */
#include "foundation/serialization/Lists.h"
#include "foundation/serialization/IncrementalMemDataObject.h"
#include "foundation/serialization/MemDataObject.h"
#include "foundation/serialization/NamedAttributesSerializer.h"
#include "foundation/serialization/NamedValue.h"

#include <gtest/gtest.h>

using namespace Ardel;
using namespace Ardel::Serialization;

namespace {

using Numbers = std::list<TSerializableNamedValue<int32_t>>;

Numbers Make(int n) {
    Numbers list;
    for (int i = 0; i < n; ++i)
        list.emplace_back("n", i);
    return list;
}

std::vector<int32_t> Values(const Numbers& list) {
    std::vector<int32_t> values;
    for (const auto& item : list)
        values.push_back(item.value);
    return values;
}

} // namespace

// The stream holds three elements, but the count is overwritten. With 4, the elements 0 to 2 are
// read, the fourth is missing and the result is false, yet the three stay in the list. The largest
// count must stop at the same place. A negative count reads as an empty list and succeeds.
TEST(Lists, ReadTheStoredNumberOfElementsUntilOneIsMissing) {
    const struct {
        int32_t count;
        bool ok;
        std::vector<int32_t> values;
    } cases[] = {{1, true, {0}},
                 {3, true, {0, 1, 2}},
                 {4, false, {0, 1, 2}},
                 {2147483647, false, {0, 1, 2}},
                 {-1, true, {}}};
    for (const auto& c : cases) {
        CMemDataObject stream;
        ASSERT_TRUE(TListSerializer(Make(3), "item").SerializeTo(stream));
        stream.WriteInt("itemCount", c.count);
        // Two old elements show that reading replaces the content instead of appending to it.
        Numbers list = {{"old", 9}, {"old", 9}};
        EXPECT_EQ(TStdContainerDeSerializer<Numbers::value_type>(list, "item").DeSerializeFrom(stream), c.ok);
        EXPECT_EQ(Values(list), c.values) << c.count;
    }
    // Without any count, a complete stream fails before the list is touched, so both elements
    // remain.
    Numbers list = Make(2);
    EXPECT_FALSE(
        TStdContainerDeSerializer<Numbers::value_type>(list, "item").DeSerializeFrom(CMemDataObject()));
    EXPECT_EQ(list.size(), 2u);
}

TEST(Lists, KeepElementsThatAnIncrementalStreamLacks) {
    CIncrementalMemDataObject difference(nullptr, true);
    difference.WriteObject("item2", TSerializableNamedValue<int32_t>("n", 7));
    // No count is stored, so the list keeps its four elements and only the one with index 2
    // becomes 7.
    Numbers list = Make(4);
    EXPECT_TRUE(TStdContainerDeSerializer<Numbers::value_type>(list, "item").DeSerializeFrom(difference));
    EXPECT_EQ(Values(list), std::vector<int32_t>({0, 1, 7, 3}));
    list = Make(1);
    // A stored count resizes the list even if elements are missing: from {0}, the first element is
    // kept, the second is a new one with the value 0, and the third is read as 7.
    difference.WriteInt("itemCount", 3);
    EXPECT_TRUE(TStdContainerDeSerializer<Numbers::value_type>(list, "item").DeSerializeFrom(difference));
    EXPECT_EQ(Values(list), std::vector<int32_t>({0, 0, 7}));
}

TEST(NamedValue, OnlyTextsMayBeMissingFromAnIncrementalStream) {
    const CIncrementalMemDataObject difference(nullptr, true);
    TSerializableNamedValue<const char*> text("n", "old");
    EXPECT_TRUE(text.DeSerializeFrom(difference));
    EXPECT_STREQ(text.value.GetString(), "old");
    TSerializableNamedValue<int32_t> number("n", 5);
    EXPECT_FALSE(number.DeSerializeFrom(difference));
    EXPECT_EQ(number.value, 5);
}

TEST(NamedAttributesSerializer, StoresTheAttributesByName) {
    Containers::CNamedAttributes attributes;
    // Set in reverse order, so that "a" at the front shows that the order of insertion isn't what
    // counts.
    attributes.SetAttribute("b", "2");
    attributes.SetAttribute("a", "1");
    CMemDataObject stream;
    ASSERT_TRUE(CSerializableNamedAttributes(&attributes).SerializeTo(stream));
    std::list<TSerializableNamedValue<const char*>> items;
    ASSERT_TRUE(DeSerializeStdContainer(stream, "namedValues", items, "item"));
    ASSERT_EQ(items.size(), 2u);
    EXPECT_STREQ(items.front().name.GetString(), "a");

    Containers::CNamedAttributes copy;
    copy.SetAttribute("old", "");
    EXPECT_TRUE(CSerializableNamedAttributes(&copy).DeSerializeFrom(stream));
    EXPECT_EQ(copy.GetCount(), 2);
    EXPECT_STREQ(copy.GetAttribute("b"), "2");

    // A missing list leaves the attributes alone in an incremental stream. In a complete one it is
    // an error, and the attributes are cleared as well.
    const CIncrementalMemDataObject nothingChanged(nullptr, true);
    EXPECT_TRUE(CSerializableNamedAttributes(&copy).DeSerializeFrom(nothingChanged));
    EXPECT_EQ(copy.GetCount(), 2);
    EXPECT_FALSE(CSerializableNamedAttributes(&copy).DeSerializeFrom(CMemDataObject()));
    EXPECT_EQ(copy.GetCount(), 0);
}
