// Top-level windows: their native window, where their events go, the keyboard and the modal loop.
#pragma once

#include "gui/Targets.h"
#include "gui/window/WindowBase.h"

namespace Ardel::GUI {

class CWindow : public CWindowBase, public virtual IChildCreate {
public:
    CWindow();
    ~CWindow() override;

    // The context's window becomes the owner.
    bool CreateIn(IWindow& window) override;
    bool Create(IWidget* parent) override;
    bool CreateAt(ILightWidget& context) override;
    virtual bool CreateNativeWindow(HWND owner) = 0;

    // Returns when the window is destroyed, or at once when there is none.
    void RunModal(bool disableOwner);

protected:
    bool CreateFrameWindow(HWND owner, DWORD style = 0, DWORD exStyle = 0);
    bool CreateDialogWindow(HWND owner, DWORD style = 0);
    bool CreateToolFrameWindow(HWND owner) { return CreateFrameWindow(owner, 0, WS_EX_TOOLWINDOW); }

    // Asked anew for each message.
    virtual IWidgetEventsTarget* GetEventsTarget() { return nativeEventsTarget_.get(); }
    virtual IKeyboardTarget* GetKeyboardTarget() { return nativeKeyboardTarget_.get(); }
    void ProcessNativeEvent(INativeEvent& event) override;

private:
    static LRESULT CreationProcedure(HWND handle, UINT message, WPARAM wParam, LPARAM lParam);
    bool CreateOfClass(const char* className, int background, HWND owner, DWORD style, DWORD exStyle);
    void ProcessKey(INativeEvent& event);
    void FocusNextTabStop();

    std::unique_ptr<IWidgetEventsTarget> nativeEventsTarget_;
    std::unique_ptr<IKeyboardTarget> nativeKeyboardTarget_;
    HWND focusBefore_ = nullptr; // who had it when the window was made
};

class CFrameWindow : public CWindow {
public:
    bool CreateNativeWindow(HWND owner) override { return CreateFrameWindow(owner); }
};

} // namespace Ardel::GUI
