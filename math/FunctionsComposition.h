// Functions that are applied to the results of others.
#pragma once

#include "math/FunctionsAggregate.h"

namespace Ardel::Math {

// Applies its items in order, each to the result of the previous one. Empty items are skipped. Without items,
// the result is x.
class CFunctionsComposition final : public CFunctionsAggregate {
public:
    static constexpr const char* TypeId = "{C6B18AB7-10C4-46c3-975E-91255060ECA9}";

    explicit CFunctionsComposition(int32_t count = 0) : CFunctionsAggregate(count) {}
    CFunctionsComposition(std::unique_ptr<IFunction> first, std::unique_ptr<IFunction> second);
    double Evaluate(double x) const override;
    std::unique_ptr<IFunction> Clone() const override {
        return std::make_unique<CFunctionsComposition>(*this);
    }
    std::unique_ptr<CFunctionsAggregate> CreateEmpty() const override {
        return std::make_unique<CFunctionsComposition>();
    }
    const char* GetTypeId() const override { return TypeId; }
};

class CConstantComposition final : public virtual IConstant, public virtual INesting {
public:
    static constexpr const char* TypeId = "{83F37E7C-0ABF-4083-9F35-DD6310CC0951}";

    CConstantComposition();
    CConstantComposition(std::unique_ptr<IFunction> function, std::unique_ptr<IConstant> constFunction)
        : function_(std::move(function)), constFunction_(std::move(constFunction)) {}
    double GetValue() const override { return function_->Evaluate(constFunction_->GetValue()); }
    std::unique_ptr<IConstant> Clone() const override {
        return std::make_unique<CConstantComposition>(*this);
    }
    const char* GetTypeId() const override { return TypeId; }
    CNesting GetNesting() const override { return CNesting::FromParts(function_, constFunction_); }
    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

private:
    TFunctionPart<IFunction> function_;      // never empty
    TFunctionPart<IConstant> constFunction_; // never empty
};

class CBinaryFunctionComposition final : public virtual IBinaryFunction, public virtual INesting {
public:
    static constexpr const char* TypeId = "{D9BEEC6F-C530-46c7-A19C-FF009E5E2C26}";

    CBinaryFunctionComposition();
    CBinaryFunctionComposition(std::unique_ptr<IFunction> function,
                               std::unique_ptr<IBinaryFunction> binaryFunction)
        : function_(std::move(function)), binaryFunction_(std::move(binaryFunction)) {}
    double Evaluate(double x, double y) const override {
        return function_->Evaluate(binaryFunction_->Evaluate(x, y));
    }
    std::unique_ptr<IBinaryFunction> Clone() const override {
        return std::make_unique<CBinaryFunctionComposition>(*this);
    }
    const char* GetTypeId() const override { return TypeId; }
    CNesting GetNesting() const override { return CNesting::FromParts(function_, binaryFunction_); }
    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

private:
    TFunctionPart<IFunction> function_;             // never empty
    TFunctionPart<IBinaryFunction> binaryFunction_; // never empty
};

} // namespace Ardel::Math
