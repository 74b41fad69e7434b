// The road of messages through a top-level window: before, during and after their processing. Any
// receiver on it may destroy the window.
#pragma once

#include "gui/window/ThreadInvoker.h"
#include "gui/window/TimerProvider.h"
#include "gui/window/WindowRoot.h"

namespace Ardel::GUI {

class CWindowBase : public CWindowRoot {
public:
    ~CWindowBase() override;

    // Both may be called on any thread; the native window follows on its own.
    void SetVisible(bool visible) override;
    void SetEnabled(bool enabled) override;

    void SetContent(IWidget* content, bool owned) override;
    System::ITimerProvider& GetTimerProvider() override { return timers_; }
    System::IThreadInvoker& GetThreadInvoker() override { return invoker_; }
    void CallDefaultWindowProc(INativeEvent& event) override;

    virtual void OnNativeEvent(INativeEvent& event);

protected:
    CWindowBase() = default;
    virtual void ProcessNativeEvent(INativeEvent& event);
    void AttachHandle(HWND handle);
    void DetachHandle();
    void FitToContent();

private:
    static LRESULT WindowProcedure(HWND handle, UINT message, WPARAM wParam, LPARAM lParam);
    bool PreProcess(INativeEvent& event, Core::CEventProvider*& deferred); // false: the message is done with
    void PostProcess(const INativeEvent& event, Core::CEventProvider* deferred);
    void ReleaseContent();

    WNDPROC previousProcedure_ = nullptr;
    TGUIWin32TimerProvider<IWindow> timers_{this};
    CWin32WindowThreadInvoker invoker_;
    Core::TCommand<CWindowBase> onContentResized_{this, &CWindowBase::FitToContent};
};

} // namespace Ardel::GUI
