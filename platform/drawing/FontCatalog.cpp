#include "platform/drawing/FontCatalog.h"

#include "platform/drawing/WindowSurface.h"

#include <algorithm>
#include <cstdlib>
#include <fontconfig/fontconfig.h>
#include <memory>
#include <mutex>
#include <strings.h>
#include <utility>

namespace drawing {

namespace {

// The face in pictures that are compared, and the last resort everywhere.
constexpr const char* fixedFace = "DejaVu Sans";

const FcChar8* Text(const char* text) { return reinterpret_cast<const FcChar8*>(text); }

struct Release {
    void operator()(FcPattern* pattern) const { FcPatternDestroy(pattern); }
    void operator()(FcCharSet* set) const { FcCharSetDestroy(set); }
};
using Pattern = std::unique_ptr<FcPattern, Release>;

class Catalog {
public:
    // Never destroyed: static objects of the process may still ask, and then find no font.
    static Catalog& Get() {
        static Catalog& catalog = *new Catalog;
        return catalog;
    }

    FontFile Find(const LOGFONTA& font, char32_t character) {
        std::lock_guard guard(lock_);
        if (!config_) return {};
        const Pattern wanted(FcPatternCreate());
        const std::string face(font.lfFaceName, strnlen(font.lfFaceName, sizeof font.lfFaceName));
        const bool isDefault = face.empty() || strcasecmp(face.c_str(), "sans-serif") == 0;
        if (!isDefault) FcPatternAddString(wanted.get(), FC_FAMILY, Text(face.c_str()));
        if (fixed_)
            FcPatternAddString(wanted.get(), FC_FAMILY, Text(fixedFace));
        else if (isDefault)
            FcPatternAddString(wanted.get(), FC_FAMILY, Text("sans-serif"));
        const bool bold = font.lfWeight > 550, italic = font.lfItalic != 0;
        FcPatternAddInteger(wanted.get(), FC_WEIGHT,
                            FcWeightFromOpenType(font.lfWeight > 0 ? font.lfWeight : 400));
        FcPatternAddInteger(wanted.get(), FC_SLANT, italic ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
        // Only outlines can be drawn. FC_OUTLINE itself would count less than the name.
        FcPatternAddBool(wanted.get(), FC_SCALABLE, FcTrue);
        FcPatternAddBool(wanted.get(), FC_COLOR, FcFalse);
        if (character) {
            const std::unique_ptr<FcCharSet, Release> set(FcCharSetCreate());
            FcCharSetAddChar(set.get(), character);
            FcPatternAddCharSet(wanted.get(), FC_CHARSET, set.get());
        }
        if (!fixed_) // the user's own rules: substitutes for fonts that are not there
            FcConfigSubstitute(config_, wanted.get(), FcMatchPattern);
        const FcValue last{FcTypeString, {.s = Text(fixedFace)}};
        FcPatternAddWeak(wanted.get(), FC_FAMILY, last, FcTrue); // after all substitutes
        FcDefaultSubstitute(wanted.get());

        FcResult result;
        const Pattern found(FcFontMatch(config_, wanted.get(), &result));
        FontFile file;
        FcChar8* path = nullptr;
        if (!found || FcPatternGetString(found.get(), FC_FILE, 0, &path) != FcResultMatch) return file;
        file.path = reinterpret_cast<const char*>(path);
        FcPatternGetInteger(found.get(), FC_INDEX, 0, &file.index);
        int weight = FC_WEIGHT_REGULAR, slant = FC_SLANT_ROMAN;
        FcPatternGetInteger(found.get(), FC_WEIGHT, 0, &weight);
        FcPatternGetInteger(found.get(), FC_SLANT, 0, &slant);
        // Many systems have rules that tell of a face as if it were made bold or slanted already, and
        // ask for that here.
        FcBool embolden = FcFalse;
        FcMatrix* matrix = nullptr;
        FcPatternGetBool(found.get(), FC_EMBOLDEN, 0, &embolden);
        FcPatternGetMatrix(found.get(), FC_MATRIX, 0, &matrix);
        file.makeBold = embolden || (bold && weight < FC_WEIGHT_DEMIBOLD);
        file.makeItalic = (matrix && matrix->xy != 0) || (italic && slant == FC_SLANT_ROMAN);
        return file;
    }

    int Add(const char* path) {
        std::lock_guard guard(lock_);
        const int faces = CountFaces(path);
        if (!config_ || faces == 0 || !FcConfigAppFontAddFile(config_, Text(path))) return 0;
        added_.emplace_back(path);
        changes_++;
        return faces;
    }

    bool Remove(const char* path) {
        std::lock_guard guard(lock_);
        const auto found = std::ranges::find(added_, path);
        if (found == added_.end()) return false;
        added_.erase(found);
        // Fonts can only be taken out all at once.
        FcConfigAppFontClear(config_);
        for (const std::string& file : added_)
            FcConfigAppFontAddFile(config_, Text(file.c_str()));
        changes_++;
        return true;
    }

    void UseFixed() {
        std::lock_guard guard(lock_);
        fixed_ = true;
        changes_++;
    }

    unsigned Version() {
        std::lock_guard guard(lock_);
        return changes_;
    }

private:
    Catalog() {
        std::atexit([] {
            Catalog& catalog = Get();
            std::lock_guard guard(catalog.lock_);
            FcConfigDestroy(std::exchange(catalog.config_, nullptr));
        });
    }

    static int CountFaces(const char* path) {
        const std::unique_ptr<FcFontSet, decltype(&FcFontSetDestroy)> set(FcFontSetCreate(),
                                                                          FcFontSetDestroy);
        int faces = 0;
        FcFreeTypeQueryAll(Text(path), static_cast<unsigned>(-1), nullptr, &faces, set.get());
        return set->nfont > 0 ? std::max(faces, 1) : 0;
    }

    std::mutex lock_;
    // Our own, so that private fonts stay out of the host program's.
    FcConfig* config_ = FcInitLoadConfigAndFonts();
    std::vector<std::string> added_;
    bool fixed_ = false;
    unsigned changes_ = 0;
};

} // namespace

FontFile FindFontFile(const LOGFONTA& font) { return Catalog::Get().Find(font, 0); }
FontFile FindFontFile(const LOGFONTA& font, char32_t character) {
    return Catalog::Get().Find(font, character);
}
unsigned FontCatalogVersion() { return Catalog::Get().Version(); }

} // namespace drawing

void UseFixedFonts() { drawing::Catalog::Get().UseFixed(); }

int AddFontResourceExA(const char* path, DWORD, void*) {
    return path ? drawing::Catalog::Get().Add(path) : 0;
}

BOOL RemoveFontResourceExA(const char* path, DWORD, void*) {
    return path && drawing::Catalog::Get().Remove(path);
}
