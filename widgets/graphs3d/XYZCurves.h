// Draws a line in space: one curve gives its x coordinates, the other its y coordinates. A half-transparent
// band fills the space between this line and a straight line at the default values of x and y.
#pragma once

#include "graphics/Color.h"
#include "gui/opengl/Object3D.h"
#include "widgets/controls/CurveViewer.h"

namespace Ardel::DataModel::GUIWidgets {

class C3DXYZCurves final : public GUI::OpenGL::C3DObjectBase {
public:
    C3DXYZCurves(IConstCaptureCurve& x, IConstCaptureCurve& y) : x_(x), y_(y) {}

    void SetColor(const Graphics::CColor& color) { ChangeSetting(color_, color); }
    void SetPointsCount(int count) { ChangeSetting(pointsCount_, count); }
    int GetPointsCount() const { return pointsCount_; }
    Controls::CCurveViewer& GetXViewer() { return x_; }
    Controls::CCurveViewer& GetYViewer() { return y_; }

private:
    void DrawContent() override;

    Controls::CCurveViewer x_;
    Controls::CCurveViewer y_;
    Graphics::CColor color_;
    int pointsCount_ = 1024;
    CoreUtilities::CCallbackHelper xListener_{&x_.GetChangedEvent(), &GetChangeListener()};
    CoreUtilities::CCallbackHelper yListener_{&y_.GetChangedEvent(), &GetChangeListener()};
};

} // namespace Ardel::DataModel::GUIWidgets
