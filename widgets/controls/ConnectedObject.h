// What every viewer and control of a model object needs: to follow the object, and to move on
// to another one when a skin binds it anew.
#pragma once

#include "datamodel/SourceFollower.h"

#include <algorithm>
#include <optional>
#include <vector>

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

class CHand;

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
        hands_.clear();
        Core::CCapture::EndCapture();
        target.EndCapture();
    }

private:
    friend class CHand;
    Core::ICapture* target_ = nullptr; // a viewer has none and makes no gestures
    std::vector<const CHand*> hands_;
};

// What a widget edits with: a mouse button, a key, a dialog. Several hands may share a gesture,
// which then lasts until the last of them lets go. A hand lets go when it is destroyed.
class CHand {
public:
    explicit CHand(CControlGesture& gesture) : gesture_(gesture) {}
    CHand(const CHand&) = delete;
    CHand& operator=(const CHand&) = delete;
    ~CHand() { LetGo(); }

    void Hold() {
        if (IsHolding()) return;
        gesture_.hands_.push_back(this);
        gesture_.BeginCapture();
    }
    void LetGo() {
        if (std::erase(gesture_.hands_, this) && gesture_.hands_.empty()) gesture_.EndCapture();
    }
    // No longer once the control is connected to another object: then the edit must not go on.
    bool IsHolding() const {
        return std::find(gesture_.hands_.begin(), gesture_.hands_.end(), this) != gesture_.hands_.end();
    }

private:
    CControlGesture& gesture_;
};

} // namespace Ardel::DataModel::Controls
