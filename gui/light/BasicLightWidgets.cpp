#include "gui/light/BasicLightWidgets.h"

#include "gui/window/WindowLayer.h"

namespace Ardel::GUI::LightWidgets {

CTextLightWidget::CTextLightWidget(bool transparent) {
    drawer_.SetTransparent(transparent);
    drawer_.SetBackgroundColor(GetSystemColor(SystemBackgroundColor));
    drawer_.SetTextColor(GetSystemColor(SystemTextColor));
}

} // namespace Ardel::GUI::LightWidgets
