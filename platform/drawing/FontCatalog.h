// Finds the file for a font among the installed fonts and those that AddFontResourceExA has added.
#pragma once

#include "platform/drawing/Gdi.h"

#include <string>

namespace drawing {

struct FontFile {
    std::string path;
    int index = 0;
    bool isPrivate = false; // added by AddFontResourceExA
    // The file lacks these styles, so its glyphs must be thickened or slanted.
    bool makeBold = false;
    bool makeItalic = false;

    friend bool operator==(const FontFile&, const FontFile&) = default;
};

// Returns the most similar font. The path is empty if there are no fonts at all.
FontFile FindFontFile(const LOGFONTA& font);
// Returns the most similar font that contains `character`, if there is one.
FontFile FindFontFile(const LOGFONTA& font, char32_t character);

// Changes whenever FindFontFile might return another file than before, such as after fonts were added.
unsigned FontCatalogVersion();

} // namespace drawing
