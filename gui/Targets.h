// Targets are the objects that receive a widget's events. The classes below pass all events on to another
// target, the delegate; without one, they do nothing and refuse keys. To handle some of the events, derive a
// class and override their functions.
#pragma once

#include "gui/Event.h"

namespace Ardel::GUI {

class IMouseTarget {
public:
    virtual void OnLeftButtonDown(const IMouseEvent& event) = 0;
    virtual void OnLeftButtonUp(const IMouseEvent& event) = 0;
    virtual void OnLeftClick(const IMouseEvent& event) = 0;
    virtual void OnLeftDoubleClick(const IMouseEvent& event) = 0;
    virtual void OnRightButtonDown(const IMouseEvent& event) = 0;
    virtual void OnRightButtonUp(const IMouseEvent& event) = 0;
    virtual void OnRightClick(const IMouseEvent& event) = 0;
    virtual void OnRightDoubleClick(const IMouseEvent& event) = 0;
    virtual void OnMouseEnter(const IMouseEvent& event) = 0;
    virtual void OnMouseMove(const IMouseEvent& event) = 0;
    virtual void OnMouseHover(const IMouseEvent& event) = 0;
    virtual void OnMouseLeave(const IEvent& event) = 0;
    virtual void OnMouseDrag(const IMouseEvent& event) = 0;
    virtual void OnMouseWheel(const IMouseWheelEvent& event) = 0;
    virtual ~IMouseTarget() = default;
};

class IKeyboardTarget {
public:
    virtual void OnKeyDown(const IKeyEvent& event) = 0;
    virtual void OnKeyUp(const IKeyEvent& event) = 0;
    virtual void OnHotKey(const IHotKeyEvent& event) = 0;
    virtual bool AcceptsKey(const IKeyEvent& event) = 0; // called first; false refuses the key
    virtual void OnFocusGained(const IEvent& event) = 0;
    virtual void OnFocusLost(const IEvent& event) = 0;
    virtual ~IKeyboardTarget() = default;
};

class IWidgetBaseEventsTarget {
public:
    virtual void OnSize(const ISizeEvent& event) = 0;
    virtual void OnMove(const IPositionEvent& event) = 0;
    virtual void OnEnable(const IEnableEvent& event) = 0;
    virtual ~IWidgetBaseEventsTarget() = default;
};

class IWidgetEventsTarget : public virtual IWidgetBaseEventsTarget {
public:
    virtual bool OnCreate(const IWindowCreateEvent& event) = 0; // false refuses the creation
    virtual void OnDestroy(const IEvent& event) = 0;
};

class CMouseTarget : public virtual IMouseTarget {
public:
    explicit CMouseTarget(IMouseTarget* delegate = nullptr) : delegate_(delegate) {}
    void SetDelegate(IMouseTarget* delegate) { delegate_ = delegate; }

    void OnLeftButtonDown(const IMouseEvent& e) override { Forward(&IMouseTarget::OnLeftButtonDown, e); }
    void OnLeftButtonUp(const IMouseEvent& e) override { Forward(&IMouseTarget::OnLeftButtonUp, e); }
    void OnLeftClick(const IMouseEvent& e) override { Forward(&IMouseTarget::OnLeftClick, e); }
    void OnLeftDoubleClick(const IMouseEvent& e) override { Forward(&IMouseTarget::OnLeftDoubleClick, e); }
    void OnRightButtonDown(const IMouseEvent& e) override { Forward(&IMouseTarget::OnRightButtonDown, e); }
    void OnRightButtonUp(const IMouseEvent& e) override { Forward(&IMouseTarget::OnRightButtonUp, e); }
    void OnRightClick(const IMouseEvent& e) override { Forward(&IMouseTarget::OnRightClick, e); }
    void OnRightDoubleClick(const IMouseEvent& e) override { Forward(&IMouseTarget::OnRightDoubleClick, e); }
    void OnMouseEnter(const IMouseEvent& e) override { Forward(&IMouseTarget::OnMouseEnter, e); }
    void OnMouseMove(const IMouseEvent& e) override { Forward(&IMouseTarget::OnMouseMove, e); }
    void OnMouseHover(const IMouseEvent& e) override { Forward(&IMouseTarget::OnMouseHover, e); }
    void OnMouseLeave(const IEvent& e) override { Forward(&IMouseTarget::OnMouseLeave, e); }
    void OnMouseDrag(const IMouseEvent& e) override { Forward(&IMouseTarget::OnMouseDrag, e); }
    void OnMouseWheel(const IMouseWheelEvent& e) override { Forward(&IMouseTarget::OnMouseWheel, e); }

private:
    template <class Event>
    void Forward(void (IMouseTarget::*operation)(const Event&), const Event& event) {
        if (delegate_) (delegate_->*operation)(event);
    }

    IMouseTarget* delegate_;
};

class CKeyboardTarget : public virtual IKeyboardTarget {
public:
    explicit CKeyboardTarget(IKeyboardTarget* delegate = nullptr) : delegate_(delegate) {}
    void SetDelegate(IKeyboardTarget* delegate) { delegate_ = delegate; }

    void OnKeyDown(const IKeyEvent& event) override {
        if (delegate_) delegate_->OnKeyDown(event);
    }
    void OnKeyUp(const IKeyEvent& event) override {
        if (delegate_) delegate_->OnKeyUp(event);
    }
    void OnHotKey(const IHotKeyEvent& event) override {
        if (delegate_) delegate_->OnHotKey(event);
    }
    bool AcceptsKey(const IKeyEvent& event) override { return delegate_ && delegate_->AcceptsKey(event); }
    void OnFocusGained(const IEvent& event) override {
        if (delegate_) delegate_->OnFocusGained(event);
    }
    void OnFocusLost(const IEvent& event) override {
        if (delegate_) delegate_->OnFocusLost(event);
    }

private:
    IKeyboardTarget* delegate_;
};

// Unlike that of the other targets, this delegate must not be null.
class CWidgetEventsTarget : public virtual IWidgetEventsTarget {
public:
    explicit CWidgetEventsTarget(IWidgetEventsTarget* delegate) : delegate_(delegate) {}

    void OnSize(const ISizeEvent& event) override { delegate_->OnSize(event); }
    void OnMove(const IPositionEvent& event) override { delegate_->OnMove(event); }
    void OnEnable(const IEnableEvent& event) override { delegate_->OnEnable(event); }
    bool OnCreate(const IWindowCreateEvent& event) override { return delegate_->OnCreate(event); }
    void OnDestroy(const IEvent& event) override { delegate_->OnDestroy(event); }

private:
    IWidgetEventsTarget* delegate_;
};

} // namespace Ardel::GUI
