#pragma once

#include "gui/Object.h"
#include "gui/window/ThreadInvoker.h"
#include "gui/window/TimerProvider.h"
#include "platform/window/Window.h"

#include <atomic>

namespace Ardel::GUI {

// The common base of widgets (T is IWidget) and windows (T is IWindow). Handles the messages of the native
// window, stores the state that a new native window gets, and contains the events.
template <class T>
class TNativeRoot : public virtual T, public virtual IWindowProc {
public:
    TNativeRoot(const TNativeRoot&) = delete;
    TNativeRoot& operator=(const TNativeRoot&) = delete;

    virtual Core::IEventProvider& GetDeleteEvent() { return deleted_; }
    Core::CLifeToken GetLifeToken() const override { return life_.GetToken(); }

    HWND GetHandle() const override { return handle_; }
    bool IsCreated() const override { return handle_ != nullptr; }
    void Destroy() override;

    bool IsVisible() const override { return visible_; }
    bool IsShown() const override;
    bool IsEnabled() const override { return enabled_; }
    float GetOpacity() const override { return opacity_; }
    void BringToFront() override;
    void SetFocus(bool take) override;
    bool HasFocus() const override;

    // A window's size includes its frame, and its position is on the screen. For widgets, namespace
    // Win32Widget in WindowLayer.h says what both mean.
    void SetSize(const Core::C2DSize& size) override;
    Core::C2DSize GetSize() const override;
    Core::C2DSize GetClientSize() const override;
    void SetPosition(const Core::C2DPoint& position) override;
    Core::C2DPoint GetPosition() const override;
    void Move(const Core::C2DVector& offset) override { this->SetPosition(this->GetPosition() + offset); }

    Core::IEventProvider& GetDestroyEvent() override { return destroyed_; }
    Core::IEventProvider& GetVisibilityChangeEvent() override { return visibilityChanged_; }
    Core::IEventProvider& GetEnableChangedEvent() override { return enableChanged_; }
    Core::IEventProvider& GetOpacityChangeEvent() override { return opacityChanged_; }
    Core::IEventProvider& GetFocusChangeEvent() override { return focusChanged_; }
    Core::IEventProvider& GetSizeChangedEvent() override { return sizeChanged_; }
    Core::IEventProvider& GetMoveEvent() override { return moved_; }
    Core::TIArgEventProvider<const IEvent&>& GetNativeEventsProvider() override { return nativeEvents_; }

    System::ITimerProvider& GetTimerProvider() override { return timers_; }
    System::IThreadInvoker& GetThreadInvoker() override { return invoker_; }
    void CallDefaultWindowProc(INativeEvent& event) override;

protected:
    TNativeRoot() = default;

    // From now on, OnNativeEvent gets the window's messages, until the window is detached or destroyed. Only
    // input during a COutsideCall is dropped.
    void AttachHandle(HWND window);
    HWND DetachHandle(); // returns the window, or null if there was none
    static LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

    // Handles one message by calling the three functions below, each of which may destroy this object.
    virtual void OnNativeEvent(INativeEvent& event);
    virtual bool PreProcessNativeEvent(INativeEvent& event, bool& enableChanged); // false: fully handled
    virtual void ProcessNativeEvent(INativeEvent& event) { CallDefaultWindowProc(event); }
    virtual void PostProcessNativeEvent(INativeEvent& event, bool enableChanged); // notifies the listeners

    Core::CLife life_; // derived destructors end it before they call listeners or event handlers

    // Other threads may read and write these three.
    std::atomic<HWND> handle_ = nullptr;
    std::atomic<bool> visible_ = true;
    std::atomic<bool> enabled_ = true;

    // For the next native window; updated from the current one whenever they are read.
    mutable Core::C2DSize size_{CW_USEDEFAULT, CW_USEDEFAULT};
    mutable Core::C2DPoint position_;
    float opacity_ = 1;

    Core::CEventProvider deleted_;
    Core::CEventProvider destroyed_;
    Core::CEventProvider visibilityChanged_;
    Core::CEventProvider enableChanged_;
    Core::CEventProvider opacityChanged_;
    Core::CEventProvider focusChanged_;
    Core::CEventProvider sizeChanged_;
    Core::CEventProvider moved_;
    Core::TArgEventProvider<const IEvent&> nativeEvents_;

    TGUIWin32TimerProvider<T> timers_{this};
    CWin32WindowThreadInvoker invoker_;

private:
    WNDPROC previousProcedure_ = nullptr;
};

} // namespace Ardel::GUI
