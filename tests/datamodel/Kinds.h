// Helpers for tests that run with all five kinds of capture objects. They represent a number as a value of
// any kind, and read it back.
#pragma once

#include "datamodel/CaptureCurve.h"
#include "datamodel/CaptureString.h"
#include "datamodel/MTCaptureParam.h"
#include "datamodel/ObjectProxy.h"
#include "foundation/functions/ConstantFunction.h"

#include <gtest/gtest.h>
#include <string>

namespace Ardel::DataModel {

// A custom property that carries one number, so that this kind can be tested like the others.
struct CNumberProperty : Objects::CEmptyDynamicPropertyValue {
    explicit CNumberProperty(double number) : number(number) {}
    std::unique_ptr<IDynamicPropertyValue> Clone() const override {
        return std::make_unique<CNumberProperty>(number);
    }
    bool IsEqual(const IDynamicPropertyValue& other) const override {
        // The cast gives null for another type of property, which then counts as different.
        const auto* const same = dynamic_cast<const CNumberProperty*>(&other);
        return same && same->number == number;
    }
    double number;
};

// Converts a number to the form in which a value of the kind is owned. Curves and surfaces become
// constant functions, so that the number can be read back at any argument. As a text, 2 becomes
// "2.000000".
template <class Kind>
Core::TOwnedValue<typename Kind::T> Make(double number) {
    if constexpr (std::is_same_v<Kind, CParamKind>)
        return number;
    else if constexpr (std::is_same_v<Kind, CStringKind>)
        return std::to_string(number).c_str();
    else if constexpr (std::is_same_v<Kind, CCurveKind>)
        return std::make_unique<Math::CConstantFunction>(number);
    else if constexpr (std::is_same_v<Kind, CSurfaceKind>)
        return std::make_unique<Math::CConstantBinaryFunction>(number);
    else
        return std::make_unique<CNumberProperty>(number);
}

inline double Read(double value) { return value; }
// An empty text counts as 0, because std::stod throws if it finds no number.
inline double Read(const char* value) { return *value ? std::stod(value) : 0; }
// Any argument would do for the constant functions from Make. Other functions are represented only
// by their value at 0.
inline double Read(const Math::IFunction& value) { return value.Evaluate(0); }
inline double Read(const Math::IBinaryFunction& value) { return value.Evaluate(0, 0); }
inline double Read(const Objects::IDynamicPropertyValue& value) {
    // The cast throws std::bad_cast if the property has another type.
    return dynamic_cast<const CNumberProperty&>(value).number;
}

template <class Kind, class Object>
void Set(Object& object, double number) {
    // The value lives only until this function returns.
    const auto value = Make<Kind>(number);
    object.SetValue(TProxyValue<typename Kind::T>::Get(value));
}

// Records the notifications of an object, for example "[1 2 ]" for a gesture that sets the values 1 and 2.
template <class Kind>
class TEventLog {
public:
    explicit TEventLog(TConstObjectOf<Kind>& object) : object_(object) {
        object.GetBeginCaptureEvent().AddListener(begin_);
        object.GetValueChangedEvent().AddListener(value_);
        object.GetEndCaptureEvent().AddListener(end_);
    }
    std::string Take() { return std::exchange(text_, {}); } // the notifications since the last call

private:
    TConstObjectOf<Kind>& object_;
    std::string text_;
    Core::CFunctionCommand begin_{[this] { text_ += '['; }};
    // Reads the object during the notification, so the text shows what a listener finds at that
    // moment.
    Core::CFunctionCommand value_{[this] {
        Core::CCharString number;
        // %g writes at most 13 characters, as in -1.23457e-308, so the number and its space fit.
        number.Reserve(32);
        number.Format("%g ", Read(object_.GetValue()));
        text_ += number.GetString();
    }};
    Core::CFunctionCommand end_{[this] { text_ += ']'; }};
};

using AllKinds = testing::Types<CParamKind, CStringKind, CCurveKind, CSurfaceKind, CCustomPropertyKind>;

} // namespace Ardel::DataModel
