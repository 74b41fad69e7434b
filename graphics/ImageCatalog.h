// The pictures from which a widget chooses, for example one for each state of a button. If an index is out of
// range or has no picture, nothing is drawn, HitTestElement returns false and IsElementTransparent true.
#pragma once

#include "graphics/Bitmap.h"

#include <vector>

namespace Ardel::Graphics {

// A picture and an optional mask, which determines where the picture takes the mouse.
class CImageElement {
public:
    CImageElement(const ISharedImage& image, const ISharedBitmap* mask)
        : image_(image.Clone()), mask_(mask ? mask->Clone() : nullptr) {}
    virtual ~CImageElement() = default;
    virtual void DrawRegion(IDrawSurface& surface, const Core::C2DRectangle& part,
                            const Core::C2DPoint& destination) const = 0;
    virtual bool IsTransparent() const = 0;
    const ISharedImage& GetImage() const { return *image_; }
    const ISharedBitmap* GetMask() const { return mask_.get(); }

private:
    std::unique_ptr<ISharedImage> image_;
    std::unique_ptr<ISharedBitmap> mask_;
};

class CNormalImageElement : public CImageElement {
public:
    using CImageElement::CImageElement;
    void DrawRegion(IDrawSurface& surface, const Core::C2DRectangle& part,
                    const Core::C2DPoint& destination) const override;
    bool IsTransparent() const override { return false; }
};

class CAlphaImageElement : public CImageElement {
public:
    CAlphaImageElement(const ISharedImage& image, const ISharedBitmap* mask, uint8_t alpha)
        : CImageElement(image, mask), alpha_(alpha) {}
    void DrawRegion(IDrawSurface& surface, const Core::C2DRectangle& part,
                    const Core::C2DPoint& destination) const override;
    bool IsTransparent() const override { return true; }

private:
    uint8_t alpha_;
};

class CImageCatalog {
public:
    explicit CImageCatalog(int count = 0) { SetCount(count); }
    void SetCount(int count); // new elements have no picture
    int GetCount() const { return static_cast<int>(elements_.size()); }

    // Both store copies of the image and the mask, which share the pixels.
    void SetNormalImage(int index, const ISharedImage& image, const ISharedBitmap* mask);
    void SetAlphaImage(int index, const ISharedImage& image, const ISharedBitmap* mask, uint8_t alpha);

    void DrawElement(int index, IDrawSurface& surface, const Core::C2DPoint& destination) const;
    void DrawElementRegion(int index, IDrawSurface& surface, const Core::C2DRectangle& part,
                           const Core::C2DPoint& destination) const;
    // A position between two elements draws both: 1.25 draws element 1 with an opacity of 75%, and then
    // element 2 with 25%.
    void DrawElementBlend(float position, IDrawSurface& surface, const Core::C2DPoint& destination) const;
    void DrawElementRegionBlend(float position, IDrawSurface& surface, const Core::C2DRectangle& part,
                                const Core::C2DPoint& destination) const;

    // Whether the mask is brighter than the threshold at the point or, without a mask, whether the image
    // contains the point. The offset is the element's position.
    bool HitTestElement(int index, const Core::C2DPoint& point, float threshold = 0.2f,
                        const Core::C2DPoint& offset = {}) const;
    bool IsElementTransparent(int index) const;
    Core::C2DSize GetElementSize(int index) const;
    Core::C2DSize GetMaxSize() const;               // the largest width and the largest height
    const IImage* GetElementImage(int index) const; // null if there is no picture
    bool AreElementsSameImage(int a, int b) const;

private:
    const CImageElement* Find(int index) const;

    std::vector<std::unique_ptr<CImageElement>> elements_;
};

} // namespace Ardel::Graphics
