// One property of any object as a parameter (or a text): whatever works on parameters then
// works on it, too.
//
// Numbers cross as doubles: a bool takes every value but 0 as true, whole numbers are cut
// towards zero. Nothing is clamped to the description's range. The object must be there
// until Disconnect; afterwards the wrapper reads its description's default.
#pragma once

#include "datamodel/CaptureObjectBase.h"

#include <functional>
#include <memory>
#include <type_traits>
#include <utility>

namespace Ardel::DataModel {

// The object's events that a wrapper passes on as its own; each may be null.
struct CSourceEvents {
    Core::IEventProvider* valueChanged = nullptr;
    Core::IEventProvider* captureBegun = nullptr;
    Core::IEventProvider* captureEnded = nullptr;
};

// Reads a property through a function, each time it is asked.
template <class Kind>
class TConstCaptureValueWrapper : public TCaptureObjectBase<Kind>, public virtual TConstWrapperOf<Kind> {
public:
    using T = typename Kind::T;

    // Without a getter the wrapper is disconnected from the start.
    TConstCaptureValueWrapper(std::function<T()> getter, const CSourceEvents& source);
    ~TConstCaptureValueWrapper() override { DisconnectSource(); }

    T GetValue() const override { return connected_ ? getter_() : this->info_.GetDefaultValue(); }
    void Disconnect() override; // notifies nothing, whatever the state

protected:
    bool connected_;
    CSourceEvents source_;

private:
    void DisconnectSource();
    void OnSourceValueChanged() { this->valueChanged_.Notify(); }
    void OnSourceCaptureBegun();
    void OnSourceCaptureEnded();

    using Command = Core::TCommand<TConstCaptureValueWrapper>;
    std::function<T()> getter_;
    Command valueChangedCommand_{this, &TConstCaptureValueWrapper::OnSourceValueChanged};
    Command captureBegunCommand_{this, &TConstCaptureValueWrapper::OnSourceCaptureBegun};
    Command captureEndedCommand_{this, &TConstCaptureValueWrapper::OnSourceCaptureEnded};
};

// What a writable wrapper calls on its object; each may be empty, the gesture's functions
// come in pairs.
struct CWrappedCalls {
    std::function<void(double)> set;
    std::function<void()> beginCapture;
    std::function<void()> endCapture;
};

// What the object announces itself is left to it: without such an event the wrapper
// notifies every set, and keeps the gesture's state on its own.
class CCaptureValueWrapper : public TConstCaptureValueWrapper<CParamKind>,
                             public virtual TWrapperOf<CParamKind> {
public:
    CCaptureValueWrapper(std::function<double()> getter, CWrappedCalls calls, const CSourceEvents& source)
        : TConstCaptureValueWrapper(std::move(getter), source), calls_(std::move(calls)) {}

    void SetValue(double value) override;
    void BeginCapture() override;
    void EndCapture() override;

private:
    CWrappedCalls calls_;
};

namespace Detail {

template <class V>
V FromDouble(double value) {
    if constexpr (std::is_same_v<V, bool>)
        return value != 0;
    else if constexpr (std::is_floating_point_v<V>)
        return static_cast<V>(value);
    else
        return static_cast<V>(Core::ToInt32(value));
}

template <class V>
auto ToValue(V value) {
    if constexpr (std::is_convertible_v<V, const char*>)
        return static_cast<const char*>(value);
    else
        return static_cast<double>(value);
}

// Setters are members that take the property's type, or functions of the object and a double.
template <class C, class B, class R, class V>
std::function<void(double)> BindSetter(C* object, R (B::*setter)(V)) {
    if (!setter) return {};
    return [=](double value) { (object->*setter)(FromDouble<std::remove_cvref_t<V>>(value)); };
}
template <class C, class F>
std::function<void(double)> BindSetter(C* object, F setter) {
    return [=](double value) { setter(*object, value); };
}

template <class C, class F>
std::function<void()> BindCall(C* object, F method) {
    if constexpr (!std::is_null_pointer_v<F>)
        if (method) return [=] { (object->*method)(); };
    return {};
}

template <class Kind, class C, class F>
std::function<typename Kind::T()> BindGetter(C* object, F getter) {
    if (!object) return {};
    return [=] { return ToValue(std::invoke(getter, *object)); };
}

} // namespace Detail

// Makers. The getter is a member of the object or a function of it; the description is copied.
template <class C, class F>
std::unique_ptr<TConstWrapperOf<CParamKind>>
CreateConstCaptureValueWrapper(C* object, const Objects::IConstParamInfo& info, F getter,
                               const CSourceEvents& source = {}) {
    auto wrapper = std::make_unique<TConstCaptureValueWrapper<CParamKind>>(
        Detail::BindGetter<CParamKind>(object, getter), source);
    wrapper->GetInfo().CopyFrom(info);
    return wrapper;
}

template <class C, class F>
std::unique_ptr<TConstWrapperOf<CStringKind>>
CreateConstCaptureValueWrapper(C* object, const Objects::IConstStringInfo& info, F getter,
                               const CSourceEvents& source = {}) {
    auto wrapper = std::make_unique<TConstCaptureValueWrapper<CStringKind>>(
        Detail::BindGetter<CStringKind>(object, getter), source);
    wrapper->GetInfo().CopyFrom(info);
    return wrapper;
}

template <class C, class Get, class Set, class Begin = std::nullptr_t, class End = std::nullptr_t>
std::unique_ptr<TWrapperOf<CParamKind>>
CreateCaptureValueWrapper(C* object, const Objects::IConstParamInfo& info, Get getter, Set setter,
                          Begin beginCapture = nullptr, End endCapture = nullptr,
                          const CSourceEvents& source = {}) {
    auto wrapper = std::make_unique<CCaptureValueWrapper>(
        Detail::BindGetter<CParamKind>(object, getter),
        CWrappedCalls{Detail::BindSetter(object, setter), Detail::BindCall(object, beginCapture),
                      Detail::BindCall(object, endCapture)},
        source);
    wrapper->GetInfo().CopyFrom(info);
    return wrapper;
}

// For one field of a struct that the object hands out and takes as a whole:
//     CreateCaptureValueWrapper(cell, info, GetField(&ICell::GetSize, &C2DSize::width),
//                               SetField(&ICell::GetSize, &ICell::SetSize, &C2DSize::width));
template <class Get, class S, class V>
auto GetField(Get getStruct, V S::*field) {
    return [=](const auto& object) -> V { return std::invoke(getStruct, object).*field; };
}
template <class Get, class Set, class S, class V>
auto SetField(Get getStruct, Set setStruct, V S::*field) {
    return [=](auto& object, double value) {
        S changed = std::invoke(getStruct, object);
        changed.*field = Detail::FromDouble<V>(value);
        std::invoke(setStruct, object, changed);
    };
}

} // namespace Ardel::DataModel
