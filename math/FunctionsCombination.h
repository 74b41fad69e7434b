// Function objects that combine the results of two others with a binary function.
#pragma once

#include "math/FunctionPart.h"

namespace Ardel::Math {

template <class T>
class TNFunctionsCombination : public virtual T, public virtual INesting {
public:
    CNesting GetNesting() const override { return CNesting::FromParts(func1_, func2_, combineFunction_); }
    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

protected:
    TNFunctionsCombination();
    TNFunctionsCombination(std::unique_ptr<T> func1, std::unique_ptr<T> func2,
                           std::unique_ptr<IBinaryFunction> combineFunction)
        : func1_(std::move(func1)), func2_(std::move(func2)), combineFunction_(std::move(combineFunction)) {}

    TFunctionPart<T> func1_;                         // never empty
    TFunctionPart<T> func2_;                         // never empty
    TFunctionPart<IBinaryFunction> combineFunction_; // never empty
};

class CConstantsCombination final : public TNFunctionsCombination<IConstant> {
public:
    static constexpr const char* TypeId = "{5145420A-1DCF-449e-8AC4-0006CF96D0F2}";

    CConstantsCombination() = default;
    CConstantsCombination(std::unique_ptr<IConstant> func1, std::unique_ptr<IConstant> func2,
                          std::unique_ptr<IBinaryFunction> combineFunction)
        : TNFunctionsCombination(std::move(func1), std::move(func2), std::move(combineFunction)) {}
    double GetValue() const override {
        const double first = func1_->GetValue();
        return combineFunction_.Evaluate(first, func2_->GetValue());
    }
    std::unique_ptr<IConstant> Clone() const override {
        return std::make_unique<CConstantsCombination>(*this);
    }
    const char* GetTypeId() const override { return TypeId; }
};

class CFunctionsCombination final : public TNFunctionsCombination<IFunction> {
public:
    static constexpr const char* TypeId = "{FA439331-DF20-4e00-8922-1FEEE83F9B39}";

    CFunctionsCombination() = default;
    CFunctionsCombination(std::unique_ptr<IFunction> func1, std::unique_ptr<IFunction> func2,
                          std::unique_ptr<IBinaryFunction> combineFunction)
        : TNFunctionsCombination(std::move(func1), std::move(func2), std::move(combineFunction)) {}
    double Evaluate(double x) const override {
        const double first = func1_.Evaluate(x);
        return combineFunction_.Evaluate(first, func2_.Evaluate(x));
    }
    std::unique_ptr<IFunction> Clone() const override {
        return std::make_unique<CFunctionsCombination>(*this);
    }
    const char* GetTypeId() const override { return TypeId; }
};

class CBinaryFunctionsCombination final : public TNFunctionsCombination<IBinaryFunction> {
public:
    static constexpr const char* TypeId = "{A8FBFEF4-0FFE-41a6-83AC-D8B94B84AABF}";

    CBinaryFunctionsCombination() = default;
    CBinaryFunctionsCombination(std::unique_ptr<IBinaryFunction> func1,
                                std::unique_ptr<IBinaryFunction> func2,
                                std::unique_ptr<IBinaryFunction> combineFunction)
        : TNFunctionsCombination(std::move(func1), std::move(func2), std::move(combineFunction)) {}
    double Evaluate(double x, double y) const override {
        const double first = func1_.Evaluate(x, y);
        return combineFunction_.Evaluate(first, func2_.Evaluate(x, y));
    }
    std::unique_ptr<IBinaryFunction> Clone() const override {
        return std::make_unique<CBinaryFunctionsCombination>(*this);
    }
    const char* GetTypeId() const override { return TypeId; }
};

} // namespace Ardel::Math
