#include "graphics/GraphicResourcesManager.h"

#include "graphics/ImageMask.h"

namespace Ardel::Graphics {

namespace {

CLoadedImage Share(const CLoadedImage& loaded) {
    return {loaded.image ? loaded.image->Clone() : nullptr, loaded.hasAlpha};
}

bool IsUnused(const std::unique_ptr<ISharedBitmap>& bitmap) { return bitmap->GetShareCount() == 1; }
bool IsUnused(const CLoadedImage& loaded) { return !loaded.image || loaded.image->GetShareCount() == 1; }

} // namespace

CLoadedImage CGraphicResourcesManager::GetImage(const char* fileName) {
    if (!fileName || !*fileName) return {};
    auto found = images_.find(fileName);
    if (found == images_.end()) found = images_.emplace(fileName, LoadImageFile(fileName)).first;
    return Share(found->second);
}

CLoadedImage CGraphicResourcesManager::GetMaskedImage(const char* fileName, const char* maskFileName) {
    if (!maskFileName || !*maskFileName) return GetImage(fileName);
    if (!fileName || !*fileName) return {};
    Core::CCharString key = fileName;
    key.Append("<+>");
    key.Append(maskFileName);
    auto found = images_.find(key);
    if (found == images_.end()) {
        CLoadedImage picture = GetImage(fileName);
        const CLoadedImage mask = GetImage(maskFileName);
        if (!picture.image || !mask.image) return picture;
        CLoadedImage combined{CombineImageAndMask(*picture.image, *mask.image, nullptr), true};
        found = images_.emplace(key, std::move(combined)).first;
    }
    return Share(found->second);
}

std::unique_ptr<ISharedBitmap> CGraphicResourcesManager::GetMaskBitmap(const char* fileName) {
    return GetMask(fileName, fileName, CreateWhiteMask);
}

std::unique_ptr<ISharedBitmap> CGraphicResourcesManager::GetAlphaMaskBitmap(const char* fileName) {
    if (!GetImage(fileName).hasAlpha) return nullptr;
    Core::CCharString key = fileName;
    key.Append(":alpha");
    return GetMask(fileName, key.GetString(), CreateAlphaMask);
}

std::unique_ptr<ISharedBitmap>
CGraphicResourcesManager::GetMask(const char* fileName, const char* key,
                                  std::unique_ptr<ISharedBitmap> (*create)(const IImage&)) {
    if (!key) return nullptr;
    auto found = bitmaps_.find(key);
    if (found == bitmaps_.end()) {
        const CLoadedImage picture = GetImage(fileName);
        if (!picture.image) return nullptr;
        found = bitmaps_.emplace(key, create(*picture.image)).first;
    }
    return found->second->Clone();
}

void CGraphicResourcesManager::Purge(bool all) {
    std::erase_if(bitmaps_, [&](const auto& entry) { return all || IsUnused(entry.second); });
    std::erase_if(images_, [&](const auto& entry) { return all || IsUnused(entry.second); });
}

} // namespace Ardel::Graphics
