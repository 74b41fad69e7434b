#include "gui/light/RecursiveGraphics.h"

#include "graphics/Bitmap.h"
#include "graphics/DrawSurface.h"
#include "graphics/Region.h"

#include <algorithm>

namespace Ardel::GUI {

using Core::C2DPoint;
using Core::C2DRectangle;
using Core::C2DVector;

namespace {

// Translucent widgets are first drawn into a picture, which is then blended with the background. Hundreds of
// huge ones would take minutes, so an outermost Draw call may only blend this number of pixels.
constexpr int64_t maxPixels = int64_t{1} << 28;
int64_t pixelBudget = 0;
int drawDepth = 0;

class CDrawScope {
public:
    CDrawScope() {
        if (drawDepth++ == 0) pixelBudget = maxPixels;
    }
    CDrawScope(const CDrawScope&) = delete;
    CDrawScope& operator=(const CDrawScope&) = delete;
    ~CDrawScope() { --drawDepth; }

    static bool SpendPixels(const Core::C2DSize& size) {
        const int64_t pixels = int64_t{size.width} * size.height;
        if (pixels > pixelBudget) return false;
        pixelBudget -= pixels;
        return true;
    }
};

} // namespace

CLightWidget::CRecursiveGraphics::CRecursiveGraphics(CLightWidget& owner) : owner_(owner) {
    owner_.redraw_.AddListener(onRedraw_);
}

CLightWidget::CRecursiveGraphics::~CRecursiveGraphics() { owner_.redraw_.RemoveListener(&onRedraw_); }

void CLightWidget::CRecursiveGraphics::OnRedraw(const C2DRectangle& rectangle) {
    dirty_ = true;
    redraw_.Notify(rectangle);
}

void CLightWidget::CRecursiveGraphics::SetBuffered(bool buffered) {
    if (buffered == buffered_) return;
    buffered_ = buffered;
    cache_ = nullptr;
    cacheShare_.Release();
}

bool CLightWidget::CRecursiveGraphics::HitTest(const C2DPoint& point) {
    return owner_.GetGraphics()->HitTest(point) ||
           std::any_of(owner_.children_.begin(), owner_.children_.end(), [&point](const Child& child) {
               return child.widget->GetRecursiveGraphics()->HitTest(point +
                                                                    -C2DVector(child.widget->GetPosition()));
           });
}

std::list<CLightWidget::Child>::const_iterator
CLightWidget::CRecursiveGraphics::FindFirstToDraw(const C2DRectangle& painted) const {
    const auto& children = owner_.children_;
    for (auto at = children.end(); at != children.begin();) {
        --at;
        const ILightWidget& widget = *at->widget;
        const C2DRectangle place(widget.GetPosition(), widget.GetSize());
        const bool coversEverything = widget.IsVisible() &&
                                      C2DRectangle::Intersection(painted, place) == painted &&
                                      !widget.IsTransparent();
        if (coversEverything) return at;
    }
    return children.begin();
}

void CLightWidget::CRecursiveGraphics::DrawContent(Graphics::IDrawSurface& surface,
                                                   const Graphics::ISimple2DRegion& region) {
    owner_.GetGraphics()->Draw(surface, &region);
    const C2DRectangle painted = region.GetBoundingBox();
    for (auto child = FindFirstToDraw(painted); child != owner_.children_.end(); ++child) {
        const C2DRectangle place(child->widget->GetPosition(), child->widget->GetSize());
        if (!child->widget->IsVisible() || C2DRectangle::Intersection(painted, place).IsEmpty()) continue;
        const C2DVector fromChildToParent(place.GetCorner());
        const auto regionInChild = region.Clone();
        regionInChild->Offset(-fromChildToParent);
        regionInChild->Intersect({{}, place.GetSize()});
        if (regionInChild->IsEmpty()) continue;
        surface.OffsetOrigin(fromChildToParent);
        child->widget->GetRecursiveGraphics()->Draw(surface, regionInChild.get());
        surface.OffsetOrigin(-fromChildToParent);
    }
}

void CLightWidget::CRecursiveGraphics::DrawFromPicture(Graphics::IDrawSurface& surface,
                                                       const Graphics::IBitmap& picture,
                                                       const C2DPoint& corner, const C2DRectangle& part,
                                                       uint8_t alpha) const {
    if (owner_.IsTransparent())
        surface.DrawBitmapBlended(picture, corner, part.GetCorner(), part.GetSize(), alpha);
    else
        surface.DrawBitmap(picture, corner, part.GetCorner(), part.GetSize());
}

// Draws the whole widget into the cache even if only a part is being painted, so that the cache can also be
// used for the other parts. Returns false if there is no memory for it.
bool CLightWidget::CRecursiveGraphics::UpdateCache() {
    const Core::C2DSize size = GetSize();
    if (!cache_ || cache_->GetSize() != size) {
        cache_ = nullptr;
        if (!cacheShare_.Reserve(size)) return false;
        cache_ = std::make_unique<Graphics::CDIBBitmap>(size, 32);
        dirty_ = true;
    }
    if (!dirty_) return true;
    if (owner_.IsTransparent()) cache_->Clear();
    const auto surface = cache_->CreateDrawSurface(Graphics::CompatibleWithScreen);
    if (!surface) return false;
    DrawContent(*surface, Graphics::CSimple2DRegion(C2DRectangle({}, size)));
    dirty_ = false;
    return true;
}

// Draws into a temporary picture first, so that the widget and its children are faded as a whole. Returns
// false if this would take too much time or memory.
bool CLightWidget::CRecursiveGraphics::DrawFaded(Graphics::IDrawSurface& surface, const C2DRectangle& part,
                                                 uint8_t alpha) {
    Graphics::CPictureShare share; // limits the memory, while SpendPixels limits the time
    if (!CDrawScope::SpendPixels(part.GetSize()) || !share.Reserve(part.GetSize())) return false;
    const Graphics::CDIBBitmap picture(part.GetSize(), 32);
    const auto pictureSurface = picture.CreateDrawSurface(Graphics::CompatibleWithScreen);
    if (!pictureSurface) return false;
    pictureSurface->OffsetOrigin(-C2DVector(part.GetCorner()));
    DrawContent(*pictureSurface, Graphics::CSimple2DRegion(part));
    DrawFromPicture(surface, picture, {}, part, alpha);
    return true;
}

void CLightWidget::CRecursiveGraphics::Draw(Graphics::IDrawSurface& surface,
                                            const Graphics::ISimple2DRegion* clip) {
    const C2DRectangle whole({}, GetSize());
    constexpr uint8_t opaque = 255;
    const auto alpha = static_cast<uint8_t>(std::clamp(owner_.GetOpacity(), 0.0F, 1.0F) * opaque + 0.5F);
    if (!owner_.IsVisible() || alpha == 0 || whole.IsEmpty()) return;
    const Graphics::CSimple2DRegion wholeRegion(whole);
    const Graphics::ISimple2DRegion& region = clip ? *clip : wholeRegion;
    const C2DRectangle part = region.GetIntersectionBox(whole); // a rectangle, so that pictures can be copied
    if (part.IsEmpty()) return;
    const CDrawScope scope; // limits the effort of all DrawFaded calls together
    surface.SaveState();
    surface.IntersectClip(part);
    const bool hasCache = buffered_ && UpdateCache();
    if (hasCache)
        DrawFromPicture(surface, *cache_, part.GetCorner(), part, alpha);
    else if (alpha == opaque || !DrawFaded(surface, part, alpha))
        DrawContent(surface, region); // if DrawFaded fails, the widget is drawn opaquely
    surface.RestoreState();
}

} // namespace Ardel::GUI
