// Which font file serves a description: the machine's fonts and those private to this process.
#pragma once

#include "platform/drawing/Gdi.h"

#include <string>

namespace drawing {

struct FontFile {
    std::string path;
    int index = 0;
    bool makeBold = false; // the file has no such style: the glyphs are changed
    bool makeItalic = false;

    friend bool operator==(const FontFile&, const FontFile&) = default;
};

// The nearest font; an empty path only when the machine has none at all.
FontFile FindFontFile(const LOGFONTA& font);
// A file that has the character, for fonts that lack it.
FontFile FindFontFile(const LOGFONTA& font, char32_t character);

// Changes whenever an equal description may find another file.
unsigned FontCatalogVersion();

} // namespace drawing
