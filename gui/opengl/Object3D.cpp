#include "gui/opengl/Object3D.h"

#include "platform/drawing/OpenGL.h"

namespace Ardel::GUI::OpenGL {

void C3DObjectBase::SetVisible(bool visible) {
    if (visible == visible_) return;
    visible_ = visible;
    changed_.Notify();
}

void C3DObjectBase::SetPosition(float x, float y, float z) {
    position_[0] = x, position_[1] = y, position_[2] = z;
    NotifyIfVisible();
}

void C3DObjectBase::AddChild(std::unique_ptr<I3DObject> child) {
    child->GetChangedEvent().AddListener(onChanged_);
    children_.push_back(std::move(child));
    changed_.Notify();
}

void C3DObjectBase::RemoveChild(I3DObject& child) {
    std::erase_if(children_, [&child](const auto& owned) { return owned.get() == &child; });
    changed_.Notify();
}

void C3DObjectBase::NotifyIfVisible() {
    if (visible_) changed_.Notify();
}

void C3DObjectBase::Draw() {
    glPushMatrix();
    glTranslatef(position_[0], position_[1], position_[2]);
    if (opacity_ > 0) DrawContent(); // a fully transparent object would still hide the objects behind it
    for (const auto& child : children_)
        if (child->IsVisible()) child->Draw();
    glPopMatrix();
}

} // namespace Ardel::GUI::OpenGL
