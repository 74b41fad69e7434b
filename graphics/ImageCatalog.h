// The pictures among which a widget chooses: the states of a button, the thumbs of a slider.
// Indexes out of range and empty places draw nothing, take no mouse and count as transparent.
#pragma once

#include "graphics/Bitmap.h"

#include <vector>

namespace Ardel::Graphics {

// One picture, and perhaps a mask that says where it takes the mouse.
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
    void SetCount(int count); // new places are empty
    int GetCount() const { return static_cast<int>(elements_.size()); }

    // They keep shared copies of image and mask.
    void SetNormalImage(int index, const ISharedImage& image, const ISharedBitmap* mask);
    void SetAlphaImage(int index, const ISharedImage& image, const ISharedBitmap* mask, uint8_t alpha);

    void DrawElement(int index, IDrawSurface& surface, const Core::C2DPoint& destination) const;
    void DrawElementRegion(int index, IDrawSurface& surface, const Core::C2DRectangle& part,
                           const Core::C2DPoint& destination) const;
    // Between two elements one fades into the other.
    void DrawElementBlend(float position, IDrawSurface& surface, const Core::C2DPoint& destination) const;
    void DrawElementRegionBlend(float position, IDrawSurface& surface, const Core::C2DRectangle& part,
                                const Core::C2DPoint& destination) const;

    // Whether the mask's grey level, or else the image, is there. The offset is the element's place.
    bool HitTestElement(int index, const Core::C2DPoint& point, float threshold = 0.2f,
                        const Core::C2DPoint& offset = {}) const;
    bool IsElementTransparent(int index) const;
    Core::C2DSize GetElementSize(int index) const;
    Core::C2DSize GetMaxSize() const;               // the largest width and the largest height
    const IImage* GetElementImage(int index) const; // null for an empty place
    bool AreElementsSameImage(int a, int b) const;

private:
    const CImageElement* Find(int index) const;

    std::vector<std::unique_ptr<CImageElement>> elements_;
};

} // namespace Ardel::Graphics
