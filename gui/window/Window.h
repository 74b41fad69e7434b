// Top-level windows: their native window, where their events go, the keyboard and modal dialogs.
#pragma once

#include "gui/Targets.h"
#include "gui/window/WindowBase.h"

#include <functional>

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

    // Keeps the person from the owner until the window is destroyed, or is over at once when there is none.
    // `then` runs from the message loop.
    void ShowModal(std::function<void()> then);
    // For a program's main window: returns when that is destroyed and later calls like this are over.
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
    HWND createdFor_ = nullptr;      // may be a child window, which the owner never is
    std::function<void()> modalEnd_; // while it is shown as a dialog
};

class CFrameWindow : public CWindow {
public:
    bool CreateNativeWindow(HWND owner) override { return CreateFrameWindow(owner); }
};

} // namespace Ardel::GUI
