// Vectors that show (parts of) other vectors. They borrow their sources and read their
// counts at each call.
#pragma once

#include "foundation/containers/Containers.h"

#include <utility>

namespace Ardel::Containers {

// The window that every adapter shows; its owner changes it directly.
template <class Source>
struct TWindow {
    int32_t first = 0;
    int32_t count = 0; // -1: as many as the source has
    Source* source = nullptr;

    int32_t GetWindowCount() const { return count != -1 ? count : source->GetCount(); }
};

template <class T, class V = IConstValueVector<T>>
class TConstValueVectorAdapter : public virtual IConstValueVector<T>, public TWindow<const V> {
public:
    int32_t GetCount() const override { return this->GetWindowCount(); }
    T GetValue(int32_t index) const override { return this->source->GetValue(this->first + index); }
};

// Source: a container interface, or a dynamic vector of objects that implement I.
template <class I, class Source = IConstVector<I>>
class TConstVectorAdapter : public virtual IConstVector<I>, public TWindow<const Source> {
public:
    int32_t GetCount() const override { return this->GetWindowCount(); }
    const I& Get(int32_t index) const override {
        if constexpr (requires(const Source& s) { s.Get(0); })
            return this->source->Get(this->first + index);
        else
            return (*this->source)[this->first + index];
    }
};

// Shows writable elements of interface I as their interface J.
template <class I, class J, class V = IVector<I>>
class TVectorAdapter : public virtual IVector<J>, public TWindow<V> {
public:
    int32_t GetCount() const override { return this->GetWindowCount(); }
    const J& Get(int32_t index) const override { return this->source->Get(this->first + index); }
    J& Get(int32_t index) override { return this->source->Get(this->first + index); }
};

// Two vectors as one, the first's elements before the second's.
template <class I, class V = IConstVector<I>>
class TConstVectorMux : public virtual IConstVector<I> {
public:
    TConstVectorMux(V* first, V* second) : first_(first), second_(second) {}
    int32_t GetCount() const override { return first_->GetCount() + second_->GetCount(); }
    const I& Get(int32_t index) const override { return Find(index); }
    void Swap() { std::swap(first_, second_); }

protected:
    auto& Find(int32_t index) const {
        const int32_t n = first_->GetCount();
        return index < n ? first_->Get(index) : second_->Get(index - n);
    }

private:
    V* first_;
    V* second_;
};

template <class I, class V = IVector<I>>
class TVectorMux : public TConstVectorMux<I, V>, public virtual IVector<I> {
public:
    using TConstVectorMux<I, V>::TConstVectorMux;
    using TConstVectorMux<I, V>::Get;
    I& Get(int32_t index) override { return this->Find(index); }
};

template <class T, class V = const IConstValueVector<T>>
class TConstValueVectorMux : public virtual IConstValueVector<T> {
public:
    TConstValueVectorMux(V* first, V* second) : first_(first), second_(second) {}
    int32_t GetCount() const override { return first_->GetCount() + second_->GetCount(); }
    T GetValue(int32_t index) const override {
        const int32_t n = first_->GetCount();
        return index < n ? first_->GetValue(index) : second_->GetValue(index - n);
    }

private:
    V* first_;
    V* second_;
};

} // namespace Ardel::Containers
