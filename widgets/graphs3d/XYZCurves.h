// Two curves as one line in space, with a veil between it and their default values.
#pragma once

#include "graphics/Color.h"
#include "gui/opengl/Object3D.h"
#include "widgets/controls/CurveViewer.h"

namespace Ardel::DataModel::GUIWidgets {

class C3DXYZCurves final : public GUI::OpenGL::C3DObjectBase {
public:
    C3DXYZCurves(IConstCaptureCurve& x, IConstCaptureCurve& y) : x_(x), y_(y) {}

    void SetColor(const Graphics::CColor& color) { Change(color_, color); }
    void SetPointsCount(int count) { Change(pointsCount_, count); }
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
