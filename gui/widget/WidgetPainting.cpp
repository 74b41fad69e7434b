// The painting functions of CWidget. A transparent widget first draws everything behind it into its own
// window. If the widget is buffered, only the parts that have changed are drawn again.
//
// Each widget is drawn in its own coordinates. So the surface's origin is moved to the widget's corner, and
// the same offset is subtracted from the region's coordinates.
#include "graphics/Bitmap.h"
#include "graphics/DrawSurface.h"
#include "graphics/Region.h"
#include "gui/widget/Widget.h"
#include "gui/window/WindowLayer.h"
#include "platform/drawing/Gdi.h"
#include "platform/window/Painting.h"

namespace Ardel::GUI {

using Core::C2DRectangle;
using Core::C2DVector;
using Graphics::IDrawSurface;
using Graphics::ISimple2DRegion;

namespace {

// The distance from a window's outer corner to its client area.
C2DVector GetClientOffset(const IWidget& widget) { return C2DVector(widget.GetClientArea().GetCorner()); }

void DrawWidgetTree(IWidget& widget, IDrawSurface& surface, const ISimple2DRegion& region);

// Draws the children behind `end`, or all of them if `end` is null. The last child is behind all others, so
// it is drawn first. The surface and the region are relative to the parent's outer corner.
void DrawChildren(IWidget& parent, const IWidget* end, IDrawSurface& surface, const ISimple2DRegion& region) {
    const C2DVector parentsClientOffset = GetClientOffset(parent);
    const auto child = parent.CreateChildrenIterator();
    for (child->Last(); !child->IsDone() && &child->GetCurrent() != end; child->Previous()) {
        IWidget& widget = child->GetCurrent();
        if (!widget.IsShown()) continue;
        const C2DVector fromWidgetToParent(widget.GetPositionInParentWindow() + parentsClientOffset);
        const auto regionInWidget = region.Clone();
        regionInWidget->Offset(-fromWidgetToParent);
        regionInWidget->Intersect({{}, widget.GetSize()});
        if (regionInWidget->IsEmpty()) continue;
        surface.OffsetOrigin(fromWidgetToParent);
        DrawWidgetTree(widget, surface, *regionInWidget);
        surface.OffsetOrigin(-fromWidgetToParent);
    }
}

void DrawWidgetTree(IWidget& widget, IDrawSurface& surface, const ISimple2DRegion& region) {
    widget.GetDrawer()->Draw(surface, &region);
    DrawChildren(widget, nullptr, surface, region);
}

// Draws the widget and, if it is transparent, first everything behind it. The surface and the region are
// relative to the widget's outer corner.
void PaintWidget(IWidget& widget, IDrawSurface& surface, const ISimple2DRegion& region) {
    IWidget* const parent =
        widget.IsTransparent() && IsChildWindow(widget.GetHandle()) ? widget.GetParent() : nullptr;
    if (parent) {
        const C2DVector fromWidgetToParent(widget.GetPositionInParentWindow() + GetClientOffset(*parent));
        const auto regionInParent = region.Clone();
        regionInParent->Offset(fromWidgetToParent);
        surface.SaveState();
        surface.OffsetOrigin(-fromWidgetToParent);
        PaintWidget(*parent, surface, *regionInParent);           // without the parent's children
        DrawChildren(*parent, &widget, surface, *regionInParent); // only the children behind this widget
        surface.RestoreState();
    }
    widget.GetDrawer()->Draw(surface, &region);
}

// Like PaintWidget, but the surface and the region are relative to the client area.
void PaintClient(IWidget& widget, IDrawSurface& surface, HRGN region) {
    const Core::C2DPoint origin = surface.GetOrigin();
    surface.SaveState();
    // Clip regions ignore the surface's origin.
    OffsetRgn(region, origin.x, origin.y);
    ExtSelectClipRgn(surface.GetHDC(), region, RGN_AND);
    OffsetRgn(region, -origin.x, -origin.y);
    // Where nothing is painted behind the widget, its previous picture would show through.
    if (widget.IsTransparent()) {
        surface.SetFillColor({});
        surface.FillRectangle(surface.GetClipBox());
    }

    // PaintWidget expects coordinates from the widget's outer corner. For example, with a frame of 2 pixels,
    // the client area's corner is at (2, 2) there.
    const C2DVector fromClientToWidget = GetClientOffset(widget);
    constexpr bool owned = false;
    const auto regionInWidget = Graphics::CSimple2DRegion(region, owned).Clone();
    regionInWidget->Offset(fromClientToWidget);
    surface.OffsetOrigin(-fromClientToWidget);
    PaintWidget(widget, surface, *regionInWidget);
    surface.RestoreState();
}

HRGN CreateRegion(const C2DRectangle& area) {
    return CreateRectRgn(area.x, area.y, area.x + area.width, area.y + area.height);
}

} // namespace

void CWidget::CRegionDeleter::operator()(HRGN region) const { DeleteObject(region); }

void CWidget::SetBufferingMode(EBufferingMode mode) {
    if (std::exchange(bufferingMode_, mode) != mode) DropBuffer();
}

void CWidget::DropBuffer() {
    buffer_.reset();
    staleBuffer_.reset();
    bufferMemory_.Release();
}

void CWidget::InvalidateNative(const C2DRectangle& rectangle, bool allChildren) {
    CWidgetBase::InvalidateNative(rectangle, allChildren);
    if (rectangle.IsEmpty() || !buffer_) return;
    // While the widget is hidden, it isn't drawn, so its changes accumulate. Adding hundreds of small areas
    // would be slow, so the whole buffer is marked as stale.
    CRegionPtr area(CreateRegion(IsShown() ? rectangle : C2DRectangle({}, buffer_->GetSize())));
    if (staleBuffer_)
        CombineRgn(staleBuffer_.get(), staleBuffer_.get(), area.get(), RGN_OR);
    else
        staleBuffer_ = std::move(area);
}

std::unique_ptr<IDrawSurface> CWidget::GetDrawSurface() const {
    return handle_ ? Graphics::CreateDrawSurface(GetDC(handle_)) : nullptr;
}

// Returns false if the widget isn't buffered, or memory is lacking. A new buffer is completely stale.
bool CWidget::PrepareBuffer() {
    const Core::C2DSize size = GetClientSize();
    if (buffer_ && buffer_->GetSize() == size) return true;
    DropBuffer();
    if (bufferingMode_ == NoBuffering || !bufferMemory_.Reserve(size)) return false;
    if (bufferingMode_ == DIBBuffering)
        buffer_ = std::make_unique<Graphics::COffscreen>(Graphics::CreateDIB(size, 32));
    else
        buffer_ = std::make_unique<Graphics::CDDBOffscreen>(size, nullptr);
    if (!buffer_->GetHandle()) {
        DropBuffer();
        return false;
    }
    staleBuffer_.reset(CreateRegion({{}, size}));
    return true;
}

// Brings the invalid part of the buffer up to date.
void CWidget::DrawStalePart(IDrawSurface& buffer, HRGN invalid) {
    if (!staleBuffer_) return;
    const CRegionPtr toDraw(CreateRectRgn(0, 0, 0, 0));
    CombineRgn(toDraw.get(), invalid, staleBuffer_.get(), RGN_AND);
    // Updated before drawing, since that may invalidate more of the buffer.
    CombineRgn(staleBuffer_.get(), staleBuffer_.get(), invalid, RGN_DIFF);
    if (Graphics::IsRegionEmpty(staleBuffer_.get())) staleBuffer_.reset();
    if (!Graphics::IsRegionEmpty(toDraw.get())) PaintClient(*this, buffer, toDraw.get());
}

void CWidget::OnPaint(INativeEvent& event) {
    // Invalidating a widget doesn't repaint its frame, although a new opacity also changes the frame.
    const bool hasFrame = GetClientSize() != GetSize();
    constexpr WPARAM wholeFrame = 1;
    if (hasFrame) SendMessageA(handle_, WM_NCPAINT, wholeFrame, 0);
    if (!GetGraphics() && !IsTransparent()) {
        CWidgetBase::ProcessNativeEvent(event);
        return;
    }
    const HWND window = handle_;
    const CRegionPtr invalid(CreateRectRgn(0, 0, 0, 0));
    constexpr BOOL eraseBackground = FALSE;
    GetUpdateRgn(window, invalid.get(), eraseBackground); // before BeginPaint, which clears the update region
    PAINTSTRUCT paint;
    BeginPaint(window, &paint);
    const auto surface = Graphics::CreateDrawSurface(paint.hdc);
    if (surface && !Graphics::IsRegionEmpty(invalid.get())) {
        // Widgets without graphics aren't buffered: most are system controls, which change their appearance
        // without marking the buffer as stale.
        const bool isBuffered = GetGraphics() && PrepareBuffer();
        if (isBuffered) {
            const auto buffer = buffer_->CreateDrawSurface(surface.get());
            DrawStalePart(*buffer, invalid.get());
            // BeginPaint has clipped the surface, so that only the invalid part is copied.
            surface->CopyFrom(*buffer, {}, {}, GetClientSize());
        } else {
            PaintClient(*this, *surface, invalid.get());
        }
    }
    if (surface) surface->DetachDC(); // EndPaint releases the device context
    EndPaint(window, &paint);
}

void CWidget::OnPaintFrame(INativeEvent& event) {
    if (!IsTransparent()) {
        CWidgetBase::ProcessNativeEvent(event);
        return;
    }
    if (const auto surface = Graphics::CreateDrawSurface(GetWindowDC(handle_))) {
        // GetWindowDC begins at the window's outer corner, but PaintClient expects client coordinates. For
        // example, with a frame of 2 pixels, the window's outer corner is at (-2, -2) there.
        const C2DVector fromClientToWidget = GetClientOffset(*this);
        surface->OffsetOrigin(fromClientToWidget);
        const CRegionPtr wholeInClient(CreateRegion(C2DRectangle({}, GetSize()) + -fromClientToWidget));
        PaintClient(*this, *surface, wholeInClient.get());
    }
}

void CWidget::OnEraseBackground(INativeEvent& event) {
    Graphics::I2DGraphics* const graphics = GetGraphics();
    if (!graphics) {
        CWidgetBase::ProcessNativeEvent(event);
        return;
    }
    constexpr LRESULT isErased = 1;
    event.SetResult(isErased);
    if (!drawOnEraseBackground_) return;
    drawOnEraseBackground_ = false; // prevents a recursion: drawing may send this message again
    if (const auto surface = Graphics::CreateDrawSurface(reinterpret_cast<HDC>(event.GetWParam()))) {
        const Graphics::CSimple2DRegion region(surface->GetClipBox());
        graphics->Draw(*surface, &region);
        surface->DetachDC();
    }
    drawOnEraseBackground_ = true;
}

void CWidget::OnPrintClient(INativeEvent& event) {
    Graphics::I2DGraphics* const graphics = GetGraphics();
    if (!graphics) {
        CWidgetBase::ProcessNativeEvent(event);
        return;
    }
    const auto surface = Graphics::CreateDrawSurface(reinterpret_cast<HDC>(event.GetWParam()));
    if (!surface) return;
    const CRegionPtr clip(CreateRectRgn(0, 0, 0, 0));
    // Without a clip region, nothing is drawn: the senders of this message set one first.
    const bool hasClip = GetClipRgn(surface->GetHDC(), clip.get()) == 1;
    if (hasClip) {
        constexpr bool owned = false;
        const auto part = Graphics::CSimple2DRegion(clip.get(), owned).Clone();
        part->Offset(-C2DVector(surface->GetOrigin())); // clip regions ignore the surface's origin
        if (!part->IsEmpty()) graphics->Draw(*surface, part.get());
    }
    surface->DetachDC();
}

} // namespace Ardel::GUI
