// Interfaces for mathematical functions of one or two arguments, such as curves, surfaces and formulas.
#pragma once

#include "foundation/serialization/Serialization.h"

#include <memory>

namespace Ardel::Math {

class IFunction : public virtual Serialization::ITypeSerializable,
                  public virtual Serialization::ISerializable {
public:
    static constexpr const char* InterfaceId = "{EC7456EE-AA8C-421c-B49E-3E5CA6519665}";

    virtual double Evaluate(double x) const = 0;
    virtual std::unique_ptr<IFunction> Clone() const = 0;
};

class IBinaryFunction : public virtual Serialization::ITypeSerializable,
                        public virtual Serialization::ISerializable {
public:
    static constexpr const char* InterfaceId = "{C3FE0CFA-7AAC-413b-B803-A9B885B86EE1}";

    virtual double Evaluate(double x, double y) const = 0;
    virtual std::unique_ptr<IBinaryFunction> Clone() const = 0;
};

} // namespace Ardel::Math
