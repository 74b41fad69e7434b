// Loads every picture file once, however often a skin names it, and hands out shared copies.
// A file that failed is not tried again before the next purge.
#pragma once

#include "foundation/core/Text.h"
#include "graphics/ImageFile.h"

#include <unordered_map>

namespace Ardel::Graphics {

class CGraphicResourcesManager {
public:
    CLoadedImage GetImage(const char* fileName);
    // With the mask's grey levels as alpha; without a mask, or a readable one, the plain image.
    CLoadedImage GetMaskedImage(const char* fileName, const char* maskFileName);
    // One bit a pixel, for hit tests: set where the picture is white, or where it is opaque.
    std::unique_ptr<ISharedBitmap> GetMaskBitmap(const char* fileName);
    std::unique_ptr<ISharedBitmap> GetAlphaMaskBitmap(const char* fileName); // null without alpha
    void Purge(bool all);                                                    // else only what nobody uses

private:
    template <class T>
    using TCache = std::unordered_map<Core::CCharString, T, Core::CCharHash, Core::CCharEquals>;

    std::unique_ptr<ISharedBitmap> GetMask(const char* fileName, const char* key,
                                           std::unique_ptr<ISharedBitmap> (*create)(const IImage&));

    TCache<std::unique_ptr<ISharedBitmap>> bitmaps_;
    TCache<CLoadedImage> images_;
};

} // namespace Ardel::Graphics
