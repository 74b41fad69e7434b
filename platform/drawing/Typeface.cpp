#include "platform/drawing/Typeface.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numbers>

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_ADVANCES_H
#include FT_OUTLINE_H
#include FT_TRUETYPE_TABLES_H

namespace drawing {

namespace {

FT_Library Library() {
    static FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return library;
}

// As designed, in parts of a pixel.
int GetAdvance(FT_Face face, char32_t character) {
    FT_Fixed advance = 0;
    FT_Get_Advance(face, FT_Get_Char_Index(face, character), FT_LOAD_NO_HINTING, &advance);
    return static_cast<int>(advance * textUnit / 0x10000);
}

int Rounded(double value) { return static_cast<int>(std::lround(value)); }

// What a font's designer states, in parts of the em square.
struct Design {
    double ascent = 0.93, descent = 0.24, average = 0.5, underline = 0.1, thickness = 0.05;

    explicit Design(FT_Face face) {
        if (!face || face->units_per_EM == 0) return;
        const double em = face->units_per_EM;
        ascent = face->ascender / em;
        descent = -face->descender / em;
        underline = -face->underline_position / em;
        thickness = face->underline_thickness / em;
        const auto* table = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(face, FT_SFNT_OS2));
        if (!table) return;
        if (table->usWinAscent + table->usWinDescent > 0) {
            ascent = table->usWinAscent / em;
            descent = table->usWinDescent / em;
        }
        if (table->xAvgCharWidth > 0) average = table->xAvgCharWidth / em;
    }
};

} // namespace

std::recursive_mutex& TypefaceLock() {
    static std::recursive_mutex& lock = *new std::recursive_mutex;
    return lock;
}

std::shared_ptr<Typeface> FindTypeface(const LOGFONTA& font) {
    using Cache = std::map<std::string, std::shared_ptr<Typeface>>;
    static Cache& cache = *new Cache;
    static unsigned version = 0;
    constexpr size_t most = 64;

    LOGFONTA known = font;
    const size_t nameLength = strnlen(font.lfFaceName, sizeof font.lfFaceName);
    std::memset(known.lfFaceName + nameLength, 0, sizeof known.lfFaceName - nameLength);
    const std::string key(reinterpret_cast<const char*>(&known), sizeof known);

    std::lock_guard guard(TypefaceLock());
    if (const unsigned now = FontCatalogVersion(); now != version || cache.size() > most) {
        cache.clear();
        version = now;
    }
    auto& typeface = cache[key];
    if (!typeface) typeface = std::make_shared<Typeface>(known);
    return typeface;
}

Typeface::Typeface(const LOGFONTA& font) : font(font) {
    sources.push_back(Open(FindFontFile(font)));
    Measure();
}

Typeface::Source Typeface::Open(const FontFile& file) const {
    FT_Face face = nullptr;
    if (!file.path.empty()) FT_New_Face(Library(), file.path.c_str(), file.index, &face);
    // The last font to use it may go on any thread.
    const auto close = [](FT_Face open) {
        std::lock_guard guard(TypefaceLock());
        FT_Done_Face(open);
    };
    return {file, face ? Face(face, close) : nullptr};
}

void Typeface::Measure() {
    const Design design(sources.front().face.get());
    constexpr int defaultHeight = 16, mostHeight = 4096;
    const int asked = std::clamp(font.lfHeight ? font.lfHeight : defaultHeight, -mostHeight, mostHeight);
    const double em = asked < 0 ? -asked : asked / (design.ascent + design.descent);
    ascent = Rounded(design.ascent * em);
    height = asked < 0 ? ascent + Rounded(design.descent * em) : asked;
    const int width = std::abs(std::clamp(font.lfWidth, -mostHeight, mostHeight));
    const double stretch = width ? width / (design.average * em) : 1;
    averageWidth = std::max(Rounded(design.average * em * stretch), 1);
    emHeight = std::max(Rounded(em * 64), 1);
    emWidth = std::max(Rounded(em * stretch * 64), 1);
    lineThickness = std::max(Rounded(design.thickness * em), 1);
    // Keeps the line inside the character cell.
    underlineTop = std::max(std::min(Rounded(design.underline * em), height - ascent - lineThickness), 0);
    strikeOutTop = -Rounded(design.ascent * em * 0.3);
}

const Typeface::Source& Typeface::SourceFor(char32_t character) {
    const auto has = [character](const Source& source) {
        return source.face && FT_Get_Char_Index(source.face.get(), character) != 0;
    };
    for (const Source& source : sources)
        if (has(source)) return source;
    const FontFile file = FindFontFile(font, character);
    const auto open = std::ranges::find(sources, file, &Source::file);
    if (open == sources.end()) {
        if (Source other = Open(file); has(other)) return sources.emplace_back(std::move(other));
    }
    return sources.front();
}

const Glyph& Typeface::Find(char32_t character, int place) {
    constexpr int step = textUnit / 4; // finer ones look the same
    const std::pair key(character, place % textUnit / step * step);
    if (const auto found = glyphs.find(key); found != glyphs.end()) return found->second;
    return glyphs.emplace(key, Render(SourceFor(character), character, key.second)).first->second;
}

Glyph Typeface::Render(const Source& source, char32_t character, int shift) const {
    Glyph glyph;
    const FT_Face face = source.face.get();
    if (!face || character < ' ') return glyph;
    FT_Size_RequestRec size{FT_SIZE_REQUEST_TYPE_NOMINAL, emWidth, emHeight, 0, 0};
    if (FT_Request_Size(face, &size) != 0) return glyph;

    const bool edged = font.lfQuality == NONANTIALIASED_QUALITY;
    const int angle = font.lfEscapement % 3600;
    const int load = angle ? FT_LOAD_NO_HINTING : edged ? FT_LOAD_TARGET_MONO : FT_LOAD_TARGET_LIGHT;
    if (FT_Load_Char(face, character, load | FT_LOAD_NO_BITMAP) != 0) return glyph;
    const bool fine = font.lfQuality == CLEARTYPE_QUALITY && !angle;
    const auto setAdvance = [&](int advance) {
        glyph.advance = fine ? advance : (advance + textUnit / 2) / textUnit * textUnit;
    };
    setAdvance(static_cast<int>(face->glyph->advance.x));
    if (face->glyph->format != FT_GLYPH_FORMAT_OUTLINE) return glyph;

    FT_Outline& outline = face->glyph->outline;
    if (fine) {
        const int own = GetAdvance(face, character);
        setAdvance(own);
        // Figures take the room of the widest: a number that changes moves nothing beside it.
        if (character >= '0' && character <= '9')
            for (char32_t figure = '0'; figure <= '9'; figure++)
                setAdvance(std::max(glyph.advance, GetAdvance(face, figure)));
        FT_Outline_Translate(&outline, shift + (glyph.advance - own) / 2, 0);
    }
    if (source.file.makeBold) {
        const int strength = std::max(emHeight / 24, 32);
        FT_Outline_Embolden(&outline, strength);
        setAdvance(glyph.advance + strength);
    }
    if (source.file.makeItalic) {
        const FT_Matrix slant{0x10000, 0x3700, 0, 0x10000};
        FT_Outline_Transform(&outline, &slant);
    }
    if (angle) {
        const double turn = angle * std::numbers::pi / 1800;
        const FT_Fixed c = Rounded(std::cos(turn) * 0x10000), s = Rounded(std::sin(turn) * 0x10000);
        const FT_Matrix rotation{c, -s, s, c};
        FT_Outline_Transform(&outline, &rotation);
    }
    if (FT_Render_Glyph(face->glyph, edged ? FT_RENDER_MODE_MONO : FT_RENDER_MODE_NORMAL) != 0) return glyph;

    const FT_Bitmap& bitmap = face->glyph->bitmap;
    glyph.left = face->glyph->bitmap_left;
    glyph.top = -face->glyph->bitmap_top;
    glyph.width = static_cast<int>(bitmap.width);
    glyph.height = static_cast<int>(bitmap.rows);
    glyph.coverage.reserve(static_cast<size_t>(bitmap.width) * bitmap.rows);
    for (unsigned y = 0; y < bitmap.rows; y++) {
        const uint8_t* row = bitmap.buffer + static_cast<ptrdiff_t>(y) * bitmap.pitch;
        for (unsigned x = 0; x < bitmap.width; x++)
            glyph.coverage.push_back(!edged ? row[x] : row[x / 8] >> (7 - x % 8) & 1 ? 255 : 0);
    }
    return glyph;
}

} // namespace drawing
