// A font at one size and angle: its measurements, and the images of its characters.
#pragma once

#include "platform/drawing/FontCatalog.h"

#include <map>
#include <memory>
#include <mutex>
#include <vector>

struct FT_FaceRec_;

namespace drawing {

// Positions and widths in a line of text are in 1/64 pixel, so that characters can start between two pixels.
constexpr int unitsPerPixel = 64;
constexpr int RoundUpToPixels(int length) { return (length + unitsPerPixel - 1) / unitsPerPixel; }

struct CharacterMeasures {
    int advance = 0; // distance to the next character, in 1/64 pixel
    RECT bounds{};   // contains the character's image; relative to its start on the base line
};

struct Glyph {
    int left = 0, top = 0; // position of the image, relative to the character's start on the base line
    int width = 0, height = 0;
    std::vector<uint8_t> coverage; // one byte per pixel; 255 is covered entirely
};

class Typeface {
public:
    explicit Typeface(const LOGFONTA& font);
    Typeface(const Typeface&) = delete;
    Typeface& operator=(const Typeface&) = delete;
    ~Typeface();

    const CharacterMeasures& Measure(char32_t character);
    // With CLEARTYPE_QUALITY, the image depends on where between two pixels the character starts. The result
    // is valid until the next call for any typeface.
    const Glyph& GetGlyph(char32_t character, int position);

    int Ascent() const { return ascent_; }
    int Height() const { return height_; }
    int AverageWidth() const { return averageWidth_; }
    int UnderlineTop() const { return underlineTop_; } // distance below the base line
    int StrikeOutTop() const { return strikeOutTop_; }
    int LineThickness() const { return lineThickness_; }

private:
    using Face = std::shared_ptr<FT_FaceRec_>;
    struct Source {
        FontFile file;
        Face face;
    };

    int Angle() const { return font_.lfEscapement % 3600; } // in 1/10 degree
    // Whether characters can start between two pixels. Otherwise, they start at whole pixels.
    bool StartsBetweenPixels() const { return font_.lfQuality == CLEARTYPE_QUALITY && Angle() == 0; }
    const Source& FindSource(char32_t character);
    bool LoadGlyph(FT_FaceRec_* face, unsigned glyph) const;
    FT_FaceRec_* LoadOutline(char32_t character, int shift, int& advance);
    void FitIntoLine(FT_FaceRec_* face, unsigned glyph, int addedHeight) const;
    Glyph Render(char32_t character, int shift);
    void ComputeMeasures();

    const LOGFONTA font_;
    int emHeight_ = 0, emWidth_ = 0; // in 1/64 pixel
    int ascent_ = 0, height_ = 0, averageWidth_ = 1;
    int underlineTop_ = 1, strikeOutTop_ = 0, lineThickness_ = 1;
    std::vector<Source> sources_; // the font's file, then others for characters that it lacks
    std::map<char32_t, CharacterMeasures> measures_;
};

// Fonts with equal descriptions share a typeface.
std::shared_ptr<Typeface> FindTypeface(const LOGFONTA& font);
// Must be held while a typeface is used.
std::recursive_mutex& TypefaceLock();

} // namespace drawing
