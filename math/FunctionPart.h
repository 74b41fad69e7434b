// Function objects as parts of others: owned, copied by cloning, stored with their class.
#pragma once

#include "foundation/functions/Function.h"
#include "foundation/serialization/RuntimeObject.h"
#include "math/Constant.h"

#include <algorithm>
#include <memory>
#include <utility>

namespace Ardel::Math {

// Function objects within one another, the outermost included. Whoever builds them keeps the
// depth within Serialization::MaxObjectDepth: deeper ones cannot be read again. The count is
// bounded where functions are bound to names: one that is fed back into itself may double.
struct CNesting {
    static constexpr int MaxCount = 10'000;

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

// The part may be empty.
template <class T>
class TFunctionPart final : public virtual Serialization::ISerializable {
public:
    TFunctionPart() = default;
    TFunctionPart(std::unique_ptr<T> function) : function_(std::move(function)) {}
    TFunctionPart(const TFunctionPart& other) : function_(other ? other->Clone() : nullptr) {}
    TFunctionPart(TFunctionPart&& other) noexcept : function_(std::move(other.function_)) {}
    TFunctionPart& operator=(TFunctionPart other) noexcept {
        function_.swap(other.function_);
        return *this;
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
    std::unique_ptr<T> function_;
};

} // namespace Ardel::Math
