#include "graphics/ImageCatalog.h"

#include "graphics/DibPixel.h"
#include "graphics/ImageMask.h"

#include <algorithm>

namespace Ardel::Graphics {

void CNormalImageElement::DrawRegion(IDrawSurface& surface, const Core::C2DRectangle& part,
                                     const Core::C2DPoint& destination) const {
    DrawImageRegionAt(GetImage(), surface, part, destination);
}

void CAlphaImageElement::DrawRegion(IDrawSurface& surface, const Core::C2DRectangle& part,
                                    const Core::C2DPoint& destination) const {
    DrawImageRegionBlendedAt(GetImage(), surface, part, destination, alpha_);
}

void CImageCatalog::SetCount(int count) { elements_.resize(static_cast<size_t>(std::max(count, 0))); }

const CImageElement* CImageCatalog::Find(int index) const {
    return index >= 0 && index < GetCount() ? elements_[static_cast<size_t>(index)].get() : nullptr;
}

void CImageCatalog::SetNormalImage(int index, const ISharedImage& image, const ISharedBitmap* mask) {
    if (index < 0 || index >= GetCount()) return;
    elements_[static_cast<size_t>(index)] = std::make_unique<CNormalImageElement>(image, mask);
}

void CImageCatalog::SetAlphaImage(int index, const ISharedImage& image, const ISharedBitmap* mask,
                                  uint8_t alpha) {
    if (index < 0 || index >= GetCount()) return;
    elements_[static_cast<size_t>(index)] = std::make_unique<CAlphaImageElement>(image, mask, alpha);
}

void CImageCatalog::DrawElement(int index, IDrawSurface& surface, const Core::C2DPoint& destination) const {
    DrawElementRegion(index, surface, {{}, GetElementSize(index)}, destination);
}

void CImageCatalog::DrawElementRegion(int index, IDrawSurface& surface, const Core::C2DRectangle& part,
                                      const Core::C2DPoint& destination) const {
    if (const CImageElement* element = Find(index)) element->DrawRegion(surface, part, destination);
}

void CImageCatalog::DrawElementBlend(float position, IDrawSurface& surface,
                                     const Core::C2DPoint& destination) const {
    DrawElementRegionBlend(position, surface, {{}, GetMaxSize()}, destination);
}

void CImageCatalog::DrawElementRegionBlend(float position, IDrawSurface& surface,
                                           const Core::C2DRectangle& part,
                                           const Core::C2DPoint& destination) const {
    if (!(position >= 0 && position < static_cast<float>(GetCount()))) return;
    const int index = static_cast<int>(position);
    constexpr int opaque = 255;
    const float shareOfNext = position - static_cast<float>(index);
    const int alpha = static_cast<int>((1 - shareOfNext) * opaque + 0.5f);
    if (const CImageElement* element = Find(index))
        DrawImageRegionBlendedAt(element->GetImage(), surface, part, destination, alpha);
    const CImageElement* next = Find(index + 1);
    if (next && alpha < opaque)
        DrawImageRegionBlendedAt(next->GetImage(), surface, part, destination, opaque - alpha);
}

bool CImageCatalog::HitTestElement(int index, const Core::C2DPoint& point, float threshold,
                                   const Core::C2DPoint& offset) const {
    const CImageElement* element = Find(index);
    if (!element) return false;
    const Core::C2DPoint local{point.x - offset.x, point.y - offset.y};
    const ISharedBitmap* mask = element->GetMask();
    if (!mask) return Core::C2DRectangle({}, element->GetImage().GetSize()).Contains(local);
    const CColor color = GetImagePixelColor(*mask, local);
    // With the default threshold of 0.2, a grey level of 51 must be a hit, although 51 / 255 isn't more than
    // 0.2. So the weight of a level is rounded to a float, which is slightly more than 1 / 255.
    constexpr double levelWeight = 1.0f / 255;
    return GetGrey(color) * levelWeight > threshold;
}

bool CImageCatalog::IsElementTransparent(int index) const {
    const CImageElement* element = Find(index);
    return !element || element->IsTransparent();
}

const IImage* CImageCatalog::GetElementImage(int index) const {
    const CImageElement* element = Find(index);
    return element ? &element->GetImage() : nullptr;
}

Core::C2DSize CImageCatalog::GetElementSize(int index) const {
    const IImage* image = GetElementImage(index);
    return image ? image->GetSize() : Core::C2DSize{};
}

Core::C2DSize CImageCatalog::GetMaxSize() const {
    Core::C2DSize most;
    for (int i = 0; i < GetCount(); ++i) {
        const Core::C2DSize size = GetElementSize(i);
        most = {std::max(most.width, size.width), std::max(most.height, size.height)};
    }
    return most;
}

bool CImageCatalog::AreElementsSameImage(int a, int b) const {
    const IImage *first = GetElementImage(a), *second = GetElementImage(b);
    return first && second && first->GetHandle() == second->GetHandle();
}

} // namespace Ardel::Graphics
