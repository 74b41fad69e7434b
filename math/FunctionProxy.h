// Functions that pass their arguments on to another function, which can be replaced later.
#pragma once

#include "math/FunctionPart.h"

namespace Ardel::Math {

// Several proxies may share a function. Copying a proxy clones its function.
template <class T>
class TNFunctionProxy : public virtual T, public virtual INesting {
public:
    // Null selects the default function: x or (x + y) / 2.
    void SetFunction(std::shared_ptr<const T> function) {
        function_ = function ? std::move(function) : CreateDefaultPart<T>();
    }
    const T& GetFunction() const { return *function_; }
    CNesting GetNesting() const override {
        CNesting nesting;
        nesting.Add(Math::GetNesting(*function_));
        return nesting;
    }

    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

protected:
    explicit TNFunctionProxy(std::shared_ptr<const T> function) { SetFunction(std::move(function)); }
    TNFunctionProxy(const TNFunctionProxy& other) : function_(other.function_->Clone()) {}
    TNFunctionProxy& operator=(const TNFunctionProxy&) = delete;

    std::shared_ptr<const T> function_; // never null
};

class CFunctionProxy final : public TNFunctionProxy<IFunction> {
public:
    static constexpr const char* TypeId = "{709DCE8B-8C2B-44c4-AF00-EF02D7F53121}";

    explicit CFunctionProxy(std::shared_ptr<const IFunction> function = nullptr)
        : TNFunctionProxy(std::move(function)) {}
    double Evaluate(double x) const override { return function_->Evaluate(x); }
    std::unique_ptr<IFunction> Clone() const override { return std::make_unique<CFunctionProxy>(*this); }
    const char* GetTypeId() const override { return TypeId; }
};

class CBinaryFunctionProxy final : public TNFunctionProxy<IBinaryFunction> {
public:
    static constexpr const char* TypeId = "{3F409A8F-20F5-4531-80DA-99441215C125}";

    explicit CBinaryFunctionProxy(std::shared_ptr<const IBinaryFunction> function = nullptr)
        : TNFunctionProxy(std::move(function)) {}
    double Evaluate(double x, double y) const override { return function_->Evaluate(x, y); }
    std::unique_ptr<IBinaryFunction> Clone() const override {
        return std::make_unique<CBinaryFunctionProxy>(*this);
    }
    const char* GetTypeId() const override { return TypeId; }
};

} // namespace Ardel::Math
