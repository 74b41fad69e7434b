#include "platform/drawing/Typeface.h"

#include "platform/InputFile.h"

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

FT_Library GetLibrary() {
    static FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return library;
}

// Returns 0 if the font lacks the character.
FT_UInt FindGlyph(FT_Face face, char32_t character) {
    constexpr char32_t firstSymbol = 0xF000; // takes the place of character 0 in symbol fonts
    const bool isSymbolFont = face->charmap && face->charmap->encoding == FT_ENCODING_MS_SYMBOL;
    return FT_Get_Char_Index(face, isSymbolFont && character < 0x100 ? firstSymbol + character : character);
}

// In 1/64 pixel, and not rounded to whole pixels.
int GetExactAdvance(FT_Face face, char32_t character) {
    FT_Fixed advance = 0;
    FT_Get_Advance(face, FindGlyph(face, character), FT_LOAD_NO_HINTING, &advance);
    return static_cast<int>(advance * unitsPerPixel / 0x10000);
}

// All digits get the width of the widest one, so that a number that changes doesn't move the text after it.
int GetExactWidth(FT_Face face, char32_t character) {
    int width = GetExactAdvance(face, character);
    if (character >= '0' && character <= '9')
        for (char32_t digit = '0'; digit <= '9'; digit++)
            width = std::max(width, GetExactAdvance(face, digit));
    return width;
}

// Rounds a length to whole pixels. The length and the result are in 1/64 pixel.
int RoundToPixels(int length) { return (length + unitsPerPixel / 2) / unitsPerPixel * unitsPerPixel; }

int Rounded(double value) { return static_cast<int>(std::lround(value)); }

// The measurements that a font file states, in em. Those that it lacks keep these usual values.
struct Design {
    double ascent = 0.93, descent = 0.24, averageWidth = 0.5, underline = 0.1, lineThickness = 0.05;

    explicit Design(FT_Face face) {
        if (!face || face->units_per_EM == 0) return;
        const double em = face->units_per_EM;
        ascent = face->ascender / em;
        descent = -face->descender / em;
        underline = -face->underline_position / em;
        lineThickness = face->underline_thickness / em;
        const auto* table = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(face, FT_SFNT_OS2));
        if (!table) return;
        if (table->usWinAscent + table->usWinDescent > 0) {
            ascent = table->usWinAscent / em;
            descent = table->usWinDescent / em;
        }
        if (table->xAvgCharWidth > 0) averageWidth = table->xAvgCharWidth / em;
    }
};

std::vector<char> ReadFont(const std::string& path) {
    std::ifstream file = OpenInputFile(path);
    if (!file) return {};
    file.seekg(0, std::ios::end);
    std::vector<char> content(static_cast<size_t>(file.tellg()));
    file.seekg(0);
    file.read(content.data(), static_cast<std::streamsize>(content.size()));
    return content;
}

// Returns null if FreeType can't read the file. The caller holds TypefaceLock().
std::shared_ptr<FT_FaceRec_> ReadFace(const FontFile& file) {
    FT_Face newFace = nullptr;
    FT_Error error;
    std::vector<char> content; // must exist as long as the face
    if (file.isPrivate) {
        // FreeType maps a font file into memory and would crash if the file became shorter. Installed fonts
        // are usually replaced as a whole, but users may overwrite the font of a skin at any time. So its
        // content is copied.
        content = ReadFont(file.path);
        error = FT_New_Memory_Face(GetLibrary(), reinterpret_cast<const FT_Byte*>(content.data()),
                                   static_cast<FT_Long>(content.size()), file.index, &newFace);
    } else {
        error = FT_New_Face(GetLibrary(), file.path.c_str(), file.index, &newFace);
    }
    if (error != 0) return nullptr;
    // FreeType itself selects only Unicode tables, which some symbol fonts don't have.
    if (!newFace->charmap) FT_Select_Charmap(newFace, FT_ENCODING_MS_SYMBOL);
    // The last typeface that uses the face may be destroyed without the lock, on any thread.
    return {newFace, [content = std::move(content)](FT_Face unusedFace) mutable {
                std::lock_guard closing(TypefaceLock());
                FT_Done_Face(unusedFace);
                // Weak pointers to the face keep this deleter, and so would also keep the content.
                content = std::vector<char>();
            }};
}

// Typefaces of different sizes share the same open font file.
std::shared_ptr<FT_FaceRec_> OpenFace(const FontFile& file) {
    if (file.path.empty()) return nullptr;
    // Includes the catalog's version, since a new file may have replaced the one at that path.
    using Key = std::tuple<unsigned, std::string, int>;
    // Never destroyed, like the caches below: destructors of static objects may still use fonts at exit.
    static auto& openFaces = *new std::map<Key, std::weak_ptr<FT_FaceRec_>>;
    std::lock_guard guard(TypefaceLock());
    std::erase_if(openFaces, [](const auto& entry) { return entry.second.expired(); });
    std::weak_ptr<FT_FaceRec_>& known = openFaces[{FontCatalogVersion(), file.path, file.index}];
    std::shared_ptr<FT_FaceRec_> face = known.lock();
    if (!face) known = face = ReadFace(file);
    return face;
}

void Slant(FT_Outline& outline) {
    const FT_Matrix slant{0x10000, 0x3700, 0, 0x10000}; // 12 degrees; 0x10000 means 1
    FT_Outline_Transform(&outline, &slant);
}

// `angle` is in 1/10 degree.
void Rotate(FT_Outline& outline, int angle) {
    const double radians = angle * std::numbers::pi / 1800;
    const FT_Fixed c = Rounded(std::cos(radians) * 0x10000), s = Rounded(std::sin(radians) * 0x10000);
    const FT_Matrix rotation{c, -s, s, c};
    FT_Outline_Transform(&outline, &rotation);
}

// Contains the glyphs of all typefaces. When they take too much memory, it deletes them and starts again.
struct GlyphCache {
    using Key = std::tuple<const Typeface*, char32_t, int>; // the last is the shift to the right

    static GlyphCache& Get() {
        static GlyphCache& cache = *new GlyphCache;
        return cache;
    }

    const Glyph& Add(const Key& key, Glyph glyph) {
        constexpr size_t maxBytes = 64 << 20;
        if (bytes > maxBytes) {
            glyphs.clear();
            bytes = 0;
        }
        bytes += SizeOf(glyph);
        return glyphs.insert_or_assign(key, std::move(glyph)).first->second;
    }
    void RemoveGlyphsOf(const Typeface* typeface) {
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
    static unsigned cacheVersion = 0;
    constexpr size_t maxTypefaces = 64;

    // The bytes of the description are the key. Bytes after the name are arbitrary, so they are cleared.
    LOGFONTA description = font;
    const size_t nameLength = strnlen(font.lfFaceName, sizeof font.lfFaceName);
    std::memset(description.lfFaceName + nameLength, 0, sizeof description.lfFaceName - nameLength);
    const std::string key(reinterpret_cast<const char*>(&description), sizeof description);

    std::lock_guard guard(TypefaceLock());
    const unsigned version = FontCatalogVersion();
    if (version != cacheVersion || cache.size() > maxTypefaces) {
        cache.clear();
        cacheVersion = version;
    }
    auto& typeface = cache[key];
    if (!typeface) typeface = std::make_shared<Typeface>(description);
    return typeface;
}

Typeface::Typeface(const LOGFONTA& font) : font_(font) {
    const FontFile file = FindFontFile(font);
    sources_.push_back({file, OpenFace(file)});
    ComputeMeasures();
}

Typeface::~Typeface() {
    std::lock_guard guard(TypefaceLock());
    GlyphCache::Get().RemoveGlyphsOf(this);
}

void Typeface::ComputeMeasures() {
    const Design design(sources_.front().face.get()); // measured in em
    constexpr int defaultHeight = 16, maxSize = 1024; // larger characters would hardly fit on a screen
    const int height = std::clamp(font_.lfHeight ? font_.lfHeight : defaultHeight, -maxSize, maxSize);
    const bool isEmHeight = height < 0; // otherwise, it is the height of the character cell
    const double emInPixels = isEmHeight ? -height : height / (design.ascent + design.descent);
    ascent_ = Rounded(design.ascent * emInPixels);
    height_ = isEmHeight ? ascent_ + Rounded(design.descent * emInPixels) : height;
    const double usualWidth = design.averageWidth * emInPixels;
    const int wantedWidth = std::abs(std::clamp(font_.lfWidth, -maxSize, maxSize)); // 0 means the usual one
    averageWidth_ = wantedWidth ? wantedWidth : std::max(Rounded(usualWidth), 1);
    const double stretch = wantedWidth ? wantedWidth / usualWidth : 1;
    emWidth_ = std::max(Rounded(emInPixels * stretch * unitsPerPixel), 1);
    emHeight_ = std::max(Rounded(emInPixels * unitsPerPixel), 1);
    lineThickness_ = std::max(Rounded(design.lineThickness * emInPixels), 1);
    // Both lines are relative to the base line. The underline should not extend below the character cell.
    const int lowestUnderline = std::max(height_ - ascent_ - lineThickness_, 0);
    underlineTop_ = std::clamp(Rounded(design.underline * emInPixels), 0, lowestUnderline);
    constexpr double strikeOutHeight = 0.3; // as a part of the ascent
    strikeOutTop_ = -Rounded(design.ascent * emInPixels * strikeOutHeight);
}

const Typeface::Source& Typeface::FindSource(char32_t character) {
    const auto has = [character](const Source& source) {
        return source.face && FindGlyph(source.face.get(), character) != 0;
    };
    for (const Source& source : sources_)
        if (has(source)) return source;
    const FontFile file = FindFontFile(font_, character);
    const bool isNewFile = std::ranges::find(sources_, file, &Source::file) == sources_.end();
    if (isNewFile) {
        if (Source other{file, OpenFace(file)}; has(other)) return sources_.emplace_back(std::move(other));
    }
    return sources_.front(); // no font has the character, so the first font draws a placeholder
}

const CharacterMeasures& Typeface::Measure(char32_t character) {
    if (const auto known = measures_.find(character); known != measures_.end()) return known->second;
    CharacterMeasures measures;
    constexpr int noShift = 0;
    if (const FT_Face face = LoadOutline(character, noShift, measures.advance)) {
        FT_BBox box;
        FT_Outline_Get_CBox(&face->glyph->outline, &box);
        constexpr int margin = 2; // room for a shift between pixels, and for rounding
        const auto toPixels = [](FT_Pos length) { return static_cast<int>(length >> 6); }; // from 1/64 pixel
        // In the outline, y is positive above the base line. In the bounds, it is positive below it.
        const FT_Pos top = -box.yMax, bottom = -box.yMin;
        measures.bounds = {toPixels(box.xMin) - margin, toPixels(top) - margin, toPixels(box.xMax) + margin,
                           toPixels(bottom) + margin};
    }
    return measures_.emplace(character, measures).first->second;
}

const Glyph& Typeface::GetGlyph(char32_t character, int position) {
    constexpr int step = unitsPerPixel / 4; // smaller shifts can't be seen
    const int shift = position % unitsPerPixel / step * step;
    GlyphCache& cache = GlyphCache::Get();
    const GlyphCache::Key key(this, character, shift);
    if (const auto found = cache.glyphs.find(key); found != cache.glyphs.end()) return found->second;
    return cache.Add(key, Render(character, shift));
}

// Hinting rounds the height of letters to whole pixels. Afterwards, an accent or an underscore may be partly
// outside the line, where it would be cut off. Such a letter is loaded again without hinting. If a part of it
// is still outside, the letter is moved up or down by up to one pixel. `addedHeight` is the height that the
// letter will gain when it is made bold.
void Typeface::FitIntoLine(FT_Face face, FT_UInt glyph, int addedHeight) const {
    const auto getExcess = [&] { // above and below the line, in 1/64 pixel
        FT_BBox box;
        FT_Outline_Get_CBox(&face->glyph->outline, &box);
        const FT_Pos top = ascent_ * unitsPerPixel, bottom = (ascent_ - height_) * unitsPerPixel;
        return std::pair(std::max<FT_Pos>(box.yMax + addedHeight - top, 0),
                         std::max<FT_Pos>(bottom - box.yMin, 0));
    };
    // Letters without hinting are less sharp, which isn't worth it if the missing part can't be seen.
    constexpr FT_Pos visible = unitsPerPixel / 5;
    if (const auto [above, below] = getExcess(); std::max(above, below) < visible) return;
    if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0) return;
    const auto [above, below] = getExcess();
    constexpr FT_Pos onePixel = unitsPerPixel;
    const FT_Pos upwards = std::clamp(below - above, -onePixel, onePixel);
    FT_Outline_Translate(&face->glyph->outline, 0, upwards);
}

// Loads the character's shape at the font's size. Returns false if that fails.
bool Typeface::LoadGlyph(FT_Face face, FT_UInt glyph) const {
    FT_Size_RequestRec size{FT_SIZE_REQUEST_TYPE_NOMINAL, emWidth_, emHeight_, 0, 0};
    if (FT_Request_Size(face, &size) != 0) return false;
    const int hinting = Angle() != 0                                ? FT_LOAD_NO_HINTING
                        : font_.lfQuality == NONANTIALIASED_QUALITY ? FT_LOAD_TARGET_MONO
                                                                    : FT_LOAD_TARGET_LIGHT;
    return FT_Load_Glyph(face, glyph, hinting | FT_LOAD_NO_BITMAP) == 0;
}

// The returned face contains the outline until the next call. Returns null if there is nothing to draw.
// `shift` and `advance` are in 1/64 pixel.
FT_Face Typeface::LoadOutline(char32_t character, int shift, int& advance) {
    const Source& source = FindSource(character);
    const FT_Face face = source.face.get();
    if (!face || character < ' ') return nullptr;
    const FT_UInt glyph = FindGlyph(face, character);
    if (!LoadGlyph(face, glyph)) return nullptr;
    advance = RoundToPixels(static_cast<int>(face->glyph->advance.x));
    if (face->glyph->format != FT_GLYPH_FORMAT_OUTLINE) return nullptr;

    const int boldness = source.file.makeBold ? std::max(emHeight_ / 24, unitsPerPixel / 2) : 0;
    if (Angle() == 0) FitIntoLine(face, glyph, boldness);
    FT_Outline& outline = face->glyph->outline;
    if (StartsBetweenPixels()) {
        const int width = GetExactWidth(face, character);
        // Centres a digit that is narrower than the widest one.
        FT_Outline_Translate(&outline, shift + (width - GetExactAdvance(face, character)) / 2, 0);
        advance = width + boldness;
    } else {
        advance += RoundToPixels(boldness);
    }
    if (source.file.makeBold) FT_Outline_Embolden(&outline, boldness);
    if (source.file.makeItalic) Slant(outline);
    if (Angle() != 0) Rotate(outline, Angle());
    return face;
}

Glyph Typeface::Render(char32_t character, int shift) {
    int advance = 0;
    const FT_Face face = LoadOutline(character, shift, advance);
    const bool hasOneBit = font_.lfQuality == NONANTIALIASED_QUALITY;
    if (!face || FT_Render_Glyph(face->glyph, hasOneBit ? FT_RENDER_MODE_MONO : FT_RENDER_MODE_NORMAL) != 0)
        return {};
    const FT_Bitmap& bitmap = face->glyph->bitmap;
    Glyph glyph{.left = face->glyph->bitmap_left,
                .top = -face->glyph->bitmap_top,
                .width = static_cast<int>(bitmap.width),
                .height = static_cast<int>(bitmap.rows),
                .coverage = {}};
    glyph.coverage.reserve(static_cast<size_t>(bitmap.width) * bitmap.rows);
    for (unsigned y = 0; y < bitmap.rows; y++) {
        const uint8_t* row = bitmap.buffer + static_cast<ptrdiff_t>(y) * bitmap.pitch;
        for (unsigned x = 0; x < bitmap.width; x++) {
            if (hasOneBit) { // the highest bit is the leftmost pixel
                const bool isCovered = row[x / 8] >> (7 - x % 8) & 1;
                glyph.coverage.push_back(isCovered ? 255 : 0);
            } else {
                glyph.coverage.push_back(row[x]);
            }
        }
    }
    return glyph;
}

} // namespace drawing
