// Proxies: objects that stand for a source which other threads change. They keep a copy of
// its value and say themselves when their listeners hear of changes.
//
// A proxy is made, read, written and destroyed on one thread, on which it also publishes.
// The source must outlive it.
#pragma once

#include "datamodel/CaptureObject.h"
#include "foundation/core/ChainStep.h"

#include <atomic>
#include <memory>
#include <type_traits>

namespace Ardel::DataModel {

class IProxyValueUpdate {
public:
    virtual void UpdateValue() = 0; // publishes what the source has changed, now
    // From any thread. While it is off, values of the source wait; gestures and writes go on. Turned on
    // again, the next update publishes the latest.
    virtual void SetUpdateEnabled(bool enabled) = 0;
    // For the model around it, while that begins or its state comes back: what links write then is nobody's
    // change, and leads to the last value in steps. Writes of numbers may wait for the end.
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

// The copy of a value that a proxy keeps, and how it is lent out. Functions and properties
// are never taken for equal.
template <class T>
struct TProxyValue {
    using Copy = Core::TOwnedValue<T>;
    static constexpr bool IsComparable = !std::is_reference_v<T>;

    static T Lend(const Copy& copy) {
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

// What all proxies share.
template <class Kind>
class TObjectProxyBase : public virtual TConstProxyOf<Kind> {
public:
    using T = typename Kind::T;
    using Value = TProxyValue<T>;
    using Copy = typename Value::Copy;

    TObjectProxyBase(const TObjectProxyBase&) = delete;
    TObjectProxyBase& operator=(const TObjectProxyBase&) = delete;
    ~TObjectProxyBase() override { state_->alive = false; }

    T GetValue() const override { return Value::Lend(value_); }
    bool IsCaptured() const override { return captured_; }
    Core::IEventProvider& GetValueChangedEvent() override { return valueChanged_; }
    Core::IEventProvider& GetBeginCaptureEvent() override { return beginCapture_; }
    Core::IEventProvider& GetEndCaptureEvent() override { return endCapture_; }

    void UpdateValue() override {
        if (updateEnabled_ && TakeValue()) valueChanged_.Notify();
    }
    void SetUpdateEnabled(bool enabled) override { updateEnabled_ = enabled; }
    void SetRestoring(bool restoring) override { isRestoring_ = restoring; }
    bool IsRestoring() const override { return isRestoring_; }

protected:
    // Outlives the proxy where a listener destroys it or a command for it is still queued.
    struct CState {
        std::atomic<bool> alive = true;
    };

    TObjectProxyBase() = default;

    // Moves the source's newest value into value_; whether there was a new one.
    virtual bool TakeValue() = 0;

    // Listeners hear of a gesture's begin before its values and of its end after them. The
    // caller read the source's gesture state before any value is taken here.
    void Publish(bool captured) {
        const auto state = state_;
        const bool changed = captured_.exchange(captured) != captured;
        if (!captured) hasOwnGesture_ = false;
        if (changed && captured) beginCapture_.Notify();
        if (state->alive) this->UpdateValue();
        if (state->alive && changed && !captured && !captured_) endCapture_.Notify();
    }

    // A gesture made through the proxy; forward passes it on to the source.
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
    bool hasOwnGesture_ = false; // begun through the proxy, which ends it when it goes first
    Core::CChainEvent valueChanged_;
    Core::CChainEvent beginCapture_;
    Core::CChainEvent endCapture_;
    const std::shared_ptr<CState> state_ = std::make_shared<CState>();
};

} // namespace Ardel::DataModel
