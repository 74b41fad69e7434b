// A joystick: the user drags its thumb across a field, and so changes two parameters at the same time.
#pragma once

#include "graphics/ImageCatalog.h"
#include "widgets/ScratchPad.h"

namespace Ardel::DataModel::GUIWidgets {

// Draws only the thumb, with one picture for each state. The field behind it is drawn by other widgets.
class CImageJoystickGraphics final : public Graphics::C2DGraphicsBase {
public:
    CImageJoystickGraphics(Core::TIConstValue<PushableWidget::EStateValue>& state, Controls::IParamViewer& x,
                           Controls::IParamViewer& y);

    Graphics::CImageCatalog& GetThumbImages() { return thumbs_; }

    // The thumb's centre stays at least this far from the edges.
    void SetHorizontalMargin(int pixels) { ChangeMargin(horizontalMargin_, pixels); }
    int GetHorizontalMargin() const { return horizontalMargin_; }
    void SetVerticalMargin(int pixels) { ChangeMargin(verticalMargin_, pixels); }
    int GetVerticalMargin() const { return verticalMargin_; }
    Core::IEventProvider& GetMarginsChangedEvent() { return marginsChanged_; }
    Core::C2DSize GetFieldSize() const; // without the margins

    // Sets which point of the thumb's picture marks the position. A coordinate of -1 means the middle.
    void SetThumbCenter(const Core::C2DPoint& center) { thumbCenter_ = center; }
    Core::C2DPoint GetThumbCenter() const;
    Core::C2DSize GetThumbSize() const { return thumbs_.GetElementSize(PushableWidget::kNormal); }
    Core::C2DPoint GetThumbPosition() const;

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* clip) override;
    bool HitTest(const Core::C2DPoint& point) override;
    bool IsTransparent() const override { return true; }

private:
    void ChangeMargin(int& margin, int pixels);
    void RedrawMovedThumb();
    void Redraw() { NotifyChanged(); }

    Core::TIConstValue<PushableWidget::EStateValue>& state_;
    Controls::IParamViewer& x_;
    Controls::IParamViewer& y_;
    Graphics::CImageCatalog thumbs_{PushableWidget::StatesCount};
    Core::C2DPoint thumbCenter_{-1, -1};
    int horizontalMargin_ = 0;
    int verticalMargin_ = 0;
    Core::C2DPoint lastThumbPosition_;
    Core::CEventProvider marginsChanged_;

    Core::TCommand<CImageJoystickGraphics> redrawMovedThumb_{this, &CImageJoystickGraphics::RedrawMovedThumb};
    Core::TCommand<CImageJoystickGraphics> redraw_{this, &CImageJoystickGraphics::Redraw};
    CoreUtilities::CCallbackHelper xListener_{&x_.GetPositionChangedEvent(), &redrawMovedThumb_};
    CoreUtilities::CCallbackHelper yListener_{&y_.GetPositionChangedEvent(), &redrawMovedThumb_};
    CoreUtilities::CCallbackHelper sizeListener_{&GetSizeChangedEvent(), &redrawMovedThumb_};
    CoreUtilities::CCallbackHelper stateListener_{&state_.GetValueChangedEvent(), &redraw_};
};

// The thumb follows the pointer: dragging across the whole field moves both parameters from position 0 to 1.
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
