// Functions of one variable that combine any number of others.
#pragma once

#include "foundation/containers/Containers.h"
#include "math/FunctionPart.h"
#include "math/LibraryFunction.h"

#include <vector>

namespace Ardel::Math {

// A list of functions, some of which may be empty. Derived classes define how they are combined.
class CFunctionsAggregate : public virtual IFunction,
                            public virtual Containers::ICount,
                            public virtual INesting {
public:
    CNesting GetNesting() const override;
    int32_t GetCount() const override { return static_cast<int32_t>(items_.size()); }
    void SetCount(int32_t count) override;
    void SetFunction(int32_t index, std::unique_ptr<IFunction> function); // ignored if there is no such item

    // Creates an object of the same class, without items.
    virtual std::unique_ptr<CFunctionsAggregate> CreateEmpty() const = 0;

    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

protected:
    explicit CFunctionsAggregate(int32_t count) { SetCount(count); }

    std::vector<TFunctionPart<IFunction>> items_;
};

namespace FunctionsLibrary {

inline constexpr TLibraryEntry<CBinary> Operations[] = {
    {Sum, "{B8280134-87FF-44ae-809E-1B645160B214}"},
    {Difference, "{F95377FF-6828-4a2d-8CB9-2A63C47EA65D}"},
    {Division, "{41B8F3B2-540C-4c85-B874-FFA435C71129}"},
    {Product, "{3D5E106B-C306-476c-8817-24E755168A5C}"},
};

} // namespace FunctionsLibrary

// Combines the values of its items with F, from left to right: for example, a - b - c. Empty items are
// skipped, but if the first one is empty or missing, it counts as 0.
template <CBinary* F>
class TFunctionsOperation final : public CFunctionsAggregate {
public:
    static constexpr const char* TypeId = FindLibraryTypeId<F, FunctionsLibrary::Operations>();
    static_assert(TypeId);

    explicit TFunctionsOperation(int32_t count = 0) : CFunctionsAggregate(count) {}
    double Evaluate(double x) const override {
        double value = items_.empty() || !items_[0] ? 0 : items_[0]->Evaluate(x);
        for (std::size_t i = 1; i < items_.size(); ++i)
            if (items_[i]) value = F(value, items_[i]->Evaluate(x));
        return value;
    }
    std::unique_ptr<IFunction> Clone() const override { return std::make_unique<TFunctionsOperation>(*this); }
    std::unique_ptr<CFunctionsAggregate> CreateEmpty() const override {
        return std::make_unique<TFunctionsOperation>();
    }
    const char* GetTypeId() const override { return TypeId; }
};

} // namespace Ardel::Math
