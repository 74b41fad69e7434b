#include "SkinEngine/ui/PopupMenuWidget.h"

#include "gui/Cursor.h"
#include "gui/light/LightWidget.h"

namespace Ardel::AppEngine {

void CPopupMenuWidget::Disconnect() {
    menu_.Clear(false);
    context_ = {};
}

void CPopupMenuWidget::ShowAtCursor() {
    GUI::IWidget* const parent = context_.widget   ? context_.widget
                                 : context_.light  ? context_.light->GetHostWidget()
                                 : context_.window ? context_.window->GetContent()
                                                   : nullptr;
    if (parent) menu_.Show(*parent, GUI::GetCursorScreenPosition());
}

} // namespace Ardel::AppEngine
