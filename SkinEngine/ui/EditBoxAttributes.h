// The attributes that all native edit boxes of a skin have in common.
#pragma once

#include "SkinEngine/ui/WidgetPlacement.h"
#include "gui/controls/TextEditBoxBase.h"

namespace Ardel::AppEngine {

// Sets the box's colours, edges and font, and adds it to the layout.
bool PlaceEditBox(CSkinUIElementsHandler& handler, TNewWidget<GUI::Widgets::CTextEditBoxBase> box,
                  const Containers::IConstNamedAttributes& attributes);

} // namespace Ardel::AppEngine
