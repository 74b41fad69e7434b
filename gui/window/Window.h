// The base of frame windows and of dialogs that consist of widgets. Creates the native window, passes its
// events to two targets, moves the focus with the Tab key, and can be shown as a modal dialog.
#pragma once

#include "gui/Targets.h"
#include "gui/window/WindowBase.h"

#include <functional>

namespace Ardel::GUI {

class CWindow : public CWindowBase, public virtual IChildCreate {
public:
    CWindow();
    ~CWindow() override;

    // The argument's top-level window becomes the owner.
    bool CreateIn(IWindow& window) override;
    bool Create(IWidget* parent) override;
    bool CreateAt(ILightWidget& context) override;
    virtual bool CreateNativeWindow(HWND owner) = 0;

    // Returns immediately, but disables the owner until this window is destroyed. After that, `then` is
    // called from the message loop. Without a native window, ShowModal only calls `then`.
    void ShowModal(std::function<void()> then);
    // For a program's main window: runs the message loop until the window is destroyed.
    void RunModal(bool disableOwner);

protected:
    bool CreateFrameWindow(HWND owner, DWORD style = 0, DWORD exStyle = 0);
    bool CreateDialogWindow(HWND owner, DWORD style = 0);
    bool CreateToolFrameWindow(HWND owner) { return CreateFrameWindow(owner, 0, WS_EX_TOOLWINDOW); }

    // Called again for each message, so the result may change.
    virtual IWidgetEventsTarget* GetEventsTarget() { return nativeEventsTarget_.get(); }
    virtual IKeyboardTarget* GetKeyboardTarget() { return nativeKeyboardTarget_.get(); }
    void ProcessNativeEvent(INativeEvent& event) override;

private:
    static LRESULT CreationProcedure(HWND handle, UINT message, WPARAM wParam, LPARAM lParam);
    bool CreateWindowOfClass(const char* className, int background, HWND owner, DWORD style, DWORD exStyle);
    void ProcessKey(INativeEvent& event);
    void FocusNextTabStop();

    std::unique_ptr<IWidgetEventsTarget> nativeEventsTarget_;
    std::unique_ptr<IKeyboardTarget> nativeKeyboardTarget_;
    HWND requester_ = nullptr; // the window that was given as owner; unlike the owner, can be a child window
    std::function<void()> modalEnd_; // set by ShowModal, and called when the window is destroyed
};

class CFrameWindow : public CWindow {
public:
    bool CreateNativeWindow(HWND owner) override { return CreateFrameWindow(owner); }
};

} // namespace Ardel::GUI
