#include "SkinEngine/ui/Images.h"

#include "SkinEngine/model/ModelElements.h"
#include "gui/ResourcesManager.h"

namespace Ardel::AppEngine {

CSkinImage LoadImageAttribute(CSkinParser& parser, const CSkinParser::Attributes& attributes,
                              const CSkinParser::Parts& parts) {
    const auto path = parser.FindStateFile(attributes, parts);
    if (!path) return {};
    auto& cache = GUI::CResourcesManager::GetInstance().GetGraphicResources();
    const auto alphaMaskPath = parser.FindSuffixedStateFile(attributes, parts, {"_mask"});
    // GetMaskedImage returns `image` and `hasAlpha`. The mouse mask follows below.
    CSkinImage loaded{
        cache.GetMaskedImage(path->GetString(), alphaMaskPath ? alphaMaskPath->GetString() : nullptr),
        nullptr};
    if (!loaded.image) // only for information: the skin also works without the image
        parser.GetMessageLog().Log(Core::MessageInformation,
                                   JoinText({"'", path->GetString(), "': could not load image."}).GetString(),
                                   0);
    if (const auto mouseMaskPath = parser.FindSuffixedStateFile(attributes, parts, {"_mouse", "_mask"}))
        loaded.mouseMask = cache.GetMaskBitmap(mouseMaskPath->GetString());
    else if (loaded.hasAlpha) // the result is null if the transparency comes only from the "_mask" file
        loaded.mouseMask = cache.GetAlphaMaskBitmap(path->GetString());
    return loaded;
}

bool SetImageFromAttribute(Graphics::CImageGraphics& graphics, CSkinParser& parser,
                           const CSkinParser::Attributes& attributes, const CSkinParser::Parts& parts) {
    const CSkinImage loaded = LoadImageAttribute(parser, attributes, parts);
    if (!loaded.image) return false;
    constexpr uint8_t opaque = 255;
    if (loaded.hasAlpha)
        graphics.SetAlphaImage(*loaded.image, loaded.mouseMask.get(), opaque);
    else
        graphics.SetNormalImage(*loaded.image, loaded.mouseMask.get());
    return true;
}

} // namespace Ardel::AppEngine
