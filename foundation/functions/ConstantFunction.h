#pragma once

#include "foundation/functions/Function.h"

namespace Ardel::Math {

class CConstantFunction : public virtual IFunction {
public:
    static constexpr const char* TypeId = "{72E2E475-5248-41cb-BBE2-9E1F1E4BAF30}";

    explicit CConstantFunction(double value = 0) : value_(value) {}
    double Evaluate(double) const override { return value_; }
    std::unique_ptr<IFunction> Clone() const override { return std::make_unique<CConstantFunction>(value_); }
    const char* GetTypeId() const override { return TypeId; }
    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

    double GetValue() const { return value_; }
    void SetValue(double value) { value_ = value; }
    friend bool operator==(const CConstantFunction& a, const CConstantFunction& b) {
        return a.value_ == b.value_;
    }

private:
    double value_;
};

class CConstantBinaryFunction : public virtual IBinaryFunction {
public:
    static constexpr const char* TypeId = "{D21815E0-885C-4996-B493-90E08E953055}";

    explicit CConstantBinaryFunction(double value = 0) : value_(value) {}
    double Evaluate(double, double) const override { return value_; }
    std::unique_ptr<IBinaryFunction> Clone() const override {
        return std::make_unique<CConstantBinaryFunction>(value_);
    }
    const char* GetTypeId() const override { return TypeId; }
    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

    double GetValue() const { return value_; }
    void SetValue(double value) { value_ = value; }
    friend bool operator==(const CConstantBinaryFunction& a, const CConstantBinaryFunction& b) {
        return a.value_ == b.value_;
    }

private:
    double value_;
};

} // namespace Ardel::Math
