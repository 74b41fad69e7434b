#pragma once

#include <mutex>

namespace Ardel::Core {

class ILock {
public:
    virtual void Lock() = 0;
    virtual void Unlock() = 0;
    virtual ~ILock() = default;
};

// Holds a lock for the length of a scope.
class CAutoLock {
public:
    explicit CAutoLock(ILock& lock) : lock_(lock) { lock_.Lock(); }
    CAutoLock(const CAutoLock&) = delete;
    CAutoLock& operator=(const CAutoLock&) = delete;
    ~CAutoLock() { lock_.Unlock(); }

private:
    ILock& lock_;
};

} // namespace Ardel::Core

namespace Ardel::System {

// The lock of the framework. Its owning thread may enter it again.
class CCriticalSection : public virtual Core::ILock {
public:
    void Lock() override { mutex_.lock(); }
    void Unlock() override { mutex_.unlock(); }
    virtual bool TryLock() { return mutex_.try_lock(); }
    bool LockOrTry(bool wait) { // false when it may not wait and somebody else has the lock
        if (!wait) return TryLock();
        Lock();
        return true;
    }

private:
    std::recursive_mutex mutex_;
};

// A flag together with the lock under which it is read and written.
class CLockableBool : public CCriticalSection {
public:
    explicit CLockableBool(bool initial) : value(initial) {}
    bool value;
};

} // namespace Ardel::System
