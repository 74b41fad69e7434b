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

struct LetterMeasures {
    int advance = 0; // along the base line, before any turn, in parts of a pixel
    RECT reach{};    // holds its picture, seen from the pen position
};

struct Glyph {
    int left = 0, top = 0; // from the pen position to the picture's corner, y downwards
    int width = 0, height = 0;
    std::vector<uint8_t> coverage;
};

class Typeface {
public:
    explicit Typeface(const LOGFONTA& font);
    Typeface(const Typeface&) = delete;
    Typeface& operator=(const Typeface&) = delete;
    ~Typeface();

    const LetterMeasures& Measure(char32_t character);
    // The picture for a place along the line: only the finest quality has several, between the
    // pixels, and then advances that are no whole pixels. It is there until the next one is asked for.
    const Glyph& Find(char32_t character, int place);

    int Ascent() const { return ascent_; }
    int Height() const { return height_; }
    int AverageWidth() const { return averageWidth_; }
    int UnderlineTop() const { return underlineTop_; } // from the base line down
    int StrikeOutTop() const { return strikeOutTop_; }
    int LineThickness() const { return lineThickness_; }

private:
    using Face = std::shared_ptr<FT_FaceRec_>;
    struct Source {
        FontFile file;
        Face face;
    };

    const Source& SourceFor(char32_t character);
    FT_FaceRec_* Load(char32_t character, int shift, int& advance);
    Glyph Render(char32_t character, int shift);
    void ReadDesign();

    const LOGFONTA font_;
    int emHeight_ = 0; // in 1/64 pixel, as the width
    int emWidth_ = 0;
    int ascent_ = 0, height_ = 0, averageWidth_ = 1;
    int underlineTop_ = 1, strikeOutTop_ = 0, lineThickness_ = 1;
    std::vector<Source> sources_; // the font's own first, then those that helped out
    std::map<char32_t, LetterMeasures> letters_;
};

// Equal descriptions share one. Typefaces are used under this lock alone.
std::shared_ptr<Typeface> FindTypeface(const LOGFONTA& font);
std::recursive_mutex& TypefaceLock();

} // namespace drawing
