// Values that cross threads: readers get copies, writers leave copies.
#pragma once

#include "datamodel/CaptureObject.h"
#include "datamodel/MTInfo.h"
#include "foundation/core/RefCount.h"

#include <atomic>
#include <type_traits>
#include <vector>

namespace Ardel::Audio::Plugin {

// The description, the events and the gesture of a factory, and the lock under which its
// owner and it touch the value. The lock is shared by all factories of an owner, who sets
// it before other threads come in; without one, they all live on one thread.
template <class Kind>
class TMTCaptureObjectFactoryBase : public Core::TCapture<System::CMTEventProvider>,
                                    public virtual DataModel::TFactoryOf<Kind>,
                                    public virtual Core::ILock {
public:
    const typename Kind::IInfo& GetInfo() const override { return info_; }
    typename Kind::CInfo& GetInfo() { return info_; }
    Core::IEventProvider& GetValueChangedEvent() override { return valueChanged_; }

    void SetLock(Core::ILock* lock) { lock_.lock = lock; }
    void Lock() override { lock_.Lock(); }
    void Unlock() override { lock_.Unlock(); }

    // Set by writes; the owner clears it under the lock when it has taken the value over.
    bool IsChanged() const { return changed_; }
    void ClearChanged() { changed_ = false; }
    void NotifyValueChanged() { valueChanged_.Notify(); }

protected:
    TMTCaptureObjectFactoryBase() = default;
    // Listeners and gestures stay with the object.
    TMTCaptureObjectFactoryBase& operator=(const TMTCaptureObjectFactoryBase& other) {
        info_.CopyFrom(static_cast<const typename Kind::IInfo&>(other.info_));
        lock_.lock = other.lock_.lock;
        changed_ = other.changed_.load();
        return *this;
    }

    struct CLock final : Core::ILock {
        void Lock() override {
            if (lock) lock->Lock();
        }
        void Unlock() override {
            if (lock) lock->Unlock();
        }
        Core::ILock* lock = nullptr;
    };
    mutable CLock lock_;
    DataModel::TMTInfo<typename Kind::CInfo> info_;
    System::CMTEventProvider valueChanged_;
    std::atomic<bool> changed_ = true; // so that the owner picks the first value up
};

// For values that the owner produces: it may show its own objects without copying them.
template <class Kind>
class TMTCaptureObjectFactory : public TMTCaptureObjectFactoryBase<Kind> {
public:
    using T = typename Kind::T;

    TMTCaptureObjectFactory() = default;
    TMTCaptureObjectFactory(const TMTCaptureObjectFactory& other) : TMTCaptureObjectFactory() {
        *this = other;
    }
    TMTCaptureObjectFactory& operator=(const TMTCaptureObjectFactory& other);

    Core::TOwnedValue<T> CreateValue() const override;
    void SetValue(T value) override; // notifies every time

    // Holds an object that lives until the next value comes; texts are copied. The owner
    // calls it under the lock and notifies when it has left that.
    void ShowValue(T value);

private:
    static constexpr bool isText = std::is_same_v<T, const char*>;
    using Storage =
        std::conditional_t<isText, Core::CCharString, Core::TOwnership<std::remove_reference_t<T>>>;
    Storage value_;
};

// For values that the owner consumes: it takes a reference to the present snapshot under
// the lock and gives it back on any thread. A replaced snapshot is kept until nobody else
// holds it, so that only writers ever destroy one.
template <class Kind>
class TMTRefCountCaptureObjectFactory : public TMTCaptureObjectFactoryBase<Kind> {
public:
    using T = typename Kind::T;
    using Item = Core::IRefCountItem<T>;

    TMTRefCountCaptureObjectFactory() = default;
    TMTRefCountCaptureObjectFactory(const TMTRefCountCaptureObjectFactory& other)
        : TMTRefCountCaptureObjectFactory() {
        *this = other;
    }
    TMTRefCountCaptureObjectFactory& operator=(const TMTRefCountCaptureObjectFactory& other); // shares

    Core::TOwnedValue<T> CreateValue() const override;
    void SetValue(T value) override; // notifies a new value only
    // Also takes a value that counts as equal to the present one, and answers whether it does
    // not. It notifies nobody, so that the owner may call it under the lock.
    bool ReplaceValue(T value);
    Item* GetCurrentItem() const { return current_.Get(); }
    void ReleaseUnusedItems();

private:
    using ItemPtr = Core::RefCountItemPtr<T>;
    bool IsCurrent(T value) const;
    void Install(T value);

    ItemPtr current_; // null before the first write
    std::vector<ItemPtr> replaced_;
    System::CCriticalSection replacedLock_;
};

} // namespace Ardel::Audio::Plugin
