// Lists, and folders of items and subfolders. Other code uses them through the interfaces in Containers.h.
#pragma once

#include "foundation/containers/Containers.h"
#include "foundation/core/CharString.h"
#include "foundation/core/RefCount.h"
#include "foundation/core/Vector.h"

#include <memory>
#include <type_traits>
#include <vector>

namespace Ardel::CoreUtilities {

namespace Detail {
template <class V>
struct TVectorTraits;
template <class I>
struct TVectorTraits<Containers::IVector<I>> {
    static constexpr bool isWritable = true;
};
template <class I>
struct TVectorTraits<Containers::IConstVector<I>> {
    static constexpr bool isWritable = false;
};

// The collections below implement V, which is IVector<I> or IConstVector<I>. Only IVector has a Get function
// that returns a non-constant element. It is implemented here; the class for IConstVector is empty.
template <class Derived, class I, class V, bool isWritable = TVectorTraits<V>::isWritable>
class TWritableGet : public virtual V {
public:
    using V::Get;
    I& Get(int32_t index) override { return static_cast<Derived*>(this)->At(index); }
};
template <class Derived, class I, class V>
class TWritableGet<Derived, I, V, false> : public virtual V {};
} // namespace Detail

// Stores elements of class C. Others access them through the vector interface V, as objects of their
// interface I. The owner changes their number with store.SetCount.
template <class C, class I, class V, class Store = Core::TDynamicVector<C>>
class TDynamicCollection : public Detail::TWritableGet<TDynamicCollection<C, I, V, Store>, I, V> {
public:
    using Detail::TWritableGet<TDynamicCollection, I, V>::Get;
    int32_t GetCount() const override { return store.GetCount(); }
    const I& Get(int32_t index) const override { return store[index]; }
    C& At(int32_t index) { return store[index]; }
    const C& At(int32_t index) const { return store[index]; }

    Store store;
};

// A fixed number of elements. Set replaces one of them; references to the others remain valid.
template <class C, class I, class V>
class TCollection : public Detail::TWritableGet<TCollection<C, I, V>, I, V> {
public:
    using Detail::TWritableGet<TCollection, I, V>::Get;

    explicit TCollection(int32_t count, const C* initial = nullptr) {
        for (int32_t i = 0; i < count; ++i)
            items_.push_back(initial ? std::make_unique<C>(initial[i]) : std::make_unique<C>());
    }
    explicit TCollection(const Containers::IConstVector<I>& source) {
        for (int32_t i = 0; i < source.GetCount(); ++i)
            items_.push_back(std::make_unique<C>(source.Get(i)));
    }
    TCollection(const TCollection& other) {
        for (const auto& item : other.items_)
            items_.push_back(std::make_unique<C>(*item));
    }
    TCollection& operator=(const TCollection&) = delete;

    void Set(int32_t index, const I& object) {
        items_[static_cast<size_t>(index)] = std::make_unique<C>(object);
    }
    int32_t GetCount() const override { return static_cast<int32_t>(items_.size()); }
    const I& Get(int32_t index) const override { return *items_[static_cast<size_t>(index)]; }
    C& At(int32_t index) { return *items_[static_cast<size_t>(index)]; }

private:
    std::vector<std::unique_ptr<C>> items_;
};

} // namespace Ardel::CoreUtilities

namespace Ardel::Containers {

// Stores values of type T in objects of type S, which own them: a text (const char*) in a CCharString, or an
// item with a reference count in a RefCountItemPtr.
template <class T, class S>
class ValueVector : public virtual IValueVector<T> {
public:
    explicit ValueVector(int32_t count = 0) : store_(count) {}
    virtual void SetCount(int32_t count) { store_.SetCount(count, true); }
    int32_t GetCount() const override { return store_.GetCount(); }
    T GetValue(int32_t index) const override {
        if constexpr (std::is_same_v<S, Core::CCharString>)
            return store_[index].GetString();
        else
            return store_[index].Get();
    }
    void SetValue(int32_t index, T value) override { store_[index] = S(value); }

private:
    Core::TDynamicVector<S> store_;
};

using CTextVector = ValueVector<const char*, Core::CCharString>;
template <class X>
using TRefCountItemVector = ValueVector<Core::IRefCountItem<X>*, Core::RefCountItemPtr<X>>;

// Provides objects that belong to others. SetPointer must be called for an index before GetValue.
template <class T, class R = const T&>
class TPointersValueVector : public virtual IConstValueVector<R> {
public:
    explicit TPointersValueVector(int32_t count = 0) : pointers_(static_cast<size_t>(count)) {}
    int32_t GetCount() const override { return static_cast<int32_t>(pointers_.size()); }
    R GetValue(int32_t index) const override { return *pointers_[static_cast<size_t>(index)]; }
    void SetPointer(int32_t index, const T* object) { pointers_[static_cast<size_t>(index)] = object; }

private:
    std::vector<const T*> pointers_;
};

template <class T, class U>
class Folder : public virtual IFolder<T> {
public:
    explicit Folder(const char* name = "") : name_(name) {}
    const char* GetName() const override { return name_.GetString(); }
    IVector<T>& GetItems() override { return items; }
    IVector<IFolder<T>>& GetSubFolders() override { return subFolders; }

    CoreUtilities::TDynamicCollection<Folder, IFolder<T>, IVector<IFolder<T>>> subFolders;
    CoreUtilities::TDynamicCollection<U, T, IVector<T>> items;

private:
    Core::CCharString name_;
};

} // namespace Ardel::Containers
