#include "gui/opengl/OpenGLWidget.h"

#include <algorithm>
#include <numbers>

namespace Ardel::GUI::OpenGL {

namespace {

float ToRadians(float degrees) { return static_cast<float>(degrees * (std::numbers::pi / 180)); }

// Makes a change in a gesture of its own. During a drag, the change belongs to the drag's gesture instead.
template <class Change>
void DoInGesture(Core::ICapture& capture, Change change) {
    const bool isDragging = capture.IsCaptured();
    capture.BeginCapture();
    change();
    if (!isDragging) capture.EndCapture();
}

void DrawPyramid() {
    struct CCorner {
        float place[3], color[3];
    };
    // The corners of the base. The first one is repeated, so that each side is between two successive ones.
    static constexpr CCorner corners[]{{{-1, -1, 1}, {0, 1, 0}},
                                       {{1, -1, 1}, {0, 0, 1}},
                                       {{1, -1, -1}, {0, 1, 0}},
                                       {{-1, -1, -1}, {0, 0, 1}},
                                       {{-1, -1, 1}, {0, 1, 0}}};
    glBegin(GL_TRIANGLES);
    for (int side = 0; side < 4; ++side) {
        glColor3f(1, 0, 0);
        glVertex3f(0, 1, 0); // the top
        for (const CCorner& corner : {corners[side], corners[side + 1]}) {
            glColor3fv(corner.color);
            glVertex3fv(corner.place);
        }
    }
    glEnd();
}

void DrawCube() {
    struct CSide {
        float color[3];
        float corners[4][3];
    };
    static constexpr CSide sides[]{
        {{0, 1, 0}, {{1, 1, -1}, {1, 1, 1}, {-1, 1, 1}, {-1, 1, -1}}},        // top
        {{1, 0.5f, 0}, {{1, -1, -1}, {1, -1, 1}, {-1, -1, 1}, {-1, -1, -1}}}, // bottom
        {{1, 0, 0}, {{-1, 1, 1}, {1, 1, 1}, {1, -1, 1}, {-1, -1, 1}}},        // front
        {{1, 1, 0}, {{-1, 1, -1}, {1, 1, -1}, {1, -1, -1}, {-1, -1, -1}}},    // back
        {{0, 0, 1}, {{-1, -1, 1}, {-1, 1, 1}, {-1, 1, -1}, {-1, -1, -1}}},    // left
        {{1, 0, 1}, {{1, -1, 1}, {1, 1, 1}, {1, 1, -1}, {1, -1, -1}}}};       // right
    glBegin(GL_QUADS);
    for (const CSide& side : sides) {
        glColor3fv(side.color);
        for (const auto& corner : side.corners)
            glVertex3fv(corner);
    }
    glEnd();
}

} // namespace

void COpenGLWidget::SetScale(EAxis axis, float scale) {
    if (scale == scale_[axis]) return;
    scale_[axis] = scale;
    Invalidate();
}

void COpenGLWidget::SetInitialRotation(EAxis axis, float degrees) {
    initialRotation_[axis] = ToRadians(degrees);
}

void COpenGLWidget::ResetView() {
    translation_ = initialTranslation_;
    rotation_ = initialRotation_;
    Invalidate();
    for (Core::CEventProvider& event : translationChanged_)
        event.Notify();
    NotifyRotation();
}

void COpenGLWidget::NotifyRotation() {
    for (Core::CEventProvider& event : rotationChanged_)
        event.Notify();
}

void COpenGLWidget::SetTranslation(EAxis axis, float distance) {
    if (distance == translation_[axis]) return;
    translation_[axis] = distance;
    Invalidate();
    translationChanged_[axis].Notify();
}

void COpenGLWidget::SetRotation(EAxis axis, float degrees) {
    const float radians = ToRadians(degrees);
    if (radians == rotation_[axis]) return;
    rotation_[axis] = radians;
    Invalidate();
    rotationChanged_[axis].Notify();
}

float COpenGLWidget::GetRotation(EAxis axis) const {
    return static_cast<float>(rotation_[axis] * (180 / std::numbers::pi));
}

// ---- the mouse

void COpenGLWidget::CMouseTarget::OnLeftButtonDown(const IMouseEvent& event) {
    view_.capture_.BeginCapture();
    lastOnScreen_ = view_.GetScreenPosition() + Core::C2DVector(event.GetPosition());
    dragging_ = true;
}

void COpenGLWidget::CMouseTarget::OnLeftButtonUp(const IMouseEvent&) {
    dragging_ = false;
    view_.capture_.EndCapture();
}

void COpenGLWidget::CMouseTarget::OnRightButtonDown(const IMouseEvent&) {
    DoInGesture(view_.capture_, [this] { view_.ResetView(); });
}

void COpenGLWidget::CMouseTarget::OnMouseWheel(const IMouseWheelEvent& event) {
    const float step = event.IsKeyDown(ShiftModifier) ? 0.03f : 0.3f;
    const float distance = view_.translation_[ZAxis] - static_cast<float>(event.GetWheelDelta()) * step;
    DoInGesture(view_.capture_, [&] { view_.SetTranslation(ZAxis, std::clamp(distance, -10.0f, 0.0f)); });
}

void COpenGLWidget::CMouseTarget::OnMouseDrag(const IMouseEvent& event) {
    if (!dragging_) return;
    const Core::C2DVector fromViewToScreen(view_.GetScreenPosition());
    const Core::C2DPoint from = lastOnScreen_ + -fromViewToScreen, to = event.GetPosition(); // in the view
    lastOnScreen_ = to + fromViewToScreen;
    const Core::C2DSize size = view_.GetSize();
    if (size.width < 2 || size.height < 2) return; // RotateByTrackball divides by width - 1 and height - 1
    const bool movesScene = event.IsButtonDown(MiddleButton) || event.IsButtonDown(RightButton);
    if (movesScene)
        view_.MoveWithMouse(from, to);
    else
        view_.RotateWithMouse(from, to);
}

// Moves the scene by the same distance as the mouse.
void COpenGLWidget::MoveWithMouse(const Core::C2DPoint& from, const Core::C2DPoint& to) {
    const double pixelExtent = GetPixelExtent(translation_[ZAxis], GetSize());
    const auto move = [&](EAxis axis, int pixels) {
        SetTranslation(axis, translation_[axis] + static_cast<float>(pixels * pixelExtent));
    };
    move(XAxis, to.x - from.x);
    move(YAxis, from.y - to.y); // the scene's y axis points upwards
}

void COpenGLWidget::RotateWithMouse(const Core::C2DPoint& from, const Core::C2DPoint& to) {
    const C3DVector angles = RotateByTrackball(rotation_, translation_, GetSize(), from, to);
    if (angles == rotation_) return;
    rotation_ = angles;
    Invalidate();
    NotifyRotation();
}

// ---- drawing

void COpenGLWidget::ResizeGL() {
    const Core::C2DSize size = GetSize();
    const int height = std::max(size.height, 1);
    const double aspectRatio = static_cast<double>(std::max(size.width, 1)) / height;
    constexpr double nearest = 0.1, farthest = 100; // objects outside these distances aren't drawn
    glViewport(0, 0, size.width, size.height);
    glMatrixMode(GL_PROJECTION);
    glLoadIdentity();
    gluPerspective(ViewAngle, aspectRatio, nearest, farthest);
    glHint(GL_PERSPECTIVE_CORRECTION_HINT, GL_NICEST);
    glMatrixMode(GL_MODELVIEW);
    glLoadIdentity();

    glClearDepth(1);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    glClearColor(0, 0, 0, 0);
    glEnable(GL_BLEND);
    glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
    glShadeModel(GL_SMOOTH);
    for (const GLenum smooth : {GL_LINE_SMOOTH, GL_POINT_SMOOTH, GL_POLYGON_SMOOTH})
        glEnable(smooth);
    for (const GLenum hint : {GL_LINE_SMOOTH_HINT, GL_POLYGON_SMOOTH_HINT, GL_POINT_SMOOTH_HINT})
        glHint(hint, GL_NICEST);
    glEnable(GL_MULTISAMPLE);
}

void COpenGLWidget::RenderGL() {
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    glMatrixMode(GL_MODELVIEW);
    glPushMatrix();
    glLoadIdentity();
    glTranslatef(translation_[XAxis], translation_[YAxis], translation_[ZAxis]);
    glMultMatrixf(GetRotationMatrix(rotation_).data());
    glScalef(scale_[XAxis], scale_[YAxis], scale_[ZAxis]);
    DrawScene();
    glPopMatrix();
}

void COpenGLWidget::DrawScene() {
    glPushMatrix();
    glTranslatef(-1.5f, 0, 0);
    DrawPyramid();
    glTranslatef(3, 0, 0); // to the right of the pyramid
    DrawCube();
    glPopMatrix();
}

} // namespace Ardel::GUI::OpenGL
