// Function objects as parts of others: owned, copied by cloning, stored with their class.
#pragma once

#include "foundation/functions/Function.h"
#include "foundation/serialization/RuntimeObject.h"
#include "math/Constant.h"

#include <memory>
#include <utility>

namespace Ardel::Math {

// What stands in for a part that could not be read: the constant 0, x, (x + y) / 2.
template <class T>
std::unique_ptr<T> CreateDefaultPart();
template <>
std::unique_ptr<IConstant> CreateDefaultPart();
template <>
std::unique_ptr<IFunction> CreateDefaultPart();
template <>
std::unique_ptr<IBinaryFunction> CreateDefaultPart();

// T is IConstant, IFunction or IBinaryFunction; the part may be empty.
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

    bool SerializeTo(Serialization::IWriteDataStream& writer) const override {
        return Serialization::CTypeSerializer(function_.get()).SerializeTo(writer);
    }

    // Reads into the present function when it is of the stored class, else a new one
    // takes its place. What is stored as empty or cannot be read changes nothing.
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

    // As the entry of another object; the default takes its place where a complete stream has none.
    bool ReadFrom(const Serialization::IReadDataStream& reader, const char* key) {
        if (reader.ReadObject(key, *this)) return true;
        if (!reader.IsIncremental()) function_ = CreateDefaultPart<T>();
        return false;
    }

private:
    std::unique_ptr<T> function_;
};

// Function objects within one another, the outermost included. Whoever builds them keeps the
// depth within Serialization::MaxObjectDepth: deeper ones cannot be read again. The count is
// bounded where functions are bound to names: one that is fed back into itself may double.
struct CNesting {
    static constexpr int MaxCount = 10'000;

    int depth = 0;
    int count = 0;
};
CNesting GetNesting(const IConstant& function);
CNesting GetNesting(const IFunction& function);
CNesting GetNesting(const IBinaryFunction& function);

} // namespace Ardel::Math
