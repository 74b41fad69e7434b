// Measures texts, and abbreviates them to save space.
#pragma once

#include "foundation/core/CharString.h"
#include "foundation/core/Geometry.h"
#include "graphics/TextFormat.h"

namespace Ardel::Graphics {

class IDrawSurface;
class IFont;

// If `font` is null, the surface's current font is used. If `surface` is null, a temporary one is created.
Core::C2DSize MeasureTextWithFont(const char* text, const IFont* font, IDrawSurface* surface);
Core::C2DSize MeasureFormattedTextWithFont(const char* text, const CTextFormat& format, int maximumWidth,
                                           const IFont* font, IDrawSurface* surface);

int CountCharacters(const char* text); // `text` is UTF-8, so a character can have several bytes

// Removes characters until `maximumLength` are left. Starts with those that readers miss least: spaces,
// punctuation, vowels, repeated letters, then other lower-case letters.
Core::CCharString AbbreviateText(const Core::CCharString& text, int maximumLength, bool dropPunctuation);

} // namespace Ardel::Graphics
