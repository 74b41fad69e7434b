// A thumb on a field that moves two parameters at once.
#pragma once

#include "graphics/ImageCatalog.h"
#include "widgets/ScratchPad.h"

namespace Ardel::DataModel::GUIWidgets {

// Draws the thumb only; the field is what lies beneath. Its pictures lie under the numbers of the
// states, and the normal one has the size of all.
class CImageJoystickGraphics final : public Graphics::C2DGraphicsBase {
public:
    CImageJoystickGraphics(Core::TIConstValue<PushableWidget::EStateValue>& state, Controls::IParamViewer& x,
                           Controls::IParamViewer& y);

    Graphics::CImageCatalog& GetThumbImages() { return thumbs_; }

    // The thumb's hot point stays this far from the edges.
    void SetHorizontalMargin(int pixels) { ChangeMargin(horizontalMargin_, pixels); }
    int GetHorizontalMargin() const { return horizontalMargin_; }
    void SetVerticalMargin(int pixels) { ChangeMargin(verticalMargin_, pixels); }
    int GetVerticalMargin() const { return verticalMargin_; }
    Core::IEventProvider& GetMarginsChangedEvent() { return marginsChanged_; }
    Core::C2DSize GetField() const; // where the hot point may be

    void SetThumbCenter(const Core::C2DPoint& center) { thumbCenter_ = center; } // -1: the middle
    Core::C2DPoint GetThumbCenter() const;
    Core::C2DSize GetThumbSize() const { return thumbs_.GetElementSize(PushableWidget::kNormal); }
    Core::C2DPoint GetThumbPosition() const;

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* clip) override;
    bool HitTest(const Core::C2DPoint& point) override;
    bool IsTransparent() const override { return true; }

private:
    void ChangeMargin(int& margin, int pixels);
    void MoveThumb();
    void Redraw() { NotifyChanged(); }

    Core::TIConstValue<PushableWidget::EStateValue>& state_;
    Controls::IParamViewer& x_;
    Controls::IParamViewer& y_;
    Graphics::CImageCatalog thumbs_{PushableWidget::StatesCount};
    Core::C2DPoint thumbCenter_{-1, -1};
    int horizontalMargin_ = 0;
    int verticalMargin_ = 0;
    Core::C2DPoint lastThumb_; // where it was drawn last
    Core::CEventProvider marginsChanged_;

    Core::TCommand<CImageJoystickGraphics> moveThumb_{this, &CImageJoystickGraphics::MoveThumb};
    Core::TCommand<CImageJoystickGraphics> redraw_{this, &CImageJoystickGraphics::Redraw};
    CoreUtilities::CCallbackHelper xListener_{&x_.GetPositionChangedEvent(), &moveThumb_};
    CoreUtilities::CCallbackHelper yListener_{&y_.GetPositionChangedEvent(), &moveThumb_};
    CoreUtilities::CCallbackHelper sizeListener_{&GetSizeChangedEvent(), &moveThumb_};
    CoreUtilities::CCallbackHelper stateListener_{&state_.GetValueChangedEvent(), &redraw_};
};

// A drag over the whole field is one over all positions.
class CGUIImageParamJoystick final : public CPadWidget {
public:
    using CPadWidget::CPadWidget;
    CImageJoystickGraphics* GetGraphics() override { return &graphics_; }

private:
    void UpdateDragRanges();

    CImageJoystickGraphics graphics_{GetState(), GetControl(PadX), GetControl(PadY)};
    Core::TCommand<CGUIImageParamJoystick> updateDragRanges_{this, &CGUIImageParamJoystick::UpdateDragRanges};
    CoreUtilities::CCallbackHelper sizeListener_{&graphics_.GetSizeChangedEvent(), &updateDragRanges_};
    CoreUtilities::CCallbackHelper marginsListener_{&graphics_.GetMarginsChangedEvent(), &updateDragRanges_};
    CGraphicsConnection connection_{*this};
};

} // namespace Ardel::DataModel::GUIWidgets
