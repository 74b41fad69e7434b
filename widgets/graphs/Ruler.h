// The values of a parameter written along its axis.
#pragma once

#include "datamodel/CaptureParam.h"
#include "graphics/TextDrawer.h"
#include "widgets/controls/CurveViewer.h"
#include "widgets/controls/ParamTextControl.h"
#include "widgets/graphs/GraphGraphics.h"
#include "widgets/graphs/GraphWidget.h"

namespace Ardel::DataModel::GUIWidgets {

class CGUIRulerGraphics : public CGraphGraphics {
public:
    explicit CGUIRulerGraphics(Controls::IParamViewerConfig& axis);

    void SetTextColor(const Graphics::CColor& color);
    void SetFont(const Graphics::IFont& font);
    void SetVertical(bool vertical) { Change(vertical_, vertical); }
    void SetMargin(int margin) { Change(margin_, margin); } // left free at both ends
    void SetCentredLabels(bool centred) { Change(centred_, centred); }
    void FitHeightToLabel();

    // How the labels are written.
    Objects::CParamDataToText& GetFormatter() { return text_.GetFormatter(); }

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* clip) override;
    bool IsTransparent() const override { return true; }

private:
    Core::C2DPoint GetLabelPlace(double position) const; // of the label that is in the drawer

    Controls::IParamViewerConfig& axis_;
    bool vertical_ = false;
    int margin_ = 0;
    bool centred_ = true;

    // These write one label after the other.
    Objects::CCaptureParam value_;
    Controls::CParamTextViewer text_{value_};
    Graphics::CTextDrawer label_{text_};
};

// Along the values that a curve runs over.
class CXCurveRulerGraphics final : public CGUIRulerGraphics {
public:
    explicit CXCurveRulerGraphics(Controls::ICurveViewer& curve) : CGUIRulerGraphics(curve.GetXConfig()) {}
};

// Along the curve's own values.
class CYCurveRulerGraphics final : public CGUIRulerGraphics {
public:
    explicit CYCurveRulerGraphics(Controls::ICurveViewer& curve) : CGUIRulerGraphics(curve.GetYConfig()) {
        SetVertical(true);
    }
};

using CGUIRuler = TGraphWidget<Controls::CParamViewerConfig, CGUIRulerGraphics>;
using CGUIXCurveRuler = TGraphWidget<Controls::CCurveViewer, CXCurveRulerGraphics>;
using CGUIYCurveRuler = TGraphWidget<Controls::CCurveViewer, CYCurveRulerGraphics>;

} // namespace Ardel::DataModel::GUIWidgets
