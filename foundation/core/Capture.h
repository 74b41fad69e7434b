// Interfaces for objects that can be edited (ICapture), changed (IDirty) or enabled (IEnable).
#pragma once

#include "foundation/core/Event.h"

namespace Ardel::Core {

// Tells whether a value is being edited. A *gesture* is a user's edit from press to release, for example one
// drag of a slider: it lasts from BeginCapture to EndCapture.
class IConstCapture {
public:
    virtual IEventProvider& GetBeginCaptureEvent() = 0;
    virtual IEventProvider& GetEndCaptureEvent() = 0;
    virtual bool IsCaptured() const = 0;
    virtual ~IConstCapture() = default;
};

class ICapture : public virtual IConstCapture {
public:
    virtual void BeginCapture() = 0;
    virtual void EndCapture() = 0;
};

template <class EventProvider>
class TCapture : public virtual ICapture {
public:
    void BeginCapture() override {
        if (!captured_.exchange(true)) begin_.Notify();
    }
    void EndCapture() override {
        if (captured_.exchange(false)) end_.Notify();
    }
    bool IsCaptured() const override { return captured_; }
    IEventProvider& GetBeginCaptureEvent() override { return begin_; }
    IEventProvider& GetEndCaptureEvent() override { return end_; }

private:
    EventProvider begin_;
    EventProvider end_;
    std::atomic<bool> captured_ = false;
};
using CCapture = TCapture<CEventProvider>;

// Tells whether something has changed since the last ClearDirty. The code that changes it calls SetDirty.
class IDirty {
public:
    virtual bool IsDirty() const = 0;
    virtual void ClearDirty() = 0;
    virtual void SetDirty() = 0;
    virtual ~IDirty() = default;
};

class CDirty : public virtual IDirty {
public:
    bool IsDirty() const override { return dirty_; }
    void ClearDirty() override { dirty_ = false; }
    void SetDirty() override { dirty_ = true; }

private:
    bool dirty_ = false;
};

class IConstEnable {
public:
    virtual bool IsEnabled() const = 0;
    virtual IEventProvider& GetEnableChangedEvent() = 0;
    virtual ~IConstEnable() = default;
};

class IEnable : public virtual IConstEnable {
public:
    virtual void SetEnabled(bool enabled) = 0;
};

class CEnable : public virtual IEnable {
public:
    explicit CEnable(bool enabled = true) : enabled_(enabled) {}
    bool IsEnabled() const override { return enabled_; }
    void SetEnabled(bool enabled) override {
        if (enabled_ == enabled) return;
        enabled_ = enabled;
        changed_.Notify();
    }
    IEventProvider& GetEnableChangedEvent() override { return changed_; }

private:
    bool enabled_;
    CEventProvider changed_;
};

} // namespace Ardel::Core
