// Interfaces for lists. Indexes aren't checked: they must be between 0 and GetCount() - 1.
#pragma once

#include <cstdint>

namespace Ardel::Containers {

class IConstCount {
public:
    virtual int32_t GetCount() const = 0;
    virtual ~IConstCount() = default;
};

class ICount : public virtual IConstCount {
public:
    virtual void SetCount(int32_t count) = 0;
};

template <class T>
class IConstVector : public virtual IConstCount {
public:
    virtual const T& Get(int32_t index) const = 0;
};

template <class T>
class IVector : public virtual IConstVector<T> {
public:
    using IConstVector<T>::Get;
    virtual T& Get(int32_t index) = 0;
};

template <class T>
class IConstValueVector : public virtual IConstCount {
public:
    virtual T GetValue(int32_t index) const = 0;
};

template <class T>
class IValueVector : public virtual IConstValueVector<T> {
public:
    virtual void SetValue(int32_t index, T value) = 0;
};

// A new iterator is at the end: begin with First, or with Last if there is one. GetCurrent and Next may only
// be called while IsDone returns false.
template <class T>
class IConstIterator {
public:
    virtual bool IsDone() const = 0;
    virtual void MoveToEnd() = 0;
    virtual void First() = 0;
    virtual void Next() = 0;
    virtual const T& GetCurrent() const = 0;
    virtual ~IConstIterator() = default;
};

template <class T>
class IIterator : public virtual IConstIterator<T> {
public:
    using IConstIterator<T>::GetCurrent;
    virtual T& GetCurrent() = 0;
};

template <class T>
class TIConst2WaysIterator : public virtual IConstIterator<T> {
public:
    virtual void Last() = 0;
    virtual void Previous() = 0; // on the first element, moves to the end (IsDone)
};

template <class T>
class I2WaysIterator : public virtual IIterator<T>, public virtual TIConst2WaysIterator<T> {};

template <class T>
class IConstValueIterator {
public:
    virtual bool IsDone() const = 0;
    virtual void MoveToEnd() = 0;
    virtual void First() = 0;
    virtual void Next() = 0;
    virtual T GetCurrent() const = 0;
    virtual ~IConstValueIterator() = default;
};

template <class T>
class IFolder {
public:
    virtual const char* GetName() const = 0;
    virtual IVector<T>& GetItems() = 0;
    virtual IVector<IFolder<T>>& GetSubFolders() = 0;
    virtual ~IFolder() = default;
};

} // namespace Ardel::Containers
