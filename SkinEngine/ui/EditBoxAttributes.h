// What the native edit boxes of a skin have in common.
#pragma once

#include "SkinEngine/ui/WidgetPlacement.h"
#include "gui/controls/TextEditBoxBase.h"

namespace Ardel::AppEngine {

// Colours, edges and font; then the box is placed.
bool PlaceEditBox(CSkinUIElementsHandler& handler, TNewWidget<GUI::Widgets::CTextEditBoxBase> box,
                  const Containers::IConstNamedAttributes& attributes);

} // namespace Ardel::AppEngine
