// The default event targets of widgets and windows: the native window's own procedure handles the events.
#pragma once

#include "gui/Object.h"
#include "gui/Targets.h"

namespace Ardel::GUI {

class CNativeWidgetEventsHandler : public virtual IWidgetEventsTarget {
public:
    explicit CNativeWidgetEventsHandler(IWindowProc& procedure) : procedure_(procedure) {}

    void OnSize(const ISizeEvent& event) override { CallDefault(event); }
    void OnMove(const IPositionEvent& event) override { CallDefault(event); }
    void OnEnable(const IEnableEvent& event) override { CallDefault(event); }
    bool OnCreate(const IWindowCreateEvent&) override { return true; }
    void OnDestroy(const IEvent& event) override { CallDefault(event); }

private:
    void CallDefault(const IEvent& event) { procedure_.CallDefaultWindowProc(event.GetNativeEvent()); }

    IWindowProc& procedure_;
};

class CNativeMouseTarget : public virtual IMouseTarget {
public:
    explicit CNativeMouseTarget(IWindowProc& procedure) : procedure_(procedure) {}

    void OnLeftButtonDown(const IMouseEvent& event) override { CallDefault(event); }
    void OnLeftButtonUp(const IMouseEvent& event) override { CallDefault(event); }
    void OnLeftClick(const IMouseEvent&) override {}
    void OnLeftDoubleClick(const IMouseEvent& event) override { CallDefault(event); }
    void OnRightButtonDown(const IMouseEvent& event) override { CallDefault(event); }
    void OnRightButtonUp(const IMouseEvent& event) override { CallDefault(event); }
    void OnRightClick(const IMouseEvent&) override {}
    void OnRightDoubleClick(const IMouseEvent& event) override { CallDefault(event); }
    void OnMouseEnter(const IMouseEvent&) override {}
    void OnMouseMove(const IMouseEvent& event) override { CallDefault(event); }
    void OnMouseHover(const IMouseEvent& event) override { CallDefault(event); }
    void OnMouseLeave(const IEvent& event) override { CallDefault(event); }
    void OnMouseDrag(const IMouseEvent&) override {}
    void OnMouseWheel(const IMouseWheelEvent& event) override { CallDefault(event); }

private:
    void CallDefault(const IEvent& event) { procedure_.CallDefaultWindowProc(event.GetNativeEvent()); }

    IWindowProc& procedure_;
};

// Accepts the keys that the native window asks for in its reply to WM_GETDLGCODE.
class CNativeKeyboardTarget : public virtual IKeyboardTarget {
public:
    explicit CNativeKeyboardTarget(IWindowProc& procedure) : procedure_(procedure) {}

    void OnKeyDown(const IKeyEvent& event) override { CallDefault(event); }
    void OnKeyUp(const IKeyEvent& event) override { CallDefault(event); }
    void OnHotKey(const IHotKeyEvent& event) override { CallDefault(event); }
    bool AcceptsKey(const IKeyEvent& event) override;
    void OnFocusGained(const IEvent& event) override { CallDefault(event); }
    void OnFocusLost(const IEvent& event) override { CallDefault(event); }

private:
    void CallDefault(const IEvent& event) { procedure_.CallDefaultWindowProc(event.GetNativeEvent()); }

    IWindowProc& procedure_;
};

} // namespace Ardel::GUI
