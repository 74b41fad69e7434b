// What dialogs with "Ok" and "Cancel" have in common. Made by its caller, created over an owner and run
// once. The function that follows keeps it until then.
#pragma once

#include "gui/controls/Button.h"
#include "gui/layout/GroupLayoutCell.h"
#include "gui/window/Window.h"

namespace Ardel::GUI {

class CConfirmDialog : public CWindow, public CWidgetEventsTarget {
public:
    ~CConfirmDialog() override;
    bool CreateNativeWindow(HWND owner) override { return CreateDialogWindow(owner); }
    void RunDialog(std::function<void(bool confirmed)> then);

protected:
    CConfirmDialog();
    IWidgetEventsTarget* GetEventsTarget() override { return this; }

    bool CreateButtons(); // "Ok" is the one for Return
    // Lays out the content with the buttons below it.
    void LayOut(Layout::ILayoutCell& content, int horizontalMargin, int verticalMargin, int spacing);
    virtual void OnLeave() {} // what is chosen is to be read from the controls

private:
    void Leave(bool confirmed);

    Widgets::CButton ok_, cancel_;
    Core::CFunctionCommand onOk_{[this] { Leave(true); }};
    Core::CFunctionCommand onCancel_{[this] { Leave(false); }};
    bool confirmed_ = false;
};

} // namespace Ardel::GUI
