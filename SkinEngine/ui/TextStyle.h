// Attributes of texts.
#pragma once

#include "SkinEngine/ui/WidgetPlacement.h"
#include "graphics/TextDrawer.h"

namespace Ardel::AppEngine {

// Changes what the attributes name. Sizes with a sign or "%" are changes of the present one.
void ApplyFontAttributes(Graphics::IFontDescription& font,
                         const Containers::IConstNamedAttributes& attributes);

// Font and colour of the current element, and how the text sits in its place.
void ReadTextAttributes(Graphics::CTextDrawer& drawer, CSkinUIElementsHandler& handler,
                        const Containers::IConstNamedAttributes& attributes);

// The text's own size on each axis without "width" or "height"; without a width it never wraps. The
// text is what the drawer shows.
CPlacement ReadTextPlacement(Graphics::CTextDrawer& drawer, Core::TIConstValue<const char*>& text,
                             const Containers::IConstNamedAttributes& attributes, bool takesMouse);

} // namespace Ardel::AppEngine
