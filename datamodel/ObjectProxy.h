// A proxy represents a capture object that other threads may change, its source. It keeps a copy of the
// source's value, and *publishes* changes: it updates the copy and notifies its own listeners.
//
// A proxy is created, read, written and destroyed on one thread, on which it also publishes. The source must
// outlive it, except with MTProxy.h.
#pragma once

#include "datamodel/CaptureObject.h"
#include "foundation/core/ChainStep.h"

#include <atomic>
#include <memory>
#include <type_traits>

namespace Ardel::DataModel {

class IProxyValueUpdate {
public:
    virtual void UpdateValue() = 0; // publishes a new value immediately
    // May be called on any thread. While updates are disabled, new values of the source are not published,
    // but gestures and writes are still passed on. The first update afterwards publishes the latest value.
    virtual void SetUpdateEnabled(bool enabled) = 0;
    // Called by the model that uses the proxy (see IsRestoring). While this is set, links may write several
    // values before the final one. A proxy may therefore delay writing to its source until the end.
    virtual void SetRestoring(bool restoring) = 0;
    virtual ~IProxyValueUpdate() = default;
};

// C and W are the read-only and the writable interface of one kind.
template <class C>
class TIConstCaptureObjectProxy : public virtual C, public virtual IProxyValueUpdate {};

template <class C, class W>
class TICaptureObjectProxy : public virtual TIConstCaptureObjectProxy<C>, public virtual W {};

template <class Kind>
using TConstProxyOf = TIConstCaptureObjectProxy<TConstObjectOf<Kind>>;
template <class Kind>
using TProxyOf = TICaptureObjectProxy<TConstObjectOf<Kind>, TObjectOf<Kind>>;

// How proxies store, return and compare values of type T. Functions and properties can't be compared: they
// always count as different.
template <class T>
struct TProxyValue {
    using Copy = Core::TOwnedValue<T>;
    static constexpr bool IsComparable = !std::is_reference_v<T>;

    static T Get(const Copy& copy) {
        if constexpr (std::is_reference_v<T>)
            return *copy;
        else if constexpr (std::is_pointer_v<T>)
            return copy.GetString();
        else
            return copy;
    }
    static bool Differs(const Copy& a, const Copy& b) {
        if constexpr (IsComparable)
            return !(a == b);
        else
            return true;
    }
};

template <class Kind>
class TObjectProxyBase : public virtual TConstProxyOf<Kind> {
public:
    using T = typename Kind::T;
    using Value = TProxyValue<T>;
    using Copy = typename Value::Copy;

    TObjectProxyBase(const TObjectProxyBase&) = delete;
    TObjectProxyBase& operator=(const TObjectProxyBase&) = delete;
    ~TObjectProxyBase() override { state_->alive = false; }

    T GetValue() const override { return Value::Get(value_); }
    bool IsCaptured() const override { return captured_; }
    Core::IEventProvider& GetValueChangedEvent() override { return valueChanged_; }
    Core::IEventProvider& GetBeginCaptureEvent() override { return beginCapture_; }
    Core::IEventProvider& GetEndCaptureEvent() override { return endCapture_; }

    void UpdateValue() override {
        if (updateEnabled_ && FetchValue()) valueChanged_.Notify();
    }
    void SetUpdateEnabled(bool enabled) override { updateEnabled_ = enabled; }
    void SetRestoring(bool restoring) override { isRestoring_ = restoring; }
    bool IsRestoring() const override { return isRestoring_; }

protected:
    // Exists longer than the proxy if necessary: queued commands, and functions that have called listeners,
    // check here whether the proxy has been destroyed.
    struct CState {
        std::atomic<bool> alive = true;
    };

    TObjectProxyBase() = default;

    // Stores the source's latest value in value_. Returns false if there is no new one.
    virtual bool FetchValue() = 0;

    // `captured` must be read from the source before this function fetches the value. Otherwise, a gesture
    // could set its last value and end between the two reads. Listeners would get that value after the end.
    void Publish(bool captured) {
        const auto state = state_;
        const bool changed = captured_.exchange(captured) != captured;
        if (!captured) hasOwnGesture_ = false;
        if (changed && captured) beginCapture_.Notify();
        if (state->alive) this->UpdateValue();
        // A listener may have destroyed the proxy, or begun the next gesture through it.
        if (state->alive && changed && !captured && !captured_) endCapture_.Notify();
    }

    // Begins or ends a gesture through the proxy. `forward` does the same with the source.
    template <class F>
    void SetCaptured(bool captured, F&& forward) {
        const bool changed = captured_.exchange(captured) != captured;
        hasOwnGesture_ = captured && (changed || hasOwnGesture_);
        forward();
        if (changed) (captured ? beginCapture_ : endCapture_).Notify();
    }

    Copy value_{};
    std::atomic<bool> captured_ = false;
    std::atomic<bool> updateEnabled_ = true;
    bool isRestoring_ = false;
    bool hasOwnGesture_ = false; // the gesture was begun through this proxy, so its destructor must end it
    Core::CChainEvent valueChanged_;
    Core::CChainEvent beginCapture_;
    Core::CChainEvent endCapture_;
    const std::shared_ptr<CState> state_ = std::make_shared<CState>();
};

} // namespace Ardel::DataModel
