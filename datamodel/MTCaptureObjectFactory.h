// Texts, curves, surfaces and custom properties that several threads use. CreateValue and SetValue copy them.
#pragma once

#include "datamodel/CaptureObject.h"
#include "datamodel/MTInfo.h"
#include "foundation/core/RefCount.h"

#include <atomic>
#include <type_traits>
#include <vector>

namespace Ardel::Audio::Plugin {

// The lock protects the value. All factories of an owner share it, and it must be set before other threads
// use them. A factory without a lock may be used by one thread only.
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

    // Each write sets this flag. If other threads may write, the owner must hold the lock while it reads the
    // new value and clears the flag. Otherwise, it could miss a write.
    bool IsChanged() const { return changed_; }
    void ClearChanged() { changed_ = false; }
    void NotifyValueChanged() { valueChanged_.Notify(); }

protected:
    TMTCaptureObjectFactoryBase() = default;
    // Listeners and the gesture state are not copied.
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
    std::atomic<bool> changed_ = true; // so that the owner reads the first value, too
};

// For values that the owner produces, for example outputs of the effect. BorrowValue avoids copying them.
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
    void SetValue(T value) override; // notifies listeners even if the value is equal

    // Stores a pointer to the value, which must exist until the next one is set (only texts are copied). The
    // caller must hold the lock, and call NotifyValueChanged after releasing it.
    void BorrowValue(T value);

private:
    static constexpr bool isText = std::is_same_v<T, const char*>;
    using Storage =
        std::conditional_t<isText, Core::CCharString, Core::TOwnership<std::remove_reference_t<T>>>;
    Storage value_;
};

// For values that the owner consumes, for example inputs of the effect. The owner needs the lock only to get
// a reference to the current item. It may release the reference later, on any thread. Replaced items are kept
// until ReleaseUnusedItems finds them unused, so that the audio thread doesn't have to destroy them.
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
    // The copy shares the current item.
    TMTRefCountCaptureObjectFactory& operator=(const TMTRefCountCaptureObjectFactory& other);

    Core::TOwnedValue<T> CreateValue() const override;
    void SetValue(T value) override; // ignores a value that equals the current one
    // Stores the value even if it equals the current one, and returns whether they differed. It notifies no
    // listeners, so that the caller may hold the lock.
    bool ReplaceValue(T value);
    Item* GetCurrentItem() const { return current_.Get(); }
    void ReleaseUnusedItems();

private:
    using ItemPtr = Core::RefCountItemPtr<T>;
    bool EqualsCurrentValue(T value) const;
    void ReplaceCurrentItem(T value);

    ItemPtr current_; // null before the first write
    std::vector<ItemPtr> replaced_;
    System::CCriticalSection replacedLock_;
};

} // namespace Ardel::Audio::Plugin
