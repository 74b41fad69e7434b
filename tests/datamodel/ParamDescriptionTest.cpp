/*
 * Checks how a parameter's description gets its type from a named attribute, and its value texts
 * from a string of labels separated by semicolons.
 */
#include "datamodel/CaptureParam.h"
#include "datamodel/ParamTextEnumValueBuilderString.h"
#include "datamodel/ParamType.h"

#include <gtest/gtest.h>

namespace Ardel::DataModel::Objects {
namespace {

TEST(ParamType, ReadsItsAttribute) {
    Containers::CNamedAttributes attributes;
    EXPECT_EQ(ParseParamType(attributes, "x_type"), ParamContinuous);
    // The comparison is case-sensitive. An unknown text gives a continuous parameter, as a missing
    // attribute does.
    for (const auto& [text, type] : {std::pair{"boolean", ParamBoolean},
                                     {"integer", ParamInteger},
                                     {"enumeration", ParamInteger},
                                     {"Boolean", ParamContinuous}}) {
        attributes.SetAttribute("x_type", text);
        EXPECT_EQ(ParseParamType(attributes, "x_type"), type) << text;
    }
}

TEST(ParamTextEnumValueBuilderString, FirstLabelIsForTheMinimum) {
    CParamInfo info(ParamInteger, -2, 0, 0, "Mode", "", "");
    {
        CParamTextEnumValueBuilderString labels(info);
        int changes = 0;
        Core::CFunctionCommand count([&] { ++changes; });
        info.GetInfoChangedEvent().AddListener(count);
        labels.SetValue("low;mid;high");
        labels.SetValue("low;mid;high");
        // Setting the same labels again is not notified.
        EXPECT_EQ(changes, 1);
        // The listener is destroyed at the end of this block, but the description lives on.
        info.GetInfoChangedEvent().RemoveListener(&count);
    }
    // The labels remain after the object that has set them is destroyed.
    EXPECT_STREQ(info.GetValueToText().ValueToText(-2).GetString(), "low");
    // Labels are counted from the minimum: 0 - (-2) = 2 selects the third one.
    EXPECT_STREQ(info.GetValueToText().ValueToText(0).GetString(), "high");
}

} // namespace
} // namespace Ardel::DataModel::Objects
