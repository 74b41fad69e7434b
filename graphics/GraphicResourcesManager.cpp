#include "graphics/GraphicResourcesManager.h"

#include "foundation/system/Folders.h"
#include "graphics/ImageMask.h"

#include <algorithm>

namespace Ardel::Graphics {

namespace {

CLoadedImage CopySharingPixels(const CLoadedImage& loaded) {
    return {loaded.image ? loaded.image->Clone() : nullptr, loaded.hasAlpha};
}

CLoadedImage CombineWithMask(CLoadedImage picture, const CLoadedImage& mask) {
    if (!picture.image || !mask.image) return picture;
    return {CombineImageAndMask(*picture.image, *mask.image, nullptr), true};
}

template <class Shared>
size_t CountUnusedBytes(const Shared& picture) {
    if (!picture || picture->GetShareCount() > 1) return 0;
    const Core::C2DSize size = picture->GetSize();
    return size_t{1} * size.width * size.height * picture->GetBitsPerPixel() / 8;
}

} // namespace

CLoadedImage LoadSharedMaskedImage(const char* path, const char* maskPath) {
    return CombineWithMask(LoadImageFile(path), LoadImageFile(maskPath));
}

CGraphicResourcesManager::CFile::CFile(const char* path) : path(path) {
    const std::filesystem::path found = System::FindPathIgnoringCase(path).GetString();
    std::error_code error;
    time = std::filesystem::last_write_time(found, error);
    size = std::filesystem::file_size(found, error);
}

bool CGraphicResourcesManager::CEntry::IsOutdated() const {
    const auto hasChanged = [](const CFile& file) { return file != CFile(file.path.GetString()); };
    return (!loaded.image && !mask) || std::any_of(sourceFiles.begin(), sourceFiles.end(), hasChanged);
}

size_t CGraphicResourcesManager::CEntry::GetUnusedBytes() const {
    return CountUnusedBytes(loaded.image) + CountUnusedBytes(mask);
}

CGraphicResourcesManager::CEntry* CGraphicResourcesManager::Find(const Core::CCharString& key) {
    const auto found = entries_.find(key);
    if (found == entries_.end()) return nullptr;
    found->second.lastUse = ++uses_;
    return &found->second;
}

CGraphicResourcesManager::CEntry& CGraphicResourcesManager::Add(const Core::CCharString& key, CEntry entry) {
    entry.lastUse = ++uses_;
    return entries_.emplace(key, std::move(entry)).first->second;
}

CLoadedImage CGraphicResourcesManager::GetImage(const char* fileName) {
    if (!fileName || !*fileName) return {};
    if (const CEntry* const known = Find(fileName)) return CopySharingPixels(known->loaded);
    // The file's time and size are stored first, so that Purge notices a change during LoadImageFile.
    const CFile file(fileName);
    return CopySharingPixels(Add(fileName, {{file}, LoadImageFile(fileName), nullptr}).loaded);
}

CLoadedImage CGraphicResourcesManager::GetMaskedImage(const char* fileName, const char* maskFileName) {
    if (!maskFileName || !*maskFileName) return GetImage(fileName);
    if (!fileName || !*fileName) return {};
    Core::CCharString key = fileName;
    key.Append("<+>");
    key.Append(maskFileName);
    if (const CEntry* const known = Find(key)) return CopySharingPixels(known->loaded);
    const CLoadedImage mask = GetImage(maskFileName);
    CLoadedImage picture = GetImage(fileName);
    const bool canCombine = picture.image && mask.image;
    if (!canCombine) return picture; // GetImage has already added the picture to the cache
    CLoadedImage combined = CombineWithMask(std::move(picture), mask);
    const CEntry& cached = Add(key, {.sourceFiles = {GetFile(fileName), GetFile(maskFileName)},
                                     .loaded = std::move(combined),
                                     .mask = nullptr});
    return CopySharingPixels(cached.loaded);
}

std::unique_ptr<ISharedBitmap> CGraphicResourcesManager::GetMaskBitmap(const char* fileName) {
    return GetMask(fileName, ":white", CreateMaskOfWhitePixels);
}

std::unique_ptr<ISharedBitmap> CGraphicResourcesManager::GetAlphaMaskBitmap(const char* fileName) {
    return GetImage(fileName).hasAlpha ? GetMask(fileName, ":alpha", CreateAlphaMask) : nullptr;
}

std::unique_ptr<ISharedBitmap>
CGraphicResourcesManager::GetMask(const char* fileName, const char* kind,
                                  std::unique_ptr<ISharedBitmap> (*create)(const IImage&)) {
    Core::CCharString key = fileName;
    key.Append(kind);
    if (const CEntry* const known = Find(key)) return known->mask->Clone();
    const CLoadedImage picture = GetImage(fileName);
    if (!picture.image) return nullptr;
    return Add(key, {{GetFile(fileName)}, {}, create(*picture.image)}).mask->Clone();
}

void CGraphicResourcesManager::Purge(bool all) {
    std::erase_if(entries_, [all](const auto& entry) { return all || entry.second.IsOutdated(); });

    std::vector<std::pair<uint64_t, const Core::CCharString*>> unused;
    for (const auto& [key, entry] : entries_)
        if (entry.GetUnusedBytes() > 0) unused.emplace_back(entry.lastUse, &key);
    std::sort(unused.rbegin(), unused.rend()); // puts the last used one first
    size_t bytes = 0;
    for (const auto& [lastUse, key] : unused) {
        const auto entry = entries_.find(*key);
        bytes += entry->second.GetUnusedBytes();
        if (bytes > MaxUnusedBytes) entries_.erase(entry);
    }
}

} // namespace Ardel::Graphics
