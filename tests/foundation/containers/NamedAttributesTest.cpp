#include "foundation/containers/NamedAttributes.h"

#include <gtest/gtest.h>

#include <map>
#include <string>

using Ardel::Containers::CNamedAttributes;
using Ardel::Containers::IConstNamedAttributes;

namespace {

std::map<std::string, std::string> Read(const IConstNamedAttributes& attributes) {
    std::map<std::string, std::string> pairs;
    const auto names = attributes.CreateNamesIterator();
    const auto values = attributes.CreateValuesIterator();
    for (names->First(), values->First(); !names->IsDone(); names->Next(), values->Next())
        pairs[names->GetCurrent()] = values->GetCurrent();
    EXPECT_TRUE(values->IsDone());
    EXPECT_EQ(pairs.size(), static_cast<size_t>(attributes.GetCount()));
    return pairs;
}

} // namespace

TEST(NamedAttributes, KeepOneValueForEachName) {
    CNamedAttributes attributes;
    EXPECT_EQ(attributes.GetAttribute("width"), nullptr);
    attributes.SetAttribute("width", "1");
    attributes.SetAttribute("Width", "2");
    attributes.SetAttribute("width", "3");
    attributes.SetAttribute("empty", nullptr);
    attributes.SetAttribute("", "x");
    attributes.SetAttribute(nullptr, "x");
    EXPECT_EQ(Read(attributes),
              (std::map<std::string, std::string>{{"width", "3"}, {"Width", "2"}, {"empty", ""}}));
    EXPECT_STREQ(attributes.GetAttribute("empty"), "");
    EXPECT_EQ(attributes.GetAttribute(""), nullptr);
    EXPECT_EQ(attributes.GetAttribute(nullptr), nullptr);

    attributes.SetAttribute("width", nullptr);
    EXPECT_STREQ(attributes.GetAttribute("width"), "");
    attributes.RemoveAttribute("width");
    attributes.RemoveAttribute("absent");
    attributes.RemoveAttribute(nullptr);
    EXPECT_EQ(attributes.GetCount(), 2);
    attributes.Clear();
    attributes.SetAttribute("again", "1");
    EXPECT_EQ(attributes.GetCount(), 1);
}

TEST(NamedAttributes, CopyingReplacesAllAttributes) {
    CNamedAttributes source, target;
    for (int i = 0; i < 100; ++i)
        source.SetAttribute(("name" + std::to_string(i)).c_str(), std::to_string(i).c_str());
    target.SetAttribute("old", "1");
    target = source;
    const auto expected = Read(source);
    EXPECT_EQ(Read(target), expected);
    target.CopyFrom(target);
    EXPECT_EQ(Read(target), expected);
    const CNamedAttributes copy(target);
    target.Clear();
    EXPECT_EQ(Read(copy), expected);
}
