// Function objects that consist of others. In many of these tests, only some of the parts are stored.
#include "foundation/functions/ConstantFunction.h"
#include "foundation/serialization/MemDataObject.h"
#include "math/FunctionProxy.h"
#include "math/FunctionsCombination.h"
#include "math/FunctionsComposition.h"

#include <gtest/gtest.h>

#include "tests/math/Stored.h"

namespace Ardel::Math {

using namespace FunctionsLibrary;

namespace {

// Isn't registered, so it can be stored, but not read.
class CUnknownFunction final : public virtual IFunction {
public:
    // A real result isn't needed: the tests only store this object, and a proxy that fails to read
    // it takes its own default instead.
    double Evaluate(double) const override { return 0; }
    std::unique_ptr<IFunction> Clone() const override { return std::make_unique<CUnknownFunction>(); }
    const char* GetTypeId() const override { return "unknown"; }
    // Nothing of its own is written, yet success is reported, so the identifier is what the stream
    // holds about this object.
    bool SerializeTo(Serialization::IWriteDataStream&) const override { return true; }
    bool DeSerializeFrom(const Serialization::IReadDataStream&) override { return true; }
};

} // namespace

// Reading from a stream without the parts returns false, but the object doesn't keep its old
// parts. It ends in the default state, so a caller can't treat a failed read as "nothing has
// happened".
TEST(FunctionPart, MissingPartsTakeTheirDefaults) {
    const Serialization::CMemDataObject empty;

    CFunctionsCombination combination(std::make_unique<TFunction<Sin>>(), std::make_unique<TFunction<Cos>>(),
                                      std::make_unique<TBinaryFunction<Product>>());
    EXPECT_DOUBLE_EQ(combination.Evaluate(0.5), std::sin(0.5) * std::cos(0.5));
    EXPECT_FALSE(combination.DeSerializeFrom(empty));
    // The old parts would give sin(3) * cos(3), about -0.14. The result 3 shows that they were
    // replaced and that the default combination returns its argument.
    EXPECT_EQ(combination.Evaluate(3), 3);

    CConstantComposition constant(std::make_unique<TFunction<Exp>>(), std::make_unique<CConstant>(2));
    Serialization::CMemDataObject onlyFunction;
    const TFunction<Cos> cos;
    // Stores just one of the two parts. The part that exists must still be read, even though the
    // call as a whole reports a failure.
    Serialization::WriteTypedObject<IFunction>(onlyFunction, "function", &cos);
    EXPECT_FALSE(constant.DeSerializeFrom(onlyFunction));
    // The missing constant becomes 0 and the stored function is applied to it. With the old
    // constant 2, the result would be about -0.42.
    EXPECT_EQ(constant.GetValue(), 1); // cos(0)

    TFunctionsOperation<Sum> sum(2);
    EXPECT_FALSE(sum.DeSerializeFrom(empty));
    // Without a stored count, the two items are dropped instead of being kept as empty ones.
    EXPECT_EQ(sum.GetCount(), 0);
}

TEST(FunctionPart, KeepsTheFunctionIfNullWasStored) {
    Serialization::CMemDataObject stored;
    // An explicitly stored null differs from a missing entry: reading succeeds and the present
    // function stays. A replacement by the default would give 3 below instead of 9.
    Serialization::WriteTypedObject<IFunction>(stored, "value", nullptr);
    CFunctionProxy proxy(std::make_unique<TFunction<Square>>());
    EXPECT_TRUE(proxy.DeSerializeFrom(stored));
    EXPECT_EQ(proxy.Evaluate(3), 9);
}

TEST(FunctionPart, IsReplacedByItsDefaultIfTheStoredFunctionCannotBeRead) {
    const CFunctionProxy unreadable(std::make_unique<CUnknownFunction>());
    CFunctionProxy proxy(std::make_unique<TFunction<Square>>());
    // The proxy can be both the starting state and the target, because ApplyDifference serializes
    // both states before it changes the target.
    EXPECT_TRUE(ApplyDifference(proxy, unreadable, proxy)); // incremental streams never remove parts
    EXPECT_EQ(proxy.Evaluate(3), 9);
    Serialization::CMemDataObject stored;
    unreadable.SerializeTo(stored);
    // This stream is a complete one, so the function that can't be created counts as a failure.
    // The square is dropped, and the proxy returns its argument again, 3 instead of 9.
    EXPECT_FALSE(proxy.DeSerializeFrom(stored));
    EXPECT_EQ(proxy.Evaluate(3), 3);
}

TEST(FunctionPart, IncrementalStreamsChangePartsInPlace) {
    // Builds x * value. Two results differ in nothing but the constant, so their difference
    // addresses a single part.
    const auto build = [](double value) {
        return std::make_unique<CFunctionsCombination>(std::make_unique<TFunction<Identity>>(),
                                                       std::make_unique<CConstantFunction>(value),
                                                       std::make_unique<TBinaryFunction<Product>>());
    };
    auto constant = std::make_unique<CConstantFunction>(2);
    // Must be taken before the constant is moved into the combination, which owns it from then on.
    // The pointer stays valid only as long as that part isn't replaced by a new object.
    CConstantFunction* const kept = constant.get();
    CFunctionsCombination target(std::make_unique<TFunction<Identity>>(), std::move(constant),
                                 std::make_unique<TBinaryFunction<Product>>());
    EXPECT_TRUE(ApplyDifference(*build(2), *build(5), target));
    // The constant went from 2 to 5, so 3 * 5 = 15.
    EXPECT_EQ(target.Evaluate(3), 15);
    // Proves that the existing object was changed. Code that holds a pointer to a part relies on
    // this, since a newly created part would leave the pointer dangling.
    EXPECT_EQ(kept->GetValue(), 5);
}

TEST(FunctionPart, ReadingAProxyDoesNotAffectOthersWithTheSameFunction) {
    // Both proxies start with the very same object. It's const, so a proxy that reads new data
    // needs an object of its own first.
    const std::shared_ptr<const IFunction> shared = std::make_unique<CConstantFunction>(2);
    CFunctionProxy first(shared);
    const CFunctionProxy second(shared);
    // Old and new function have the same class, so this is the case in which a change in place
    // would also reach the second proxy.
    EXPECT_TRUE(ApplyDifference(first, CFunctionProxy(std::make_unique<CConstantFunction>(5)), first));
    EXPECT_EQ(first.Evaluate(0), 5);
    // Here the class changes too, so the constant has to be replaced by another object.
    EXPECT_TRUE(ApplyDifference(first, CFunctionProxy(std::make_unique<TFunction<Square>>()), first));
    EXPECT_EQ(first.Evaluate(3), 9);
    EXPECT_EQ(second.Evaluate(0), 2);
}

TEST(FunctionPart, ACloneHasItsOwnParts) {
    CFunctionProxy proxy(std::make_unique<TFunction<Square>>());
    const auto clone = proxy.Clone();
    proxy.SetFunction(std::make_unique<TFunction<Negate>>());
    EXPECT_EQ(clone->Evaluate(3), 9);
    // Null is allowed and brings back the default, which returns its argument.
    proxy.SetFunction(nullptr);
    EXPECT_EQ(proxy.Evaluate(3), 3);
}

TEST(FunctionsAggregate, AppliesItsItemsInOrder) {
    // Item 1 stays empty and is passed over: 3 becomes 9 in item 0, then -9 in item 2.
    CFunctionsComposition chain(3);
    chain.SetFunction(0, std::make_unique<TFunction<Square>>());
    chain.SetFunction(2, std::make_unique<TFunction<Negate>>());
    chain.SetFunction(3, std::make_unique<TFunction<Cos>>()); // ignored, since there is no such item
    EXPECT_EQ(chain.Evaluate(3), -9);

    // An empty first item counts as 0 and the others are still subtracted: 0 - 1 - 2 = -3. Once
    // item 0 is the identity, the result is 5 - 1 - 2 = 2.
    TFunctionsOperation<Difference> difference(3);
    difference.SetFunction(1, std::make_unique<CConstantFunction>(1));
    difference.SetFunction(2, std::make_unique<CConstantFunction>(2));
    EXPECT_EQ(difference.Evaluate(5), -3);
    difference.SetFunction(0, std::make_unique<TFunction<Identity>>());
    EXPECT_EQ(difference.Evaluate(5), 2);
    // Shrinking discards item 2, and growing again adds an empty item instead of the old one, so 5
    // - 1 = 4 remains.
    difference.SetCount(2);
    difference.SetCount(3);
    EXPECT_EQ(difference.Evaluate(5), 4);
    // The new object has the same class, but takes over none of the items.
    EXPECT_EQ(difference.CreateEmpty()->GetCount(), 0);
    EXPECT_STREQ(difference.CreateEmpty()->GetTypeId(), difference.GetTypeId());
}

TEST(FunctionsAggregate, RestoresEmptyItems) {
    // Item 1 of the stored sum stays empty, while the target has a function there. Reading must
    // clear it: if the old constant survived, the result would be 3 + 5 = 8 instead of 3.
    TFunctionsOperation<Sum> stored(2), sum(2);
    stored.SetFunction(0, std::make_unique<TFunction<Identity>>());
    for (const int32_t i : {0, 1})
        sum.SetFunction(i, std::make_unique<CConstantFunction>(5));
    Serialization::CMemDataObject stream;
    stored.SerializeTo(stream);
    EXPECT_TRUE(sum.DeSerializeFrom(stream));
    EXPECT_EQ(sum.Evaluate(3), 3);
}

// Formulas nest functions in these two ways. The deepest allowed functions must still be readable.
TEST(FunctionNesting, FunctionsWithinTheLimitCanBeReadAgain) {
    // Puts the inner function first in a chain and negates its result, so each level changes the
    // sign.
    const auto compose = [](std::unique_ptr<IFunction> inner) -> std::unique_ptr<IFunction> {
        return std::make_unique<CFunctionsComposition>(std::move(inner),
                                                       std::make_unique<TFunction<Negate>>());
    };
    // Adds the argument to the result of the inner function, so each level adds 1 if the argument
    // is 1.
    const auto combine = [](std::unique_ptr<IFunction> inner) -> std::unique_ptr<IFunction> {
        return std::make_unique<CFunctionsCombination>(std::make_unique<TFunction<Identity>>(),
                                                       std::move(inner),
                                                       std::make_unique<TBinaryFunction<Sum>>());
    };
    // The constant alone has depth 1 and each wrapping adds one level, hence the loop starts at 1.
    // The measured depth is compared, because the limit checked below is only meaningful if both
    // ways of counting agree.
    const auto nest = [](const auto& wrap, int depth) {
        std::unique_ptr<IFunction> function = std::make_unique<CConstantFunction>(1);
        for (int i = 1; i < depth; ++i)
            function = wrap(std::move(function));
        EXPECT_EQ(GetNesting(*function).depth, depth);
        return function;
    };
    // Checks both sides of the limit: a function of exactly the greatest depth survives storing
    // and loading, and one more level makes loading return null.
    const auto expect = [&](const auto& wrap, double value) {
        const auto deepest = Load<IFunction>(Store(*nest(wrap, Serialization::MaxObjectDepth)));
        ASSERT_TRUE(deepest);
        EXPECT_EQ(deepest->Evaluate(1), value);
        EXPECT_FALSE(Load<IFunction>(Store(*nest(wrap, Serialization::MaxObjectDepth + 1))));
    };
    expect(compose, -1);
    // The constant 1 plus one for each of the depth - 1 levels equals the depth, so this expects a
    // limit of 400. The 399 sign changes of the chain above fit that, as they turn 1 into -1. Both
    // values must be adapted if the limit changes.
    expect(combine, 400);
}

} // namespace Ardel::Math
