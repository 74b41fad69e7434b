// Shows a tree of 3D objects. The view is redrawn when a visible object changes.
#pragma once

#include "gui/opengl/Object3D.h"
#include "gui/opengl/OpenGLWidget.h"

namespace Ardel::GUI::OpenGL {

class CGUI3DObjectViewer final : public COpenGLWidget {
public:
    explicit CGUI3DObjectViewer(std::unique_ptr<I3DObject> root)
        : root_(std::move(root)), listener_(&root_->GetChangedEvent(), &invalidate_) {}

private:
    void DrawScene() override {
        if (root_->IsVisible()) root_->Draw();
    }

    std::unique_ptr<I3DObject> root_;
    Core::TCommand<IWidgetBase> invalidate_{this, &IWidgetBase::Invalidate};
    CoreUtilities::CCallbackHelper listener_;
};

} // namespace Ardel::GUI::OpenGL
