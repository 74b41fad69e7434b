// What every viewer and control of a model object needs: to follow the object, and to move on
// to another one when a skin binds it anew.
#pragma once

#include "datamodel/SourceFollower.h"

#include <optional>

namespace Ardel::DataModel::Controls {

// The object shown. It must be there until another one takes its place.
template <class Kind>
class TConnectedObject {
public:
    using Object = TConstObjectOf<Kind>;

    explicit TConnectedObject(std::function<void()> onValueChanged)
        : onValueChanged_(std::move(onValueChanged)) {}

    void Connect(Object& object) {
        object_ = &object;
        follower_.emplace(object, onValueChanged_, [this] { SetCaptured(follower_->IsCaptured()); });
        SetCaptured(object.IsCaptured());
    }
    Object& Get() const { return *object_; }
    Object* operator->() const { return object_; }

    // Whether anybody is editing the object.
    Core::CCapture& GetCapture() { return capture_; }
    bool IsCaptured() const { return capture_.IsCaptured(); }

private:
    void SetCaptured(bool captured) { captured ? capture_.BeginCapture() : capture_.EndCapture(); }

    const std::function<void()> onValueChanged_;
    Object* object_ = nullptr;
    Core::CCapture capture_;
    std::optional<CSourceFollower> follower_;
};

// The gesture of a control. It is made on the object that the control edits, too, and never
// left open there: it ends when the control moves on to another object or goes.
class CControlGesture final : public Core::CCapture {
public:
    CControlGesture() = default;
    ~CControlGesture() override {
        if (IsCaptured()) target_->EndCapture();
    }

    void Connect(Core::ICapture& target) {
        if (target_ == &target) return;
        EndCapture();
        target_ = &target;
    }
    void BeginCapture() override {
        if (IsCaptured()) return;
        Core::CCapture::BeginCapture();
        target_->BeginCapture();
    }
    void EndCapture() override {
        if (!IsCaptured()) return;
        Core::ICapture& target = *target_; // a listener may destroy the control
        Core::CCapture::EndCapture();
        target.EndCapture();
    }

private:
    Core::ICapture* target_ = nullptr; // a viewer has none and makes no gestures
};

} // namespace Ardel::DataModel::Controls
