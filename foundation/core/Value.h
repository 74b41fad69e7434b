// Values with an event that is notified when they change.
#pragma once

#include "foundation/core/Event.h"
#include "foundation/core/Text.h"

#include <atomic>
#include <memory>
#include <type_traits>

namespace Ardel::Core {

class IValueChangedEventProvider {
public:
    virtual IEventProvider& GetValueChangedEvent() = 0;
    virtual ~IValueChangedEventProvider() = default;
};

template <class T>
class TIConstValue : public virtual IValueChangedEventProvider {
public:
    virtual T GetValue() const = 0;
};

template <class T>
class TIValue : public virtual TIConstValue<T> {
public:
    virtual void SetValue(T value) = 0;
};

// How TValue stores and copies a value. T is a simple type such as double, a text (const char*), or a
// constant reference to an interface with a Clone function. Store returns whether the value has changed.
template <class T>
struct TValueTraits {
    using Owned = T; // the type of a copy that belongs to the caller
    using Storage = std::atomic<T>;
    static T Get(const Storage& stored) { return stored.load(std::memory_order_acquire); }
    static Owned Copy(T value) { return value; }
    static bool Store(Storage& stored, T value) {
        if (stored.load(std::memory_order_relaxed) == value) return false;
        stored.store(value, std::memory_order_release);
        return true;
    }
};

// A text is null until one is set, and may be set to null.
template <>
struct TValueTraits<const char*> {
    using Owned = CCharString;
    using Storage = std::unique_ptr<CCharString>;
    static const char* Get(const Storage& stored) { return stored ? stored->GetString() : nullptr; }
    static Owned Copy(const char* value) { return value; }
    static bool Store(Storage& stored, const char* value) {
        if (AreStringsEqual(Get(stored), value)) return false;
        stored = value ? std::make_unique<CCharString>(value) : nullptr;
        return true;
    }
};

// Objects aren't compared: each call of Store counts as a change.
template <class I>
struct TValueTraits<const I&> {
    using Owned = std::unique_ptr<I>;
    using Storage = std::unique_ptr<I>;
    static const I& Get(const Storage& stored) { return *stored; }
    static Owned Copy(const I& value) { return value.Clone(); }
    static bool Store(Storage& stored, const I& value) {
        auto clone = value.Clone();
        stored.swap(clone);
        return true;
    }
};

template <class T>
using TOwnedValue = typename TValueTraits<T>::Owned;

// If T is a reference, GetValue may only be called after a value has been set (HasValue).
template <class T, class EventProvider = CEventProvider>
class TValue : public virtual TIValue<T> {
public:
    using Traits = TValueTraits<T>;

    TValue() = default;
    explicit TValue(T initial) { Traits::Store(stored_, initial); }

    T GetValue() const override { return Traits::Get(stored_); }
    void SetValue(T value) override {
        if (Traits::Store(stored_, value)) changed_.Notify();
    }
    IEventProvider& GetValueChangedEvent() override { return changed_; }
    bool HasValue() const requires std::is_reference_v<T> { return stored_ != nullptr; }

private:
    typename Traits::Storage stored_{};
    EventProvider changed_;
};

template <class T>
class TIConstValueFactory : public virtual IValueChangedEventProvider {
public:
    virtual TOwnedValue<T> CreateValue() const = 0; // a copy of the current value
};

template <class T>
class TIValueFactory : public virtual TIConstValueFactory<T> {
public:
    virtual void SetValue(T value) = 0;
};

template <class T, class EventProvider = CEventProvider>
class TValueFactory : public virtual TIValueFactory<T> {
public:
    TOwnedValue<T> CreateValue() const override { return TValueTraits<T>::Copy(value_.GetValue()); }
    void SetValue(T value) override { value_.SetValue(value); }
    IEventProvider& GetValueChangedEvent() override { return value_.GetValueChangedEvent(); }

private:
    TValue<T, EventProvider> value_;
};

} // namespace Ardel::Core
