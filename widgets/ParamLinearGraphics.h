// A track with a thumb, as the slider and the linear meter show their parameter.
#pragma once

#include "graphics/MultiImageDrawer.h"
#include "gui/Object.h"
#include "widgets/MultiBitmapLinearDrawer.h"
#include "widgets/controls/ParamControl.h"

namespace Ardel::DataModel::GUIWidgets {

// The thumb's hot point runs along the middle of the track between its margins, so that the thumb
// may stick out on all sides. Either point may be set; -1 is the middle of the picture.
class CGUISkinParamLinearMeterGraphics final : public Graphics::C2DGraphicsBase {
public:
    using CWidgetState = Core::TIConstValue<GUI::IWidgetBase::EWidgetState>;

    // Pictures lie under the number of the widget's state. With fewer of them than states the last
    // one stands for the rest: with two, for all but disabled.
    CGUISkinParamLinearMeterGraphics(Controls::IParamViewer& viewer, CWidgetState& state, int imagesCount);

    Graphics::CMultiBitmapLinearDrawer& GetTrack() { return track_; }
    Graphics::CImageCatalog& GetThumbImages() { return thumb_.GetCatalog(); }
    void SetTrackCenter(const Core::C2DPoint& center) { trackCenter_ = center; }
    void SetThumbCenter(const Core::C2DPoint& center) { thumbCenter_ = center; }

    void FitToImages();
    Core::C2DPoint GetTrackCenter() const;
    Core::C2DPoint GetThumbCenter() const;
    Core::C2DPoint GetTrackOrigin() const;
    Core::C2DPoint GetThumbPosition() const;
    Core::C2DSize GetThumbTravel() const; // room for the track and every place of the thumb
    bool IsOnThumb(const Core::C2DPoint& point);

    void SetSize(const Core::C2DSize& size) override; // the track grows lengthwise only
    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* clip) override;
    bool HitTest(const Core::C2DPoint& point) override;
    bool IsTransparent() const override;

private:
    struct COverhang {
        int before; // at the left or the top
        int after;
        int GetTotal() const { return before + after; }
    };
    COverhang GetOverhang() const; // of the thumb over the ends of the track
    void UpdateValue();
    void UpdateState();
    void RedrawThumb();
    void RedrawTrack();

    Controls::IParamViewer& viewer_;
    CWidgetState& state_;
    const int imagesCount_;
    Graphics::CMultiBitmapLinearDrawer track_;
    Graphics::CMultiImageDrawer thumb_;
    Core::C2DPoint trackCenter_{-1, -1};
    Core::C2DPoint thumbCenter_{-1, -1};

    using Command = Core::TCommand<CGUISkinParamLinearMeterGraphics>;
    Command updateValue_{this, &CGUISkinParamLinearMeterGraphics::UpdateValue};
    Command updateState_{this, &CGUISkinParamLinearMeterGraphics::UpdateState};
    CoreUtilities::CCallbackHelper positionListener_;
    CoreUtilities::CCallbackHelper reverseListener_;
    CoreUtilities::CCallbackHelper stateListener_;
};

} // namespace Ardel::DataModel::GUIWidgets
