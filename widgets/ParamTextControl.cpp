/*
 * Connects the mouse and keyboard input of a parameter's text field to the same graphics and
 * formatter, and sets its initial colours to those of the system.
 */
#include "widgets/ParamTextControl.h"

#include "gui/window/WindowLayer.h"

namespace Ardel::DataModel::GUIWidgets {

CGUIParamTextControl::CGUIParamTextControl(ICaptureParam& param, bool transparent)
    : control_(param), viewer_(param) {
    SetFocusOnMouseOver(true);
    mouse_.SetText(graphics_, viewer_.GetFormatter());
    keyboard_.SetText(graphics_, viewer_.GetFormatter());
    graphics_.SetTransparent(transparent);
    graphics_.SetBackgroundColor(GUI::GetSystemColor(GUI::SystemBackgroundColor));
    graphics_.SetTextColor(GUI::GetSystemColor(GUI::SystemTextColor));
}

// Sets both, so that the two kinds of input keep the same range.
void CGUIParamTextControl::SetDragRange(int pixels) {
    mouse_.SetDragRange(pixels);
    keyboard_.SetDragRange(pixels);
}

} // namespace Ardel::DataModel::GUIWidgets
