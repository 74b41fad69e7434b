// Building blocks of the viewers and controls in this folder, which connect widgets to the data model.
#pragma once

#include "datamodel/SourceFollower.h"

#include <algorithm>
#include <optional>
#include <vector>

namespace Ardel::DataModel::Controls {

// The object that a viewer or control shows. It must exist until another one is connected or the viewer is
// destroyed.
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

    // Captured during every gesture on the object, also if another widget makes it.
    Core::CCapture& GetCapture() { return capture_; }
    bool IsCaptured() const { return capture_.IsCaptured(); }

private:
    void SetCaptured(bool captured) { captured ? capture_.BeginCapture() : capture_.EndCapture(); }

    const std::function<void()> onValueChanged_;
    Object* object_ = nullptr;
    Core::CCapture capture_;
    std::optional<CSourceFollower> follower_;
};

class CInputGesture;

// A gesture made with a control. The object that the control edits is captured as well, until the gesture
// ends, the control is connected to another object, or the control is destroyed.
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
        Core::ICapture& target = *target_; // a listener of the event below may destroy this object
        activeInputs_.clear();
        Core::CCapture::EndCapture();
        target.EndCapture();
    }

private:
    friend class CInputGesture;
    Core::ICapture* target_ = nullptr; // null in a viewer, which makes no gestures
    std::vector<const CInputGesture*> activeInputs_;
};

// One input, such as a mouse button, a key or a dialog, that makes a gesture with a control. Inputs that are
// used at the same time share one gesture, which lasts until the last of them has ended.
class CInputGesture {
public:
    explicit CInputGesture(CControlGesture& gesture) : gesture_(gesture) {}
    CInputGesture(const CInputGesture&) = delete;
    CInputGesture& operator=(const CInputGesture&) = delete;
    ~CInputGesture() { End(); }

    void Begin() {
        if (IsActive()) return;
        gesture_.activeInputs_.push_back(this);
        gesture_.BeginCapture();
    }
    void End() {
        if (std::erase(gesture_.activeInputs_, this) && gesture_.activeInputs_.empty()) gesture_.EndCapture();
    }
    // Also becomes false when the control is connected to another object: the edit must not continue there.
    bool IsActive() const {
        return std::find(gesture_.activeInputs_.begin(), gesture_.activeInputs_.end(), this) !=
               gesture_.activeInputs_.end();
    }

private:
    CControlGesture& gesture_;
};

} // namespace Ardel::DataModel::Controls
