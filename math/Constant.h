// Functions without arguments, such as formulas that calculate a single number instead of a curve.
#pragma once

#include "foundation/serialization/Serialization.h"

#include <memory>

namespace Ardel::Math {

class IConstant : public virtual Serialization::ITypeSerializable,
                  public virtual Serialization::ISerializable {
public:
    static constexpr const char* InterfaceId = "{EAD44198-7EE3-4880-BC12-476597EF40AA}";

    virtual double GetValue() const = 0;
    virtual std::unique_ptr<IConstant> Clone() const = 0;
};

class CConstant : public virtual IConstant {
public:
    static constexpr const char* TypeId = "{8794ACBA-1CC8-4ab8-902F-3A2C352E66CE}";

    explicit CConstant(double value = 0) : value_(value) {}
    double GetValue() const override { return value_; }
    void SetValue(double value) { value_ = value; }
    std::unique_ptr<IConstant> Clone() const override { return std::make_unique<CConstant>(value_); }
    const char* GetTypeId() const override { return TypeId; }
    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

private:
    double value_;
};

} // namespace Ardel::Math
