#include "widgets/ImageParamKnob.h"

namespace Ardel::DataModel::GUIWidgets {

CGUIImageParamKnob::CGUIImageParamKnob(ICaptureParam& param) : control_(param) { SetFocusOnMouseOver(true); }

void CGUIImageParamKnob::SetPixelRange(int pixels) {
    mouse_.SetDragRange(pixels);
    keyboard_.SetDragRange(pixels);
}

} // namespace Ardel::DataModel::GUIWidgets
