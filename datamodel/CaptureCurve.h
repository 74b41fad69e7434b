// Curves and the two kinds like them, surfaces and custom properties: their values are
// objects, which are cloned when they are set and lent out when they are read.
#pragma once

#include "datamodel/CaptureObjectBase.h"
#include "math/FunctionPart.h"

#include <memory>
#include <type_traits>

namespace Ardel::DataModel::Objects {

// The interface of a kind's values.
template <class Kind>
using TValueInterfaceOf = std::remove_cvref_t<typename Kind::T>;

// What an object holds that was given nothing: x, (x + y) / 2, the empty property.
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

    // A value that is not owned must outlive the object.
    TConstCaptureFunction(const I* value, bool owned) : value_(value, owned) {
        if (!value_) value_.Set(CreateDefaultValue<Kind>());
    }
    const I& GetValue() const override { return *value_; }

protected:
    Core::TOwnership<const I> value_; // never null
};

// Every set notifies: the values are not compared.
template <class Kind>
class TCaptureFunction : public TConstCaptureFunction<Kind>, public virtual TObjectOf<Kind> {
public:
    using I = TValueInterfaceOf<Kind>;

    TCaptureFunction() : TConstCaptureFunction<Kind>(nullptr, true) {}
    void SetValue(const I& value) override {
        Core::CChainStep step;
        if (!step || !step.Weigh(Math::GetNesting(value).count)) return;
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
