// Small windows that open over a widget, so that the user can type a value. Return, Tab and a click elsewhere
// apply the typed text and close the window. Escape closes it without a change.
#pragma once

#include "graphics/TextDrawer.h"
#include "gui/window/Window.h"
#include "widgets/SysParamTextEditBox.h"
#include "widgets/SysStringEditBox.h"
#include "widgets/controls/ParamControl.h"

#include <optional>

namespace Ardel::DataModel::GUIWidgets {

// A gesture lasts from the opening to the closing of the dialog, unless the widget is connected to another
// object in the meantime. The widget owns the dialog.
class CFineEditDialog : public GUI::CWindow, public GUI::CWidgetEventsTarget {
public:
    // Opens the dialog over the widget's text or, if `text` is null, with its top-left corner at the point,
    // which is relative to the widget.
    void ShowAt(GUI::ILightWidget& widget, const Core::C2DPoint& point,
                const Graphics::CTextDrawer* text = nullptr);
    void CloseAndFocusWidget(); // applies the typed text
    bool CreateNativeWindow(HWND owner) override;

    bool OnCreate(const GUI::IWindowCreateEvent& event) override;
    void OnDestroy(const GUI::IEvent& event) override;

protected:
    explicit CFineEditDialog(Controls::CControlGesture& gesture);
    virtual const char* GetObjectName() const = 0;
    virtual GUI::Widgets::CTextEditBoxBase& GetEditBox() = 0;
    // Called before the box is created over a text of this size. If the function adapts the box to the text,
    // it returns the part of the text that the box must cover. Otherwise, the box keeps its usual size.
    virtual std::optional<Core::C2DRectangle> FitBoxTo(const Core::C2DSize&) { return {}; }
    GUI::IWidgetEventsTarget* GetEventsTarget() override { return this; }
    void ProcessNativeEvent(GUI::INativeEvent& event) override;

    Controls::CInputGesture gesture_;
    GUI::ILightWidget* widget_ = nullptr;

private:
    void OnFocusChanged();

    Core::TCommand<CFineEditDialog> close_{this, &CFineEditDialog::Destroy};
    Core::TCommand<CFineEditDialog> onFocusChanged_{this, &CFineEditDialog::OnFocusChanged};
    Core::TCommand<CFineEditDialog> closeAndFocusWidget_{this, &CFineEditDialog::CloseAndFocusWidget};
};

// If the control is connected to another parameter, an open dialog continues with that parameter.
class CGUISysParamFineEditDialog final : public CFineEditDialog {
public:
    // If the widget shows the value as text, its formatter also converts what the user types.
    explicit CGUISysParamFineEditDialog(Controls::IParamControl& control,
                                        const Objects::IParamValueToText* widgetFormatter = nullptr);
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
    std::optional<Core::C2DRectangle> FitBoxTo(const Core::C2DSize& text) override;

private:
    Controls::CStringControl& control_;
    std::unique_ptr<ICaptureString> string_;
    CGUISysStringEditBox box_;
    Core::TCommand<GUI::Widgets::CTextEditBoxBase> discardTypedText_{
        &box_, &GUI::Widgets::CTextEditBoxBase::DiscardTypedText};
    // The gesture also ends when another string is connected, which must not get the typed text.
    CoreUtilities::CCallbackHelper gestureListener_;
};

// Opens a new dialog for the widget. The previous dialog is destroyed first, because its destruction may
// still apply the text that was typed in it.
template <class Dialog, class Control, class... Details>
void OpenValueEditor(std::unique_ptr<Dialog>& dialog, Control& control, GUI::ILightWidget& widget,
                     const Core::C2DPoint& point, const Graphics::CTextDrawer* text = nullptr,
                     const Details*... details) {
    dialog.reset();
    dialog = std::make_unique<Dialog>(control, details...);
    dialog->ShowAt(widget, point, text);
}

} // namespace Ardel::DataModel::GUIWidgets
