/*
 * Checks the library's functions at the edges of their domains, the shape of the response curves,
 * and the search by name. The special values are rows of a table that a common helper compares, so
 * a new case needs just one more row. The curves are tested in pairs of a function and its
 * inverse, ordered by how strongly they are bent.
 */
#include "math/LibraryFunction.h"

#include <gtest/gtest.h>

#include <limits>

namespace Ardel::Math {

using namespace FunctionsLibrary;

constexpr double nan = std::numeric_limits<double>::quiet_NaN();
constexpr double inf = std::numeric_limits<double>::infinity();

// NaN differs from itself, so an expected NaN needs its own check. The line of the row is printed,
// since all rows fail at the same place otherwise.
void ExpectSame(double value, double expected, int line) {
    if (std::isnan(expected))
        EXPECT_TRUE(std::isnan(value)) << "line " << line << ": " << value;
    else
        EXPECT_DOUBLE_EQ(value, expected) << "line " << line;
}

TEST(FunctionsLibrary, HandlesSpecialValues) {
    // Modulo works on whole numbers: 7.9 and 3.2 become 7 and 3, which leaves 1. A divisor of 0.5
    // becomes 0 and gives 0 instead of a division by zero, and the smallest 32-bit integer with -1
    // must not overflow. Max returns its first argument if one of them is NaN, so the order of
    // arguments matters.
    const struct {
        int line;
        double value;
        double expected;
    } rows[] = {
        {__LINE__, SquareRoot(4), 2},
        {__LINE__, SquareRoot(-4), 0},
        {__LINE__, SquareRoot(nan), 0},
        {__LINE__, Round(2.5), 3},
        {__LINE__, Round(-2.5), -3},
        {__LINE__, Round(-0.5), -1},
        {__LINE__, Round(0.4999), 0},
        {__LINE__, Round(1e12), 1e12},
        {__LINE__, 1 / Round(-0.2), inf}, // Round returns 0 here, not -0
        {__LINE__, Modulo(7.9, 3.2), 1},
        {__LINE__, Modulo(-7, 3), -1},
        {__LINE__, Modulo(7, -3), 1},
        {__LINE__, Modulo(7, 0.5), 0},
        {__LINE__, Modulo(-2147483648.0, -1), 0},
        {__LINE__, Not(-0.0), 1},
        {__LINE__, Not(1e-300), 0},
        {__LINE__, Not(nan), 0},
        {__LINE__, Max(nan, 2), nan},
        {__LINE__, Max(2, nan), 2},
        {__LINE__, Min(1, 2), 1},
        {__LINE__, And(nan, 1), 1},
        {__LINE__, Or(0, 0), 0},
        {__LINE__, Equality(nan, nan), 0},
        {__LINE__, NotEqual(nan, nan), 1},
        {__LINE__, Module(3, 4), 5},
        {__LINE__, Distance(3, 4), 1},
        {__LINE__, Normalize(5, 2, 2), 3},
        {__LINE__, Normalize(3, 2, 4), 0.5},
        {__LINE__, Denormalize(0.5, 2, 4), 3},
        {__LINE__, TodB(0), -inf},
        {__LINE__, TodB(FromdB(-6)), -6},
    };
    for (const auto& row : rows)
        ExpectSame(row.value, row.expected, row.line);
}

TEST(FunctionsLibrary, ResponseCurvesKeepZeroAndOneAndHaveInverses) {
    constexpr std::pair<CUnary*, CUnary*> pairs[] = {
        {NormExp, NormLog}, {NormExp1, NormLog1}, {NormExp2, NormLog2}, {NormExp3, NormLog3}};
    // Starts with the value of a straight line at 0.3, so even the first curve has to lie below
    // it.
    double last = 0.3;
    for (const auto& [exp, log] : pairs) {
        for (CUnary* shape : {exp, log}) {
            EXPECT_EQ(shape(0), 0);
            EXPECT_NEAR(shape(1), 1, 1e-12);
        }
        EXPECT_NEAR(log(exp(0.3)), 0.3, 1e-12);
        EXPECT_LT(exp(0.3), last); // each pair is bent more than the previous one
        last = exp(0.3);
    }
}

TEST(LibraryFunction, IsFoundOnlyByItsExactName) {
    ASSERT_TRUE(FindNamedFunction("sqrt"));
    EXPECT_EQ(FindNamedFunction("sqrt")->Evaluate(9), 3);
    ASSERT_TRUE(FindNamedBinaryFunction("max"));
    EXPECT_EQ(FindNamedBinaryFunction("max")->Evaluate(1, 2), 2);
    EXPECT_FALSE(FindNamedFunction("Sin"));
    // This name exists, but for two arguments, and the two kinds are searched separately.
    EXPECT_FALSE(FindNamedFunction("max"));
    EXPECT_FALSE(FindNamedFunction(nullptr));
}

} // namespace Ardel::Math
