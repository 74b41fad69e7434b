// Immutable values with a reference count. The last owner to release such an item deletes it.
#pragma once

#include "foundation/core/CharString.h"

#include <atomic>
#include <cstdint>
#include <memory>
#include <utility>

namespace Ardel::Core {

// T is the type that GetValue returns: const char* or a constant reference.
template <class T>
class IRefCountItem {
public:
    virtual void AddRef() = 0;
    virtual void Release() = 0;
    virtual int32_t GetRefCount() const = 0;
    virtual T GetValue() const = 0;
    virtual ~IRefCountItem() = default;
};

// A Storage for TRefCountItem that owns an object.
template <class I>
class OwnedPtr {
public:
    OwnedPtr(std::unique_ptr<I> object) : object_(std::move(object)) {}
    const I& GetValue() const { return *object_; }

private:
    std::unique_ptr<I> object_;
};

// A Storage for TRefCountItem that copies a text.
class COwnedText {
public:
    COwnedText(const char* text) : text_(text) {}
    const char* GetValue() const { return text_.GetString(); }

private:
    CCharString text_;
};

// A new item has one reference: its creator must release it, even if a RefCountItemPtr has its own.
template <class T, class Storage, class Count>
class TRefCountItem final : public virtual IRefCountItem<T> {
public:
    explicit TRefCountItem(Storage storage) : storage_(std::move(storage)) {}
    void AddRef() override { ++count_; }
    // Not inlined, because GCC would then warn about uses after delete where other references still exist.
    [[gnu::noinline]] void Release() override {
        if (--count_ == 0) delete this;
    }
    int32_t GetRefCount() const override { return count_; }
    T GetValue() const override { return storage_.GetValue(); }

private:
    Storage storage_;
    Count count_ = 1;
};

template <class T, class Storage>
using RefCountItem = TRefCountItem<T, Storage, int32_t>; // for use by a single thread
template <class T, class Storage>
using MTRefCountItem = TRefCountItem<T, Storage, std::atomic<int32_t>>;

template <class T>
class RefCountItemPtr {
public:
    RefCountItemPtr() = default;
    RefCountItemPtr(IRefCountItem<T>* item) : item_(item) {
        if (item_) item_->AddRef();
    }
    RefCountItemPtr(const RefCountItemPtr& other) : RefCountItemPtr(other.item_) {}
    RefCountItemPtr(RefCountItemPtr&& other) noexcept : item_(std::exchange(other.item_, nullptr)) {}
    RefCountItemPtr& operator=(RefCountItemPtr other) noexcept {
        std::swap(item_, other.item_);
        return *this;
    }
    ~RefCountItemPtr() {
        if (item_) item_->Release();
    }

    IRefCountItem<T>* Get() const { return item_; }
    IRefCountItem<T>* operator->() const { return item_; }
    explicit operator bool() const { return item_ != nullptr; }

private:
    IRefCountItem<T>* item_ = nullptr;
};

} // namespace Ardel::Core
