// How much room a text takes, and shorter forms of it that take less.
#pragma once

#include "foundation/core/CharString.h"
#include "foundation/core/Geometry.h"
#include "graphics/TextFormat.h"

namespace Ardel::Graphics {

class IDrawSurface;
class IFont;

// Without a font the surface's own counts; without a surface, one like the screen.
Core::C2DSize MeasureTextWithFont(const char* text, const IFont* font, IDrawSurface* surface);
Core::C2DSize MeasureFormattedTextWithFont(const char* text, const CTextFormat& format, int maximumWidth,
                                           const IFont* font, IDrawSurface* surface);

int CountCharacters(const char* text); // of UTF-8

// Leaves out what a reader misses least until so many characters are left: spaces, punctuation,
// vowels, the second of two equal letters, small letters.
Core::CCharString AbbreviateText(const Core::CCharString& text, int maximumLength, bool dropPunctuation);

} // namespace Ardel::Graphics
