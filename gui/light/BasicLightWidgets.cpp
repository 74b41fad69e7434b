#include "gui/light/BasicLightWidgets.h"

#include "gui/window/WindowLayer.h"

namespace Ardel::GUI::LightWidgets {

CTextLightWidget::CTextLightWidget(bool transparent) {
    drawer_.SetTransparent(transparent);
    drawer_.SetBackgroundColor(GetSystemColor(2));
    drawer_.SetTextColor(GetSystemColor(0));
}

} // namespace Ardel::GUI::LightWidgets
