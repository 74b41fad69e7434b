// Draws the track and the thumb of a slider or a linear meter.
#pragma once

#include "graphics/MultiImageDrawer.h"
#include "gui/Object.h"
#include "widgets/MultiBitmapLinearDrawer.h"
#include "widgets/controls/ParamControl.h"

namespace Ardel::DataModel::GUIWidgets {

// The centre of the thumb moves along the centre line of the track, between its margins. The thumb may
// therefore extend beyond the track on every side. Either centre can be set; a coordinate of -1 means the
// middle of the picture.
class CGUISkinParamLinearMeterGraphics final : public Graphics::C2DGraphicsBase {
public:
    using CWidgetState = Core::TIConstValue<GUI::IWidgetBase::EWidgetState>;

    // A picture's index is the widget's state. States without a picture of their own use the last one.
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
    Core::C2DSize GetThumbTravel() const; // the size needed for the track and for every position of the thumb
    bool IsOnThumb(const Core::C2DPoint& point);

    void SetSize(const Core::C2DSize& size) override; // changes the track's length, but not its thickness
    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* clip) override;
    bool HitTest(const Core::C2DPoint& point) override;
    bool IsTransparent() const override;

private:
    // Lengths at both ends of the track.
    struct CEnds {
        int leftOrTop;
        int rightOrBottom;
        int GetTotal() const { return leftOrTop + rightOrBottom; }
    };
    CEnds GetTrackMargins() const;
    CEnds GetThumbOverhang() const; // how far the thumb can extend beyond the track
    int GetCenterLine() const;      // the y coordinate of both centres; x if the track is vertical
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
