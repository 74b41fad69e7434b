// A view on a 3D scene. Dragging turns the scene, with the right button too it moves it, the
// wheel brings it nearer or farther and a right click puts it back.
#pragma once

#include "foundation/core/Capture.h"
#include "gui/opengl/OpenGLWidgetBase.h"
#include "gui/opengl/ViewGeometry.h"

namespace Ardel::GUI::OpenGL {

class COpenGLWidget : public COpenGLWidgetBase {
public:
    void SetScale(EAxis axis, float scale);
    float GetScale(EAxis axis) const { return scale_[axis]; }

    // What ResetView returns to.
    void SetInitialTranslation(EAxis axis, float distance) { initialTranslation_[axis] = distance; }
    void SetInitialRotation(EAxis axis, float degrees);
    void ResetView();

    void SetTranslation(EAxis axis, float distance);
    float GetTranslation(EAxis axis) const { return translation_[axis]; }
    Core::IEventProvider& GetTranslationChangedEvent(EAxis axis) { return translationChanged_[axis]; }
    void SetRotation(EAxis axis, float degrees);
    float GetRotation(EAxis axis) const;
    Core::IEventProvider& GetRotationChangedEvent(EAxis axis) { return rotationChanged_[axis]; }

    Core::IConstCapture& GetCapture() { return capture_; } // of the mouse's changes

    IMouseTarget* GetMouseTarget() override { return &mouseTarget_; }

protected:
    virtual void DrawScene(); // by itself two coloured bodies

private:
    // Keeps what it has moved under the mouse.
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
        Core::C2DPoint last_; // on the screen: turning the scene may move the view itself
    };

    void ResizeGL() override;
    void RenderGL() override;
    void NotifyRotation();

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
