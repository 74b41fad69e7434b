// Implements the interfaces of gui/Event.h for window messages.
#pragma once

#include "gui/Event.h"
#include "platform/window/Messages.h"

namespace Ardel::GUI {

int GetVirtualKey(EKey key); // 0 for NoKey and OtherKey
EKey KeyFromVirtualKey(int virtualKey);
bool IsModifierDown(EModifierKey key); // at the time of the message that is being handled

// A window message. It is also an IEvent, whose GetNativeEvent returns this object.
class CWin32NativeEvent : public virtual INativeEvent, public virtual IEvent {
public:
    CWin32NativeEvent(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
        : window_(window), message_(message), wParam_(wParam), lParam_(lParam) {}
    // Copies the message, not the result.
    explicit CWin32NativeEvent(const INativeEvent& other)
        : CWin32NativeEvent(other.GetHandle(), other.GetMessage(), other.GetWParam(), other.GetLParam()) {}
    CWin32NativeEvent(const CWin32NativeEvent& other)
        : CWin32NativeEvent(static_cast<const INativeEvent&>(other)) {}
    CWin32NativeEvent& operator=(const CWin32NativeEvent&) = delete;

    UINT GetMessage() const override { return message_; }
    WPARAM GetWParam() const override { return wParam_; }
    LPARAM GetLParam() const override { return lParam_; }
    HWND GetHandle() const override { return window_; }
    LRESULT GetResult() const override { return result_; }
    void SetResult(LRESULT result) override { result_ = result; }
    INativeEvent& GetNativeEvent() const override { return const_cast<CWin32NativeEvent&>(*this); }

private:
    HWND window_;
    UINT message_;
    WPARAM wParam_;
    LPARAM lParam_;
    LRESULT result_ = 0;
};

// The base of the other events. They read their values from a native event, which must outlive them.
template <class Event>
class TWin32Event : public virtual Event {
public:
    explicit TWin32Event(INativeEvent& native) : native_(native) {}
    INativeEvent& GetNativeEvent() const override { return native_; }

protected:
    // Reads lParam as two signed 16-bit numbers.
    Core::C2DPoint GetParamPoint() const {
        return {GET_X_LPARAM(native_.GetLParam()), GET_Y_LPARAM(native_.GetLParam())};
    }

private:
    INativeEvent& native_;
};

namespace Private {
// An event without data of its own, for example a change of the focus.
class CEvent : public TWin32Event<IEvent> {
    using TWin32Event::TWin32Event;
};
} // namespace Private

class CWin32PositionEvent : public TWin32Event<IPositionEvent> {
public:
    using TWin32Event::TWin32Event;
    Core::C2DPoint GetPosition() const override { return GetParamPoint(); }
};

class CWin32MouseEvent : public TWin32Event<IMouseEvent> {
public:
    using TWin32Event::TWin32Event;
    Core::C2DPoint GetPosition() const override { return GetParamPoint(); }
    bool IsKeyDown(EModifierKey key) const override { return IsModifierDown(key); }
    bool IsButtonDown(EMouseButton button) const override;
    bool IsAnyButtonDown() const override;
};

class CWin32MouseWheelEvent : public TWin32Event<IMouseWheelEvent> {
public:
    using TWin32Event::TWin32Event;
    int GetWheelDelta() const override;
    bool IsKeyDown(EModifierKey key) const override { return IsModifierDown(key); }
};

class CWin32KeyEvent : public TWin32Event<IKeyEvent> {
public:
    using TWin32Event::TWin32Event;
    EKey GetKey() const override;
    char GetCharacter() const override;
    bool IsKeyDown(EModifierKey key) const override { return IsModifierDown(key); }
    int GetRepeatCount() const override;
};

class CWin32SizeEvent : public TWin32Event<ISizeEvent> {
public:
    using TWin32Event::TWin32Event;
    Core::C2DSize GetSize() const override { return {GetParamPoint().x, GetParamPoint().y}; }
};

class CWin32EnableEvent : public TWin32Event<IEnableEvent> {
public:
    using TWin32Event::TWin32Event;
    bool IsEnabled() const override { return GetNativeEvent().GetWParam() == 1; }
};

class CWin32HotKeyEvent : public TWin32Event<IHotKeyEvent> {
public:
    using TWin32Event::TWin32Event;
    int GetVirtualKey() const;
    int GetModifiers() const;
};

class CWin32OpenEvent : public TWin32Event<IWindowCreateEvent> {
public:
    using TWin32Event::TWin32Event;
    Core::C2DRectangle GetRectangle() const;
};

} // namespace Ardel::GUI
