// Curves, surfaces and custom properties. Their values are objects: SetValue stores a clone, and GetValue
// returns a reference to the stored object.
#pragma once

#include "datamodel/CaptureObjectBase.h"
#include "math/FunctionPart.h"

#include <memory>
#include <type_traits>

namespace Ardel::DataModel::Objects {

// For example Math::IFunction for CCurveKind.
template <class Kind>
using TValueInterfaceOf = std::remove_cvref_t<typename Kind::T>;

// Used for objects created with a null value: the function x, the surface (x + y) / 2, or an empty property.
template <class Kind>
std::unique_ptr<TValueInterfaceOf<Kind>> CreateDefaultValue();
template <>
std::unique_ptr<Math::IFunction> CreateDefaultValue<CCurveKind>();
template <>
std::unique_ptr<Math::IBinaryFunction> CreateDefaultValue<CSurfaceKind>();
template <>
std::unique_ptr<IDynamicPropertyValue> CreateDefaultValue<CCustomPropertyKind>();

template <class Kind>
class TConstCaptureFunction : public TCaptureObjectBase<Kind> {
public:
    using I = TValueInterfaceOf<Kind>;

    // If `owned` is false, the value must outlive this object.
    TConstCaptureFunction(const I* value, bool owned) : value_(value, owned) {
        if (!value_) value_.Set(CreateDefaultValue<Kind>());
    }
    const I& GetValue() const override { return *value_; }

protected:
    Core::TOwnership<const I> value_; // never null
};

// Values are not compared, so setting an equal one notifies listeners, too.
template <class Kind>
class TCaptureFunction : public TConstCaptureFunction<Kind>, public virtual TObjectOf<Kind> {
public:
    using I = TValueInterfaceOf<Kind>;

    TCaptureFunction() : TConstCaptureFunction<Kind>(nullptr, true) {}
    void SetValue(const I& value) override {
        Core::CChainStep step;
        if (!step || !step.Spend(Math::GetNesting(value).count)) return;
        this->value_.Set(value.Clone());
        this->valueChanged_.Notify();
    }
    void BeginCapture() override { this->SetCaptured(true); }
    void EndCapture() override { this->SetCaptured(false); }
};

using CConstCaptureCurve = TConstCaptureFunction<CCurveKind>;
using CCaptureCurve = TCaptureFunction<CCurveKind>;
using CConstCaptureSurface = TConstCaptureFunction<CSurfaceKind>;
using CCaptureSurface = TCaptureFunction<CSurfaceKind>;
using CConstCaptureCustomProperty = TConstCaptureFunction<CCustomPropertyKind>;
using CCaptureCustomProperty = TCaptureFunction<CCustomPropertyKind>;

} // namespace Ardel::DataModel::Objects
