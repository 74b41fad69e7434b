// A cache of pictures from files. A file that skins use several times is read only once, unless Purge has
// removed its picture in the meantime. The returned copies share the pixels.
#pragma once

#include "foundation/containers/StringMap.h"
#include "graphics/ImageFile.h"

#include <filesystem>
#include <vector>

namespace Ardel::Graphics {

// Like GetMaskedImage below, but always reads both files instead of using the cache.
CLoadedImage LoadSharedMaskedImage(const char* path, const char* maskPath);

class CGraphicResourcesManager {
public:
    CLoadedImage GetImage(const char* fileName);
    // Uses the mask's grey levels as alpha. Without a readable mask, returns the plain image.
    CLoadedImage GetMaskedImage(const char* fileName, const char* maskFileName);
    // These masks for hit tests have one bit per pixel. The bit is set where the picture is white or, in an
    // alpha mask, where the picture is fully opaque.
    std::unique_ptr<ISharedBitmap> GetMaskBitmap(const char* fileName);
    std::unique_ptr<ISharedBitmap> GetAlphaMaskBitmap(const char* fileName); // null if there is no alpha

    // Removes pictures whose files have changed or couldn't be read, so that these files are read again when
    // they are next needed. Of the pictures that nobody uses now, the last used ones stay for the next skin,
    // up to MaxUnusedBytes. `all` removes everything.
    void Purge(bool all);
    static constexpr size_t MaxUnusedBytes = 64 << 20;

private:
    // Remembers a file's time and size, to find out later whether the file has changed.
    struct CFile {
        explicit CFile(const char* path);
        bool operator==(const CFile&) const = default;

        Core::CCharString path;
        std::filesystem::file_time_type time;
        uintmax_t size;
    };
    // Contains an image or a mask for hit tests. Contains neither if the file couldn't be read.
    struct CEntry {
        bool IsOutdated() const;
        size_t GetUnusedBytes() const; // 0 while somebody has a copy

        std::vector<CFile> sourceFiles;
        CLoadedImage loaded;
        std::unique_ptr<ISharedBitmap> mask;
        uint64_t lastUse = 0;
    };
    CEntry* Find(const Core::CCharString& key);
    CEntry& Add(const Core::CCharString& key, CEntry entry);
    std::unique_ptr<ISharedBitmap> GetMask(const char* fileName, const char* kind,
                                           std::unique_ptr<ISharedBitmap> (*create)(const IImage&));

    const CFile& GetFile(const char* fileName) { return Find(fileName)->sourceFiles.front(); }

    Containers::TStringMap<CEntry> entries_;
    uint64_t uses_ = 0;
};

} // namespace Ardel::Graphics
