// Window messages, and the events created from them. An event exists only during the call that delivers it.
#pragma once

#include "foundation/core/Geometry.h"
#include "platform/Handles.h"
#include "platform/Types.h"

namespace Ardel::GUI {

enum EMouseButton : int { LeftButton, RightButton, MiddleButton, ExtraButton };
enum EModifierKey { AltModifier, ShiftModifier, CtrlModifier };
enum EKey {
    NoKey, // the event is a typed character
    ReturnKey,
    SpaceKey,
    TabKey,
    EscapeKey,
    ShiftKey,
    AltKey,
    UpKey,
    DownKey,
    LeftKey,
    RightKey,
    PageUpKey,
    PageDownKey,
    DeleteKey,
    BackspaceKey,
    OtherKey
};

class INativeEvent {
public:
    virtual UINT GetMessage() const = 0;
    virtual WPARAM GetWParam() const = 0;
    virtual LPARAM GetLParam() const = 0;
    virtual HWND GetHandle() const = 0;
    virtual LRESULT GetResult() const = 0;
    virtual void SetResult(LRESULT result) = 0; // what the window procedure returns
    virtual ~INativeEvent() = default;
};

class IEvent {
public:
    virtual INativeEvent& GetNativeEvent() const = 0;
    virtual ~IEvent() = default;
};

class IPositionEvent : public virtual IEvent {
public:
    virtual Core::C2DPoint GetPosition() const = 0;
};

class IMouseEvent : public virtual IPositionEvent {
public:
    virtual bool IsKeyDown(EModifierKey key) const = 0;
    virtual bool IsButtonDown(EMouseButton button) const = 0;
    virtual bool IsAnyButtonDown() const = 0;
};

class IMouseWheelEvent : public virtual IEvent {
public:
    virtual int GetWheelDelta() const = 0; // notches, positive away from the user
    virtual bool IsKeyDown(EModifierKey key) const = 0;
};

class IKeyEvent : public virtual IEvent {
public:
    virtual EKey GetKey() const = 0;
    virtual char GetCharacter() const = 0; // '\xFF' unless the key is NoKey
    virtual bool IsKeyDown(EModifierKey key) const = 0;
    virtual int GetRepeatCount() const = 0;
};

class ISizeEvent : public virtual IEvent {
public:
    virtual Core::C2DSize GetSize() const = 0;
};

class IEnableEvent : public virtual IEvent {
public:
    virtual bool IsEnabled() const = 0;
};

class IHotKeyEvent : public virtual IEvent {};
class IWindowCreateEvent : public virtual IEvent {};

} // namespace Ardel::GUI
