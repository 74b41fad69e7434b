// Loads every picture file once, however often skins name it, and hands out shared copies.
#pragma once

#include "foundation/core/Text.h"
#include "graphics/ImageFile.h"

#include <filesystem>
#include <unordered_map>
#include <vector>

namespace Ardel::Graphics {

// Both files anew, past all that is kept: what GetMaskedImage gives.
CLoadedImage LoadSharedMaskedImage(const char* path, const char* maskPath);

class CGraphicResourcesManager {
public:
    CLoadedImage GetImage(const char* fileName);
    // With the mask's grey levels as alpha; without a mask, or a readable one, the plain image.
    CLoadedImage GetMaskedImage(const char* fileName, const char* maskFileName);
    // One bit a pixel, for hit tests: set where the picture is white, or where it is opaque.
    std::unique_ptr<ISharedBitmap> GetMaskBitmap(const char* fileName);
    std::unique_ptr<ISharedBitmap> GetAlphaMaskBitmap(const char* fileName); // null without alpha

    // Until then nobody looks whether a file has changed, or has come. What nobody uses stays for the
    // next skin as far as there is room for it, the latest first.
    void Purge(bool all);
    static constexpr size_t RoomForUnusedBytes = 64 << 20;

private:
    // A file as it was when it was read.
    struct CFile {
        explicit CFile(const char* path);
        bool operator==(const CFile&) const = default;

        Core::CCharString path;
        std::filesystem::file_time_type time;
        uintmax_t size;
    };
    // An image, or a mask for hit tests; neither for a file that can't be read.
    struct CEntry {
        bool IsOutdated() const;
        size_t GetUnusedBytes() const; // 0 while it is used

        std::vector<CFile> files; // that it was made from
        CLoadedImage loaded;
        std::unique_ptr<ISharedBitmap> mask;
        uint64_t lastUse = 0;
    };
    CEntry* Find(const Core::CCharString& key);
    CEntry& Add(const Core::CCharString& key, CEntry entry);
    std::unique_ptr<ISharedBitmap> GetMask(const char* fileName, const char* kind,
                                           std::unique_ptr<ISharedBitmap> (*create)(const IImage&));

    const CFile& GetFile(const char* fileName) { return Find(fileName)->files.front(); }

    std::unordered_map<Core::CCharString, CEntry, Core::CCharHash, Core::CCharEquals> entries_;
    uint64_t uses_ = 0;
};

} // namespace Ardel::Graphics
