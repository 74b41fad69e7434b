// Shows a 3D scene. Dragging with the left button rotates it, or moves it while the middle or right button is
// pressed as well. The wheel changes its distance. The right button also resets the view when it is pressed.
#pragma once

#include "foundation/core/Capture.h"
#include "gui/opengl/OpenGLWidgetBase.h"
#include "gui/opengl/ViewGeometry.h"

namespace Ardel::GUI::OpenGL {

class COpenGLWidget : public COpenGLWidgetBase {
public:
    void SetScale(EAxis axis, float scale);
    float GetScale(EAxis axis) const { return scale_[axis]; }

    // The view after ResetView.
    void SetInitialTranslation(EAxis axis, float distance) { initialTranslation_[axis] = distance; }
    void SetInitialRotation(EAxis axis, float degrees);
    void ResetView();

    void SetTranslation(EAxis axis, float distance);
    float GetTranslation(EAxis axis) const { return translation_[axis]; }
    Core::IEventProvider& GetTranslationChangedEvent(EAxis axis) { return translationChanged_[axis]; }
    void SetRotation(EAxis axis, float degrees);
    float GetRotation(EAxis axis) const;
    Core::IEventProvider& GetRotationChangedEvent(EAxis axis) { return rotationChanged_[axis]; }

    Core::IConstCapture& GetCapture() { return capture_; } // captured while the user changes the view

    IMouseTarget* GetMouseTarget() override { return &mouseTarget_; }

protected:
    virtual void DrawScene(); // draws a pyramid and a cube unless it is overridden

private:
    class CMouseTarget final : public GUI::CMouseTarget {
    public:
        explicit CMouseTarget(COpenGLWidget& view) : view_(view) {}
        void OnLeftButtonDown(const IMouseEvent& event) override;
        void OnLeftButtonUp(const IMouseEvent& event) override;
        void OnRightButtonDown(const IMouseEvent& event) override;
        void OnMouseWheel(const IMouseWheelEvent& event) override;
        void OnMouseDrag(const IMouseEvent& event) override;

    private:
        COpenGLWidget& view_;
        bool dragging_ = false;
        Core::C2DPoint lastOnScreen_; // not relative to the widget, which may be moved during a drag
    };

    void ResizeGL() override;
    void RenderGL() override;
    void NotifyRotation();
    // Both points are relative to the widget, whose width and height must be at least 2.
    void MoveWithMouse(const Core::C2DPoint& from, const Core::C2DPoint& to);
    void RotateWithMouse(const Core::C2DPoint& from, const Core::C2DPoint& to);

    C3DVector scale_{1, 1, 1};
    C3DVector translation_{};
    C3DVector initialTranslation_{};
    C3DVector rotation_{}; // in radians
    C3DVector initialRotation_{};
    Core::CEventProvider translationChanged_[3];
    Core::CEventProvider rotationChanged_[3];
    Core::CCapture capture_;
    CMouseTarget mouseTarget_{*this};
};

} // namespace Ardel::GUI::OpenGL
