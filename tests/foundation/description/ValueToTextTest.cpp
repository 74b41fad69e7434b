#include "foundation/description/ValueToText.h"

#include "foundation/description/ParamInfo.h"

#include <gtest/gtest.h>

#include <limits>

using namespace Ardel;
using namespace Ardel::DataModel::Objects;

namespace {

constexpr double notANumber = std::numeric_limits<double>::quiet_NaN();
constexpr double infinity = std::numeric_limits<double>::infinity();

std::string Text(const IParamValueToText& valueToText, double value) {
    return valueToText.ValueToText(value).GetString();
}

} // namespace

TEST(ValueToText, FillsTheTemplate) {
    const struct {
        const char* textTemplate;
        const char* format;
        double value;
        const char* expected;
    } cases[] = {
        {"{value} ms", "%.2f", 12.345, "12.35 ms"},
        {"L {{{value}}", "%.0f", 3, "L {3}"},
        {"a{b", "%.0f", 3, "a{b"},
        {"{foo} x", "%.0f", 3, "{foo} x"},
        {"{value}{value", "%.0f", 3, "3{value"},
        {"} {value} {{", "%.0f", 3, "} 3 {"},
        {"{unit}{value}", "%.0f", 3, "{unit}3"},
        {"", "%.0f", 3, ""},
        {"{a {value}", "%.0f", 3, "{a {value}"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Text(CParamValueToText(c.format, false, c.textTemplate), c.value), c.expected);
}

TEST(ValueToText, ScalesWithMetricPrefixes) {
    CParamValueToText suffixed("%.1f", true, "{value}");
    const struct {
        double value;
        const char* expected;
    } cases[] = {
        {4700, "4.7k"},     {2.5e6, "2.5M"},  {3e9, "3.0G"},  {2e13, "20.0T"}, {1e15, "1000000000000000.0"},
        {0.02, "0.0"},      {0.0005, "0.5m"}, {5e-7, "0.5µ"}, {5e-10, "0.5n"}, {0, "0.0"},
        {-4700, "-4700.0"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Text(suffixed, c.value), c.expected);
    suffixed.SetSpaceAfterValue(true);
    EXPECT_EQ(Text(suffixed, 4700), "4.7 k");
    EXPECT_EQ(Text(suffixed, 1), "1.0 ");
}

TEST(ValueToText, RoundsAndDropsTrailingZeros) {
    CParamValueToText text("%.2f", false, "{value}");
    text.SetDropTrailingZeros(true);
    EXPECT_EQ(Text(text, 2.5), "2.5");
    EXPECT_EQ(Text(text, 30), "30");
    text.SetNumberFormat("%.0f");
    EXPECT_EQ(Text(text, 100), "100");

    text.SetDropTrailingZeros(false);
    text.SetNumberFormat("%.4f");
    text.SetSignificantDigits(2);
    EXPECT_EQ(Text(text, 1234.5), "1200.0000");
    EXPECT_EQ(Text(text, -1234.5), "-1200.0000");
    EXPECT_EQ(Text(text, notANumber), "nan");

    for (const auto& [value, digits, rounded] : {std::tuple(0.012345, 3, 0.0123),
                                                 {0.04, 1, 0.04},
                                                 {0.06, 1, 0.06},
                                                 {-0.0996, 2, -0.1},
                                                 {0.001, 1, 0.001},
                                                 {0.25, 1, 0.3},
                                                 {1.0, 1, 1.0},
                                                 {1000.0, 1, 1000.0},
                                                 {999.6, 3, 1000.0},
                                                 {0.0, 1, 0.0}})
        EXPECT_DOUBLE_EQ(RoundToSignificantDigits(value, digits), rounded) << value;
    EXPECT_EQ(RoundToSignificantDigits(2.5, 0), 3);
    EXPECT_EQ(RoundToSignificantDigits(1e-300, 1000), 1e-300);
    EXPECT_EQ(RoundToSignificantDigits(infinity, 2), infinity);
}

TEST(ValueToText, ZeroHasNoMinusSign) {
    const struct {
        const char* format;
        double value;
        const char* expected;
    } cases[] = {
        {"%.1f", -0.04, "0.0"},    {"%.1f", -0.06, "-0.1"},    {"%.1f", -0.0, "0.0"},
        {"%+.1f", -0.04, "+0.0"},  {"%6.1f", -0.04, "   0.0"}, {"%.0f", -0.4, "0"},
        {"%.0e", -0.04, "-4e-02"}, {"%g", -0.0, "0"},          {"at %.1f", -0.04, "at 0.0"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Text(CParamValueToText(c.format, false, "{value}"), c.value), c.expected) << c.format;
    CParamValueToText text("%.2f", false, "{value}");
    text.SetDropTrailingZeros(true);
    EXPECT_EQ(Text(text, -0.004), "0");
}

// The formats come from skins. Whatever they contain, only one number is printed, in at most 511 characters.
TEST(ValueToText, AnyNumberFormatIsSafe) {
    const struct {
        const char* format;
        const char* expected;
    } cases[] = {
        {"%+06.1f", "+002.5"}, {"%d", "2.500000"},      {"%s%n", "2.500000"}, {"%.1f%.1f", "2.5"},
        {"%*.*f", "2.500000"}, {"%2 3.1f", "2.500000"}, {"%.1Lf", "2.5"},     {"%", "2.500000"},
        {"%.1f%%", "2.5%"},    {"%.1f µ", "2.5 µ"},     {"plain", "plain"},   {"%.1", "2.5"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Text(CParamValueToText(c.format, false, "{value}"), 2.5), c.expected) << c.format;

    for (const char* format : {"%.999999999f", "%999999999f", "%99999999999999999999.99999999999999999999f"})
        EXPECT_EQ(Text(CParamValueToText(format, false, "{value}"), 2.5).size(), 511u) << format;
}

TEST(ValueToText, SettersNotifyOfChangesOnly) {
    CParamValueToText text("%.1f", false, "{value}");
    int changes = 0;
    Core::CFunctionCommand count([&] { ++changes; });
    text.GetChangedEvent().AddListener(count);
    const auto setAll = [&] {
        text.SetTextTemplate("{value} Hz");
        text.SetNumberFormat("%.3f");
        text.SetValueSuffix(true);
        text.SetSignificantDigits(3);
        text.SetDropTrailingZeros(true);
        text.SetSpaceAfterValue(true);
    };
    setAll();
    EXPECT_EQ(changes, 6);
    setAll();
    EXPECT_EQ(changes, 6);
    const auto clone = text.Clone();
    EXPECT_EQ(Text(*clone, 1234.5), "1.23 k Hz");
}

TEST(ValueToText, NamesEnumerationValues) {
    const CEnumToText shapes("Sine;Triangle", 0);
    EXPECT_EQ(Text(shapes, 0.4), "Sine");
    EXPECT_EQ(Text(shapes, 0.6), "Triangle");
    for (const double outside : {-0.6, 2.0, 1e300, -1e300, infinity, notANumber})
        EXPECT_EQ(Text(shapes, outside), "Out Of Bounds") << outside;

    const CEnumToText offsets("minus two;minus one;zero;", -2);
    EXPECT_EQ(Text(offsets, -1.9), "minus two");
    EXPECT_EQ(Text(offsets, -1.2), "minus one");
    EXPECT_EQ(Text(offsets, 1), "");
    EXPECT_EQ(Text(CEnumToText("", 0), 0), "Out Of Bounds");

    double value = 7;
    EXPECT_FALSE(shapes.TextToValue("square", value));
    EXPECT_EQ(value, 7);
    EXPECT_TRUE(shapes.TextToValue("Triangle", value));
    EXPECT_EQ(value, 1);
    EXPECT_TRUE(offsets.TextToValue("minus two", value));
    EXPECT_EQ(value, -2);
    EXPECT_TRUE(offsets.Clone()->TextToValue("1", value));
    EXPECT_EQ(value, 1);
}

TEST(ValueToText, FindsLabelsInUpperAndLowerCase) {
    const CEnumToText notes("C;c;Löschen", 0);
    for (const auto& [typed, expected] : {std::pair("C", 0.0), {"c", 1.0}, {"LÖSCHEN", 2.0}}) {
        double value = 7;
        EXPECT_TRUE(notes.TextToValue(typed, value)) << typed;
        EXPECT_EQ(value, expected) << typed;
    }
    CParamDataToText text("%.0f", true, "{value}");
    text.SetParamInfo(
        CParamInfo(ParamInteger, 0, 1, 0, "Size", "", nullptr, std::make_unique<CEnumToText>("2K;4K", 0)));
    double value = 7;
    EXPECT_TRUE(text.TextToValue("4k", value)) << "this is a label, not 4000";
    EXPECT_EQ(value, 1);
    // A label may end like the unit, also if the parameter isn't limited to whole numbers.
    for (const int type : {ParamInteger, ParamContinuous}) {
        text.SetParamInfo(
            CParamInfo(type, 0, 2, 0, "Speed", "x", nullptr, std::make_unique<CEnumToText>("1x;2x;4x", 0)));
        value = 7;
        EXPECT_TRUE(text.TextToValue("2x", value));
        EXPECT_EQ(value, 1) << "this is the second label, not 2";
    }
}

TEST(ValueToText, ReadsTheLongMinusOfTheManual) {
    CParamDataToText text("%.1f", true, "{value} {unit}");
    text.SetParamInfo(CParamInfo(ParamContinuous, -20, 20, 0, "Gain", "dB", nullptr));
    for (const auto& [typed, expected] :
         {std::pair("−6", -6.0), {"−6.5 dB", -6.5}, {"−2k", -2000.0}, {"+6", 6.0}}) {
        double value = 0;
        EXPECT_TRUE(text.TextToValue(typed, value)) << typed;
        EXPECT_EQ(value, expected) << typed;
    }
    double value = 7;
    EXPECT_FALSE(text.TextToValue("−", value));
    // A label that contains the long minus is still found.
    text.SetParamInfo(
        CParamInfo(ParamInteger, 0, 1, 0, "Pad", "dB", nullptr, std::make_unique<CEnumToText>("0;−20", 0)));
    EXPECT_TRUE(text.TextToValue("−20 dB", value));
    EXPECT_EQ(value, 1);
}

TEST(ValueToText, DescribesAWholeParameter) {
    CParamDataToText text("%.1f", false,
                          "{name}: {text_value} {unit} ({value}; {min} to {max}, {default}; {comment}) {x}");
    int changes = 0;
    Core::CFunctionCommand count([&] { ++changes; });
    text.GetChangedEvent().AddListener(count);
    text.SetParamInfo(
        CParamInfo(ParamBoolean, 0, 2, 1, "Power", "W", nullptr, std::make_unique<CEnumToText>("off;on", 0)));
    EXPECT_EQ(changes, 1);

    const auto clone = text.Clone();
    text.SetParamInfo(CParamInfo());
    EXPECT_EQ(Text(*clone, 1), "Power: on W (1.0; 0.0 to 2.0, 1.0; ) {x}");
    double value = 7;
    EXPECT_TRUE(clone->TextToValue("on", value));
    EXPECT_EQ(value, 1);
    EXPECT_TRUE(clone->TextToValue("no", value)); // not a label, but accepted for all boolean parameters
    EXPECT_EQ(value, 0);
    EXPECT_FALSE(clone->TextToValue("maybe", value));
}
