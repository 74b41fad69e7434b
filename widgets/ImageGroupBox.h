// A resizable frame made of nine pictures. Those of the edges and the centre are repeated or stretched.
#pragma once

#include "graphics/ImageGraphics.h"
#include "gui/light/LightWidget.h"

#include <array>

namespace Ardel::DataModel::GUIWidgets {

class CImageGroupBoxGraphics final : public Graphics::C2DGraphicsBase {
public:
    enum EPiece { TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight, PiecesCount };
    using EFillMode = Graphics::CImageGraphics::EDrawMode;

    CImageGroupBoxGraphics() { ApplyFillMode(); }
    void SetNormalImage(int piece, const Graphics::ISharedImage& image, const Graphics::ISharedBitmap* mask);
    void SetAlphaImage(int piece, const Graphics::ISharedImage& image, const Graphics::ISharedBitmap* mask,
                       uint8_t alpha);
    void SetFillMode(EFillMode mode); // of the edges and the centre: DrawTiled or DrawStretched
    EFillMode GetFillMode() const { return fillMode_; }

    void SetSize(const Core::C2DSize& size) override;
    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* clip) override;
    bool HitTest(const Core::C2DPoint& point) override;
    bool IsTransparent() const override;

private:
    struct CPiece {
        Graphics::CImageGraphics picture;
        Core::C2DPoint position;
    };
    void ApplyFillMode();
    void PlacePieces();

    std::array<CPiece, PiecesCount> pieces_;
    EFillMode fillMode_ = Graphics::CImageGraphics::DrawTiled;
};

class CGUIImageGroupBox final : public GUI::CLightWidget {
public:
    CGUIImageGroupBox() { SetMouseEnabled(false); }
    CImageGroupBoxGraphics* GetGraphics() override { return &graphics_; }

private:
    CImageGroupBoxGraphics graphics_;
    CGraphicsConnection connection_{*this};
};

} // namespace Ardel::DataModel::GUIWidgets
