// Checks that every class of function objects can be stored, and that its identifier hasn't changed, because
// existing files contain it.
#include "foundation/functions/ConstantFunction.h"
#include "math/FunctionProxy.h"
#include "math/FunctionsCombination.h"
#include "math/FunctionsComposition.h"
#include "math/SweptCurvesFunction.h"
#include "math/SweptValues.h"

#include <gtest/gtest.h>

#include "tests/math/Stored.h"

#include <algorithm>
#include <cctype>
#include <string>

namespace Ardel::Math {

using namespace FunctionsLibrary;

template <class T>
using P = std::unique_ptr<T>;

template <class C, class... A>
auto Make(A&&... arguments) {
    return std::make_unique<C>(std::forward<A>(arguments)...);
}

template <CUnary* F>
P<IFunction> MakeUnary() {
    return Make<TFunction<F>>();
}
template <CBinary* F>
P<IBinaryFunction> MakeBinary() {
    return Make<TBinaryFunction<F>>();
}

// These overloads let one check handle all three kinds of functions. A constant ignores x, and a
// function of two variables gets two different values, for example 0.6 and 0.2, so exchanged
// arguments would be noticed.
double At(const IConstant& f, double) { return f.GetValue(); }
double At(const IFunction& f, double x) { return f.Evaluate(x); }
double At(const IBinaryFunction& f, double x) { return f.Evaluate(x, 2 * x - 1); }

// Compares the function with a copy that was stored and loaded and with a clone. Then it checks
// that its identifier creates an object, but only when spelled exactly.
template <class T>
void ExpectStorable(const std::string& typeId, const T& function) {
    SCOPED_TRACE(typeId);
    EXPECT_EQ(typeId, function.GetTypeId());
    const P<T> copy = Load<T>(Store(function));
    // Loading gives null if the class isn't registered for T. The check must end here then, as the
    // copy is used below.
    ASSERT_TRUE(copy);
    EXPECT_EQ(typeId, copy->GetTypeId());
    const P<T> clone = function.Clone();
    // The texts have six decimals, so smaller differences go unnoticed. The negative value also
    // reaches arguments for which some functions have no ordinary result.
    for (const double x : {-0.75, 0.0, 0.6}) { // compares texts, because NaN isn't equal to itself
        EXPECT_EQ(std::to_string(At(*copy, x)), std::to_string(At(function, x))) << x;
        EXPECT_EQ(std::to_string(At(*clone, x)), std::to_string(At(function, x))) << x;
    }

    std::string upper = typeId;
    // The parameter is unsigned, because std::toupper is undefined for negative characters.
    std::ranges::transform(upper, upper.begin(), [](unsigned char c) { return std::toupper(c); });
    EXPECT_TRUE(Runtime::Create<T>(typeId.c_str()));
    // Identifiers in mixed case must not be found in capitals. One that has no small letters is
    // equal to its capitalized text, so it must be found.
    EXPECT_EQ(Runtime::Create<T>(upper.c_str()) != nullptr, upper == typeId);
}

// Creates every function of a table by its identifier and compares it with the plain function in
// the same row, so an identifier that leads to another function is noticed.
template <class T>
void ExpectLibraryStorable(const auto& table) {
    for (const auto& entry : table) {
        const P<T> function = Runtime::Create<T>(entry.typeId);
        ASSERT_TRUE(function) << entry.typeId;
        // The branch must be chosen at compile time, since each kind of function accepts only its
        // own number of arguments.
        if constexpr (std::is_same_v<T, IFunction>)
            EXPECT_EQ(function->Evaluate(0.6), entry.function(0.6));
        else
            EXPECT_EQ(function->Evaluate(0.6, 0.2), entry.function(0.6, 0.2));
        ExpectStorable(entry.typeId, *function);
    }
}

// Fills three of four items with different functions. The gap has to survive storing, and the
// different items reveal a changed order, at least for operations in which the order matters.
template <CBinary* F>
P<IFunction> MakeOperation() {
    auto operation = Make<TFunctionsOperation<F>>(4);
    operation->SetFunction(0, MakeUnary<Cos>());
    operation->SetFunction(1, MakeUnary<Exp>()); // item 2 remains empty
    operation->SetFunction(3, Make<CConstantFunction>(0.5));
    return operation;
}

TEST(RegisteredFunctions, AreUnchangedAfterStoringAndLoading) {
    // The loops below only see what the tables contain, so a lost entry would pass without this
    // count. It must be adapted when a function is added.
    EXPECT_EQ(std::size(Unary) + std::size(Binary), 48U);
    ExpectLibraryStorable<IFunction>(Unary);
    ExpectLibraryStorable<IBinaryFunction>(Binary);

    // Six points go into a buffer for four, so it has wrapped around when it's stored. The points
    // from 0.4 to 1 remain. The checked offset -0.75 means the time 0.25, which is older than all
    // of them and gives the default 7.
    auto values = Make<CSweptValues>();
    values->Resize(4);
    values->SetDefaultValue(7);
    for (int i = 0; i < 6; ++i)
        values->AddPoint(0.2 * i, i * i);
    // At the offset -0.75, the time is 1.25, so the result is a mixture of both curves. The
    // functions passed here are temporary objects, so the history has to keep its own copies.
    auto curves = Make<CSweptCurvesFunction>();
    curves->Resize(4);
    curves->AddCurve(1, *MakeUnary<Cos>());
    curves->AddCurve(2, CConstantFunction(3));
    curves->SetDefaultFunction(*MakeUnary<Sin>());

    // The identifiers are written out instead of using the TypeId constants, as a changed constant
    // would otherwise agree with itself. The array is filled directly, because the elements of a
    // std::initializer_list can't be moved, and the functions have a unique owner.
    const std::pair<const char*, P<IFunction>> functions[] = {
        {"{72E2E475-5248-41cb-BBE2-9E1F1E4BAF30}", Make<CConstantFunction>(0.1)},
        {"{709DCE8B-8C2B-44c4-AF00-EF02D7F53121}", Make<CFunctionProxy>(MakeUnary<Square>())},
        {"{852FDB81-5DDA-4440-9598-AF98A8CFBC3D}", std::move(values)},
        {"{FA439331-DF20-4e00-8922-1FEEE83F9B39}",
         Make<CFunctionsCombination>(MakeUnary<Sin>(), MakeUnary<Exp>(), MakeBinary<Product>())},
        {"{C6B18AB7-10C4-46c3-975E-91255060ECA9}",
         Make<CFunctionsComposition>(MakeUnary<Square>(), MakeUnary<Cos>())},
        {"{B8280134-87FF-44ae-809E-1B645160B214}", MakeOperation<Sum>()},
        {"{F95377FF-6828-4a2d-8CB9-2A63C47EA65D}", MakeOperation<Difference>()},
        {"{41B8F3B2-540C-4c85-B874-FFA435C71129}", MakeOperation<Division>()},
        {"{3D5E106B-C306-476c-8817-24E755168A5C}", MakeOperation<Product>()},
    };
    for (const auto& [typeId, function] : functions)
        ExpectStorable(typeId, *function);

    const std::pair<const char*, P<IBinaryFunction>> binaryFunctions[] = {
        {"{D21815E0-885C-4996-B493-90E08E953055}", Make<CConstantBinaryFunction>(0.1)},
        {"{3F409A8F-20F5-4531-80DA-99441215C125}", Make<CBinaryFunctionProxy>(MakeBinary<Module>())},
        {"{D4E5AB2C-72BD-446e-BC18-BA7745DCA94A}", std::move(curves)},
        {"{A8FBFEF4-0FFE-41a6-83AC-D8B94B84AABF}",
         Make<CBinaryFunctionsCombination>(MakeBinary<X>(), MakeBinary<Y>(), MakeBinary<Difference>())},
        {"{D9BEEC6F-C530-46c7-A19C-FF009E5E2C26}",
         Make<CBinaryFunctionComposition>(MakeUnary<Abs>(), MakeBinary<Difference>())},
    };
    for (const auto& [typeId, function] : binaryFunctions)
        ExpectStorable(typeId, *function);

    // These have no argument, so the comparison at different x just repeats the same value.
    const std::pair<const char*, P<IConstant>> constants[] = {
        {"{8794ACBA-1CC8-4ab8-902F-3A2C352E66CE}", Make<CConstant>(2.5)},
        {"{5145420A-1DCF-449e-8AC4-0006CF96D0F2}",
         Make<CConstantsCombination>(Make<CConstant>(2), Make<CConstant>(3), MakeBinary<Power>())},
        {"{83F37E7C-0ABF-4083-9F35-DD6310CC0951}",
         Make<CConstantComposition>(MakeUnary<Negate>(), Make<CConstant>(2))},
    };
    for (const auto& [typeId, function] : constants)
        ExpectStorable(typeId, *function);
}

// Objects created by their identifier haven't read anything yet, but must already be usable.
// Functions of one variable return their argument, except for sums without items and histories
// without points, which give 0.
TEST(RegisteredFunctions, StartWithTheirDefaults) {
    const struct {
        const char* typeId;
        double expected;
    } functions[] = {{CFunctionProxy::TypeId, 3},
                     {CFunctionsCombination::TypeId, 3},
                     {CFunctionsComposition::TypeId, 3},
                     {TFunctionsOperation<Sum>::TypeId, 0},
                     {CSweptValues::TypeId, 0}};
    for (const auto& row : functions)
        EXPECT_EQ(Runtime::Create<IFunction>(row.typeId)->Evaluate(3), row.expected) << row.typeId;
    // All three give the mean of their two arguments: (3 + 4) / 2 = 3.5.
    for (const char* typeId : {CBinaryFunctionProxy::TypeId, CBinaryFunctionsCombination::TypeId,
                               CBinaryFunctionComposition::TypeId})
        EXPECT_EQ(Runtime::Create<IBinaryFunction>(typeId)->Evaluate(3, 4), 3.5) << typeId;
    for (const char* typeId : {CConstantsCombination::TypeId, CConstantComposition::TypeId})
        EXPECT_EQ(Runtime::Create<IConstant>(typeId)->GetValue(), 0) << typeId;
    // The identifier is known, but belongs to another interface. The result must be null, not an
    // object of the wrong kind.
    EXPECT_FALSE(Runtime::Create<IBinaryFunction>(CFunctionProxy::TypeId)); // not a function of two variables
}

} // namespace Ardel::Math
