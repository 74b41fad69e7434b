#include "platform/drawing/Typeface.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numbers>
#include <tuple>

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

// 0 where there is none.
FT_UInt FindGlyph(FT_Face face, char32_t character) {
    const bool isSymbolic = face->charmap && face->charmap->encoding == FT_ENCODING_MS_SYMBOL;
    return FT_Get_Char_Index(face, isSymbolic && character < 0x100 ? 0xF000 + character : character);
}

// As designed, in parts of a pixel.
int GetAdvance(FT_Face face, char32_t character) {
    FT_Fixed advance = 0;
    FT_Get_Advance(face, FindGlyph(face, character), FT_LOAD_NO_HINTING, &advance);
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

// Typefaces of all sizes share the face of their file.
std::shared_ptr<FT_FaceRec_> OpenFace(const FontFile& file) {
    using Key = std::tuple<unsigned, std::string, int>; // another catalog may mean another file by that name
    static auto& open = *new std::map<Key, std::weak_ptr<FT_FaceRec_>>;
    std::lock_guard guard(TypefaceLock());
    const Key key(FontCatalogVersion(), file.path, file.index);
    if (const auto known = open.find(key); known != open.end())
        if (auto face = known->second.lock()) return face;
    FT_Face made = nullptr;
    if (file.path.empty() || FT_New_Face(Library(), file.path.c_str(), file.index, &made) != 0)
        return nullptr;
    if (!made->charmap) FT_Select_Charmap(made, FT_ENCODING_MS_SYMBOL);
    // The last font to use it may go on any thread.
    const std::shared_ptr<FT_FaceRec_> face(made, [](FT_Face last) {
        std::lock_guard closing(TypefaceLock());
        FT_Done_Face(last);
    });
    std::erase_if(open, [](const auto& entry) { return entry.second.expired(); });
    open[key] = face;
    return face;
}

// The pictures that all typefaces have drawn. When they are too many all go: those still in use are soon
// there again.
struct GlyphStore {
    using Key = std::tuple<const Typeface*, char32_t, int>; // the last is the shift to the right

    static GlyphStore& Get() {
        static GlyphStore& store = *new GlyphStore;
        return store;
    }

    const Glyph& Add(const Key& key, Glyph glyph) {
        constexpr size_t most = 64 << 20;
        if (bytes > most) {
            glyphs.clear();
            bytes = 0;
        }
        bytes += SizeOf(glyph);
        return glyphs.insert_or_assign(key, std::move(glyph)).first->second;
    }
    void Forget(const Typeface* typeface) {
        auto entry = glyphs.lower_bound({typeface, 0, 0});
        for (; entry != glyphs.end() && std::get<0>(entry->first) == typeface; entry = glyphs.erase(entry))
            bytes -= SizeOf(entry->second);
    }
    static size_t SizeOf(const Glyph& glyph) { return sizeof(Key) + sizeof glyph + glyph.coverage.size(); }

    std::map<Key, Glyph> glyphs;
    size_t bytes = 0;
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

Typeface::Typeface(const LOGFONTA& font) : font_(font) {
    const FontFile file = FindFontFile(font);
    sources_.push_back({file, OpenFace(file)});
    ReadDesign();
}

Typeface::~Typeface() {
    std::lock_guard guard(TypefaceLock());
    GlyphStore::Get().Forget(this);
}

void Typeface::ReadDesign() {
    const Design design(sources_.front().face.get());
    constexpr int defaultHeight = 16, mostHeight = 1024; // hardly a letter of that size fits a screen
    const int asked = std::clamp(font_.lfHeight ? font_.lfHeight : defaultHeight, -mostHeight, mostHeight);
    const double em = asked < 0 ? -asked : asked / (design.ascent + design.descent);
    ascent_ = Rounded(design.ascent * em);
    height_ = asked < 0 ? ascent_ + Rounded(design.descent * em) : asked;
    const int width = std::abs(std::clamp(font_.lfWidth, -mostHeight, mostHeight));
    const double stretch = width ? width / (design.average * em) : 1;
    averageWidth_ = std::max(Rounded(design.average * em * stretch), 1);
    emHeight_ = std::max(Rounded(em * 64), 1);
    emWidth_ = std::max(Rounded(em * stretch * 64), 1);
    lineThickness_ = std::max(Rounded(design.thickness * em), 1);
    // Keeps the line inside the character cell.
    underlineTop_ = std::max(std::min(Rounded(design.underline * em), height_ - ascent_ - lineThickness_), 0);
    strikeOutTop_ = -Rounded(design.ascent * em * 0.3);
}

const Typeface::Source& Typeface::SourceFor(char32_t character) {
    const auto has = [character](const Source& source) {
        return source.face && FindGlyph(source.face.get(), character) != 0;
    };
    for (const Source& source : sources_)
        if (has(source)) return source;
    const FontFile file = FindFontFile(font_, character);
    const auto open = std::ranges::find(sources_, file, &Source::file);
    if (open == sources_.end()) {
        if (Source other{file, OpenFace(file)}; has(other)) return sources_.emplace_back(std::move(other));
    }
    return sources_.front();
}

const LetterMeasures& Typeface::Measure(char32_t character) {
    if (const auto known = letters_.find(character); known != letters_.end()) return known->second;
    LetterMeasures measures;
    if (const FT_Face face = Load(character, 0, measures.advance)) {
        FT_BBox box;
        FT_Outline_Get_CBox(&face->glyph->outline, &box);
        constexpr int margin = 2; // for the shift, and for what is rounded
        measures.reach = {static_cast<int>(box.xMin >> 6) - margin, static_cast<int>(-box.yMax >> 6) - margin,
                          static_cast<int>(box.xMax >> 6) + margin,
                          static_cast<int>(-box.yMin >> 6) + margin};
    }
    return letters_.emplace(character, measures).first->second;
}

const Glyph& Typeface::Find(char32_t character, int place) {
    constexpr int step = textUnit / 4; // finer ones look the same
    const int shift = place % textUnit / step * step;
    GlyphStore& store = GlyphStore::Get();
    const GlyphStore::Key key(this, character, shift);
    if (const auto found = store.glyphs.find(key); found != store.glyphs.end()) return found->second;
    return store.Add(key, Render(character, shift));
}

// Leaves the letter's outline, as it is to be drawn, in the face. Null when there is nothing to draw.
FT_Face Typeface::Load(char32_t character, int shift, int& advance) {
    const Source& source = SourceFor(character);
    const FT_Face face = source.face.get();
    if (!face || character < ' ') return nullptr;
    FT_Size_RequestRec size{FT_SIZE_REQUEST_TYPE_NOMINAL, emWidth_, emHeight_, 0, 0};
    if (FT_Request_Size(face, &size) != 0) return nullptr;

    const int angle = font_.lfEscapement % 3600;
    const int load = angle                                       ? FT_LOAD_NO_HINTING
                     : font_.lfQuality == NONANTIALIASED_QUALITY ? FT_LOAD_TARGET_MONO
                                                                 : FT_LOAD_TARGET_LIGHT;
    if (FT_Load_Glyph(face, FindGlyph(face, character), load | FT_LOAD_NO_BITMAP) != 0) return nullptr;
    const bool fine = font_.lfQuality == CLEARTYPE_QUALITY && !angle;
    const auto setAdvance = [&](int wanted) {
        advance = fine ? wanted : (wanted + textUnit / 2) / textUnit * textUnit;
    };
    setAdvance(static_cast<int>(face->glyph->advance.x));
    if (face->glyph->format != FT_GLYPH_FORMAT_OUTLINE) return nullptr;

    FT_Outline& outline = face->glyph->outline;
    if (fine) {
        const int own = GetAdvance(face, character);
        setAdvance(own);
        // Figures take the room of the widest: a number that changes moves nothing beside it.
        if (character >= '0' && character <= '9')
            for (char32_t figure = '0'; figure <= '9'; figure++)
                setAdvance(std::max(advance, GetAdvance(face, figure)));
        FT_Outline_Translate(&outline, shift + (advance - own) / 2, 0);
    }
    if (source.file.makeBold) {
        const int strength = std::max(emHeight_ / 24, 32);
        FT_Outline_Embolden(&outline, strength);
        setAdvance(advance + strength);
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
    return face;
}

Glyph Typeface::Render(char32_t character, int shift) {
    int advance = 0;
    const FT_Face face = Load(character, shift, advance);
    const bool edged = font_.lfQuality == NONANTIALIASED_QUALITY;
    if (!face || FT_Render_Glyph(face->glyph, edged ? FT_RENDER_MODE_MONO : FT_RENDER_MODE_NORMAL) != 0)
        return {};
    const FT_Bitmap& bitmap = face->glyph->bitmap;
    Glyph glyph{face->glyph->bitmap_left,
                -face->glyph->bitmap_top,
                static_cast<int>(bitmap.width),
                static_cast<int>(bitmap.rows),
                {}};
    glyph.coverage.reserve(static_cast<size_t>(bitmap.width) * bitmap.rows);
    for (unsigned y = 0; y < bitmap.rows; y++) {
        const uint8_t* row = bitmap.buffer + static_cast<ptrdiff_t>(y) * bitmap.pitch;
        for (unsigned x = 0; x < bitmap.width; x++)
            glyph.coverage.push_back(!edged ? row[x] : row[x / 8] >> (7 - x % 8) & 1 ? 255 : 0);
    }
    return glyph;
}

} // namespace drawing
