// Function objects as parts of others: owned, copied by cloning, stored with their class.
#pragma once

#include "foundation/functions/ConstantFunction.h"
#include "foundation/serialization/RuntimeObject.h"
#include "math/Constant.h"

#include <algorithm>
#include <concepts>
#include <memory>
#include <utility>

namespace Ardel::Math {

// Function objects within one another, the outermost included. Whoever builds them keeps the
// depth within Serialization::MaxObjectDepth: deeper ones cannot be read again. The count is
// bounded where functions are bound to names: one that is fed back into itself may double.
struct CNesting {
    static constexpr int MaxCount = 40'000;

    int depth = 1;
    int count = 1;

    void Add(const CNesting& part) {
        depth = std::max(depth, 1 + part.depth);
        count += part.count;
    }
    template <class... Part>
    static CNesting Around(const Part&... parts) {
        CNesting nesting;
        (nesting.Add(parts.GetNesting()), ...);
        return nesting;
    }
};

// Of the functions that have others as their parts.
class INesting {
public:
    virtual CNesting GetNesting() const = 0;
    virtual ~INesting() = default;
};

// T is IConstant, IFunction or IBinaryFunction, in all that follows.
template <class T>
CNesting GetNesting(const T& function) {
    const auto* const whole = dynamic_cast<const INesting*>(&function);
    return whole ? whole->GetNesting() : CNesting();
}

// What stands in for a part that could not be read: the constant 0, x, (x + y) / 2.
template <class T>
std::unique_ptr<T> CreateDefaultPart();
template <>
std::unique_ptr<IConstant> CreateDefaultPart();
template <>
std::unique_ptr<IFunction> CreateDefaultPart();
template <>
std::unique_ptr<IBinaryFunction> CreateDefaultPart();

// What formulas are mostly made of. Calling it would take longer than doing it.
struct CPlainFunction {
    enum EKind { None, Identity, Constant, Sum, Difference, Product, Division };

    static CPlainFunction Find(const IConstant&) { return {}; }
    static CPlainFunction Find(const IFunction& function);
    static CPlainFunction Find(const IBinaryFunction& function);

    EKind kind = None;
    const CConstantFunction* constant = nullptr; // may take other values
};

// The part may be empty.
template <class T>
class TFunctionPart final : public virtual Serialization::ISerializable {
public:
    TFunctionPart() = default;
    TFunctionPart(std::unique_ptr<T> function) { Set(std::move(function)); }
    TFunctionPart(const TFunctionPart& other) : TFunctionPart(other ? other->Clone() : nullptr) {}
    TFunctionPart(TFunctionPart&& other) noexcept
        : function_(std::move(other.function_)), plain_(other.plain_) {}
    TFunctionPart& operator=(TFunctionPart other) noexcept {
        function_.swap(other.function_);
        std::swap(plain_, other.plain_);
        return *this;
    }

    double Evaluate(double x) const requires std::same_as<T, IFunction> {
        if (plain_.kind == CPlainFunction::Identity) return x;
        if (plain_.kind == CPlainFunction::Constant) return plain_.constant->GetValue();
        return function_->Evaluate(x);
    }
    double Evaluate(double x, double y) const requires std::same_as<T, IBinaryFunction> {
        switch (plain_.kind) {
        case CPlainFunction::Sum:
            return x + y;
        case CPlainFunction::Difference:
            return x - y;
        case CPlainFunction::Product:
            return x * y;
        case CPlainFunction::Division:
            return x / y;
        default:
            return function_->Evaluate(x, y);
        }
    }

    T* operator->() const { return function_.get(); }
    T& operator*() const { return *function_; }
    explicit operator bool() const { return function_ != nullptr; }
    std::unique_ptr<T> Release() { return std::move(function_); }
    CNesting GetNesting() const { return function_ ? Math::GetNesting(*function_) : CNesting{0, 0}; }

    bool SerializeTo(Serialization::IWriteDataStream& writer) const override {
        return Serialization::CTypeSerializer(function_.get()).SerializeTo(writer);
    }

    // Reads into the present function when it is of the stored class, else a new one
    // takes its place. What cannot be read changes nothing.
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

    // As the entry of an object that is nothing without it: one stored as empty changes nothing,
    // and where a complete stream has none, the default takes its place.
    bool ReadFrom(const Serialization::IReadDataStream& reader, const char* key);

private:
    void Set(std::unique_ptr<T> function) {
        function_ = std::move(function);
        plain_ = function_ ? CPlainFunction::Find(*function_) : CPlainFunction();
    }

    std::unique_ptr<T> function_;
    CPlainFunction plain_;
};

} // namespace Ardel::Math
