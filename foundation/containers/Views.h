// Vectors that provide the elements of other vectors, which must exist for as long as the view is used.
#pragma once

#include "foundation/containers/Containers.h"

#include <utility>

namespace Ardel::Containers {

// The part of the source that an adapter provides. The adapter's owner sets these members.
template <class Source>
struct TSourceRange {
    int32_t first = 0;
    int32_t count = 0; // -1: the count of the source, for a view of all its elements
    Source* source = nullptr;

    int32_t GetRangeCount() const { return count != -1 ? count : source->GetCount(); }
};

template <class T, class V = IConstValueVector<T>>
class TConstValueVectorAdapter : public virtual IConstValueVector<T>, public TSourceRange<const V> {
public:
    int32_t GetCount() const override { return this->GetRangeCount(); }
    T GetValue(int32_t index) const override { return this->source->GetValue(this->first + index); }
};

// The source is a container interface, or a TDynamicVector of objects that implement I.
template <class I, class Source = IConstVector<I>>
class TConstVectorAdapter : public virtual IConstVector<I>, public TSourceRange<const Source> {
public:
    int32_t GetCount() const override { return this->GetRangeCount(); }
    const I& Get(int32_t index) const override {
        if constexpr (requires(const Source& s) { s.Get(0); })
            return this->source->Get(this->first + index);
        else
            return (*this->source)[this->first + index];
    }
};

// Provides elements of type I as objects of their base class J.
template <class I, class J, class V = IVector<I>>
class TVectorAdapter : public virtual IVector<J>, public TSourceRange<V> {
public:
    int32_t GetCount() const override { return this->GetRangeCount(); }
    const J& Get(int32_t index) const override { return this->source->Get(this->first + index); }
    J& Get(int32_t index) override { return this->source->Get(this->first + index); }
};

// Joins two vectors: the indexes of the second vector's elements follow those of the first.
template <class I, class V = IConstVector<I>>
class TConstVectorMux : public virtual IConstVector<I> {
public:
    TConstVectorMux(V* first, V* second) : first_(first), second_(second) {}
    int32_t GetCount() const override { return first_->GetCount() + second_->GetCount(); }
    const I& Get(int32_t index) const override { return GetElement(index); }
    void Swap() { std::swap(first_, second_); }

protected:
    auto& GetElement(int32_t index) const {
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
    I& Get(int32_t index) override { return this->GetElement(index); }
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
