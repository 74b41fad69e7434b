// A font file at one size and angle: its measures and the pictures of its characters.
#pragma once

#include "platform/drawing/FontCatalog.h"

#include <map>
#include <memory>
#include <mutex>
#include <vector>

struct FT_FaceRec_;

namespace drawing {

// Places along a line of text are in parts of a pixel.
constexpr int textUnit = 64;
constexpr int CoveredPixels(int length) { return (length + textUnit - 1) / textUnit; }

struct Glyph {
    int advance = 0;       // along the base line, before any turn, in parts of a pixel
    int left = 0, top = 0; // from the pen position to the picture's corner, y downwards
    int width = 0, height = 0;
    std::vector<uint8_t> coverage;
};

class Typeface {
public:
    explicit Typeface(const LOGFONTA& font);

    // The picture for a place along the line: only the finest quality has several, between the
    // pixels, and then advances that are no whole pixels.
    const Glyph& Find(char32_t character, int place = 0);

    int Ascent() const { return ascent; }
    int Height() const { return height; }
    int AverageWidth() const { return averageWidth; }
    int UnderlineTop() const { return underlineTop; } // from the base line down
    int StrikeOutTop() const { return strikeOutTop; }
    int LineThickness() const { return lineThickness; }

private:
    using Face = std::shared_ptr<FT_FaceRec_>;
    struct Source {
        FontFile file;
        Face face;
    };

    Source Open(const FontFile& file) const;
    const Source& SourceFor(char32_t character);
    Glyph Render(const Source& source, char32_t character, int shift) const;
    void Measure();

    const LOGFONTA font;
    int emHeight = 0; // in 1/64 pixel, as the width
    int emWidth = 0;
    int ascent = 0, height = 0, averageWidth = 1;
    int underlineTop = 1, strikeOutTop = 0, lineThickness = 1;
    std::vector<Source> sources;                      // the font's own first, then those that helped out
    std::map<std::pair<char32_t, int>, Glyph> glyphs; // by character and shift to the right
};

// Equal descriptions share one. Typefaces are used under this lock alone.
std::shared_ptr<Typeface> FindTypeface(const LOGFONTA& font);
std::recursive_mutex& TypefaceLock();

} // namespace drawing
