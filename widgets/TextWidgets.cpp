/*
 * Sets up the text widgets and handles the mouse for the editable one. Clicks open an editor for
 * the string, and a right click writes its default value directly to the control.
 */
#include "widgets/TextWidgets.h"

#include "gui/window/WindowLayer.h"

namespace Ardel::DataModel::GUIWidgets {

CGUIParamTextWidget::CGUIParamTextWidget(IConstCaptureParam& param) : viewer_(param) {
    drawer_.SetBackgroundColor(GUI::GetSystemColor(GUI::SystemBackgroundColor));
    drawer_.SetTextColor(GUI::GetSystemColor(GUI::SystemTextColor));
    SetMouseEnabled(false);
}

CGUIStringViewer::CGUIStringViewer(IConstCaptureString& string, bool transparent) : viewer_(string) {
    drawer_.SetTransparent(transparent);
}

CGUIStringEditableViewer::CGUIStringEditableViewer(ICaptureString& string, bool transparent)
    : control_(string) {
    drawer_.SetTransparent(transparent);
}

void CGUIStringEditableViewer::CMouseEvents::OnLeftClick(const GUI::IMouseEvent& event) {
    // Without editOnClick_, only OnLeftDoubleClick opens the editor.
    if (widget_.editOnClick_) OpenEditor(event);
    CMouseTarget::OnLeftClick(event);
}

void CGUIStringEditableViewer::CMouseEvents::OnLeftDoubleClick(const GUI::IMouseEvent& event) {
    // The first click may have opened the editor. The second click, outside the editor, has closed it again.
    OpenEditor(event);
    CMouseTarget::OnLeftDoubleClick(event);
}

// The event isn't passed on to CMouseTarget, unlike the clicks above.
void CGUIStringEditableViewer::CMouseEvents::OnRightButtonDown(const GUI::IMouseEvent&) {
    Controls::CStringControl& control = widget_.control_;
    Controls::CInputGesture gesture(control.GetGesture());
    // The gesture must begin before SetValue, so that the change is made within it.
    gesture.Begin();
    control.SetValue(control.GetInfo().GetDefaultValue());
}

void CGUIStringEditableViewer::CMouseEvents::OpenEditor(const GUI::IMouseEvent& event) {
    // The drawer is only passed on when a single click edits the text in place; with null, the
    // editor has just the pointer's position to go by.
    OpenValueEditor(dialog_, widget_.control_, widget_, event.GetPosition(),
                    widget_.editOnClick_ ? &widget_.drawer_ : nullptr);
}

} // namespace Ardel::DataModel::GUIWidgets
