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

// The default font and the replacement for unknown fonts, unless the computer's settings choose others.
constexpr const char* fallbackFace = "DejaVu Sans";

const FcChar8* ToFcString(const char* text) { return reinterpret_cast<const FcChar8*>(text); }

struct Release {
    void operator()(FcPattern* pattern) const { FcPatternDestroy(pattern); }
    void operator()(FcCharSet* set) const { FcCharSetDestroy(set); }
};
using Pattern = std::unique_ptr<FcPattern, Release>;

class FontCatalog {
public:
    // Never destroyed, since destructors of static objects may still call it at exit.
    static FontCatalog& Get() {
        static FontCatalog& catalog = *new FontCatalog;
        return catalog;
    }

    FontFile Find(const LOGFONTA& font, char32_t character) {
        std::lock_guard guard(lock_);
        if (!config_) return {};
        const Pattern wanted = Describe(font, character);
        FcResult result;
        const Pattern found(FcFontMatch(config_, wanted.get(), &result));
        FontFile file;
        FcChar8* path = nullptr;
        if (!found || FcPatternGetString(found.get(), FC_FILE, 0, &path) != FcResultMatch) return file;
        file.path = reinterpret_cast<const char*>(path);
        file.isPrivate = std::ranges::find(addedFiles_, file.path) != addedFiles_.end();
        FcPatternGetInteger(found.get(), FC_INDEX, 0, &file.index);
        file.makeBold = MustMakeBold(found.get(), font);
        file.makeItalic = MustMakeItalic(found.get(), font);
        return file;
    }

    int Add(const char* path) {
        std::lock_guard guard(lock_);
        const int faces = CountFaces(path);
        if (!config_ || faces == 0 || !FcConfigAppFontAddFile(config_, ToFcString(path))) return 0;
        addedFiles_.emplace_back(path);
        version_++;
        return faces;
    }

    bool Remove(const char* path) {
        std::lock_guard guard(lock_);
        const auto found = std::ranges::find(addedFiles_, path);
        if (found == addedFiles_.end()) return false;
        addedFiles_.erase(found);
        // fontconfig can't remove a single font, so all are removed and the others are added again. Each
        // editor has added its fonts, but reading the same file several times would take long.
        FcConfigAppFontClear(config_);
        for (auto file = addedFiles_.begin(); file != addedFiles_.end(); ++file) {
            const bool isRepeated = std::find(addedFiles_.begin(), file, *file) != file;
            if (!isRepeated) FcConfigAppFontAddFile(config_, ToFcString(file->c_str()));
        }
        version_++;
        return true;
    }

    void IgnoreFontSettings() {
        std::lock_guard guard(lock_);
        ignoresSettings_ = true;
        version_++;
    }

    unsigned Version() {
        std::lock_guard guard(lock_);
        return version_;
    }

private:
    FontCatalog() {
        std::atexit([] {
            FontCatalog& catalog = Get();
            std::lock_guard guard(catalog.lock_);
            FcConfigDestroy(std::exchange(catalog.config_, nullptr));
        });
    }

    // The most important family comes first.
    std::vector<std::string> WantedFamilies(const LOGFONTA& font) const {
        const std::string face(font.lfFaceName, strnlen(font.lfFaceName, sizeof font.lfFaceName));
        const bool isDefault = face.empty() || strcasecmp(face.c_str(), "sans-serif") == 0;
        if (isDefault) return {ignoresSettings_ ? fallbackFace : "sans-serif"};
        if (ignoresSettings_) return {face, fallbackFace};
        return {face}; // the settings may contain a replacement for it
    }

    // Returns the font's properties. They may include a character that the font must contain.
    Pattern Describe(const LOGFONTA& font, char32_t character) const {
        Pattern wanted(FcPatternCreate());
        for (const std::string& family : WantedFamilies(font))
            FcPatternAddString(wanted.get(), FC_FAMILY, ToFcString(family.c_str()));
        FcPatternAddInteger(wanted.get(), FC_WEIGHT,
                            FcWeightFromOpenType(font.lfWeight > 0 ? font.lfWeight : FW_NORMAL));
        FcPatternAddInteger(wanted.get(), FC_SLANT, font.lfItalic ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
        // Only outline fonts can be drawn. FC_SCALABLE matters more to fontconfig than the name. With
        // FC_OUTLINE, which matters less, a bitmap font with the wanted name might be chosen.
        FcPatternAddBool(wanted.get(), FC_SCALABLE, FcTrue);
        FcPatternAddBool(wanted.get(), FC_COLOR, FcFalse);
        if (character) {
            const std::unique_ptr<FcCharSet, Release> set(FcCharSetCreate());
            FcCharSetAddChar(set.get(), character);
            FcPatternAddCharSet(wanted.get(), FC_CHARSET, set.get());
        }
        if (!ignoresSettings_) // applies the computer's rules, for example replacements for missing fonts
            FcConfigSubstitute(config_, wanted.get(), FcMatchPattern);
        // Added only now, so that replacements from the computer's rules come first.
        const FcValue lastChoice{FcTypeString, {.s = ToFcString(fallbackFace)}};
        constexpr FcBool append = FcTrue;
        FcPatternAddWeak(wanted.get(), FC_FAMILY, lastChoice, append);
        FcDefaultSubstitute(wanted.get());
        return wanted;
    }

    // If a font lacks the wanted style, the rules of many systems report it as bold or slanted anyway, and
    // ask for an imitation by FC_EMBOLDEN and FC_MATRIX.
    static bool MustMakeBold(FcPattern* found, const LOGFONTA& wanted) {
        FcBool embolden = FcFalse;
        FcPatternGetBool(found, FC_EMBOLDEN, 0, &embolden);
        int weight = FC_WEIGHT_REGULAR;
        FcPatternGetInteger(found, FC_WEIGHT, 0, &weight);
        const bool isBold = weight >= FC_WEIGHT_DEMIBOLD;
        const bool shouldBeBold = wanted.lfWeight > (FW_NORMAL + FW_BOLD) / 2;
        return embolden || (shouldBeBold && !isBold);
    }
    static bool MustMakeItalic(FcPattern* found, const LOGFONTA& wanted) {
        FcMatrix* matrix = nullptr;
        FcPatternGetMatrix(found, FC_MATRIX, 0, &matrix);
        const bool asksForSlant = matrix && matrix->xy != 0;
        int slant = FC_SLANT_ROMAN;
        FcPatternGetInteger(found, FC_SLANT, 0, &slant);
        const bool isSlanted = slant != FC_SLANT_ROMAN;
        return asksForSlant || (wanted.lfItalic && !isSlanted);
    }

    static int CountFaces(const char* path) {
        const std::unique_ptr<FcFontSet, decltype(&FcFontSetDestroy)> set(FcFontSetCreate(),
                                                                          FcFontSetDestroy);
        int faces = 0;
        constexpr unsigned allFaces = static_cast<unsigned>(-1);
        FcFreeTypeQueryAll(ToFcString(path), allFaces, nullptr, &faces, set.get());
        return set->nfont > 0 ? std::max(faces, 1) : 0;
    }

    std::mutex lock_;
    // Not the configuration that the whole process shares, so that added fonts don't appear in the host.
    FcConfig* config_ = FcInitLoadConfigAndFonts();
    std::vector<std::string> addedFiles_;
    bool ignoresSettings_ = false;
    unsigned version_ = 0;
};

} // namespace

FontFile FindFontFile(const LOGFONTA& font) { return FontCatalog::Get().Find(font, 0); }
FontFile FindFontFile(const LOGFONTA& font, char32_t character) {
    return FontCatalog::Get().Find(font, character);
}
unsigned FontCatalogVersion() { return FontCatalog::Get().Version(); }

} // namespace drawing

void IgnoreFontSettings() { drawing::FontCatalog::Get().IgnoreFontSettings(); }

int AddFontResourceExA(const char* path, DWORD, void*) {
    return path ? drawing::FontCatalog::Get().Add(path) : 0;
}

BOOL RemoveFontResourceExA(const char* path, DWORD, void*) {
    return path && drawing::FontCatalog::Get().Remove(path);
}
