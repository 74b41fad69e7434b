// The common base of dialogs with the buttons "Ok" and "Cancel". Call CreateNativeWindow, then RunDialog with
// a function that holds a shared_ptr to the dialog: this keeps the dialog alive until the user answers.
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

    bool CreateButtons(); // also makes "Ok" the default button, which the Return key presses
    void LayOutWithButtons(Layout::ILayoutCell& content, int horizontalMargin, int verticalMargin,
                           int spacing);
    // Called when "Ok" or "Cancel" has been clicked, because the controls are destroyed before the function
    // that was passed to RunDialog is called.
    virtual void ReadControls() {}

private:
    void CloseDialog(bool confirmed);

    Widgets::CButton ok_, cancel_;
    Core::CFunctionCommand onOk_{[this] { CloseDialog(true); }};
    Core::CFunctionCommand onCancel_{[this] { CloseDialog(false); }};
    bool confirmed_ = false;
};

} // namespace Ardel::GUI
