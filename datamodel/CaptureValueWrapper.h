// Presents a property of any object as a parameter or a text, so that links and skins can use it like one.
//
// Parameters have values of type double. Writing one sets a bool property to true for any value except 0, and
// an integer property to the truncated value. Values are not clamped to the description's range. The object
// must exist until Disconnect is called. Afterwards GetValue returns the default value of the description.
#pragma once

#include "datamodel/CaptureObjectBase.h"

#include <functional>
#include <memory>
#include <type_traits>
#include <utility>

namespace Ardel::DataModel {

// Events of the wrapped object. Each may be null. When one is notified, so is the same event of the wrapper.
struct CSourceEvents {
    Core::IEventProvider* valueChanged = nullptr;
    Core::IEventProvider* captureBegun = nullptr;
    Core::IEventProvider* captureEnded = nullptr;
};

// Read-only wrapper. It doesn't store the value: GetValue calls the getter each time.
template <class Kind>
class TConstCaptureValueWrapper : public TCaptureObjectBase<Kind>, public virtual TConstWrapperOf<Kind> {
public:
    using T = typename Kind::T;

    // With an empty getter, the wrapper is disconnected from the start.
    TConstCaptureValueWrapper(std::function<T()> getter, const CSourceEvents& source);
    ~TConstCaptureValueWrapper() override { DisconnectSource(); }

    T GetValue() const override { return connected_ ? getter_() : this->info_.GetDefaultValue(); }
    void Disconnect() override; // notifies no listeners, even if the value changes or a gesture ends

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

// Functions that change the wrapped object. Each may be empty, but beginCapture and endCapture only together.
struct CWrappedCalls {
    std::function<void(double)> set;
    std::function<void()> beginCapture;
    std::function<void()> endCapture;
};

// If the object has no event for changes of the value, each SetValue notifies the wrapper's listeners. If the
// object lacks functions or events for gestures, the wrapper keeps the gesture state itself.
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
auto ToDoubleOrText(V value) {
    if constexpr (std::is_convertible_v<V, const char*>)
        return static_cast<const char*>(value);
    else
        return static_cast<double>(value);
}

// A setter is a member function that takes the property, or a function that takes the object and a double.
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
std::function<void()> BindMethod(C* object, F method) {
    if constexpr (!std::is_null_pointer_v<F>)
        if (method) return [=] { (object->*method)(); };
    return {};
}

template <class Kind, class C, class F>
std::function<typename Kind::T()> BindGetter(C* object, F getter) {
    if (!object) return {};
    return [=] { return ToDoubleOrText(std::invoke(getter, *object)); };
}

} // namespace Detail

// The following functions create wrappers. `getter` is a member function of the object, or a function that
// takes the object. The description is copied.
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
        CWrappedCalls{Detail::BindSetter(object, setter), Detail::BindMethod(object, beginCapture),
                      Detail::BindMethod(object, endCapture)},
        source);
    wrapper->GetInfo().CopyFrom(info);
    return wrapper;
}

// Getter and setter for one field of a struct, if the object can only return and set the whole struct:
//     CreateCaptureValueWrapper(cell, info, MakeFieldGetter(&ICell::GetSize, &C2DSize::width),
//                               MakeFieldSetter(&ICell::GetSize, &ICell::SetSize, &C2DSize::width));
template <class Get, class S, class V>
auto MakeFieldGetter(Get getStruct, V S::*field) {
    return [=](const auto& object) -> V { return std::invoke(getStruct, object).*field; };
}
template <class Get, class Set, class S, class V>
auto MakeFieldSetter(Get getStruct, Set setStruct, V S::*field) {
    return [=](auto& object, double value) {
        S changed = std::invoke(getStruct, object);
        changed.*field = Detail::FromDouble<V>(value);
        std::invoke(setStruct, object, changed);
    };
}

} // namespace Ardel::DataModel
