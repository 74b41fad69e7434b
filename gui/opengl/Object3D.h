// The things of a 3D scene. They form a tree; each is drawn where its parent stands.
#pragma once

#include "foundation/core/Event.h"

#include <memory>
#include <vector>

namespace Ardel::GUI::OpenGL {

class I3DObject {
public:
    virtual void SetVisible(bool visible) = 0; // with all that is in it
    virtual bool IsVisible() const = 0;
    virtual void SetOpacity(float opacity) = 0; // 0 to 1, of its own drawing only
    virtual float GetOpacity() const = 0;
    virtual void SetPosition(float x, float y, float z) = 0; // in the parent
    virtual void Draw() = 0;                                 // whether visible or not
    virtual void AddChild(std::unique_ptr<I3DObject> child) = 0;
    virtual void RemoveChild(I3DObject& child) = 0;      // and ends it
    virtual Core::IEventProvider& GetChangedEvent() = 0; // the object or something visible in it
    virtual ~I3DObject() = default;
};

class C3DObjectBase : public virtual I3DObject {
public:
    C3DObjectBase() = default;
    C3DObjectBase(const C3DObjectBase&) = delete;
    C3DObjectBase& operator=(const C3DObjectBase&) = delete;

    void SetVisible(bool visible) override;
    bool IsVisible() const override { return visible_; }
    void SetOpacity(float opacity) override { Change(opacity_, opacity); }
    float GetOpacity() const override { return opacity_; }
    void SetPosition(float x, float y, float z) override;
    void Draw() override;
    void AddChild(std::unique_ptr<I3DObject> child) override;
    void RemoveChild(I3DObject& child) override;
    Core::IEventProvider& GetChangedEvent() override { return changed_; }

protected:
    virtual void DrawContent() = 0;

    void OnChanged(); // tells it while the object is visible
    Core::ICommand& GetChangeListener() { return onChanged_; }
    template <class T>
    void Change(T& setting, const T& value) {
        if (setting == value) return;
        setting = value;
        OnChanged();
    }

private:
    Core::CEventProvider changed_;
    Core::TCommand<C3DObjectBase> onChanged_{this, &C3DObjectBase::OnChanged};
    std::vector<std::unique_ptr<I3DObject>> children_;
    float position_[3] = {};
    float opacity_ = 1;
    bool visible_ = true;
};

// Only holds others together.
class C3DCompositeObject final : public C3DObjectBase {
    void DrawContent() override {}
};

} // namespace Ardel::GUI::OpenGL
