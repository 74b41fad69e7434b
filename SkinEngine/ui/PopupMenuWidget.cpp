#include "SkinEngine/ui/PopupMenuWidget.h"

#include "gui/Cursor.h"
#include "gui/light/LightWidget.h"

namespace Ardel::AppEngine {

void CPopupMenuWidget::Disconnect() {
    menu_.Clear(false);
    context_ = {};
}

void CPopupMenuWidget::ShowAtCursor() {
    GUI::IWidget* const over = context_.widget   ? context_.widget
                               : context_.light  ? context_.light->GetHostWidget()
                               : context_.window ? context_.window->GetContent()
                                                 : nullptr;
    if (over) menu_.Show(*over, GUI::GetCursorScreenPosition());
}

} // namespace Ardel::AppEngine
