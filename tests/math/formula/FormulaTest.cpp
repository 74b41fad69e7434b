/*
 * Tests how texts become function objects: constants, and functions of one or two named variables.
 * A formula that can't be used gives null and a message on the error stream. The tables fix the
 * order of operators and the treatment of odd characters, which existing formulas may depend on.
 * The last test ties the parser to serialization: it must reject whatever would be nested too
 * deeply to be read again.
 */
#include "math/formula/Formula.h"

#include <gtest/gtest.h>

#include "tests/math/Stored.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <string>

namespace Ardel::Math {

namespace {

std::string Repeat(const std::string& text, int count) {
    std::string all;
    for (int i = 0; i < count; ++i)
        all += text;
    return all;
}

} // namespace

TEST(Formula, ReportsErrorsInOneShortLine) {
    testing::internal::CaptureStderr();
    // The text has 500 lines, so the message can neither quote it completely nor copy its line
    // breaks.
    EXPECT_FALSE(CreateConstantFromFormula(Repeat("?) x\n", 500).c_str()));
    const std::string complaint = testing::internal::GetCapturedStderr();
    EXPECT_EQ(std::count(complaint.begin(), complaint.end(), '\n'), 1) << complaint;
    EXPECT_LT(complaint.size(), 100u);
}

TEST(Formula, ComputesConstants) {
    // Powers are evaluated from left to right, so 2^3^2 is 8^2, and a sign binds more strongly
    // than a power, so -2^2 is 4. Comparisons give 0 or 1 and can be chained: 3 < 2 is 0, and 0 <
    // 1 is 1. In "1..5", the unfinished number is skipped together with the second point, which
    // leaves 5.
    const struct {
        const char* text;
        double value;
    } cases[] = {
        {"2+3*4", 14},
        {"10-4-3", 3},
        {"(1 + 2) * 3", 9},
        {"2^3^2", 64},
        {"-2^2", 4},
        {"-(2^2)", -4},
        {"-(-2)", 2},
        {"2*-3", -6},
        {"3 < 2 < 1", 1},
        {"1 + 1 = 2", 1},
        {"1 == 2 or 1 <> 2 and 2 != 2", 0},
        {"1 || 0 && 0", 1}, // "and" is evaluated before "or"
        {"2 <= 2 && 2 >= 3", 0},
        {"!0+1", 2},
        {"not (not 5)", 1},
        {"true+true", 2},
        {"false", 0},
        {"7 % 3", 1},
        {"1/0", std::numeric_limits<double>::infinity()},
        {".5 + 1.25", 1.75},
        {"2*pi", 6.283185307179586},
        {"min(3, 2) + max(3, 2) * 10", 32},
        {"sqrt(abs(-16)) + floor(1.7) + ceil(1.2) + round(2.5)", 10},
        {"\tlog(exp(2))\r\n", 2},
        // Characters without a meaning are skipped.
        {"1 + ?2", 3},
        {"2 \xc3\xa4* 3", 6},
        // So are incomplete tokens, some of them with the next one or two characters.
        {"2 & 3", 2},
        {"2 |3", 2},
        {"1..5", 5},
        {"4 'text", 4},
        {"4 #1/2/2003", 4},
        {"'a\\q 3", 3},
    };
    for (const auto& [text, value] : cases) {
        const auto constant = CreateConstantFromFormula(text);
        ASSERT_TRUE(constant) << text;
        EXPECT_DOUBLE_EQ(constant->GetValue(), value) << text;
    }
}

// A second sign or "not" needs brackets: "- -2" fails, but "-(-2)" is valid. Names depend on
// capitals, and texts, dates, exponents and hexadecimal numbers aren't values here.
TEST(Formula, RejectsInvalidFormulas) {
    // clang-format off
    const char* const texts[] = {
        "", " ", "- -2", "--2", "!-2", "not not 1", "2 3", "2 pi", "pi 2", "or", "1 +", "(1", "1)", "1.",
        "1.5.3", "sin()", "sin(1,)", "sin(,)", "Sin(1)", "sin(1, 1)", "min(1)", "max(1, 2, 3)",
        "if(1, 2, 3)", "2*x", "PI", "'a' = 1", "#2001-01-01# > 0", "''", "1 + 'a", "1e3", "0x10", "1 + or", "true[",
        "'\\'' 1", "not", "2 and", "()",
    };
    // clang-format on
    for (const char* const text : texts)
        EXPECT_FALSE(CreateConstantFromFormula(text)) << text;
    EXPECT_FALSE(CreateConstantFromFormula(nullptr));
}

TEST(Formula, CanContainVariables) {
    const auto function = CreateFunctionFromFormula("-x^2 + sin(x) * cos(x)", "x");
    ASSERT_TRUE(function);
    EXPECT_DOUBLE_EQ(function->Evaluate(3), 9 + std::sin(3) * std::cos(3));
    EXPECT_FALSE(CreateFunctionFromFormula("x + y", "x"));
    // The built-in constant has priority over a variable of the same name, which would give 1.
    EXPECT_EQ(CreateFunctionFromFormula("pi", "pi")->Evaluate(1), M_PI);
    // The $ is skipped, so the minus has no right operand.
    EXPECT_EQ(CreateFunctionFromFormula("orange.1 - $", "orange.1"), nullptr);
    EXPECT_EQ(CreateFunctionFromFormula("order", "order")->Evaluate(4), 4); // "or" is a part of the name

    const auto binary = CreateBinaryFunctionFromFormula("exp(a / b) + !b", "a", "b");
    ASSERT_TRUE(binary);
    // !b is 0 for b = 2, so only the exponential function remains.
    EXPECT_DOUBLE_EQ(binary->Evaluate(1, 2), std::exp(0.5));
    // If both variables have the same name, the first one is used: 3 * 2 = 6, not 10.
    EXPECT_EQ(CreateBinaryFunctionFromFormula("a * 2", "a", "a")->Evaluate(3, 5), 6);
}

TEST(Formula, NamesMayBeItemsOfCollections) {
    EXPECT_EQ(CreateFunctionFromFormula("2*voices[12].gain", "voices[12].gain")->Evaluate(3), 6);
    EXPECT_EQ(CreateFunctionFromFormula("a1[*]", "a1[*]")->Evaluate(3), 3);
    EXPECT_EQ(CreateFunctionFromFormula("x[ + 1", "x")->Evaluate(3), 4); // any other bracket is skipped
    // An index must be a number or an asterisk, so this isn't a name.
    EXPECT_FALSE(CreateFunctionFromFormula("x[y]", "x"));
}

// All accepted formulas can be stored and read again. Deeper ones must not overflow the stack.
TEST(Formula, LimitsItsNesting) {
    const auto build = [](const std::string& text) { return CreateFunctionFromFormula(text.c_str(), "x"); };
    const int most = Serialization::MaxObjectDepth;

    // The most - 1 additions are nested to the left and reach exactly the greatest depth. With x =
    // 2, the result is (most - 1) + 2.
    const auto sum = build(Repeat("1+", most - 1) + "x");
    ASSERT_TRUE(sum);
    const auto stored = Load<IFunction>(Store(*sum));
    ASSERT_TRUE(stored);
    EXPECT_EQ(stored->Evaluate(2), most + 1);
    // Brackets alone create no functions, so this many are allowed around a single variable.
    EXPECT_TRUE(build(Repeat("(", most) + "x" + Repeat(")", most)));

    // The first count is just beyond the limit. The second would exhaust the stack if the parser
    // or a destructor went down recursively before the depth was checked.
    for (const int count : {most, 100000}) {
        EXPECT_FALSE(build(Repeat("1+", count) + "x")) << count;
        EXPECT_FALSE(build(Repeat("-(", count) + "x" + Repeat(")", count))) << count;
        EXPECT_FALSE(build(Repeat("sin(", count) + "x" + Repeat(")", count))) << count;
        // The quoted bracket must not count as a closing one. Otherwise each group would seem to
        // be closed at once, and the real depth would go unnoticed.
        EXPECT_FALSE(build(Repeat("(')'+", count + 1) + "x" + Repeat(")", count + 1))) << count;
        // The closing brackets come first, so a plain difference of both counts would only reach 1
        // at the end, despite the many open brackets.
        EXPECT_FALSE(build(Repeat(")", count) + "+" + Repeat("(", count + 1))) << count;
    }
}

} // namespace Ardel::Math
