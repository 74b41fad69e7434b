// Reads the attributes that determine how texts look and how much space they need.
#pragma once

#include "SkinEngine/ui/WidgetPlacement.h"
#include "graphics/TextDrawer.h"

namespace Ardel::AppEngine {

// Changes only what has an attribute. Sizes such as "+2" or "80%" are relative to the font's current size.
void ApplyFontAttributes(Graphics::IFontDescription& font,
                         const Containers::IConstNamedAttributes& attributes);

// Sets the font and colour of the current element, and reads how the text is aligned, wrapped and shortened.
void ReadTextAttributes(Graphics::CTextDrawer& drawer, CSkinUIElementsHandler& handler,
                        const Containers::IConstNamedAttributes& attributes);

// Where "width" or "height" is missing, the text's own extent is used; without "width" the text never wraps.
// `text` must be the value that `drawer` draws.
CPlacement ReadTextPlacement(Graphics::CTextDrawer& drawer, Core::TIConstValue<const char*>& text,
                             const Containers::IConstNamedAttributes& attributes, bool takesMouse);

} // namespace Ardel::AppEngine
