// The interfaces of windows and of widgets, with or without a native window. They are inherited virtually, so
// that a class which gets an interface in several ways contains it only once.
#pragma once

#include "foundation/containers/Containers.h"
#include "foundation/core/Capture.h"
#include "foundation/core/LifeToken.h"
#include "foundation/core/Value.h"
#include "foundation/system/ThreadInvoker.h"
#include "graphics/2DGraphics.h"
#include "gui/Event.h"

#include <memory>

namespace Ardel::GUI {

class CDefaultButtonManager;
class ICursor;
class ILightWidget;
class IWidget;

class IObject : public virtual Core::IEnable, public virtual Graphics::I2DSize {
public:
    // For a widget, the top-level window that contains it; for a window, its owner.
    virtual HWND GetTopLevelHandle() const = 0;
    virtual void SetVisible(bool visible) = 0;
    virtual bool IsVisible() const = 0; // what SetVisible has set, even if a parent is hidden
    virtual bool IsShown() const = 0;   // false also without a native window, or if a native parent is hidden
    virtual Core::IEventProvider& GetVisibilityChangeEvent() = 0;
    virtual void SetPosition(const Core::C2DPoint& position) = 0; // in the parent; on the screen for a window
    virtual void Move(const Core::C2DVector& offset) = 0;
    virtual Core::C2DPoint GetPosition() const = 0;
    virtual void BringToFront() = 0;
    virtual bool IsTransparent() const = 0;
    virtual void SetFocus(bool take) = 0; // false removes the focus if this object has it
    virtual bool HasFocus() const = 0;
    virtual Core::IEventProvider& GetFocusChangeEvent() = 0;
    virtual void SetOpacity(float opacity) = 0; // 0 to 1
    virtual float GetOpacity() const = 0;
    virtual Core::IEventProvider& GetOpacityChangeEvent() = 0;
    virtual Core::TIArgEventProvider<const IEvent&>& GetNativeEventsProvider() = 0;
    virtual Core::CLifeToken GetLifeToken() const = 0;
};

class IWidgetBase : public virtual IObject {
public:
    enum EWidgetState { Disabled, Normal, Focused, MouseOver };

    virtual void SetFocusOnMouseOver(bool focus) = 0;
    virtual bool IsFocusOnMouseOver() const = 0;
    virtual bool IsMouseInside() const = 0;
    virtual bool HitTest(const Core::C2DPoint& point) = 0;
    virtual Core::TIArgEventProvider<const Core::C2DPoint&>& GetMouseHoverEvent() = 0;
    virtual Core::IEventProvider& GetMouseInsideChangeEvent() = 0;
    virtual void SetMouseEnabled(bool enabled) = 0; // false: the widget behind this one gets the mouse events
    virtual bool IsMouseEnabled() const = 0;
    virtual void InvalidateRectangle(const Core::C2DRectangle& rectangle) = 0;
    virtual void Invalidate() = 0;
    virtual void SetCursor(const ICursor* cursor) = 0; // stores a clone
    virtual ICursor* GetCursor() const = 0;
    virtual Core::C2DPoint GetPositionInParent() const = 0; // in the nearest parent that has a native window
    virtual Core::IEventProvider& GetMoveEvent() = 0;
};

// Implemented by widgets and windows that have a native window. The object can outlive its native window and
// create another one.
class ISystemObject {
public:
    virtual void Destroy() = 0;
    virtual Core::IEventProvider& GetDestroyEvent() = 0;
    virtual bool IsCreated() const = 0;
    virtual Core::C2DSize GetClientSize() const = 0;
    virtual Core::C2DRectangle GetClientArea() const = 0; // relative to the window's outer corner
    virtual System::ITimerProvider& GetTimerProvider() = 0;
    virtual System::IThreadInvoker& GetThreadInvoker() = 0;
    virtual ~ISystemObject() = default;
};

class IWindowProc {
public:
    virtual void CallDefaultWindowProc(INativeEvent& event) = 0; // stores the result in the event
    virtual ~IWindowProc() = default;
};

// A widget can keep its picture in a bitmap, so that only changed parts must be drawn again.
enum EBufferingMode { NoBuffering, OffscreenBuffering, DIBBuffering };

class IWidget : public virtual IWidgetBase, public virtual ISystemObject {
public:
    virtual HWND GetHandle() const = 0;
    virtual void InvalidateNative(const Core::C2DRectangle& rectangle, bool allChildren) = 0;
    virtual IWidget* GetParent() const = 0; // creates an adapter if the parent window has no widget
    virtual void SetParent(IWidget& parent) = 0;
    // Starts with the topmost child.
    virtual std::unique_ptr<Containers::I2WaysIterator<IWidget>> CreateChildrenIterator() = 0;
    virtual void PlaceAbove(IWidget& other) = 0;
    virtual bool IsTabStop() const = 0;
    virtual void SetTabStop(bool stop) = 0;
    virtual Core::C2DPoint GetPositionInParentWindow() const = 0;
    virtual Core::C2DPoint GetScreenPosition() const = 0;
    virtual Core::IEventProvider& GetTopLevelChangeEvent() = 0;
    virtual Graphics::I2DDrawer* GetDrawer() = 0; // draws the widget on any surface
    virtual void SetDrawOnEraseBackground(bool draw) = 0;
    virtual void SetBufferingMode(EBufferingMode mode) = 0;
    virtual void SetUpdateAfterInvalidate(bool update) = 0;
};

class IWindow : public virtual IObject, public virtual ISystemObject {
public:
    virtual HWND GetHandle() const = 0;
    virtual void SetTopMost() = 0;
    virtual Core::IEventProvider& GetClosedByUserEvent() = 0;
    virtual Core::IEventProvider& GetMoveEvent() = 0;
    virtual void SetTitle(const char* title) = 0;
    virtual const char* GetTitle() const = 0;
    virtual IWidget* GetContent() const = 0;
    virtual void SetContent(IWidget* content, bool owned) = 0; // the content also sets the window's size
    virtual CDefaultButtonManager& GetDefaultButtonManager() = 0;
    virtual void SetCloseOnEscape(bool close) = 0;
    virtual void SetOwner(HWND owner) = 0;
};

// The functions return false if the native window could not be created.
class IChildCreate {
public:
    virtual bool CreateIn(IWindow& window) = 0;
    virtual bool Create(IWidget* parent) = 0;
    // A light widget has no native window: it is drawn in the window of another widget, its host. Creates
    // this object's native window in the host, and moves it by the light widget's position.
    virtual bool CreateAt(ILightWidget& context) = 0;
    virtual ~IChildCreate() = default;
};

class ICreatableWidget : public virtual IWidget, public virtual IChildCreate {};

} // namespace Ardel::GUI
