// The objects of a 3D scene form a tree. The position of each object is relative to its parent.
#pragma once

#include "foundation/core/Event.h"

#include <memory>
#include <vector>

namespace Ardel::GUI::OpenGL {

class I3DObject {
public:
    virtual void SetVisible(bool visible) = 0; // an invisible object's children are not drawn either
    virtual bool IsVisible() const = 0;
    virtual void SetOpacity(float opacity) = 0; // from 0 to 1; doesn't affect the children
    virtual float GetOpacity() const = 0;
    virtual void SetPosition(float x, float y, float z) = 0;
    virtual void Draw() = 0; // doesn't check whether the object itself is visible
    virtual void AddChild(std::unique_ptr<I3DObject> child) = 0;
    virtual void RemoveChild(I3DObject& child) = 0;      // destroys the child
    virtual Core::IEventProvider& GetChangedEvent() = 0; // for this object and its visible descendants
    virtual ~I3DObject() = default;
};

class C3DObjectBase : public virtual I3DObject {
public:
    C3DObjectBase() = default;
    C3DObjectBase(const C3DObjectBase&) = delete;
    C3DObjectBase& operator=(const C3DObjectBase&) = delete;

    void SetVisible(bool visible) override;
    bool IsVisible() const override { return visible_; }
    void SetOpacity(float opacity) override { ChangeSetting(opacity_, opacity); }
    float GetOpacity() const override { return opacity_; }
    void SetPosition(float x, float y, float z) override;
    void Draw() override;
    void AddChild(std::unique_ptr<I3DObject> child) override;
    void RemoveChild(I3DObject& child) override;
    Core::IEventProvider& GetChangedEvent() override { return changed_; }

protected:
    virtual void DrawContent() = 0;

    void NotifyIfVisible();
    Core::ICommand& GetChangeListener() { return onChanged_; }
    template <class T>
    void ChangeSetting(T& setting, const T& value) {
        if (setting == value) return;
        setting = value;
        NotifyIfVisible();
    }

private:
    Core::CEventProvider changed_;
    Core::TCommand<C3DObjectBase> onChanged_{this, &C3DObjectBase::NotifyIfVisible};
    std::vector<std::unique_ptr<I3DObject>> children_;
    float position_[3] = {};
    float opacity_ = 1;
    bool visible_ = true;
};

class C3DCompositeObject final : public C3DObjectBase {
    void DrawContent() override {}
};

} // namespace Ardel::GUI::OpenGL
