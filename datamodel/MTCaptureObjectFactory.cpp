/*
 * Stores a value that several threads exchange, in two ways. The first class keeps one value,
 * owned or borrowed, which is protected by the shared lock. The second keeps reference-counted
 * copies: a write swaps in a new current item and moves the old one to a list with its own lock,
 * from which ReleaseUnusedItems later removes it. In both, SetValue notifies listeners only after
 * releasing the locks it took, so that they may read the value back.
 */
#include "datamodel/MTCaptureObjectFactory.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace Ardel::Audio::Plugin {

using Core::CAutoLock;

template <class Kind>
TMTCaptureObjectFactory<Kind>&
TMTCaptureObjectFactory<Kind>::operator=(const TMTCaptureObjectFactory& other) {
    if (this == &other) return *this;
    TMTCaptureObjectFactoryBase<Kind>::operator=(other);
    if constexpr (isText)
        value_ = other.value_;
    else if (other.value_)
        value_.Set(other.value_->Clone());
    return *this;
}

template <class Kind>
Core::TOwnedValue<typename Kind::T> TMTCaptureObjectFactory<Kind>::CreateValue() const {
    const CAutoLock hold(this->lock_);
    if constexpr (isText)
        return value_;
    else
        return value_ ? value_->Clone() : nullptr;
}

template <class Kind>
void TMTCaptureObjectFactory<Kind>::SetValue(T value) {
    {
        const CAutoLock hold(this->lock_);
        if constexpr (isText)
            value_ = value;
        else
            value_.Set(value.Clone());
        // Set under the same lock as the value, so that an owner that reads and clears under the
        // lock misses no write.
        this->changed_ = true;
    }
    this->valueChanged_.Notify();
}

template <class Kind>
void TMTCaptureObjectFactory<Kind>::BorrowValue(T value) {
    if constexpr (isText)
        value_ = value;
    else
        value_.Set(&value, false);
    this->changed_ = true;
}

namespace {

// Returns an item that owns `value`.
template <class T, class Owner>
Core::RefCountItemPtr<T> CreateItem(Owner value) {
    auto* const item = new Core::MTRefCountItem<T, Owner>(std::move(value));
    const Core::RefCountItemPtr<T> result(item);
    item->Release(); // a new item has one reference, and `result` has added its own
    return result;
}

Core::RefCountItemPtr<const char*> CopyToItem(const char* text) {
    return CreateItem<const char*>(Core::COwnedText(text));
}
template <class I>
Core::RefCountItemPtr<const I&> CopyToItem(const I& object) {
    return CreateItem<const I&>(Core::OwnedPtr<I>(object.Clone()));
}

bool IsSame(const char* a, const char* b) { return Core::AreStringsEqual(a, b); }
// Compares addresses. The current item holds its own clone, so a caller's curve counts as new even
// if it was stored before and hasn't changed.
bool IsSame(const Math::IFunction& a, const Math::IFunction& b) { return &a == &b; }
bool IsSame(const Math::IBinaryFunction& a, const Math::IBinaryFunction& b) { return &a == &b; }
bool IsSame(const DataModel::Objects::IDynamicPropertyValue& a,
            const DataModel::Objects::IDynamicPropertyValue& b) {
    return a.IsEqual(b);
}

} // namespace

template <class Kind>
TMTRefCountCaptureObjectFactory<Kind>&
TMTRefCountCaptureObjectFactory<Kind>::operator=(const TMTRefCountCaptureObjectFactory& other) {
    TMTCaptureObjectFactoryBase<Kind>::operator=(other);
    current_ = other.current_;
    return *this;
}

template <class Kind>
Core::TOwnedValue<typename Kind::T> TMTRefCountCaptureObjectFactory<Kind>::CreateValue() const {
    const CAutoLock hold(this->lock_);
    return current_ ? Core::TValueTraits<T>::Copy(current_->GetValue()) : Core::TOwnedValue<T>();
}

template <class Kind>
bool TMTRefCountCaptureObjectFactory<Kind>::EqualsCurrentValue(T value) const {
    ItemPtr current; // keeps the item alive if another thread replaces it during the comparison
    {
        const CAutoLock hold(this->lock_);
        current = current_;
    }
    // Before the first write there is no item, so that write counts as new whatever its value.
    return current && IsSame(value, current->GetValue());
}

template <class Kind>
void TMTRefCountCaptureObjectFactory<Kind>::ReplaceCurrentItem(T value) {
    // Cloning may be slow, so it happens before the lock is taken, and other threads wait only
    // while the pointers are exchanged.
    ItemPtr created = CopyToItem(value);
    ItemPtr previous;
    {
        const CAutoLock hold(this->lock_);
        previous = std::exchange(current_, std::move(created));
        this->changed_ = true;
    }
    // The audio thread may still use the item, but shouldn't have to destroy it. So the item is kept until
    // ReleaseUnusedItems finds that nobody else uses it.
    const CAutoLock hold(replacedLock_);
    if (previous) replaced_.push_back(std::move(previous));
}

// Unlike SetValue, this leaves replaced items in the list until ReleaseUnusedItems runs, so the
// caller must see to that. If the caller holds the lock, it is taken again here, so it must allow
// nested use by one thread.
template <class Kind>
bool TMTRefCountCaptureObjectFactory<Kind>::ReplaceValue(T value) {
    const bool isNew = !EqualsCurrentValue(value);
    ReplaceCurrentItem(value);
    return isNew;
}

template <class Kind>
void TMTRefCountCaptureObjectFactory<Kind>::SetValue(T value) {
    const bool isNew = !EqualsCurrentValue(value);
    if (isNew) ReplaceCurrentItem(value);
    // Runs even if the value is equal, so that items still in use during earlier writes get
    // another chance to be destroyed.
    ReleaseUnusedItems();
    if (isNew) this->valueChanged_.Notify();
}

template <class Kind>
void TMTRefCountCaptureObjectFactory<Kind>::ReleaseUnusedItems() {
    // Destroyed after the lock is released: a destructor may wait for a thread that is setting a value here.
    std::vector<ItemPtr> unused;
    const CAutoLock hold(replacedLock_);
    // A count of 1 means that only this list holds the item. With counts 2, 1 and 3, the second
    // item moves to the end and is destroyed, and the other two stay.
    const auto firstUnused = std::partition(replaced_.begin(), replaced_.end(),
                                            [](const ItemPtr& item) { return item->GetRefCount() > 1; });
    unused.assign(std::make_move_iterator(firstUnused), std::make_move_iterator(replaced_.end()));
    replaced_.erase(firstUnused, replaced_.end());
}

template class TMTCaptureObjectFactory<DataModel::CStringKind>;
template class TMTCaptureObjectFactory<DataModel::CCurveKind>;
template class TMTCaptureObjectFactory<DataModel::CSurfaceKind>;
template class TMTCaptureObjectFactory<DataModel::CCustomPropertyKind>;
template class TMTRefCountCaptureObjectFactory<DataModel::CStringKind>;
template class TMTRefCountCaptureObjectFactory<DataModel::CCurveKind>;
template class TMTRefCountCaptureObjectFactory<DataModel::CSurfaceKind>;
template class TMTRefCountCaptureObjectFactory<DataModel::CCustomPropertyKind>;

} // namespace Ardel::Audio::Plugin
