/*
 * Parses formulas whose unknown names become parameters, and checks how values set later change
 * the results. A Create function returns an owner, or an empty result if the formula is rejected.
 * The owner's setters look up a name in one role, as a number, a function or a binary function,
 * and report whether it was found. The function object that the owner exposes is then evaluated
 * with the values set so far.
 */
#include "foundation/functions/ConstantFunction.h"
#include "math/FunctionPart.h"
#include "math/LibraryFunction.h"
#include "math/formula/Formula.h"

#include <gtest/gtest.h>

#include <set>
#include <string>

namespace Ardel::Math {

namespace {

using CNames = std::set<std::string>;

// Collects the names of an iterator, which must be moved to its start with First() before it is
// read. A set would hide a name that is reported twice, so the result of each insertion is
// checked.
CNames Read(std::unique_ptr<Containers::IConstValueIterator<const char*>> iterator) {
    CNames names;
    for (iterator->First(); !iterator->IsDone(); iterator->Next())
        EXPECT_TRUE(names.insert(iterator->GetCurrent()).second);
    return names;
}

const TFunction<FunctionsLibrary::Square> square;

} // namespace

TEST(ParametrizedFunction, UnknownNamesBecomeParameters) {
    // A name is classified by how it is used. sin(x), min and pi are known and x is the variable,
    // so none of these is a parameter, but sin without an argument is one. f occurs both with and
    // without an argument, and so is listed in two roles.
    const auto formula = CreateParametrizedFunctionFromFormula(
        "a * sin(x) + f(x) + f(pi) + g(x, 3) + min(x, a) + sin + f + voices[0].gain", "x");
    ASSERT_TRUE(formula);
    EXPECT_EQ(Read(formula->CreateParametersIterator()), (CNames{"a", "f", "sin", "voices[0].gain"}));
    EXPECT_EQ(Read(formula->CreateFunctionParametersIterator()), CNames{"f"});
    EXPECT_EQ(Read(formula->CreateBinaryFunctionParametersIterator()), CNames{"g"});
    // An unknown function can have one or two arguments. With three or none, the whole formula is
    // rejected.
    EXPECT_FALSE(CreateParametrizedFunctionFromFormula("f(1, 2, 3)", "x"));
    EXPECT_FALSE(CreateParametrizedFunctionFromFormula("a + f()", "x"));
}

TEST(ParametrizedFunction, UsesTheLatestValuesOfItsParameters) {
    const auto curve = CreateParametrizedFunctionFromFormula("a*f(x)+b", "x");
    // The reference is taken before any value is set, and has to show each later change without
    // being fetched again.
    const IFunction& function = curve->GetFunction();
    // Unset numbers count as 0, and an unset f returns its argument: 0 * 3 + 0 = 0, and with a = 2
    // the result is 2 * 3 + 0 = 6.
    EXPECT_EQ(function.Evaluate(3), 0);
    EXPECT_TRUE(curve->SetParameter("a", 2));
    EXPECT_EQ(function.Evaluate(3), 6);
    EXPECT_TRUE(curve->SetParameter("b", 1));
    EXPECT_TRUE(curve->SetFunctionParameter("f", square));
    // 2 * 3² + 1 = 19, and with a = 3 it is 3 * 9 + 1 = 28.
    EXPECT_EQ(function.Evaluate(3), 19);
    EXPECT_TRUE(curve->SetParameter("a", 3));
    EXPECT_EQ(function.Evaluate(3), 28);

    // A setter refuses a name that has another role, differs in case or is null. The last
    // evaluation shows that refused calls change nothing.
    EXPECT_FALSE(curve->SetParameter("f", 1));
    EXPECT_FALSE(curve->SetParameter("A", 1));
    EXPECT_FALSE(curve->SetParameter(nullptr, 1));
    EXPECT_FALSE(curve->SetFunctionParameter("a", square));
    EXPECT_FALSE(curve->SetBinaryFunctionParameter("f", TBinaryFunction<FunctionsLibrary::Sum>()));
    EXPECT_EQ(function.Evaluate(3), 28);
}

TEST(ParametrizedFunction, SetsAllUsesOfAName) {
    const auto constant = CreateParametrizedConstantFromFormula("a + a + f(a) * f(3)");
    EXPECT_TRUE(constant->SetParameter("a", 1));
    // 1 + 1 + f(1) * f(3) is 2 + 1 * 3 = 5 while f returns its argument, and 2 + 1 * 9 = 11 with
    // the square.
    EXPECT_EQ(constant->GetFunction().GetValue(), 5);
    EXPECT_TRUE(constant->SetFunctionParameter("f", square));
    EXPECT_EQ(constant->GetFunction().GetValue(), 11);

    const auto surface = CreateParametrizedBinaryFunctionFromFormula("g(x, y) + g(a, 2)", "x", "y");
    // The averages are (2 + 4) / 2 = 3 and (0 + 2) / 2 = 1, since a is still 0. With the product
    // and a = 5, the sum is 2 * 4 + 5 * 2 = 18.
    EXPECT_EQ(surface->GetFunction().Evaluate(2, 4), 4); // until g is set, it returns averages
    EXPECT_TRUE(surface->SetBinaryFunctionParameter("g", TBinaryFunction<FunctionsLibrary::Product>()));
    EXPECT_TRUE(surface->SetParameter("a", 5));
    EXPECT_EQ(surface->GetFunction().Evaluate(2, 4), 18);
}

// A curve that is fed back into its own formula grows up to the limit and stays there.
TEST(ParametrizedFunction, RefusesFunctionsThatNestTooDeep) {
    const auto curve = CreateParametrizedFunctionFromFormula("f(x) + 1", "x");
    int accepted = 0;
    // Each accepted call nests the curve as it was before the call, which adds 1 to its value: 1
    // at first, 2 after one call. The bound of 1000 ends the loop if nothing is ever refused.
    while (accepted < 1000 && curve->SetFunctionParameter("f", curve->GetFunction()))
        ++accepted;
    EXPECT_GT(accepted, 50);
    EXPECT_LT(accepted, 1000);
    EXPECT_LE(GetNesting(curve->GetFunction()).depth, Serialization::MaxObjectDepth);
    EXPECT_EQ(curve->GetFunction().Evaluate(0), accepted + 1);
}

} // namespace Ardel::Math
