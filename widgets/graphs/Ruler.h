// A ruler shows the values of a parameter as labels along an axis.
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
    void SetMargin(int margin) { Change(margin_, margin); } // from the widget's edges to the ends of the axis
    void SetCentredLabels(bool centred) { Change(centred_, centred); }
    void FitHeightToLabel();

    Objects::CParamDataToText& GetFormatter() { return text_.GetFormatter(); }

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* clip) override;
    bool IsTransparent() const override { return true; }

private:
    Core::C2DPoint GetLabelCorner(double position) const; // depends on the size of the current text in label_

    Controls::IParamViewerConfig& axis_;
    bool vertical_ = false;
    int margin_ = 0;
    bool centred_ = true;

    // Used for one label after the other: text_ converts the value to text, and label_ draws it.
    Objects::CCaptureParam value_;
    Controls::CParamTextViewer text_{value_};
    Graphics::CTextDrawer label_{text_};
};

class CXCurveRulerGraphics final : public CGUIRulerGraphics {
public:
    explicit CXCurveRulerGraphics(Controls::ICurveViewer& curve) : CGUIRulerGraphics(curve.GetXConfig()) {}
};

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
