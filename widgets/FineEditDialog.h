// Small windows over a widget in which a value is typed. Return, Tab and a click elsewhere
// keep what was typed and close them, Escape drops it.
#pragma once

#include "gui/window/Window.h"
#include "widgets/SysParamTextEditBox.h"
#include "widgets/SysStringEditBox.h"
#include "widgets/controls/ParamControl.h"

namespace Ardel::DataModel::GUIWidgets {

// One gesture from the opening to the closing. The widget that opens a dialog keeps it.
class CFineEditDialog : public GUI::CWindow, public GUI::CWidgetEventsTarget {
public:
    // Opens the dialog with its corner at a point of the widget.
    void ShowAt(GUI::ILightWidget& widget, const Core::C2DPoint& point);
    void Finish(); // keeps what was typed; the widget goes on
    bool CreateNativeWindow(HWND owner) override;

    bool OnCreate(const GUI::IWindowCreateEvent& event) override;
    void OnDestroy(const GUI::IEvent& event) override;

protected:
    explicit CFineEditDialog(Controls::CControlGesture& gesture);
    virtual const char* GetObjectName() const = 0;
    virtual GUI::Widgets::CTextEditBoxBase& GetEditBox() = 0;
    GUI::IWidgetEventsTarget* GetEventsTarget() override { return this; }
    void ProcessNativeEvent(GUI::INativeEvent& event) override;

    Controls::CHand hand_;
    GUI::ILightWidget* widget_ = nullptr;

private:
    void OnFocusChanged();

    Core::TCommand<CFineEditDialog> close_{this, &CFineEditDialog::Destroy};
    Core::TCommand<CFineEditDialog> onFocusChanged_{this, &CFineEditDialog::OnFocusChanged};
    Core::TCommand<CFineEditDialog> finish_{this, &CFineEditDialog::Finish};
};

// Follows its control to another parameter.
class CGUISysParamFineEditDialog final : public CFineEditDialog {
public:
    explicit CGUISysParamFineEditDialog(Controls::IParamControl& control);
    ~CGUISysParamFineEditDialog() override { Destroy(); }

protected:
    const char* GetObjectName() const override { return control_.GetParamInfo().GetName(); }
    GUI::Widgets::CTextEditBoxBase& GetEditBox() override { return box_; }
    void ProcessNativeEvent(GUI::INativeEvent& event) override;

private:
    void Reconnect();

    Controls::IParamControl& control_;
    std::unique_ptr<ICaptureParam> param_;
    CGUISysParamTextEditBox box_;
    Core::TCommand<CGUISysParamFineEditDialog> reconnect_{this, &CGUISysParamFineEditDialog::Reconnect};
    CoreUtilities::CCallbackHelper paramListener_;
};

class CGUISysStringFineEditDialog final : public CFineEditDialog {
public:
    explicit CGUISysStringFineEditDialog(Controls::CStringControl& control);
    ~CGUISysStringFineEditDialog() override { Destroy(); }

protected:
    const char* GetObjectName() const override { return control_.GetInfo().GetName(); }
    GUI::Widgets::CTextEditBoxBase& GetEditBox() override { return box_; }

private:
    Controls::CStringControl& control_;
    std::unique_ptr<ICaptureString> string_;
    CGUISysStringEditBox box_;
    Core::TCommand<GUI::Widgets::CTextEditBoxBase> beginAnew_{&box_,
                                                              &GUI::Widgets::CTextEditBoxBase::BeginAnew};
    CoreUtilities::CCallbackHelper gestureListener_; // the control ends it to move on to another text
};

// The widget's next dialog. The last one goes first, since it still writes what was typed there.
template <class Dialog, class Control>
void OpenFineEdit(std::unique_ptr<Dialog>& dialog, Control& control, GUI::ILightWidget& widget,
                  const Core::C2DPoint& point) {
    dialog.reset();
    dialog = std::make_unique<Dialog>(control);
    dialog->ShowAt(widget, point);
}

} // namespace Ardel::DataModel::GUIWidgets
