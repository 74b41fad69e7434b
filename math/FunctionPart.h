// Support for function objects that consist of other function objects.
#pragma once

#include "foundation/functions/ConstantFunction.h"
#include "foundation/serialization/RuntimeObject.h"
#include "math/Constant.h"

#include <algorithm>
#include <concepts>
#include <memory>
#include <utility>

namespace Ardel::Math {

// The depth and number of nested function objects, including the outermost one. Code that nests functions
// must keep the depth within Serialization::MaxObjectDepth, or they can't be read again after saving.
// MaxCount limits the number, which could otherwise double again and again if a skin links a curve to itself.
struct CNesting {
    static constexpr int MaxCount = 40'000;

    int depth = 1;
    int count = 1;

    void Add(const CNesting& part) {
        depth = std::max(depth, 1 + part.depth);
        count += part.count;
    }
    template <class... Part>
    static CNesting FromParts(const Part&... parts) {
        CNesting nesting;
        (nesting.Add(parts.GetNesting()), ...);
        return nesting;
    }
};

// Implemented by function objects that consist of others.
class INesting {
public:
    virtual CNesting GetNesting() const = 0;
    virtual ~INesting() = default;
};

// In all templates of this file, T is IConstant, IFunction or IBinaryFunction.
template <class T>
CNesting GetNesting(const T& function) {
    const auto* const functionWithParts = dynamic_cast<const INesting*>(&function);
    return functionWithParts ? functionWithParts->GetNesting() : CNesting();
}

// Creates the function that replaces a missing one: the constant 0, x or (x + y) / 2, depending on T.
template <class T>
std::unique_ptr<T> CreateDefaultPart();
template <>
std::unique_ptr<IConstant> CreateDefaultPart();
template <>
std::unique_ptr<IFunction> CreateDefaultPart();
template <>
std::unique_ptr<IBinaryFunction> CreateDefaultPart();

// The most frequent functions in formulas. TFunctionPart calculates them itself to save a virtual call.
struct CSimpleFunction {
    enum EKind { None, Identity, Constant, Sum, Difference, Product, Division };

    static CSimpleFunction Classify(const IConstant&) { return {}; }
    static CSimpleFunction Classify(const IFunction& function);
    static CSimpleFunction Classify(const IBinaryFunction& function);

    EKind kind = None;
    const CConstantFunction* constant = nullptr; // a pointer, because its value may change
};

// Owns a function object, or none. Copies own a clone of it.
template <class T>
class TFunctionPart final : public virtual Serialization::ISerializable {
public:
    TFunctionPart() = default;
    TFunctionPart(std::unique_ptr<T> function) { Set(std::move(function)); }
    TFunctionPart(const TFunctionPart& other) : TFunctionPart(other ? other->Clone() : nullptr) {}
    TFunctionPart(TFunctionPart&& other) noexcept
        : function_(std::move(other.function_)), simple_(other.simple_) {}
    TFunctionPart& operator=(TFunctionPart other) noexcept {
        function_.swap(other.function_);
        std::swap(simple_, other.simple_);
        return *this;
    }

    double Evaluate(double x) const requires std::same_as<T, IFunction> {
        if (simple_.kind == CSimpleFunction::Identity) return x;
        if (simple_.kind == CSimpleFunction::Constant) return simple_.constant->GetValue();
        return function_->Evaluate(x);
    }
    double Evaluate(double x, double y) const requires std::same_as<T, IBinaryFunction> {
        switch (simple_.kind) {
        case CSimpleFunction::Sum:
            return x + y;
        case CSimpleFunction::Difference:
            return x - y;
        case CSimpleFunction::Product:
            return x * y;
        case CSimpleFunction::Division:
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

    // Reuses the current function if it has the stored class. Otherwise replaces it, unless reading fails.
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

    // For parts that must not be empty: if null was stored, the current function stays. If reading fails, the
    // default part replaces it, unless the stream is incremental.
    bool ReadFrom(const Serialization::IReadDataStream& reader, const char* key);

private:
    void Set(std::unique_ptr<T> function) {
        function_ = std::move(function);
        simple_ = function_ ? CSimpleFunction::Classify(*function_) : CSimpleFunction();
    }

    std::unique_ptr<T> function_;
    CSimpleFunction simple_;
};

} // namespace Ardel::Math
