#include "widgets/ImageGroupBox.h"

#include "graphics/DrawSurface.h"
#include "graphics/Region.h"

#include <algorithm>

namespace Ardel::DataModel::GUIWidgets {

using Core::C2DRectangle;
using Core::C2DSize;
using Core::C2DVector;

void CImageGroupBoxGraphics::SetNormalImage(int piece, const Graphics::ISharedImage& image,
                                            const Graphics::ISharedBitmap* mask) {
    pieces_.at(static_cast<size_t>(piece)).picture.SetNormalImage(image, mask);
    PlacePieces();
    NotifyChanged();
}

void CImageGroupBoxGraphics::SetAlphaImage(int piece, const Graphics::ISharedImage& image,
                                           const Graphics::ISharedBitmap* mask, uint8_t alpha) {
    pieces_.at(static_cast<size_t>(piece)).picture.SetAlphaImage(image, mask, alpha);
    PlacePieces();
    NotifyChanged();
}

void CImageGroupBoxGraphics::SetFillMode(EFillMode mode) {
    if (mode == fillMode_) return;
    fillMode_ = mode;
    ApplyFillMode();
    NotifyChanged();
}

void CImageGroupBoxGraphics::ApplyFillMode() {
    for (const EPiece piece : {Top, Left, Center, Right, Bottom})
        pieces_[piece].picture.SetDrawMode(fillMode_);
}

void CImageGroupBoxGraphics::SetSize(const C2DSize& size) {
    C2DGraphicsBase::SetSize(size);
    PlacePieces();
}

void CImageGroupBoxGraphics::PlacePieces() {
    const int width = GetSize().width, height = GetSize().height;
    std::array<C2DSize, PiecesCount> images;
    std::transform(pieces_.begin(), pieces_.end(), images.begin(),
                   [](const CPiece& piece) { return piece.picture.GetImageSize(); });

    const auto place = [this](EPiece piece, int left, int top, int right, int bottom) {
        pieces_[piece].position = {left, top};
        pieces_[piece].picture.SetSize({std::max(0, right - left), std::max(0, bottom - top)});
    };
    const auto placeCorner = [&](EPiece piece, int left, int top) {
        place(piece, left, top, left + images[piece].width, top + images[piece].height);
    };
    placeCorner(TopLeft, 0, 0);
    placeCorner(TopRight, width - images[TopRight].width, 0);
    placeCorner(BottomLeft, 0, height - images[BottomLeft].height);
    placeCorner(BottomRight, width - images[BottomRight].width, height - images[BottomRight].height);

    // Each edge is between two corners, and the centre is between the edges.
    const int centerLeft = images[Left].width, centerRight = width - images[Right].width;
    const int centerTop = images[Top].height, centerBottom = height - images[Bottom].height;
    place(Top, images[TopLeft].width, 0, width - images[TopRight].width, centerTop);
    place(Bottom, images[BottomLeft].width, centerBottom, width - images[BottomRight].width, height);
    place(Left, 0, images[TopLeft].height, centerLeft, height - images[BottomLeft].height);
    place(Right, centerRight, images[TopRight].height, width, height - images[BottomRight].height);
    place(Center, centerLeft, centerTop, centerRight, centerBottom);
}

void CImageGroupBoxGraphics::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* clip) {
    const C2DRectangle painted = GetPaintedArea(clip);
    for (CPiece& piece : pieces_) {
        const C2DVector toPiece(piece.position);
        const C2DRectangle areaInBox =
            C2DRectangle::Intersection(painted, {piece.position, piece.picture.GetSize()});
        if (areaInBox.IsEmpty()) continue;
        const Graphics::CSimple2DRegion regionInPiece(areaInBox + -toPiece);
        surface.OffsetOrigin(toPiece);
        piece.picture.Draw(surface, &regionInPiece);
        surface.OffsetOrigin(-toPiece);
    }
}

bool CImageGroupBoxGraphics::HitTest(const Core::C2DPoint& point) {
    return std::any_of(pieces_.begin(), pieces_.end(), [&](CPiece& piece) {
        return C2DRectangle(piece.position, piece.picture.GetSize()).Contains(point) &&
               piece.picture.HitTest(point + -C2DVector(piece.position));
    });
}

// A piece without a picture leaves a gap and counts as transparent.
bool CImageGroupBoxGraphics::IsTransparent() const {
    return std::any_of(pieces_.begin(), pieces_.end(),
                       [](const CPiece& piece) { return piece.picture.IsTransparent(); });
}

} // namespace Ardel::DataModel::GUIWidgets
