// Iterators for standard containers. Access is a function object that converts an element of the container
// into what GetCurrent returns. An iterator must not be used after the container has changed.
#pragma once

#include "foundation/containers/Containers.h"

namespace Ardel::Containers {

struct CIdentityAccess {
    template <class T>
    auto& operator()(T& element) const {
        return element;
    }
};
struct CDereferenceAccess {
    template <class T>
    auto& operator()(T& element) const {
        return *element;
    }
};
struct CFirstAdapt {
    template <class P>
    const char* operator()(const P& pair) const {
        return pair.first.GetString();
    }
};
struct CSecondAdapt {
    template <class P>
    const char* operator()(const P& pair) const {
        return pair.second.GetString();
    }
};

template <class T, class Container, class Access = CIdentityAccess>
class TStdConstIterator : public virtual IConstIterator<T> {
public:
    explicit TStdConstIterator(const Container& container)
        : container_(container), position_(container.end()) {}
    bool IsDone() const override { return position_ == container_.end(); }
    void MoveToEnd() override { position_ = container_.end(); }
    void First() override { position_ = container_.begin(); }
    void Next() override { ++position_; }
    const T& GetCurrent() const override { return Access()(*position_); }

private:
    const Container& container_;
    typename Container::const_iterator position_;
};

template <class T, class Container, class Access = CIdentityAccess>
class TStdIterator : public virtual IIterator<T> {
public:
    explicit TStdIterator(Container& container) : container_(container), position_(container.end()) {}
    bool IsDone() const override { return position_ == container_.end(); }
    void MoveToEnd() override { position_ = container_.end(); }
    void First() override { position_ = container_.begin(); }
    void Next() override {
        if (!IsDone()) ++position_;
    }
    const T& GetCurrent() const override { return Access()(*position_); }
    T& GetCurrent() override { return Access()(*position_); }

protected:
    Container& container_;
    typename Container::iterator position_;
};

template <class T, class Container, class Access = CIdentityAccess>
class TStd2WaysIterator : public TStdIterator<T, Container, Access>, public virtual I2WaysIterator<T> {
public:
    using TStdIterator<T, Container, Access>::TStdIterator;
    void Last() override {
        this->position_ = this->container_.end();
        if (!this->container_.empty()) --this->position_;
    }
    void Previous() override {
        if (this->position_ == this->container_.begin())
            this->position_ = this->container_.end();
        else
            --this->position_;
    }
};

template <class T, class Container, class Access>
class TStdConstValueIterator : public virtual IConstValueIterator<T> {
public:
    explicit TStdConstValueIterator(const Container& container)
        : container_(container), position_(container.end()) {}
    bool IsDone() const override { return position_ == container_.end(); }
    void MoveToEnd() override { position_ = container_.end(); }
    void First() override { position_ = container_.begin(); }
    void Next() override { ++position_; }
    T GetCurrent() const override { return Access()(*position_); }

private:
    const Container& container_;
    typename Container::const_iterator position_;
};

} // namespace Ardel::Containers
