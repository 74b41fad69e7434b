#pragma once

#include <mutex>

namespace Ardel::Core {

class ILock {
public:
    virtual void Lock() = 0;
    virtual void Unlock() = 0;
    virtual ~ILock() = default;
};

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

// The framework's usual lock. It is recursive: the thread that holds it may lock it again.
class CCriticalSection : public virtual Core::ILock {
public:
    void Lock() override { mutex_.lock(); }
    void Unlock() override { mutex_.unlock(); }
    virtual bool TryLock() { return mutex_.try_lock(); }
    bool LockOrTry(bool wait) {
        if (!wait) return TryLock();
        Lock();
        return true;
    }

private:
    std::recursive_mutex mutex_;
};

// A flag and the lock that must be held to read or write it.
class CLockableBool : public CCriticalSection {
public:
    explicit CLockableBool(bool initial) : value(initial) {}
    bool value;
};

} // namespace Ardel::System
